import { expect, test } from "vitest";
import { openLocalStore } from "../../../../../tests/support/appStore";
import { sumMoney } from "../../../core/basics/numbers";
import { accountBalances, prepayBalances } from "../../../core/cashFlow";
import { bookPayment, newPaymentMark } from "../../../core/payments";
import type { Order } from "../../../core/records/order";
import { customer, prepay } from "../../../core/records/samples/customer";
import type { ImportKind } from "../../../core/vocabulary";
import type { CellValue } from "../../readWorkbook";
import { newBatch } from "./importBatch";
import type { ImportContext } from "./preview";
import { previewOf } from "./preview.samples";

/** A shop of its own that imports one sheet after the other. */
async function openShop() {
  const store = await openLocalStore();
  const app = () => store.getSnapshot();
  const { readBatches } = await import("./importBatch");
  const look = async (kind: ImportKind, head: string, rows: CellValue[][], context: Partial<ImportContext> = {}) =>
    previewOf(kind, head, rows, { ...app(), batches: await readBatches(), openingDate: "2025-12-31", ...context });
  const bring = async (kind: ImportKind, head: string, rows: CellValue[][]) => {
    const preview = await look(kind, head, rows);
    const batch = newBatch(preview, "");
    expect(await app().bulkImport({ ...preview, batch })).toMatchObject({ created: preview.stats.created, failed: 0 });
    return batch.id;
  };
  await app().bulkSaveCustomers([customer({ id: "a", name: "阿芳奶茶" }), customer({ id: "b", name: "福满楼" })]);
  return { app, look, bring };
}

test("brackets and blanks of another width make no second customer, who would owe it all again", async () => {
  const { app, look, bring } = await openShop();
  await app().bulkSaveCustomers(["小陈（装修）", "红星小学"].map((name) => customer({ id: name, name })));
  await bring("openingReceivable", "客户 欠款", [
    ["小陈（装修）", 1200.5],
    ["红星小学", 80],
  ]);
  const again = await look("openingReceivable", "客户 欠款", [
    ["小陈(装修)", 1200.5],
    ["红 星小学", 80],
  ]);
  expect(again).toMatchObject({ customers: [], orders: [] });
  await bring("orders", "日期 客户 摘要 金额 已收", [
    ["2026-01-05", "小陈(装修)", "还款", "", 1200.5],
    ["2026-01-06", "小陈(装修)", "名片", 20, 20],
  ]);
  expect(
    app()
      .orders.map(({ customerName, unpaidAmount }) => `${customerName} ${unpaidAmount}`)
      .sort(),
  ).toEqual(["小陈（装修） 0", "小陈（装修） 0", "红星小学 80"]);
  expect((await look("customers", "客户名称", [["小陈(装修)"]])).customers).toEqual([]);
});

test.each([
  ["the orders come after them", ["openingPrepay", "orders"]],
  ["the orders were there first", ["orders", "openingPrepay"]],
] as const)("what was told to be left on customers' cards holds: %s", async (_, kinds) => {
  const { app, bring } = await openShop();
  const balances = () => ["a", "b"].map((id) => prepayBalances(app().prepays, app().orders).get(id) ?? 0);
  let book = "";
  for (const kind of kinds) {
    if (kind === "openingPrepay") await bring(kind, "客户 余额", [["阿芳奶茶", 336.5]]);
    else {
      book = await bring(kind, "日期 客户 品名 金额 已收 付款方式", [
        ["2025-12-05", "阿芳奶茶", "菜单", 63.5, 63.5, "预存"],
        ["2025-12-06", "福满楼", "菜单", 500, 500, "预存"],
        ["2026-01-01", "阿芳奶茶", "贴纸", 36.5, 36.5, "预存"],
      ]);
    }
  }
  expect(balances()).toEqual([300, 0]);
  // Somebody had entered it twice.
  const party = app().orders.find(({ customerId }) => customerId === "b");
  await app().deleteOrder(party?.id ?? "");
  expect(balances()).toEqual([300, 0]);
  // Another one was the neighbour's.
  const menu = app().orders.find(({ totalAmount }) => totalAmount === 63.5);
  const owed = { customerId: "b", customerName: "福满楼", prepayAmount: 0, receivedAmount: 0, unpaidAmount: 63.5 };
  if (menu) await app().saveOrder({ ...menu, ...owed }, undefined, menu);
  expect(balances()).toEqual([300, 0]);
  await app().rollbackImport(book);
  expect(balances()).toEqual([336.5, 0]);
});

