/*
 * Checks how a chosen period becomes day bounds, and how orders and expenses within them become
 * turnover, margins, rankings and the trend's length. Most tests pass hand-made orders straight to
 * one function, with amounts picked so that a record counted wrongly changes the result. The last
 * test goes through the business report instead and reads the note on its surplus. Days are fixed
 * by constants, so no result depends on the clock.
 */
import { expect, test } from "vitest";
import { buildBusinessReport, surplusNote } from "../../core/businessReport";
import type { PeriodKey } from "../../core/periods";
import { customer } from "../../core/records/samples/customer";
import { expense } from "../../core/records/samples/money";
import { order, orderItem, payment, refund } from "../../core/records/samples/order";
import {
  periodFigures,
  recordedDays,
  reportBounds,
  topOf,
  totalsByCustomer,
  totalsByProduct,
  trendSpan,
  withFullNames,
} from "./periodFigures";

/**
 * The last day of a month, a quarter and a year, so the current month is complete with 31 days and
 * the quarter is longer than the trend's limit of 60.
 */
const TODAY = "2026-12-31";
const choice = (period: PeriodKey, from = TODAY, to = TODAY) => ({ period, from, to });

// A period that runs past today is cut there: 25 to 31 December gives 6 + 1 = 7 days. Reversed
// days would give −9 + 1 = −8, which is raised to 1. A missing day at either end gives no span at
// all.
test.each([
  ["today", TODAY, TODAY, { days: 1, last: TODAY }],
  ["month", TODAY, TODAY, { days: 31, last: TODAY }],
  ["quarter", TODAY, TODAY, { days: 60, last: TODAY }],
  ["all", TODAY, TODAY, { days: 60, last: TODAY }],
  ["custom", "2026-11-01", "2026-11-30", { days: 30, last: "2026-11-30" }],
  ["custom", "2026-12-25", "2027-01-31", { days: 7, last: TODAY }],
  ["custom", "2025-01-01", "2025-12-31", { days: 60, last: "2025-12-31" }],
  ["custom", "2026-12-10", "2026-12-01", { days: 1, last: "2026-12-01" }],
  ["custom", "", TODAY, undefined],
  ["custom", TODAY, "", undefined],
] as const)("the trend of %s from %s to %s shows the period's own days", (period, from, to, span) => {
  expect(trendSpan(choice(period, from, to), TODAY)).toEqual(span);
});

test("what was owed before the ledger began is told apart from the turnover of its day", () => {
  const old = order({ totalAmount: 1500, unpaidAmount: 1500, items: [orderItem({ name: "期初应收", amount: 1500 })] });
  // The second debt keeps the sample's own day, which is outside the period; were it counted, the
  // opening debts would be 3000.
  const orders = [{ ...old, businessDate: TODAY }, old, order({ businessDate: TODAY, totalAmount: 20 })];
  const { sales, openingDebts } = periodFigures(orders, [], { from: TODAY, to: TODAY });
  expect([sales.revenue, sales.count, openingDebts]).toEqual([20, 1, 1500]);
  expect(buildBusinessReport(orders, TODAY, TODAY).totals).toMatchObject({ count: 1, amount: 20, unpaid: 0 });
});

test("a refund is told beside the turnover only where its price still counts", () => {
  const paidBack = (totalAmount: number, amount: number) =>
    order({ businessDate: TODAY, totalAmount, receivedAmount: 100, refunds: [refund({ amount })] });
  const orders = [paidBack(0, 100), paidBack(80, 30), paidBack(100, 5)];
  // A refund first uses up what was overpaid. The three orders were overpaid by 100, 20 and 0, so
  // 0, 10 and 5 of their refunds touch the price.
  expect(periodFigures(orders, [], { from: TODAY, to: TODAY }).refunded).toBe(15);
});

test("without a first day everything before counts, without a last day nothing", () => {
  const orders = [order({ businessDate: "2019-05-01 10:00", totalAmount: 5 })];
  const countOf = (from: string, to: string) =>
    periodFigures(orders, [], reportBounds(choice("custom", from, to), TODAY)).sales.count;
  expect([countOf("", TODAY), countOf("2000-01-01", "")]).toEqual([1, 0]);
});

