import { formatMoney, roundMoney, sumMoney } from "../core/basics/numbers";
import { isSame, keepTyped } from "../core/basics/sameFields";
import { partPaid, purchasePayments } from "../core/purchasing";
import type { Money } from "../core/records/common";
import type { Expense } from "../core/records/money";
import type { Purchase, PurchasePayment } from "../core/records/purchasing";
import type { OutboxOp, RecordData } from "../core/records/sync";
import { MONEY_EPSILON } from "../core/vocabulary";
import { lostText } from "./offlineMoney";
import { STOCK_FIELDS } from "./offlineStock";
import { isSameContent } from "./recordEdits";

// What was typed without a line into anything but an order, and what somebody else has written there meanwhile.

/** The money of a purchase is booked by itself. */
const PURCHASE_MONEY = ["payMethod", "accountId", "payments", "paidAmount", "overpaidAmount", "unpaidAmount"];
/** What the products hold of it follows from its goods. */
const PURCHASE_STOCK = "stockUpdates";
const PURCHASE_TOLD = [...PURCHASE_MONEY, PURCHASE_STOCK];

const EXPENSE_MONEY = ["amount", "settled", "accountId", "payMethod", "paidOn", "paidAt", "paidBy"];

/** The kinds whose changes are put together, each with the fields that are right together alone. */
const GROUPS: Partial<Record<OutboxOp["entity"], readonly (readonly string[])[]>> = {
  customers: [],
  suppliers: [],
  products: [],
  incomes: [["date", "amount", "accountId", "paidOn"]],
  expenses: [EXPENSE_MONEY],
  purchases: [
    ["supplierId", "supplierName"],
    ["items", "totalAmount", PURCHASE_STOCK],
  ],
};

/** These follow from the others, or are put together by themselves. */
const FOLLOWING: Partial<Record<OutboxOp["entity"], readonly string[]>> = {
  products: STOCK_FIELDS,
  purchases: PURCHASE_MONEY,
};

export const pick = (record: RecordData, fields: readonly string[]): RecordData =>
  Object.fromEntries(fields.map((field) => [field, record[field]]));

/** The record with the time of its latest change; the newer copy itself where nothing has come to it. */
function changedTo(record: object, theirs: object, mine: object): RecordData {
  const times = [theirs, mine].map((copy) => String((copy as RecordData).updatedAt));
  return isSameContent(record, theirs, []) ? (theirs as RecordData) : { ...record, updatedAt: times.sort().at(-1) };
}

/** The newer copy with what was typed on `mine` since `base`, as far as nobody else has changed just that. */
export function retypeFields(entity: OutboxOp["entity"], theirs: RecordData, mine: RecordData, base: RecordData) {
  const groups = GROUPS[entity];
  if (!groups) return theirs;
  // What they have emptied stays so.
  const emptied = Object.fromEntries(Object.keys(base).map((field) => [field, undefined]));
  const joined = keepTyped<RecordData>({ ...emptied, ...theirs }, base, mine);
  const together = groups.map((fields) => {
    // Saving the same goods again may put it into other words.
    const told = fields.filter((field) => field !== PURCHASE_STOCK);
    const isMine = isSame(pick(theirs, told), pick(base, told)) && !isSame(pick(mine, told), pick(base, told));
    return pick(isMine ? mine : theirs, fields);
  });
  const all = Object.assign(joined, ...together, pick(theirs, [...(FOLLOWING[entity] ?? []), "updatedAt"]));
  return changedTo(Object.fromEntries(Object.entries(all).filter(([, value]) => value !== undefined)), theirs, mine);
}

export interface PaidBill {
  /** The newer copy with the money on it. */
  record?: RecordData;
  /** The fields of which nothing else is to be said. */
  told?: readonly string[];
  /** Money that it has no room for, in words for the user. */
  lost: string[];
  /** Who has paid it instead. */
  paidBy?: string;
}

const tellPaid = (operatorName = "", amount = 0, payMethod = "") =>
  `${operatorName || "别人"}已付 ${formatMoney(amount)} ${payMethod}`;

