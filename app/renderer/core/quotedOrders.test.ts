/*
 * Checks which order stands for a quote when several were made of it or the first was cancelled.
 */
import { expect, test } from "vitest";
import { ordersOfQuotes } from "./quotedOrders";
import type { Order } from "./records/order";
import { order, refund } from "./records/samples/order";

test("a quote is known by its first order, unless that one was cancelled and paid back", () => {
  const made = (day: string, fields: Partial<Order> = {}) =>
    order({ id: day, quoteId: "qte_1", totalAmount: 90, grossAmount: 90, createdAt: `${day} 10:00:00`, ...fields });
  const refunds = [refund({ amount: 30 })];
  // Nothing is left to charge and the 30 received went back, so this order is passed over though
  // it is the earliest.
  const cancelled = made("2025-03-01", { totalAmount: 0, grossAmount: 0, receivedAmount: 30, refunds });
  const madeOf = (...orders: Order[]) => ordersOfQuotes(orders).get("qte_1")?.id;
  // The later order is handed in first, so the result must come from `createdAt` and not from the
  // place in the list.
  expect([madeOf(cancelled), madeOf(cancelled, made("2025-03-09"), made("2025-03-05"))]).toEqual([
    undefined,
    "2025-03-05",
  ]);
});
