import { roundMoney, sumMoney } from "../../core/basics/numbers";
import { eachInPieces, type Pieces, rememberPieces } from "../../core/basics/pieces";
import { rememberLast } from "../../core/basics/rememberLast";
import { compareTexts, trimmed } from "../../core/basics/texts";
import { matchAnyField, matchText } from "../../core/names/searchText";
import { overpaidAmount } from "../../core/orderMath";
import type { DateText, Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { Order } from "../../core/records/order";
import { AGING_BUCKETS, type AgingBucketKey, ageDebts, type ReceivableRow } from "../../core/statistics";
import { MONEY_EPSILON, WALK_IN } from "../../core/vocabulary";
import type { ListRules } from "../../parts/list/useRecordList";
import { makeAllTab } from "../../ui/countedTabs";

/** What one customer name owes; the name tells the lines apart. */
export interface ReceivableLine extends ReceivableRow {
  id: string;
  /** On other orders, and not paid back yet: it settles no debt by itself. */
  overpaid: Money;
}

/** Whose the orders are that name nobody. */
export const NO_NAME = "未填客户";

/** Tells whose each of these orders is, by the name that the customer has today. */
function customerFinder(orders: readonly Order[], customers: readonly Customer[]) {
  const names = new Map(orders.length > 0 ? customers.map(({ id, name }) => [id, name]) : []);
  return ({ customerId, customerName }: Order) => trimmed(names.get(customerId) || customerName) || NO_NAME;
}

/** Who owes what today. */
export const listReceivables = rememberPieces(function* (
  orders: readonly Order[],
  customers: readonly Customer[],
  today: DateText,
): Pieces<readonly ReceivableLine[]> {
  const overpaidOrders: Order[] = [];
  yield* eachInPieces(orders, (order) => overpaidAmount(order) > MONEY_EPSILON && overpaidOrders.push(order));
  const customerOf = customerFinder(overpaidOrders, customers);
  const overpaid = new Map<string, Money>();
  for (const order of overpaidOrders) {
    const name = customerOf(order);
    overpaid.set(name, roundMoney((overpaid.get(name) ?? 0) + overpaidAmount(order)));
  }
  const rows = yield* ageDebts(orders, customers, today);
  return rows.map((row) => ({ ...row, id: row.name, overpaid: overpaid.get(row.name) ?? 0 }));
});

export const RECEIVABLE_LIST: ListRules<ReceivableLine, "all" | "overdue" | "unsettled", never> = {
  page: "receivables",
  tabs: [
    makeAllTab(),
    { key: "overdue", label: "逾期", match: ({ overdue }) => overdue > MONEY_EPSILON },
    { key: "unsettled", label: "未结清", match: ({ total }) => total > MONEY_EPSILON },
  ],
  finds: ({ name, orders }, search) => matchAnyField(search, [name, orders.map(({ code }) => code).join(" ")], name),
};

const namesOf = rememberLast(
  (orders: readonly Order[], customers: readonly Customer[]): ReadonlySet<string> =>
    new Set(orders.map(customerFinder(orders, customers))),
);

const MOST_SETTLED = 5;

/** Whom the search finds among those who have ordered and owe nothing: they are sent statements as well. */
export function findSettled(
  search: string,
  lines: readonly ReceivableLine[],
  orders: readonly Order[],
  customers: readonly Customer[],
): string[] {
  if (!search.trim()) return [];
  const owing = new Set(lines.map(({ name }) => name));
  const isSettled = (name: string) => !owing.has(name) && name !== WALK_IN && name !== NO_NAME;
  return [...namesOf(orders, customers)]
    .filter((name) => isSettled(name) && matchText(name, search))
    .slice(0, MOST_SETTLED);
}

export interface BucketSum {
  key: AgingBucketKey;
  label: string;
  amount: Money;
  orders: number;
}

export interface ReceivableSums {
  total: Money;
  overdue: Money;
  /** Customers whose debt is larger than their limit. */
  overLimit: number;
  customers: number;
  orders: number;
  aging: BucketSum[];
}

export const sumReceivables = rememberLast((lines: readonly ReceivableRow[]): ReceivableSums => {
  return {
    total: sumMoney(lines, ({ total }) => total),
    overdue: sumMoney(lines, ({ overdue }) => overdue),
    overLimit: lines.filter(({ overLimit }) => overLimit).length,
    customers: lines.length,
    orders: lines.reduce((count, { orders }) => count + orders.length, 0),
    aging: AGING_BUCKETS.map(({ key, label }, index) => ({
      key,
      label,
      amount: sumMoney(lines, ({ buckets }) => buckets[index]?.amount),
      orders: lines.reduce((count, { buckets }) => count + (buckets[index]?.count ?? 0), 0),
    })),
  };
});

const LARGEST_USAGE = 999;

/** How much of the credit limit is used, in percent; nothing without a limit. */
export const creditUsage = ({ creditLimit, total }: Pick<ReceivableRow, "creditLimit" | "total">) =>
  creditLimit > 0 ? Math.min(LARGEST_USAGE, Math.round((total / creditLimit) * 100)) : undefined;

/** An order whose debt was given up. */
export interface WrittenOffOrder {
  id: string;
  order: Order;
  customerName: string;
}

/** The orders that owe nothing because the shop gave the rest up, the latest first. */
export const writtenOffOrders = rememberLast(
  (orders: readonly Order[], customers: readonly Customer[]): readonly WrittenOffOrder[] => {
    const given = orders.filter(
      ({ writeOffAmount = 0, unpaidAmount }) => writeOffAmount > MONEY_EPSILON && !(unpaidAmount > MONEY_EPSILON),
    );
    const customerOf = customerFinder(given, customers);
    return given
      .map((order) => ({ id: order.id, order, customerName: customerOf(order) }))
      .sort((a, b) => compareTexts(b.order.businessDate, a.order.businessDate));
  },
);
