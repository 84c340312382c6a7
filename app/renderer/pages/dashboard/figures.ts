import { addDays, datePart, monthBefore, monthStart } from "../../core/basics/dates";
import { roundMoney, sumMoney } from "../../core/basics/numbers";
import { rememberLast } from "../../core/basics/rememberLast";
import { trimmed } from "../../core/basics/texts";
import { orderLedgerEntries, partsByDay, prepayLedgerEntries } from "../../core/cashFlow";
import { activeRefunds, isPending, isUnpaid } from "../../core/orderMath";
import { settledPayments } from "../../core/payments";
import type { DateText, DateTimeText, Money } from "../../core/records/common";
import type { Customer, Prepay } from "../../core/records/customer";
import type { Expense } from "../../core/records/money";
import type { Order, Refund } from "../../core/records/order";
import { dailyTrend, type OperatorTotal, summarizeOrders, totalsByOperator } from "../../core/statistics";
import { MONEY_EPSILON, WALK_IN } from "../../core/vocabulary";
import type { TrendPoint } from "../../ui/charts/trend";

// The dashboard's figures. They are worked out from all orders of the shop whenever one of them changes.

export type Period = "week" | "month";

const LATEST_ORDERS = 6;
const LATEST_MOVEMENTS = 4;
const BEST_OPERATORS = 3;

export const customerNameOf = ({ customerName }: Pick<Order, "customerName">) => trimmed(customerName) || WALK_IN;

/** The first day of each period that ends today. */
export const periodStart = (period: Period, today: DateText): DateText =>
  period === "week" ? addDays(today, -6) : monthStart(today);

/** The newest items in order, the first of equals first. One pass, however long the list. */
export function newest<Item>(items: readonly Item[], count: number, timeOf: (item: Item) => string): Item[] {
  const found: { item: Item; time: string }[] = [];
  for (const item of items) {
    const time = timeOf(item);
    const last = found[count - 1];
    if (last && time <= last.time) continue;
    const older = found.findIndex((other) => other.time < time);
    found.splice(older === -1 ? found.length : older, 0, { item, time });
    if (found.length > count) found.pop();
  }
  return found.map(({ item }) => item);
}

/** What customers paid today, for whichever order or in advance, less what went back to them. */
export const cameInToday = rememberLast(
  (orders: readonly Order[], prepays: readonly Prepay[], today: DateText): Money => {
    const isToday = ({ date }: { date: DateText }) => datePart(date) === today;
    const moved = orders.filter(
      ({ businessDate, payments = [], refunds = [] }) =>
        datePart(businessDate) === today || payments.some(isToday) || refunds.some(isToday),
    );
    const entries = [...moved.flatMap(orderLedgerEntries), ...prepays.flatMap(prepayLedgerEntries)];
    const parts = entries.flatMap(partsByDay).filter(isToday);
    return sumMoney(parts, ({ direction, amount }) => (direction === "in" ? amount : -amount));
  },
);

/**
 * What the shop's orders add up to today and this month, and which of them ask for something. The list of orders shows
 * staff no approved ones, so neither do the latest, and only those who see receivables count their debts.
 */
export const summarizeShop = rememberLast(
  (
    orders: readonly Order[],
    customers: readonly Customer[],
    today: DateText,
    seesApproved = true,
    seesDebts = true,
  ) => {
    const pending = orders.filter(isPending);
    const listed = seesApproved ? orders : pending;
    const debts = (seesDebts ? orders : listed).filter(isUnpaid);
    // Older orders keep the name that a customer had then.
    const names = new Map(customers.map(({ id, name }) => [id, trimmed(name)]));
    // Years of orders are looked through once.
    const longAgo = monthBefore(today);
    const recent = orders.filter(({ businessDate }) => businessDate > longAgo);
    const ofToday = summarizeOrders(recent, today, today);
    const isCounted = (order: Order) => seesDebts || seesApproved || isPending(order);
    return {
      /** All that the periods and the trend look at. */
      recent,
      today: ofToday,
      /** How many of today's orders are still to be paid. */
      openToday: ofToday.orders.filter((order) => isUnpaid(order) && isCounted(order)).length,
      week: summarizeOrders(recent, periodStart("week", today), today),
      month: summarizeOrders(recent, periodStart("month", today), today),
      // The shop's list begins with them.
      latest: listed.slice(0, LATEST_ORDERS),
      awaitingApproval: pending.length,
      debtors: new Set(debts.map((order) => names.get(order.customerId) || customerNameOf(order))).size,
      debt: sumMoney(debts, ({ unpaidAmount }) => unpaidAmount),
    };
  },
);

