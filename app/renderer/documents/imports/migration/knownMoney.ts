import { datePart } from "../../../core/basics/dates";
import { formatFixed, roundMoney, sumMoney } from "../../../core/basics/numbers";
import type { DateText, Money } from "../../../core/records/common";
import type { Order, OrderPayment } from "../../../core/records/order";
import { IMPORT_PAYMENT_NOTE } from "../../../core/vocabulary";
import { keyOf } from "./cells";
import { broughtOrders } from "./correctedOrders";
import { recordKey } from "./orderRecord";
import type { ImportContext, PreviewBuild } from "./preview";
import type { ImportRow } from "./rows";

// What customers have paid by the ledger: an earlier import has booked it, or somebody did by hand.

interface Paid {
  customerName: string;
  date: DateText;
  amount: Money;
}

/** As a row of a book tells it. */
export interface PaidMoney extends Paid {
  /** An "excess" is what was paid beyond an order. */
  kind: "repayment" | "deposit" | "topUp" | "oldDebt" | "excess";
  row: ImportRow;
}

/** What was taken off the order's debt since: what came in with the order stands first. */
export const paidSince = (order: Order) =>
  (order.payments ?? []).filter(
    ({ date, createdAt }, place) => place > 0 || date !== datePart(order.businessDate) || createdAt !== order.createdAt,
  );

/** What an earlier import has taken off it. */
export const paidApart = (order: Order) => paidSince(order).filter(({ note }) => note?.startsWith(IMPORT_PAYMENT_NOTE));

/** 12.20付200 beside an order: what came in on that day is in what the order says that it has received. */
const PAID_BESIDE = /(\d{1,2})[.月/-](\d{1,2})[日号]?\D*[付收还结]\D*(\d+(?:\.\d+)?)/;

/** Tells whether the remark of an order names a payment that has a row of its own as well. Each names one. */
export function createRemarkFinder(orders: readonly Order[]) {
  const told: string[] = [];
  for (const order of orders) {
    const [, month = "", day = "", sum] = PAID_BESIDE.exec(order.remark ?? "") ?? [];
    const received = roundMoney(order.receivedAmount - sumMoney(paidSince(order), ({ amount }) => amount));
    if (!sum || received < Number(sum)) continue;
    told.push(`${keyOf(order.customerName)} ${month.padStart(2, "0")}-${day.padStart(2, "0")} ${Number(sum)}`);
  }
  return ({ customerName, date, amount }: PaidMoney): boolean => {
    const place = told.indexOf(`${keyOf(customerName)} ${date.slice(5)} ${amount}`);
    if (place >= 0) told.splice(place, 1);
    return place >= 0;
  };
}

/** What customers have paid on a day. */
export function sumByDay(paid: readonly Paid[]): Map<string, Money> {
  const sums = new Map<string, Money>();
  for (const { customerName, date, amount } of paid) {
    const key = recordKey(customerName, date, 0);
    sums.set(key, roundMoney((sums.get(key) ?? 0) + amount));
  }
  return sums;
}

export const sumPayments = (orders: readonly Order[], paymentsOf: typeof paidSince) =>
  sumByDay(
    orders.flatMap((order) =>
      paymentsOf(order).map(({ date, amount }) => ({ customerName: order.customerName, date, amount })),
    ),
  );

/** What earlier imports have booked on orders that were deleted since, or given to somebody else. */
export function sumLost(context: ImportContext): Map<string, Money> {
  const gone = new Map<string, string>();
  for (const { brought, order } of broughtOrders(context)) {
    if (keyOf(order?.customerName) !== keyOf(brought.customerName)) gone.set(brought.id, brought.customerName);
  }
  const booked = (context.batches ?? []).filter(({ status }) => status !== "rolledBack");
  return sumByDay(
    booked
      .flatMap(({ repaid = [] }) => repaid)
      .flatMap(({ orderId, ...paid }) => {
        const customerName = gone.get(orderId);
        return customerName === undefined ? [] : { customerName, ...paid };
      }),
  );
}

/**
 * Finds what somebody has entered by hand for a row: one receipt after another that come to its sum, whatever day they bear.
 * `left` is what no other row has claimed of a day.
 */
