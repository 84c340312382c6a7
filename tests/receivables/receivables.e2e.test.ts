import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { addDays, todayDate } from "../../app/renderer/core/basics/dates";
import type { Prepay } from "../../app/renderer/core/records/customer";
import type { Order } from "../../app/renderer/core/records/order";
import { customer } from "../../app/renderer/core/records/samples/customer";
import { account } from "../../app/renderer/core/records/samples/money";
import { order, orderItem, refund } from "../../app/renderer/core/records/samples/order";
import { readWorkbook } from "../../app/renderer/documents/readWorkbook";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { loseAnswer, openCloudShop, synchronise } from "../support/cloudShop";
import { fill, press } from "../support/dialogSteps";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";

const debt = (code: string, amount: number, fields: Partial<Order> = {}) =>
  order({
    ...{ id: code, code, customerName: "启明小学", businessDate: `${addDays(todayDate(), -40)} 10:00` },
    ...{ items: [orderItem({ name: "试卷印刷" })], totalAmount: amount, unpaidAmount: amount, ...fields },
  });

const openList = (page: Page) => openMenu(page, "应收账款");
const rowOf = (page: Page, text: string) => page.locator(".records tbody tr:not(.details)", { hasText: text });
const pressInRow = (page: Page, text: string, button: string) =>
  rowOf(page, text).getByRole("button", { name: button, exact: true }).click();

test("a debt is given up bit by bit, listed as such, and comes back", async () => {
  const { page, owner } = await openLedger({ orders: [debt("GD1", 100), debt("GD2", 30, { customerName: "散客" })] });
  await signIn(page, owner);
  await openList(page);
  await pressInRow(page, "启明小学", "明细");
  await pressInRow(page, "GD1", "核销");
  await press(page, "确认核销");
  await page.getByText("请填写核销原因").waitFor();
  await fill(page, "核销原因", "尾款有争议");
  await fill(page, "核销金额", "100.01");
  await press(page, "确认核销");
  await page.getByRole("dialog").getByRole("alert").getByText("核销金额不能超过当前未结 100.00 元").waitFor();
  await fill(page, "核销金额", "12。50");
  await page.getByRole("dialog").getByRole("button", { name: "确认核销" }).dblclick();
  await page.getByText("已核销 12.50，未结 87.50").waitFor();
  await rowOf(page, "GD1").getByText("87.50").waitFor();

  await pressInRow(page, "GD1", "核销");
  await fill(page, "核销原因", "门店已搬迁");
  await press(page, "确认核销");
  await rowOf(page, "门店已搬迁").getByText("100.00").last().waitFor();
  await page.getByText("合计（1 位客户）").waitFor();
  expect(await readRecords<Order>(page, "orders")).toMatchObject([{ writeOffAmount: 100, unpaidAmount: 0 }, {}]);

  await pressInRow(page, "GD1", "撤销核销");
  await fill(page, "撤销理由", "客户重新确认还款");
  await press(page, "确认撤销");
  await page.getByText("合计（2 位客户）").waitFor();
  await page.getByText("已核销单据").waitFor({ state: "detached" });
});

test("a debt is collected where it is listed", async () => {
  const { page, owner } = await openLedger({ orders: [debt("GD1", 100), debt("GD2", 30)] });
  await signIn(page, owner);
  await openList(page);
  await pressInRow(page, "启明小学", "明细");
  await pressInRow(page, "GD1", "收款");
  await press(page, "确认收款");
  await page.getByText("已登记收款 100.00，未结 0.00").waitFor();
  await rowOf(page, "GD1").waitFor({ state: "detached" });
  expect(await readRecords<Order>(page, "orders")).toMatchObject([
    { payments: [{ amount: 100 }] },
    { unpaidAmount: 30 },
  ]);
});

const day = (days: number) => ({ businessDate: `${addDays(todayDate(), -days)} 10:00` });
const THREE_DEBTS = [debt("GD1", 100, day(60)), debt("GD2", 30, day(50)), debt("GD3", 50, day(40))];

