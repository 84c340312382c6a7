import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import { nowDateTime, nowToMinute } from "../../app/renderer/core/basics/dates";
import type { Account } from "../../app/renderer/core/records/money";
import type { Order } from "../../app/renderer/core/records/order";
import { customer, prepay } from "../../app/renderer/core/records/samples/customer";
import { account } from "../../app/renderer/core/records/samples/money";
import { order, orderItem, payment } from "../../app/renderer/core/records/samples/order";
import { product } from "../../app/renderer/core/records/samples/product";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import { loseAnswer, openCloudShop, synchronise } from "../support/cloudShop";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";
import { rowOf } from "../support/pageSteps";
import { holdRequest } from "../support/reachService";

const readOrders = (page: Page) => readRecords<Order>(page, "orders");

async function openProgram(records: Parameters<typeof openLedger>[0] = {}) {
  const { page, owner } = await openLedger(records);
  await signIn(page, owner);
  return page;
}

/** Opens order entry, where nothing can be saved before the order has its number. */
async function beginOrder(page: Page) {
  await openMenu(page, "记账开单");
  await page.getByText(/^GD\d{10}$/).waitFor();
}

/** Types into the fields one after the other; null passes one by. */
async function typeAlong(page: Page, texts: readonly (string | null)[]) {
  for (const text of texts) {
    if (text !== null) await page.keyboard.type(text);
    await page.keyboard.press("Tab");
  }
}

test("a sale at the counter needs no mouse, and the next one can begin at once", async () => {
  const page = await openProgram({ customers: [customer({ name: "启明小学" })] });
  await beginOrder(page);

  await page.keyboard.type("qmxx");
  await page.keyboard.press("Enter");
  await typeAlong(page, ["试卷印刷", "份", "2", "0.4*0.5", "120.5"]);
  await page.getByRole("combobox", { name: "客户单位" }).focus();
  await typeAlong(page, [null, null, null, null, "期末试卷"]);
  await page.getByLabel("说明备注").focus();
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await page.getByText(/^开单成功 GD/).waitFor();

  expect(await readOrders(page)).toMatchObject([
    {
      customerName: "启明小学",
      taskName: "期末试卷",
      items: [{ name: "试卷印刷", unit: "份", qty: 0.4, amount: 48.2 }],
      totalAmount: 48.2,
      receivedAmount: 48.2,
      status: "paid",
      payments: [{ amount: 48.2, payMethod: "微信" }],
    },
  ]);

  const unit = page.getByRole("combobox", { name: "客户单位" });
  await expect.poll(() => unit.evaluate((input) => input === document.activeElement)).toBe(true);
  expect(await unit.inputValue()).toBe("");

  // Somebody who only wants a copy: Enter leads past all that stays as it is.
  for (const text of ["", "复印", "", "", "", "0.5"]) {
    await page.keyboard.type(text);
    await page.keyboard.press("Enter");
  }
  await expect.poll(() => page.getByLabel("经营项目").count()).toBe(2);
  await page.keyboard.press("Enter");
  // From the money to the button: a finger that stays on the key does not press that as well.
  for (let times = 0; times < 5; times++) await page.keyboard.down("Enter");
  await page.keyboard.up("Enter");
  const save = page.locator(".rail-foot .primary");
  expect(await save.evaluate((button) => button === document.activeElement)).toBe(true);
  await page.keyboard.press("Enter");
  await expect
    .poll(async () => (await readOrders(page)).map(({ totalAmount }) => totalAmount).sort())
    .toEqual([0.5, 48.2]);

  await page.getByRole("button", { name: "重置" }).click();
  await page.getByRole("button", { name: "确认重置" }).click();
  await page.keyboard.type("下一位");
  expect(await unit.inputValue()).toBe("下一位");
});

test("initials in the field mean the customer, several of them or of one name are asked about, and a new name stays one", async () => {
  const page = await openProgram({
    customers: [
      customer({ id: "hd", name: "宏达广告", discountRate: 75 }),
      customer({ id: "js", name: "江城设计院", discountRate: 90 }),
      customer({ id: "jd", name: "江城大学" }),
      customer({ id: "east", name: "王强", phone: "13511110003", createdAt: "2025-01-01 08:00:00" }),
      customer({ id: "west", name: "王强", phone: "13511110004", discountRate: 80 }),
    ],
  });
  await openMenu(page, "记账开单");
  const unit = page.getByRole("combobox", { name: "客户单位" });
  const sell = async (name: string) => {
    await page.getByText(/^GD\d{10}$/).waitFor();
    await unit.fill(name);
    await page.getByLabel("经营项目").first().fill("复印");
    await page.getByLabel("份数").first().fill("1");
    await page.getByLabel("实价").first().fill("100");
    await page.locator(".rail-foot .primary").click();
  };
  const dialog = page.getByRole("dialog");

  await sell("hd");
  await sell("jc");
  await dialog.getByRole("button", { name: "江城设计院" }).click();
  expect(await unit.inputValue()).toBe("江城设计院");
  await page.locator(".rail-foot .primary").click();
  await sell("王强");
  await dialog.getByRole("button", { name: "王强（13511110004）" }).click();
  await page.locator(".rail-foot .primary").click();
  await sell("江城");
  await dialog.getByRole("button", { name: "就叫「江城」" }).click();
  // Twice the same letters are a name; its next order asks nothing.
  await unit.fill("HD");
  await page.keyboard.press("Tab");
  expect(await unit.inputValue()).toBe("宏达广告");
  await sell("HD");
  await dialog.getByRole("button", { name: "就叫「HD」" }).click();
  await sell("HD");

  await expect
    .poll(async () =>
      (await readOrders(page)).map(({ customerName, totalAmount }) => `${customerName} ${totalAmount}`).sort(),
    )
    .toEqual(["HD 100", "HD 100", "宏达广告 75", "江城 100", "江城设计院 90", "王强 80"].sort());
});

test("a product whose whole name is typed comes with its unit and price, and no key is lost on the way to the next", async () => {
  const page = await openProgram({ products: [product({ name: "胶装", unit: "本", price: 15 })] });
  await openMenu(page, "记账开单");
  await page.getByLabel("经营项目", { exact: true }).click();
  // After own words the unit comes first, unless a figure is typed.
  for (const text of ["胶装", "2", "", "", "A3复印", "张", "", "30", "0.4", "名片", "5", "", "20"]) {
    await page.keyboard.type(text);
    await page.keyboard.press("Enter");
  }
  const typed = (label: string) =>
    page.locator(`[aria-label="${label}"]`).evaluateAll((boxes: HTMLInputElement[]) => boxes.map(({ value }) => value));
  expect(await typed("经营项目")).toEqual(["胶装", "A3复印", "名片", ""]);
  expect([await typed("单位"), await typed("份数"), await typed("实价")]).toEqual([
    ["本", "张", "张", "张"],
    ["2", "1", "5", "1"],
    ["15", "0.4", "20", ""],
  ]);
  await page.getByRole("button", { name: "删除该行" }).last().click();
  await page.getByRole("button", { name: "删除该行" }).last().click();
  await page.getByRole("button", { name: "删除该行" }).last().click();

  // The expression that is being typed leaves room to click the copies beside it.
  await page.getByLabel("计量明细").fill("2.44*1.22");
  await page.getByLabel("份数").click();
  await page.keyboard.type("3");
  expect(await page.getByLabel("计量明细").inputValue()).toBe("2.44*1.22");

  // Enter does not pass by what was refused.
  await page.getByLabel("实价").click();
  await page.keyboard.type("50+30");
  await page.keyboard.press("Enter");
  expect(await page.getByLabel("实价").evaluate((input) => input === document.activeElement)).toBe(true);
});

