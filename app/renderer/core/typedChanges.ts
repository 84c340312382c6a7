import { buildChangeList } from "./audit";
import { formatPrice, formatQty } from "./basics/numbers";
import type { Order, OrderItem } from "./records/order";

/** What the user types themselves; everything else follows from it. */
const TYPED_FIELDS = [
  "businessDate",
  "customerName",
  "customerPhone",
  "contact",
  "taskName",
  "projectName",
  "requirement",
  "deliveryAt",
  "discountRate",
  "receivedAmount",
  "payMethod",
  "remark",
] as const satisfies readonly (keyof Order)[];

const describeLine = ({ name, qty, unit, price }: OrderItem) =>
  `${name} ${formatQty(qty)} ${unit} × ${formatPrice(price)}`;

/** What a form would have changed on the order, in the user's own words, so that it can be typed again. */
export function describeTyped(opened: Order, typed: Order): string {
  const known = opened.items.map(describeLine);
  const lines = typed.items.map(describeLine).filter((line) => !known.includes(line));
  const fields = buildChangeList(opened, typed, TYPED_FIELDS).map(({ label, to }) => `${label} ${to}`);
  return [...lines, ...fields].join("；");
}
