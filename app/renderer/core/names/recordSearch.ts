import { rememberEach } from "../basics/rememberEach";
import { rememberLast } from "../basics/rememberLast";
import { includesText, trimmed } from "../basics/texts";
import type { Booking } from "../bookings";
import type { Customer } from "../records/customer";
import type { LedgerEntry } from "../records/money";
import type { Order } from "../records/order";
import type { Product } from "../records/product";
import type { Purchase } from "../records/purchasing";
import type { Quote } from "../records/quote";
import { matchAnyField } from "./searchText";

// Where a typed search looks in each kind of records. Lists go by it, and the assistant tells by it what they will show.

const orderText = rememberEach(({ code, customerName, projectName, remark, items }: Order) =>
  [code, customerName, projectName, remark, ...items.map(({ name }) => name)].join("\n").toLowerCase(),
);

const quoteText = rememberEach(({ code, title, customerName, contact, items }: Quote) =>
  [code, title, customerName, contact, ...items.map(({ name }) => name)].join("\n").toLowerCase(),
);

/** The customers that are called so by now. A list asks for the same with each of its thousands of records. */
const calledSo = rememberLast(
  (customers: readonly Customer[], wanted: string): ReadonlySet<string | undefined> =>
    new Set(customers.filter(({ name }) => trimmed(name).toLowerCase().includes(wanted)).map(({ id }) => id)),
);

export function findsOrder(order: Order, search: string, customers: readonly Customer[]): boolean {
  const wanted = search.trim().toLowerCase();
  return orderText(order).includes(wanted) || calledSo(customers, wanted).has(order.customerId);
}

export function findsQuote(quote: Quote, search: string, customers: readonly Customer[]): boolean {
  const wanted = search.trim().toLowerCase();
  return quoteText(quote).includes(wanted) || calledSo(customers, wanted).has(quote.customerId);
}

export const findsProduct = ({ name, code, spec, category }: Product, search: string) =>
  matchAnyField(search, [name, code, spec, category], name);

export const findsPurchase = ({ code, supplierName, invoiceNo, items }: Purchase, search: string) =>
  includesText([code, supplierName, invoiceNo, ...items.map(({ name }) => name)], search);

type AccountNames = ReadonlyMap<string, string>;

/** `party` got the money or gave it. */
export const findsBooking = (booking: Booking, party: string, accountNames: AccountNames, search: string) =>
  includesText([party, booking.remark, booking.code, accountNames.get(booking.accountId)], search);

export const findsFlow = (flow: LedgerEntry, accountNames: AccountNames, search: string) =>
  includesText(
    [flow.counterparty, flow.category, flow.sourceCode, flow.operatorName, accountNames.get(flow.accountId)],
    search,
  );
