import { describe, expect, test } from "vitest";
import {
  accountBalances,
  accountDoubt,
  chooseAccount,
  choosePayMethod,
  drawerDoubt,
  expenseLedgerEntries,
  findDefaultAccountId,
  followPayMethod,
  getPrepayBalance,
  incomeLedgerEntries,
  lateFlows,
  orderLedgerEntries,
  prepayLedgerEntries,
} from "./cashFlow";
import { bookPayment } from "./payments";
import type { Order } from "./records/order";
import { prepay } from "./records/samples/customer";
import { account, expense, income } from "./records/samples/money";
import { order, payment, refund } from "./records/samples/order";
import { UNASSIGNED_ACCOUNT_ID } from "./vocabulary";

describe("an order's money", () => {
  test("prepaid money came in before, so only the rest is a receipt", () => {
    expect(orderLedgerEntries(order({ receivedAmount: 100, prepayAmount: 30 }))).toMatchObject([
      {
        id: "order:ord_1:0",
        amount: 70,
        direction: "in",
        accountId: UNASSIGNED_ACCOUNT_ID,
        date: "2025-03-01",
        remark: "结算方式：微信；预存抵扣 30",
      },
    ]);
    expect(orderLedgerEntries(order({ receivedAmount: 30, prepayAmount: 30 }))).toEqual([]);
  });

  test("names who took it, also where somebody else had made the order", () => {
    const [boss, clerk] = [{ operatorName: "陈店长" }, { id: "clerk", name: "小林" }];
    const owed = order({ ...boss, accountId: "drawer", totalAmount: 100, unpaidAmount: 100 });
    const taken = bookPayment(owed, payment({ amount: 60, accountId: "drawer" }), clerk);
    expect(orderLedgerEntries(taken)).toMatchObject([{ operatorId: "clerk", operatorName: "小林" }]);
    const both = bookPayment(taken, payment({ id: "rest", amount: 40, accountId: "drawer" }), {
      id: "boss",
      name: "陈店长",
    });
    expect(orderLedgerEntries(both)).toMatchObject([{ amount: 100, operatorName: "小林、陈店长" }]);
  });

  test("refunds keep their places, voided ones included, and fall back to the order's account and date", () => {
    const refunds = [
      refund({ amount: 1, reason: "印错" }),
      refund({ amount: 2, voidedAt: "2025-03-02 12:00:00" }),
      refund({ amount: 3, date: "", payMethod: "现金" }),
    ];
    expect(orderLedgerEntries(order({ accountId: "acc_1", refunds }))).toMatchObject([
      { id: "order:ord_1:1", amount: 1, direction: "out", accountId: "acc_1", remark: "退款：印错" },
      { id: "order:ord_1:3", amount: 3, date: "2025-03-01", remark: "退款 · 现金" },
    ]);
  });

  test("a refund moves money on its own day, a month after the job", () => {
    const refunded = order({ receivedAmount: 80, refunds: [refund({ amount: 20, date: "2025-04-02" })] });
    expect(orderLedgerEntries(refunded)).toMatchObject([
      { direction: "in", date: "2025-03-01", amount: 80 },
      { direction: "out", date: "2025-04-02", amount: 20 },
    ]);
  });

  describe("that went to two accounts", () => {
    const payments = [
      payment({ amount: 40, accountId: "acc_cash", payMethod: "现金" }),
      payment({ amount: 60, accountId: "acc_wechat" }),
    ];
    const split = order({ accountId: "acc_wechat", receivedAmount: 100, prepayAmount: 50, payments });

    const last = payment({ id: "pay_last", amount: 20, accountId: "acc_bank" });
    const accountsOf = (paid: Order) =>
      Object.fromEntries(orderLedgerEntries(paid).map(({ accountId, amount }) => [accountId, amount]));

    test("stays where it went; prepaid money comes off the earliest payments", () => {
      expect(orderLedgerEntries(split)).toMatchObject([
        { id: "order:ord_1:0", accountId: "acc_wechat", amount: 50, remark: "结算方式：微信；预存抵扣 10" },
      ]);
      expect(orderLedgerEntries({ ...split, prepayAmount: 0 })).toMatchObject([
        { id: "order:ord_1:account-acc_cash", accountId: "acc_cash", amount: 40, remark: "结算方式：现金" },
        { id: "order:ord_1:0", accountId: "acc_wechat", amount: 60 },
      ]);
    });

    test("stays where it went when prepaid money is used for the rest, and when more is paid after it", () => {
      const edited = { ...split, receivedAmount: 130, prepayAmount: 30, unpaidAmount: 20 };
      expect(accountsOf(edited)).toEqual({ acc_cash: 40, acc_wechat: 60 });
      expect(accountsOf(bookPayment(edited, last, null))).toEqual({ acc_cash: 40, acc_wechat: 60, acc_bank: 20 });
    });

    test("lies on the order's own account as far as it came in by an edit", () => {
      const edited = order({ accountId: "acc_wechat", receivedAmount: 100, payments: payments.slice(0, 1) });
      expect(orderLedgerEntries(edited)).toMatchObject([
        { accountId: "acc_cash", amount: 40, remark: "结算方式：现金" },
        { accountId: "acc_wechat", amount: 60, remark: "结算方式：微信" },
      ]);
    });

    test("is less of the latest payment when an edit lowered what came in, also after the next one", () => {
      const lowered = { ...split, receivedAmount: 90, prepayAmount: 0, unpaidAmount: 20 };
      expect(accountsOf(lowered)).toEqual({ acc_cash: 40, acc_wechat: 50 });
      expect(accountsOf(bookPayment(lowered, last, null))).toEqual({ acc_cash: 40, acc_wechat: 50, acc_bank: 20 });
    });
  });
});

