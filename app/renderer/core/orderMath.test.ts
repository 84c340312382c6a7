import { describe, expect, test } from "vitest";
import {
  checkWipeWriteOff,
  computeOrderItem,
  evaluateQtyExpr,
  hasExcess,
  orderTotals,
  overpaidAmount,
  payStatusLabel,
  recomputeOrderPayment,
} from "./orderMath";
import type { Refund } from "./records/order";
import { order, orderItem, refund } from "./records/samples/order";

test.each([
  ["0.6*0.9*2", 1.08],
  ["0.4*0.4", 0.16],
  ["(1+2)*3", 9],
  ["2*-3", -6],
  ["-2*3", -6],
  ["--5", 5],
  ["8-3-2", 3],
  ["12/3/2", 2],
  ["1,200/4", 300],
  ["1,2*0,5", 0.6],
  ["3、5", undefined],
  [".5*4", 2],
  ["5.", 5],
  ["（2+3）×4", 20],
  ["1.2x2.4", 2.88],
  ["0.5 X 2 ｘ 3", 3],
  ["2 3", 23],
  ["+5", 5],
  ["2^3", undefined],
  ["1.2.3", undefined],
  [".", undefined],
  ["2(3)", undefined],
  ["()", undefined],
  ["2+", undefined],
  ["1/0", undefined],
  ["0/0", undefined],
  ["(2+3", undefined],
  ["", undefined],
  ["(".repeat(100_000), undefined],
])("a quantity written as %.20s counts %s", (text, quantity) => {
  expect(evaluateQtyExpr(text)).toBe(quantity);
});

describe("a line", () => {
  test("half a cent goes up, and the commission follows the rounded amount", () => {
    const line = orderItem({ copies: 3, qtyPerCopy: 1.5, price: 0.25, perfType: "rate", perfValue: 10 });
    expect(computeOrderItem(line)).toMatchObject({ qty: 4.5, amount: 1.13, performance: 0.11 });
  });

  test.each([
    ["fixed", 0.05, 1.5],
    ["rate", 5, 10],
    ["none", 5, 0],
  ] as const)("30 copies for 200 yuan earn by %s %s", (perfType, perfValue, performance) => {
    const line = orderItem({ copies: 30, qtyPerCopy: 1, price: 200 / 30, perfType, perfValue });
    expect(computeOrderItem(line).performance).toBe(performance);
  });
});

describe("an order's totals", () => {
  const lines = [orderItem({ amount: 60, qty: 2, cost: 10, performance: 1 }), orderItem({ amount: 40 })];

  test("the rate comes off first, then the fixed discount", () => {
    expect(orderTotals(lines, { discountRate: 90, discountAmount: 5 })).toMatchObject({
      grossAmount: 100,
      rateAmount: 10,
      totalAmount: 85,
      unpaidAmount: 85,
      costAmount: 20,
      perfAmount: 1,
    });
  });

  test("a wipe closes the remainder without lowering the total; a refund reopens nothing", () => {
    const totals = orderTotals(lines, { wipeAmount: 0.5, receivedAmount: 99.5, refundedAmount: 30 });
    expect(totals).toMatchObject({ totalAmount: 100, unpaidAmount: 0, netReceivedAmount: 69.5 });
  });

  test("a job that was cancelled and paid back costs nothing and earns nobody a commission; a free one does", () => {
    const free = lines.map((line) => ({ ...line, amount: 0 }));
    const cancelled = orderTotals(free, { receivedAmount: 30, refundedAmount: 30 });
    expect([cancelled, orderTotals(free)]).toMatchObject([
      { costAmount: 0, perfAmount: 0, unpaidAmount: 0 },
      { costAmount: 20, perfAmount: 1 },
    ]);
  });

  test("the rate discount rounds half a cent up", () => {
    expect(orderTotals([orderItem({ amount: 123.45 })], { discountRate: 90 })).toMatchObject({
      rateAmount: 12.35,
      totalAmount: 111.1,
    });
  });
});