export type ShopSummary = ReturnType<typeof summarizeShop>;

/** A point for each day: the last 7, or the last 30. */
export const trendOf = (orders: readonly Order[], period: Period): TrendPoint[] =>
  dailyTrend(orders, period === "week" ? 7 : 30).map(({ date, amount, received }) => ({
    label: date.slice(5),
    value: amount,
    value2: received,
  }));

/** The operators with the largest turnover; whoever may not compare sees only the own row. */
export function performanceRows(monthOrders: readonly Order[], userId: string, seesAll: boolean): OperatorTotal[] {
  const totals = totalsByOperator(monthOrders);
  return seesAll ? totals.slice(0, BEST_OPERATORS) : totals.filter(({ id }) => id === userId);
}

export interface Movement {
  isIncoming: boolean;
  title: string;
  /** What it was, before its amount. */
  what: string;
  amount: Money;
  time: DateTimeText;
}

const bookedAt = ({ createdAt, date }: Pick<Expense, "createdAt" | "date">): DateTimeText => createdAt || date;

function lastOf(moved: readonly Pick<Refund, "createdAt" | "date">[]): DateTimeText {
  let last = "";
  for (const each of moved) {
    const time = bookedAt(each);
    if (time > last) last = time;
  }
  return last;
}

/** The latest payments, refunds and expenses. Give no orders or no expenses to those who may not see them. */
export const latestMovements = rememberLast((orders: readonly Order[], expenses: readonly Expense[]): Movement[] => {
  // Only what was paid or spent last becomes a movement: a large ledger has tens of thousands.
  const incoming = newest(orders, LATEST_MOVEMENTS, ({ payments = [] }) => lastOf(payments)).flatMap((order) =>
    settledPayments(order, "").map((payment) => ({
      isIncoming: true,
      title: customerNameOf(order),
      what: "收到款项",
      amount: payment.amount,
      time: bookedAt(payment),
    })),
  );
  const paidBack = newest(orders, LATEST_MOVEMENTS, (order) => lastOf(activeRefunds(order))).flatMap((order) =>
    activeRefunds(order).map((refund) => ({
      isIncoming: false,
      title: customerNameOf(order),
      what: "退款",
      amount: refund.amount,
      time: bookedAt(refund),
    })),
  );
  const outgoing = newest(expenses, LATEST_MOVEMENTS, bookedAt).map((expense) => ({
    isIncoming: false,
    title: expense.payee || expense.category,
    what: `${expense.category} 支出`,
    amount: expense.amount,
    time: bookedAt(expense),
  }));
  const moved = [...incoming, ...paidBack, ...outgoing].filter(({ amount }) => amount > MONEY_EPSILON);
  return newest(moved, LATEST_MOVEMENTS, ({ time }) => time);
});

/** The time of day for today, else the day. */
export const shortTime = (time: DateTimeText, today: DateText) =>
  time.startsWith(today) ? time.slice(11, 16) || time.slice(5) : time.slice(5, 10);

/** How much of today's orders is paid, from 0 to 1. */
export function collectionRatio({ received, unpaid }: { received: Money; unpaid: Money }): number {
  const total = roundMoney(received + unpaid);
  return total > MONEY_EPSILON ? received / total : 0;
}

/** The same in whole per cent: all of it only where nothing is open. */
export const collectionPercent = (ratio: number) => (ratio < 1 ? Math.min(99, Math.round(ratio * 100)) : 100);

export function greetingAt(hour: number): string {
  if (hour < 5) return "夜深了";
  if (hour < 12) return "早上好";
  return hour < 18 ? "下午好" : "晚上好";
}

/** At least two digits, so that the numbers stand under one another. */
export const twoDigits = (count: number) => String(count).padStart(2, "0");