test("an expense moves money once it is settled", () => {
  expect(expenseLedgerEntries(expense({ amount: 300, settled: false }))).toEqual([]);
  expect(expenseLedgerEntries(expense({ amount: 300 }))).toMatchObject([
    { id: "expense:exp_1:0", direction: "out", amount: 300, category: "房租", counterparty: "房东" },
  ]);
});

test("less than a cent is no movement, whatever it would be rounded to", () => {
  expect([0.009, 0.01].map((amount) => incomeLedgerEntries(income({ amount })).length)).toEqual([0, 1]);
});

test("an opening balance counts for the customer and moves no money", () => {
  const opening = prepay({ amount: 500, opening: true });
  expect(prepayLedgerEntries(opening)).toEqual([]);
  const movements = [opening, prepay({ kind: "refund", amount: 100 }), prepay({ customerId: "cus_2", amount: 9 })];
  const spent = [order({ customerId: "cus_1", prepayAmount: 150 }), order({ prepayAmount: 7 })];
  expect([getPrepayBalance("cus_1", movements, spent), getPrepayBalance("", movements, spent)]).toEqual([250, 0]);
});

test("an account's balance is what it opened with and all that came and went", () => {
  const accounts = [account({ id: "acc_9", sortOrder: 9 }), account({ openingBalance: 100 })];
  const entries = [
    ...orderLedgerEntries(order({ accountId: "acc_1", receivedAmount: 50 })),
    ...expenseLedgerEntries(expense({ accountId: "acc_1", amount: 30 })),
    ...expenseLedgerEntries(expense({ accountId: "acc_gone", amount: 30 })),
  ];
  const balances = accountBalances(accounts, entries);
  expect(balances.map((line) => line.acc.id)).toEqual(["acc_1", "acc_9"]);
  expect(balances[0]).toMatchObject({ inflow: 50, outflow: 30, balance: 120, count: 2 });
});

const WECHAT = account({ id: "wechat", name: "微信零钱", kind: "wechat" });
const RENAMED = account({ id: "icbc", name: "工行基本户", kind: "bank" });
const SECOND = account({ id: "abc", name: "农行", kind: "bank" });
const SPARE = account({ id: "spare", name: "备用金", sortOrder: 50 });
const OWNER = account({ id: "owner", name: "老板私账", kind: "other" });

test.each([
  ["by its name", "现金", [SECOND, account(), account({ id: "till", name: "二号抽屉" })], "acc_1"],
  ["while that is in use", "现金", [account({ active: false })], ""],
  ["whatever it is called now", "银行转账", [WECHAT, RENAMED, account({ ...SECOND, active: false })], "icbc"],
  ["also beside another one that was opened later", "现金", [account({ name: "钱箱" }), SPARE], "acc_1"],
  ["unless it may be either of two", "POS刷卡", [RENAMED, SECOND], ""],
  ["and nowhere when nothing was paid", "月结挂账", [account(), OWNER], ""],
])("a pay method is booked on its account %s", (_, payMethod, accounts, expected) => {
  expect(findDefaultAccountId(payMethod, accounts)).toBe(expected);
});