test.each([
  ["before its orders loses what they took", "2026-01-01", "2025-11-10", 250],
  ["after its orders holds beside them", "2025-12-01", "2025-12-31", 400],
])("a balance of %s, though one of another customer came first", async (_, othersDay, day, expected) => {
  const { app, bring } = await openShop();
  const left = () => prepayBalances(app().prepays, app().orders).get("a");
  await bring("openingPrepay", "客户 余额 截止日期", [["福满楼", 500, othersDay]]);
  const book = await bring("orders", "日期 客户 品名 金额 已收 付款方式", [
    ["2025-11-20", "阿芳奶茶", "名片", 50, 50, "预存"],
    ["2025-12-05", "阿芳奶茶", "菜单", 100, 100, "预存"],
  ]);
  await bring("openingPrepay", "客户 余额 截止日期", [["阿芳奶茶", 400, day]]);
  expect(left()).toBe(expected);
  await app().rollbackImport(book);
  expect(left()).toBe(400);
});

test("an import that broke off before its orders leaves nothing on the cards once it is undone", async () => {
  const { app, bring } = await openShop();
  await bring("openingPrepay", "客户 余额", [["阿芳奶茶", 200]]);
  const rows = [["2025-12-05", "阿芳奶茶", "菜单", 50, 50, "预存"]];
  const preview = await previewOf("orders", "日期 客户 品名 金额 已收 付款方式", rows, app());
  const batch = newBatch(preview, "");
  await app().bulkImport({ ...preview, orders: [], batch });
  await app().rollbackImport(batch.id);
  expect(prepayBalances(app().prepays, app().orders).get("a")).toBe(200);
});

test("a balance that was put right by hand, or paid in here, is left alone", async () => {
  const { app, bring } = await openShop();
  const balances = () => ["a", "b"].map((id) => prepayBalances(app().prepays, app().orders).get(id) ?? 0);
  const head = "日期 客户 品名 金额 已收 付款方式";
  await bring(
    "orders",
    head,
    ["阿芳奶茶", "福满楼"].map((name) => ["2025-12-06", name, "菜单", 50, 50, "预存"]),
  );
  const movement = { customerId: "b", amount: 50, accountId: "", payMethod: "无", date: "2026-01-02" };
  await app().savePrepay(prepay({ ...movement, id: "corrected", opening: true }), undefined);
  await bring("openingPrepay", "客户 余额", [["阿芳奶茶", 200]]);
  expect(balances()).toEqual([200, 0]);

  await app().bulkSaveCustomers([customer({ id: "c", name: "王记水果" })]);
  await app().savePrepay(
    prepay({ ...movement, id: "paid", customerId: "c", amount: 100, date: "2025-12-10" }),
    undefined,
  );
  await bring(
    "orders",
    head,
    ["2025-12-08", "2025-12-12"].map((day) => [day, "王记水果", "价签", 30, 30, "预存"]),
  );
  expect(prepayBalances(app().prepays, app().orders).get("c")).toBe(70);
});

