import { computeOrderItem } from "./orderMath";
import type { Money } from "./records/common";
import type { Order, OrderItem } from "./records/order";
import type { Product } from "./records/product";

/** The line that a new order begins with. */
export const createBlankOrderItem = (): OrderItem =>
  computeOrderItem({
    productId: "",
    name: "",
    category: "其他服务",
    unit: "张",
    spec: "",
    copies: 1,
    qtyPerCopy: 1,
    qtyExpr: "1",
    qty: 0,
    price: 0,
    cost: 0,
    amount: 0,
    perfType: "none",
    perfValue: 0,
    performance: 0,
    imageId: "",
    imageQuery: "",
    remark: "",
  });

/** A line for the product, at its own price unless another one is given. */
export function orderItemFromProduct(product: Product, price?: Money | null): OrderItem {
  const { id, name, category, unit, spec, cost, perfType, perfValue } = product;
  return computeOrderItem({
    ...createBlankOrderItem(),
    productId: id,
    name,
    category,
    unit,
    spec,
    cost,
    perfType,
    perfValue,
    price: price ?? product.price,
    imageQuery: name,
  });
}

/** What an order was about, for one cell: the names of its lines as far as they fit, else its project; empty without both. */
export function workSummary({ items, projectName }: Pick<Order, "items" | "projectName">, maxLength: number): string {
  const names = (items ?? [])
    .map(({ name }) => name)
    .filter(Boolean)
    .join("、");
  return (names.length > maxLength ? `${names.slice(0, maxLength)}…` : names) || projectName || "";
}
