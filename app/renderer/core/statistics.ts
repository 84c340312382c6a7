import { addDays, datePart, daysUntil, todayDate } from "./basics/dates";
import { formatMoney, roundMoney, sumMoney, toNumber } from "./basics/numbers";
import { allAtOnce, eachInPieces, type Pieces } from "./basics/pieces";
import { compareTexts } from "./basics/texts";
import { isOpeningDebt } from "./openingDebt";
import { forgivenAmount, netReceived, refundedTotal, refundOfPrice } from "./orderMath";
import { isWithin } from "./periods";
import type { DateText, Money } from "./records/common";
import type { Customer } from "./records/customer";
import type { Expense } from "./records/money";
import type { Order } from "./records/order";
import type { Quote } from "./records/quote";
import { type CustomerLevel, FORMER_OPERATOR, MONEY_EPSILON } from "./vocabulary";

/** How long money has been owed, in days since the order's business date. */
export const AGING_BUCKETS = [
  { key: "d0_30", label: "0–30 天", upTo: 30 },
  { key: "d31_60", label: "31–60 天", upTo: 60 },
  { key: "d61_90", label: "61–90 天", upTo: 90 },
  { key: "d90p", label: "90 天以上", upTo: Number.POSITIVE_INFINITY },
] as const;
export type AgingBucketKey = (typeof AGING_BUCKETS)[number]["key"];

/** Of a customer whose record says nothing about it. */
export const DEFAULT_CREDIT_DAYS = 30;
const FOLLOW_UP_SOON_DAYS = 3;

/** Calendar days from the first date to the second, never below 0. */
export const daysBetween = (from: string, to: string) => Math.max(0, daysUntil(from, to) ?? 0);

export const agingBucketKey = (days: number): AgingBucketKey =>
  AGING_BUCKETS.find((bucket) => days <= bucket.upTo)?.key ?? "d0_30";

/** What one customer name owes, by age. */
export interface ReceivableRow {
  /** Empty when the first order of the name belongs to no archived customer. */
  customerId: string;
  name: string;
  level: CustomerLevel;
  creditLimit: Money;
  creditDays: number;
  total: Money;
  overdue: Money;
  maxDays: number;
  oldestDate: string;
  buckets: { key: AgingBucketKey; label: string; amount: Money; count: number }[];
  /** Oldest first. */
  orders: Order[];
  overLimit: boolean;
}

const newReceivableRow = (name: string, customer: Customer | undefined): ReceivableRow => ({
  customerId: customer?.id ?? "",
  name,
  level: customer?.level ?? "normal",
  creditLimit: customer?.creditLimit ?? 0,
  creditDays: customer?.creditDays ?? DEFAULT_CREDIT_DAYS,
  total: 0,
  overdue: 0,
  maxDays: 0,
  oldestDate: "",
  buckets: AGING_BUCKETS.map(({ key, label }) => ({ key, label, amount: 0, count: 0 })),
  orders: [],
  overLimit: false,
});

/**
 * One row for each customer name that owes money, the largest debt first. Orders meet by name, so an order
 * typed with a name alone joins the archived customer of that name.
 */
export const agingByCustomer = (
  orders: readonly Order[],
  customers: readonly Customer[],
  asOf: DateText = todayDate(),
): ReceivableRow[] => allAtOnce(ageDebts(orders, customers, asOf));

/** `agingByCustomer` in pieces. */
export function* ageDebts(
  orders: readonly Order[],
  customers: readonly Customer[],
  asOf: DateText,
): Pieces<ReceivableRow[]> {
  const customerById = new Map(customers.map((customer) => [customer.id, customer]));
  const rows = new Map<string, ReceivableRow>();
  // Thousands of orders lie on a few hundred days.
  const ages = new Map<DateText, number>();
  const ageOf = (day: DateText) => {
    const age = ages.get(day) ?? daysBetween(day, asOf);
    ages.set(day, age);
    return age;
  };
  yield* eachInPieces(orders, (order) => {
    const open = toNumber(order.unpaidAmount);
    if (open <= MONEY_EPSILON) return;
    const customer = customerById.get(order.customerId);
    const name = (customer?.name || order.customerName || "").trim() || "未填客户";
    let row = rows.get(name);
    if (!row) {
      row = newReceivableRow(name, customer);
      rows.set(name, row);
    }
    const age = ageOf(datePart(order.businessDate));
    row.total = roundMoney(row.total + open);
    if (age > row.creditDays) row.overdue = roundMoney(row.overdue + open);
    row.maxDays = Math.max(row.maxDays, age);
    if (!row.oldestDate || order.businessDate < row.oldestDate) row.oldestDate = order.businessDate;
    const bucket = row.buckets.find(({ key }) => key === agingBucketKey(age));
    if (bucket) {
      bucket.amount = roundMoney(bucket.amount + open);
      bucket.count++;
    }
    row.orders.push(order);
  });
  for (const row of rows.values()) {
    row.orders.sort(
      (a, b) => compareTexts(a.businessDate, b.businessDate) || compareTexts(a.createdAt ?? "", b.createdAt ?? ""),
    );
    row.overLimit = row.creditLimit > 0 && row.total > row.creditLimit + MONEY_EPSILON;
  }
  return [...rows.values()].sort((a, b) => b.total - a.total);
}

