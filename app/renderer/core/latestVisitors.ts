import { rememberLast } from "./basics/rememberLast";
import { trimmed } from "./basics/texts";
import { matchedCustomer } from "./customers";
import { isNameBegun, isWholeName, matchCustomer } from "./names/searchText";
import type { Customer } from "./records/customer";
import type { Order } from "./records/order";
import { WALK_IN } from "./vocabulary";

const HISTORY_ORDERS = 200;
const HISTORY_VISITORS = 40;

/** Somebody who has ordered lately. */
export interface Visitor {
  /** Absent for a name that only orders know. */
  customer?: Customer;
  /** On their orders, the latest first: a customer who was renamed has several. */
  names: readonly string[];
  /** On the latest order that has one. */
  phone: string;
}

/**
 * The latest visitors first, customers of the archive by their id and others by their name. The shop's list has its latest
 * orders first.
 */
export const recentVisitors = rememberLast(
  (orders: readonly Order[], customers: readonly Customer[]): ReadonlyMap<string, Visitor> => {
    const visitors = new Map<string, Visitor>();
    for (const order of orders.slice(0, HISTORY_ORDERS)) {
      const name = trimmed(order.customerName);
      if (!name || name === WALK_IN) continue;
      const customer = matchedCustomer(customers, order);
      const key = customer?.id ?? name;
      const { names, phone } = visitors.get(key) ?? { names: [], phone: "" };
      visitors.set(key, {
        customer,
        names: names.includes(name) ? names : [...names, name],
        phone: phone || order.customerPhone,
      });
    }
    return new Map([...visitors].slice(0, HISTORY_VISITORS));
  },
);

/** The archive with the latest visitors first: a list of suggestions has room for few. */
const byLastVisit = rememberLast((customers: readonly Customer[], orders: readonly Order[]): readonly Customer[] => {
  const visits = [...recentVisitors(orders, customers).keys()];
  const places = new Map(visits.map((key, place) => [key, place]));
  const placeOf = ({ id, active }: Customer) => (active ? places.get(id) : undefined) ?? visits.length;
  return [...customers].sort((a, b) => placeOf(a) - placeOf(b));
});

/**
 * In which order they are offered for a typed text: whose whole name or initials it is, whose name begins with it, then the
 * latest visitors.
 */
export function customersFor(
  typed: string,
  customers: readonly Customer[],
  orders: readonly Order[],
): readonly Customer[] {
  const latest = byLastVisit(customers, orders);
  if (!typed.trim()) return latest;
  const found = latest.filter((customer) => customer.active && matchCustomer(typed, customer));
  const named = [isWholeName, isNameBegun].flatMap((fits) => found.filter(({ name }) => fits(typed, trimmed(name))));
  return [...new Set([...named, ...latest])];
}
