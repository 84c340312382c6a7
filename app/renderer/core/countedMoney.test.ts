import { expect, test } from "vitest";
import { accountBalances, orderLedgerEntries } from "./cashFlow";
import { findCountedChange, keepBalance } from "./countedMoney";
import type { Order } from "./records/order";
import { account } from "./records/samples/money";
import { order, payment } from "./records/samples/order";
import { UNASSIGNED_ACCOUNT_ID } from "./vocabulary";

const accounts = [
  account({ id: UNASSIGNED_ACCOUNT_ID }),
  account({ id: "drawer", openingBalance: 500, openingDate: "2025-03-01" }),
  account({ id: "new" }),
];
const paid = order({ receivedAmount: 200, businessDate: "2025-02-10", accountId: "drawer" });
const without = { ...paid, accountId: "" };
const owed = order({ totalAmount: 200, unpaidAmount: 200, businessDate: "2025-02-10", accountId: "drawer" });
const collected = { ...owed, receivedAmount: 200, payments: [payment({ amount: 200, date: "2025-03-05" })] };
const sameDay = { ...without, businessDate: "2025-03-01" };
const since = { ...without, payments: [payment({ amount: 200, date: "2025-03-05", accountId: "" })] };

test.each<[string, Order | undefined, Order | undefined, number | undefined, string?]>([
  ["less money", paid, { ...paid, receivedAmount: 180 }, -20],
  ["a deletion", paid, undefined, -200],
  ["a payment that is entered late", owed, collected, 200],
  ["an order that is entered late", undefined, paid, 200],
  ["money that lay on no account", without, paid, 200],
  ["money that goes to an account which nobody counted", paid, { ...paid, accountId: "new" }, -200],
  // An old order came in before the count of its day, today's may have come after it.
  [
    "an old order of that day",
    { ...sameDay, importedAt: "2025-03-01 09:00" },
    { ...sameDay, accountId: "drawer" },
    200,
  ],
  ["an order of that day", sameDay, { ...sameDay, accountId: "drawer" }, undefined],
  ["a payment long after the count", owed, collected, undefined, "2025-04-10"],
  ["less money long after the count", paid, undefined, -200, "2026-04-10"],
  ["a debt that was paid since", since, { ...since, accountId: "drawer" }, undefined],
  ["money that lies elsewhere", without, undefined, undefined],
  ["another day", paid, { ...paid, businessDate: "2025-02-20" }, undefined],
])("with %s the counted drawer is asked about", (_, before, after, amount, today = "2025-03-06") => {
  const change = findCountedChange(before, after, accounts, today);
  expect(change && { ...change, moved: [...change.moved] }).toEqual(
    amount && { countedOn: "2025-03-01", moved: [["drawer", amount]], sum: change?.sum },
  );

  // Left as it is, the drawer holds what it held.
  const balanceOf = (stored: Order | undefined, drawer = accounts.slice(1, 2)) =>
    accountBalances(drawer, stored ? orderLedgerEntries(stored) : [])[0]?.balance;
  const kept = accounts.slice(1, 2).map((drawer) => keepBalance(drawer, amount ?? 0));
  if (amount) expect(balanceOf(after, kept)).toBe(balanceOf(before));
});
