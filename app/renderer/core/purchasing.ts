import { datePart, nowDateTime } from "./basics/dates";
import { newId } from "./basics/ids";
import { roundMoney, sumMoney, takeInTurn, toNumber } from "./basics/numbers";
import { compareZh } from "./basics/texts";
import { ownAccountOf } from "./payments";
import type { Money } from "./records/common";
import type { Purchase, PurchaseItem, PurchasePayment, Supplier } from "./records/purchasing";
import type { User } from "./records/user";
import { MONEY_EPSILON, PURCHASE_CATEGORIES, UNITS } from "./vocabulary";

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

/** What was paid from each account. The purchase itself decides where its payments add up to something else. */
export function purchasePayments(purchase: Purchase): PurchasePayment[] {
  const { payMethod, payments = [] } = purchase;
  const amount = moneyPaid(purchase);
  const isSplit = sumMoney(payments, (payment) => payment.amount) === amount;
  return isSplit ? payments : [{ amount, payMethod, accountId: ownAccountOf(purchase) }];
}

/**
 * The payments of a purchase that was edited, unless all came from its own account. More money than before came from the
 * account that is chosen now; without more money the choice puts right where the latest came from.
 */
export function splitPayments(
  purchase: Purchase,
  stored: Purchase | null | undefined,
  now = nowDateTime(),
  user: Pick<User, "id" | "name"> | null = null,
): PurchasePayment[] | undefined {
  if (!stored) return undefined;
  const chosen = { accountId: ownAccountOf(purchase), payMethod: purchase.payMethod };
  const today = datePart(now);
  const before = purchasePayments(stored);
  const more = roundMoney(moneyPaid(purchase) - moneyPaid(stored));
  const payer = user && { operatorId: user.id, operatorName: user.name };
  const date = purchase.date < today && { date: today };
  const payments =
    more > MONEY_EPSILON
      ? [...before, { ...chosen, amount: more, ...date, createdAt: now, ...payer }]
      : before.map((payment) => (payment.accountId === ownAccountOf(stored) ? { ...payment, ...chosen } : payment));

  // Where less was paid than it seemed, it is the latest money that was not.
  const amounts = takeInTurn(
    moneyPaid(purchase),
    payments.map(({ amount }) => amount),
  );
  const paid = payments
    .map((payment, place) => ({ ...payment, amount: toNumber(amounts[place]) }))
    .filter(({ amount }) => amount > MONEY_EPSILON);
  const isPlain = paid.every(
    ({ accountId, payMethod, date, createdAt }) =>
      accountId === chosen.accountId && payMethod === chosen.payMethod && !date && !createdAt,
  );
  return isPlain ? undefined : paid;
}
