import { expect, test } from "vitest";
import { order, payment } from "../core/records/samples/order";
import type { SyncIssue } from "../core/records/sync";
import { withoutBooked } from "./offlineMoney";

const cash = "收款 150.00 现金 未能同步";
const later = { createdAt: "2026-03-07 10:00:00", payMethod: "现金" };
const paid = (...amounts: number[]) =>
  order({ payments: amounts.map((amount, index) => payment({ ...later, id: `p${index}`, amount })) });
const told = { at: "2026-03-07 09:30:00", reason: "conflict", lostMoney: [cash, cash] } as unknown as SyncIssue;
const forOwner = { at: told.at, reason: "staff", message: `小林离线时记的；${cash}；请补记` } as unknown as SyncIssue;

test.each([
  ["one of two is booked", told, paid(150), { lostMoney: [cash] }],
  ["both are", told, paid(150, 150), undefined],
  [
    "both are, and something was typed",
    { ...told, typed: { text: "备注", userId: "a" } },
    paid(150, 150),
    { at: told.at },
  ],
  ["another sum came in", told, paid(100), told],
  ["it had come in before", told, order({ payments: [payment({ amount: 150, payMethod: "现金" })] }), told],
  ["the order is gone", told, undefined, told],
  ["the owner was asked to book it", forOwner, paid(150), undefined],
  ["the owner was asked, and another sum came in", forOwner, paid(50), forOwner],
])("money that is told as lost is asked for until it is booked: %s", (_, issue, now, left) => {
  const rest = withoutBooked(issue, now);
  if (left) expect(rest).toMatchObject(left);
  else expect(rest).toBeUndefined();
});
