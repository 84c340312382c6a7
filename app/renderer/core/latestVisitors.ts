import { rememberLast } from "./basics/rememberLast";
import { trimmed } from "./basics/texts";
import type { Customer } from "./records/customer";
import type { Order } from "./records/order";
import { WALK_IN } from "./vocabulary";

const HISTORY_ORDERS = 200;
const HISTORY_NAMES = 40;

/** Phones by customer name, in the order of their last visit. The shop's list has its latest orders first. */
export const recentCustomers = rememberLast((orders: readonly Order[]): ReadonlyMap<string, string> => {
  const phones = new Map<string, string>();
  for (const { customerName, customerPhone } of orders.slice(0, HISTORY_ORDERS)) {
    const name = trimmed(customerName);
    if (name && name !== WALK_IN) phones.set(name, phones.get(name) || customerPhone);
  }
  return new Map([...phones].slice(0, HISTORY_NAMES));
});

/** The archive with the latest visitors first: a list of suggestions has room for few. */
export const byLastVisit = rememberLast(
  (customers: readonly Customer[], orders: readonly Order[]): readonly Customer[] => {
    const visits = [...recentCustomers(orders).keys()];
    const places = new Map(visits.map((name, place) => [name, place]));
    const placeOf = ({ name, active }: Customer) => (active ? places.get(trimmed(name)) : undefined) ?? visits.length;
    return [...customers].sort((a, b) => placeOf(a) - placeOf(b));
  },
);
