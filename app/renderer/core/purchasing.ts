import { nowDateTime } from "./dates";
import { newId } from "./ids";
import { roundMoney, takeInTurn, toNumber } from "./numbers";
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
 * What was paid from each account, unless all came from the purchase's own. More money than before came from the account
 * that is chosen now; without more money the choice puts right where the latest came from.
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

  // Where less was paid than it seemed, it is the latest money that was not.
  const amounts = takeInTurn(
    purchase.paidAmount,
    payments.map(({ amount }) => amount),
  );
  const sums = new Map<string, PurchasePayment>();
  for (const [index, payment] of payments.entries()) {
    const amount = roundMoney(toNumber(sums.get(payment.accountId)?.amount) + toNumber(amounts[index]));
    if (amount > MONEY_EPSILON) sums.set(payment.accountId, { ...payment, amount });
  }
  const isPlain = [...sums.keys()].every((id) => id === purchase.accountId);
  return isPlain ? undefined : [...sums.values()];
}
