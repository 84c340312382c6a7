import { datePart } from "./dates";
import { roundMoney, toNumber } from "./numbers";
import { isOnOwnAccount, ownAccountOf, prepaidPart, settledPayments } from "./payments";
import type { DateTimeText, Money } from "./records/common";
import type { Prepay } from "./records/customer";
import type { Account, Expense, Income, LedgerEntry, LedgerSource } from "./records/money";
import type { Order } from "./records/order";
import type { Purchase } from "./records/purchasing";
import { MONEY_EPSILON, UNASSIGNED_ACCOUNT_ID } from "./vocabulary";

/** The account that a pay method is booked on unless the user says otherwise, by the account's name. */
export const PAY_METHOD_ACCOUNTS: Readonly<Record<string, string>> = {
  微信: "微信零钱",
  支付宝: "支付宝",
  银行转账: "对公账户",
  POS刷卡: "对公账户",
  现金: "现金抽屉",
};

/** An entry's id lives as long as its movement: index 0 is the record's own, refunds follow by their place. */
export const makeLedgerEntryId = (source: LedgerSource, sourceId: string, index: number | string) =>
  `${source}:${sourceId}:${index}`;

/** The record's own account keeps index 0; for the others a text stands in its place, which never meets a refund's. */
const accountEntryId = (source: LedgerSource, sourceId: string, accountId: string, ownAccount: string) =>
  makeLedgerEntryId(source, sourceId, accountId === ownAccount ? 0 : `account-${accountId}`);

const payMethodRemark = (payMethod: string | undefined) => (payMethod ? `结算方式：${payMethod}` : "");

/** What every record behind a cash-flow entry shares. */
interface MovementRecord {
  id: string;
  accountId?: string;
  operatorId: string;
  operatorName: string;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
}

type Movement = Pick<LedgerEntry, "date" | "direction" | "sourceCode" | "category" | "counterparty" | "remark"> &
  Partial<LedgerEntry> & { amount: unknown };

/** The entry of a movement, or none when no money worth the name moved. */
function entriesOf(source: LedgerSource, record: MovementRecord, movement: Movement): LedgerEntry[] {
  if (toNumber(movement.amount) <= MONEY_EPSILON) return [];
  return [
    {
      id: movement.id ?? makeLedgerEntryId(source, record.id, 0),
      date: movement.date,
      accountId: movement.accountId || record.accountId || UNASSIGNED_ACCOUNT_ID,
      direction: movement.direction,
      amount: roundMoney(movement.amount),
      source,
      sourceId: record.id,
      sourceCode: movement.sourceCode,
      category: movement.category,
      counterparty: movement.counterparty,
      operatorId: movement.operatorId || record.operatorId,
      operatorName: movement.operatorName || record.operatorName,
      remark: movement.remark,
      createdAt: movement.createdAt || record.updatedAt || record.createdAt,
    },
  ];
}

/** The part of an order's receipt that went to one account. */
interface ReceiptShare {
  accountId: string;
  amount: Money;
  deduction: Money;
  payMethods: string[];
}

/** Where an order's money went. */
function receiptShares(order: Order, received: Money, deduction: Money): ReceiptShare[] {
  if (isOnOwnAccount(order)) {
    const payMethods = order.payMethod ? [order.payMethod] : [];
    return [{ accountId: ownAccountOf(order), amount: received, deduction, payMethods }];
  }
  const payments = settledPayments(order, "");
  const noted = payments.reduce((total, payment) => total + prepaidPart(payment), 0);
  // Where no entry tells, prepaid money was spent when the order was made: it comes off the earliest payments.
  let [notedLeft, otherLeft] = [Math.min(deduction, noted), Math.max(0, roundMoney(deduction - noted))];
  const shares = new Map<string, ReceiptShare>();
  for (const payment of payments) {
    const { accountId, amount, payMethod } = payment;
    const share = shares.get(accountId) ?? { accountId, amount: 0, deduction: 0, payMethods: [] };
    const told = Math.min(notedLeft, prepaidPart(payment));
    const other = Math.min(otherLeft, amount - told);
    notedLeft = roundMoney(notedLeft - told);
    otherLeft = roundMoney(otherLeft - other);
    share.amount = roundMoney(share.amount + amount);
    share.deduction = roundMoney(share.deduction + told + other);
    if (payMethod && !share.payMethods.includes(payMethod)) share.payMethods.push(payMethod);
    shares.set(accountId, share);
  }
  return [...shares.values()];
}

/** An order's receipts, one for each account that the money went to, then one entry for each active refund. */
export function orderLedgerEntries(order: Order): LedgerEntry[] {
  const date = datePart(order.businessDate) || datePart(order.createdAt);
  const received = toNumber(order.receivedAmount);
  const deduction = Math.min(Math.max(0, toNumber(order.prepayAmount)), Math.max(0, received));
  const ownAccount = ownAccountOf(order);

  const receipts = receiptShares(order, received, deduction).flatMap((share) => {
    const prepaid = share.deduction > MONEY_EPSILON ? `预存抵扣 ${share.deduction}` : "";
    return entriesOf("order", order, {
      id: accountEntryId("order", order.id, share.accountId, ownAccount),
      date,
      direction: "in",
      amount: share.amount - share.deduction,
      accountId: share.accountId,
      sourceCode: order.code,
      category: "营业额收款",
      counterparty: order.customerName,
      remark: [payMethodRemark(share.payMethods.join("、")), prepaid].filter(Boolean).join("；"),
    });
  });

  const refunds = (order.refunds ?? []).flatMap((refund, position) => {
    if (refund.voidedAt) return [];
    const payMethod = refund.payMethod ? `退款 · ${refund.payMethod}` : "退款";
    return entriesOf("order", order, {
      id: makeLedgerEntryId("order", order.id, position + 1),
      date: refund.date || date,
      direction: "out",
      amount: refund.amount,
      accountId: refund.accountId,
      sourceCode: order.code,
      category: "退款",
      counterparty: order.customerName,
      operatorId: refund.operatorId,
      operatorName: refund.operatorName,
      remark: refund.reason ? `退款：${refund.reason}` : payMethod,
      createdAt: refund.createdAt,
    });
  });
  return [...receipts, ...refunds];
}