test("what customers pay in a later month's book settles the debts of the months before, and goes with that book", async () => {
  const { app, bring } = await openShop();
  const head = "日期 客户 品名 金额 已收 付款方式";
  const debts = () => app().orders.map(({ unpaidAmount }) => unpaidAmount);
  const ways = () => new Set(app().orders.map(({ payMethod }) => payMethod));
  const balance = () =>
    accountBalances(app().accounts, app().ledger).find(({ acc }) => acc.name === "微信零钱")?.balance;
  await bring("orders", head, [
    ["2025-11-05", "阿芳奶茶", "菜单", 80, 0, "月结"],
    ["2025-11-06", "福满楼", "菜单", 100, 0, "月结"],
    ["2025-11-07", "福满楼", "海报", 50, 0, "月结"],
  ]);
  await bring("accountBalance", "账户 余额 日期", [["微信零钱", 1000, "2025-12-31"]]);
  const before = [...debts()];
  const december = await bring("orders", head, [
    ["2025-12-05", "阿芳奶茶", "还款", "", 80, "微信"],
    ["2026-01-02", "福满楼", "还款", "", 110, "微信"],
    ["2026-01-03", "福满楼", "海报退货", -15, 0, "月结"],
  ]);
  expect(debts().sort()).toEqual([0, 0, 0, 25]);
  // The first one lay there when the balance was told.
  expect(balance()).toBe(1110);
  await app().rollbackImport(december);
  expect([debts(), ways(), balance()]).toEqual([before, new Set(["月结挂账"]), 1000]);

  // Somebody takes the money while the preview is still open.
  const context = { ...app(), openingDate: "2025-12-31" };
  const preview = await previewOf("orders", head, [["2025-12-05", "阿芳奶茶", "还款", "", 80, "微信"]], context);
  const paid = app().orders.find(({ unpaidAmount }) => unpaidAmount === 80);
  if (paid) await app().saveOrder({ ...paid, unpaidAmount: 0, receivedAmount: 80 }, undefined, paid);
  const { created, errors } = await app().bulkImport({ ...preview, batch: newBatch(preview, "") });
  expect([created, errors]).toEqual([0, [expect.stringContaining("还款 80.00 元没有记上")]]);
});

test("goods that came back lower what their customer owes, whichever of the orders goes and comes again", async () => {
  const { app, bring } = await openShop();
  const head = "日期 客户 品名 金额 已收 付款方式";
  const owed = () => app().orders.reduce((sum, { unpaidAmount }) => sum + unpaidAmount, 0);
  const find = (name: string) => app().orders.find(({ items }) => items[0]?.name === name)?.id ?? "";
  const november: CellValue[][] = [["2025-11-05", "福满楼", "条幅", 50, 0, "月结"]];
  const december: CellValue[][] = [
    ["2025-12-05", "福满楼", "海报", 20, 0, "月结"],
    ["2025-12-12", "福满楼", "退条幅", -24, 0, "月结"],
  ];
  const first = await bring("orders", head, november);
  await bring("orders", head, december);
  expect(owed()).toBe(46);

  await app().deleteOrder(find("退条幅"));
  expect(owed()).toBe(70);
  await bring("orders", head, [...november, ...december]);
  expect(owed()).toBe(46);

  // What is left is less than the goods were worth: the rest waits for the month to come again.
  await app().rollbackImport(first);
  expect(owed()).toBe(0);
  const { warnings } = await previewOf("orders", head, [["2025-11-30", "福满楼", "贴纸", 3, 0, "月结"]], app());
  expect(warnings).toContainEqual(expect.stringContaining("1 张退货（合计 3.00 元）已从客户的欠款里减掉"));
  await bring("orders", head, [...november, ...december]);
  expect(owed()).toBe(46);
  await bring("orders", head, [["2025-12-01", "福满楼", "菜单", 30, 0, "月结"]]);
  await app().deleteOrder(find("条幅"));
  expect(owed()).toBe(26);

  // The menu was somebody else's.
  const menu = app().orders.find(({ id }) => id === find("菜单"));
  if (menu) await app().saveOrder({ ...menu, customerId: "a", customerName: "阿芳奶茶" }, undefined, menu);
  expect(
    app()
      .orders.map(({ customerId, unpaidAmount }) => [customerId, unpaidAmount])
      .sort(),
  ).toEqual([
    ["a", 30],
    ["b", 0],
    ["b", 0],
  ]);
});

