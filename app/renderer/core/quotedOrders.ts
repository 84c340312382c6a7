import { rememberLast } from "./basics/rememberLast";
import type { Order } from "./records/order";

/** The order that was made of each quote, by the quote's id: the first one where there are several. */
export const ordersOfQuotes = rememberLast((orders: readonly Order[]): ReadonlyMap<string, Order> => {
  const found = new Map<string, Order>();
  for (const order of orders) {
    const { quoteId, createdAt } = order;
    if (quoteId && createdAt < (found.get(quoteId)?.createdAt ?? "~")) found.set(quoteId, order);
  }
  return found;
});