test("one sum pays several orders, the oldest first, and what is beyond their debts is kept for the customer", async () => {
  // The first one is from before the customer had a record.
  const orders = THREE_DEBTS.map((each, place) => ({ ...each, customerId: place > 0 ? "c1" : "" }));
  const givenUp = debt("GD4", 20, { ...day(30), customerId: "c1", writeOffAmount: 20, unpaidAmount: 0 });
  const customers = [customer({ id: "c1", name: "启明小学" })];
  const { page, owner } = await openLedger({ orders: [...orders, givenUp], customers });
  await signIn(page, owner);
  await openList(page);
  await pressInRow(page, "启明小学", "收款");
  await fill(page, "到账金额", "120");
  await page.getByText("还欠 10.00").waitFor();
  await page.getByLabel("GD1").uncheck();
  await page.getByText("收后还欠 100.00").waitFor();
  // It may pay what the shop had given up: only the user knows.
  await page.getByText("GD4 核销过 20.00").waitFor();
  await press(page, "确认收款");
  await page.getByText("请先选好「多出的 40.00 元」怎么办").first().waitFor();
  await page.getByRole("button", { name: "存为预存" }).click();
  await press(page, "确认收款");
  await page.getByText("已登记收款 80.00，共 2 张单，40.00 存为预存").waitFor();
  const saved = await readRecords<Order>(page, "orders");
  expect(saved.map(({ receivedAmount }) => receivedAmount)).toEqual([0, 30, 50, 0]);
  expect(await readRecords<Prepay>(page, "prepays")).toMatchObject([{ customerId: "c1", amount: 40 }]);
});

/** Of 150 for three orders the first is booked, and the second without an answer. */
async function breakOff() {
  const shop = await openCloudShop({ orders: THREE_DEBTS });
  const { service, page } = shop;
  await openList(page);
  await pressInRow(page, "启明小学", "收款");
  await fill(page, "到账金额", "150");
  await loseAnswer(page, service, "orders", "GD2");
  await press(page, "确认收款");
  await page.getByText("已登记 1 张，GD2、GD3 还没登记好").waitFor();
  return shop;
}

test("a sum whose saving broke off is booked to its end by the next press, and nothing of it twice", async () => {
  const { service, page, shopId } = await breakOff();
  await synchronise(page);
  await press(page, "确认收款");
  await page.getByText("已登记收款 150.00，共 3 张单").waitFor();
  const paid = [100, 30, 20].map((amount) => ({ data: { receivedAmount: amount, payments: [{ amount }] } }));
  expect(service.records({ shopId, entity: "orders" })).toMatchObject(paid);
});

test("what is kept for the customer is booked with the sum, and once though its answer was lost", async () => {
  const payer = customer({ id: "c1", name: "启明小学" });
  const { service, page, shopId } = await openCloudShop({
    orders: THREE_DEBTS.map((each) => ({ ...each, customerId: "c1" })),
    customers: [payer],
    accounts: [account()],
  });
  await openList(page);
  await pressInRow(page, "启明小学", "收款");
  await fill(page, "到账金额", "200");
  await page.getByLabel("收款账户").selectOption("现金抽屉");
  await page.getByRole("button", { name: "存为预存" }).click();
  await loseAnswer(page, service, "prepays");
  await press(page, "确认收款");
  await page.getByText("已登记 3 张，多出的钱 还没登记好").waitFor();
  // Another sum would be told as kept, and this one is.
  expect(await page.getByRole("textbox", { name: "到账金额" }).isDisabled()).toBe(true);
  await press(page, "确认收款");
  await page.getByText("20.00 存为预存").waitFor();
  expect(service.records({ shopId, entity: "prepays" })).toMatchObject([{ data: { customerId: "c1", amount: 20 } }]);
});