test.each([
  ["还款金额", "还11月图纸"],
  ["收回欠款", ""],
  ["回款", "转账"],
  ["收款金额", ""],
])("a list of repayments is no list of sales: its sums stand below %s", async (head, remark) => {
  const { app, bring } = await openShop();
  await bring("orders", "日期 客户 品名 数量 单价 回款金额", [
    ["2025-11-05", "阿芳奶茶", "菜单", 100, 3, 0],
    ["2025-11-06", "福满楼", "海报", 10, 15, 0],
  ]);
  await bring("orders", `日期 客户 ${head} 付款方式 备注`, [
    ["2025-12-01", "阿芳奶茶", 300, "微信", remark],
    ["2025-12-02", "福满楼", 100, "现金", remark],
  ]);
  expect(app().orders.map(({ totalAmount, unpaidAmount }) => [totalAmount, unpaidAmount])).toEqual([
    [150, 50],
    [300, 0],
  ]);
});

test("a repayment that somebody has entered by hand since is known when the book comes in, whatever day it bears", async () => {
  const { app, look, bring } = await openShop();
  const head = "日期 客户 品名 金额 已付";
  const book: CellValue[][] = [
    ["2025-05-01", "福满楼", "打印", 50, 0],
    ["2025-05-08", "福满楼", "喷绘", 500, 0],
  ];
  await bring("orders", head, book);
  for (const [debt, amount] of [
    [50, 50],
    [500, 100],
  ] as const) {
    const order = app().orders.find(({ unpaidAmount }) => unpaidAmount === debt);
    const entry = { ...newPaymentMark(), amount, date: "2026-06-03", payMethod: "微信", accountId: "", note: "" };
    if (order) await app().saveOrder(bookPayment(order, { ...entry, kind: "", diff: 0 }, null), undefined, order);
  }
  const paid = (day: string, amount: number) => [day, "福满楼", "付款", "", amount];
  const grown = [...book, paid("2025-05-20", 150), paid("2025-06-18", 150)];
  const { repayments, warnings } = await look("orders", head, grown, { onlyNewOrders: true });
  expect(repayments).toMatchObject([{ payment: { date: "2025-06-18", amount: 150 } }]);
  expect(warnings.join()).toContain("还款 150.00 元账上已有（2026-06-03 登记的收款），没有再记");
});

test("a deposit that somebody has entered as prepaid money since pays no order on top of that", async () => {
  const { app, look } = await openShop();
  const movement = {
    customerId: "b",
    customerName: "福满楼",
    kind: "recharge",
    amount: 200,
    date: "2026-06-03",
  } as const;
  await app().savePrepay(prepay({ ...movement, createdAt: "2026-06-03 10:00:00" }), undefined);
  const rows = [
    ["2025-05-20", "福满楼", "画册定金", "", 200],
    ["2025-06-18", "福满楼", "画册", 900, 700],
  ];
  const { orders, warnings } = await look("orders", "日期 客户 品名 金额 已付", rows);
  expect(orders).toMatchObject([{ receivedAmount: 700, unpaidAmount: 200 }]);
  expect(warnings.join()).toContain("定金 200.00 元账上已有（2026-06-03 记的预存），没有再记");
});

const BOOK: readonly CellValue[][] = [
  ["2025-12-08", "阿芳奶茶", "写真", 300],
  ["2025-12-08", "福满楼", "晒图", 210],
  ["2025-12-09", "福满楼", "晒图", 210],
  ["2025-12-10", "阿芳奶茶", "横幅", 135],
];
type Shop = ReturnType<Awaited<ReturnType<typeof openShop>>["app"]>;
const edit = (changes: Partial<Order>) => (app: Shop, order: Order) =>
  app.saveOrder({ ...order, ...changes }, undefined, order);

