import { useMemo } from "react";
import { countMatches } from "../../core/basics/listChange";
import { isPending, isUnpaid } from "../../core/orderMath";
import type { Order } from "../../core/records/order";
import { useApp } from "../../state/useApp";

/** How many orders are not paid, behind their entry in the menu: those that the user finds in the list of orders. */
export function UnpaidCount() {
  const { orders, isOwner } = useApp();
  // The list shows staff no approved ones.
  const countUnpaid = useMemo(
    () => countMatches((order: Order) => isUnpaid(order) && (isOwner || isPending(order))),
    [isOwner],
  );
  const count = countUnpaid(orders);
  return count > 0 && <b className="num">{count}</b>;
}
