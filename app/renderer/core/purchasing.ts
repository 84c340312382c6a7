import { datePart, nowDateTime } from "./basics/dates";
import { newId } from "./basics/ids";
import { roundMoney, sumMoney, takeInTurn, toNumber } from "./basics/numbers";
import { compareZh } from "./basics/texts";
import { movesNoMoney, ownAccountOf } from "./payments";
import type { DateText, Money } from "./records/common";
import type { Purchase, PurchaseItem, PurchasePayment, Supplier } from "./records/purchasing";
import type { User } from "./records/user";
import { MONEY_EPSILON, PURCHASE_CATEGORIES, UNASSIGNED_ACCOUNT_ID, UNITS } from "./vocabulary";

export function buildSupplier(): Supplier {
  const now = nowDateTime();
  return {
    id: newId("sup"),
    name: "",
    contact: "",
    phone: "",
    address: "",
    category: PURCHASE_CATEGORIES[0],
    remark: "",
    createdAt: now,
    updatedAt: now,
  };
}

/** As every choice of suppliers lists them. */
export const suppliersByName = (suppliers: readonly Supplier[]): Supplier[] =>
  [...suppliers].sort((a, b) => compareZh(a.name, b.name));

/** An empty line of a purchase. */
export const buildPurchaseItem = (): PurchaseItem => ({
  productId: "",
  name: "",
  unit: UNITS[0],
  qty: 1,
  unitCost: 0,
  amount: 0,
  remark: "",
});

/** All that the supplier holds for a purchase. */
export const moneyPaid = ({ paidAmount, overpaidAmount }: Pick<Purchase, "paidAmount" | "overpaidAmount">): Money =>
  roundMoney(toNumber(paidAmount) + toNumber(overpaidAmount));

/** What of the money that went to the supplier is for these goods, and what is to come back. */
export function partPaid(total: Money, entered: unknown): Pick<Purchase, "paidAmount" | "overpaidAmount"> {
  const paid = Math.max(0, roundMoney(entered));
  const overpaidAmount = roundMoney(paid - total);
  return overpaidAmount > MONEY_EPSILON ? { paidAmount: total, overpaidAmount } : { paidAmount: paid };
}

/** What was paid from each account. The purchase itself decides where its payments add up to something else. */
export function purchasePayments(purchase: Purchase): PurchasePayment[] {
  const { payMethod, payments = [] } = purchase;
  const amount = moneyPaid(purchase);
  const isSplit = sumMoney(payments, (payment) => payment.amount) === amount;
  return isSplit ? payments : [{ amount: Math.max(0, amount), payMethod, accountId: ownAccountOf(purchase) }];
}

/** All ways in which a purchase was paid: its own one is that of the latest money, or of what is still to be paid. */
export function purchaseWays(purchase: Purchase): string {
  const ways = purchasePayments(purchase).map(({ payMethod }) => payMethod);
  return [...new Set(ways)].filter(Boolean).join("、") || purchase.payMethod;
}

/** The day on which the latest money went to the supplier: perhaps long after the goods came. */
export const lastPaidOn = (purchase: Purchase): DateText =>
  purchasePayments(purchase)
    .filter(({ amount }) => amount > 0)
    .at(-1)?.date ?? purchase.date;

/** Whether the purchase says which account money goes from, or comes back to. */
const namesAccount = (purchase: Purchase) =>
  ownAccountOf(purchase) !== UNASSIGNED_ACCOUNT_ID && !movesNoMoney(purchase.payMethod);

/** The payments with so much less paid: it is the latest money that was not, of the account that the purchase names. */
function withLess(payments: readonly PurchasePayment[], purchase: Purchase, less: Money): PurchasePayment[] {
  const isTaken = ({ accountId }: PurchasePayment) => !namesAccount(purchase) || accountId === ownAccountOf(purchase);
  const latestFirst = [...payments].reverse();
  const taken = takeInTurn(
    less,
    latestFirst.map((payment) => (isTaken(payment) ? payment.amount : 0)),
  );
  return latestFirst.map((paid, place) => ({ ...paid, amount: paid.amount - toNumber(taken[place]) })).reverse();
}

/**
 * Whether money came back to an account that had not paid it: another one is chosen, or the chosen one paid less. Otherwise
 * the latest payment may as well have been less than it seemed.
 */
export function isPaidBackElsewhere(purchase: Purchase, stored: Purchase): boolean {
  const less = roundMoney(moneyPaid(stored) - moneyPaid(purchase));
  if (less <= MONEY_EPSILON || !namesAccount(purchase)) return false;
  const own = ownAccountOf(purchase);
  const held = purchasePayments(stored).filter(({ accountId }) => accountId === own);
  return own !== ownAccountOf(stored) || less > sumMoney(held, ({ amount }) => amount) + MONEY_EPSILON;
}

/**
 * The payments of a purchase that was edited, unless all came from its own account. More money than before came from the
 * account that is chosen now, and what another one had paid came back to it, as does what the supplier pays back now; without
 * any of that, the choice puts right where the latest came from.
 */
export function splitPayments(
  purchase: Purchase,
  stored: Purchase | null | undefined,
  now = nowDateTime(),
  user: Pick<User, "id" | "name"> | null = null,
  isPaidBackNow = false,
): PurchasePayment[] | undefined {
  if (!stored) return undefined;
  const chosen = { accountId: ownAccountOf(purchase), payMethod: purchase.payMethod };
  const today = datePart(now);
  const before = purchasePayments(stored);
  const more = roundMoney(moneyPaid(purchase) - moneyPaid(stored));
  const payer = user && { operatorId: user.id, operatorName: user.name };
  const date = purchase.date < today && { date: today };
  const isReturn = (payment?: PurchasePayment) => toNumber(payment?.amount) < 0;
  const isLatest = (payment: PurchasePayment) =>
    payment.accountId === ownAccountOf(stored) && isReturn(payment) === isReturn(before.at(-1));
  const payments =
    more > MONEY_EPSILON || isPaidBackNow || isPaidBackElsewhere(purchase, stored)
      ? [...before, { ...chosen, amount: more, ...date, createdAt: now, ...payer }]
      : withLess(
          before.map((payment) => (isLatest(payment) ? { ...payment, ...chosen } : payment)),
          purchase,
          -more,
        );
  const paid = payments
    .map((payment) => ({ ...payment, amount: roundMoney(payment.amount) }))
    .filter(({ amount }) => Math.abs(amount) > MONEY_EPSILON);
  const isPlain = paid.every(
    ({ accountId, payMethod, date, createdAt }) =>
      accountId === chosen.accountId && payMethod === chosen.payMethod && !date && !createdAt,
  );
  return isPlain ? undefined : paid;
}