test.each([
  ["given to another customer", edit({ customerId: "b", customerName: "福满楼" }), {}, "300.00 元已改给福满楼"],
  ["changed", edit({ totalAmount: 250, unpaidAmount: 250 }), {}, "300.00 元已改成 250.00 元"],
  ["deleted", (app: Shop, { id }: Order) => app.deleteOrder(id), {}, "300.00 元已删除"],
  ["changed in the book", undefined, { 3: 350 }, "350.00 元（账上是 300.00 元）"],
  ["dated anew in the book", undefined, { 0: "2025-12-07" }, "300.00 元（账上是 2025-12-08）"],
  ["dated behind all others in the book", undefined, { 0: "2025-12-20" }, "300.00 元（账上是 2025-12-08）"],
  ["given to another customer in the book", undefined, { 1: "福满楼" }, "300.00 元（账上记在阿芳奶茶名下）"],
] as const)(
  "an order that was %s since stays as it is when its book comes in again",
  async (_, change, inBook, told) => {
    const { app, look, bring } = await openShop();
    const head = "日期 客户 品名 金额";
    const batch = await bring("orders", head, [...BOOK]);
    const order = app().orders.find(({ totalAmount }) => totalAmount === 300);
    if (order) await change?.(app(), order);
    const [first = [], ...others] = BOOK;
    const grown = [Object.assign([...first], inBook), ...others, ["2026-01-01", "福满楼", "晒图", 210]];
    const { orders, warnings } = await look("orders", head, grown, { onlyNewOrders: true });
    expect(orders.map(({ businessDate }) => businessDate)).toEqual(["2026-01-01"]);
    expect(warnings.join()).toContain(told);
    await app().rollbackImport(batch);
    expect((await look("orders", head, grown, { onlyNewOrders: true })).orders).toHaveLength(grown.length);
  },
);

test("what a walk-in paid is known when it is put right in the book, and what another one buys on the next day is new", async () => {
  const { look, bring } = await openShop();
  const sale = (day: string, sum: number) => [day, "散客", "复印", sum];
  await bring("orders", "日期 客户 品名 金额", [...BOOK, sale("2025-12-09", 12), sale("2025-12-10", 8)]);
  const grown = [...BOOK, sale("2025-12-09", 15), sale("2025-12-11", 8)];
  const { orders } = await look("orders", "日期 客户 品名 金额", grown, { onlyNewOrders: true });
  expect(orders).toMatchObject([{ businessDate: "2025-12-11", totalAmount: 8 }]);
});

test("a book that got numbers after its first import brings none of its orders again, corrected ones neither", async () => {
  const { look, bring } = await openShop();
  await bring("orders", "日期 客户 品名 金额", [...BOOK]);
  const numbered = BOOK.map((cells, index) => [`K${index}`, ...cells]);
  const again = { onlyNewOrders: true };
  const sameGoods = ["K9", "2025-12-10", "阿芳奶茶", "横幅", 135];
  const { orders, warnings } = await look("orders", "单号 日期 客户 品名 金额", [...numbered, sameGoods], again);
  expect(orders).toMatchObject([{ code: "K9" }]);
  expect(warnings.join()).toContain("4 张单据（合计 855.00 元）账上已有，只是当时没有单号，不再写入");
  numbered[0] = ["K0", "2025-12-08", "阿芳奶茶", "写真", 350];
  const corrected = await look("orders", "单号 日期 客户 品名 金额", numbered, again);
  expect(corrected.orders).toEqual([]);
  expect(corrected.warnings.join()).toContain("350.00 元（账上是 300.00 元）");
});

test.each([
  [
    "sums",
    "",
    { 4: 320 },
    [320],
    "像是之前导入的，只是表里后来改过，写入会再记一遍：阿芳奶茶 2025-12-08 320.00 元（账上是 300",
  ],
  ["names", "", { 2: "阿芳奶茶店" }, [300], "写入会再记一遍：阿芳奶茶店 2025-12-08 300.00 元（账上记在阿芳奶茶名下）"],
  [
    "names of numbered orders",
    "K1",
    { 2: "甜水铺" },
    [],
    "没有再写入，请到「账目单据」修改原单：甜水铺「K1」300.00 元",
  ],
  ["other goods", "", { 3: "名片", 4: 25 }, [25], ""],
] as const)("a list of nothing but corrected %s tells it", async (_, number, correction, written, told) => {
  const { look, bring } = await openShop();
  const head = "单号 日期 客户 品名 金额";
  const row = [number, "2025-12-08", "阿芳奶茶", "写真", 300];
  await bring("orders", head, [row, ["", "2025-12-08", "福满楼", "晒图", 210]]);
  const { orders, warnings } = await look("orders", head, [Object.assign([...row], correction)], {
    onlyNewOrders: true,
  });
  expect(orders.map(({ totalAmount }) => totalAmount)).toEqual(written);
  expect(warnings.join()).toContain(told);
  if (!told) expect(warnings).toEqual([]);
});