test("all records are all, also those without a day", () => {
  const { sales, costs } = periodFigures(
    [order({ businessDate: "", totalAmount: 11 }), order({ businessDate: TODAY, totalAmount: 5 })],
    [expense({ date: "", amount: 3 })],
    reportBounds(choice("all"), TODAY),
  );
  // The bounds of "all" must let an empty day through; otherwise the 11 and the expense of 3 would
  // vanish.
  expect([sales.revenue, costs.total]).toEqual([16, 3]);
});

test("margins look at the orders whose cost is known", () => {
  const orders = [
    order({ businessDate: TODAY, totalAmount: 200, costAmount: 150 }),
    order({ businessDate: TODAY, totalAmount: 800, costKnown: false }),
  ];
  const day = { from: TODAY, to: TODAY };
  // Only the order of 200 has a known cost: profit 50 is 25 % of it, and 50 − 70 = −20 is −10 %.
  // The average still divides the full 1000 by both orders.
  expect(periodFigures(orders, [expense({ date: TODAY, amount: 70 })], day)).toMatchObject({
    ...{ uncostedRevenue: 800, grossMargin: 25, net: -20, netMargin: -10, averageOrder: 500 },
  });
  // An empty period divides by zero nowhere: margins and average are 0, not NaN.
  expect(periodFigures([], [], day)).toMatchObject({ grossMargin: 0, netMargin: 0, averageOrder: 0 });
});

test("goods without a cost are told with what they brought after the discount: all of that counts as profit", () => {
  const items = [orderItem({ amount: 150, cost: 10 }), orderItem({ amount: 50 })];
  const sold = order({ businessDate: TODAY, items, grossAmount: 200, totalAmount: 180 });
  const orders = [sold, { ...sold, costKnown: false }, { ...sold, items: [], grossAmount: 0, totalAmount: 0 }];
  // The line without a cost is 50 of 200 before the discount, so it brought a quarter of 180. The
  // order with unknown cost adds 0, and the empty one returns 0 before its gross amount of 0 could
  // be a divisor.
  expect(periodFigures(orders, [], { from: TODAY, to: TODAY }).costlessRevenue).toBe(45);
});

test("goods and customers are summed by name, also of records that lack something", () => {
  const orders = [
    order({
      customerId: "a",
      customerName: "启明小学 ",
      totalAmount: 50,
      receivedAmount: 50,
      refunds: [refund({ amount: 8 })],
      items: [orderItem({ name: "名片", unit: "盒", qty: 2, amount: 50 })],
    }),
    order({ customerId: "b", customerName: "启明小学", totalAmount: 30, unpaidAmount: 30, refunds: undefined }),
    order({ customerName: "", totalAmount: 90, items: [orderItem({ name: "名片", unit: "张", qty: 1, amount: 90 })] }),
    { ...order({ customerName: "老客户" }), items: undefined as never },
  ];
  // Paid back, and its prices taken off: it was never made.
  const cancelled = order({
    grossAmount: 0,
    refunds: [refund({ amount: 30 })],
    items: [orderItem({ name: "名片", qty: 10, amount: 0 })],
  });
  // The name alone is the key, so boxes and sheets are added together and the unit first met
  // stays. With the cancelled order the quantity would be 13.
  expect(totalsByProduct([...orders, cancelled])).toEqual([{ id: "名片", unit: "盒", qty: 3, amount: 140 }]);
  // With no customer records the ids "a" and "b" match nothing, and the name becomes the key, its
  // trailing space ignored. Received is 50 less the 8 paid back.
  expect(topOf(totalsByCustomer(orders, []), ({ amount }) => amount)).toMatchObject([
    { rank: 1, id: "未填客户", orders: 1, amount: 90, received: 0, unpaid: 0 },
    { rank: 2, id: "启明小学", orders: 2, amount: 80, received: 42, unpaid: 30 },
    { rank: 3, id: "老客户", orders: 1, amount: 0, received: 0, unpaid: 0 },
  ]);
});

