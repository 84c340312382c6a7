import { netReceived } from "../core/orderMath";
import type { Order } from "../core/records/order";
import { MONEY_EPSILON, PAY_STATUS_LABELS } from "../core/vocabulary";

/** The payment tag of the dashboard's order list. The order list page colours its own by other rules. */
export function orderPayTag(order: Pick<Order, "unpaidAmount" | "receivedAmount" | "refunds">): {
  cls: "ok" | "info" | "bad";
  text: string;
} {
  if (order.unpaidAmount <= MONEY_EPSILON) return { cls: "ok", text: PAY_STATUS_LABELS.paid };
  if (netReceived(order) > 0) return { cls: "info", text: PAY_STATUS_LABELS.partial };
  return { cls: "bad", text: PAY_STATUS_LABELS.unpaid };
}