test("a book whose days were taken for those of another year is known, and what is sold once a year is new", async () => {
  const { look, bring } = await openShop();
  const head = "日期 客户 品名 金额";
  const inYear = (year: number) => BOOK.map(([day, ...cells]) => [String(day).replace("2025", String(year)), ...cells]);
  await bring("orders", head, inYear(2024));
  const again = await look("orders", head, inYear(2025), { onlyNewOrders: true });
  expect(again.orders).toEqual([]);
  expect(again.warnings.join()).toContain("阿芳奶茶 2025-12-08 300.00 元（账上是 2024-12-08）");
  const others = [1, 2, 3].map((day) => [`2025-12-0${day}`, "福满楼", "菜单", 40 + day]);
  const next = await look("orders", head, [...inYear(2025).slice(0, 1), ...others], { onlyNewOrders: true });
  expect(next.orders).toHaveLength(4);
});

test("a customer who was renamed is known by the name that stands in the old books", async () => {
  const { app, bring } = await openShop();
  const head = "日期 客户 品名 金额 已付";
  const sale = (day: string) => [day, "阿芳奶茶", "菜单", 50, 0];
  const first = await bring("orders", head, [sale("2025-12-05")]);
  const [renamed] = app().customers.filter(({ id }) => id === "a");
  if (renamed) await app().saveCustomer({ ...renamed, name: "芳芳茶饮" }, renamed);
  await bring("orders", head, [sale("2025-12-08")]);
  await app().rollbackImport(first);
  await bring("orders", head, [sale("2025-12-05")]);
  expect(app().orders.map(({ customerId }) => customerId)).toEqual(["a", "a"]);
  await bring("customers", "客户 电话", [["阿芳奶茶", "13800000001"]]);
  expect(app().customers).toHaveLength(2);
});

test("what had paid an order that was deleted since pays no other one when the book comes in again", async () => {
  const { app, look, bring } = await openShop();
  const head = "日期 客户 品名 金额 已付";
  const book: CellValue[][] = [
    ["2025-12-01", "阿芳奶茶", "横幅", 90, 0],
    ["2025-12-02", "阿芳奶茶", "菜单", 40, 0],
    ["2025-12-03", "阿芳奶茶", "名片", 200, 200],
    ["2025-12-05", "阿芳奶茶", "还款", "", 130],
    ["2025-12-08", "阿芳奶茶", "写真", 150, 0],
  ];
  await bring("orders", head, book);
  for (const sum of [90, 200]) {
    await app().deleteOrder(app().orders.find(({ totalAmount }) => totalAmount === sum)?.id ?? "");
  }
  const { stats, repayments } = await look("orders", head, book, { onlyNewOrders: true });
  expect([stats, repayments]).toMatchObject([{ created: 0, failed: 0, skipped: 5 }, []]);
  // What was paid since is for what is still owed.
  const grown = await look("orders", head, [...book, ["2025-12-20", "阿芳奶茶", "还款", "", 90]], {
    onlyNewOrders: true,
  });
  expect(grown.repayments).toMatchObject([{ payment: { date: "2025-12-20", amount: 90 } }]);
});

