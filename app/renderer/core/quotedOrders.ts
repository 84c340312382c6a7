import { rememberLast } from "./basics/rememberLast";
import { wasNeverMade } from "./orderMath";
import type { Order } from "./records/order";

/** The order that was made of each quote, by the quote's id: the first one where there are several. A cancelled one is none. */
export const ordersOfQuotes = rememberLast((orders: readonly Order[]): ReadonlyMap<string, Order> => {
  const found = new Map<string, Order>();
  for (const order of orders) {
    const { quoteId, createdAt } = order;
    const isFirst = quoteId && createdAt < (found.get(quoteId)?.createdAt ?? "~");
    if (isFirst && !wasNeverMade(order)) found.set(quoteId, order);
  }
  return found;
});
