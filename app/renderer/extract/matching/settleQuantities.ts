import { roundQty } from "../../core/basics/numbers";
import type { Product } from "../../core/records/product";
import type { OrderExtract } from "../orderExtract";
import type { ArchiveMatch } from "./archiveMatch";
import type { MappedOrder } from "./mappedOrder";
import { countInUnit, isAreaUnit, unitWarning } from "./units";

/** Gives lines without a quantity that of their size, where the product is sold by the square metre. */
export function fillAreaQuantities(
  order: MappedOrder,
  extract: Pick<OrderExtract, "items">,
  archive: Pick<ArchiveMatch, "items">,
  products: readonly Product[],
): void {
  for (const [index, item] of order.items.entries()) {
    const product = products.find(({ id }) => id === archive.items[index]?.selectedProductId);
    if (item.quantity.value !== null || !item.pieceSqm || !product || !isAreaUnit(product.unit)) continue;
    const { copies, spec, widthMm, heightMm } = extract.items[index] ?? {};
    const quantity = roundQty((copies || 1) * item.pieceSqm);
    item.quantity = {
      ...item.quantity,
      value: quantity,
      confidence: Math.min(item.confidence || 0.8, 0.8),
      evidence: `${spec || `${widthMm}×${heightMm}mm`} → ${quantity} 平方米`,
    };
    item.unit = { ...item.unit, value: "平方米" };
  }
}

/**
 * Counts each line in the unit that its price is for: a shop's price per square metre must not meet a number of pieces.
 * A price of the document belongs to the document's own unit, and both stay.
 */
export function settleUnits(
  order: MappedOrder,
  archive: Pick<ArchiveMatch, "items">,
  products: readonly Product[],
): void {
  for (const [index, item] of order.items.entries()) {
    const { selectedProductId, priceSource } = archive.items[index] ?? {};
    const product = products.find(({ id }) => id === selectedProductId);
    const { value: qty } = item.quantity;
    if (!product) continue;
    if (qty === null) {
      // A quantity that is still to be typed is meant in the unit of the price.
      if (priceSource !== "document") item.unit = { ...item.unit, value: product.unit };
      continue;
    }
    const unit = item.unit.value ?? "";
    const counted = countInUnit({ qty, unit, pieceSqm: item.pieceSqm }, product.unit);
    if (priceSource === "document") {
      item.unit = { ...item.unit, value: counted === qty ? product.unit : unit || "张" };
      continue;
    }
    if (counted === null) order.warnings.push(`第 ${index + 1} 行${unitWarning(unit, product.unit)}`);
    else if (counted !== qty) {
      const evidence = `${item.quantity.evidence} → ${counted} ${product.unit}`;
      item.quantity = { ...item.quantity, value: counted, evidence };
    }
    item.unit = { ...item.unit, value: product.unit };
  }
}