test("a deposit that has paid an order of last month is no part of what was paid for the same goods since", async () => {
  const { look, bring } = await openShop();
  const head = "日期 客户 品名 金额 已付 欠款";
  const november = [
    ["2025-11-10", "阿芳奶茶", "名片定金", "", 100, ""],
    ["2025-11-22", "阿芳奶茶", "名片", 300, "", 200],
  ];
  await bring("orders", head, november);
  const grown = [...november, ["2025-12-28", "阿芳奶茶", "名片", 380, 380, 0]];
  const { orders } = await look("orders", head, grown, { onlyNewOrders: true });
  expect(orders).toMatchObject([{ totalAmount: 380, receivedAmount: 380, unpaidAmount: 0 }]);
});

test("what a book no longer has is no earlier form of what is new in it", async () => {
  const { look, bring } = await openShop();
  const head = "日期 客户 品名 金额";
  const sale = (day: string): CellValue[] => [day, "福满楼", "晒图", 12];
  const november = ["2025-11-03", "2025-11-10", "2025-11-17"].map(sale);
  await bring("orders", head, [sale("2025-10-06"), ...november]);
  const { orders } = await look("orders", head, [...november, sale("2025-12-01")], { onlyNewOrders: true });
  expect(orders.map(({ businessDate }) => businessDate)).toEqual(["2025-12-01"]);
});

test("of a payment that went in part with an undone import, the missing part comes back", async () => {
  const { app, look, bring } = await openShop();
  const owed = () => sumMoney(app().orders, ({ unpaidAmount }) => unpaidAmount);
  const head = "日期 客户 品名 金额 已付 欠款";
  const october = [["2025-10-09", "阿芳奶茶", "横幅", 90, 0, 90]];
  const november = [["2025-11-04", "阿芳奶茶", "胶装", 200, 0, 200]];
  const december = [
    ["2025-12-01", "阿芳奶茶", "结清横幅胶装", "", 290, -290],
    ["2025-12-03", "阿芳奶茶", "写真", 150, 0, 150],
  ];
  await bring("orders", head, october);
  const later = await bring("orders", head, november);
  await bring("orders", head, december);
  expect(owed()).toBe(150);
  await app().rollbackImport(later);
  await bring("orders", head, november);
  expect(owed()).toBe(350);
  const book = [...october, ...november, ...december];
  const { orders, repayments } = await look("orders", head, book, { onlyNewOrders: true });
  expect([orders, repayments]).toMatchObject([[], [{ payment: { amount: 200 } }]]);
});

test.each(["openingReceivable", "openingPrepay"] as const)(
  "a corrected list of %s adds nothing to what came in before, unless the user wants it",
  async (kind) => {
    const { app, look, bring } = await openShop();
    await bring(kind, "客户 金额", [
      ["阿芳奶茶", 860],
      ["福满楼", 120],
    ]);
    const corrected = [
      ["阿芳奶茶", 680],
      ["福满楼", 120],
      ["福满楼", 30],
      ["甜水铺", 860],
    ];
    const sumsOf = ({ orders, prepays }: Pick<ImportContext, "orders" | "prepays">) =>
      [...orders, ...prepays].map((each) => ("totalAmount" in each ? each.totalAmount : each.amount));
    const onlyNew = await look(kind, "客户 金额", corrected, { onlyNewOrders: true });
    expect(sumsOf(onlyNew)).toEqual([30, 860]);
    expect(onlyNew.warnings[0]).toContain("没有写入：阿芳奶茶 账上 860.00 元、表里 680.00 元");
    expect(onlyNew.warnings.join()).toContain("客户「福满楼」之前已导入");
    expect(sumsOf(await look(kind, "客户 金额", corrected))).toEqual([680, 30, 860]);

    // Renamed here, or only in the list.
    const [fang] = app().customers.filter(({ id }) => id === "a");
    if (fang) await app().saveCustomer({ ...fang, name: "芳芳茶饮" }, fang);
    const renamed = [
      ["芳芳茶饮", 860],
      ["福满楼酒家", 120],
    ];
    const again = await look(kind, "客户 金额", renamed, { onlyNewOrders: true });
    expect(sumsOf(again)).toEqual([120]);
    expect(again.warnings.join()).toContain("「福满楼酒家」的 120.00 元像是之前导入的「福满楼」那笔，写入会再记一遍");
  },
);
