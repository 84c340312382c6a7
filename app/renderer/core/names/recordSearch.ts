import { rememberEach } from "../basics/rememberEach";
import { rememberLast } from "../basics/rememberLast";
import { includesText, trimmed } from "../basics/texts";
import type { Booking } from "../bookings";
import type { Customer, Prepay } from "../records/customer";
import type { Account, LedgerEntry } from "../records/money";
import type { Order } from "../records/order";
import type { Product } from "../records/product";
import type { Purchase, Supplier } from "../records/purchasing";
import type { Quote } from "../records/quote";
import { matchAnyField } from "./searchText";

// Where a typed search looks in each kind of records. Lists go by it, and the assistant tells by it what they will show.

const orderText = rememberEach(({ code, customerName, projectName, remark, items }: Order) =>
  [code, customerName, projectName, remark, ...items.map(({ name }) => name)].join("\n").toLowerCase(),
);

const quoteText = rememberEach(({ code, title, customerName, contact, items }: Quote) =>
  [code, title, customerName, contact, ...items.map(({ name }) => name)].join("\n").toLowerCase(),
);

/** The customers or suppliers that are called so by now. A list asks for the same with each of its thousands of records. */
const calledSo = rememberLast(
  (parties: readonly (Customer | Supplier)[], wanted: string): ReadonlySet<string | undefined> =>
    new Set(parties.filter(({ name }) => trimmed(name).toLowerCase().includes(wanted)).map(({ id }) => id)),
);

export function findsOrder(order: Order, search: string, customers: readonly Customer[]): boolean {
  const wanted = search.trim().toLowerCase();
  return orderText(order).includes(wanted) || calledSo(customers, wanted).has(order.customerId);
}

export function findsQuote(quote: Quote, search: string, customers: readonly Customer[]): boolean {
  const wanted = search.trim().toLowerCase();
  return quoteText(quote).includes(wanted) || calledSo(customers, wanted).has(quote.customerId);
}

/** The words and characters of what was typed: A4黑白 is a4, 黑 and 白. */
export const partsOf = (typed: string): readonly string[] => typed.toLowerCase().match(/[a-z\d.]+|[^\s\p{P}]/gu) ?? [];

/** Where none has what was typed, those whose names have all of its parts: A4 单面 for 黑白打印，A4，单面. */
export function findProducts(products: readonly Product[], search: string): readonly Product[] {
  const found = products.filter(({ name, code, spec, category }) =>
    matchAnyField(search, [name, code, spec, category], name),
  );
  const parts = partsOf(search);
  if (found.length > 0 || parts.length === 0) return found;
  return products.filter(({ name }) => parts.every((part) => trimmed(name).toLowerCase().includes(part)));
}

export const findsPurchase = (
  { code, supplierId, supplierName, invoiceNo, items }: Purchase,
  search: string,
  suppliers: readonly Supplier[],
) =>
  includesText([code, supplierName, invoiceNo, ...items.map(({ name }) => name)], search) ||
  calledSo(suppliers, search.trim().toLowerCase()).has(supplierId);

type AccountNames = ReadonlyMap<string, string>;

/** `party` got the money or gave it. */
export const findsBooking = (booking: Booking, party: string, accountNames: AccountNames, search: string) =>
  includesText([party, booking.remark, booking.code, accountNames.get(booking.accountId)], search);

interface Books {
  accounts: readonly Account[];
  customers: readonly Customer[];
  suppliers: readonly Supplier[];
  orders: readonly Order[];
  purchases: readonly Purchase[];
  prepays?: readonly Prepay[];
}

/** Tells which entries of the cash flow a search finds, also by the present name of whoever paid or was paid. */
export function flowFinder({ accounts, customers, suppliers, orders, purchases, prepays = [] }: Books) {
  const accountNames = new Map(accounts.map(({ id, name }) => [id, name]));
  // The list is mostly looked at without a search.
  let parties: ReadonlyMap<string, string> | undefined;
  const readParties = () =>
    new Map([
      ...[...orders, ...prepays].map(({ id, customerId }) => [id, customerId] as const),
      ...purchases.map(({ id, supplierId }) => [id, supplierId] as const),
    ]);
  return (flow: LedgerEntry, search: string): boolean => {
    const { counterparty, category, sourceCode, operatorName, accountId } = flow;
    if (includesText([counterparty, category, sourceCode, operatorName, accountNames.get(accountId)], search))
      return true;
    parties ??= readParties();
    const party = parties.get(flow.sourceId);
    const wanted = search.trim().toLowerCase();
    return party !== undefined && [customers, suppliers].some((all) => calledSo(all, wanted).has(party));
  };
}