test("what a firm transfers beyond its only order is kept for it, and once though its answer was lost", async () => {
  const { service, page, shopId } = await openCloudShop({
    orders: [debt("GD1", 100, { customerId: "c1" })],
    customers: [customer({ id: "c1", name: "启明小学" })],
    accounts: [account()],
  });
  await openList(page);
  await pressInRow(page, "启明小学", "收款");
  await fill(page, "本次结算金额（客户实付）", "120");
  await page.getByText("应找零 20.00（不入账）").waitFor();
  await page.getByLabel("结算方式").selectOption("银行转账");
  await page.getByLabel("收款账户").selectOption("现金抽屉");
  await page.getByText("应找零").waitFor({ state: "detached" });
  await loseAnswer(page, service, "prepays");
  await press(page, "确认收款");
  await page.getByText("多出的 20.00 元还没存为预存").waitFor();
  await press(page, "确认收款");
  await page.getByRole("dialog").waitFor({ state: "detached" });
  expect(service.records({ shopId, entity: "prepays" })).toMatchObject([{ data: { customerId: "c1", amount: 20 } }]);
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([{ data: { payments: [{ amount: 100 }] } }]);
});

test("what had arrived of a sum without an answer is named in the next dialog", async () => {
  const { page } = await breakOff();
  await press(page, "取消");
  await synchronise(page);
  await pressInRow(page, "启明小学", "收款");
  await page.getByText("刚才的收款 30.00 元（GD2）其实已经登记好了").waitFor();
});

test("what a colleague has collected meanwhile is named, and not collected again", async () => {
  const { service, page, shopId, changeElsewhere } = await openCloudShop({ orders: THREE_DEBTS });
  await openList(page);
  await pressInRow(page, "启明小学", "收款");
  changeElsewhere({ orders: [debt("GD1", 100, { ...day(60), receivedAmount: 90, unpaidAmount: 10 })] });
  await press(page, "确认收款");
  await page.getByText("另一台电脑刚登记了 90.00（GD1）").waitFor();
  const received = () =>
    service.records({ shopId, entity: "orders" }).reduce((sum, { data }) => sum + Number(data?.receivedAmount), 0);
  expect(received()).toBe(90);
  // The rest of that order is still open, and may be left out.
  await page.getByLabel("GD1").uncheck();
  await fill(page, "到账金额", "100");
  await page.getByRole("button", { name: "退给客户" }).click();
  await press(page, "确认收款");
  await page.getByText("已登记收款 80.00，共 2 张单").waitFor();
  expect(received()).toBe(170);
  const [, ...paid] = service.records({ shopId, entity: "orders" });
  expect(paid).toMatchObject([30, 50].map((amount) => ({ data: { payments: [{ amount, note: "合收 80.00 元" }] } })));
});

test("in a small window, too, the sum lies below the customers who owe it, and those over their limit are marked", async () => {
  const customers = [customer({ name: "启明小学", creditLimit: 50 })];
  const { page, owner } = await openLedger({ customers, orders: [debt("GD1", 100, { customerId: "cus_1" })] });
  await signIn(page, owner);
  await openList(page);
  const bottom = (box: { y: number; height: number } | null) => (box ? box.y + box.height : Number.NaN);
  for (const width of [1366, 1000]) {
    await page.setViewportSize({ width, height: 700 });
    const row = bottom(await rowOf(page, "启明小学").boundingBox());
    const sum = await page.getByText("合计（1 位客户）").boundingBox();
    expect(sum?.y).toBeGreaterThanOrEqual(row);
    await rowOf(page, "启明小学").getByText("已超额").waitFor();
  }
});

test("the sum of a long list stays in sight above the line at the window's lower edge", async () => {
  const orders = Array.from({ length: 20 }, (_, index) => debt(`GD${index}`, 10, { customerName: `客户${index}` }));
  const { page, owner } = await openLedger({ orders });
  await signIn(page, owner);
  await openList(page);
  for (const width of [1366, 1024]) {
    await page.setViewportSize({ width, height: 700 });
    const tip = await page.getByText("提示：未结金额 =").boundingBox();
    const sum = await page.getByText("合计（20 位客户）").boundingBox();
    // The line covers an edge of a pixel.
    expect((sum?.y ?? Number.NaN) + (sum?.height ?? 0)).toBeLessThanOrEqual((tip?.y ?? 0) + 1);
  }
});

