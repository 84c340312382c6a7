import { formatMoney, roundMoney, toNumber } from "../../../core/basics/numbers";
import { moneyUntil, ownAccountOf, settledWithPrepaid } from "../../../core/payments";
import type { Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON } from "../../../core/vocabulary";

// An edit that leaves less money on an order takes it out of the latest payments, unless somebody says which one was wrong.

/** All but a place in the log: the latest payments, as far as it takes. */
export const LATEST = -1;

export interface WrongPayment {
  /** Of the payment among all that came in, or `LATEST`. */
  place: number;
  text: string;
}

/** What may be meant by so much less received, the likeliest first: a payment of just that sum, then the latest. */
export function findWrongPayments(before: Order, receivedAmount: Money): WrongPayment[] {
  const less = roundMoney(toNumber(before.receivedAmount) - receivedAmount);
  if (less <= MONEY_EPSILON) return [];
  const payments = settledWithPrepaid(before)
    .map(({ date, payMethod, amount, deduction }, place) => ({ place, date, payMethod, amount: amount - deduction }))
    .filter(({ amount }) => amount > MONEY_EPSILON)
    .reverse();
  const found = payments
    .filter(({ amount }) => amount > less - MONEY_EPSILON)
    .map(({ place, date, payMethod, amount }) => ({
      place,
      text: `${date} ${payMethod} ${formatMoney(amount)}`,
      isWhole: amount < less + MONEY_EPSILON,
    }));
  const isLatestEnough = found[0]?.place === payments[0]?.place;
  return [
    ...found.filter(({ isWhole }) => isWhole),
    ...(isLatestEnough ? [] : [{ place: LATEST, text: "最后收的几笔" }]),
    ...found.filter(({ isWhole }) => !isWhole),
  ];
}

/** The edited order with the money that it holds less than before taken out of one payment. */
export function takeOutOf(place: number, before: Order, edited: Order, earlierId: string): Order {
  if (place === LATEST) return edited;
  const less = roundMoney(toNumber(before.receivedAmount) - edited.receivedAmount);
  const { refunds, ...held } = moneyUntil(earlierId, { ...edited, receivedAmount: before.receivedAmount });
  const payments = held.payments
    .map((payment, at) => (at === place ? { ...payment, amount: roundMoney(payment.amount - less) } : payment))
    .filter(({ amount }) => amount > MONEY_EPSILON);
  // Money on a single account would be taken for that of the order, which may have been the wrong payment's.
  const isHere = payments.some(({ accountId }) => accountId === ownAccountOf(edited));
  const { accountId, payMethod } = (!isHere && payments.at(-1)) || edited;
  return { ...edited, payments, ...(refunds && { refunds }), accountId, payMethod };
}
