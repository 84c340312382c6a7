import { expect, test } from "vitest";
import { accountBalances } from "./cashFlow";
import { entriesOf, findCountedChange, keepBalance, type MoneyRecord } from "./countedMoney";
import type { Account } from "./records/money";
import type { Order } from "./records/order";
import { prepay } from "./records/samples/customer";
import { account, expense, income } from "./records/samples/money";
import { order, payment } from "./records/samples/order";
import { purchase } from "./records/samples/purchasing";
import { IMPORT_PAYMENT_NOTE, UNASSIGNED_ACCOUNT_ID } from "./vocabulary";

const accounts = [
  account({ id: UNASSIGNED_ACCOUNT_ID }),
  account({ id: "drawer", openingBalance: 500, openingDate: "2025-03-01" }),
  account({ id: "new" }),
];
const paid = order({ receivedAmount: 200, businessDate: "2025-02-10", accountId: "drawer" });
const without = { ...paid, accountId: "" };
const owed = order({
  totalAmount: 200,
  unpaidAmount: 200,
  businessDate: "2025-02-10",
  importedAt: "2025-02-27 09:00",
  accountId: "drawer",
});
const collected = { ...owed, receivedAmount: 200, payments: [payment({ amount: 200, date: "2025-03-05" })] };
const sameDay = { ...without, businessDate: "2025-03-01" };
const since = { ...without, payments: [payment({ amount: 200, date: "2025-03-05", accountId: "" })] };

type Case = [string, MoneyRecord | undefined, MoneyRecord | undefined, number | undefined, string?];

const rent = expense({ amount: 1200, date: "2025-02-28", accountId: "drawer" });
const owedRent = { ...rent, settled: false };
const scrap = income({ amount: 30, date: "2025-02-28", accountId: "drawer" });
const goods = purchase({ totalAmount: 90, paidAmount: 90, date: "2025-02-28", accountId: "drawer" });
const topUp = prepay({ amount: 200, date: "2025-02-28", accountId: "drawer" });

test.each<Case>([
  ["less money", paid, { ...paid, receivedAmount: 180 }, -20],
  ["a deletion", paid, undefined, -200],
  ["a payment that is entered late", owed, collected, 200],
  ["an order that is entered late", undefined, paid, 200],
  [
    "an order that is entered late with its payment",
    undefined,
    { ...collected, importedAt: undefined },
    200,
    "2026-04-10",
  ],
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
  ["a payment of an order that was no import", { ...owed, importedAt: "" }, collected, undefined],
  ["less money long after the count", paid, undefined, -200, "2026-04-10"],
  ["a debt that was paid since", since, { ...since, accountId: "drawer" }, undefined],
  ["money that lies elsewhere", without, undefined, undefined],
  ["another day", paid, { ...paid, businessDate: "2025-02-20" }, undefined],

  ["a forgotten expense", undefined, rent, -1200, "2026-04-10"],
  ["an expense that goes", rent, undefined, 1200],
  ["an expense of another day", rent, { ...rent, date: "2025-03-04" }, undefined],
  ["an expense of that day", undefined, { ...rent, date: "2025-03-01" }, undefined],
  ["an old bill that is paid now", owedRent, { ...rent, paidOn: "2025-03-06" }, undefined],
  ["a forgotten income", undefined, scrap, 30],
  ["a forgotten purchase", undefined, goods, -90],
  [
    "a purchase that is paid since",
    undefined,
    { ...goods, payments: [{ ...goods, amount: 90, date: "2025-03-05" }] },
    undefined,
  ],
  ["a forgotten top-up", undefined, topUp, 200],
  ["what was left before the books began", undefined, { ...topUp, opening: true }, undefined],
])("with %s the counted drawer is asked about", (_, before, after, amount, today = "2025-03-06") => {
  const change = findCountedChange(before, after, accounts, { today });
  expect(change && [...change.moved]).toEqual(amount && [["drawer", amount]]);

  // Left as it is, the drawer holds what it held.
  const balanceOf = (stored: MoneyRecord | undefined, drawer = accounts.slice(1, 2)) =>
    accountBalances(drawer, stored ? entriesOf(stored) : [])[0]?.balance;
  const kept = accounts.slice(1, 2).map((drawer) => keepBalance(drawer, amount ?? 0));
  if (amount) expect(balanceOf(change?.kept as typeof after, kept)).toBe(balanceOf(before));
});

test("an account that held nothing when it was counted, or holds nothing since, counts like any other", () => {
  const asksOf = (fields: Partial<Account>) =>
    findCountedChange(undefined, rent, [account({ id: "drawer", openingDate: "2025-03-01", ...fields })]) !== undefined;
  expect(asksOf({})).toBe(false);
  expect(asksOf({ keptMoney: 0 })).toBe(true);
  const emptied = keepBalance(account({ openingBalance: 50 }), 50);
  expect(emptied.openingBalance).toBe(0);
  expect(asksOf({ ...emptied, id: "drawer", openingDate: "2025-03-01" })).toBe(true);
});

test.each<[string, MoneyRecord | undefined, MoneyRecord | undefined, boolean]>([
  ["is collected today", owed, collected, true],
  ["bears an earlier day", undefined, rent, false],
  ["belongs to an order that is entered late", undefined, collected, false],
  ["is less than before", paid, { ...paid, receivedAmount: 180 }, false],
])("money is taken for that of today where it %s", (_, before, after, isOfToday) => {
  expect(findCountedChange(before, after, accounts, { today: "2025-03-06" })?.isOfToday).toBe(isOfToday);
});

test("the day on which an order was paid holds where somebody has said it", () => {
  const payments = [payment({ amount: 200, date: "2025-02-20", accountId: "drawer" })];
  const options = { isDated: true, today: "2026-04-10" };
  expect(findCountedChange(owed, collected, accounts, options)).toBeUndefined();
  expect(findCountedChange(owed, { ...collected, payments }, accounts, options)?.kept.payments).toEqual(payments);
});

const laterMoney = payment({ id: "p2", amount: 80, date: "2025-03-05", accountId: "drawer" });
const both = { ...paid, receivedAmount: 280, payments: [payment({ amount: 200, date: "2025-02-10" }), laterMoney] };

test.each<[string, Order, Order | undefined, [string, number][]]>([
  ["deleted", both, undefined, [["drawer", -80]]],
  ["lowered below it", both, { ...both, receivedAmount: 150 }, [["drawer", -80]]],
  ["moved to an account that nobody counted", paid, { ...paid, accountId: "new" }, [["new", 200]]],
  ["given an account", without, paid, []],
])("money that moves whatever becomes of the balance is named when an order is %s", (_, before, after, uncounted) => {
  expect([...(findCountedChange(before, after, accounts, { today: "2025-03-06" })?.uncounted ?? [])]).toEqual(
    uncounted,
  );
});

// The drawer was counted at 10:00.
test.each([
  ["after the count", { createdAt: "2025-03-01 11:00:00" }, false],
  ["before it", { createdAt: "2025-03-01 09:00:00" }, true],
  ["on that day, but entered later", { createdAt: "2025-03-02 09:00:00" }, true],
  ["in the imported books", { createdAt: "2025-03-01 12:00", note: IMPORT_PAYMENT_NOTE }, true],
])("an old order's payment on the day of the count, %s", (_, fields, isCounted) => {
  const payments = [payment({ amount: 50, accountId: "drawer", ...fields })];
  const old = { ...owed, importedAt: "2025-03-01 08:00", receivedAmount: 50, payments };
  expect(findCountedChange(old, { ...old, receivedAmount: 40 }, accounts) !== undefined).toBe(isCounted);
});
