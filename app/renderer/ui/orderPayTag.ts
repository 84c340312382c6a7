import { netReceived, payStatusOf } from "../core/orderMath";
import type { Order } from "../core/records/order";
import { labelOf, PAY_STATUS_LABELS, type PayStatus } from "../core/vocabulary";

const COLORS = { paid: "ok", partial: "warn", unpaid: "bad" } as const;

export const payTag = (status: PayStatus) => ({ cls: COLORS[status], text: labelOf(PAY_STATUS_LABELS, status) });

/** The payment tag of the dashboard's order list. The order list page colours its own by other rules. */
export const orderPayTag = (order: Pick<Order, "unpaidAmount" | "receivedAmount" | "refunds">) =>
  payTag(payStatusOf({ unpaid: order.unpaidAmount, paid: netReceived(order) }));
