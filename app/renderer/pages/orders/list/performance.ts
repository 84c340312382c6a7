import { orderTotals, performanceAmount, refundedTotal } from "../../../core/orderMath";
import type { Money } from "../../../core/records/common";
import type { Order, OrderItem } from "../../../core/records/order";

// Lines typed by hand carry no rule for the staff's performance pay: somebody decides about them afterwards.

export type PerformanceChoice = Pick<OrderItem, "perfType" | "perfValue">;

export const isUndecided = ({ productId, perfType, perfReviewed }: OrderItem) =>
  !productId && perfType === "none" && !perfReviewed;

export const hasUndecidedLine = (order: Order) => order.items.some(isUndecided);

const performanceOf = ({ qty, amount }: OrderItem, { perfType, perfValue }: PerformanceChoice): Money =>
  performanceAmount(perfType, perfValue, qty, amount);

/**
 * The order with a choice for each undecided line, by its place. Quantity and amount stay as stored: those of imported
 * lines need not follow from one another.
 */
export function assignPerformance(order: Order, choices: ReadonlyMap<number, PerformanceChoice>): Order {
  const items = order.items.map((item, index) => {
    const choice = choices.get(index);
    return choice ? { ...item, ...choice, performance: performanceOf(item, choice), perfReviewed: true } : item;
  });
  // One that was cancelled and paid back still earns nobody anything.
  const { perfAmount } = orderTotals(items, { refundedAmount: refundedTotal(order) });
  return { ...order, items, perfAmount };
}