test("Enter takes the product that is marked while its name is typed, and the last entry keeps the text", async () => {
  const products = [
    product({ id: "a", name: "A4黑白复印", price: 0.2 }),
    product({ id: "b", name: "名片", price: 35 }),
    product({ id: "c", name: "铜版纸装订，A4", price: 15 }),
    product({ id: "d", name: "黑白双面（蓝纹纸）", price: 0.4, builtin: true }),
  ];
  const page = await openProgram({ products });
  await openMenu(page, "记账开单");
  const typed = (label: string) =>
    page.locator(`[aria-label="${label}"]`).evaluateAll((boxes: HTMLInputElement[]) => boxes.map(({ value }) => value));
  for (const [text, keys, name, price] of [
    ["黑白", ["Enter"], "A4黑白复印", "0.2"],
    ["mp", ["Enter"], "名片", "35"],
    ["黑白", ["Tab"], "A4黑白复印", "0.2"],
    // Letters are a short way also where they stand in the name itself; capitals that do not are a name.
    ["A4", ["Enter"], "A4黑白复印", "0.2"],
    // The price of the product before is not that of another name.
    ["MP", ["Enter"], "MP", ""],
    ["名片", ["Enter"], "名片", "35"],
    // The letters of a name in another order are the same thing, if they have its beginning.
    ["黑白A4", ["Enter"], "A4黑白复印", "0.2"],
    ["A4纸", ["Enter"], "A4纸", ""],
    ["黑白", ["ArrowUp", "Enter"], "黑白", ""],
    // From the one that is marked to the next
    ["黑白", ["ArrowDown", "Enter"], "黑白双面（蓝纹纸）", "0.4"],
    ["蓝纹纸", ["Enter"], "蓝纹纸", ""],
    ["A4", ["Escape", "Tab"], "A4", ""],
    // Each word of it is in the name, but not as they were typed.
    ["A4 复印", ["Enter"], "A4黑白复印", "0.2"],
    ["A4 纸", ["Enter"], "A4 纸", ""],
  ] as const) {
    await page.getByLabel("经营项目").click();
    await page.keyboard.press("Control+A");
    await page.keyboard.type(text);
    for (const key of keys) await page.keyboard.press(key);
    expect([text, await typed("经营项目"), await typed("实价")]).toEqual([text, [name], [price]]);
  }
  await page.getByLabel("经营项目").click();
  await page.keyboard.press("Control+A");
  await page.keyboard.type("mp");
  await page.keyboard.press("Enter");
  await page.keyboard.type("3");
  expect(await typed("份数")).toEqual(["3"]);

  // A word put right is the same article.
  await page.getByLabel("经营项目").press("End");
  await page.keyboard.type("（双面）");
  await page.keyboard.press("Escape");
  await page.keyboard.press("Enter");
  expect([await typed("经营项目"), await typed("实价")]).toEqual([["名片（双面）"], ["35"]]);
});

test("Enter takes the customer whose name has been begun, and nobody for the name of somebody else", async () => {
  const others = ["开封城建", "KFC"].map((name) => customer({ id: name, name, contact: "李老师" }));
  const named = ["中建一局三公司", "中建一局", "陈建国", "金石监理"].map((name) => customer({ id: name, name }));
  const page = await openProgram({
    customers: [customer({ name: "启明小学", phone: "13900001111" }), ...others, ...named],
    orders: [order({ customerId: "中建一局三公司", customerName: "中建一局三公司" })],
  });
  await openMenu(page, "记账开单");
  const unit = page.getByRole("combobox", { name: "客户单位" });
  const isInLines = () => page.getByLabel("经营项目").evaluate((input) => input === document.activeElement);
  for (const [text, marked, name] of [
    ["启明", "启明小学", "启明小学"],
    // Somebody new, who is called like the contact of a company.
    ["李老师", "按原文录入「李老师」", "李老师"],
    // The initials of one may be the name of another.
    ["kfc", "KFC", "KFC"],
    ["qmxx", "启明小学", "启明小学"],
    // All of the initials, though another one came last.
    ["zjyj", "中建一局", "中建一局"],
    // A person's name that begins another's.
    ["陈建", "按原文录入「陈建」", "陈建"],
    ["金石", "金石监理", "金石监理"],
  ] as const) {
    await unit.fill("");
    await unit.pressSequentially(text);
    await page.getByRole("option", { name: marked, selected: true }).waitFor();
    await unit.press("Enter");
    expect([await unit.inputValue(), await isInLines()]).toEqual([name, true]);
  }
  // It lies on what is chosen next.
  expect(await page.getByText(/已换成客户/).count()).toBe(0);
  await unit.fill("启明");
  await unit.press("Enter");
  expect(await page.getByLabel("联系电话").inputValue()).toBe("13900001111");
  // Whoever came last of several is told.
  await unit.fill("中建");
  await unit.press("Enter");
  await page.getByText("「中建」已换成客户「中建一局三公司」").waitFor();
});

test("a product that is chosen for what is being typed fills its line and adds none, at the customer's own price", async () => {
  const poster = product({ name: "海报", price: 18 });
  const school = customer({ name: "启明小学", prices: [{ productId: poster.id, price: 12 }] });
  const page = await openProgram({ products: [poster], customers: [school] });
  await openMenu(page, "记账开单");
  await page.getByRole("combobox", { name: "客户单位" }).fill(school.name);
  await page.getByLabel("经营项目").fill("海报");
  await page.getByLabel("经营项目").dblclick();
  await page.getByPlaceholder("搜索货品名称").fill("海报");
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "完成选择" }).click();
  expect(
    await page.getByLabel("实价").evaluateAll((boxes: HTMLInputElement[]) => boxes.map(({ value }) => value)),
  ).toEqual(["12"]);
});

test("a poster typed in centimetres is asked about before its money is booked, and one in metres can be saved", async () => {
  const page = await openProgram();
  await openMenu(page, "记账开单");
  const sell = async (size: string, unit: string, answer: string) => {
    await page.getByLabel("经营项目", { exact: true }).fill("喷绘");
    await page.getByLabel("单位", { exact: true }).fill(unit);
    await page.getByLabel("计量明细").fill(size);
    await page.getByLabel("实价").fill("35");
    await page.getByRole("button", { name: "收款并保存" }).last().click();
    await page.getByRole("dialog", { name: "这里填的尺寸对吗？" }).waitFor();
    expect(await page.getByText(/^开单成功/).count()).toBe(0);
    await page.getByRole("button", { name: answer }).click();
  };
  for (const unit of ["平米", "张"]) {
    await sell("60*90", unit, "是厘米，改过来");
    expect(await page.getByLabel("计量明细").inputValue()).toBe("0.6*0.9");
    expect(await page.getByLabel("单位", { exact: true }).inputValue()).toBe("平米");
  }
  expect(await readOrders(page)).toEqual([]);
  await sell("40*5", "平米", "对，保存");
  await page.getByText(/^开单成功/).waitFor();
  expect(await readOrders(page)).toMatchObject([{ totalAmount: 7000, receivedAmount: 7000 }]);
});

