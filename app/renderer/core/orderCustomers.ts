import { newId } from "./basics/ids";
import { rememberLast } from "./basics/rememberLast";
import { compareTexts, trimmed } from "./basics/texts";
import { prepayBalances } from "./cashFlow";
import { newCustomer } from "./customers";
import type { Customer, Prepay } from "./records/customer";
import type { Order } from "./records/order";
import { MONEY_EPSILON, WALK_IN } from "./vocabulary";

// Orders carry their customer's name as typed. The archive finds by it the orders that point to none of its customers;
// those that do stay where they are, also when the customer has another name by now.

/** The orders whose customer the archive lacks. */
function findUnfiledOrders(orders: readonly Order[], customers: readonly Customer[]): Order[] {
  const ids = new Set(customers.map(({ id }) => id));
  const names = new Set(["", WALK_IN, ...customers.map(({ name }) => trimmed(name))]);
  return orders.filter(({ customerId, customerName }) => !ids.has(customerId) && !names.has(trimmed(customerName)));
}

/** New customer records for the names on orders that the archive lacks, with the newest phone and contacts. */
export function buildCustomersFromOrders(orders: readonly Order[], customers: readonly Customer[]): Customer[] {
  const found = new Map<string, { phone: string; contacts: Set<string> }>();
  const newestFirst = findUnfiledOrders(orders, customers).sort((a, b) => compareTexts(b.createdAt, a.createdAt));
  for (const { customerName, customerPhone, contact } of newestFirst) {
    const name = trimmed(customerName);
    const entry = found.get(name) ?? { phone: "", contacts: new Set() };
    entry.phone ||= customerPhone;
    if (contact?.trim()) entry.contacts.add(contact.trim());
    found.set(name, entry);
  }
  return [...found].map(
    ([
      name,
      {
        phone,
        contacts: [contact = "", ...others],
      },
    ]) => ({
      ...newCustomer(),
      name,
      contact,
      contacts: others.map((other) => ({ id: newId("ct"), name: other, phone: "", dept: "", duty: "", remark: "" })),
      phone,
      remark: "由历史单据自动建立",
    }),
  );
}

/**
 * Customers that are gone while their prepaid money is still here: it came in when another computer was deleting them.
 * They come back under their old id, so that the money is theirs again.
 */
export function restorePrepaidCustomers(
  prepays: readonly Prepay[],
  orders: readonly Order[],
  customers: readonly Customer[],
): Customer[] {
  const known = new Set(customers.map(({ id }) => id));
  const gone = new Map(
    [...prepays]
      .sort((a, b) => compareTexts(a.createdAt, b.createdAt))
      .flatMap(({ customerId: id, customerName }) => (id && !known.has(id) ? [[id, trimmed(customerName)]] : [])),
  );
  if (gone.size === 0) return [];
  const balances = prepayBalances(prepays, orders);
  return [...gone].flatMap(([id, name]) =>
    (balances.get(id) ?? 0) > MONEY_EPSILON ? [{ ...newCustomer(), id, name, remark: "由预存流水自动恢复" }] : [],
  );
}

/** How many names on orders and prepayments the archive lacks. */
export const countUnfiled = rememberLast(
  (orders: readonly Order[], customers: readonly Customer[], prepays: readonly Prepay[]): number => {
    const restored = restorePrepaidCustomers(prepays, orders, customers);
    const unfiled = findUnfiledOrders(orders, [...customers, ...restored]);
    return restored.length + new Set(unfiled.map(({ customerName }) => trimmed(customerName))).size;
  },
);

/**
 * The customer that each order belongs to by its name, where it points to none: order id to customer id. An order that
 * spent prepaid money stays with a customer who is gone: another one would begin with that money as a debt.
 */
export function findCustomerLinks(orders: readonly Order[], customers: readonly Customer[]): Map<string, string> {
  const known = new Set(customers.map(({ id }) => id));
  // Lists have the newest first: of several of one name the oldest counts, as everywhere.
  const ids = new Map(customers.map(({ id, name }) => [trimmed(name), id]));
  const links = new Map<string, string>();
  for (const { id, customerId, customerName, prepayAmount = 0 } of orders) {
    const name = trimmed(customerName);
    const found = ids.get(name);
    const stays = known.has(customerId) || (customerId && prepayAmount > MONEY_EPSILON);
    if (name && found && !stays) links.set(id, found);
  }
  return links;
}