describe("forgiving money", () => {
  const isNew = true;
  test.each([
    ["a small remainder", { receivedAmount: 99.5, wipeAmount: 0.5, isNew }, { ok: true, requiresOwner: false }],
    [
      "more than a yuan",
      { receivedAmount: 98.5, wipeAmount: 1.5, isNew },
      { ok: true, requiresOwner: true, requiresWipeReason: true, requiresWriteOffReason: false },
    ],
    [
      "more than is open",
      { receivedAmount: 99, wipeAmount: 2, isNew },
      { ok: false, error: "抹零金额不能超过「应收 − 已收 − 核销」（最多 1.00 元）", requiresOwner: false },
    ],
    [
      "without any payment",
      { receivedAmount: 0, wipeAmount: 0.5, isNew },
      { ok: false, error: "实收为 0 时不能抹零结清；请先登记收款，或按坏账核销处理" },
    ],
    [
      "an old wipe that stays",
      { receivedAmount: 0, wipeAmount: 3, previousWipeAmount: 3 },
      { ok: true, requiresOwner: false },
    ],
    [
      "a bad debt up to what is open",
      { receivedAmount: 60, wipeAmount: 0, writeOffAmount: 40 },
      { ok: true, requiresOwner: true, requiresWriteOffReason: true, requiresWipeReason: false },
    ],
    [
      "a bad debt beyond that",
      { receivedAmount: 60, wipeAmount: 0, writeOffAmount: 40.01 },
      { ok: false, error: "坏账核销不能超过当前未结（最多 40.00 元）" },
    ],
  ])("%s", (_, input, verdict) => {
    expect(checkWipeWriteOff({ totalAmount: 100, ...input })).toMatchObject(verdict);
  });
});

describe("the payment state after a refund", () => {
  const paid = order({ totalAmount: 100, receivedAmount: 100, refunds: [refund({ amount: 100 })] });

  test("a full refund of a paid order leaves it paid", () => {
    expect(recomputeOrderPayment(paid, {})).toMatchObject({ status: "paid", refundedAmount: 100, unpaidAmount: 0 });
  });

  test("a full refund of a partly paid order leaves it unpaid, though its label tells that money came in", () => {
    const refunded = recomputeOrderPayment(paid, { totalAmount: 150 });
    expect(refunded).toMatchObject({ status: "unpaid", unpaidAmount: 50 });
    expect(payStatusLabel(refunded)).toBe("部分结清");
  });

  test("a voided refund no longer counts", () => {
    const voided = { refunds: [refund({ amount: 100, voidedAt: "2025-03-03 09:00:00" })] };
    expect(recomputeOrderPayment(paid, voided)).toMatchObject({ status: "paid", refundedAmount: 0 });
  });

  test("a job whose price was taken off first costs nothing once it is paid back, and again what it did when it was not", () => {
    const items = [orderItem({ qty: 2, cost: 10, performance: 1 })];
    const free = order({ items, receivedAmount: 30, costAmount: 20, perfAmount: 1 });
    const cancelled = recomputeOrderPayment(free, { refunds: [refund({ amount: 30 })] });
    expect(cancelled).toMatchObject({ costAmount: 0, perfAmount: 0 });
    expect(recomputeOrderPayment(cancelled, { refunds: [] })).toMatchObject({ costAmount: 20, perfAmount: 1 });
    expect(recomputeOrderPayment({ ...free, totalAmount: 30 }, { refunds: cancelled.refunds })).toMatchObject({
      costAmount: 20,
    });
  });

  test("money that was paid once more is too much as soon as its refund is voided, until it is paid back", () => {
    const [voided, again] = [refund({ amount: 40, voidedAt: "2025-03-03 09:00:00" }), refund({ amount: 40 })];
    const overpaid = (refunds: Refund[]) => overpaidAmount({ ...paid, receivedAmount: 140, refunds });
    expect([overpaid([again]), overpaid([voided]), overpaid([voided, again])]).toEqual([0, 40, 0]);
    // Goods that came back: nobody has paid for them.
    expect(overpaidAmount({ totalAmount: -20, receivedAmount: 0 })).toBe(0);
  });

  test("what came in beyond the price is no difference any more, until it is paid back", () => {
    const refunds = [refund({ amount: 40 })];
    const excess = [100, 140, 140.01].filter((receivedAmount) => hasExcess({ ...paid, receivedAmount, refunds }));
    expect(excess).toEqual([140.01]);
  });

  test("half a cent open is nothing open", () => {
    expect(payStatusLabel({ unpaidAmount: 0.005, receivedAmount: 0 })).toBe("已结清");
  });
});