test("a line without a price is asked about also when others have one, and the money is typed in sight", async () => {
  const page = await openProgram();
  await page.setViewportSize({ width: 1093, height: 600 });
  await openMenu(page, "记账开单");
  await page.getByLabel("经营项目", { exact: true }).click();
  for (const text of ["喜帖", "", "", "", "", "奖状", "", "", "", "10", ""]) {
    await page.keyboard.type(text);
    await page.keyboard.press("Enter");
  }
  await page.keyboard.type("50");
  const received = page.getByLabel("已收金额");
  const [box, bar] = [await received.boundingBox(), await page.locator(".rail-foot").boundingBox()];
  expect(box!.y + box!.height).toBeLessThan(bar!.y);
  expect(await page.locator(".rail-foot output").innerText()).toContain("应找零");
  await page.getByRole("button", { name: "收款并保存" }).last().click();
  await page
    .getByRole("dialog")
    .getByText(/^第 1 行还没有填实价/)
    .waitFor();
  await page.keyboard.press("Escape");
  const price = page.getByLabel("实价").first();
  await expect.poll(() => price.evaluate((box) => box === document.activeElement)).toBe(true);
  expect(await readOrders(page)).toEqual([]);
});

test("whoever only saves an order, or wants its slip at once, says whether it is paid", async () => {
  const page = await openProgram();
  for (const [button, answer, shown] of [
    ["保存并预览单据", "已收 35.00", "已结清"],
    ["仅保存，继续开下一单", "还没收，记欠款", "开单成功"],
  ] as const) {
    await openMenu(page, "记账开单");
    await page.getByLabel("经营项目", { exact: true }).fill("奖状");
    await page.getByLabel("实价").fill("35");
    await page.getByRole("button", { name: button }).click();
    await page.getByRole("dialog", { name: "钱收了吗？" }).getByRole("button", { name: answer }).click();
    await page.getByText(shown).first().waitFor();
  }
  expect((await readOrders(page)).map(({ unpaidAmount }) => unpaidAmount).sort()).toEqual([0, 35]);
});

test("who pays an old debt along is not only given change, which stays in sight until the next order is begun", async () => {
  const owed = order({ customerName: "李姐奶茶", businessDate: nowToMinute(), totalAmount: 70, unpaidAmount: 70 });
  const page = await openProgram({ orders: [owed] });
  await openMenu(page, "记账开单");
  const unit = page.getByRole("combobox", { name: "客户单位" });
  for (const [received, told] of [
    ["100", "上一单多收"],
    ["150", "付旧账的，只找"],
  ] as const) {
    await unit.fill("李姐奶茶");
    await page.getByLabel("经营项目", { exact: true }).fill("菜单");
    await page.getByLabel("实价").fill("30");
    await page.getByLabel("已收金额").fill(received);
    await page.getByText("客户别的单还欠 70.00").waitFor();
    await page.getByRole("button", { name: "收款并保存" }).last().click();
    const above = page.locator(".rail-foot").getByText(told);
    await above.waitFor();
    await unit.pressSequentially("张");
    await above.waitFor({ state: "detached" });
  }
});

test("money from a customer on account is booked by the button that stands out", async () => {
  const page = await openProgram({ customers: [customer({ name: "启明小学", creditCustomer: true })] });
  await openMenu(page, "记账开单");
  await page.getByRole("combobox", { name: "客户单位" }).fill("启明小学");
  await page.getByLabel("经营项目").fill("试卷");
  await page.getByLabel("实价").fill("80");
  const usual = page.locator(".rail-foot .primary");
  expect(await usual.innerText()).toBe("记账并保存");
  await page.getByLabel("已收金额").fill("50");
  await usual.click();
  await page.getByText(/^开单成功 GD/).waitFor();
  expect(await readOrders(page)).toMatchObject([{ receivedAmount: 50, unpaidAmount: 30 }]);
});

test("a remark put right on an order that is not paid books no money, and a 0 that was typed stays one", async () => {
  const items = [orderItem({ name: "展架", price: 80, amount: 80, performance: 4 })];
  const debt = order({ items, businessDate: nowToMinute(), totalAmount: 80, grossAmount: 80, unpaidAmount: 80 });
  const page = await openProgram({ orders: [debt] });
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("说明备注").fill("周五来取");
  await page.locator(".rail-foot .primary").click();
  await page.getByText(/已更新$/).waitFor();
  const corrected = { remark: "周五来取", receivedAmount: 0, unpaidAmount: 80, operatorName: "小李" };
  expect(await readOrders(page)).toMatchObject([corrected]);

  // The other button, which takes the whole debt, may be pressed for the same.
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("说明备注").fill("周六来取");
  await page.getByRole("button", { name: "收款并保存" }).last().click();
  await page.getByRole("dialog", { name: "钱收了吗？" }).getByRole("button", { name: "还没收，记欠款" }).click();
  await expect.poll(() => page.getByLabel("说明备注").inputValue()).toBe("");
  expect(await readOrders(page)).toMatchObject([{ ...corrected, remark: "周六来取" }]);

  await page.getByLabel("经营项目").fill("横幅");
  await page.getByLabel("实价").fill("60");
  await page.getByLabel("已收金额").fill("0");
  await page.getByLabel("说明备注").focus();
  expect(await page.getByLabel("已收金额").inputValue()).toBe("0");
  await page.getByRole("button", { name: "收款并保存" }).first().click();
  await page.getByText(/^开单成功 GD/).waitFor();
  expect((await readOrders(page)).map(({ receivedAmount }) => receivedAmount)).toEqual([0, 0]);
});

test("a price that was only passed through stays in its order, and no number is lost by looking at the page", async () => {
  const page = await openProgram();
  await openMenu(page, "记账开单");
  const code = page.getByText(/^GD\d{10}$/);
  const first = await code.innerText();
  await openMenu(page, "营业概览");
  await openMenu(page, "记账开单");
  expect(await code.innerText()).toBe(first);
  await page.reload();
  await openMenu(page, "记账开单");
  expect(await code.innerText()).toBe(first);

  await page.getByLabel("经营项目").press("ArrowDown");
  await page.getByRole("listbox", { name: "货品" }).press("Enter");
  const price = page.getByLabel("实价");
  expect(await price.inputValue()).not.toBe("");
  await price.focus();
  await page.keyboard.press("Tab");
  await page.getByRole("button", { name: "收款并保存" }).last().click();
  await page.getByText(`开单成功 ${first}`).waitFor();

  expect(await price.inputValue()).toBe("");
  await expect.poll(() => code.innerText()).toBe(first.replace(/\d+$/, (digits) => `${Number(digits) + 1}`));
  expect((await readOrders(page))[0]?.totalAmount).toBeGreaterThan(0);
});

/** Whether somebody can see it and click it. */
const isInSight = (part: Locator) =>
  part.evaluate((element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    return element.contains(document.elementFromPoint(left + width / 2, top + height / 2));
  });

