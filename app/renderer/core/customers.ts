import { nowDateTime } from "./basics/dates";
import { newId } from "./basics/ids";
import { sumMoney } from "./basics/numbers";
import { rememberLast } from "./basics/rememberLast";
import { compareTexts, trimmed } from "./basics/texts";
import { isUnpaid } from "./orderMath";
import type { Money } from "./records/common";
import type { Customer, CustomerContact, Prepay } from "./records/customer";
import type { Order } from "./records/order";
import { findRenamed } from "./renamed";
import { labelOf, PREPAY_KIND_LABELS, WALK_IN } from "./vocabulary";

export function newCustomer(): Customer {
  const now = nowDateTime();
  return {
    id: newId("cus"),
    code: "",
    name: "",
    level: "normal",
    discountRate: 100,
    creditLimit: 0,
    creditDays: 30,
    creditCustomer: false,
    group: "",
    tags: [],
    contacts: [],
    contact: "",
    phone: "",
    address: "",
    invoiceTitle: "",
    taxNo: "",
    active: true,
    remark: "",
    createdAt: now,
    updatedAt: now,
  };
}

const olderOf = (one: Customer, other: Customer) => (compareTexts(other.createdAt, one.createdAt) < 0 ? other : one);

/** The archive by name, for it is asked with every key. */
const byName = rememberLast((customers: readonly Customer[]): ReadonlyMap<string, Customer> => {
  const named = new Map<string, Customer>();
  for (const customer of customers) {
    const name = trimmed(customer.name);
    const other = named.get(name);
    if (name) named.set(name, other ? olderOf(other, customer) : customer);
  }
  return named;
});

/**
 * The record of exactly that name; an empty one is nobody's. Of several it is the one that the shop has had longest, whose
 * prices and prepaid money are known, and not one that was opened anew by mistake.
 */
export const findCustomerByName = (customers: readonly Customer[], name: string): Customer | undefined =>
  byName(customers).get(name.trim());

const byId = rememberLast(
  (customers: readonly Customer[]): ReadonlyMap<string, Customer> =>
    new Map(customers.map((customer) => [customer.id, customer])),
);

type ForCustomer = Partial<Pick<Order, "customerId">> & Pick<Order, "customerName">;

/** The record of whom an order or a quote is for. */
export const matchedCustomer = (
  customers: readonly Customer[],
  { customerId = "", customerName }: ForCustomer,
): Customer | undefined => byId(customers).get(customerId) ?? findCustomerByName(customers, trimmed(customerName));

/** Finds customers who were renamed by the names before. */
export const createFormerNames = (customers: readonly Customer[], written: readonly ForCustomer[]) =>
  findRenamed(
    customers,
    written.map(({ customerId = "", customerName }) => [customerId, customerName]),
  );

/** What the customer is called by now. Orders and quotes keep the name that stands on their paper. */
export const customerNameNow = (customers: readonly Customer[], { customerId = "", customerName }: ForCustomer) =>
  trimmed(byId(customers).get(customerId)?.name) || trimmed(customerName);

/**
 * The others that the customer of an order owes for, as the receivables have it: whoever has one name owes together. Those who
 * gave no name are not one customer.
 */
export function otherDebts(
  order: ForCustomer & Pick<Order, "id">,
  orders: readonly Order[],
  customers: readonly Customer[],
): readonly Order[] {
  const name = customerNameNow(customers, order);
  if (!name || name === WALK_IN) return [];
  return orders.filter(
    (other) => other.id !== order.id && isUnpaid(other) && customerNameNow(customers, other) === name,
  );
}

/** What they come to. */
export const otherDebt = (...args: Parameters<typeof otherDebts>): Money =>
  sumMoney(otherDebts(...args), ({ unpaidAmount }) => unpaidAmount);

/** Equal for two entries that mean the same person. */
export const contactKey = ({ name, phone, dept }: Pick<CustomerContact, "name" | "phone" | "dept">) =>
  `${name}|${phone}|${dept}`;

/** All named contacts of both lists. Of two for the same person the later one counts, in the place of the earlier. */
export const mergeContacts = (
  before: readonly CustomerContact[] = [],
  added: readonly CustomerContact[] = [],
): CustomerContact[] => [
  ...new Map(
    [...before, ...added].filter(({ name }) => trimmed(name)).map((contact) => [contactKey(contact), contact]),
  ).values(),
];

/** What a movement of prepaid money is called. An opening balance that no file brought was typed, or corrects one. */
export const prepayLabel = ({ kind, opening, importSource, reverses }: Prepay): string =>
  reverses ? "冲正" : opening && !importSource ? "期初预存" : labelOf(PREPAY_KIND_LABELS, kind);

/** What is said when a customer is kept beside another one of the same name; empty where there is none. */
export function adviseNamesake({ id, name }: Customer, customers: readonly Customer[]): string {
  const hasNamesake = customers.some((other) => other.id !== id && trimmed(other.name) === trimmed(name));
  return hasNamesake ? "；还有同名客户，应收账款会合在一起，建议改个能区分的名称" : "";
}
