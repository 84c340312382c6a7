import { nowDateTime } from "./dates";
import { newId } from "./ids";
import { roundMoney, toNumber } from "./numbers";
import type { Purchase, PurchaseItem, PurchasePayment, Supplier } from "./records/purchasing";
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

/**
 * What was paid from each account, unless all came from the purchase's own. More money than before came from the account that is
 * chosen now; without more money the choice puts right where the latest came from.
 */
export function splitPayments(purchase: Purchase, stored: Purchase | null | undefined): PurchasePayment[] | undefined {
  if (!stored) return undefined;
  const chosen = { accountId: purchase.accountId, payMethod: purchase.payMethod };
  const { accountId = "", payMethod, paidAmount } = stored;
  const before = stored.payments ?? [
    { ...(accountId ? { accountId, payMethod } : chosen), amount: toNumber(paidAmount) },
  ];
  const more = roundMoney(purchase.paidAmount - toNumber(paidAmount));
  const payments =
    more > MONEY_EPSILON
      ? [...before, { ...chosen, amount: more }]
      : before.map((payment) => (payment.accountId === accountId ? { ...payment, ...chosen } : payment));

  const sums = new Map<string, PurchasePayment>();
  // Where less was paid than it seemed, it is the latest money that was not.
  let left = purchase.paidAmount;
  for (const payment of payments) {
    const amount = Math.min(left, payment.amount);
    left = roundMoney(left - amount);
    if (amount <= MONEY_EPSILON) continue;
    const earlier = sums.get(payment.accountId)?.amount ?? 0;
    sums.set(payment.accountId, { ...payment, amount: roundMoney(earlier + amount) });
  }
  const isPlain = [...sums.keys()].every((id) => id === purchase.accountId);
  return isPlain ? undefined : [...sums.values()];
}
