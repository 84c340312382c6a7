import { canonicalJson } from "../core/basics/canonicalJson";
import { formatMoney, roundMoney, toNumber } from "../core/basics/numbers";
import { orderLedgerEntries } from "../core/cashFlow";
import { netReceived, openAmount, recomputeOrderPayment, withRefund } from "../core/orderMath";
import { bookPayment, prepaidPart } from "../core/payments";
import type { Money } from "../core/records/common";
import type { Order, OrderPayment, Refund } from "../core/records/order";
import { MONEY_EPSILON } from "../core/vocabulary";

// Money that was taken or paid back while the service was out of reach is a fact, whoever has changed the order since.

/** An order as it travels: older ones lack some members. */
type OrderData = Partial<Order> | undefined;

interface Rebooked {
  /** The newer copy with the money on it; nothing when it has none to take. */
  order?: Order;
  /** Money that the newer copy has no room for, in words for the user. */
  lost: string[];
}

const entriesOf = <Entry>(entries: readonly Entry[] | undefined) => (Array.isArray(entries) ? entries : []);

const sumOf = (payments: readonly OrderPayment[]) =>
  payments.reduce((total, { amount }) => total + toNumber(amount), 0);

/** What the order has received without an entry of its own: older forms logged no payment of an edit. */
const unlistedMoney = ({ receivedAmount, payments }: Partial<Order>): Money =>
  Math.max(0, toNumber(receivedAmount) - sumOf(entriesOf(payments)));

const lostText = (kind: "收款" | "退款", amount: unknown, payMethod = "") =>
  [kind, formatMoney(toNumber(amount)), payMethod, "未能同步"].filter(Boolean).join(" ");

/**
 * Books what came in and went out on `mine` since `base` on the newer copy `theirs`, as far as it still fits. Without a
 * newer copy everything is lost.
 */
export function rebookMoney(mine: Partial<Order>, base: OrderData, theirs: Order | undefined): Rebooked {
  const isNew =
    <Entry extends { id: string }>(listOf: (order: Partial<Order>) => readonly Entry[] | undefined) =>
    ({ id }: Entry) =>
      ![base, theirs].some((order) => order && entriesOf(listOf(order)).some((entry) => entry.id === id));
  const payments = entriesOf(mine.payments).filter(isNew<OrderPayment>((order) => order.payments));
  const refunds = entriesOf(mine.refunds).filter(isNew<Refund>((order) => order.refunds));
  const lost: string[] = [];
  let order = theirs;
  // Collecting adds an entry for money that the order had received without one: that is nothing new.
  let known = base ? Math.max(0, roundMoney(unlistedMoney(base) - unlistedMoney(mine))) : 0;

  for (const payment of payments) {
    const noted = Math.min(known, payment.amount);
    const amount = roundMoney(payment.amount - noted);
    known = roundMoney(known - noted);
    if (noted > MONEY_EPSILON && amount <= MONEY_EPSILON) continue;
    const open = order ? openAmount(order) : 0;
    // Nobody can tell whether the customer's prepaid money is still there.
    if (!order || amount > open + MONEY_EPSILON || prepaidPart(payment) > 0) {
      lost.push(lostText("收款", amount, payment.payMethod));
      continue;
    }
    const operator = { id: payment.operatorId, name: payment.operatorName };
    const booked = bookPayment(order, { ...payment, amount, diff: roundMoney(open - amount) }, operator);
    order = recomputeOrderPayment(booked, {});
  }
  for (const refund of entriesOf(mine.refunds)) {
    const stands = ({ id, voidedAt }: Refund) => id === refund.id && !voidedAt;
    if (!refund.voidedAt || !order?.refunds?.some(stands)) continue;
    order = recomputeOrderPayment(order, { refunds: order.refunds.map((one) => (stands(one) ? refund : one)) });
  }
  for (const refund of refunds) {
    if (refund.voidedAt) continue;
    if (!order || refund.amount > netReceived(order) + MONEY_EPSILON) {
      lost.push(lostText("退款", refund.amount, refund.payMethod));
      continue;
    }
    order = withRefund(order, refund);
  }
  return { lost, ...(order && order !== theirs && { order }) };
}

const placesOf = (order: Partial<Order>) => {
  const { receivedAmount, payMethod, accountId } = order;
  const entries = orderLedgerEntries(order as Order).map((entry) => [entry.accountId, entry.amount]);
  return canonicalJson({ receivedAmount, payMethod, accountId, entries });
};

/** Whether the payments and refunds since `base` tell all about the money of `mine`: the order form may have moved some. */
export function isMoneyTold(mine: Partial<Order>, base: Partial<Order>): boolean {
  const { order = base } = rebookMoney(mine, base, base as Order);
  return placesOf(order) === placesOf(mine);
}