export type FollowUpState = "none" | "done" | "overdue" | "today" | "soon";

type FollowUp = Pick<Quote, "nextFollowUpAt" | "lastFollowUpAt">;

/** Whether a quote's planned follow-up is due. */
export function followUpState(quote: FollowUp, today: DateText): FollowUpState {
  const next = datePart(quote.nextFollowUpAt);
  if (!next) return "none";
  const last = datePart(quote.lastFollowUpAt);
  if (last && last >= next) return "done";
  if (next < today) return "overdue";
  if (next === today) return "today";
  return next <= addDays(today, FOLLOW_UP_SOON_DAYS) ? "soon" : "none";
}

/** The quotes to follow up now or soon, the earliest first. */
export function dueFollowUps<Item extends FollowUp>(quotes: readonly Item[], today: DateText = todayDate()): Item[] {
  const due: readonly FollowUpState[] = ["overdue", "today", "soon"];
  return quotes
    .filter((quote) => due.includes(followUpState(quote, today)))
    .sort((a, b) => compareTexts(a.nextFollowUpAt, b.nextFollowUpAt));
}

export interface OrderSummary {
  count: number;
  revenue: Money;
  /** Net of refunds. */
  received: Money;
  refunded: Money;
  unpaid: Money;
  /** Cost and profit leave out the orders whose cost was never recorded. */
  cost: Money;
  perf: Money;
  /** What of `perf` was earned with prices that were paid back. */
  perfBack: Money;
  profit: Money;
  orders: Order[];
}

/**
 * The sums of the orders whose business day lies in the period, both ends included. Without a first day none is too old.
 * What was owed before this ledger began is no business of its days.
 */
export function summarizeOrders(orders: readonly Order[], from: DateText, to: DateText): OrderSummary {
  const bounds = { from, to };
  const inPeriod = orders.filter((order) => isWithin(bounds, order.businessDate) && !isOpeningDebt(order));
  let [revenue, received, refunded, unpaid, perf, cost, knownRevenue] = [0, 0, 0, 0, 0, 0, 0];
  for (const order of inPeriod) {
    const total = toNumber(order.totalAmount);
    revenue += total;
    received += netReceived(order);
    refunded += refundedTotal(order);
    unpaid += toNumber(order.unpaidAmount);
    perf += toNumber(order.perfAmount);
    if (!hasProfit(order)) continue;
    cost += toNumber(order.costAmount);
    knownRevenue += total;
  }
  return {
    count: inPeriod.length,
    revenue: roundMoney(revenue),
    received: roundMoney(received),
    refunded: roundMoney(refunded),
    unpaid: roundMoney(unpaid),
    cost: roundMoney(cost),
    perf: roundMoney(perf),
    perfBack: sumMoney(inPeriod, perfPaidBack),
    profit: roundMoney(knownRevenue - cost),
    orders: inPeriod,
  };
}

export interface ExpenseSummary {
  count: number;
  total: Money;
  paid: Money;
  unpaid: Money;
  /** The largest first. */
  byCategory: { name: string; amount: Money }[];
}

export function summarizeExpenses(expenses: readonly Expense[], from: DateText, to: DateText): ExpenseSummary {
  const inPeriod = expenses.filter(({ date }) => isWithin({ from, to }, date));
  const byCategory = new Map<string, Money>();
  let [total, unpaid] = [0, 0];
  for (const expense of inPeriod) {
    const amount = toNumber(expense.amount);
    total += amount;
    if (!expense.settled) unpaid += amount;
    byCategory.set(expense.category, roundMoney((byCategory.get(expense.category) ?? 0) + amount));
  }
  return {
    count: inPeriod.length,
    total: roundMoney(total),
    paid: roundMoney(total - unpaid),
    unpaid: roundMoney(unpaid),
    byCategory: [...byCategory].map(([name, amount]) => ({ name, amount })).sort((a, b) => b.amount - a.amount),
  };
}

export interface DayTotals {
  date: DateText;
  amount: Money;
  received: Money;
  profit: Money;
}

/** One point for each of some days up to the last one, which is today unless told. */
export function dailyTrend(orders: readonly Order[], days: number, last: DateText = todayDate()): DayTotals[] {
  const points = Array.from({ length: days }, (_, index): DayTotals => {
    return { date: addDays(last, index + 1 - days), amount: 0, received: 0, profit: 0 };
  });
  const pointOf = new Map(points.map((point) => [point.date, point]));
  for (const order of orders) {
    const point = pointOf.get(datePart(order.businessDate));
    if (!point || isOpeningDebt(order)) continue;
    point.amount += toNumber(order.totalAmount);
    point.received += netReceived(order);
    if (order.costKnown !== false) point.profit += toNumber(order.totalAmount) - toNumber(order.costAmount);
  }
  return points.map(({ date, amount, received, profit }) => ({
    date,
    amount: roundMoney(amount),
    received: roundMoney(received),
    profit: roundMoney(profit),
  }));
}

