import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { nowDateTime } from "../../app/renderer/core/basics/dates";
import type { AuditEntry } from "../../app/renderer/core/records/audit";
import type { Order } from "../../app/renderer/core/records/order";
import { order, orderItem } from "../../app/renderer/core/records/samples/order";
import { readWorkbook } from "../../app/renderer/documents/readWorkbook";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { loseAnswer, openCloudShop, synchronise } from "../support/cloudShop";
import { press } from "../support/dialogSteps";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";

/** An order of today with something to pay. */
const debt = (code: string, amount: number, fields: Partial<Order> = {}) =>
  order({
    id: code,
    code,
    items: [orderItem({ name: `${code} 的画册`, qty: 10, price: amount / 10, amount })],
    grossAmount: amount,
    totalAmount: amount,
    unpaidAmount: amount,
    payMethod: "月结挂账",
    businessDate: nowDateTime().slice(0, 16),
    createdAt: nowDateTime(),
    ...fields,
  });

const openList = (page: Page) => openMenu(page, "账目单据");
const rowOf = (page: Page, code: string) => page.locator(".records > tbody > tr[tabindex]", { hasText: code });
const dialog = (page: Page, title: string) => page.getByRole("dialog", { name: title });

test("a debt is paid in two parts, the rest forgiven, part of the money paid back and that refund voided", async () => {
  const { page, owner } = await openLedger({
    orders: [debt("GD1", 100, { customerName: "启明小学" }), debt("GD2", 30)],
  });
  await signIn(page, owner);
  await openList(page);
  const row = rowOf(page, "GD1");
  const amount = page.getByRole("textbox", { name: "本次结算金额" });

  await row.getByRole("button", { name: "收款" }).click();
  await dialog(page, "登记收款").getByText("启明小学").waitFor();
  await page.getByText("原单是挂账，本次收款请选择实际到账方式").waitFor();
  await page.getByLabel("结算方式").last().selectOption("现金");
  await page.keyboard.type("60"); // takes the place of the proposed amount
  await page.keyboard.press("Enter");
  await page.getByText("请先选好这笔差额怎么算").waitFor();
  await page.keyboard.press("Enter"); // 算欠款
  await press(page, "确认收款");
  await dialog(page, "收款完成").getByText("40.00").waitFor();
  await page.keyboard.press("Escape");

  // Settled, the order leaves this tab; whoever wants to see it finds it all the same.
  await page.getByRole("tab", { name: "未结清" }).click();
  await row.getByRole("button", { name: "收款" }).click();
  await amount.fill("35");
  await press(page, "这 5.00 算抹零");
  await press(page, "确认收款");
  await page.getByText("抹零超过 1 元请填写原因").first().waitFor();
  await page.keyboard.type("老客户");
  await page.keyboard.press("Enter");
  await press(page, "查看单据");
  await page.getByRole("cell", { name: "GD1 的画册", exact: true }).waitFor();

  const refund = async (sum: string) => {
    await row.getByRole("button", { name: "更多" }).click();
    await press(page, "退款");
    await page.getByRole("textbox", { name: "本次退款金额" }).fill(sum);
    await press(page, "还要付");
    await press(page, "确认退款");
  };
  await refund("96");
  await page.getByRole("alert").getByText("退款金额不能超过当前净已收 95.00 元").waitFor();
  await page.keyboard.press("Escape");
  await press(page, "关闭，不保存");
  await refund("95");
  await row.getByText("已退 95.00").waitFor();
  await row.getByRole("button", { name: "收款" }).waitFor();
  await row.getByRole("button", { name: "更多" }).click();
  await press(page, "退款");
  await press(page, "撤销");
  await page.getByText("已撤销该笔退款，净已收已回升").waitFor();
  // Left open, it would offer to pay back the whole order.
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await row.getByRole("button", { name: "预览" }).click();
  await page.getByRole("heading", { name: "工作单" }).waitFor();
  await page.getByRole("button", { name: "返回列表" }).click();
  await row.getByText("已结清").waitFor();

  const [stored] = await readRecords<Order>(page, "orders");
  const accounts = await readRecords<{ id: string; name: string }>(page, "accounts");
  const nameOf = (id: string) => accounts.find((account) => account.id === id)?.name;
  expect(stored).toMatchObject({
    ...{ totalAmount: 100, receivedAmount: 95, wipeAmount: 5, wipeReason: "老客户", unpaidAmount: 0, status: "paid" },
    payments: [
      { amount: 60, payMethod: "现金", diff: 40 },
      { amount: 35, payMethod: "现金", diff: 0 },
    ],
    refunds: [{ amount: 95, voidReason: "撤销退款" }],
  });
  expect(stored?.payments?.map(({ accountId }) => nameOf(accountId))).toEqual(["现金抽屉", "现金抽屉"]);
});

