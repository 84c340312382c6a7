import { expect, test } from "vitest";
import type { Order } from "../../../core/records/order";
import { customer } from "../../../core/records/samples/customer";
import { account } from "../../../core/records/samples/money";
import { order, orderItem, payment, refund } from "../../../core/records/samples/order";
import { user } from "../../../core/records/samples/user";
import { optionsOf } from "../../../parts/list/Choice";
import { countByTab } from "../../../ui/countedTabs";
import {
  appliedFilters,
  changeFilters,
  choicesOf,
  colleaguesOf,
  findOrders,
  firstFilters,
  type OrderFilters,
  ordersBetween,
  ordersOf,
  receivedBy,
  STATUS_TABS,
  sortOrders,
  takeHanded,
  tellPaidDays,
  totalsOf,
} from "./orderFilters";

const idsOf = (orders: readonly Order[]) => orders.map(({ id }) => id).join(" ");

test("an order entered later than it was done is listed by the chosen date", () => {
  const late = order({ businessDate: "2025-03-02 10:00", createdAt: "2025-03-09 09:00:00" });
  const imported = order({ businessDate: "2025-03-09", createdAt: "" });
  expect(ordersBetween([late, imported], "2025-03-09", "2025-03-09", "business")).toEqual([imported]);
  expect(ordersBetween([late, imported], "2025-03-09", "2025-03-09", "created")).toEqual([late, imported]);
});

const LISTED = [
  order({ id: "c", code: "gd11", businessDate: "2025-03-01", createdAt: "2025-03-04 09:00:00" }),
  order({ id: "b", code: "GD9", businessDate: "2025-03-01", createdAt: "2025-03-03 09:00:00" }),
  order({ id: "a", code: "GD10", businessDate: "2025-03-02", createdAt: "2025-03-02 09:00:00" }),
];

test.each([
  ["created", "asc", "c b a"],
  ["code", "asc", "b a c"],
  ["code", "desc", "c a b"],
  ["date", "asc", "c b a"],
  ["date", "desc", "a b c"],
] as const)("sorted by %s, %s", (sortKey, direction, ids) => {
  expect(idsOf(sortOrders(LISTED, sortKey, direction, "business"))).toBe(ids);
});

test("the list is filtered by whoever made its orders, also without an account here, and by who is chosen", () => {
  const [listed, earlier] = [
    [order({ operatorId: "gone", operatorName: "小王" }), order({ operatorId: "here", operatorName: "旧名" })],
    [order({ operatorId: "old", operatorName: "陈店长" })],
  ];
  const names = (chosen: string) =>
    colleaguesOf([user({ id: "here", name: "小林" })], listed, chosen, [...listed, ...earlier]).map(({ name }) => name);
  expect(names("all")).toEqual(["小林", "小王"]);
  expect(names("old")).toEqual(["小林", "小王", "陈店长"]);
});

test("staff neither see nor count approved orders", () => {
  const all = { operator: "all", customer: "all", payMethod: "all" };
  const orders = [
    order({ id: "new", auditStatus: "pending", unpaidAmount: 5 }),
    order({ id: "done", auditStatus: "approved", unpaidAmount: 5 }),
    order({ id: "old", auditStatus: undefined }),
  ];
  expect(idsOf(ordersOf(orders, all, true, []))).toBe("new done old");
  expect(idsOf(ordersOf(orders, all, false, []))).toBe("new");
  expect(countByTab(ordersOf(orders, all, true, []), STATUS_TABS)).toEqual({
    all: 3,
    pending: 1,
    unpaid: 2,
    paid: 1,
    partial: 0,
  });
});

