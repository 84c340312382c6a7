import { expect, test } from "vitest";
import type { PeriodKey } from "../../core/periods";
import { customer } from "../../core/records/samples/customer";
import { expense } from "../../core/records/samples/money";
import { order, orderItem, refund } from "../../core/records/samples/order";
import {
  periodFigures,
  reportBounds,
  topOf,
  totalsByCustomer,
  totalsByProduct,
  trendDays,
  withFullNames,
} from "./periodFigures";

const TODAY = "2026-12-31";
const choice = (period: PeriodKey, from = TODAY, to = TODAY) => ({ period, from, to });

test.each([
  ["today", TODAY, TODAY, 1],
  ["week", TODAY, TODAY, 7],
  ["month", TODAY, TODAY, 31],
  ["quarter", TODAY, TODAY, 60],
  ["all", TODAY, TODAY, 60],
  ["custom", "2026-12-01", "2026-12-10", 10],
  ["custom", "2025-01-01", "2025-12-31", 60],
  ["custom", "2026-12-10", "2026-12-01", 1],
  ["custom", "", TODAY, undefined],
  ["custom", TODAY, "", undefined],
] as const)("the trend of %s from %s to %s has %s days", (period, from, to, days) => {
  expect(trendDays(choice(period, from, to), TODAY)).toBe(days);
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
  expect([sales.revenue, costs.total]).toEqual([16, 3]);
});

test("margins look at the orders whose cost is known", () => {
  const orders = [
    order({ businessDate: TODAY, totalAmount: 200, costAmount: 150 }),
    order({ businessDate: TODAY, totalAmount: 800, costKnown: false }),
  ];
  const day = { from: TODAY, to: TODAY };
  expect(periodFigures(orders, [expense({ date: TODAY, amount: 70 })], day)).toMatchObject({
    ...{ uncostedRevenue: 800, grossMargin: 25, net: -20, netMargin: -10, averageOrder: 500 },
  });
  expect(periodFigures([], [], day)).toMatchObject({ grossMargin: 0, netMargin: 0, averageOrder: 0 });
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
  expect(totalsByProduct(orders)).toEqual([{ id: "名片", unit: "盒", qty: 3, amount: 140 }]);
  expect(topOf(totalsByCustomer(orders, []), ({ amount }) => amount)).toMatchObject([
    { rank: 1, id: "未填客户", orders: 1, amount: 90, received: 0, unpaid: 0 },
    { rank: 2, id: "启明小学", orders: 2, amount: 80, received: 42, unpaid: 30 },
    { rank: 3, id: "老客户", orders: 1, amount: 0, received: 0, unpaid: 0 },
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
  expect(withFullNames(totalsByCustomer(orders, customers)).map(({ name, amount }) => [name, amount])).toEqual([
    ["阳光实验小学", 500],
    ["东方广告（张工）", 80],
    ["东方广告（139）", 60],
  ]);
});
