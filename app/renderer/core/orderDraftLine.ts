import { roundQty, toNumber } from "./basics/numbers";
import { asObject, asText } from "./basics/values";
import { evaluateQtyExpr } from "./orderMath";
import type { Money } from "./records/common";
import type { OrderItem } from "./records/order";

/** What a draft says of one line of the order to be. */
export interface OrderDraftLine
  extends Pick<OrderItem, "productId" | "name" | "category" | "unit" | "spec" | "copies" | "qtyPerCopy" | "remark"> {
  qtyExpr: string;
  /** Null when the draft leaves it to the product. */
  price: Money | null;
  /** Null when the line is sold by its product's unit. */
  productQty: number | null;
  /** Of one unit, where a quote has worked it out; null when it is that of the product. */
  cost: Money | null;
  /** The price is still to be settled: 0 is not what the line costs. */
  isPriceOpen: boolean;
}

/** Null when nothing is said. */
export const readOptionalNumber = (value: unknown): number | null =>
  value == null || value === "" ? null : toNumber(value);

/** One line of a draft that may come from the service. */
export function readDraftLine(value: unknown): OrderDraftLine {
  const line = asObject(value);
  const copies = toNumber(line.copies) || 1;
  const [qty, qtyPerCopy] = [toNumber(line.qty), toNumber(line.qtyPerCopy)];
  const stated = qtyPerCopy || qty / copies || 1;
  // Some drafts name the quantity of all copies where that of one belongs: it must not be multiplied again.
  const isSettled = qty > 0 && roundQty(copies * qtyPerCopy) === roundQty(qty);
  const typed = asText(line.qtyExpr).trim();
  const isTyped = typed !== "" && (!isSettled || roundQty(toNumber(evaluateQtyExpr(typed)) - qtyPerCopy) === 0);
  const qtyExpr = isTyped ? typed : String(roundQty(stated));
  return {
    productId: asText(line.productId),
    name: asText(line.name),
    category: asText(line.category),
    unit: asText(line.unit),
    spec: asText(line.spec),
    copies,
    // What the user sees is what counts.
    qtyPerCopy: evaluateQtyExpr(qtyExpr) ?? stated,
    qtyExpr,
    price: readOptionalNumber(line.price),
    productQty: readOptionalNumber(line.productQty),
    cost: readOptionalNumber(line.cost),
    isPriceOpen: asText(line.gapKey) !== "" && !toNumber(line.price),
    remark: asText(line.remark),
  };
}