test("whoever pays a debt after it was given up is led to take it back, and then pays the order", async () => {
  const items = [orderItem({ name: "试卷印刷", price: 100, amount: 100 })];
  const given = debt("GD1", 100, { items, unpaidAmount: 0, writeOffAmount: 100, businessDate: todayDate() });
  const { page, owner } = await openLedger({ orders: [given] });
  await signIn(page, owner);
  await openMenu(page, "账目单据");
  await page.getByText("核销 100.00").waitFor();
  await page.getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("已收金额").fill("100");
  expect(await page.getByText("应退客户").count()).toBe(0);
  await page.getByRole("button", { name: "撤销核销" }).click();
  await press(page, "放弃并离开");
  await fill(page, "撤销理由", "客户来付款");
  await press(page, "确认撤销");
  await page.getByRole("button", { name: "收款并保存" }).last().click();
  await page.getByText("单据 GD1 已更新").waitFor();
  expect(await readRecords<Order>(page, "orders")).toMatchObject([{ writeOffAmount: 0, receivedAmount: 100 }]);
});

test("a debt is given up on the day on which the owner says so, however long the dialog was open", async () => {
  const { page, owner } = await openLedger({ orders: [debt("GD1", 100)] });
  await page.clock.install({ time: new Date("2026-12-31T23:50:00+08:00") });
  await page.reload();
  await signIn(page, owner);
  await openList(page);
  await pressInRow(page, "启明小学", "明细");
  await pressInRow(page, "GD1", "核销");
  await fill(page, "核销原因", "联系不上");
  await page.clock.runFor("11:00");
  await press(page, "确认核销");
  await page.getByText("已核销 100.00，未结 0.00").waitFor();
  const [saved] = await readRecords<Order>(page, "orders");
  expect(saved?.writeOffAt).toContain("2027-01-01");
});

test("what was paid elsewhere meanwhile is not given up, and nothing twice", async () => {
  const { service, page, shopId, changeElsewhere } = await openCloudShop({ orders: [debt("GD1", 100)] });
  await openList(page);
  await pressInRow(page, "启明小学", "明细");
  await pressInRow(page, "GD1", "核销");
  await fill(page, "核销原因", "联系不上");
  changeElsewhere({ orders: [debt("GD1", 100, { receivedAmount: 70, unpaidAmount: 30 })] });
  await press(page, "确认核销");
  await page.getByText("另一台设备刚改过这张单，已刷新为最新，请重新操作").waitFor();
  // The second try arrives without an answer, and the third one is the same write-off.
  service.answerNext({ path: "/sync/push", drop: "after" });
  await press(page, "确认核销");
  await page.getByRole("dialog").getByRole("alert").getByText("结果未知，请核对后再试").waitFor();
  await page.evaluate(() => dispatchEvent(new Event("online")));
  await press(page, "确认核销");
  await page.getByText("已核销 30.00，未结 0.00").waitFor();
  const saved = { receivedAmount: 70, writeOffAmount: 30, unpaidAmount: 0 };
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([{ data: saved }]);
});