test.each([
  ["all", "", "open part back paid"],
  ["unpaid", "", "open part back"],
  ["partial", "", "part"],
  ["paid", "", "paid"],
  ["follow", "", "open part back paid"],
  ["all", " gd2503010001 ", "open part back paid"],
  ["all", "海报", "part"],
  ["all", "VIP", "paid"],
  ["unpaid", "vip", ""],
])("the status %s and the search %j leave: %s", (status, search, ids) => {
  const orders = [
    order({ id: "open", unpaidAmount: 10 }),
    order({ id: "part", unpaidAmount: 10, receivedAmount: 5, items: [orderItem(), orderItem({ name: "A1 海报" })] }),
    order({ id: "back", unpaidAmount: 10, receivedAmount: 5, refunds: [refund({ amount: 5 })] }),
    order({ id: "paid", unpaidAmount: 0.005, customerName: "Vip 广告" }),
  ];
  expect(idsOf(findOrders(orders, status, search, []))).toBe(ids);
});

test("a customer who was renamed is one, whichever name their orders carry", () => {
  const archive = [customer({ id: "sun", name: "阳光实验小学" }), customer({ id: "new", name: "阳光小学" })];
  const orders = [
    order({ id: "before", customerId: "sun", customerName: "阳光小学" }),
    order({ id: "since", customerId: "sun", customerName: "阳光实验小学" }),
    order({ id: "other", customerId: "new", customerName: "阳光小学" }),
  ];
  expect(choicesOf(orders, archive).customers).toEqual(["阳光实验小学", "阳光小学"]);
  const chosen = { operator: "all", customer: "阳光实验小学", payMethod: "all" };
  expect(idsOf(ordersOf(orders, chosen, true, archive))).toBe("before since");
  expect(idsOf(findOrders(orders, "all", "实验小学", archive))).toBe("before since");
  // The name on the paper finds it as well.
  expect(idsOf(findOrders(orders, "all", "阳光小学", archive))).toBe("before other");
});

test("an order paid in two ways is found by both, and each counts its own money alone", () => {
  const [drawer, wechat] = [
    payment({ amount: 100, payMethod: "现金", accountId: "drawer" }),
    payment({ amount: 50, payMethod: "微信", accountId: "wechat", note: "（其中预存抵扣 20.00）" }),
  ];
  const orders = [
    order({ id: "both", payMethod: "微信", receivedAmount: 150, prepayAmount: 20, payments: [drawer, wechat] }),
    order({ id: "cash", payMethod: "现金", receivedAmount: 10, refunds: [refund({ amount: 4, payMethod: "支付宝" })] }),
    order({ id: "open", payMethod: "现金", totalAmount: 7, unpaidAmount: 7 }),
    order({ id: "balance", payMethod: "无", receivedAmount: 30, prepayAmount: 30 }),
  ];
  expect(choicesOf(orders, []).payMethods).toEqual(["微信", "未收款", "现金", "预存抵扣", "支付宝"]);
  // An old book names no way for what is still owed.
  expect(choicesOf([order({ payMethod: "无", totalAmount: 7, unpaidAmount: 7 })], []).payMethods).toEqual(["未收款"]);
  const found = (payMethod: string) => ordersOf(orders, { operator: "all", customer: "all", payMethod }, true, []);
  expect(
    ["现金", "微信", "支付宝", "预存抵扣", "未收款", "all"].map((way) => [
      idsOf(found(way)),
      receivedBy(found(way), way),
    ]),
  ).toEqual([
    ["both cash", 110],
    ["both", 30],
    ["cash", -4],
    ["both balance", 50],
    // The way that merely stood in its form has paid nothing.
    ["open", 0],
    ["both cash open balance", 186],
  ]);
});

test("orders without a known cost stay out of the profit, and refunds out of the received money", () => {
  const paidBack = [refund({ amount: 30 }), refund({ amount: 5, voidedAt: "2025-03-02 10:00:00" })];
  const totals = totalsOf([
    order({ totalAmount: 100, costAmount: 40, receivedAmount: 80, unpaidAmount: 20, refunds: paidBack, perfAmount: 3 }),
    order({ totalAmount: 50, costKnown: false, receivedAmount: 50 }),
    // Owed since before this ledger: no sale of its days.
    order({
      ...{ totalAmount: 9, receivedAmount: 2, unpaidAmount: 7, costKnown: false },
      items: [orderItem({ name: "期初应收", amount: 9 })],
    }),
  ]);
  expect(totals).toEqual({
    ...{ due: 159, revenue: 150, received: 102, unpaid: 27, profit: 60, performance: 3, performanceBack: 0.9 },
    openings: { received: 2, unpaid: 7 },
  });
});