test("total, way of payment and save buttons stay in sight, whatever the order has grown to", async () => {
  const unit = customer({ id: "cus_1", name: "蓝天设计院" });
  const long = order({
    ...{ customerId: unit.id, customerName: unit.name, businessDate: nowToMinute() },
    items: Array.from({ length: 300 }, (_, line) =>
      orderItem({ price: 2, amount: 2, qtyExpr: line === 149 ? "(1" : "1" }),
    ),
    ...{ grossAmount: 600, totalAmount: 600, unpaidAmount: 600 },
  });
  const page = await openProgram({ orders: [long], customers: [unit], prepays: [prepay({ customerId: unit.id })] });
  await page.setViewportSize({ width: 1366, height: 700 });
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("已收金额").fill("500");
  await page.getByRole("button", { name: "这 100.00 算抹零" }).click();
  expect(await isInSight(page.getByLabel("抹零原因"))).toBe(true);
  await page.getByRole("button", { name: "增加空行" }).click();
  await expect
    .poll(() =>
      page
        .getByLabel("经营项目")
        .last()
        .evaluate((box) => box === document.activeElement),
    )
    .toBe(true);
  expect(await isInSight(page.getByLabel("经营项目").last())).toBe(true);

  const total = page.getByText("应收金额（实售）");
  const save = page.getByRole("button", { name: "收款并保存" }).last();
  for (const scrolledTo of [page.getByText("明细合计"), page.getByText("单据状态")]) {
    await scrolledTo.scrollIntoViewIfNeeded();
    for (const part of [total, page.getByLabel("结算方式"), save]) expect(await isInSight(part)).toBe(true);
  }

  await save.click();
  await page.locator(".save-failure", { hasText: "第 150 行「计量明细」的算式无法计算：(1" }).waitFor();
  const faulty = page.getByRole("row", { name: "150" }).getByLabel("计量明细");
  await expect.poll(() => faulty.evaluate((box) => box === document.activeElement)).toBe(true);
  expect(await isInSight(faulty)).toBe(true);

  await page.setViewportSize({ width: 1000, height: 700 });
  await expect.poll(() => isInSight(save)).toBe(true);
  expect(await isInSight(page.getByRole("status").filter({ hasText: "应收 600.00" }))).toBe(true);
});

test("staff see neither costs nor performance nor what a customer owes while they take an order, and are warned all the same", async () => {
  const staff = { username: "xiaolin", password: "lin-2025" };
  const user = await buildLocalUser({
    ...{ ...staff, name: "小林", role: "staff", phone: "", remark: "", active: true, caps: ["viewCustomers"] },
  });
  const debtor = { customerId: "cus_1", customerName: "启明小学" };
  const { page } = await openLedger({
    users: [user],
    customers: [customer({ id: "cus_1", name: "启明小学", creditLimit: 700 })],
    orders: [order({ ...debtor, totalAmount: 699, unpaidAmount: 699 })],
  });
  await signIn(page, staff);
  await openMenu(page, "记账开单");
  await page.getByRole("combobox", { name: "客户单位" }).fill("启明小学");
  await page.getByLabel("经营项目", { exact: true }).fill("试卷");
  await page.getByLabel("实价", { exact: true }).fill("20");
  await page.getByText("该客户已超出信用额度。").waitFor();
  expect(await page.getByText(/699|700/).count()).toBe(0);
  await page.getByRole("button", { name: "从货品库添加" }).click();
  await page.getByRole("columnheader", { name: "显示价格" }).waitFor();
  expect(await page.getByText(/成本|绩效/).count()).toBe(0);
});

test("an edit after a refund keeps the money that came in", async () => {
  const page = await openProgram();
  await beginOrder(page);
  await page.getByLabel("经营项目").fill("展架");
  await page.getByLabel("实价").fill("100");
  await page.getByRole("button", { name: "收款并保存" }).first().dblclick({ delay: 150 });
  await page.getByText(/^开单成功 GD/).waitFor();
  expect(await page.getByText("请至少录入一行有效的经营项目").count()).toBe(0);

  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "更多" }).click();
  await page.getByRole("button", { name: "退款" }).click();
  await page.getByRole("textbox", { name: "本次退款金额" }).fill("30");
  await page.getByRole("button", { name: "确认退款" }).click();
  await page.getByText("已登记退款 30.00").waitFor();
  await page.keyboard.press("Escape");

  await page.getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("实价").fill("70");
  await page.getByText("本单已退款 30.00 元，净已收 70.00 元").waitFor();
  await page.getByRole("button", { name: "仅保存，继续开下一单" }).click();
  await page.getByText(/^单据 GD\d+ 已更新/).waitFor();
  expect(await readOrders(page)).toMatchObject([
    { totalAmount: 70, receivedAmount: 100, unpaidAmount: 0, status: "paid", payments: [{ amount: 100 }] },
  ]);
});

test("money leaves a paid order only after a question that names it", async () => {
  const items = [orderItem({ name: "展架", price: 60, amount: 60 })];
  const sums = { items, grossAmount: 60, totalAmount: 60, receivedAmount: 60, status: "paid" } as const;
  const paid = order({ ...sums, id: "o1", code: "GD1", businessDate: nowToMinute(), accountId: "drawer" });
  const old = { ...paid, id: "o2", code: "GD2", accountId: "" };
  const counted = { openingBalance: 500, openingDate: "2026-06-30", updatedAt: "2026-07-01 08:00:00" };
  const accounts = [
    account({ id: "drawer", name: "现金抽屉" }),
    account({ id: "box", name: "备用金", ...counted }),
    account({ id: "bank", name: "对公账户" }),
  ];
  // Of this one, 20 were there when the box was counted.
  const payments = [
    payment({ id: "p1", amount: 20, accountId: "box", date: "2026-06-01", createdAt: "2026-06-01 10:00:00" }),
    payment({ id: "p2", amount: 40, accountId: "box", date: nowDateTime().slice(0, 10), createdAt: nowDateTime() }),
  ];
  const parted = { ...paid, id: "o3", code: "GD3", accountId: "box", payments };
  const two = [
    payment({ id: "p3", amount: 30, accountId: "drawer" }),
    payment({ id: "p4", amount: 30, accountId: "bank" }),
  ];
  const page = await openProgram({
    orders: [paid, old, parted, { ...paid, id: "o4", code: "GD4", accountId: "bank", payments: two }],
    accounts,
  });

  await openMenu(page, "账目单据");
  await rowOf(page, "GD1").getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("实价").fill("45");
  await page.getByRole("button", { name: "记账并保存" }).last().click();
  const question = page.getByRole("dialog", { name: "已收的钱会变少" });
  await question.getByText("本单原来已收 60.00 元，保存后是 45.00 元：「现金抽屉」会少 15.00 元。").waitFor();
  await question.getByRole("button", { name: "取消" }).click();
  expect(await readOrders(page)).toMatchObject([{ receivedAmount: 60 }, { receivedAmount: 60 }, parted, {}]);
  await page.getByRole("button", { name: "记账并保存" }).last().click();
  await question.getByRole("button", { name: "减少并保存" }).click();
  await page.getByText("单据 GD1 已更新").waitFor();
  await page.getByText("账上已减 15.00 元，请把钱退给客户，不用再登记退款").waitFor();
  expect(await page.getByText(/应退客户/).count()).toBe(0);
  expect(await readOrders(page)).toMatchObject([{ totalAmount: 45, receivedAmount: 45 }, old, parted, {}]);

  // No account holds its money, so none would hold less.
  await openMenu(page, "账目单据");
  await rowOf(page, "GD2").getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("实价").fill("45");
  await page.getByRole("button", { name: "记账并保存" }).last().click();
  await question.getByText("先在「账目单据」对这张单登记退款").waitFor();
  await question.getByRole("button", { name: "取消" }).click();

  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "放弃并离开" }).click();
  await rowOf(page, "GD3").getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("实价").fill("10");
  await page.getByRole("button", { name: "记账并保存" }).last().click();
  await question.getByText("「备用金」会少 40.00 元").waitFor();
  await question.getByText("另外 10.00 元是填账户余额以前收的").waitFor();
  await question.getByRole("button", { name: "现在退给客户" }).waitFor();
  await question.getByRole("button", { name: "取消" }).click();

  // The money on the order's account is gone: none of it can go to the one that is chosen.
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "放弃并离开" }).click();
  await rowOf(page, "GD4").getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("已收金额").fill("20");
  await page.getByLabel("收款账户").selectOption("box");
  await page.getByRole("button", { name: "记账并保存" }).last().click();
  await question.getByText("「现金抽屉」会少 10.00 元，「对公账户」会少 30.00 元").waitFor();
  await question.getByRole("button", { name: "减少并保存" }).click();
  await page.getByText("单据 GD4 已更新").waitFor();
});

