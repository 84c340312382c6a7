/*
 * Finds the filters with which a page's list shows just the records that a query found. Each
 * entity has a table of tests that stand for its page's filters. queryHandoff guesses filters from
 * the conditions, listedBy runs them over the rows, and the guess is handed over only when the
 * outcome is the same set of records. So a guess may be rough, but a test that differs from its
 * page's filter would let a wrong list through.
 */
import type { ListFilters } from "../../../cloud/ai/assistantActions";
import { customerNameNow } from "../../../core/customers";
import {
  findProducts,
  findsBooking,
  findsOrder,
  findsPurchase,
  findsQuote,
  flowFinder,
} from "../../../core/names/recordSearch";
import { matchCustomer } from "../../../core/names/searchText";
import { isPending, isUnpaid, netReceived, payStatusOf } from "../../../core/orderMath";
import { boundsOf, isWithin } from "../../../core/periods";
import type { Customer } from "../../../core/records/customer";
import type { Expense, Income, LedgerEntry } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import type { Product } from "../../../core/records/product";
import type { Purchase } from "../../../core/records/purchasing";
import type { Quote } from "../../../core/records/quote";
import { dueFollowUps } from "../../../core/statistics";
import { EXPENSE_CATEGORIES, INCOME_CATEGORIES } from "../../../core/vocabulary";
import type { QueryData } from "../askOptions";
import { asStored } from "../namesNow";
import type { QueryCondition, QueryEntity, QuerySpec } from "../querySpec";
import { storedKey, valuesOf } from "./conditions";
import { QUERY_ENTITIES, queryField } from "./entities";
import { type QueryRow, RECORD } from "./queryRows";

// The pages' lists and the filters that they take. Many questions ask for what no page can filter by: no list may be
// offered for them that shows other records than were counted.

type Test<Item> = (item: Item) => boolean;
/**
 * These names are keys of ListFilters as well, so listedBy finds a filter's text under the name of
 * its test.
 */
type TextFilter = "search" | "status" | "category" | "operator" | "customer";

/** What each filter leaves on the page; one that is missing there is not handed over. */
type PageList<Item> = {
  /**
   * Called once for each filter, while the test that it returns runs for every record: maps and
   * sets are built before the return.
   */
  readonly [Name in TextFilter]?: (wanted: string, data: QueryData) => Test<Item>;
} & { dayOf?: (item: Item) => string };

/**
 * A status without a tab lets everything pass. The list is then longer than what was found, and
 * queryHandoff refuses it, unless the query left nothing out either.
 */
const byStatus =
  <Item>(tabs: Readonly<Record<string, Test<Item>>>) =>
  (status: string): Test<Item> =>
    tabs[status] ?? (() => true);

/**
 * As with the tabs, a category that is not among the known ones filters nothing, rather than
 * leaving an empty list.
 */
const byCategory =
  (known: readonly string[]) =>
  (wanted: string): Test<{ category: string }> =>
    known.includes(wanted) ? ({ category }) => category === wanted : () => true;

const accountNames = ({ accounts }: QueryData) => new Map(accounts.map(({ id, name }) => [id, name]));

const orderStatus = (order: Order) => payStatusOf({ unpaid: order.unpaidAmount, paid: netReceived(order) });
const hasStatus = (wanted: string) => (quote: Quote) => quote.status === wanted;

const orders: PageList<Order> = {
  dayOf: ({ businessDate }) => businessDate,
  status: byStatus<Order>({
    pending: isPending,
    unpaid: isUnpaid,
    // Unpaid and paid split the orders without rest or overlap; pending and partial are cut by
    // other rules and may overlap with both.
    paid: (order) => !isUnpaid(order),
    partial: (order) => orderStatus(order) === "partial",
  }),
  customer:
    (name, { customers }) =>
    (order) =>
      customerNameNow(customers, order) === name,
  // The page knows colleagues by their accounts.
  operator(name, { orders }) {
    // The first order under this name settles the account. Where orders of the same name belong to
    // several accounts, those of the others are not listed, and the comparison in queryHandoff
    // notices it.
    const id = orders.find(({ operatorName }) => operatorName === name)?.operatorId;
    return (order) => order.operatorId === id;
  },
  search:
    (text, { customers }) =>
    (order) =>
      findsOrder(order, text, customers),
};

const flows: PageList<LedgerEntry> = {
  dayOf: ({ date }) => date,
  search(text, data) {
    const finds = flowFinder(data);
    return (flow) => finds(flow, text);
  },
};

const purchases: PageList<Purchase> = {
  dayOf: ({ date }) => date,
  status: byStatus<Purchase>({ unpaid: isUnpaid, paid: (purchase) => !isUnpaid(purchase) }),
  search:
    (text, { suppliers }) =>
    (purchase) =>
      findsPurchase(purchase, text, suppliers),
};

/**
 * Expenses and incomes differ only in their categories and in the field that names the other
 * party, which partyOf reads.
 */
const bookings = <Item extends Expense | Income>(
  categories: readonly string[],
  partyOf: (booking: Item) => string,
): PageList<Item> => ({
  dayOf: ({ date }) => date,
  category: byCategory(categories),
  search(text, data) {
    const names = accountNames(data);
    return (booking) => findsBooking(booking, partyOf(booking), names, text);
  },
});

