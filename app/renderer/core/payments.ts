import { datePart, nowDateTime } from "./dates";
import { newId } from "./ids";
import { roundMoney, takeInTurn, toNumber } from "./numbers";
import { payStatusOf } from "./orderMath";
import type { Money } from "./records/common";
import type { Order, OrderPayment } from "./records/order";
import type { User } from "./records/user";
import { MONEY_EPSILON } from "./vocabulary";

// Booking a payment on a stored order.

/** What tells a payment from every other. Made once for each, so that a second try after a lost answer is the same one. */
export type PaymentMark = Pick<OrderPayment, "id" | "createdAt">;

export const newPaymentMark = (): PaymentMark => ({ id: newId("pay"), createdAt: nowDateTime() });

/** The payments that still count: an edit that lowered what was received took back the latest. */
export function keptPayments({ payments = [], receivedAmount }: Pick<Order, "payments" | "receivedAmount">) {
  const amounts = takeInTurn(
    receivedAmount,
    payments.map(({ amount }) => amount),
  );
  return payments
    .map((payment, index) => ({ ...payment, amount: toNumber(amounts[index]) }))
    .filter(({ amount }) => amount > MONEY_EPSILON);
}

/**
 * The payments so far. Money of an imported order, or typed in while it was edited, has no entry; it gets one before the
 * order takes over the account of the next payment, or it would seem to have gone there too.
 */
export function paymentsUntilNow(order: Order, nextId: string): OrderPayment[] {
  const payments = keptPayments(order).map((payment) =>
    payment.accountId ? payment : { ...payment, accountId: order.accountId },
  );
  const amount = roundMoney(
    order.receivedAmount - payments.reduce((sum, payment) => sum + toNumber(payment.amount), 0),
  );
  if (amount <= MONEY_EPSILON) return payments;
  const { payMethod, accountId, operatorId, operatorName, createdAt } = order;
  const date = datePart(order.businessDate) || datePart(createdAt);
  const known = payments.reduce((sum, payment) => sum + toNumber(payment.prepaid), 0);
  const prepaid = Math.min(amount, roundMoney(toNumber(order.prepayAmount) - known));
  const entry = {
    ...{ payMethod, accountId, operatorId, operatorName, createdAt, date, amount },
    ...(prepaid > MONEY_EPSILON && { prepaid }),
  };
  return [...payments, { ...entry, id: `${nextId}-earlier`, kind: "", diff: 0, note: "此前已收" }];
}

type NewPayment = Omit<OrderPayment, "operatorId" | "operatorName">;

/** The order with a payment of at most its debt on it; `wiped` is the remainder that is forgiven with it. */
export function bookPayment(
  order: Order,
  payment: NewPayment,
  user: Pick<User, "id" | "name"> | null,
  wiped: Money = 0,
): Order {
  const { payMethod, accountId } = payment;
  const operator = { operatorId: user?.id ?? order.operatorId, operatorName: user?.name ?? order.operatorName };
  const receivedAmount = roundMoney(order.receivedAmount + payment.amount);
  const unpaidAmount = Math.max(0, roundMoney(order.unpaidAmount - payment.amount - wiped));
  return {
    ...order,
    payMethod,
    accountId,
    receivedAmount,
    unpaidAmount,
    status: payStatusOf({ unpaid: unpaidAmount, paid: receivedAmount }),
    payments: [...paymentsUntilNow(order, payment.id), { ...payment, ...operator }],
  };
}
