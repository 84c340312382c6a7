import { nowDateTime } from "./dates";
import { newId } from "./ids";
import type { Customer, CustomerContact } from "./records/customer";
import type { Order } from "./records/order";
import { trimmed } from "./texts";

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

/** The record of exactly that name; an empty one is nobody's. */
export function findCustomerByName(customers: readonly Customer[], name: string): Customer | undefined {
  const wanted = name.trim();
  return wanted ? customers.find((customer) => trimmed(customer.name) === wanted) : undefined;
}

/** The record of whom an order or a quote is for. */
export const matchedCustomer = (
  customers: readonly Customer[],
  { customerId, customerName }: Pick<Order, "customerId" | "customerName">,
): Customer | undefined =>
  (customerId && customers.find(({ id }) => id === customerId)) || findCustomerByName(customers, customerName);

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
