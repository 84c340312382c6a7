/*
 * Runs one small made-up March through the business report, the cash-flow ledger, the period
 * figures and the customer pages, and checks that they agree to the cent. The records at the top
 * are shared by several tests, and `report` is built from them once, before any test runs.
 * Changing one amount there therefore moves expected figures in several tests. The tests on split
 * payment, prepaid balance and overpayment build orders of their own, so they can be changed
 * alone.
 */
import { expect, test } from "vitest";
import { buildBusinessReport } from "../../core/businessReport";
import {
  expenseLedgerEntries,
  incomeLedgerEntries,
  orderLedgerEntries,
  prepayLedgerEntries,
  purchaseLedgerEntries,
} from "../../core/cashFlow";
import { recomputeOrderPayment } from "../../core/orderMath";
import { paidBy } from "../../core/payments";
import type { Order } from "../../core/records/order";
import { customer, prepay } from "../../core/records/samples/customer";
import { expense, income } from "../../core/records/samples/money";
import { order, payment, refund } from "../../core/records/samples/order";
import { purchase } from "../../core/records/samples/purchasing";
import { agingByCustomer } from "../../core/statistics";
import { listCustomers } from "../customers/customerList";
import { findStatementCustomer, ordersOfPeriod, statementTotals } from "../receivables/statement/statementOrders";
import { periodFigures } from "./periodFigures";

const MARCH = { from: "2025-03-01", to: "2025-03-31" };

/** An order as the store keeps it: what is open follows from the rest. */
const booked = (fields: Partial<Order>) => recomputeOrderPayment(order({ id: fields.code, ...fields }), {});

const school = customer({ id: "c1", name: "启明小学" });
const ofSchool = { customerId: "c1", customerName: "启明小学" };
/**
 * A and D sit on the first and last day with a time of day, so a bound that compared the full text
 * would lose D. E belongs to February: its 90 must stay out of the month, while its refund of 3
 * March still has to show in the ledger.
 */
const orders = [
  booked({ ...ofSchool, code: "A", businessDate: "2025-03-01 09:00", totalAmount: 1000.1, receivedAmount: 400 }),
  // Half of it was given up.
  booked({ ...ofSchool, code: "B", businessDate: "2025-03-08", totalAmount: 80, writeOffAmount: 40, costAmount: 30 }),
  booked({
    ...{ ...ofSchool, code: "C", businessDate: "2025-03-10 10:00" },
    ...{ totalAmount: 200, receivedAmount: 200, prepayAmount: 200 },
  }),
  // Ten cents were let go; fifty yuan came back at once, twenty in April, and one refund was a mistake.
  booked({
    ...{ code: "D", businessDate: "2025-03-31 23:59", payMethod: "现金" },
    ...{ totalAmount: 300.1, receivedAmount: 300, wipeAmount: 0.1 },
    refunds: [
      refund({ id: "r1", date: "2025-03-31", amount: 50 }),
      refund({ id: "r2", date: "2025-04-02", amount: 20 }),
      refund({ id: "r3", date: "2025-03-31", amount: 9, voidedAt: "2025-03-31 12:00:00" }),
    ],
  }),
  booked({
    ...{ code: "E", businessDate: "2025-02-27", totalAmount: 90, receivedAmount: 90 },
    refunds: [refund({ id: "r4", date: "2025-03-03", amount: 30 })],
  }),
];
/**
 * The opening balance p2 is no money that moved in March. The ledger test expects 500 paid in, not
 * 570.
 */
const prepays = [
  prepay({ id: "p1", customerId: "c1", date: "2025-03-02", amount: 500 }),
  prepay({ id: "p2", customerId: "c1", date: "2025-03-02", amount: 70, opening: true }),
];
const purchases = [purchase({ date: "2025-03-05", totalAmount: 260, paidAmount: 160, unpaidAmount: 100 })];
/**
 * e2 is owed but not paid, so it separates the total from the paid sum; e3 falls one day after the
 * month and must not count.
 */
const expenses = [
  expense({ id: "e1", date: "2025-03-01", amount: 120.55 }),
  expense({ id: "e2", date: "2025-03-31", category: "办公耗材", amount: 40, settled: false }),
  expense({ id: "e3", date: "2025-04-01", amount: 999 }),
];
const incomes = [income({ date: "2025-03-20", amount: 35 })];

const report = buildBusinessReport(orders, MARCH.from, MARCH.to, expenses, incomes);

test("the report of a month counts its orders, and their refunds whenever they were paid back", () => {
  // Received is 400 from A, 200 from C and 300 − 70 from D. Unpaid is 600.1 from A and 40 from B,
  // whose other 40 was written off. The April refund counts as well, because D's own day decides.
  expect(report.totals).toEqual({
    count: 4,
    amount: 1580.2,
    received: 830,
    unpaid: 640.1,
    writtenOff: 40,
    wiped: 0.1,
    setOff: 0,
    refunded: 70,
    netRevenue: 1510.2,
  });
  // The voided r3 is left out, and so is r4, whose order lies outside the month.
  expect(report.refunds.map(({ code, amount }) => [code, amount])).toEqual([
    ["D", 50],
    ["D", 20],
  ]);
  // Both columns add up to the totals above: 1580.2 in amount and 830 in received.
  expect(report.byPayMethod).toEqual([
    { method: "微信", count: 1, amount: 1000.1, received: 400 },
    { method: "现金", count: 1, amount: 300.1, received: 230 },
    // What a customer had prepaid did not come in by the order's method.
    { method: "预存抵扣", count: 1, amount: 200, received: 200 },
    // The method that stood in the form is no payment.
    { method: "未收款", count: 1, amount: 80, received: 0 },
  ]);
  expect(report.expense).toMatchObject({ count: 2, total: 160.55, paid: 120.55, unpaid: 40 });
  // The surplus takes off paid expenses only: 830 − 120.55 + 35.
  expect(report.surplus).toBe(744.45);
});