export interface OperatorTotal {
  id: string;
  name: string;
  amount: Money;
  orders: number;
  perf: Money;
  /** What of it was earned with prices that were paid back. */
  perfBack: Money;
}

const isFormerOperator = (id: string) => id?.startsWith(FORMER_OPERATOR);

/** The accounts of operators by name. Two of one name are told apart by their accounts only. */
function accountsByName(orders: readonly Order[]): Map<string, string> {
  const accounts = new Map<string, string>();
  for (const { operatorId, operatorName } of orders) {
    if (isFormerOperator(operatorId)) continue;
    const known = accounts.get(operatorName);
    accounts.set(operatorName, known === undefined || known === operatorId ? operatorId : "");
  }
  return accounts;
}

/** Whose an order is. Old ones may have come in before their operator had an account: they count with the newer ones. */
export function operatorsOf(orders: readonly Order[]) {
  const accounts = orders.some(({ operatorId }) => isFormerOperator(operatorId)) ? accountsByName(orders) : undefined;
  return ({ operatorId, operatorName }: Pick<Order, "operatorId" | "operatorName">): string =>
    (isFormerOperator(operatorId) && accounts?.get(operatorName)) || operatorId;
}

/** What each operator turned over, the largest first. */
export function totalsByOperator(orders: readonly Order[]): OperatorTotal[] {
  const totals = new Map<string, OperatorTotal>();
  const operatorOf = operatorsOf(orders);
  for (const order of orders) {
    const { operatorName: name, totalAmount, perfAmount } = order;
    const id = operatorOf(order);
    const total = totals.get(id) ?? { id, name, amount: 0, orders: 0, perf: 0, perfBack: 0 };
    total.amount = roundMoney(total.amount + toNumber(totalAmount));
    total.perf = roundMoney(total.perf + toNumber(perfAmount));
    total.perfBack = roundMoney(total.perfBack + perfPaidBack(order));
    total.orders++;
    totals.set(id, total);
  }
  return [...totals.values()].sort((a, b) => b.amount - a.amount);
}

export interface CategoryTotal {
  name: string;
  amount: Money;
  qty: number;
}

/** What each product category sold, the largest first. */
export function totalsByCategory(orders: readonly Pick<Order, "items">[]): CategoryTotal[] {
  const totals = new Map<string, CategoryTotal>();
  for (const item of orders.flatMap((order) => order.items ?? [])) {
    const name = item.category || "其他服务";
    const total = totals.get(name) ?? { name, amount: 0, qty: 0 };
    total.amount = roundMoney(total.amount + toNumber(item.amount));
    total.qty = roundMoney(total.qty + toNumber(item.qty));
    totals.set(name, total);
  }
  return [...totals.values()].sort((a, b) => b.amount - a.amount);
}

/** What a profit holds of an order though the shop does not have it. */
export const LOSSES: readonly (readonly [name: string, (order: Order) => Money])[] = [
  ["退款", refundOfPrice],
  ["抹零", forgivenAmount],
  ["坏账", ({ writeOffAmount }) => toNumber(writeOffAmount)],
];

/** Whether the order is in any profit. */
export const hasProfit = ({ costKnown }: Order) => costKnown !== false;

export function lossesOf(orders: readonly Order[]): Money[] {
  const counted = orders.filter(hasProfit);
  return LOSSES.map(([, lossOf]) => sumMoney(counted, lossOf));
}

/** Such sums in words, empty without any: 退款、抹零 12.90. */
export function tellLosses(sums: readonly Money[]): string {
  const names = LOSSES.flatMap(([name], place) => (toNumber(sums[place]) > MONEY_EPSILON ? [name] : []));
  return names.length > 0 ? `${names.join("、")} ${formatMoney(sumMoney(sums, (sum) => sum))}` : "";
}

/** What of an order's commission was earned with a price that was paid back: whether it stands, the shop decides. */
export function perfPaidBack(order: Order): Money {
  const [back, price] = [refundOfPrice(order), toNumber(order.totalAmount)];
  return back > MONEY_EPSILON && price > 0 ? roundMoney(toNumber(order.perfAmount) * Math.min(1, back / price)) : 0;
}

/** Such a sum in words, beside what was earned in all; empty without any. */
export const tellPerfPaidBack = (sum: Money) => (sum > MONEY_EPSILON ? `含已退款的 ${formatMoney(sum)}` : "");

export const netProfit = (grossProfit: Money, expenses: Money): Money =>
  roundMoney(toNumber(grossProfit) - toNumber(expenses));