test("what the owner approves is out of the staff's sight and hands; a deletion keeps its reason", async () => {
  const staff = { username: "xiaolin", password: "lin-2025" };
  const user = await buildLocalUser({
    ...{ ...staff, name: "小林", role: "staff", phone: "", remark: "", active: true, caps: ["deleteRecords"] },
  });
  const lastYear = { businessDate: "2025-03-05 10:00", createdAt: "2025-03-05 10:00:00" };
  const { page, owner } = await openLedger({
    users: [user],
    orders: [debt("GD1", 100, lastYear), debt("GD2", 30, { operatorId: user.id })],
  });
  await signIn(page, owner);
  await page.getByRole("button", { name: "单据待审核" }).click();
  await page.getByRole("tab", { name: "待审核 2", selected: true }).waitFor();
  await rowOf(page, "GD1").getByRole("button", { name: "更多" }).click();
  await press(page, "审核通过");
  await page.getByText("单据 GD1 已审核").waitFor();
  await page.getByText("合计（1 张）").waitFor();
  await page.getByRole("button", { name: "退出登录" }).click();

  await signIn(page, staff);
  await openList(page);
  // Neither the strip above nor the last row adds up the turnover.
  expect((await page.locator("tfoot").innerText()).split(/\s+/)).toEqual(["合计（1", "张）", ""]);
  await page.getByRole("group", { name: "单据汇总" }).waitFor({ state: "detached" });
  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "一键导出 Excel" }).click();
  const sheet = await readWorkbook(new File([await readFile(await (await download).path())], "单据.xlsx"));
  expect(sheet?.texts.flat().join()).toMatch(/^(?!.*(成本|毛利|绩效)).*GD2/);
  await rowOf(page, "GD2").getByRole("button", { name: "更多" }).click();
  await press(page, "删除");
  await page.getByLabel("删除理由").fill("  ");
  await press(page, "确认删除");
  await page.getByText("请填写删除理由").waitFor();
  await page.getByLabel("删除理由").fill("重复录入");
  await press(page, "确认删除");
  await page.getByText("没有符合条件的单据，换个筛选条件试试").waitFor();

  expect(await readRecords(page, "orders")).toMatchObject([{ code: "GD1", auditStatus: "approved" }]);
  const log = await readRecords<AuditEntry>(page, "auditLogs");
  expect(log.map(({ summary }) => summary)).toContainEqual(expect.stringContaining("删除理由：重复录入"));
});

test("the same once more is a new order with the lines and prices of the old one", async () => {
  const { page, owner } = await openLedger({ orders: [debt("GD1", 100, { customerName: "启明小学" })] });
  await signIn(page, owner);
  await openList(page);
  await rowOf(page, "GD1").getByRole("button", { name: "更多" }).click();
  await press(page, "再来一单");
  await page.getByRole("button", { name: "记账并保存" }).last().click();
  await page.getByText(/^开单成功 /).waitFor();
  const [, again] = await readRecords<Order>(page, "orders");
  expect(again).toMatchObject({ customerName: "启明小学", items: [{ name: "GD1 的画册", price: 10 }] });
});

test("staff find the same once more on every order, and read that only the owner pays back", async () => {
  const staff = { username: "xiaolin", password: "lin-2025" };
  const user = await buildLocalUser({
    ...{ ...staff, name: "小林", role: "staff", phone: "", remark: "", active: true, caps: [] },
  });
  const made = { operatorId: user.id, operatorName: user.name };
  const orders = [debt("GD1", 100, { ...made, receivedAmount: 40, unpaidAmount: 60 }), debt("GD2", 30, made)];
  const { page } = await openLedger({ users: [user], orders });
  await signIn(page, staff);
  await openList(page);
  await rowOf(page, "GD1").getByRole("button", { name: "更多" }).click();
  expect(await page.getByRole("button", { name: "退款" }).isDisabled()).toBe(true);
  await page.keyboard.press("Escape");
  await rowOf(page, "GD2").getByRole("button", { name: "更多" }).click();
  await press(page, "再来一单");
  await page.getByRole("button", { name: "记账并保存" }).last().waitFor();
});