test("an order that was paid two ways counts for both, each with what it paid", () => {
  const paid = [payment({ amount: 37.5, payMethod: "微信" }), payment({ amount: 37.5, payMethod: "现金" })];
  const halves = booked({ businessDate: "2025-03-05", payMethod: "现金", totalAmount: 75, receivedAmount: 75 });
  // Payments and refund are put on after `booked`, so the order's stored amounts are still those
  // before the refund. The 7.5 paid back in cash comes off the cash row alone, and the one order
  // is counted in both rows.
  const { byPayMethod } = buildBusinessReport(
    [{ ...halves, payments: paid, refunds: [refund({ amount: 7.5, payMethod: "现金" })] }],
    MARCH.from,
    MARCH.to,
  );
  expect(byPayMethod).toEqual([
    { method: "现金", count: 1, amount: 37.5, received: 30 },
    { method: "微信", count: 1, amount: 37.5, received: 37.5 },
  ]);
});

test("an order that the customer's balance has paid is called so, and not one without a way to pay", () => {
  const paid = { totalAmount: 396, receivedAmount: 396, prepayAmount: 396, payMethod: "无" };
  const { orders, byPayMethod } = buildBusinessReport(
    [booked({ businessDate: "2025-03-05", ...paid })],
    MARCH.from,
    MARCH.to,
  );
  expect(byPayMethod).toEqual([{ method: "预存抵扣", count: 1, amount: 396, received: 396 }]);
  expect(orders.map(paidBy)).toEqual(["预存抵扣"]);
});

test("paying back what was paid too much takes nothing off the turnover", () => {
  const paid = (amount: number) => {
    return booked({
      ...{ businessDate: "2025-03-05", totalAmount: 80, receivedAmount: 140 },
      refunds: [refund({ amount })],
    });
  };
  const netRevenueOf = (refunded: number) =>
    buildBusinessReport([paid(refunded)], MARCH.from, MARCH.to).totals.netRevenue;
  // The order was overpaid by 140 − 80 = 60. Refunds up to 60 leave the turnover at 80; of 75, the
  // 15 beyond that come off.
  expect([50, 60, 75].map(netRevenueOf)).toEqual([80, 80, 65]);
});

test("between the surplus and the money that moved lie purchases, prepaid money and refunds of other months", () => {
  // Days are compared as text, so an entry needs a bare day here: "2025-03-31 23:59" would sort
  // after the last day and drop out.
  const entries = [
    ...orders.flatMap(orderLedgerEntries),
    ...prepays.flatMap(prepayLedgerEntries),
    ...purchases.flatMap(purchaseLedgerEntries),
    ...expenses.flatMap(expenseLedgerEntries),
    ...incomes.flatMap(incomeLedgerEntries),
  ].filter(({ date }) => date >= MARCH.from && date <= MARCH.to);
  const moved = entries.reduce((sum, { direction, amount }) => sum + (direction === "in" ? amount : -amount), 0);
  const purchased = 160;
  const prepaid = { paidIn: 500, used: 200 };
  const refunds = { ofFebruary: 30, inApril: 20 };
  // Both sides come to 874.45. The April refund is added back because the surplus already took it
  // off, and the prepaid 200 comes off because C brought no new money. Sums of fractions may
  // differ in the last binary digits, hence the tolerance.
  expect(moved).toBeCloseTo(
    report.surplus - purchased + prepaid.paidIn - prepaid.used - refunds.ofFebruary + refunds.inApril,
    6,
  );
});

test("profit takes off cost and every expense, paid or owed, but no refund and no write-off", () => {
  const { sales, costs, net, averageOrder } = periodFigures(orders, expenses, MARCH);
  // Profit is 1580.2 less B's cost of 30; neither the 70 refunded nor the 40 written off lowers
  // it.
  expect(sales).toMatchObject({ revenue: report.totals.amount, received: report.totals.received, profit: 1550.2 });
  expect(costs.total).toBe(report.expense.total);
  // 1550.2 − 160.55, with the unpaid 40 of e2 included, unlike in the surplus.
  expect(net).toBe(1389.65);
  expect(averageOrder).toBe(395.05);
});

test("a customer owes the same on every page", () => {
  const owed = 640.1;
  const [line] = listCustomers([school], orders, prepays);
  const [row] = agingByCustomer(orders, [school], "2025-03-31");
  const listed = ordersOfPeriod(findStatementCustomer("c1", [school]), MARCH, orders, [school]);
  // A leaves 600.1 and B 40. Should a page return no row, its value is undefined and the
  // comparison fails.
  expect([line?.stat.unpaid, row?.total, statementTotals(listed).unpaid]).toEqual([owed, owed, owed]);
});
