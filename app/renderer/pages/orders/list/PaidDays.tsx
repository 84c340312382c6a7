import type { Order } from "../../../core/records/order";
import { useApp } from "../../../state/useApp";
import { tellPaidDays } from "./orderFilters";

/** The payments of an order, and what went back; nothing while nobody has paid. */
export function PaidDays({ order, className }: { order: Order; className?: string }) {
  const { accounts } = useApp();
  const told = tellPaidDays(order, accounts);
  return told && <p className={className}>收款：{told}</p>;
}
