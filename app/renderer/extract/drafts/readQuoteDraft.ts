import { roundMoney, toNumber } from "../../core/basics/numbers";
import { asObject, asText, isPlainObject } from "../../core/basics/values";
import { blankQuoteItem, quoteItemFromProduct, withQuantity } from "../../core/quoteLines";
import type { Money } from "../../core/records/common";
import type { Product } from "../../core/records/product";
import type { QuoteItem } from "../../core/records/quote";
import { type PriceOverride, readOptionalNumber, readPriceOverride } from "../../parts/handoff/orderDrafts";
import type { QuoteDraft, QuoteDraftItem } from "./quoteDraft";

export interface QuoteDraftLine extends Omit<QuoteDraftItem, "price" | "amount" | "productQty"> {
  /** Null when the draft leaves it to the product. */
  price: Money | null;
  /** Null when the line is sold by its product's unit. */
  productQty: number | null;
}

/** What the quote editor takes from a draft; a missing text is empty. */
export interface QuoteDraftForm extends Pick<QuoteDraft, "title" | "customerName"> {
  items: QuoteDraftLine[];
  priceOverride?: PriceOverride;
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
    ...(priceOverride && { priceOverride }),
  };
}

function readLine(value: unknown): QuoteDraftLine {
  const { productId, group, name, spec, unit, qty, price, productQty } = asObject(value);
  return {
    productId: asText(productId),
    group: asText(group),
    name: asText(name),
    spec: asText(spec),
    unit: asText(unit),
    qty: toNumber(qty),
    price: readOptionalNumber(price),
    productQty: readOptionalNumber(productQty),
  };
}

/** The draft's lines as quote lines. A line whose product is gone is left out, as is one that names nothing. */
export function draftItemsToQuoteItems(
  { items }: Pick<QuoteDraftForm, "items">,
  products: readonly Product[],
): QuoteItem[] {
  const productsById = new Map(products.map((product) => [product.id, product]));
  return items.flatMap(({ productId, group, name, spec, unit, qty, price, productQty }) => {
    const product = productsById.get(productId);
    if (product) {
      const line = quoteItemFromProduct(product, group, price);
      if (productQty === null) return withQuantity(line, qty);
      const cost = roundMoney(product.cost * productQty);
      return withQuantity({ ...line, spec: spec || product.spec, unit: unit || product.unit, cost }, qty);
    }
    if (productId || !name) return [];
    const typed = { name, spec, unit, price: price ?? 0, imageQuery: name };
    return withQuantity({ ...blankQuoteItem(group || "门头制作"), ...typed }, qty);
  });
}
