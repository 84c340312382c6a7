import { afterEach, describe, expect, test, vi } from "vitest";
import { customer } from "./records/samples/customer";
import { expense } from "./records/samples/money";
import { order, orderItem, refund } from "./records/samples/order";
import {
  agingBucketKey,
  agingByCustomer,
  dailyTrend,
  daysBetween,
  dueFollowUps,
  followUpState,
  summarizeExpenses,
  summarizeOrders,
  totalsByCategory,
  totalsByOperator,
} from "./statistics";

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test.each([
  ["2025-01-31", "2025-03-01", 29],
  ["2025-03-01 23:59", "2025-03-02 00:01", 1],
  ["2025-03-02", "2025-03-01", 0],
  ["", "2025-03-01", 0],
])("from %s to %s are %i days", (from, to, days) => {
  expect(daysBetween(from, to)).toBe(days);
});

test("a day is a day also when the clocks change", () => {
  vi.stubEnv("TZ", "Europe/Berlin");
  expect(new Date(2025, 2, 31).getTime() - new Date(2025, 2, 30).getTime()).toBe(23 * 3_600_000);
  expect(daysBetween("2025-03-30", "2025-03-31")).toBe(1);
});

test("the age buckets meet without a gap", () => {
  expect([30, 31, 60, 61, 90, 91].map(agingBucketKey)).toEqual([
    "d0_30",
    "d31_60",
    "d31_60",
    "d61_90",
    "d61_90",
    "d90p",
  ]);
});

describe("receivables", () => {
  const archived = customer({ creditLimit: 100, creditDays: 0 });
  const debt = (unpaidAmount: number, fields = {}) => order({ unpaidAmount, ...fields });

  test("orders of one name form one row, whether archived or typed", () => {
    const rows = agingByCustomer(
      [
        debt(60, { customerId: "cus_1", businessDate: "2025-03-02 09:00" }),
        debt(40.01, { customerName: " 蓝天设计院 ", businessDate: "2025-01-01" }),
        debt(500, { customerName: " " }),
        debt(0.009, { customerName: "已结清" }),
      ],
      [archived],
      "2025-03-02",
    );
    expect(rows.map((row) => [row.name, row.total])).toEqual([
      ["未填客户", 500],
      ["蓝天设计院", 100.01],
    ]);
    expect(rows[1]).toMatchObject({ overdue: 40.01, maxDays: 60, oldestDate: "2025-01-01", overLimit: true });
    expect(rows[1]?.orders.map((item) => item.unpaidAmount)).toEqual([40.01, 60]);
    expect(rows[1]?.buckets.map((bucket) => bucket.amount)).toEqual([60, 40.01, 0, 0]);
  });

  test("a hair above the credit limit is not over it", () => {
    const [row] = agingByCustomer([debt(100.004, { customerId: "cus_1" })], [archived]);
    expect(row?.overLimit).toBe(false);
  });
});

test.each([
  ["", "", "none"],
  ["2025-03-10", "2025-03-10", "done"],
  ["2025-03-09", "2025-03-01", "overdue"],
  ["2025-03-10", "", "today"],
  ["2025-03-13", "", "soon"],
  ["2025-03-14", "", "none"],
])("a follow-up planned for %j and last done on %j is %s", (nextFollowUpAt, lastFollowUpAt, state) => {
  expect(followUpState({ nextFollowUpAt, lastFollowUpAt }, "2025-03-10")).toBe(state);
});

test("due follow-ups come earliest first", () => {
  const quotes = ["2025-03-12", "", "2025-03-01"].map((nextFollowUpAt) => ({ nextFollowUpAt, lastFollowUpAt: "" }));
  expect(dueFollowUps(quotes, "2025-03-10").map((quote) => quote.nextFollowUpAt)).toEqual(["2025-03-01", "2025-03-12"]);
});

describe("a period", () => {
  const orders = [
    order({ totalAmount: 100, costAmount: 60, receivedAmount: 100, refunds: [refund({ amount: 20 })] }),
    order({ totalAmount: 100, costKnown: false, unpaidAmount: 100 }),
    order({ totalAmount: 7, businessDate: "2025-02-28 23:59" }),
  ];

  test("an order of unknown cost counts in the revenue and not in the profit", () => {
    expect(summarizeOrders(orders, "2025-03-01", "2025-03-31")).toMatchObject({
      count: 2,
      revenue: 200,
      received: 80,
      refunded: 20,
      unpaid: 100,
      cost: 60,
      profit: 40,
    });
  });

  test("the trend ends today", () => {
    vi.useFakeTimers({ now: new Date(2025, 2, 1, 12) });
    expect(dailyTrend(orders, 3)).toEqual([
      { date: "2025-02-27", amount: 0, received: 0, profit: 0 },
      { date: "2025-02-28", amount: 7, received: 0, profit: 7 },
      { date: "2025-03-01", amount: 200, received: 80, profit: 40 },
    ]);
  });

  test("expenses by category, the largest first", () => {
    const expenses = [
      expense({ amount: 100 }),
      expense({ amount: 300, category: "员工工资", settled: false }),
      expense({ amount: 1, date: "2025-04-01" }),
    ];
    expect(summarizeExpenses(expenses, "2025-03-01", "2025-03-31")).toEqual({
      count: 2,
      total: 400,
      paid: 100,
      unpaid: 300,
      byCategory: [
        { name: "员工工资", amount: 300 },
        { name: "房租", amount: 100 },
      ],
    });
  });
});

test("totals by operator and by category", () => {
  const items = [orderItem({ amount: 5, qty: 2 }), orderItem({ amount: 9, category: "" })];
  const orders = [
    order({ totalAmount: 14, items }),
    order({ totalAmount: 20, operatorId: "usr_2", operatorName: "王" }),
  ];
  expect(totalsByOperator(orders).map(({ name, amount }) => [name, amount])).toEqual([
    ["王", 20],
    ["小李", 14],
  ]);
  // Imported before 王 had an account, and of somebody who never had one.
  const old = ["王", "老李"].map((name) => order({ totalAmount: 1, operatorId: `legacy:${name}`, operatorName: name }));
  expect(totalsByOperator([...old, ...orders]).map(({ id, amount }) => [id, amount])).toEqual([
    ["usr_2", 21],
    [orders[0]?.operatorId, 14],
    ["legacy:老李", 1],
  ]);
  expect(totalsByCategory(orders)).toEqual([
    { name: "其他服务", amount: 9, qty: 1 },
    { name: "黑白打印", amount: 5, qty: 2 },
  ]);
});
