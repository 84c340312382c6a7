import type { ListFilters } from "../../../cloud/ai/assistantActions";
import { todayDate } from "../../../core/basics/dates";
import { formatMoney, sumMoney, toNumber } from "../../../core/basics/numbers";
import { rememberLast } from "../../../core/basics/rememberLast";
import { compareTexts, compareZh } from "../../../core/basics/texts";
import { customerNameNow } from "../../../core/customers";
import { findsOrder } from "../../../core/names/recordSearch";
import { isOpeningDebt } from "../../../core/openingDebt";
import { isPending, isUnpaid, netReceived } from "../../../core/orderMath";
import { BY_BALANCE, moneyMoves, paidWays } from "../../../core/payments";
import { isWithin, type PeriodChoice } from "../../../core/periods";
import type { DateText, DateTimeText, Money } from "../../../core/records/common";
import type { Customer } from "../../../core/records/customer";
import type { Account } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import type { User } from "../../../core/records/user";
import { perfPaidBack } from "../../../core/statistics";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { makeAllTab, type StatusTab } from "../../../ui/countedTabs";

// What the order list shows of up to some 20,000 orders. Each step is one pass, and its result is remembered for as long as
// its own inputs stay.

/** The orders that pass. Where all do it is the same list, for which the sums are known already. */
function keep(orders: readonly Order[], passes: (order: Order) => boolean): readonly Order[] {
  const kept = orders.filter(passes);
  return kept.length === orders.length ? orders : kept;
}

/** The date that an order is listed by: when the job was, or when it was entered. */
export type TimeBasis = "business" | "created";

export type SortKey = "created" | "code" | "date";
export type SortDirection = "asc" | "desc";

export interface OrderFilters extends PeriodChoice {
  /** Somebody wants the debts of this month alone. */
  isMonthOfDebts?: boolean;
  basis: TimeBasis;
  search: string;
  /** A key of `STATUS_TABS`; any other text filters nothing. */
  status: string;
  /** A user's id. This and the two below are "all" for no filter. */
  operator: string;
  customer: string;
  payMethod: string;
  sortKey: SortKey;
  direction: SortDirection;
}

export const firstFilters = (today: DateText, basis: TimeBasis): OrderFilters => ({
  period: "month",
  from: today,
  to: today,
  basis,
  search: "",
  status: "all",
  operator: "all",
  customer: "all",
  payMethod: "all",
  sortKey: "created",
  direction: "desc",
});

export const isOfDebts = (status: string) => status === "unpaid" || status === "partial";

/** Whether debts are listed from all days, as the menu counts them: until somebody chooses a period for them. */
export const appliesToAllDebts = ({ period, isMonthOfDebts }: OrderFilters) => period === "month" && !isMonthOfDebts;

/** The filters as they apply to the chosen status. */
export const appliedFilters = (filters: OrderFilters): OrderFilters =>
  isOfDebts(filters.status) && appliesToAllDebts(filters) ? { ...filters, period: "all" } : filters;

export const changeFilters = (old: OrderFilters, change: Partial<OrderFilters>): OrderFilters => ({
  ...old,
  ...change,
  ...(change.period && { isMonthOfDebts: change.period === "month" && isOfDebts(old.status) }),
});

/**
 * The filters after the assistant has handed in others. It knows colleagues by their names, and a period means the days of
 * the work. An empty day leaves its side open.
 */
export function takeHanded(
  old: OrderFilters,
  handed: ListFilters,
  orders: readonly Order[],
  users: readonly User[],
): OrderFilters {
  const { only, search, status, customer, operator, from, to } = handed;
  const today = todayDate();
  const base = only ? { ...firstFilters(today, old.basis), period: "all" as const } : old;
  const isPeriod = only ? from || to : from && to;
  const colleague =
    users.find(({ name }) => name === operator)?.id ??
    orders.find(({ operatorName }) => operatorName === operator)?.operatorId;
  return {
    ...base,
    ...(search !== undefined && { search }),
    ...(status && { status }),
    ...(customer && { customer }),
    ...(operator && { operator: colleague || operator }),
    ...(isPeriod && { period: "custom", from: from ?? "", to: to ?? "", basis: "business" }),
  };
}