test("who corrects how the rest was paid says whether the deposit is meant, too", async () => {
  const items = [orderItem({ name: "展架", price: 100, amount: 100 })];
  const payments = [30, 70].map((amount) =>
    payment({ id: `p${amount}`, amount, payMethod: "现金", accountId: "drawer" }),
  );
  const sums = { items, grossAmount: 100, totalAmount: 100, receivedAmount: 100, status: "paid" } as const;
  const paid = order({ ...sums, payments, businessDate: nowToMinute(), payMethod: "现金", accountId: "drawer" });
  const accounts = [
    account({ id: "drawer", name: "现金抽屉" }),
    account({ id: "wechat", name: "微信零钱", kind: "wechat" }),
  ];
  const page = await openProgram({ orders: [paid], accounts });

  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("结算方式").selectOption("微信");
  await page.getByRole("button", { name: "仅保存，继续开下一单" }).click();
  const question = page.getByRole("dialog", { name: "改哪几笔收款？" });
  await question.getByText("分几次收了本单 100.00 元，最后一笔是 70.00 元").waitFor();
  await question.getByRole("button", { name: "只改最后一笔" }).click();
  await page.getByText(/^单据 .*已更新/).waitFor();
  expect(await readOrders(page)).toMatchObject([
    {
      payments: [
        { amount: 30, accountId: "drawer" },
        { amount: 70, accountId: "wechat", payMethod: "微信" },
      ],
    },
  ]);
  // On an account of its own by now, the deposit can still be put right.
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("「现金抽屉」收的 30.00 也改到这里").check();
  await page.getByRole("button", { name: "仅保存，继续开下一单" }).click();
  await page.getByText("「现金抽屉」少 30.00，「微信零钱」多 30.00").waitFor();
  await openMenu(page, "操作日志");
  await page.getByText("「现金抽屉」少 70.00，「微信零钱」多 70.00").first().waitFor();
});

test("the rest of an order is taken in another way than its deposit, which moves only after a question", async () => {
  const items = [orderItem({ name: "展架", price: 400, amount: 400 })];
  const deposit = payment({ id: "p1", amount: 150, payMethod: "微信", accountId: "wechat" });
  const sums = { items, grossAmount: 400, totalAmount: 400, receivedAmount: 150, unpaidAmount: 250 };
  const paidBy = { payMethod: "微信", accountId: "wechat", status: "partial" } as const;
  const accounts = [
    account({ id: "drawer", name: "现金抽屉" }),
    account({ id: "wechat", name: "微信零钱", kind: "wechat" }),
  ];
  const owed = order({ ...sums, ...paidBy, payments: [deposit], businessDate: nowToMinute() });
  const page = await openProgram({ orders: [owed], accounts });
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("结算方式").selectOption("现金");
  const usual = page.locator(".rail-foot .primary");
  expect(await usual.innerText()).toBe("记账并保存");
  await usual.click();
  const question = page.getByRole("dialog", { name: "之前收的钱也改账户？" });
  await question.getByText("之前收的 150.00 元会从「微信零钱」改到「现金抽屉」").waitFor();
  await question.getByRole("button", { name: "取消" }).click();
  await page.getByRole("button", { name: "收款并保存" }).last().click();
  await page.getByText("本次收款 250.00 元").waitFor();
  const payments = [deposit, { amount: 250, payMethod: "现金", accountId: "drawer" }];
  expect(await readOrders(page)).toMatchObject([{ receivedAmount: 400, unpaidAmount: 0, payments }]);
});

test("an old order is put right without its money coming twice to an account that was counted since", async () => {
  const items = [orderItem({ name: "展架", price: 100, amount: 100 })];
  const sums = { items, grossAmount: 100, totalAmount: 100, receivedAmount: 100, status: "paid" } as const;
  const old = order({
    ...sums,
    payMethod: "无",
    accountId: "",
    businessDate: nowToMinute(),
    importedAt: nowDateTime(),
  });
  const drawer = account({
    id: "drawer",
    name: "现金抽屉",
    openingBalance: 500,
    openingDate: nowDateTime().slice(0, 10),
    updatedAt: nowDateTime(),
  });
  const page = await openProgram({ orders: [old], accounts: [drawer] });

  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("结算方式").selectOption("现金");
  await page.getByRole("button", { name: "仅保存，继续开下一单" }).click();
  await page.getByText(/^单据 .*已更新/).waitFor();
  expect(await readOrders(page)).toMatchObject([{ payMethod: "现金", accountId: "drawer" }]);
  const counted = (await readRecords<Account>(page, "accounts")).find(({ id }) => id === "drawer");
  expect(counted?.openingBalance).toBe(400);
});

test("a letter typed into the customer's name by mistake and deleted again costs an order nothing", async () => {
  const unit = customer({ id: "cus_1", name: "蓝天设计院", discountRate: 90 });
  const stored = order({
    ...{ customerId: unit.id, customerName: unit.name, businessDate: nowToMinute() },
    ...{ items: [orderItem({ price: 100, amount: 100 })], grossAmount: 100, totalAmount: 100 },
    ...{ receivedAmount: 100, prepayAmount: 40, status: "paid" },
  });
  const page = await openProgram({
    orders: [stored],
    customers: [unit],
    prepays: [prepay({ customerId: unit.id, amount: 40 })],
  });
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "修改", exact: true }).click();
  const name = page.getByRole("combobox", { name: "客户单位" });
  await name.press("End");
  await name.press("x");
  await page.getByText("预存余额").waitFor({ state: "detached" });
  await name.press("Backspace");
  await page.getByRole("button", { name: "仅保存，继续开下一单" }).click();
  await page.getByText(/^单据 GD\d+ 已更新/).waitFor();
  const { updatedAt: _, operatorId: __, operatorName: ___, ...untouched } = stored;
  expect(await readOrders(page)).toMatchObject([untouched]);
});

test("an order form that was left open belongs to the day and the hour in which it is filled in", async () => {
  const page = await openProgram();
  await page.clock.install({ time: "2025-03-01T20:00:00" });
  await openMenu(page, "记账开单");
  await page.getByText("GD2503010001").waitFor();
  await page.clock.fastForward("12:00:00");
  await page.getByText("GD2503020001").waitFor();
  const date = page.getByLabel("业务日期");
  expect(await date.inputValue()).toBe("2025-03-02T08:00");
  await page.clock.fastForward("01:30:00");
  await expect.poll(() => date.inputValue()).toBe("2025-03-02T09:30");
  await date.fill("2025-03-01T17:00");
  await page.clock.fastForward("00:10:00");
  expect(await date.inputValue()).toBe("2025-03-01T17:00");
});

test("the first order after a night that the computer slept through is not booked on the evening before", async () => {
  const page = await openProgram();
  await page.clock.install({ time: new Date("2026-12-31T20:00:00") });
  await beginOrder(page);
  // No timer runs while a computer sleeps.
  await page.clock.setSystemTime(new Date("2027-01-01T08:30:00"));
  await page.keyboard.type("KTV");
  expect(await page.getByLabel("业务日期").inputValue()).toBe("2027-01-01T08:30");
  expect(await page.getByRole("combobox", { name: "客户单位" }).inputValue()).toBe("KTV");
  await page.getByText(/^GD270101\d{4}$/).waitFor();
});

