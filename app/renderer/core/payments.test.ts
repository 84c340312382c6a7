/*
 * Checks that booking a payment leaves earlier money on the account where it lies, that money
 * without an account is later assigned by its own pay method, and what the till advises on
 * overpayment. Orders go through `bookPayment`, and their ledger entries are then netted per
 * account. Comparing these sums, not the payment log, lets a case hold however the entries were
 * rewritten.
 */
import { expect, test } from "vitest";
import { assignAccounts } from "./assignAccounts";
import { orderLedgerEntries } from "./cashFlow";
import { adviseChange, bookPayment } from "./payments";
import type { Order } from "./records/order";
import { account } from "./records/samples/money";
import { order, payment, refund } from "./records/samples/order";
import { UNASSIGNED_ACCOUNT_ID } from "./vocabulary";

const paid = (fields: Partial<Order>) =>
  order({ totalAmount: 200, receivedAmount: 100, unpaidAmount: 100, payMethod: "现金", ...fields });

/**
 * The id comes from the account, so payments within one case need different accounts. With no user
 * given, the operator is taken over from the order.
 */
const pay = (stored: Order, amount: number, accountId: string) => {
  const mark = { id: `pay_${accountId}`, createdAt: "2025-03-02 09:00:00", date: "2025-03-02" };
  return bookPayment(stored, { ...mark, amount, accountId, payMethod: "微信", kind: "", diff: 0, note: "" }, null);
};

/** What an order moved on each account. */
function balances(stored: Order): Record<string, number> {
  const sums: Record<string, number> = {};
  for (const { accountId, direction, amount } of orderLedgerEntries(stored)) {
    // Money going out counts negative: 100 in and a refund of 5 leave 95.
    sums[accountId] = (sums[accountId] ?? 0) + (direction === "in" ? amount : -amount);
  }
  return sums;
}

const unnamed = payment({ amount: 100 });
const [drawer, bank] = [payment({ amount: 40, accountId: "drawer" }), payment({ amount: 60, accountId: "bank" })];

// A log that names a single account yields to the order's own, so 40 logged on the drawer counts
// for the bank. With two accounts in the log, each entry keeps its own.
test.each<[string, Order, object]>([
  ["no account", paid({ payments: [unnamed] }), { [UNASSIGNED_ACCOUNT_ID]: 100 }],
  ["no account and no entry", paid({ payments: undefined }), { [UNASSIGNED_ACCOUNT_ID]: 100 }],
  ["an account that an edit put right", paid({ accountId: "bank", payments: [unnamed] }), { bank: 100 }],
  ["another account than its entry", paid({ accountId: "bank", payments: [drawer], receivedAmount: 40 }), { bank: 40 }],
  ["two accounts", paid({ accountId: "bank", payments: [drawer, bank] }), { drawer: 40, bank: 60 }],
  ["less than its entries", paid({ accountId: "bank", payments: [unnamed], receivedAmount: 70 }), { bank: 70 }],
  ["prepaid money", paid({ payments: [unnamed], prepayAmount: 30 }), { [UNASSIGNED_ACCOUNT_ID]: 70 }],
  [
    "prepaid money that an edit has added",
    paid({ accountId: "bank", payments: [drawer, bank], receivedAmount: 150, prepayAmount: 50 }),
    { drawer: 40, bank: 60 },
  ],
  ["a refund", paid({ payments: [unnamed], refunds: [refund({ amount: 5 })] }), { [UNASSIGNED_ACCOUNT_ID]: 95 }],
])("the next payment leaves earlier money where it lies: %s", (_, stored, before) => {
  expect(balances(stored)).toEqual(before);
  // Two payments are needed: the first changes the order's account to "wechat", and the second
  // would drag along earlier money that had not been given an explicit account by then.
  const next = pay(pay(stored, 10, "wechat"), 20, "alipay");
  expect(balances(next)).toEqual({ ...before, wechat: 10, alipay: 20 });
});

test("money without an account goes where its own pay method goes, also when the order has an account by now", () => {
  const accounts = [account({ id: "drawer", name: "现金抽屉" }), account({ id: "wechat", name: "微信零钱" })];
  const refunds = [refund({ amount: 5, payMethod: "微信" })];
  // Booking sets the order's account to "bank", while the old 100 and the refund are marked as
  // unassigned.
  const stored = pay(paid({ payments: [{ ...unnamed, payMethod: "现金" }], refunds }), 10, "bank");
  const assigned = assignAccounts(stored, accounts);
  expect(balances(assigned)).toEqual({ drawer: 100, bank: 10, wechat: -5 });
  // `toBe` asks for the very same object: a second run finds nothing to assign and must not return
  // a copy.
  expect(assignAccounts(assigned, accounts)).toBe(assigned);
});

test.each([
  ["a note while 微信 is still chosen", { payMethod: "微信", hasRecord: true }, ["改成「现金」"]],
  ["a transfer of somebody with a record", { payMethod: "银行转账", hasRecord: true }, ["预存"]],
  ["a note for cash", { payMethod: "现金", hasRecord: true }, []],
  ["cash of who owes more", { payMethod: "现金", owes: 95 }, ["还欠 95.00"]],
  ["a big note of who owes less", { payMethod: "现金", owes: 39.9 }, ["只找 30.10"]],
  ["just what is owed elsewhere", { payMethod: "微信", owes: 70, hasRecord: true }, ["还欠 70.00"]],
])("money above the price: %s", (_, given, told) => {
  const advice = adviseChange({ change: 70, owes: 0, hasRecord: false, ...given });
  const known = ["还欠 95.00", "还欠 70.00", "只找 30.10", "改成「现金」", "预存"];
  // Unwanted pieces fail the case too. With 39.9 owed, 70 - 39.9 leaves 30.10 to give back; with
  // 95 owed nothing is left, so no such piece appears.
  expect(known.filter((text) => advice.includes(text))).toEqual(told);
});
