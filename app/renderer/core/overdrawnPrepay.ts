import { datePart } from "./basics/dates";
import { prepayBalances } from "./cashFlow";
import { activeRefunds } from "./orderMath";
import { prepaidTotal } from "./payments";
import type { DateText, Money } from "./records/common";
import type { Prepay } from "./records/customer";
import type { Order } from "./records/order";
import { MONEY_EPSILON } from "./vocabulary";

/** Prepaid money that two computers took in the same moment: each still saw it there. */
export interface OverdrawnPrepay {
  /** The latest order that took some. Every computer names the same, so that only one can put it right. */
  order: Order;
  /** How much of what it took was not there. */
  amount: Money;
  /** What is missing in all: orders before it may have taken some of that, made on a computer without a line. */
  missing: Money;
  /** What was paid out of the balance after that order. Nobody knows yet whether the customer has it. */
  payout?: Prepay;
}

const isLater = (record: Order | Prepay, than: Order | Prepay | undefined) =>
  !than || `${record.createdAt} ${record.id}` > `${than.createdAt} ${than.id}`;

/** The customers whose balance is below zero and who have spent some of it since `from`. */
export function findOverdrawn(prepays: readonly Prepay[], orders: readonly Order[], from: DateText): OverdrawnPrepay[] {
  // Most shops take no money in advance.
  if (prepays.length === 0) return [];
  const balances = prepayBalances(prepays, orders);
  const latest = new Map<string, Order>();
  for (const order of orders) {
    const { customerId, businessDate } = order;
    if (!((balances.get(customerId) ?? 0) < -MONEY_EPSILON) || datePart(businessDate) < from) continue;
    // What was paid back in cash cannot be owed as well.
    if (prepaidTotal(order) <= MONEY_EPSILON || activeRefunds(order).length > 0) continue;
    if (isLater(order, latest.get(customerId))) latest.set(customerId, order);
  }
  return [...latest.values()].map((order) => {
    const missing = -(balances.get(order.customerId) ?? 0);
    const amount = Math.min(prepaidTotal(order), missing);
    let payout: Prepay | undefined;
    for (const one of prepays) {
      // A correction pays nothing out.
      const isPayout = one.kind === "refund" && !one.reverses && !one.opening && one.customerId === order.customerId;
      if (isPayout && isLater(one, payout ?? order)) payout = one;
    }
    return { order, amount, missing, ...(payout && { payout }) };
  });
}
