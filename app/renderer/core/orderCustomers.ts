import { nowDateTime } from "./dates";
import { newId } from "./ids";
import type { Customer } from "./records/customer";
import type { Order } from "./records/order";
import { trimmed } from "./texts";
import { WALK_IN } from "./vocabulary";

// Orders carry their customer's name as typed; the archive finds them by it.

/** New customer records for the names on orders that the archive lacks, with the newest phone and contacts. */
export function buildCustomersFromOrders(orders: readonly Order[], customers: readonly Customer[]): Customer[] {
  const known = new Set(customers.map(({ name }) => trimmed(name)));
  const found = new Map<string, { phone: string; contacts: Set<string> }>();
  const newestFirst = orders
    .slice()
    .sort((a, b) => (b.createdAt < a.createdAt ? -1 : Number(b.createdAt > a.createdAt)));
  for (const { customerName, customerPhone, contact } of newestFirst) {
    const name = trimmed(customerName);
    if (!name || name === WALK_IN || known.has(name)) continue;
    const entry = found.get(name) ?? { phone: "", contacts: new Set() };
    entry.phone ||= customerPhone;
    if (contact?.trim()) entry.contacts.add(contact.trim());
    found.set(name, entry);
  }
  const now = nowDateTime();
  return [...found].map(
    ([
      name,
      {
        phone,
        contacts: [contact = "", ...others],
      },
    ]) => ({
      id: newId("cus"),
      code: "",
      name,
      level: "normal",
      discountRate: 100,
      creditLimit: 0,
      creditDays: 30,
      group: "",
      tags: [],
      contact,
      contacts: others.map((other) => ({ id: newId("ct"), name: other, phone: "", dept: "", duty: "", remark: "" })),
      phone,
      address: "",
      invoiceTitle: "",
      taxNo: "",
      active: true,
      remark: "由历史单据自动建立",
      createdAt: now,
      updatedAt: now,
    }),
  );
}

/**
 * The customer that each order belongs to by its name, where it does not point there yet: order id to customer id. An
 * order of one of several customers with the same name stays with the one that was chosen.
 */
export function findCustomerLinks(orders: readonly Order[], customers: readonly Customer[]): Map<string, string> {
  const names = new Map(customers.map(({ id, name }) => [id, trimmed(name)]));
  const ids = new Map(customers.map(({ id, name }) => [trimmed(name), id]));
  const links = new Map<string, string>();
  for (const { id, customerId, customerName } of orders) {
    const name = trimmed(customerName);
    const found = ids.get(name);
    if (name && found && names.get(customerId) !== name) links.set(id, found);
  }
  return links;
}