/** An order of an old book was made at no known hour. */
export const timeOf = (
  order: Pick<Order, "createdAt" | "businessDate" | "importedAt">,
  basis: TimeBasis,
): DateTimeText => (basis === "created" && !order.importedAt && order.createdAt) || order.businessDate;

export const ordersBetween = rememberLast(
  (orders: readonly Order[], from: DateText, to: DateText, basis: TimeBasis): readonly Order[] =>
    keep(orders, (order) => isWithin({ from, to }, timeOf(order, basis))),
);

/** Staff see what is still to be approved. */
export const seenBy = rememberLast((orders: readonly Order[], seesApproved: boolean) =>
  seesApproved ? orders : keep(orders, isPending),
);

const distinct = (texts: string[]) => [...new Set(texts)].filter(Boolean).sort(compareZh);

/** What the customer and the pay method can be filtered by. Whoever was renamed is one customer. */
export const choicesOf = rememberLast((orders: readonly Order[], archive: readonly Customer[]) => ({
  customers: distinct(orders.map((order) => customerNameNow(archive, order))),
  payMethods: distinct(orders.flatMap((order) => [...paidWays(order).keys()])),
}));

type Colleague = Pick<User, "id" | "name">;

/**
 * Whom the list can be filtered by: the shop's people and whoever else made one of the listed orders, having left or come
 * from another ledger. Whoever is chosen stays, also where none of the orders is theirs.
 */
export function colleaguesOf(
  users: readonly User[],
  listed: readonly Order[],
  chosen: string,
  orders: readonly Order[],
): readonly Colleague[] {
  const names = new Map(users.map(({ id, name }) => [id, name]));
  const add = ({ operatorId, operatorName }: Order) => {
    if (operatorId && operatorName && !names.has(operatorId)) names.set(operatorId, operatorName);
  };
  listed.forEach(add);
  const own = names.has(chosen) ? undefined : orders.find(({ operatorId }) => operatorId === chosen);
  if (own) add(own);
  return [...names].map(([id, name]) => ({ id, name }));
}

const newestFirst = (a: Order, b: Order) => compareTexts(b.createdAt, a.createdAt);

const COUNTED_CODE = /^[A-Z]*\d+$/;

/** Chinese order, which is slow to find out. Codes such as GD2503010007 have it as plain texts, if they are equally long. */
function byCode({ code: a }: Order, { code: b }: Order): number {
  const isPlain = a.length === b.length && COUNTED_CODE.test(a) && COUNTED_CODE.test(b);
  return isPlain ? compareTexts(a, b) : compareZh(a, b);
}

/** The orders come with their latest first, as the state keeps them: turned round, they are nearly in this order. */
const sortedUp = rememberLast((orders: readonly Order[], sortKey: SortKey, basis: TimeBasis): readonly Order[] => {
  const sorted = [...orders].reverse();
  if (sortKey === "date") {
    return sorted.sort((a, b) => compareTexts(timeOf(a, basis), timeOf(b, basis)) || newestFirst(a, b));
  }
  return sorted.sort(byCode);
});

export const sortOrders = rememberLast(
  (orders: readonly Order[], sortKey: SortKey, direction: SortDirection, basis: TimeBasis): readonly Order[] => {
    if (sortKey === "created") return orders;
    const sorted = sortedUp(orders, sortKey, basis);
    return direction === "asc" ? sorted : [...sorted].reverse();
  },
);

const isPartlyPaid = (order: Order) => isUnpaid(order) && netReceived(order) > MONEY_EPSILON;

export const STATUS_TABS = [
  makeAllTab("全部单据"),
  { key: "pending", label: "待审核", match: isPending },
  { key: "unpaid", label: "未结清", match: isUnpaid },
  { key: "paid", label: "已结清", match: (order) => !isUnpaid(order) },
  { key: "partial", label: "部分结清", match: isPartlyPaid },
] as const satisfies readonly StatusTab<Order>[];

