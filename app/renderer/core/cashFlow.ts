import { DEFAULT_ACCOUNTS, firstAccountId } from "./accounts";
import { datePart } from "./basics/dates";
import { formatMoney, roundMoney, sumMoney, toNumber } from "./basics/numbers";
import { isOnOwnAccount, ownAccountOf, prepaidTotal, settledWithPrepaid } from "./payments";
import { type DayBounds, isWithin } from "./periods";
import { purchasePayments } from "./purchasing";
import type { DateText, DateTimeText, Money } from "./records/common";
import type { Prepay } from "./records/customer";
import type { Account, Expense, Income, LedgerEntry, LedgerSource } from "./records/money";
import type { Order } from "./records/order";
import type { Purchase } from "./records/purchasing";
import { MONEY_EPSILON, type ON_ACCOUNT, type PAY_METHODS, UNASSIGNED_ACCOUNT_ID } from "./vocabulary";

/** The account that a pay method is booked on unless the user says otherwise, by the account's name. */
export const PAY_METHOD_ACCOUNTS: Readonly<Record<string, string>> = {
  微信: "微信零钱",
  支付宝: "支付宝",
  银行转账: "对公账户",
  POS刷卡: "对公账户",
  现金: "现金抽屉",
} satisfies Record<Exclude<(typeof PAY_METHODS)[number], typeof ON_ACCOUNT | "无">, string>;

/** An entry's id lives as long as its movement: index 0 is the record's own, refunds follow by their place. */
export const makeLedgerEntryId = (source: LedgerSource, sourceId: string, index: number | string) =>
  `${source}:${sourceId}:${index}`;

/** The record's own account keeps index 0; for the others a text stands in its place, which never meets a refund's. */
const accountEntryId = (source: LedgerSource, sourceId: string, accountId: string, ownAccount: string) =>
  makeLedgerEntryId(source, sourceId, accountId === ownAccount ? 0 : `account-${accountId}`);

const payMethodRemark = (payMethods: readonly string[]) =>
  payMethods.some(Boolean) ? `结算方式：${payMethods.join("、")}` : "";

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
      ...(movement.byDay && { byDay: movement.byDay }),
      createdAt: movement.createdAt || record.updatedAt || record.createdAt,
    },
  ];
}

/** The money of a record that lies on one account. */
interface Share {
  accountId: string;
  amount: Money;
  /** The part that came out of a prepaid balance, and so moved nothing now. */
  deduction: Money;
  payMethods: string[];
}

function sharesOf(payments: readonly (Omit<Share, "payMethods"> & { payMethod: string })[]): Share[] {
  const shares = new Map<string, Share>();
  for (const { accountId, amount, deduction, payMethod } of payments) {
    const share = shares.get(accountId) ?? { accountId, amount: 0, deduction: 0, payMethods: [] };
    share.amount = roundMoney(share.amount + amount);
    share.deduction = roundMoney(share.deduction + deduction);
    if (payMethod && !share.payMethods.includes(payMethod)) share.payMethods.push(payMethod);
    shares.set(accountId, share);
  }
  return [...shares.values()];
}

/** Where an order's money went. */
function receiptShares(order: Order, amount: Money, deduction: Money): Share[] {
  if (isOnOwnAccount(order)) {
    return sharesOf([{ accountId: ownAccountOf(order), amount, deduction, payMethod: order.payMethod }]);
  }
  return sharesOf(settledWithPrepaid(order));
}

/** Payments with the day of each, unless all came on the day of their record. */
const byDay = (payments: readonly { date?: DateText; amount: Money }[], recordDay: DateText) => {
  const days = payments.map(({ date, amount }) => ({ date: datePart(date) || recordDay, amount }));
  return days.some(({ date }) => date !== recordDay) ? { byDay: days } : {};
};

/** Who paid or took the money of an entry, where that was not always the one who entered the record. */
const moversOf = (
  payments: readonly { operatorId?: string; operatorName?: string }[],
  record: Pick<MovementRecord, "operatorName">,
) => ({
  operatorId: payments.at(-1)?.operatorId,
  operatorName: [...new Set(payments.map(({ operatorName }) => operatorName || record.operatorName))].join("、"),
});

/**
 * What came in on which day and account, and who took it. Most orders were paid on their own day, to whoever entered them:
 * these are not worked out again.
 */