const quotes: PageList<Quote> = {
  status(wanted, { quotes }) {
    // For any other status this is false, and the quote's own status decides. The set compares
    // objects and not ids, so a copy of a due quote would not be found in it.
    const due = wanted === "follow" && new Set(dueFollowUps(quotes));
    return due ? (quote) => due.has(quote) : hasStatus(wanted);
  },
  search:
    (text, { customers }) =>
    (quote) =>
      findsQuote(quote, text, customers),
};

const products: PageList<Product> = {
  category: (wanted) => (product) => product.category === wanted,
  search(text, { products }) {
    // The search takes the whole list at once, so it runs once here and each product is then
    // looked up by identity.
    const found = new Set(findProducts(products, text));
    return (product) => found.has(product);
  },
};

const customers: PageList<Customer> = { search: (text) => (customer) => matchCustomer(text, customer) };

/** The pages show no single lines of orders. */
const PAGE_LISTS: { readonly [Entity in QueryEntity]?: PageList<never> } = {
  order: orders,
  customer: customers,
  account: {},
  ledger: flows,
  purchase: purchases,
  expense: bookings<Expense>(EXPENSE_CATEGORIES, ({ payee }) => payee),
  income: bookings<Income>(INCOME_CATEGORIES, ({ payer }) => payer),
  quote: quotes,
  product: products,
};

/** The records that the page lists when it is handed these filters and no others. */
function listedBy(list: PageList<never>, filters: ListFilters, data: QueryData, records: readonly unknown[]) {
  const { from = "", to = "", ...texts } = filters;
  // Quotes, products, customers and accounts have no dayOf: from and to leave all their records
  // in.
  const dayOf = list.dayOf as ((item: unknown) => string) | undefined;
  const bounds = boundsOf({ period: "custom", from, to }, "");
  // Goes through the tests of the list, not through the filters: one that the list lacks is
  // ignored. { operator: "小陈" } leaves all flows of the ledger in, which shows queryHandoff that
  // this page cannot filter by it.
  const tests = (Object.keys(list) as (keyof typeof list)[]).flatMap((name) => {
    const wanted = name !== "dayOf" && texts[name];
    return wanted ? [list[name]?.(wanted, data) as Test<unknown>] : [];
  });
  return records.filter(
    (record) => (!dayOf || isWithin(bounds, dayOf(record))) && tests.every((passes) => passes(record)),
  );
}

const NAMES = "customerName supplierName payee payer counterparty accountName name code phone".split(" ");

/** What comes nearest to the condition among the filters of pages. */
function filterOf(entity: QueryEntity, cond: QueryCondition, nameFilter: TextFilter): ListFilters {
  const { field, op } = cond;
  const [first, last] = valuesOf(cond);
  const key = storedKey(queryField(entity, field), first);
  // "gte" sets only from, "lte" only to, "between" both; any other operator means a single day, so
  // "eq" with 2025-01-05 gives that day for both ends.
  if (field === QUERY_ENTITIES[entity].dateField) {
    const from = op === "lte" ? "" : key;
    const to = op === "between" ? String(last) : op === "gte" ? "" : key;
    // An empty end is left out, not handed on as "": when "gte" 2025-01-01 and "lte" 2025-01-31
    // are two conditions, merging them must keep both ends.
    return { ...(from && { from }), ...(to && { to }) };
  }
  if (NAMES.includes(field)) return { [nameFilter]: key };
  switch (field) {
    // The amount and the operator are dropped. For debts of 500 or more the page lists smaller
    // ones, too, so the filter holds only when there are none.
    case "unpaidAmount":
      return { status: "unpaid" };
    case "status":
    case "auditStatus":
      return { status: key };
    case "nextFollowUpAt":
      return { status: "follow" };
    case "category":
      return { category: key };
    case "operatorName":
      return { operator: key };
    // A condition that no filter can express is left out. That does no harm when it excluded
    // nothing; otherwise the list comes out too long and is refused.
    default:
      return {};
  }
}

/** The filters with which the page lists the found records, no more and no less; null when it cannot. */
export function queryHandoff(
  { entity, conds, text }: QuerySpec,
  data: QueryData,
  rows: readonly QueryRow[],
  found: readonly QueryRow[],
): ListFilters | null {
  const list = PAGE_LISTS[entity];
  if (!list) return null;
  // Both sets go back to the stored records, as the tests and the comparison below work with the
  // objects themselves.
  const [records = [], wanted = []] = [rows, found].map((each) => each.map((row) => asStored(row(RECORD))));
  const isWanted = new Set(wanted);
  // The customer filter wants the exact name and is tried first; the search is wider, and the only
  // one of the two that purchases or bookings have a test for.
  for (const nameFilter of ["customer", "search"] as const) {
    const near = conds.map((cond) => filterOf(entity, cond, nameFilter));
    // Later filters replace earlier ones of the same name: of two statuses the last stays, and the
    // query's text takes the place of a name in the search. What is lost so shows in the
    // comparison.
    const filters: ListFilters = Object.assign({}, ...near, text && { search: text });
    const listed = listedBy(list, filters, data, records);
    // Equal length and no stranger together mean the same set, whatever the order. With 3 records
    // found, a list of 4 fails by its length, and a list of 3 with one other record by the lookup.
    if (listed.length === wanted.length && listed.every((record) => isWanted.has(record))) {
      return { only: true, ...filters };
    }
  }
  return null;
}