export const isStatus = (text: string) => STATUS_TABS.some(({ key }) => key === text);

/** The tabs count these orders. */
export const ordersOf = (
  orders: readonly Order[],
  { operator, customer, payMethod }: Pick<OrderFilters, "operator" | "customer" | "payMethod">,
  seesApproved: boolean,
  archive: readonly Customer[],
): readonly Order[] =>
  keep(
    seenBy(orders, seesApproved),
    (order) =>
      (operator === "all" || order.operatorId === operator) &&
      (customer === "all" || customerNameNow(archive, order) === customer) &&
      (payMethod === "all" || paidWays(order).has(payMethod)),
  );

/** The orders under each tab. Whoever comes back to one finds them, and with them their sums, as they were. */
const UNDER_TAB = new Map<string, (orders: readonly Order[]) => readonly Order[]>(
  STATUS_TABS.map(({ key, match }) => [key, rememberLast((orders) => keep(orders, match))]),
);

export function findOrders(
  orders: readonly Order[],
  status: string,
  search: string,
  archive: readonly Customer[],
): readonly Order[] {
  const listed = UNDER_TAB.get(status)?.(orders) ?? orders;
  return search.trim() === "" ? listed : keep(listed, (order) => findsOrder(order, search, archive));
}

export interface ListTotals {
  /** What the orders ask for. */
  due: Money;
  /** The same without what was owed before the ledger began. */
  revenue: Money;
  received: Money;
  unpaid: Money;
  /** What these two hold of those old debts. */
  openings: { received: Money; unpaid: Money };
  /** Without the orders whose cost was never recorded. */
  profit: Money;
  performance: Money;
  /** What of that was earned with prices that were paid back. */
  performanceBack: Money;
}

export const totalsOf = rememberLast((orders: readonly Order[]): ListTotals => {
  const openings = { received: 0, unpaid: 0 };
  const totals = {
    due: 0,
    revenue: 0,
    received: 0,
    unpaid: 0,
    openings,
    profit: 0,
    performance: 0,
    performanceBack: 0,
  };
  // An older record may lack a figure.
  for (const order of orders) {
    const total = toNumber(order.totalAmount);
    totals.due += total;
    const isOpening = isOpeningDebt(order);
    if (!isOpening) totals.revenue += total;
    for (const sums of isOpening ? [totals, openings] : [totals]) {
      sums.received += netReceived(order);
      sums.unpaid += toNumber(order.unpaidAmount);
    }
    if (order.costKnown !== false) totals.profit += total - toNumber(order.costAmount);
    totals.performance += toNumber(order.perfAmount);
    totals.performanceBack += perfPaidBack(order);
  }
  return totals;
});

/** What came in by the chosen way to pay; an order may have been paid in two. */
export const receivedBy = rememberLast(
  (orders: readonly Order[], payMethod: string): Money =>
    payMethod === "all" ? totalsOf(orders).received : sumMoney(orders, (order) => paidWays(order).get(payMethod) ?? 0),
);

/** Each way with its money, where an order was paid in more than one. */
export function tellPaidWays(order: Order): string {
  const ways = [...paidWays(order)];
  return ways.length > 1 ? ways.map(([payMethod, amount]) => `${payMethod} ${formatMoney(amount)}`).join("、") : "";
}

/**
 * When the money came and went back, how, on which account, who entered it, and what was written beside it: a bank's statement
 * names these days, and who disputes a payment is shown the number of the cheque.
 */
export const tellPaidDays = (order: Order, accounts: readonly Account[]): string =>
  moneyMoves(order)
    .map(({ date, amount, payMethod, accountId, operatorName, note }) => {
      const account = payMethod !== BY_BALANCE && accounts.find(({ id }) => id === accountId)?.name;
      const sum = [date, amount < 0 && "退款", payMethod, formatMoney(Math.abs(amount))].filter(Boolean).join(" ");
      const told = [sum, account, operatorName].filter(Boolean).join(" · ");
      return note ? `${told}（${note}）` : told;
    })
    .join("；");
