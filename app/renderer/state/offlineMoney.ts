import { canonicalJson } from "../core/basics/canonicalJson";
import { formatMoney, roundMoney, toNumber } from "../core/basics/numbers";
import { compareTexts } from "../core/basics/texts";
import { orderLedgerEntries } from "../core/cashFlow";
import { netReceived, openAmount, recomputeOrderPayment, withRefund } from "../core/orderMath";
import { bookPayment, prepaidPart } from "../core/payments";
import type { Money } from "../core/records/common";
import type { Order, OrderPayment, Refund } from "../core/records/order";
import type { SyncIssue } from "../core/records/sync";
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

const NOT_BOOKED = "未能同步";

export const lostText = (kind: "收款" | "退款" | "付款", amount: unknown, payMethod = "") =>
  [kind, formatMoney(toNumber(amount)), payMethod, NOT_BOOKED].filter(Boolean).join(" ");

const isLostText = (text: string) => text.endsWith(NOT_BOOKED);

/** Leaves out of a notice which lost money was booked on its order since; nothing when it says nothing else. */
export function withoutBooked(issue: SyncIssue, order: Order | undefined): SyncIssue | undefined {
  const since = ({ createdAt }: { createdAt: string }) => createdAt >= issue.at;
  const booked = [
    ...entriesOf(order?.payments)
      .filter(since)
      .map(({ amount, payMethod }) => lostText("收款", amount, payMethod)),
    ...entriesOf(order?.refunds)
      .filter((refund) => since(refund) && !refund.voidedAt)
      .map(({ amount, payMethod }) => lostText("退款", amount, payMethod)),
  ];
  // Each entry makes up for one of the same words.
  const isMissing = (part: string) => {
    const index = booked.indexOf(part);
    if (index >= 0) booked.splice(index, 1);
    return index < 0;
  };
  const { reason, typed, isDeletion } = issue;
  // The owner has it from the log, in one text.
  const told = reason === "staff" ? (issue.message ?? "").split("；") : (issue.lostMoney ?? []);
  const missing = told.filter(isMissing);
  if (missing.length === told.length) return issue;
  if (reason === "staff") return missing.some(isLostText) ? { ...issue, message: missing.join("；") } : undefined;
  const lostMoney = missing.length > 0 ? missing : undefined;
  return lostMoney || typed || isDeletion ? { ...issue, lostMoney } : undefined;
}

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
  const lost: string[] = [];
  let order = theirs;
  // Collecting adds an entry for money that the order had received without one: that is nothing new.
  let known = base ? Math.max(0, roundMoney(unlistedMoney(base) - unlistedMoney(mine))) : 0;

  const takeIn = (payment: OrderPayment) => {
    const noted = Math.min(known, payment.amount);
    const amount = roundMoney(payment.amount - noted);
    known = roundMoney(known - noted);
    if (noted > MONEY_EPSILON && amount <= MONEY_EPSILON) return;
    const open = order ? openAmount(order) : 0;
    // Nobody can tell whether the customer's prepaid money is still there.
    if (!order || amount > open + MONEY_EPSILON || prepaidPart(payment) > 0) {
      lost.push(lostText("收款", amount, payment.payMethod));
      return;
    }
    const operator = { id: payment.operatorId, name: payment.operatorName };
    const booked = bookPayment(order, { ...payment, amount, diff: roundMoney(open - amount) }, operator);
    order = recomputeOrderPayment(booked, {});
  };
  const voidRefund = (refund: Refund) => {
    const stands = ({ id, voidedAt }: Refund) => id === refund.id && !voidedAt;
    if (!order?.refunds?.some(stands)) return;
    order = recomputeOrderPayment(order, { refunds: order.refunds.map((one) => (stands(one) ? refund : one)) });
  };
  const payBack = (refund: Refund) => {
    if (!order || refund.amount > netReceived(order) + MONEY_EPSILON) {
      lost.push(lostText("退款", refund.amount, refund.payMethod));
      return;
    }
    order = withRefund(order, refund);
  };
  // In turn: what was paid back may be owed again, and have been paid since.
  const moves = [
    ...payments.map((payment) => ({ at: payment.createdAt, book: () => takeIn(payment) })),
    ...entriesOf(mine.refunds).flatMap((refund) => {
      if (refund.voidedAt) return { at: refund.voidedAt, book: () => voidRefund(refund) };
      return isNew<Refund>(({ refunds }) => refunds)(refund)
        ? { at: refund.createdAt, book: () => payBack(refund) }
        : [];
    }),
  ];
  for (const { book } of moves.sort((a, b) => compareTexts(a.at ?? "", b.at ?? ""))) book();
  return { lost, ...(order && order !== theirs && { order }) };
}

/** Who has taken the rest of the order since `base`; empty while it is owed, or when nobody has. */
export function tellSettled(theirs: Partial<Order>, base: OrderData): string {
  const known = new Set(entriesOf(base?.payments).map(({ id }) => id));
  if (openAmount(theirs as Order) > MONEY_EPSILON) return "";
  return entriesOf(theirs.payments)
    .filter(({ id }) => !known.has(id))
    .map(({ operatorName, amount, payMethod }) => `${operatorName || "别人"}已收 ${formatMoney(amount)} ${payMethod}`)
    .join("、");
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