test("a filter offers each name once, no blank one, and the chosen one in any case", () => {
  const orders = ["启明小学", "", "晨光设计", "启明小学"].map((customerName) => order({ customerName, payMethod: "" }));
  const choices = choicesOf(orders, []);
  expect(choices).toEqual({ customers: ["晨光设计", "启明小学"], payMethods: [] });

  const offered = (chosen: string) => optionsOf("全部", choices.customers, chosen).map(({ label }) => label);
  expect(offered("启明小学")).toEqual(["全部", "晨光设计", "启明小学"]);
  expect(offered("上个月的客户")).toEqual(["全部", "晨光设计", "启明小学", "上个月的客户"]);
});

test("handed filters add to the chosen ones, unless the list must show what was counted", () => {
  const chosen = { ...firstFilters("2025-03-12", "created"), payMethod: "微信", search: "海报" };
  const orders = [order({ operatorId: "usr_2", operatorName: "小王" })];
  expect(takeHanded(chosen, { status: "paid", from: "2025-03-01" }, orders, [])).toEqual({ ...chosen, status: "paid" });
  expect(takeHanded(chosen, { only: true, operator: "小王", from: "2025-03-01" }, orders, [])).toMatchObject({
    ...{ operator: "usr_2", payMethod: "all", search: "" },
    ...{ period: "custom", from: "2025-03-01", to: "", basis: "business" },
  });
  expect(takeHanded(chosen, { only: true, customer: "华兴" }, orders, [])).toMatchObject({
    period: "all",
    customer: "华兴",
  });
  // Her orders keep the name that she had then.
  const users = [user({ id: "usr_2", name: "王芳" })];
  expect(takeHanded(chosen, { operator: "王芳" }, orders, users).operator).toBe("usr_2");
});

test("debts are listed from all days, as the menu counts them, until somebody wants those of the month", () => {
  const first = firstFilters("2025-03-12", "business");
  const [debts, all] = ["unpaid", "all"].map((status) => changeFilters(first, { status })) as [
    OrderFilters,
    OrderFilters,
  ];
  expect([debts, all].map((filters) => appliedFilters(filters).period)).toEqual(["all", "month"]);
  expect(appliedFilters(changeFilters(debts, { period: "month" })).period).toBe("month");
  expect(appliedFilters(changeFilters(debts, { period: "today" })).period).toBe("today");
});

test("an order tells on which days its money came and went back, on which account, and who entered it", () => {
  const paid = order({ businessDate: "2025-03-01 10:00", receivedAmount: 90, prepayAmount: 30, payMethod: "现金" });
  const entered = { accountId: "bank", operatorName: "小王" };
  const later = payment({ ...entered, date: "2025-03-09", amount: 60, payMethod: "支付宝", note: "支票尾号8812" });
  const first = payment({ amount: 30, payMethod: "无", note: "（其中预存抵扣 30.00）" });
  const refunds = [refund({ date: "2025-03-10", amount: 5, payMethod: "现金" })];
  const accounts = [account({ id: "bank", name: "对公账户" })];
  expect(tellPaidDays({ ...paid, payments: [first, later], refunds }, accounts).split("；")).toEqual([
    "2025-03-01 预存抵扣 30.00 · 小李",
    "2025-03-09 支付宝 60.00 · 对公账户 · 小王（支票尾号8812）",
    "2025-03-10 退款 现金 5.00 · 小李",
  ]);
  expect(tellPaidDays(order(), accounts)).toBe("");
});
