import { nowDateTime } from "../core/basics/dates";
import { hasExcess, recomputeOrderPayment } from "../core/orderMath";
import type { Order } from "../core/records/order";
import { COUNTERS, isSameContent } from "./recordEdits";

// What was typed into an order without a line, and what somebody else has taken for it or written on it meanwhile.

/** They say nothing about the money. */
const TEXTS = ["customerPhone", "contact", "taskName", "projectName", "requirement", "deliveryAt", "remark"] as const;

/** What the goods cost: it goes together. */
const PRICE = [
  "items",
  "discountRate",
  "discountAmount",
  "grossAmount",
  "totalAmount",
  "costAmount",
  "perfAmount",
] as const;

/** What a payment changes. */
const PAYMENT = [
  "payments",
  "receivedAmount",
  "unpaidAmount",
  "status",
  "payMethod",
  "accountId",
  "mostReceived",
  "mostCash",
  "updatedAt",
  ...COUNTERS,
];

const pick = (order: Partial<Order>, fields: readonly (keyof Order)[]): Partial<Order> =>
  Object.fromEntries(fields.filter((field) => field in order).map((field) => [field, order[field]]));

const isSame = (one: Partial<Order>, other: Partial<Order>, fields: readonly (keyof Order)[]) =>
  isSameContent(pick(one, fields), pick(other, fields), []);

/** The newer copy with what was typed on `mine` since `base`, as far as nobody else has changed just that. */
export function retype(theirs: Order, mine: Partial<Order>, base: Partial<Order>): Order {
  // Approved, invoiced, refunded or given to another customer, it is no longer the order that was typed in.
  if (!isSameContent(theirs, base, [...PAYMENT, ...TEXTS, ...PRICE])) return theirs;
  const free = TEXTS.filter((field) => isSame(theirs, base, [field]) && !isSame(mine, base, [field]));
  const written = free.length > 0 ? { ...theirs, ...pick(mine, free), updatedAt: nowDateTime() } : theirs;
  const isPriceFree = isSame(theirs, base, PRICE) && isSame(mine, base, ["wipeAmount"]);
  if (isSame(mine, base, PRICE) || !isPriceFree) return written;
  const priced = { ...written, ...pick(mine, PRICE) };
  return hasExcess(priced) ? written : recomputeOrderPayment(priced, {});
}
