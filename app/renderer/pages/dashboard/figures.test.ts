import { expect, test } from "vitest";
import { customer, prepay } from "../../core/records/samples/customer";
import { expense } from "../../core/records/samples/money";
import { order, payment, refund } from "../../core/records/samples/order";
import {
  cameInToday,
  collectionPercent,
  collectionRatio,
  greetingAt,
  latestMovements,
  newest,
  performanceRows,
  shortTime,
  summarizeShop,
  twoDigits,
} from "./figures";

const TODAY = "2026-03-07";

const orders = [
  order({
    id: "b",
    businessDate: "2026-03-06 09:00",
    createdAt: "2026-03-07 10:00:00",
    totalAmount: 50,
    unpaidAmount: 50,
    customerName: "启明小学",
  }),
  order({
    id: "a",
    businessDate: "2026-03-07 09:00",
    createdAt: "2026-03-07 09:00:00",
    totalAmount: 100,
    receivedAmount: 60,
    unpaidAmount: 40,
    customerName: " 启明小学 ",
    auditStatus: "approved",
  }),
  order({
    id: "c",
    businessDate: "2026-03-01 09:00",
    createdAt: "2026-03-01 09:00:00",
    totalAmount: 7,
    unpaidAmount: 0.009,
    customerName: "",
    auditStatus: undefined,
  }),
  order({
    id: "d",
    businessDate: "2026-02-28 09:00",
    createdAt: "2026-02-28 09:00:00",
    totalAmount: 1000,
    unpaidAmount: 0.1,
    customerName: "",
    auditStatus: "approved",
  }),
];

test("the shop's day, week and month, and what waits for somebody", () => {
  const shop = summarizeShop(orders, [], TODAY);
  expect([shop.today.revenue, shop.week.revenue, shop.month.revenue]).toEqual([100, 157, 157]);
  expect(shop.latest.map(({ id }) => id)).toEqual(["b", "a", "c", "d"]);
  // Two debts of one customer and one of nobody in particular; yesterday's debt is not today's.
  expect(shop).toMatchObject({ awaitingApproval: 1, debtors: 2, debt: 90.1, today: { unpaid: 40 } });
});

test.each([
  ["for an older order", { businessDate: "2025-12-02 09:00", receivedAmount: 1007 }, TODAY, 0, 1007],
  ["for today's", { businessDate: `${TODAY} 09:00`, receivedAmount: 1007 }, TODAY, 1007, 1007],
  ["on an earlier day", { businessDate: `${TODAY} 09:00`, receivedAmount: 1007 }, "2025-12-02", 1007, 0],
  ["from the balance", { businessDate: `${TODAY} 09:00`, receivedAmount: 7, prepayAmount: 7 }, TODAY, 7, 0],
])("what came in today is told beside today's orders: money %s", (_, fields, date, received, cameIn) => {
  const paid = order({ ...fields, payments: [payment({ date, amount: fields.receivedAmount })] });
  const deposits = [prepay({ amount: 50, date: TODAY }), prepay({ amount: 9, date: "2025-12-02" })];
  expect(summarizeShop([paid], [], TODAY).today.received).toBe(received);
  expect(cameInToday([paid], deposits, TODAY)).toBe(cameIn + 50);
});

test("staff are shown and counted what their list of orders has", () => {
  const forStaff = (seesDebts: boolean) => summarizeShop(orders, [], TODAY, false, seesDebts);
  expect(forStaff(false).latest).toHaveLength(1);
  expect([forStaff(false).debtors, forStaff(true).debtors, forStaff(false).today.revenue]).toEqual([1, 2, 100]);
  const today = [{}, { auditStatus: "approved" as const }].map((audit) =>
    order({ businessDate: TODAY, unpaidAmount: 1, ...audit }),
  );
  expect([false, true].map((seesDebts) => summarizeShop(today, [], TODAY, false, seesDebts).openToday)).toEqual([1, 2]);
});

test("a customer with another name than before owes as one", () => {
  const debt = { customerId: "school", unpaidAmount: 5 };
  const debts = [order({ ...debt, customerName: "启明小学" }), order({ ...debt, customerName: "启明学校" })];
  expect(summarizeShop(debts, [customer({ id: "school", name: "启明学校" })], TODAY).debtors).toBe(1);
});

test("the newest come first, and of equal ones the first", () => {
  const items = ["3a", "1", "5", "3b", "4", "3c"];
  expect(newest(items, 4, (item) => item.charAt(0))).toEqual(["5", "4", "3a", "3b"]);
  expect(newest(items.slice(0, 2), 4, (item) => item.charAt(0))).toEqual(["3a", "1"]);
});

test("money movements of both directions in one list", () => {
  // An edit has taken the second payment back.
  const payments = [20, 30].map((amount) => payment({ amount, createdAt: "2026-03-07 09:05:00" }));
  const paid = order({ customerName: "", receivedAmount: 20, payments });
  const rent = expense({ payee: "", category: "房租", amount: 3000, date: "2026-03-07", createdAt: "" });
  const back = { ...paid, refunds: [refund({ amount: 8, createdAt: "2026-03-07 09:10:00" })] };
  const movements = latestMovements([back], [rent]);
  expect(movements.map(({ what, amount, time }) => [what, amount, shortTime(time, TODAY)])).toEqual([
    ["退款", 8, "09:10"],
    ["收到款项", 20, "09:05"],
    ["房租 支出", 3000, "03-07"],
  ]);
  expect(shortTime("2026-03-06 23:00:00", TODAY)).toBe("03-06");
});

test("whoever may not compare sees only the own performance", () => {
  const of = (operatorId: string, totalAmount: number) => order({ operatorId, operatorName: operatorId, totalAmount });
  const month = [of("a", 1), of("b", 4), of("c", 3), of("d", 2)];
  expect(performanceRows(month, "a", true).map(({ id }) => id)).toEqual(["b", "c", "d"]);
  expect(performanceRows(month, "a", false).map(({ id }) => id)).toEqual(["a"]);
});

test("small words", () => {
  expect([4, 5, 11, 12, 17, 18].map(greetingAt)).toEqual(["夜深了", "早上好", "早上好", "下午好", "下午好", "晚上好"]);
  expect([twoDigits(3), twoDigits(120)]).toEqual(["03", "120"]);
  expect([collectionRatio({ received: 0, unpaid: 0 }), collectionRatio({ received: 30, unpaid: 10 })]).toEqual([
    0, 0.75,
  ]);
  expect([0, 0.754, 0.9964, 1].map(collectionPercent)).toEqual([0, 75, 99, 100]);
});
