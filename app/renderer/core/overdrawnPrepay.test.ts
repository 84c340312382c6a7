import { expect, test } from "vitest";
import { findOverdrawn } from "./overdrawnPrepay";
import { owePrepaid } from "./payments";
import type { Order } from "./records/order";
import { prepay } from "./records/samples/customer";
import { order, payment, refund } from "./records/samples/order";

const paidIn = prepay({ kind: "recharge", amount: 1000 });
const taking = (amount: number, fields: Partial<Order> = {}) =>
  order({
    customerId: paidIn.customerId,
    businessDate: "2025-03-05 10:00",
    totalAmount: amount + 50,
    receivedAmount: amount + 50,
    prepayAmount: amount,
    unpaidAmount: 0,
    payments: [payment({ amount: amount + 50, note: `开单页收款（其中预存抵扣 ${amount}.00）` })],
    ...fields,
  });
const first = taking(900, { id: "ord_1", createdAt: "2025-03-05 10:00:00" });
const second = taking(900, { id: "ord_2", createdAt: "2025-03-05 10:00:01" });

test("of two orders that took the same prepaid money, the later one owes what was not there", () => {
  const [found, ...others] = findOverdrawn([paidIn], [second, first], "2025-03-01");
  expect(others).toEqual([]);
  expect(found).toEqual({ order: second, amount: 800, missing: 800 });

  const owed = owePrepaid(second, 800);
  expect(owed).toMatchObject({ prepayAmount: 100, receivedAmount: 150, unpaidAmount: 800, status: "partial" });
  expect(owed.payments).toEqual([payment({ amount: 150, note: "开单页收款（其中预存抵扣 100.00）" })]);
  expect(findOverdrawn([paidIn], [first, owed], "2025-03-01")).toEqual([]);
});

test("what was paid out after the last order is named: no other computer has taken the money", () => {
  const paidOut = (id: string, createdAt: string) => prepay({ id, kind: "refund", amount: 100, createdAt });
  const payout = paidOut("late", "2025-03-05 11:00:00");
  const prepays = [paidIn, paidOut("early", "2025-03-05 09:00:00"), payout];
  expect(findOverdrawn(prepays, [first], "2025-03-01")).toEqual([{ order: first, amount: 100, missing: 100, payout }]);
  const last = taking(50, { id: "ord_3", createdAt: "2025-03-05 10:30:00" });
  const [found] = findOverdrawn(prepays, [first, last], "2025-03-01");
  expect(found).toEqual({ order: last, amount: 50, missing: 150, payout });
  const takenBack = { ...payout, reverses: "wrong" };
  expect(findOverdrawn([paidIn, takenBack], [taking(950)], "2025-03-01")[0]?.payout).toBeUndefined();
});

test.each<[string, Order[]]>([
  ["enough was there", [first]],
  [
    "it is long ago",
    [taking(900, { id: "ord_0", businessDate: "2024-03-05" }), { ...first, businessDate: "2024-03-05" }],
  ],
  ["the money went back in cash", [taking(1100, { refunds: [refund({ amount: 100 })] })]],
])("nothing is owed when %s", (_, orders) => {
  expect(findOverdrawn([paidIn], orders, "2025-03-01")).toEqual([]);
});
