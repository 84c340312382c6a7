import { parseDate } from "../../core/basics/dates";
import { normalizeDiscountRate, roundMoney, roundQty, toNumber } from "../../core/basics/numbers";
import { asObject, asText, isPlainObject } from "../../core/basics/values";
import { readOptionalNumber } from "../../core/orderDraftLine";
import { evaluateQtyExpr } from "../../core/orderMath";
import { blankQuoteItem, quoteItemFromProduct, withQuantity } from "../../core/quoteLines";
import { computeQuoteItem } from "../../core/quoteMath";
import type { Money } from "../../core/records/common";
import type { Product } from "../../core/records/product";
import type { QuoteItem } from "../../core/records/quote";
import { type PriceOverride, readPriceOverride } from "../../parts/handoff/orderDrafts";
import type { QuoteDraft, QuoteDraftItem } from "./quoteDraft";

export interface QuoteDraftLine extends Omit<QuoteDraftItem, "price" | "amount" | "productQty" | "qtyExpr" | "copies"> {
  /** Not where only the quantity is known. */
  qtyExpr?: string;
  copies?: number;
  /** Null when the draft leaves it to the product. */
  price: Money | null;
  /** Null when the line is sold by its product's unit. */
  productQty: number | null;
}

/** What the quote editor takes from a draft; a missing text is empty. */
export interface QuoteDraftForm extends Pick<QuoteDraft, "title" | "customerName" | "validUntil" | "remark"> {
  items: QuoteDraftLine[];
  priceOverride?: PriceOverride;
  /** The customer's agreed rate, where it is taken off the lines. */
  discountRate?: number;
}

/** Reads a draft that may come from the service; null when there is none. */
export function readQuoteDraft(payload: unknown): QuoteDraftForm | null {
  if (!isPlainObject(payload)) return null;
  const { title, customerName, items } = payload;
  const priceOverride = readPriceOverride(payload.priceOverride);
  return {
    title: asText(title),
    customerName: asText(customerName),
    items: Array.isArray(items) ? items.map(readLine) : [],
    ...(payload.discountRate !== undefined && { discountRate: normalizeDiscountRate(payload.discountRate) }),
    ...(priceOverride && { priceOverride }),
    ...(payload.remark !== undefined && { remark: asText(payload.remark) }),
    ...(parseDate(asText(payload.validUntil)) && { validUntil: asText(payload.validUntil) }),
  };
}

function readLine(value: unknown): QuoteDraftLine {
  const { productId, group, name, spec, unit, qty, price, productQty, qtyExpr, copies } = asObject(value);
  return {
    productId: asText(productId),
    group: asText(group),
    name: asText(name),
    spec: asText(spec),
    unit: asText(unit),
    qty: toNumber(qty),
    qtyExpr: asText(qtyExpr),
    copies: toNumber(copies),
    price: readOptionalNumber(price),
    productQty: readOptionalNumber(productQty),
  };
}

/** The product's own description, with what is to be written on it. */
const toldSpec = (spec: string, { name, spec: known }: Product) =>
  spec.startsWith(known) || (spec && known === name) ? spec : known;

/** The line with its quantity as it was told, or as one piece where only the sum is known. */
function asCounted(line: QuoteItem, { qty, qtyExpr = "", copies = 0 }: QuoteDraftLine): QuoteItem {
  const qtyPerCopy = evaluateQtyExpr(qtyExpr) ?? 0;
  return qtyExpr !== "" && roundQty(qtyPerCopy * copies) === roundQty(qty)
    ? computeQuoteItem({ ...line, copies, qtyPerCopy, qtyExpr })
    : withQuantity(line, qty);
}

/** The draft's lines as quote lines. A line whose product is gone is left out, as is one that names nothing. */
export function draftItemsToQuoteItems(
  { items }: Pick<QuoteDraftForm, "items">,
  products: readonly Product[],
): QuoteItem[] {
  const productsById = new Map(products.map((product) => [product.id, product]));
  return items.flatMap((drafted) => {
    const { productId, group, name, spec, unit, price, productQty } = drafted;
    const product = productsById.get(productId);
    if (product) {
      const line = quoteItemFromProduct(product, group, price);
      if (productQty === null) return asCounted({ ...line, spec: toldSpec(spec, product) }, drafted);
      const cost = roundMoney(product.cost * productQty);
      return asCounted({ ...line, spec: spec || product.spec, unit: unit || product.unit, cost }, drafted);
    }
    if (productId || !name) return [];
    const typed = { name, spec, unit, price: price ?? 0, imageQuery: name };
    return asCounted({ ...blankQuoteItem(group || "门头制作"), ...typed }, drafted);
  });
}
