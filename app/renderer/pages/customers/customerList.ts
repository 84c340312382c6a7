import { datePart } from "../../core/basics/dates";
import { formatMoney, roundMoney, sumMoney, toNumber } from "../../core/basics/numbers";
import { eachInPieces, type Pieces, rememberPieces } from "../../core/basics/pieces";
import { rememberLast } from "../../core/basics/rememberLast";
import { compareZh, trimmed } from "../../core/basics/texts";
import { prepayBalances } from "../../core/cashFlow";
import { matchedCustomer } from "../../core/customers";
import { matchCustomer } from "../../core/names/searchText";
import type { DateText, Money } from "../../core/records/common";
import type { Customer, Prepay } from "../../core/records/customer";
import type { Order } from "../../core/records/order";
import { MONEY_EPSILON, WALK_IN } from "../../core/vocabulary";
import type { ListRules } from "../../parts/list/useRecordList";
import { makeAllTab, type StatusTab } from "../../ui/countedTabs";

// The list of customers with what their orders come to, in one pass over all orders.

export interface CustomerStat {
  /** Orders. */
  count: number;
  amount: Money;
  unpaid: Money;
  /** Of the latest order; empty without one. */
  lastDate: DateText;
}

/** A line of the list. */
export interface CustomerLine {
  id: string;
  customer: Customer;
  stat: CustomerStat;
  prepaid: Money;
}

const noOrders = (): CustomerStat => ({ count: 0, amount: 0, unpaid: 0, lastDate: "" });

function add(stats: Map<string, CustomerStat>, key: string, { count, amount, unpaid, lastDate }: CustomerStat): void {
  if (!key) return;
  const stat = stats.get(key) ?? noOrders();
  stats.set(key, stat);
  stat.count += count;
  stat.amount = roundMoney(stat.amount + amount);
  stat.unpaid = roundMoney(stat.unpaid + unpaid);
  if (lastDate > stat.lastDate) stat.lastDate = lastDate;
}

/** All customers, those with the largest sum first. Each order is one customer's, also where two have the same name. */
export const listCustomers = rememberPieces(function* (
  customers: readonly Customer[],
  orders: readonly Order[],
  prepays: readonly Prepay[],
): Pieces<readonly CustomerLine[]> {
  const stats = new Map<string, CustomerStat>();
  yield* eachInPieces(orders, (order) => {
    const lastDate = datePart(order.businessDate);
    const stat = { count: 1, amount: toNumber(order.totalAmount), unpaid: toNumber(order.unpaidAmount), lastDate };
    add(stats, matchedCustomer(customers, order)?.id ?? "", stat);
  });
  yield;
  const balances = prepayBalances(prepays, orders);
  return customers
    .map((customer) => ({
      id: customer.id,
      customer,
      stat: stats.get(customer.id) ?? noOrders(),
      prepaid: balances.get(customer.id) ?? 0,
    }))
    .sort((a, b) => b.stat.amount - a.stat.amount);
});

/** What the customers of the list do not owe, and whose it is: walk-ins have no record, and never get one. */
export function tellOtherDebt(orders: readonly Order[], lines: readonly CustomerLine[]): string {
  const other = roundMoney(
    sumMoney(orders, (order) => order.unpaidAmount) - sumMoney(lines, ({ stat }) => stat.unpaid),
  );
  if (other <= MONEY_EPSILON) return "";
  const isListed = new Set(lines.map(({ id }) => id));
  const isWalkIn = ({ customerId, customerName }: Order) =>
    !isListed.has(customerId) && ["", WALK_IN].includes(trimmed(customerName));
  const walkIns = sumMoney(orders.filter(isWalkIn), (order) => order.unpaidAmount);
  const isOthers = other - walkIns > MONEY_EPSILON;
  const whose = [walkIns > MONEY_EPSILON && WALK_IN, isOthers && "未建档的客户"].filter(Boolean).join("和");
  return `${whose}另欠 ${formatMoney(other)}`;
}

const hasUnpaid = ({ stat }: CustomerLine) => stat.unpaid > MONEY_EPSILON;

export type CustomerTab = "all" | "credit" | "unpaid";

const CUSTOMER_TABS: readonly StatusTab<CustomerLine, CustomerTab>[] = [
  makeAllTab(),
  { key: "credit", label: "挂账", match: ({ customer }) => customer.creditCustomer === true },
  { key: "unpaid", label: "有未结", match: hasUnpaid },
];

export const CUSTOMER_LIST: ListRules<CustomerLine, CustomerTab, "group" | "tag"> = {
  page: "customers",
  tabs: CUSTOMER_TABS,
  choices: {
    group: ({ customer }) => trimmed(customer.group),
    tag: ({ customer }) => (customer.tags ?? []).map(trimmed),
  },
  finds: ({ customer }, search) => matchCustomer(search, customer),
};

/** Without a limit nobody is over it. */
export const isOverLimit = ({ customer, stat }: CustomerLine) =>
  customer.creditLimit > 0 && stat.unpaid > customer.creditLimit + MONEY_EPSILON;

const distinct = (texts: readonly (string | undefined)[]) =>
  [...new Set(texts.map(trimmed))].filter(Boolean).sort(compareZh);

export const groupsOf = rememberLast((customers: readonly Customer[]) => distinct(customers.map(({ group }) => group)));

export const tagsOf = rememberLast((customers: readonly Customer[]) =>
  distinct(customers.flatMap(({ tags = [] }) => tags)),
);
