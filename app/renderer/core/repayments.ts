import { nowDateTime } from "./basics/dates";
import { roundMoney, sumMoney } from "./basics/numbers";
import { recomputeOrderPayment } from "./orderMath";
import { bookPayment, prepaidPart, settledPayments } from "./payments";
import type { Order, OrderPayment } from "./records/order";
import { ON_ACCOUNT } from "./vocabulary";

// An import may tell that customers have paid what this ledger says they owe.

export interface Repayment {
  orderId: string;
  payment: OrderPayment;
}

/** Marks a payment as part of its import, by which it is taken back. */
export const repaymentOf = (batchId: string, payment: OrderPayment): OrderPayment => ({
  ...payment,
  id: `${batchId}_${payment.id}`,
});

/** Whether an import has put it on an order that was there before; what that had received without an entry is named after it. */
export const isRepayment = ({ id }: Pick<OrderPayment, "id">) => /_pay_[a-z\d]+$/.test(id);

const isOf = (batchId: string) => (payment: Pick<OrderPayment, "id">) =>
  isRepayment(payment) && payment.id.startsWith(`${batchId}_`);

/** The order with the payment on it. Nothing where it has it already, or is owed less by now. */
export function bookRepayment(order: Order, payment: OrderPayment): Order | undefined {
  const isKnown = order.payments?.some(({ id }) => id === payment.id);
  if (isKnown || order.unpaidAmount < payment.amount) return undefined;
  const { operatorId: id, operatorName: name } = payment;
  const prepayAmount = roundMoney(order.prepayAmount + prepaidPart(payment));
  return { ...bookPayment(order, payment, { id, name }), prepayAmount, updatedAt: nowDateTime() };
}

export const findRepayments = (orders: readonly Order[], batchId: string): Repayment[] =>
  orders
    .filter((order) => order.importBatchId !== batchId)
    .flatMap((order) =>
      (order.payments ?? []).filter(isOf(batchId)).map((payment) => ({ orderId: order.id, payment })),
    );

/** The order without the payments of an import: the customer owes them again. */
export function withoutRepayments(order: Order, batchId: string): Order {
  const payments = (order.payments ?? []).filter((payment) => !isOf(batchId)(payment));
  // An edit may have taken some of it back.
  const gone = settledPayments(order, "").filter(isOf(batchId));
  const { payMethod = ON_ACCOUNT, accountId = "" } = payments.at(-1) ?? {};
  return recomputeOrderPayment(order, {
    ...{ payments, payMethod, accountId },
    receivedAmount: roundMoney(order.receivedAmount - sumMoney(gone, ({ amount }) => amount)),
    prepayAmount: roundMoney(order.prepayAmount - sumMoney(gone, prepaidPart)),
  });
}
