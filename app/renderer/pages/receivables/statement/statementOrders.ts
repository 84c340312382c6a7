import { addDays, datePart, isSoundDay } from "../../../core/basics/dates";
import { sumMoney } from "../../../core/basics/numbers";
import { compareTexts, trimmed } from "../../../core/basics/texts";
import { findCustomerByName } from "../../../core/customers";
import { netReceived, refundOfPrice } from "../../../core/orderMath";
import { boundsOf, type DayBounds } from "../../../core/periods";
import type { DateText, Money } from "../../../core/records/common";
import type { Customer } from "../../../core/records/customer";
import type { Order } from "../../../core/records/order";
import type { ReceivableLine } from "../receivableList";

// Whose statement it is, which orders stand on it and what they come to.

export const STATEMENT_RANGE_OPTIONS = [
  { value: "open", label: "未结（催款）" },
  { value: "month", label: "本月" },
  { value: "quarter", label: "近 90 天" },
  { value: "custom", label: "自定义" },
] as const;

export type StatementRange = (typeof STATEMENT_RANGE_OPTIONS)[number]["value"];

/** The days of a statement; nothing while a day is missing or is none. */
export function statementPeriod(
  range: Exclude<StatementRange, "open">,
  { from, to }: DayBounds,
  today: DateText,
): DayBounds | undefined {
  if (range !== "custom") return boundsOf({ period: range, from, to }, today);
  if (!isSoundDay(from) || !isSoundDay(to)) return undefined;
  return from <= to ? { from, to } : { from: to, to: from };
}

/** What the custom days begin with. */
export const firstCustomDays = (today: DateText): DayBounds => ({ from: addDays(today, -30), to: today });

const withoutHyphens = (day: DateText) => day.replaceAll("-", "");

/** "DZ20261201-20261226", or "DZ20261226" for what is open on that day. */
export const statementNumber = (period: DayBounds | undefined, today: DateText) =>
  `DZ${period ? `${withoutHyphens(period.from)}-${withoutHyphens(period.to)}` : withoutHyphens(today)}`;

export interface StatementCustomer {
  /** Absent for a name that only orders know. */
  record?: Customer;
  name: string;
}

/** The customer whose id the key is, or whose name. */
export function findStatementCustomer(key: string, customers: readonly Customer[]): StatementCustomer {
  const name = trimmed(key);
  if (!name) return { name };
  const record = customers.find(({ id }) => id === key) ?? findCustomerByName(customers, name);
  return { record, name: trimmed(record?.name) || name };
}

/** Every order of the customer in the period, the oldest first. One that points to a deleted record counts by its name. */
export function ordersOfPeriod(
  { record, name }: StatementCustomer,
  { from, to }: DayBounds,
  orders: readonly Order[],
  customers: readonly Customer[],
): Order[] {
  const known = new Set(customers.map(({ id }) => id));
  const belongs = ({ customerId, customerName }: Order) =>
    record && known.has(customerId) ? customerId === record.id : (trimmed(customerName) || "未填客户") === name;
  return orders
    .filter((order) => {
      const day = datePart(order.businessDate);
      return day >= from && day <= to && belongs(order);
    })
    .sort((a, b) => compareTexts(a.businessDate, b.businessDate) || compareTexts(a.createdAt ?? "", b.createdAt ?? ""));
}

/** The columns of a statement that are summed. */
const AMOUNTS = {
  total: (order: Order) => order.totalAmount,
  received: netReceived,
  wiped: (order: Order) => order.wipeAmount,
  refunded: refundOfPrice,
  writtenOff: (order: Order) => order.writeOffAmount,
  unpaid: (order: Order) => order.unpaidAmount,
} as const;

export type StatementTotals = Record<keyof typeof AMOUNTS, Money>;

export function statementTotals(orders: readonly Order[]): StatementTotals {
  const sums = Object.entries(AMOUNTS).map(([name, amount]) => [name, sumMoney(orders, amount)]);
  return Object.fromEntries(sums);
}

/** What the paper is about: everything that is open today, or all orders of a period. */
export interface Statement {
  customer: StatementCustomer;
  today: DateText;
  number: string;
  /** Absent for the open items. */
  period?: DayBounds;
  orders: readonly Order[];
  totals: StatementTotals;
  /** What the customer owes today; absent when it is nothing. */
  owed?: ReceivableLine;
  /** Paid in advance and not spent yet. */
  prepaid: Money;
}
