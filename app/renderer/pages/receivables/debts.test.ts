/*
 * Checks how one sum from a customer is spread over several orders, and how each part is then
 * booked as a payment. The cases run shareOut on three small debts, pass its shares on to
 * collectShare, and feed the orders that come back to isKnownSum. So the last test depends on the
 * notes and dates that the booking step writes.
 */
import { expect, test } from "vitest";
import type { Order } from "../../core/records/order";
import { order, payment } from "../../core/records/samples/order";
import type { User } from "../../core/records/user";
import { collectShare, type DebtsForm, debtsForm, isKnownSum, shareOut } from "./debts";

const debt = (id: string, amount: number, fields: Partial<Order> = {}) =>
  order({ id, code: id, totalAmount: amount, unpaidAmount: amount, ...fields });
/**
 * Their order here stands for their age: shareOut pays in the order of the array and does not
 * sort.
 */
const DEBTS = [debt("a", 100), debt("b", 30), debt("c", 50)];
const MARK = { id: "pay_1", createdAt: "2025-03-09 09:30:00" };

const share = (form: Partial<DebtsForm>, orders = DEBTS, marks = new Map()) =>
  shareOut(orders, { ...debtsForm(orders, undefined, []), ...form }, marks, false);

// With 120 to share, the first debt takes 100, the second gets the 20 that are left of its 30, and
// the third nothing.
test.each<[string, Partial<DebtsForm>, number[], Partial<ReturnType<typeof share>>]>([
  ["all that is owed, unless somebody types less", {}, [100, 30, 50], { amount: 180, beyond: 0 }],
  ["the oldest first", { amount: 120 }, [100, 20, 0], { missing: 0 }],
  ["none for an order that was left out", { amount: 60, leftOut: new Set(["a"]) }, [0, 30, 30], { beyond: 0 }],
  ["what is beyond the chosen debts", { amount: 200, leftOut: new Set(["c"]) }, [100, 30, 0], { beyond: 70 }],
  ["a few cents that are missing", { amount: 179.6 }, [100, 30, 49.6], { missing: 0.4 }],
])("shares out %s", (_, form, paid, rest) => {
  const money = share(form);
  expect(money.shares.map((each) => each.paid)).toEqual(paid);
  expect(money).toMatchObject(rest);
});

test("what is booked of the sum is not shared out again", () => {
  // The booked 100 come off the 120 first, so only 20 go on to the next debt of 30 and leave 10.
  const paid = debt("a", 100, { unpaidAmount: 0, receivedAmount: 100, payments: [payment({ ...MARK, amount: 100 })] });
  const { shares } = share({ amount: 120 }, [paid, ...DEBTS.slice(1)], new Map([["a", MARK]]));
  expect(shares).toMatchObject([{ isBooked: true, paid: 100 }, { paid: 20, left: 10 }, { paid: 0 }]);
});

test("each order gets a payment as if it had been collected alone, with the whole sum beside it", () => {
  // Since isWiped is set, the last order's missing 0.4 is forgiven and booked as wipeAmount.
  const form = { ...debtsForm(DEBTS, undefined, []), payMethod: "银行转账", accountId: "bank", isWiped: true };
  const { shares, amount } = shareOut(DEBTS, { ...form, amount: 179.6 }, new Map(), false);
  const booked = shares.map((each) =>
    collectShare(each, form, amount, { role: "staff" } as User, { ...MARK, proofs: ["picture"] }),
  );
  const paid = { accountId: "bank", proofs: ["picture"], payMethod: "银行转账", note: "合收 179.60 元" };
  expect(booked).toMatchObject([
    { order: { unpaidAmount: 0, payments: [{ ...paid, amount: 100 }] } },
    { order: { unpaidAmount: 0, payments: [{ ...paid, amount: 30 }] } },
    { order: { unpaidAmount: 0, wipeAmount: 0.4, payments: [{ ...paid, amount: 49.6 }] } },
  ]);

  const orders = booked.flatMap((each) => ("order" in each ? each.order : []));
  const isKnown = (sum: number, day: string, marks = new Map()) =>
    isKnownSum("散客", sum, { ...form, date: day }, marks, { orders, customers: [] });
  // No single payment is 179.6, so only the whole sum in the notes can match. 79.6 must not match
  // as the tail of 179.60.
  expect([isKnown(179.6, form.date), isKnown(179.6, "2025-03-08"), isKnown(79.6, form.date)]).toEqual([
    true,
    false,
    false,
  ]);
  // All three payments carry the id of the same mark, so one entry is enough to leave them all
  // out.
  expect(isKnown(179.6, form.date, new Map([["a", MARK]]))).toBe(false);
});
