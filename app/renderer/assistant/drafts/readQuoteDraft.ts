import { toNumber } from "../../core/numbers";
import type { Money } from "../../core/records/common";
import { asObject, asText, isPlainObject } from "../../core/values";
import { type PriceOverride, readPriceOverride } from "../protocol/orderDrafts";
import type { QuoteDraft, QuoteDraftItem } from "./quoteDraft";

export interface QuoteDraftLine extends Omit<QuoteDraftItem, "price" | "amount"> {
  /** Null when the draft leaves it to the product. */
  price: Money | null;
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
  const { productId, group, name, spec, unit, qty, price } = asObject(value);
  return {
    productId: asText(productId),
    group: asText(group),
    name: asText(name),
    spec: asText(spec),
    unit: asText(unit),
    qty: toNumber(qty),
    price: price == null || price === "" ? null : toNumber(price),
  };
}
