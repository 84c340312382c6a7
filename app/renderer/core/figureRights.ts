import { maskBankAccount } from "./bids/bidSubjects";
import type { Customer } from "./records/customer";
import type { Order } from "./records/order";
import type { Product } from "./records/product";
import type { Quote } from "./records/quote";
import type { CapKey } from "./vocabulary";

// Which right shows which figure. The pages, the files that they export, the log and the assistant all ask here.

export type Can = (cap: CapKey) => boolean;

/** What the shop's orders come to together. The amounts of one order are open to whoever sees the order. */
export const SUM_RIGHTS = {
  revenue: "viewRevenue",
  received: "viewRevenue",
  unpaid: "viewReceivables",
  cost: "viewCost",
  profit: "viewProfit",
  performance: "viewPerformance",
} as const satisfies Record<string, CapKey>;

export type ShownSums = Readonly<Record<keyof typeof SUM_RIGHTS, boolean>>;

export const shownSums = (can: Can): ShownSums => ({
  revenue: can(SUM_RIGHTS.revenue),
  received: can(SUM_RIGHTS.received),
  unpaid: can(SUM_RIGHTS.unpaid),
  cost: can(SUM_RIGHTS.cost),
  profit: can(SUM_RIGHTS.profit),
  performance: can(SUM_RIGHTS.performance),
});

type FieldRights<Stored> = Readonly<Partial<Record<keyof Stored & string, CapKey>>>;

interface RestrictedRecords {
  order: Order;
  quote: Quote;
  customer: Customer;
  product: Product;
}

/** How customers are reached is told with their archive, wherever else a number is written down. */
const PHONE_RIGHT = "viewCustomers";

/** The right that shows a field, where not everybody sees it who sees its record. */
export const FIELD_RIGHTS: { readonly [Kind in keyof RestrictedRecords]: FieldRights<RestrictedRecords[Kind]> } = {
  order: {
    customerPhone: PHONE_RIGHT,
    costAmount: "viewCost",
    perfAmount: "viewPerformance",
    invoiceStatus: "viewInvoices",
    invoiceNo: "viewInvoices",
    invoiceTitle: "viewInvoices",
    invoiceTaxNo: "viewInvoices",
    invoiceType: "viewInvoices",
    invoiceAmount: "viewInvoices",
    taxRate: "viewInvoices",
    invoiceDate: "viewInvoices",
  },
  quote: { phone: PHONE_RIGHT },
  customer: {
    discountRate: "viewProfit",
    creditLimit: "viewProfit",
    creditDays: "viewProfit",
    creditCustomer: "viewProfit",
    prices: "viewProfit",
  },
  product: { cost: "viewCost", perfType: "viewPerformance", perfValue: "viewPerformance" },
};

/** The rights to the fields of any kind of record, by the name of the field. */
export const fieldRightsOf = (kind: string): Readonly<Partial<Record<string, CapKey>>> =>
  Object.hasOwn(FIELD_RIGHTS, kind) ? FIELD_RIGHTS[kind as keyof typeof FIELD_RIGHTS] : {};

/** Whether whoever sees such a record sees this field of it, too. */
export function showsField<Kind extends keyof RestrictedRecords>(
  kind: Kind,
  field: keyof RestrictedRecords[Kind] & string,
  can: Can,
): boolean {
  const cap = fieldRightsOf(kind)[field];
  return !cap || can(cap);
}

/**
 * The changed record with every field that its user may not see as it was: a file or a proposal must not change what
 * nobody could check.
 */
export function keepHiddenFields<Kind extends "customer" | "product">(
  kind: Kind,
  changed: RestrictedRecords[Kind],
  before: RestrictedRecords[Kind],
  can: Can,
): RestrictedRecords[Kind] {
  const kept = { ...changed };
  for (const [name, cap] of Object.entries(FIELD_RIGHTS[kind]) as [keyof RestrictedRecords[Kind], CapKey][]) {
    if (can(cap)) continue;
    if (name in before) kept[name] = before[name];
    else delete kept[name];
  }
  return kept;
}

/** Without it no list, form or paper shows the customers' telephone numbers. */
export const readsPhones = (can: Can) => can(PHONE_RIGHT);

export const withoutPhones = (customer: Customer): Customer => ({
  ...customer,
  phone: "",
  contacts: customer.contacts?.map((contact) => ({ ...contact, phone: "" })),
});

type StoredPhone = Pick<Order, "customerId" | "customerPhone"> | Pick<Quote, "customerId" | "phone">;

/**
 * The number that a stored order or quote keeps in the form of somebody who may not read it, as long as it is for the same
 * customer. It is in the form unseen, so that saving leaves it as it was.
 */
export function unseenPhone(stored: StoredPhone | undefined, customerId: string): string {
  if (!stored || (stored.customerId ?? "") !== customerId) return "";
  return ("customerPhone" in stored ? stored.customerPhone : (stored as Pick<Quote, "phone">).phone) ?? "";
}

/** The order as its reader may see it on paper. */
export const readableOrder = (order: Order, can: Can): Order =>
  order.customerPhone && !readsPhones(can) ? { ...order, customerPhone: "" } : order;

/**
 * The quote as its reader may see it: the account of a tender's firm belongs to those who look after tenders, the customer's
 * number to those who know the archive.
 */
export function readableQuote(quote: Quote, can: Can): Quote {
  const { issuer, phone } = quote;
  const hidesAccount = issuer?.bankAccount && !can("manageBidDocs");
  const hidesPhone = phone && !readsPhones(can);
  if (!hidesAccount && !hidesPhone) return quote;
  return {
    ...quote,
    ...(hidesAccount && { issuer: { ...issuer, bankAccount: maskBankAccount(issuer.bankAccount) } }),
    ...(hidesPhone && { phone: "" }),
  };
}