const loggedReceipts = (order: Order, date: DateText) =>
  (order.payments ?? []).some(
    (payment) => datePart(payment.date) !== date || payment.operatorName !== order.operatorName,
  )
    ? settledWithPrepaid(order).map(({ deduction, ...payment }) => ({ ...payment, amount: payment.amount - deduction }))
    : [];

/** What an account took in, less what it paid, up to a day or in all: money counts from the day on which it moved. */
export const flowsOf = (accountId: string, ledger: readonly LedgerEntry[], until?: DateText): Money =>
  sumMoney(
    ledger.filter((entry) => entry.accountId === accountId),
    ({ date, direction, amount, byDay: parts = [{ date, amount }] }) => {
      const moved = until
        ? sumMoney(
            parts.filter((part) => part.date <= until),
            (part) => part.amount,
          )
        : amount;
      return direction === "in" ? moved : -moved;
    },
  );

/** An order's receipts, one for each account that the money went to, then one entry for each active refund. */
export function orderLedgerEntries(order: Order): LedgerEntry[] {
  const date = datePart(order.businessDate) || datePart(order.createdAt);
  const received = toNumber(order.receivedAmount);
  const deduction = prepaidTotal(order);
  const ownAccount = ownAccountOf(order);

  const logged = loggedReceipts(order, date);
  const receipts = receiptShares(order, received, deduction).flatMap((share) => {
    const prepaid = share.deduction > MONEY_EPSILON ? `预存抵扣 ${share.deduction}` : "";
    const own = logged.filter(
      ({ accountId, amount }) => accountId === share.accountId && Math.abs(amount) > MONEY_EPSILON,
    );
    return entriesOf("order", order, {
      id: accountEntryId("order", order.id, share.accountId, ownAccount),
      date,
      direction: "in",
      amount: share.amount - share.deduction,
      accountId: share.accountId,
      sourceCode: order.code,
      category: "营业额收款",
      counterparty: order.customerName,
      remark: [payMethodRemark(share.payMethods), prepaid].filter(Boolean).join("；"),
      ...moversOf(own, order),
      ...byDay(own, date),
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

/** What each account holds more, or less, once a record has other entries: in all, or of the money up to a day. */
export function movedMoney(
  before: readonly LedgerEntry[],
  after: readonly LedgerEntry[],
  until?: DateText,
): Map<string, Money> {
  const ids = new Set([...before, ...after].map(({ accountId }) => accountId));
  const moved = [...ids].map((id) => [id, roundMoney(flowsOf(id, after, until) - flowsOf(id, before, until))] as const);
  return new Map(moved.filter(([, amount]) => Math.abs(amount) > MONEY_EPSILON));
}

/** One entry for each account that paid, then one for each time that money came back to another. */
export function purchaseLedgerEntries(purchase: Purchase): LedgerEntry[] {
  const all = purchasePayments(purchase);
  const paid = all.filter(({ amount }) => amount > 0);
  const payments = sharesOf(paid.map((payment) => ({ ...payment, deduction: 0 }))).flatMap((share) => {
    const own = paid.filter(({ accountId }) => accountId === share.accountId);
    return entriesOf("purchase", purchase, {
      id: accountEntryId("purchase", purchase.id, share.accountId, ownAccountOf(purchase)),
      date: purchase.date,
      direction: "out",
      amount: share.amount,
      accountId: share.accountId,
      sourceCode: purchase.code,
      category: "进货付款",
      counterparty: purchase.supplierName,
      remark: payMethodRemark(share.payMethods),
      ...moversOf(own, purchase),
      ...byDay(own, purchase.date),
    });
  });
  const returns = all.flatMap(({ amount, payMethod, date = purchase.date, ...back }, position) =>
    entriesOf("purchase", purchase, {
      ...back,
      id: makeLedgerEntryId("purchase", purchase.id, `back-${position}`),
      date,
      direction: "in",
      amount: -amount,
      sourceCode: purchase.code,
      category: "供货商退款",
      counterparty: purchase.supplierName,
      remark: payMethodRemark([payMethod]),
    }),
  );
  return [...payments, ...returns];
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
    remark: payMethodRemark([expense.payMethod]),
    operatorId: expense.paidBy?.id,
    operatorName: expense.paidBy?.name,
    ...byDay([{ date: expense.paidOn, amount: expense.amount }], expense.date),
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
    ...byDay([{ date: income.paidOn, amount: income.amount }], income.date),
  });

const PREPAY_REVERSAL = "客户预存冲正";

/** An opening balance was paid in before this ledger began, so it moves no money here. */
export const prepayLedgerEntries = (prepay: Prepay): LedgerEntry[] =>
  entriesOf("prepay", prepay, {
    date: datePart(prepay.date) || datePart(prepay.createdAt),
    direction: prepay.kind === "recharge" ? "in" : "out",
    amount: prepay.opening ? 0 : prepay.amount,
    sourceCode: "预存",
    category: prepay.reverses ? PREPAY_REVERSAL : prepay.kind === "recharge" ? "客户预存充值" : "客户预存退款",
    counterparty: prepay.customerName,
    remark: prepay.remark || payMethodRemark([prepay.payMethod]),
    ...byDay([{ date: prepay.paidOn, amount: prepay.amount }], datePart(prepay.date) || datePart(prepay.createdAt)),
  });

export interface FlowSums {
  inflow: Money;
  outflow: Money;
}

/** To which side an entry counts. A wrong one that was taken back did neither: it lowers the side of the first, on the same day. */
export function countedFlow({ direction, amount, category }: LedgerEntry): Pick<LedgerEntry, "direction" | "amount"> {
  if (category !== PREPAY_REVERSAL) return { direction, amount };
  return { direction: direction === "in" ? "out" : "in", amount: -amount };
}

/** Adds an entry to what came in and went out. */
export function addFlow(sums: FlowSums, entry: LedgerEntry): void {
  const { direction, amount } = countedFlow(entry);
  sums[direction === "in" ? "inflow" : "outflow"] += amount;
}

/** An entry's money on the days on which it moved. */
export const partsByDay = ({ byDay, ...entry }: LedgerEntry): LedgerEntry[] =>
  byDay ? byDay.map((part) => ({ ...entry, ...part })) : [entry];

/** Money that moved on another day than that of its record, under which the cash flow lists it. */
export interface LateFlows {
  /** What moved on these days and is listed under others. */
  older: FlowSums;
  /** What is listed under these days and moved on others. */
  later: FlowSums;
}

export function lateFlows(entries: readonly LedgerEntry[], days: DayBounds): LateFlows {
  const flows = { older: { inflow: 0, outflow: 0 }, later: { inflow: 0, outflow: 0 } };
  for (const entry of entries) {
    if (!entry.byDay) continue;
    const isListed = isWithin(days, entry.date);
    for (const part of partsByDay(entry)) {
      if (isWithin(days, part.date) !== isListed) addFlow(isListed ? flows.later : flows.older, part);
    }
  }
  const rounded = ({ inflow, outflow }: FlowSums) => ({ inflow: roundMoney(inflow), outflow: roundMoney(outflow) });
  return { older: rounded(flows.older), later: rounded(flows.later) };
}

export interface AccountBalance extends FlowSums {
  acc: Account;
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
    addFlow(line, entry);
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

/** The account of that name. One of a new ledger that was renamed since is the only one of its kind, or has kept its place. */
export function findAccount(name: string | undefined, accounts: readonly Account[]): Account | undefined {
  const named = accounts.find((account) => account.name === name);
  if (named || !name) return named;
  const place = DEFAULT_ACCOUNTS.findIndex((account) => account.name === name);
  const kind = DEFAULT_ACCOUNTS[place]?.kind;
  const ofKind = accounts.filter((account) => account.kind === kind && kind !== "other");
  const [only, ...others] = ofKind.length > 1 ? ofKind.filter(({ sortOrder }) => sortOrder === place + 1) : ofKind;
  return others.length > 0 ? undefined : only;
}

/** The same among the accounts that are in use. */
export const findActiveAccount = (name: string | undefined, accounts: readonly Account[]) =>
  findAccount(
    name,
    accounts.filter(({ active }) => active),
  );

/** The active account that a pay method is booked on, or the empty text. */
export const findDefaultAccountId = (payMethod: string, accounts: readonly Account[]): string =>
  findActiveAccount(PAY_METHOD_ACCOUNTS[payMethod], accounts)?.id ?? "";

/** Whether money that was paid so can lie on the account: what came by bank is not in the drawer. */
function takesPayMethod({ kind }: Account, payMethod: string): boolean {
  const usual = DEFAULT_ACCOUNTS.find(({ name }) => name === PAY_METHOD_ACCOUNTS[payMethod]);
  return !usual || kind === usual.kind || kind === "other";
}

/** What to tell who has money move by WeChat out of the cash drawer. What passes through a bank may lie on any other account. */
export function accountDoubt(
  { payMethod, accountId }: { payMethod: string; accountId: string },
  accounts: readonly Account[],
): string | undefined {
  const account = accounts.find(({ id }) => id === accountId);
  const isCash = payMethod === "现金";
  const fits = !account || account.kind === "other" || !PAY_METHOD_ACCOUNTS[payMethod];
  if (fits || isCash === (account.kind === "cash")) return undefined;
  return `「${account.name}」${isCash ? "不" : ""}是现金账户，和${payMethod}对不上，请改一个`;
}

/**
 * What to tell who pays more cash than the drawer holds: the money lay elsewhere, or the drawer was never counted. A bill of a
 * `day` before its balance was paid out of what lay there then.
 */
export function drawerDoubt(
  account: Account | undefined,
  amount: Money,
  ledger: readonly LedgerEntry[],
  day?: DateText,
): string | undefined {
  if (account?.kind !== "cash" || amount <= MONEY_EPSILON || (day && day < account.openingDate)) return undefined;
  const balance = toNumber(accountBalances([account], ledger)[0]?.balance);
  if (balance - amount >= -MONEY_EPSILON) return undefined;
  return `「${account.name}」账上只有 ${formatMoney(balance)}，不够付。请换一个账户，或到「资金账户」改好当前余额`;
}

/**
 * The form with another pay method. Its money goes to that method's own account; where none is known, the account stays if
 * it can be that of the method, and else the user has to choose.
 */
export function choosePayMethod<Form extends { payMethod: string; accountId: string }>(
  form: Form,
  payMethod: string,
  accounts: readonly Account[],
): Form {
  const stays = accounts.some((account) => account.id === form.accountId && takesPayMethod(account, payMethod));
  return { ...form, payMethod, accountId: findDefaultAccountId(payMethod, accounts) || (stays ? form.accountId : "") };
}

/** The same where the account is chosen first: only one that nobody has chosen goes with the old way to pay. */
export function followPayMethod<Form extends { payMethod: string; accountId: string }>(
  form: Form,
  payMethod: string,
  accounts: readonly Account[],
): Form {
  const first = { payMethod: "", accountId: firstAccountId(accounts) };
  const proposed = choosePayMethod(first, form.payMethod, accounts).accountId;
  return form.accountId === proposed ? choosePayMethod(form, payMethod, accounts) : { ...form, payMethod };
}

/** The form with another account: cash goes with the drawer, whichever of the two is chosen. */
export function chooseAccount<Form extends { payMethod: string; accountId: string }>(
  form: Form,
  accountId: string,
  accounts: readonly Account[],
): Form {
  const chosen = { ...form, accountId };
  const account = accounts.find(({ id }) => id === accountId);
  if (!account || !accountDoubt(chosen, accounts)) return chosen;
  const own = Object.keys(PAY_METHOD_ACCOUNTS).find((payMethod) => takesPayMethod(account, payMethod));
  return own ? { ...chosen, payMethod: own } : chosen;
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

/** Order entry asks with each change of an order, and few orders took from a balance. */
export function getPrepayBalance(
  customerId: string,
  prepays: readonly Prepay[],
  orders: readonly Pick<Order, "customerId" | "prepayAmount">[],
): Money {
  const isOwn = (record: { customerId: string }) => record.customerId === customerId;
  const spent = orders.filter((order) => order.prepayAmount && isOwn(order));
  return prepayBalances(prepays.filter(isOwn), spent).get(customerId) ?? 0;
}

/** What tells a customer with money on account from another one of the same name; empty without. */
export function describePrepaid(...of: Parameters<typeof getPrepayBalance>): string {
  const balance = getPrepayBalance(...of);
  return balance > MONEY_EPSILON ? `预存 ${formatMoney(balance)}` : "";
}