test("an order half typed the evening before belongs to the day on which it is saved", async () => {
  const page = await openProgram();
  await page.clock.install({ time: new Date("2026-12-31T20:00:00") });
  await openMenu(page, "记账开单");
  await page.getByRole("combobox", { name: "客户单位" }).fill("启明小学");
  await page.clock.fastForward("12:00:00");
  const date = page.getByLabel("业务日期");
  await expect.poll(() => date.inputValue()).toBe("2027-01-01T08:00");
  expect(await page.getByRole("combobox", { name: "客户单位" }).inputValue()).toBe("启明小学");
  await date.fill("2026-12-31T20:10");
  await page.clock.fastForward("24:00:00");
  expect(await date.inputValue()).toBe("2026-12-31T20:10");
});

test("an order that was typed and not saved comes back after the window was loaded anew", async () => {
  const page = await openProgram();
  await openMenu(page, "记账开单");
  await page.getByRole("combobox", { name: "客户单位" }).fill("启明小学");
  await page.getByLabel("经营项目").fill("奖状");
  await page.getByLabel("份数").fill("40");
  await openMenu(page, "营业概览");
  await page.getByRole("button", { name: "放弃并离开" }).click();

  await page.reload();
  await openMenu(page, "记账开单");
  await page.getByText("发现上次未保存的开单草稿（刚刚），是否恢复？").waitFor();
  await page.keyboard.press("Enter");
  await page.getByText("已恢复上次未保存的开单草稿").waitFor();
  await page.getByText(/^GD\d{10}$/).waitFor();
  await page.getByLabel("实价").fill("1.5");
  await page.getByRole("button", { name: "记账并保存" }).first().click();
  await page.getByText(/^开单成功 GD/).waitFor();
  expect(await readOrders(page)).toMatchObject([
    { customerName: "启明小学", items: [{ name: "奖状", qty: 40 }], unpaidAmount: 60, status: "unpaid", payments: [] },
  ]);

  // What was deleted again does not.
  const unit = page.getByRole("combobox", { name: "客户单位" });
  await unit.fill("小学");
  await openMenu(page, "营业概览");
  await page.getByRole("button", { name: "放弃并离开" }).click();
  await openMenu(page, "记账开单");
  await page.getByRole("dialog", { name: "恢复草稿" }).getByText("小学").waitFor();
  await page.keyboard.press("Enter");
  await expect.poll(() => unit.inputValue()).toBe("小学");
  await unit.fill("");
  await openMenu(page, "营业概览");
  await beginOrder(page);
  expect(await page.getByRole("dialog").count()).toBe(0);
});

test("an order that was left for another customer is still there when that one's is saved", async () => {
  const page = await openProgram();
  const leave = async () => {
    await openMenu(page, "营业概览");
    const question = page.getByRole("button", { name: "放弃并离开" });
    if (await question.isVisible()) await question.click();
    await openMenu(page, "记账开单");
  };
  await openMenu(page, "记账开单");
  await page.getByLabel("经营项目").fill("奖状");
  await leave();
  const offer = page.getByRole("dialog", { name: "恢复草稿" });
  await offer.waitFor();
  await page.keyboard.press("Escape");
  await page.getByLabel("经营项目").fill("横幅");
  await page.getByRole("button", { name: "仅保存，继续开单" }).click();
  await page.getByText(/^开单成功 GD/).waitFor();
  await leave();
  await offer.getByRole("button", { name: "恢复", exact: true }).click();
  expect(await page.getByLabel("经营项目").inputValue()).toBe("奖状");

  // Of two that were left, the later one is offered as soon as the first is declined.
  await leave();
  await offer.getByText("奖状").waitFor();
  await page.keyboard.press("Escape");
  await page.getByLabel("经营项目").fill("展架");
  await leave();
  await offer.getByText("奖状").waitFor();
  await offer.getByRole("button", { name: "不恢复" }).click();
  await offer.getByText("展架").waitFor();
  await page.keyboard.press("Enter");
  expect(await page.getByLabel("经营项目").inputValue()).toBe("展架");
});

test("an order that was left half typed to correct another one comes back as soon as that one is saved", async () => {
  const page = await openProgram({ orders: [order({ items: [orderItem({ price: 9, amount: 9 })] })] });
  await openMenu(page, "记账开单");
  await page.getByLabel("经营项目").fill("奖状");
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "放弃并离开" }).click();
  await page.getByText("全部", { exact: true }).click();
  await page.getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("说明备注").fill("自提");
  await page.getByRole("button", { name: "仅保存，继续开下一单" }).click();
  await page.getByText(/^发现上次未保存的开单草稿/).waitFor();
  await page.keyboard.press("Enter");
  await expect.poll(() => page.getByLabel("经营项目").inputValue()).toBe("奖状");
  await openMenu(page, "营业概览");
  await page.getByText("回到本页时可以恢复").waitFor();
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "收款并保存" }).last().click();
  await page.getByRole("button", { name: "按 0 元保存" }).click();
  await page.getByText(/^开单成功/).waitFor();
  expect(await readOrders(page)).toHaveLength(2);
  expect(await page.getByText(/^发现上次未保存的开单草稿/).count()).toBe(0);
});

test("an order that another computer changes while it is open here is not overwritten, and what is typed stays", async () => {
  // As older versions have stored it
  const items = [orderItem({ name: "展架", price: 100, amount: 100, qtyExpr: undefined })];
  const shared = order({ id: "shared", taskName: "原来的", items, businessDate: nowToMinute() });
  const { service, page, shopId, changeElsewhere } = await openCloudShop({ orders: [shared] });
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "修改", exact: true }).click();
  const task = page.getByLabel("制作任务");
  await task.fill("这里改的");

  changeElsewhere({ orders: [{ ...shared, taskName: "别处改的", requirement: "加急" }] });
  await page.getByRole("button", { name: "仅保存，继续开下一单" }).click();
  await page.getByText("那边填的是：任务名称 别处改的").waitFor();
  await expect.poll(() => page.getByLabel("制作要求").inputValue()).toBe("加急");
  expect(await task.inputValue()).toBe("这里改的");
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([{ data: { taskName: "别处改的" } }]);

  // The customer has paid what was asked when the button was pressed first.
  const dearer = [orderItem({ name: "展架", price: 150, amount: 150 })];
  const sums = { grossAmount: 150, totalAmount: 150, unpaidAmount: 150 };
  changeElsewhere({ orders: [{ ...shared, taskName: "涨价了", items: dearer, ...sums }] });
  const collect = page.getByRole("button", { name: "收款并保存" }).first();
  await collect.click();
  await page.getByText(/那边填的是：任务名称 涨价了$/).waitFor();
  await collect.click();
  await page.getByText("还有 50.00 元没收，记为欠款").waitFor();
  const booked = { taskName: "这里改的", totalAmount: 150, receivedAmount: 100, payments: [{ amount: 100 }] };
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([{ data: booked }]);
});

test("what a colleague takes for an order is on it before it is saved with what is typed here", async () => {
  const items = [orderItem({ name: "展架", price: 100, amount: 100 })];
  const owed = order({ items, totalAmount: 100, unpaidAmount: 100, businessDate: nowToMinute() });
  const { service, page, shopId, changeElsewhere } = await openCloudShop({ orders: [owed] });
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("制作任务").fill("开业");
  changeElsewhere({ orders: [{ ...owed, receivedAmount: 30, unpaidAmount: 70, status: "partial" }] });
  await synchronise(page);
  await expect.poll(() => page.getByRole("textbox", { name: "已收金额" }).inputValue()).toBe("30");
  await page.getByRole("button", { name: "仅保存，继续开下一单" }).click();
  await page.getByText(/^单据 .* 已更新$/).waitFor();
  const data = { taskName: "开业", receivedAmount: 30, unpaidAmount: 70 };
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([{ data }]);
});

