import { expect, test } from "vitest";
import type { Refund } from "../core/records/order";
import { countByTab, makeAllTab } from "./countedTabs";
import { orderPayTag } from "./orderPayTag";

test("a record counts in every tab that it matches, and empty tabs count 0", () => {
  const tabs = [
    makeAllTab(),
    { key: "even", label: "双数", match: (number: number) => number % 2 === 0 },
    { key: "large", label: "大数", match: (number: number) => number > 9 },
  ];
  expect(countByTab([2, 3, 4], tabs)).toEqual({ all: 3, even: 2, large: 0 });
});

const refund: Refund = {
  id: "r1",
  date: "2026-12-31",
  amount: 100,
  accountId: "cash",
  payMethod: "现金",
  reason: "",
  operatorId: "u1",
  operatorName: "林晓",
  createdAt: "2026-12-31 10:24:00",
};

test.each([
  [{ unpaidAmount: 0.005, receivedAmount: 0, refunds: [] }, "已结清"],
  [{ unpaidAmount: 20, receivedAmount: 80, refunds: [] }, "部分结清"],
  [{ unpaidAmount: 20, receivedAmount: 100, refunds: [refund] }, "未结清"],
])("an order with %o is tagged %s", (order, text) => {
  expect(orderPayTag(order).text).toBe(text);
});
