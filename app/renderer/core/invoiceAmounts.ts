import { roundMoney, toNumber } from "./basics/numbers";
import { netReceived, refundedTotal } from "./orderMath";
import type { Money } from "./records/common";
import type { Order } from "./records/order";

/** What an invoice is due for: the order, or what the customer pays of it once money went back. */
export const amountToInvoice = (order: Order): Money =>
  refundedTotal(order) > 0
    ? Math.min(order.totalAmount, roundMoney(netReceived(order) + order.unpaidAmount))
    : toNumber(order.totalAmount);

/** An invoice may be over a part of the order. Over more than is due is one whose order was corrected or refunded afterwards. */
export const excessOf = (order: Order): Money => roundMoney(toNumber(order.invoiceAmount) - amountToInvoice(order));