/** One entry for each account that paid. The purchase itself decides where its payments add up to something else. */
export function purchaseLedgerEntries(purchase: Purchase): LedgerEntry[] {
  const { id, paidAmount, payMethod, accountId, payments = [] } = purchase;
  const isSplit = roundMoney(payments.reduce((sum, { amount }) => sum + amount, 0)) === roundMoney(paidAmount);
  return (isSplit ? payments : [{ amount: paidAmount, payMethod, accountId }]).flatMap((payment) =>
    entriesOf("purchase", purchase, {
      id: accountEntryId("purchase", id, payment.accountId, accountId),
      date: purchase.date,
      direction: "out",
      amount: payment.amount,
      accountId: payment.accountId,
      sourceCode: purchase.code,
      category: "进货付款",
      counterparty: purchase.supplierName,
      remark: payMethodRemark(payment.payMethod),
    }),
  );
}

/** An expense moves money only once it is settled. */
export const expenseLedgerEntries = (expense: Expense): LedgerEntry[] =>
  entriesOf("expense", expense, {
    date: expense.date,
    direction: "out",
    amount: expense.settled ? expense.amount : 0,
    sourceCode: expense.code,
    category: expense.category,
    counterparty: expense.payee,
    remark: payMethodRemark(expense.payMethod),
  });

export const incomeLedgerEntries = (income: Income): LedgerEntry[] =>
  entriesOf("income", income, {
    date: income.date,
    direction: "in",
    amount: income.amount,
    sourceCode: income.code,
    category: income.category,
    counterparty: income.payer,
    remark: income.remark ?? "",
  });

/** An opening balance was paid in before this ledger began, so it moves no money here. */
export const prepayLedgerEntries = (prepay: Prepay): LedgerEntry[] =>
  entriesOf("prepay", prepay, {
    date: datePart(prepay.date) || datePart(prepay.createdAt),
    direction: prepay.kind === "recharge" ? "in" : "out",
    amount: prepay.opening ? 0 : prepay.amount,
    sourceCode: "预存",
    category: prepay.kind === "recharge" ? "客户预存充值" : "客户预存退款",
    counterparty: prepay.customerName,
    remark: prepay.remark || payMethodRemark(prepay.payMethod),
  });

export interface AccountBalance {
  acc: Account;
  inflow: Money;
  outflow: Money;
  balance: Money;
  count: number;
}

/** What lies on each account: its opening balance and everything that came and went. */
export function accountBalances(accounts: readonly Account[], entries: readonly LedgerEntry[]): AccountBalance[] {
  const lines = new Map<string, AccountBalance>(
    accounts.map((acc) => [acc.id, { acc, inflow: 0, outflow: 0, balance: 0, count: 0 }]),
  );
  for (const entry of entries) {
    const line = lines.get(entry.accountId);
    if (!line) continue;
    line.count++;
    if (entry.direction === "in") line.inflow += entry.amount;
    else line.outflow += entry.amount;
  }
  return [...lines.values()]
    .map(({ acc, inflow, outflow, count }) => ({
      acc,
      inflow: roundMoney(inflow),
      outflow: roundMoney(outflow),
      balance: roundMoney(toNumber(acc.openingBalance) + inflow - outflow),
      count,
    }))
    .sort((a, b) => a.acc.sortOrder - b.acc.sortOrder);
}

/** The active account that a pay method is booked on, or the empty text. */
export function findDefaultAccountId(payMethod: string, accounts: readonly Account[]): string {
  const name = PAY_METHOD_ACCOUNTS[payMethod];
  return (name && accounts.find((account) => account.active && account.name === name)?.id) || "";
}

/** What each customer has paid in advance and not yet spent, by the customer's id. */
export function prepayBalances(
  prepays: readonly Prepay[],
  orders: readonly Pick<Order, "customerId" | "prepayAmount">[],
): Map<string, Money> {
  const balances = new Map<string, Money>();
  const add = (customerId: string, amount: Money) => {
    if (customerId && amount) balances.set(customerId, (balances.get(customerId) ?? 0) + amount);
  };
  for (const { customerId, kind, amount } of prepays) add(customerId, (kind === "refund" ? -1 : 1) * toNumber(amount));
  for (const { customerId, prepayAmount } of orders) add(customerId, -toNumber(prepayAmount));
  for (const [customerId, balance] of balances) balances.set(customerId, roundMoney(balance));
  return balances;
}

export const getPrepayBalance = (customerId: string, ...records: Parameters<typeof prepayBalances>): Money =>
  prepayBalances(...records).get(customerId) ?? 0;
