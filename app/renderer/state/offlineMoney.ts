import { formatMoney, roundMoney, toNumber } from "../core/numbers";
import { netReceived, openAmount, recomputeOrderPayment } from "../core/orderMath";
import { paymentsUntilNow } from "../core/payments";
import type { Order, OrderPayment, Refund } from "../core/records/order";
import { MONEY_EPSILON } from "../core/vocabulary";

// Money that was taken or paid back while the service was out of reach is a fact, whoever has changed the order since.

/** An order as it travels: older ones lack some members. */
type OrderData = Partial<Order> | undefined;

/** The order form takes money without an entry of its own: nobody can tell whether another copy has it. */
const unlistedMoney = ({ receivedAmount, payments }: Partial<Order>) =>
  Math.max(
    0,
    entriesOf(payments).reduce((rest, { amount }) => rest - toNumber(amount), toNumber(receivedAmount)),
  );

interface Rebooked {
  /** The newer copy with the money on it; nothing when it has none to take. */
  order?: Order;
  /** Money that the newer copy has no room for, in words for the user. */
  lost: string[];
}

const entriesOf = <Entry>(entries: readonly Entry[] | undefined) => (Array.isArray(entries) ? entries : []);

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
    const { payMethod, accountId } = payment;
    if (!order || amount > openAmount(order) + MONEY_EPSILON) {
      lost.push(lostText("收款", amount, payMethod));
      continue;
    }
    const receivedAmount = roundMoney(toNumber(order.receivedAmount) + amount);
    const diff = openAmount({ ...order, receivedAmount });
    const before = paymentsUntilNow(
      { ...order, receivedAmount: toNumber(order.receivedAmount), payments: [...entriesOf(order.payments)] },
      payment.id,
    );
    const booked = [...before, { ...payment, amount, diff }];
    order = recomputeOrderPayment(order, { receivedAmount, payMethod, accountId, payments: booked });
  }
  for (const refund of refunds) {
    if (refund.voidedAt) continue;
    if (!order || refund.amount > netReceived(order) + MONEY_EPSILON) {
      lost.push(lostText("退款", refund.amount, refund.payMethod));
      continue;
    }
    order = recomputeOrderPayment(order, { refunds: [...entriesOf(order.refunds), refund] });
  }

  const entered = base ? roundMoney(unlistedMoney(mine) - unlistedMoney(base)) : 0;
  if (entered > MONEY_EPSILON) lost.push(lostText("收款", entered, mine.payMethod));
  return { lost, ...(order && order !== theirs && { order }) };
}
