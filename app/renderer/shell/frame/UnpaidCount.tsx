import { useDeferredValue, useMemo } from "react";
import { isPending, isUnpaid } from "../../core/orderMath";
import type { Order } from "../../core/records/order";
import { useApp } from "../../state/useApp";

/** Those that the user finds in the list of orders, which shows staff no approved ones. */
const countUnpaid = (orders: readonly Order[], isOwner: boolean) =>
  orders.reduce((count, order) => (isUnpaid(order) && (isOwner || isPending(order)) ? count + 1 : count), 0);

/** How many orders are not paid, behind their entry in the menu. A save does not wait until all are counted. */
export function UnpaidCount() {
  const { orders, isOwner } = useApp();
  const counted = useDeferredValue(orders);
  const count = useMemo(() => countUnpaid(counted, isOwner), [counted, isOwner]);
  return count > 0 && <b className="num">{count}</b>;
}