test("an order that another computer deletes while it is open here can be saved as a new one", async () => {
  const items = [orderItem({ name: "展架", price: 100, amount: 100 })];
  const gone = order({ id: "gone", totalAmount: 100, unpaidAmount: 100, items, businessDate: nowToMinute() });
  const { service, page, shopId } = await openCloudShop({ orders: [gone] });
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "修改", exact: true }).click();
  await page.getByLabel("制作任务").fill("这里改的");
  service.deleteRecord({ shopId, entity: "orders", id: "gone" });
  await synchronise(page);

  const collect = page.getByRole("button", { name: "收款并保存" }).first();
  await collect.click();
  await page.getByText("会另开新单").waitFor();
  await collect.click();
  await page.getByText(/^开单成功/).waitFor();
  const saved = service.records({ shopId, entity: "orders" }).filter(({ id }) => id !== "gone");
  expect(saved).toMatchObject([{ data: { taskName: "这里改的", receivedAmount: 100 } }]);
});

test("an order that arrived unanswered and is taken up again is said to be stored, with what was typed since", async () => {
  const { service, page, shopId } = await openCloudShop();
  await beginOrder(page);
  await page.getByLabel("经营项目").fill("展架");
  await page.getByLabel("实价").fill("100");
  service.answerNext({ path: "/sync/push", drop: "after" });
  await page.getByRole("button", { name: "收款并保存" }).first().click();
  await page.getByText("结果未知，请核对后再试").first().waitFor();
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "放弃并离开" }).click();
  await synchronise(page);
  await page.getByText("合计（1 张）").waitFor();

  await openMenu(page, "记账开单");
  await page.getByRole("button", { name: "恢复", exact: true }).click();
  await page.getByLabel("实价").fill("120");
  await page.getByLabel("已收金额").fill("120");
  await page.getByRole("button", { name: "收款并保存" }).first().click();
  await page.getByText("这张单上次其实已经保存，后来改的还没有").waitFor();
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([{ data: { totalAmount: 100 } }]);
  await page.getByRole("button", { name: "收款并保存" }).first().click();
  await page.getByText(/^单据 .* 已更新$/).waitFor();
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([
    { data: { totalAmount: 120, receivedAmount: 120 } },
  ]);
});

test("an order that arrived unanswered is stored as it was when it is taken up again: no debt is taken for paid", async () => {
  const { service, page, shopId } = await openCloudShop();
  await beginOrder(page);
  await page.getByLabel("经营项目").fill("餐券");
  await page.getByLabel("实价").fill("200");
  await page.getByLabel("已收金额").fill("80");
  service.answerNext({ path: "/sync/push", drop: "after" });
  const save = page.getByRole("button", { name: "收款并保存" }).first();
  await save.click();
  await page.getByText("结果未知，请核对后再试").first().waitFor();
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "放弃并离开" }).click();
  await synchronise(page);
  await page.getByText("合计（1 张）").waitFor();

  await openMenu(page, "记账开单");
  await page.getByText(/已保存过一样的单 GD/).waitFor();
  await page.getByRole("button", { name: "恢复", exact: true }).click();
  await save.click();
  await page.getByText(/^开单成功 GD/).waitFor();
  await page.getByText("还有 120.00 元没收，记为欠款").waitFor();
  const stored = { receivedAmount: 80, unpaidAmount: 120, payments: [{ amount: 80 }] };
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([{ data: stored }]);
});

test("an order that arrived unanswered makes room for the next one as soon as that is known", async () => {
  const { service, page, shopId } = await openCloudShop();
  await beginOrder(page);
  const line = page.getByLabel("经营项目");
  await line.fill("过塑");
  await page.getByLabel("实价").fill("20");
  service.answerNext({ path: "/sync/push", drop: "after" });
  await page.getByRole("button", { name: "收款并保存" }).first().click();
  await page.locator(".save-failure", { hasText: "结果未知，请核对后再试" }).waitFor();
  await page.getByRole("button", { name: "重试连接" }).click();
  await page.getByText(/^开单成功 GD/).waitFor();
  await expect.poll(() => line.inputValue()).toBe("");
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([{ data: { payments: [{ amount: 20 }] } }]);
});

test("the next customer's order does not take the place of one that arrived unanswered", async () => {
  const { service, page, shopId } = await openCloudShop();
  await beginOrder(page);
  const typeOrder = async (customerName: string, price: string) => {
    await page.getByRole("combobox", { name: "客户单位" }).fill(customerName);
    await page.getByLabel("经营项目").fill("展架");
    await page.getByLabel("实价").fill(price);
  };
  const save = page.getByRole("button", { name: "收款并保存" }).first();
  await typeOrder("钱记", "88");
  service.answerNext({ path: "/sync/push", drop: "after" });
  await save.click();
  await page.locator(".save-failure", { hasText: "结果未知，请核对后再试" }).waitFor();
  await typeOrder("冯记", "3");
  await page.getByRole("button", { name: "重试连接" }).click();
  await page.getByRole("button", { name: "重试连接" }).waitFor({ state: "detached" });

  await save.click();
  await page.getByText(/^上一张单（钱记）其实已经保存为 GD\d{10}。这一张是新单，还没有保存/).waitFor();
  const orders = () => service.records({ shopId, entity: "orders" }).map(({ data }) => data);
  const held = { customerName: "钱记", totalAmount: 88, payments: [{ amount: 88 }] };
  expect(orders()).toMatchObject([held]);
  await page.getByText(/^GD\d{10}$/).waitFor();
  await save.click();
  await page.getByText(/^开单成功 GD/).waitFor();
  expect(orders()).toMatchObject([held, { customerName: "冯记", totalAmount: 3, payments: [{ amount: 3 }] }]);
  expect(new Set(orders().map((order) => order?.code)).size).toBe(2);
});

test("a price and a discount that the owner changes meanwhile are told where an order is half written", async () => {
  const [regular, card] = [customer({ name: "启明小学", discountRate: 95 }), product({ name: "名片", price: 28 })];
  const records = { customers: [regular], products: [card] };
  const { service, page, shopId, changeElsewhere } = await openCloudShop(records);
  await openMenu(page, "记账开单");
  await page.getByRole("combobox", { name: "客户单位" }).fill("启明小学");
  await page.getByLabel("经营项目", { exact: true }).fill("名片");
  await page.keyboard.press("Tab");
  const price = page.getByLabel("实价");
  await expect.poll(() => price.inputValue()).toBe("28");
  changeElsewhere({ customers: [{ ...regular, discountRate: 88 }], products: [{ ...card, price: 30.5 }] });
  await synchronise(page);
  await page.getByText("「名片」刚改了价：现在 30.50，这张单还是 28.00。").waitFor();
  expect(await price.inputValue()).toBe("28");
  await page.getByRole("button", { name: "改成新价" }).click();
  await page.getByRole("button", { name: "改按 8.8 折" }).click();
  await page.getByRole("button", { name: "收款并保存" }).first().click();
  await page.getByText(/^开单成功 GD/).waitFor();
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([{ data: { totalAmount: 26.84 } }]);
});