test("Enter pressed too often pays one order, and Tab goes on at the row that took its place", async () => {
  const orders = ["GD1", "GD2", "GD3"].map((code) => debt(code, 100, { payMethod: "现金" }));
  const { page, owner } = await openLedger({ orders });
  await signIn(page, owner);
  await openList(page);
  await page.getByRole("tab", { name: "未结清" }).click();
  await rowOf(page, "GD2").getByRole("button", { name: "收款" }).focus();
  await page.keyboard.press("Enter");
  await dialog(page, "登记收款").waitFor();
  await page.keyboard.press("Enter");
  await dialog(page, "收款完成").waitFor();
  await page.keyboard.press("Escape");
  await rowOf(page, "GD2").waitFor({ state: "detached" });
  await page.keyboard.press("Enter");
  await page.keyboard.press("Tab");
  expect(await page.getByRole("dialog").count()).toBe(0);
  expect(await page.locator("tr:focus-within").innerText()).toContain("GD1");
  const unpaid = (await readRecords<Order>(page, "orders")).map(({ unpaidAmount }) => unpaidAmount);
  expect(unpaid).toEqual([100, 0, 100]);
});

test("money is booked on the day on which it changes hands, however long its dialog was open", async () => {
  const made = { businessDate: "2026-12-30 10:00", createdAt: "2026-12-30 10:00:00" };
  const { page, owner } = await openLedger({ orders: [debt("GD1", 100, { payMethod: "现金", ...made })] });
  await page.clock.install({ time: new Date("2026-12-31T23:50:00+08:00") });
  await page.reload();
  await signIn(page, owner);
  await openList(page);
  await page.getByText("全部", { exact: true }).click();
  await rowOf(page, "GD1").getByRole("button", { name: "收款" }).click();
  await page.clock.runFor("11:00");
  await press(page, "确认收款");
  await dialog(page, "收款完成").waitFor();
  await page.keyboard.press("Escape");

  await rowOf(page, "GD1").getByRole("button", { name: "更多" }).click();
  await press(page, "退款");
  await page.clock.runFor("24:00:00");
  await press(page, "确认退款");
  await page.getByText("已登记退款 100.00").waitFor();
  expect(await readRecords(page, "orders")).toMatchObject([
    { payments: [{ date: "2027-01-01" }], refunds: [{ date: "2027-01-02" }] },
  ]);
});

test("an order of another month is offered when the list has no room for it", async () => {
  const old = { businessDate: "2025-03-01", createdAt: "2025-03-01 09:00:00" };
  const { page, owner } = await openLedger({
    orders: [debt("GD1", 10), debt("GD2", 20, { ...old, customerName: "金明广告" })],
  });
  await signIn(page, owner);
  await openList(page);
  await page.getByPlaceholder("搜索单号 / 客户 / 项目 / 货品").fill("金明");
  await page.getByRole("button", { name: "其他日期里有 1 张单据" }).click();
  await rowOf(page, "GD2").waitFor();
});

test("five orders are in sight on a small screen at 150 %, and the choice of a colleague", async () => {
  const { page, owner } = await openLedger({ orders: ["A", "B", "C", "D", "E", "F"].map((code) => debt(code, 100)) });
  await signIn(page, owner);
  await openList(page);
  await page.setViewportSize({ width: 1366, height: 768 });
  await page.evaluate(() => document.documentElement.style.setProperty("--ui-scale", "1.5"));
  const fifth = (await page.locator(".records > tbody > tr[tabindex]").nth(4).boundingBox())!;
  const sum = (await page.getByText(/^合计（6 张）/).boundingBox())!;
  expect(fifth.y + fifth.height).toBeLessThanOrEqual(sum.y);
  expect(await page.getByLabel("筛选经手人").isVisible()).toBe(true);
});

test("a long list is drawn by the page, searched and exported as a whole", async () => {
  const orders = Array.from({ length: 250 }, (_, index) =>
    debt(`GD${1000 + index}`, index % 2 ? 10 : 20, { customerName: `客户${1000 + index}` }),
  );
  const { page, owner } = await openLedger({ orders });
  await signIn(page, owner);
  await openList(page);
  const rows = page.locator(".records > tbody > tr[tabindex]");
  await page.getByText("合计（250 张）").waitFor();
  expect(await page.getByRole("row", { name: "合计" }).innerText()).toContain("3,750.00");
  await page.getByRole("button", { name: "加载更多（还有 150 张单据）" }).click();
  await page.getByText("已显示 200 / 250 张单据").waitFor();

  // The choice among many customers goes on by keyboard where it was.
  const customer = page.getByRole("combobox", { name: "客户单位" });
  for (const [key, chosen, count] of [
    ["ArrowDown", "客户1000", 1],
    ["ArrowDown", "客户1001", 1],
    ["Home", "all", 250],
  ] as const) {
    await customer.press(key);
    await page.getByText(`合计（${count} 张）`).waitFor();
    expect(await customer.inputValue()).toBe(chosen);
  }

  await page.getByPlaceholder("搜索单号").fill("gd12");
  await page.getByText("合计（50 张）").waitFor();
  expect(await page.getByRole("tab", { name: "全部单据" }).innerText()).toContain("250");

  // One row at a time is open, by mouse or by keyboard.
  await rows.nth(0).click();
  await rows.nth(1).press("Enter");
  await expect.poll(() => page.locator(".details").count()).toBe(1);
  expect(await rows.nth(1).getAttribute("aria-expanded")).toBe("true");

  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "一键导出 Excel" }).click();
  await page.getByText("已导出 50 张单据到 Excel").waitFor();
  expect((await readFile(await (await download).path())).length).toBeGreaterThan(1000);
});