test("a statement of several pages is saved as a whole, of a chosen period or of what is open", async () => {
  const orders = Array.from({ length: 40 }, (_, index) => debt(`GD${1000 + index}`, 10, { customerId: "c1" }));
  const settled = debt("GD999", 50, {
    ...{ customerId: "c1", receivedAmount: 50, unpaidAmount: 0 },
    refunds: [refund({ amount: 5 })],
  });
  const { page, owner } = await openLedger({
    orders: [...orders, settled],
    customers: [customer({ id: "c1", name: "启明小学" })],
  });
  await signIn(page, owner);
  await openList(page);
  await pressInRow(page, "启明小学", "对账单");
  await page.getByText("（大写：肆佰元整）").waitFor();
  expect(await page.getByText("信用额度").count()).toBe(0);
  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "导出 PDF 并分享催款" }).click();
  const file = await download;
  await page.getByText("对账单 PDF 已导出").waitFor();
  expect(file.suggestedFilename()).toBe(`对账单_启明小学_${todayDate()}.pdf`);
  const pdf = await readFile(await file.path(), "latin1");
  expect(pdf.match(/\/Type\s*\/Page\b/g)?.length).toBeGreaterThan(1);

  // The customer gets the workbook, too.
  const excel = page.waitForEvent("download");
  await page.getByRole("button", { name: "导出 Excel" }).click();
  const sheet = await readWorkbook(new File([await readFile(await (await excel).path())], "对账单.xlsx"));
  const [header] = sheet?.texts ?? [];
  expect(header).toContain("应收金额");
  expect(header).not.toEqual(expect.arrayContaining([expect.stringMatching(/成本|毛利|绩效/)]));

  await page.getByRole("button", { name: "近 90 天" }).click();
  await page.getByText("区间单据：41 笔（含已结清）").waitFor();
  await page.getByText("未结金额 = 应收 − 已收 − 已退款 − 抹零 − 坏账核销").waitFor();
  await page.getByRole("button", { name: "自定义" }).click();
  await page.getByLabel("结束日期").fill("");
  await page.getByText("请选择起止日期").waitFor();
  expect(await page.getByRole("button", { name: /打印|导出/, disabled: true }).count()).toBe(3);
});

test("a firm that owes nothing is found, too, and gets a statement of what it has paid", async () => {
  const paid = debt("GD1", 50, { ...day(20), customerName: "华新建筑", receivedAmount: 50, unpaidAmount: 0 });
  const { page, owner } = await openLedger({ orders: [paid, debt("GD2", 30)] });
  await signIn(page, owner);
  await openList(page);
  await page.getByPlaceholder("搜索客户名称").fill("华新");
  await page.getByRole("button", { name: "华新建筑" }).click();
  await page.getByText("区间单据：1 笔（含已结清）").waitFor();
  await page.getByRole("button", { name: "未结（催款）" }).click();
  await page.getByText("当前没有未结单据").waitFor();
  await page.getByRole("button", { name: "近 90 天" }).click();
  await page.getByText("区间单据：1 笔（含已结清）").waitFor();
});

test("staff who may see debts give none up, and are told no credit limits", async () => {
  const staff = { username: "xiaolin", password: "lin-2025" };
  const user = await buildLocalUser({
    ...{ ...staff, name: "小林", role: "staff", phone: "", remark: "", active: true, caps: ["viewReceivables"] },
  });
  const approved = { costAmount: 60, writeOffAmount: 20, unpaidAmount: 80, auditStatus: "approved" } as const;
  const orders = [debt("GD1", 100, approved), debt("GD2", 30)];
  const customers = [customer({ id: "c", name: "启明小学", creditLimit: 50 })];
  const { page } = await openLedger({ users: [user], orders, customers });
  await signIn(page, staff);
  await openList(page);
  await pressInRow(page, "启明小学", "明细");
  expect(await page.getByText(/额度|超额/).count()).toBe(0);
  await rowOf(page, "GD2").getByRole("button", { name: "收款" }).waitFor();
  expect(await rowOf(page, "GD1").getByRole("button", { name: "收款" }).count()).toBe(0);
  await pressInRow(page, "GD1", "撤销");
  expect(await page.getByRole("button", { name: "核销", exact: true }).count()).toBe(0);
  await fill(page, "撤销理由", "试试");
  await press(page, "确认撤销");
  await page.getByRole("dialog").getByRole("alert").getByText("撤销坏账核销需店长操作").waitFor();
  await press(page, "取消");

  await pressInRow(page, "启明小学", "对账单");
  await page.getByText("约定账期：").waitFor();
  expect(await page.getByText(/额度/).count()).toBe(0);
});