const sumOf = (payments: readonly PurchasePayment[]) => sumMoney(payments, ({ amount }) => amount);

/** The purchase with so much paid of what it costs by now. */
function withPaid({ overpaidAmount: _, payments, ...purchase }: Purchase, paid: Money): Purchase {
  const part = partPaid(purchase.totalAmount, paid);
  const unpaidAmount = roundMoney(purchase.totalAmount - part.paidAmount);
  return { ...purchase, ...(payments && { payments }), ...part, unpaidAmount };
}

/** Books what was paid on `mine` since `base` on the newer copy, as far as that is still owed. */
function payPurchase(mine: Purchase, base: Purchase | undefined, theirs: Purchase | undefined): PaidBill {
  const paymentsOf = (purchase: Purchase | undefined) => (purchase ? purchasePayments(purchase) : []);
  const [paid, before, now] = [paymentsOf(mine), paymentsOf(base), paymentsOf(theirs)];
  const isIn = (payments: readonly PurchasePayment[], { createdAt }: PurchasePayment) =>
    payments.some((payment) => payment.createdAt === createdAt);
  const added = paid.filter((payment) => payment.createdAt && !isIn(before, payment) && !isIn(now, payment));
  const last = added.at(-1);
  const isPaidHere = !isSame(paid, before);
  const isPaidElsewhere = !isSame(now, before);
  const payments = [...now, ...added].filter(({ amount }) => Math.abs(amount) > MONEY_EPSILON);
  const isTooMuch = (purchase: Purchase) => isPaidElsewhere && sumOf(payments) > purchase.totalAmount + MONEY_EPSILON;
  if (last && (!theirs || isTooMuch(theirs))) {
    const other = now.filter((payment) => !isIn(before, payment)).at(-1) ?? now[0];
    return {
      ...{ record: theirs as RecordData | undefined, told: PURCHASE_TOLD },
      lost: added.map(({ amount, payMethod }) => lostText("付款", amount, payMethod)),
      ...(other && { paidBy: tellPaid(other.operatorName ?? theirs?.operatorName, other.amount, other.payMethod) }),
    };
  }
  if (!theirs) return { lost: [] };
  const isMine = isPaidHere && !isPaidElsewhere;
  const { payMethod, accountId, payments: entries } = isMine ? mine : last ? { ...last, payments } : theirs;
  const record = withPaid({ ...theirs, payMethod, accountId, payments: entries }, sumOf(isMine ? paid : payments));
  // Two people may have put right how it was paid.
  const isTold = isMine || last || !isPaidHere || isSame(paid, now);
  return { lost: [], told: isTold ? PURCHASE_TOLD : [PURCHASE_STOCK], record: changedTo(record, theirs, mine) };
}

/** An expense is paid once, with all that it came to. */
function payExpense(mine: Expense, base: Expense | undefined, theirs: Expense | undefined): PaidBill {
  const isPaid = mine.settled && base && !base.settled;
  const isThere = theirs?.settled && theirs.paidAt === mine.paidAt && theirs.amount === mine.amount;
  if (!isPaid || isThere) return { lost: [] };
  const { paidBy, operatorName, amount, payMethod } = theirs ?? {};
  return {
    told: EXPENSE_MONEY.filter((field) => field !== "amount"),
    lost: [lostText("付款", mine.amount, mine.payMethod)],
    ...(theirs?.settled && { paidBy: tellPaid(paidBy?.name ?? operatorName, amount, payMethod) }),
  };
}

/** The same for every kind of bill; without a newer copy everything is lost. */
export function payBill(
  entity: OutboxOp["entity"],
  mine: RecordData,
  base: RecordData | undefined,
  theirs: RecordData | undefined,
): PaidBill {
  const copies = [mine, base, theirs] as unknown[];
  if (entity === "purchases") return payPurchase(...(copies as Parameters<typeof payPurchase>));
  return entity === "expenses" ? payExpense(...(copies as Parameters<typeof payExpense>)) : { lost: [] };
}