function createTypedFinder({ orders }: ImportContext, left: ReadonlyMap<string, Money>) {
  const typed = new Map<string, { orderDay: DateText; payment: OrderPayment }[]>();
  for (const order of orders) {
    const imported = paidApart(order);
    const payments = paidSince(order).filter((payment) => !imported.includes(payment));
    if (payments.length === 0) continue;
    const own = typed.get(keyOf(order.customerName)) ?? [];
    typed.set(keyOf(order.customerName), own);
    for (const payment of payments) own.push({ orderDay: datePart(order.businessDate), payment });
  }
  for (const own of typed.values()) own.sort((a, b) => a.payment.createdAt.localeCompare(b.payment.createdAt));
  return ({ kind, customerName, date, amount }: Omit<PaidMoney, "row">): readonly OrderPayment[] => {
    const since = (typed.get(keyOf(customerName)) ?? [])
      .filter(
        ({ orderDay, payment }) => (kind === "deposit" || orderDay <= date) && datePart(payment.createdAt) >= date,
      )
      .map(({ payment }) => payment)
      .filter((payment) => (left.get(recordKey(customerName, payment.date, 0)) ?? 0) >= payment.amount);
    for (let first = 0; first < since.length; first++) {
      for (let [next, sum] = [first, 0]; next < since.length && sum < amount; next++) {
        sum = roundMoney(sum + (since[next]?.amount ?? 0));
        if (sum === amount) return since.slice(first, next + 1);
      }
    }
    return [];
  };
}

/** Finds the prepaid money as which somebody has entered a deposit for work that was still to be done. Each is found once. */
function createPrepaidFinder({ prepays }: ImportContext) {
  const left = prepays.filter(({ kind, opening }) => kind === "recharge" && !opening);
  return ({ customerName, date, amount }: Paid) => {
    const place = left.findIndex(
      (paid) =>
        paid.amount === amount && datePart(paid.createdAt) >= date && keyOf(paid.customerName) === keyOf(customerName),
    );
    return place < 0 ? undefined : left.splice(place, 1)[0];
  };
}

/** Tells what the ledger lacks of a repayment: an earlier import has booked it, or somebody did by hand. */
export function createKnownRepayments({ context, skip, leaveOut, warn }: PreviewBuild) {
  const [left, imported] = [sumPayments(context.orders, paidSince), sumPayments(context.orders, paidApart)];
  const lost = sumLost(context);
  const findTyped = createTypedFinder(context, left);
  const findPrepaid = createPrepaidFinder(context);
  return ({ kind, row, customerName, date, amount }: PaidMoney): Money => {
    const key = recordKey(customerName, date, 0);
    if ((kind !== "repayment" && kind !== "deposit") || amount <= 0) return amount;
    const known = left.get(key) ?? 0;
    const rest = roundMoney(known - amount);
    const what = `「${customerName}」的${kind === "deposit" ? "定金" : "还款"} ${formatFixed(amount)} 元账上已有`;
    if (rest >= 0) {
      left.set(key, rest);
      leaveOut(row, `${what}，已跳过`);
      return 0;
    }
    const typed = findTyped({ kind, customerName, date, amount });
    if (typed.length > 0) {
      for (const payment of typed) {
        const day = recordKey(customerName, payment.date, 0);
        left.set(day, roundMoney((left.get(day) ?? 0) - payment.amount));
      }
      const days = [...new Set(typed.map((payment) => payment.date))].join("、");
      const how = "另外收的，请到「应收账款」点「收款」";
      skip(row, `${what}（${days} 登记的收款），没有再记；${how}`);
      return 0;
    }
    const prepaid = kind === "deposit" && findPrepaid({ customerName, date, amount });
    if (prepaid) {
      skip(row, `${what}（${datePart(prepaid.date)} 记的预存），没有再记；单据上还欠的，请用预存付`);
      return 0;
    }
    // The rest went with the orders of another import that was undone.
    const part = Math.min(known, imported.get(key) ?? 0);
    const missing = roundMoney(amount - part);
    const lostRest = roundMoney((lost.get(key) ?? 0) - missing);
    if (lostRest >= 0) {
      lost.set(key, lostRest);
      left.set(key, roundMoney(known - part));
      skip(row, `「${customerName}」有 ${formatFixed(missing)} 元还的是后来删掉或改给别人的单据，已跳过`);
      return 0;
    }
    if (part <= 0) return amount;
    left.set(key, roundMoney(known - part));
    warn(row, `${what} ${formatFixed(part)} 元，只补其余 ${formatFixed(missing)} 元`);
    return missing;
  };
}