test("a payment is not booked over one that came in on another computer", async () => {
  const { service, page, shopId, changeElsewhere } = await openCloudShop({ orders: [debt("GD1", 100)] });
  await openList(page);
  await rowOf(page, "GD1").getByRole("button", { name: "收款" }).click();
  changeElsewhere({ orders: [debt("GD1", 100, { receivedAmount: 70, unpaidAmount: 30, status: "partial" })] });

  // It is told before anybody takes the money here, too.
  await synchronise(page);
  await dialog(page, "登记收款 · GD1")
    .getByText(/^小李刚收了 70\.00.*：如果是同一笔钱/)
    .waitFor();
  await dialog(page, "登记收款 · GD1").getByText("客户多付了，应找零 70.00（不入账）").waitFor();
  await press(page, "确认收款");
  await dialog(page, "收款完成").getByText("30.00").waitFor();
  const paid = { receivedAmount: 100, unpaidAmount: 0, payments: [{ amount: 70 }, { amount: 30 }] };
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([{ data: paid }]);
});

test("a refund that a colleague has just paid is told before it is paid once more", async () => {
  const paid = debt("GD1", 60, { receivedAmount: 60, unpaidAmount: 0, status: "paid" });
  const { page, changeElsewhere } = await openCloudShop({ orders: [paid] });
  await openList(page);
  await rowOf(page, "GD1").getByRole("button", { name: "更多" }).click();
  await press(page, "退款");
  await page.getByRole("textbox", { name: "本次退款金额" }).fill("10");
  // One piece less was made, and the order's own form has lowered what came in.
  changeElsewhere({ orders: [{ ...paid, totalAmount: 50, receivedAmount: 50 }] });
  await synchronise(page);
  await dialog(page, "登记退款 · GD1").getByText("刚退了 10.00").waitFor();
});

test("a payment that arrived without an answer is named, also when another sum was typed since", async () => {
  const { service, page, shopId } = await openCloudShop({ orders: [debt("GD1", 50, { payMethod: "微信" })] });
  await openList(page);
  await rowOf(page, "GD1").getByRole("button", { name: "收款" }).click();
  await loseAnswer(page, service, "orders");
  const amount = page.getByRole("textbox", { name: "本次结算金额" });
  await amount.fill("20");
  await press(page, "这 30.00 算欠款");
  await press(page, "确认收款");
  await page.locator(".save-failure", { hasText: "结果未知，请核对后再试" }).waitFor();
  await amount.fill("30");
  await synchronise(page);
  await press(page, "确认收款");
  await dialog(page, "登记收款").getByText("刚才的收款 20.00 元其实已经登记好了。客户一共付了 30.00 元的话").waitFor();
  expect(await dialog(page, "登记收款").locator(".save-failure").count()).toBe(0);
  await press(page, "知道了");
  await dialog(page, "收款完成").getByText("20.00").waitFor();
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([{ data: { receivedAmount: 20 } }]);
});

test("a payment that arrived without an answer is named in the next dialog, too, and once", async () => {
  const { service, page } = await openCloudShop({ orders: [debt("GD1", 50, { payMethod: "微信" })] });
  await openList(page);
  const collect = rowOf(page, "GD1").getByRole("button", { name: "收款" });
  await collect.click();
  await loseAnswer(page, service, "orders");
  const amount = page.getByRole("textbox", { name: "本次结算金额" });
  await amount.fill("20");
  await press(page, "这 30.00 算欠款");
  await press(page, "确认收款");
  await page.locator(".save-failure", { hasText: "结果未知，请核对后再试" }).waitFor();
  await press(page, "取消");
  await synchronise(page);
  await rowOf(page, "GD1").getByText("30.00").waitFor();
  await collect.click();
  await dialog(page, "登记收款").getByText("刚才的收款 20.00 元其实已经登记好了。客户又付了一笔的话").waitFor();
  await press(page, "取消");
  await collect.click();
  await amount.waitFor();
});