test.each([
  ["wechat", "银行转账", ""],
  ["abc", "银行转账", "abc"],
  ["owner", "银行转账", "owner"],
  ["wechat", "月结挂账", "wechat"],
  ["abc", "微信", "wechat"],
])("with two banks, money on %s that comes by %s lies on 「%s」", (accountId, payMethod, expected) => {
  const chosen = choosePayMethod({ payMethod: "", accountId }, payMethod, [WECHAT, RENAMED, SECOND, OWNER]);
  expect(chosen.accountId).toBe(expected);
});

test.each([
  ["微信", "cash", "「cash」是现金账户，和微信对不上，请改一个"],
  ["现金", "bank", "「bank」不是现金账户，和现金对不上，请改一个"],
  ["微信", "bank", undefined],
  ["现金", "other", undefined],
  ["月结挂账", "cash", undefined],
  ["微信", "", undefined],
])("money that moves by %s on an account of the kind “%s” raises the doubt: %s", (payMethod, accountId, doubt) => {
  const accounts = (["cash", "bank", "other"] as const).map((kind) => account({ id: kind, name: kind, kind }));
  expect(accountDoubt({ payMethod, accountId }, accounts)).toBe(doubt);
});

test.each([
  ["微信", "cash", "现金"],
  ["现金", "bank", "银行转账"],
  ["微信", "bank", "微信"],
  ["现金", "other", "现金"],
])("money that was to come by %s and goes to an account of the kind “%s” comes by %s", (payMethod, id, expected) => {
  const accounts = (["cash", "bank", "other"] as const).map((kind) => account({ id: kind, name: kind, kind }));
  expect(chooseAccount({ payMethod, accountId: "" }, id, accounts)).toEqual({ payMethod: expected, accountId: id });
});

test.each([
  ["微信", "微信零钱", "现金抽屉"],
  ["账户支付", "银行卡", "现金抽屉"], // the first of all, where nothing was chosen yet
  ["微信", "老板私账", "老板私账"],
  ["微信", "", ""],
])("what was to be paid by %s from 「%s」 and is paid in cash comes from 「%s」", (payMethod, accountId, expected) => {
  const accounts = ["银行卡", "微信零钱", "现金抽屉", "老板私账"].map((name) => account({ id: name, name }));
  expect(followPayMethod({ payMethod, accountId }, "现金", accounts)).toEqual({
    payMethod: "现金",
    accountId: expected,
  });
});

test.each([
  ["cash", 100, undefined],
  ["cash", 100.01, "只有 100.00"],
  ["cash", 0, undefined],
  ["bank", 5000, undefined],
] as const)("a %s account that holds 100 and pays %d is doubted: %s", (kind, amount, told) => {
  const drawer = account({ kind, openingBalance: 130 });
  const paid = expenseLedgerEntries(expense({ accountId: drawer.id, amount: 30, settled: true }));
  const doubt = drawerDoubt(drawer, amount, paid, drawer.openingDate);
  if (told) expect(doubt).toContain(told);
  else expect(doubt).toBeUndefined();
  // That was paid out of what lay there then.
  expect(drawerDoubt(drawer, amount, paid, "1999-12-31")).toBeUndefined();
});

test("what was collected or paid later is told with the days on which it moved, and with those that list it", () => {
  const paid = [
    payment({ id: "first", date: "2025-03-01", amount: 40 }),
    payment({ id: "rest", date: "2025-04-03", amount: 60 }),
  ];
  const late = order({ receivedAmount: 100, payments: paid });
  const rent = expense({ date: "2025-03-31", amount: 500, settled: true, paidOn: "2025-04-03" });
  const entries = [...orderLedgerEntries(late), ...expenseLedgerEntries(rent)];
  const [none, moved] = [
    { inflow: 0, outflow: 0 },
    { inflow: 60, outflow: 500 },
  ];
  expect(lateFlows(entries, { from: "2025-04-03", to: "2025-04-03" })).toEqual({ older: moved, later: none });
  expect(lateFlows(entries, { from: "2025-03-01", to: "2025-03-31" })).toEqual({ older: none, later: moved });
  expect(lateFlows(entries, { from: "2025-03-01", to: "2025-04-30" })).toEqual({ older: none, later: none });
});