test("an opening debt is owed, and nothing that was bought", () => {
  const debt = (customerName: string, unpaidAmount: number) => order({ customerName, totalAmount: 1200, unpaidAmount });
  const bought = [order({ customerName: "甲", totalAmount: 800, unpaidAmount: 800 })];
  // What is still open counts, not the debt's total: 乙 owes 50 of 1200. 丙 owes nothing and gets no
  // row, which the array's length checks too.
  expect(totalsByCustomer(bought, [], [debt("甲", 1200), debt("乙", 50), debt("丙", 0)])).toMatchObject([
    { name: "甲", orders: 1, amount: 800, unpaid: 2000 },
    { name: "乙", orders: 0, amount: 0, unpaid: 50 },
  ]);
});

test("a renamed customer is ranked once, and two of one name apart", () => {
  const customers = [
    customer({ id: "sun", name: "阳光实验小学" }),
    customer({ id: "east", name: "东方广告", contact: "张工" }),
    customer({ id: "west", name: "东方广告", phone: "139" }),
  ];
  const orders = [
    order({ customerId: "sun", customerName: "阳光小学", totalAmount: 300 }),
    order({ customerId: "sun", customerName: "阳光实验小学", totalAmount: 200 }),
    order({ customerId: "east", customerName: "东方广告", totalAmount: 80 }),
    order({ customerId: "west", customerName: "东方广告", totalAmount: 60 }),
  ];
  // Orders are joined by the customer's id and shown under the present name, so both of the
  // school's add up to 500. A shared name gets the contact in brackets, or the phone where no
  // contact is recorded.
  expect(withFullNames(totalsByCustomer(orders, customers)).map(({ name, amount }) => [name, amount])).toEqual([
    ["阳光实验小学", 500],
    ["东方广告（张工）", 80],
    ["东方广告（139）", 60],
  ]);
});

test("the report of all days begins with the first that is on record, and ends with the last", () => {
  const orders = ["2026-12-30 10:00", "", "0026-01-01", "2025-11-03 09:00"];
  // The empty day and the year 0026 are dropped as unsound; otherwise one of them would sort first
  // and begin the report. Today ends it unless a record is later, as in the next case.
  expect(recordedDays("2027-01-02", orders, ["2025-10-31"])).toEqual({ from: "2025-10-31", to: "2027-01-02" });
  expect(recordedDays("2027-01-02", ["2027-02-01"])).toEqual({ from: "2027-01-02", to: "2027-02-01" });
});

test("the day's report names the money that came in for older orders, and counts it nowhere else", () => {
  const paid = (businessDate: string, amount: number, date: string, more = {}) =>
    order({
      ...{ businessDate, totalAmount: 100, receivedAmount: amount, ...more },
      payments: [payment({ date, amount, payMethod: "现金" })],
    });
  const orders = [
    paid("2026-12-30 10:00", 70, TODAY),
    paid("2026-12-29 10:00", 25, "2026-12-30"),
    paid("2026-12-28 10:00", 40, TODAY, { prepayAmount: 40 }),
    paid(`${TODAY} 09:00`, 30, TODAY),
  ];
  const report = buildBusinessReport(orders, TODAY, TODAY);
  // Of the older orders, only the 70 came in today: the 25 was paid the day before, and the 40 was
  // taken from a prepaid balance.
  expect([report.totals.received, report.collected]).toEqual([30, 70]);
  expect(surplusNote(report)).toContain("收回的旧账 70.00 元");
  // From 1 December on, the orders themselves lie in the period, so their payments are already in
  // its received sum and must not be told a second time.
  expect(buildBusinessReport(orders, "2026-12-01", TODAY).collected).toBe(0);
  const earlier = surplusNote(buildBusinessReport(orders, "2026-12-01", "2026-12-30"));
  expect(earlier).toContain("其中 70.00 元是过后才收到的，40.00 元是预存抵扣");
});
