import { useState } from "react";
import type { Order } from "../../../core/records/order";
import { useApp } from "../../../state/useApp";

/**
 * The order as it was when its dialog opened, so that nothing is saved over a change that the user has not seen.
 * After a refused save the dialog reads it again.
 */
export function useOpenedOrder(opened: Order): [order: Order, reread: () => void] {
  const { latest } = useApp();
  const [order, setOrder] = useState(opened);
  return [order, () => setOrder(latest("orders", opened.id) ?? order)];
}