test("an order on its way to the ledger cannot be given up, and its page is left once it is there", async () => {
  const { page } = await openCloudShop();
  await beginOrder(page);
  await page.getByLabel("经营项目").fill("展架");
  await page.getByLabel("实价").fill("100");
  const letGo = await holdRequest(page, "**/sync/push");
  await page.getByRole("button", { name: "收款并保存" }).first().click();
  // What somebody typed now would go with the form.
  await expect
    .poll(() => page.getByLabel("制作任务").evaluate((input) => input.closest("[inert]") !== null))
    .toBe(true);
  await openMenu(page, "账目单据");
  await page.getByRole("dialog", { name: "正在保存这张单据" }).waitFor();
  expect(await page.getByRole("button", { name: "放弃并离开" }).count()).toBe(0);
  letGo();
  await page.getByText("合计（1 张）").waitFor();
});

test("staff cannot change an order that the owner approves while it is open in the form", async () => {
  const items = [orderItem({ name: "展架", price: 100, amount: 100 })];
  const open = order({ id: "open", items, businessDate: nowToMinute(), auditStatus: "pending" });
  const { page, changeElsewhere } = await openCloudShop({ orders: [open] }, DEMO_ACCOUNTS.clerk);
  await openMenu(page, "账目单据");
  await page.getByRole("button", { name: "修改", exact: true }).click();
  const save = page.getByRole("button", { name: "收款并保存" }).first();
  expect(await save.isEnabled()).toBe(true);

  changeElsewhere({ orders: [{ ...open, auditStatus: "approved" }] });
  await synchronise(page);
  await page.getByText("已审核，员工不能修改或删除").waitFor();
  expect(await save.isEnabled()).toBe(false);
});

test("an order that prepaid money paid a part of is owed by the customer it is put right to, and nothing is collected", async () => {
  const [school, office] = [customer({ id: "cus_1", name: "光明小学" }), customer({ id: "cus_2", name: "宏达广告" })];
  const items = [orderItem({ name: "展架", price: 80, amount: 80 })];
  const paid = { grossAmount: 80, totalAmount: 80, receivedAmount: 80, prepayAmount: 50, unpaidAmount: 0 };
  const times = { createdAt: nowDateTime(), businessDate: nowToMinute() };
  const page = await openProgram({
    customers: [school, office],
    prepays: [prepay({ customerId: school.id, amount: 50 })],
    orders: [order({ code: "GD1", customerId: school.id, customerName: school.name, items, ...paid, ...times })],
  });
  await openMenu(page, "账目单据");
  await rowOf(page, "GD1").getByRole("button", { name: "修改" }).click();
  await page.getByLabel("实价").fill("30");
  await page.getByText("预存抵扣的 20.00 退回「光明小学」").waitFor();
  await page.getByLabel("实价").fill("80");
  await page.getByRole("combobox", { name: "客户单位" }).fill(office.name);
  await page.getByText("预存抵扣的 50.00 退回「光明小学」").waitFor();
  await page.getByText("这是之前收的，其余记欠款").waitFor();
  await page.getByRole("button", { name: "收款并保存" }).first().click();
  await page.getByRole("dialog").getByText("会退回「光明小学」，本单改为未结 50.00 元").waitFor();
  await page.getByRole("button", { name: "改为未结，保存" }).click();
  await page.getByText("单据 GD1 已更新").first().waitFor();
  const owed = { customerId: office.id, receivedAmount: 30, prepayAmount: 0, unpaidAmount: 50 };
  expect(await readOrders(page)).toMatchObject([owed]);
});

test.each([
  ["收款并保存", 100],
  ["记账并保存", 0],
])(
  "an order whose answer to %s was lost ends as it was pressed, as soon as it is known to have arrived",
  async (first, received) => {
    const { service, page, shopId } = await openCloudShop();
    await beginOrder(page);
    await page.getByLabel("经营项目").fill("展架");
    await page.getByLabel("实价").fill("100");

    await loseAnswer(page, service, "orders");
    await page.getByRole("button", { name: first }).first().click();
    await page.locator(".save-failure", { hasText: "结果未知，请核对后再试" }).waitFor();
    await page.getByRole("button", { name: "重试连接" }).click();
    await page.getByText(/^开单成功 GD/).waitFor();
    const stored = { totalAmount: 100, receivedAmount: received, unpaidAmount: 100 - received };
    expect(service.records({ shopId, entity: "orders" })).toMatchObject([{ data: stored }]);
  },
);

test("prepaid money counts once: not again after a lost answer, and not when another computer has spent it", async () => {
  const regular = customer({ id: "cus_1", name: "启明小学", discountRate: 100 });
  const { service, page, shopId, changeElsewhere } = await openCloudShop({
    customers: [regular],
    prepays: [prepay({ customerId: regular.id, amount: 80 })],
  });
  const takeOrder = async () => {
    await page.getByRole("combobox", { name: "客户单位" }).fill(regular.name);
    await page.getByLabel("经营项目").fill("展架");
    await page.getByLabel("实价").fill("100");
    await page.getByRole("button", { name: "全部抵扣" }).click();
  };
  const save = page.getByRole("button", { name: "记账并保存" }).first();
  const paid = () =>
    service
      .records({ shopId, entity: "orders" })
      .map(({ data }) => [data?.receivedAmount, data?.prepayAmount, data?.unpaidAmount]);

  await beginOrder(page);
  await takeOrder();
  await loseAnswer(page, service, "orders");
  await save.click();
  await page.locator(".save-failure", { hasText: "结果未知，请核对后再试" }).waitFor();
  await page.getByRole("button", { name: "重试连接" }).click();
  await page.getByText(/^开单成功 GD/).waitFor();
  expect(paid()).toEqual([[80, 80, 20]]);

  changeElsewhere({ prepays: [prepay({ id: "pp_2", customerId: regular.id, amount: 50 })] });
  await synchronise(page);
  await takeOrder();
  await expect.poll(() => page.getByLabel("本单用预存抵扣").inputValue()).toBe("50");
  const paidThere = order({ id: "ord_other", customerId: regular.id, receivedAmount: 50, prepayAmount: 50 });
  changeElsewhere({ orders: [paidThere] });
  await synchronise(page);
  await page.getByText("该客户暂无预存余额").waitFor();
  await save.click();
  await page.locator(".save-failure", { hasText: "预存刚在别处用掉" }).waitFor();
  await save.click();
  await expect.poll(paid).toContainEqual([0, 0, 100]);

  // Two computers may take it in the same moment: then both orders count as paid.
  // The latest of them is put right.
  const times = { createdAt: `${nowDateTime().slice(0, 10)} 23:59:59`, businessDate: nowDateTime() };
  const settled = { totalAmount: 30, receivedAmount: 30, prepayAmount: 30, unpaidAmount: 0 };
  changeElsewhere({ orders: [order({ id: "ord_late", customerId: regular.id, ...times, ...settled })] });
  await synchronise(page);
  await page.getByRole("button", { name: "差额记为欠款" }).click();
  await expect.poll(paid).toContainEqual([0, 0, 30]);
  await page.getByRole("button", { name: "差额记为欠款" }).waitFor({ state: "detached" });

  // Money may also come in while another computer deletes the customer.
  changeElsewhere({ prepays: [prepay({ id: "pp_3", customerId: regular.id, amount: 600 })] });
  service.deleteRecord({ shopId, entity: "customers", id: regular.id });
  await synchronise(page);
  await page.getByText("已删除，但还有预存 600.00 元").waitFor();
  await page.getByRole("button", { name: "恢复档案" }).click();
  await page.getByText("的档案已恢复").waitFor();
  expect(service.records({ shopId, entity: "customers" })).toMatchObject([{ id: regular.id }]);
});
