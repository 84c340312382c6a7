import { datePart, daysUntil, isSoundDay } from "../../core/basics/dates";
import { roundMoney, sumMoney, toNumber } from "../../core/basics/numbers";
import { customerNameNow, matchedCustomer } from "../../core/customers";
import { isOpeningDebt } from "../../core/openingDebt";
import {
  forgivenAmount,
  isUnpaid,
  netReceived,
  overpaidTotal,
  refundOfPrice,
  wasNeverMade,
} from "../../core/orderMath";
import { boundsOf, type DayBounds, isWithin, type PeriodChoice, type PeriodKey } from "../../core/periods";
import type { DateText, Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { Expense } from "../../core/records/money";
import type { Order } from "../../core/records/order";
import { netProfit, summarizeExpenses, summarizeOrders } from "../../core/statistics";

export const REPORT_PERIODS = ["today", "week", "month", "quarter", "all", "custom"] as const satisfies PeriodKey[];

/** The days that are counted. An emptied last day counts nothing: the figures would not be those of any period. */
export const reportBounds = (choice: PeriodChoice, today: DateText): DayBounds =>
  choice.period === "custom" ? { from: choice.from, to: choice.to } : boundsOf(choice, today);

/** From the first day to the last that anything is on record for, today among them: a printed report names its days. */
export function recordedDays(today: DateText, ...times: readonly (readonly string[])[]): DayBounds {
  const days = [today, ...times.flat().map(datePart).filter(isSoundDay)].sort();
  return { from: days[0] ?? today, to: days.at(-1) ?? today };
}

const LONGEST_TREND = 60;

export interface TrendSpan {
  days: number;
  last: DateText;
}

/** The days that the trend shows, the latest of the period up to today; nothing while a custom day is missing. */
export function trendSpan(choice: PeriodChoice, today: DateText): TrendSpan | undefined {
  const { from, to } = reportBounds(choice, today);
  const last = to < today ? to : today;
  const days = daysUntil(from, last);
  return days === undefined ? undefined : { days: Math.min(LONGEST_TREND, Math.max(1, days + 1)), last };
}

const percentOf = (part: Money, whole: Money) => (whole === 0 ? 0 : (part / whole) * 100);

/** What an order's lines without a cost bring: all of it counts as profit. */
function costlessRevenue({ items, grossAmount, totalAmount, costKnown }: Order): Money {
  if (costKnown === false || !(grossAmount > 0)) return 0;
  const costless = sumMoney(items ?? [], ({ cost, amount }) => (toNumber(cost) > 0 ? 0 : amount));
  return (costless / grossAmount) * totalAmount;
}

/**
 * What a period came to. Turnover counts every order in full; cost and profit leave out the orders whose cost was never
 * recorded, and net profit takes off every expense of the period, paid or owed.
 */
export function periodFigures(orders: readonly Order[], expenses: readonly Expense[], { from, to }: DayBounds) {
  const sales = summarizeOrders(orders, from, to);
  const openings = orders.filter((order) => isOpeningDebt(order) && isWithin({ from, to }, order.businessDate));
  const costs = summarizeExpenses(expenses, from, to);
  const costedRevenue = roundMoney(sales.profit + sales.cost);
  const net = netProfit(sales.profit, costs.total);
  return {
    sales,
    costs,
    /** Of the money received. */
    overpaid: overpaidTotal(sales.orders),
    /** Paid back of what the turnover counts. */
    refunded: sumMoney(sales.orders, refundOfPrice),
    /** Forgiven when the period's orders were paid. */
    wiped: sumMoney(sales.orders, forgivenAmount),
    /** Given up of the period's orders. */
    writtenOff: sumMoney(sales.orders, ({ writeOffAmount }) => writeOffAmount),
    /** Owed before this ledger began, under a day of the period: no part of any other figure. */
    openings,
    openingDebts: sumMoney(openings, ({ totalAmount }) => totalAmount),
    uncostedRevenue: roundMoney(sales.revenue - costedRevenue),
    costlessRevenue: sumMoney(sales.orders, costlessRevenue),
    grossMargin: percentOf(sales.profit, costedRevenue),
    net,
    netMargin: percentOf(net, costedRevenue),
    averageOrder: sales.count > 0 ? roundMoney(sales.revenue / sales.count) : 0,
  };
}

export type PeriodFigures = ReturnType<typeof periodFigures>;

export interface ProductTotal {
  id: string;
  unit: string;
  amount: Money;
  qty: number;
}

/** What was sold under each name, the largest sum first. */
export function totalsByProduct(orders: readonly Order[]): ProductTotal[] {
  const totals = new Map<string, ProductTotal>();
  for (const { items } of orders.filter((order) => !wasNeverMade(order))) {
    for (const { name, unit, amount, qty } of items ?? []) {
      const id = name ?? "";
      const total = totals.get(id) ?? { id, unit, amount: 0, qty: 0 };
      totals.set(id, total);
      total.amount = roundMoney(total.amount + toNumber(amount));
      total.qty = roundMoney(total.qty + toNumber(qty));
    }
  }
  return [...totals.values()].sort((a, b) => b.amount - a.amount);
}

export interface CustomerTotal {
  /** Of the customer's record; for others the name on their orders. */
  id: string;
  name: string;
  /** Tells apart those who have one name. */
  contact: string;
  orders: number;
  amount: Money;
  received: Money;
  unpaid: Money;
}

export type CustomerOrder = "amount" | "unpaid" | "orders";

/** What each customer bought and owes. Opening debts are owed, and nothing that was bought. */
export function totalsByCustomer(
  orders: readonly Order[],
  customers: readonly Customer[],
  openings: readonly Order[] = [],
): CustomerTotal[] {
  const totals = new Map<string, CustomerTotal>();
  const totalOf = (order: Order): CustomerTotal => {
    const customer = matchedCustomer(customers, order);
    const name = customerNameNow(customers, order) || "未填客户";
    const id = customer?.id ?? name;
    const contact = customer?.contact || customer?.phone || "";
    const total = totals.get(id) ?? { id, name, contact, orders: 0, amount: 0, received: 0, unpaid: 0 };
    totals.set(id, total);
    return total;
  };
  for (const order of orders) {
    const total = totalOf(order);
    total.orders++;
    total.amount = roundMoney(total.amount + toNumber(order.totalAmount));
    total.received = roundMoney(total.received + netReceived(order));
    total.unpaid = roundMoney(total.unpaid + toNumber(order.unpaidAmount));
  }
  for (const opening of openings.filter(isUnpaid)) {
    const total = totalOf(opening);
    total.unpaid = roundMoney(total.unpaid + opening.unpaidAmount);
  }
  return [...totals.values()];
}

/** Customers as a list names them: those of one name with the contact that tells them apart. */
export function withFullNames<Total extends Pick<CustomerTotal, "name" | "contact">>(
  totals: readonly Total[],
): Total[] {
  const isAlone = (name: string) => totals.filter((total) => total.name === name).length === 1;
  return totals.map((total) =>
    total.contact === "" || isAlone(total.name) ? total : { ...total, name: `${total.name}（${total.contact}）` },
  );
}

/** A record of a ranking with its place. */
export type Ranked<Item> = Item & { rank: number };

const LONGEST_RANKING = 10;

/** The first ten, the largest first; equal ones stay as they were. */
export const topOf = <Item>(items: readonly Item[], value: (item: Item) => number): Ranked<Item>[] =>
  [...items]
    .sort((a, b) => value(b) - value(a))
    .slice(0, LONGEST_RANKING)
    .map((item, index) => ({ ...item, rank: index + 1 }));
