import { roundMoney, toNumber } from "../../core/numbers";
import type { Money } from "../../core/records/common";
import type { Product } from "../../core/records/product";
import type { PurchaseItem } from "../../core/records/purchasing";
import { isSameUnit } from "../../core/units";
import { isSameChange } from "../../state/recordEdits";

// What a purchase brings to the shop's products: stock and cost are booked once, however often it is saved.

/** Booked lines by product. */
type BookedLines = ReadonlyMap<string, readonly PurchaseItem[]>;

interface StockBooking {
  productId: string;
  /** Added to the stock; below 0 when the purchase brings less than was booked. */
  quantity: number;
  /** The product's new cost; absent when it stays. */
  cost?: Money;
}

type FindProduct = (id: string) => Product | undefined;

function linesByProduct(items: readonly PurchaseItem[]): BookedLines {
  const lines = new Map<string, PurchaseItem[]>();
  for (const item of items) {
    if (item.productId) lines.set(item.productId, [...(lines.get(item.productId) ?? []), item]);
  }
  return lines;
}

const quantityOf = (items: readonly PurchaseItem[]) => items.reduce((sum, { qty }) => sum + toNumber(qty), 0);

/** The cost of the last line that is new or has another cost than before. */
function changedCost(items: readonly PurchaseItem[], before: readonly PurchaseItem[]): Money | undefined {
  const known = before.map(({ unitCost }) => unitCost);
  let cost: Money | undefined;
  for (const { unitCost } of items) {
    const place = known.indexOf(unitCost);
    if (place >= 0) known.splice(place, 1);
    else cost = unitCost;
  }
  return cost;
}

/** What is still to be booked, once for each product. Products that are gone are left out. */
function openBookings(items: readonly PurchaseItem[], booked: BookedLines, find: FindProduct): StockBooking[] {
  const lines = linesByProduct(items);
  return [...new Set([...lines.keys(), ...booked.keys()])].flatMap((productId): StockBooking[] => {
    const product = find(productId);
    if (!product) return [];
    const [now = [], before = []] = [lines, booked].map((each) =>
      (each.get(productId) ?? []).filter(({ unit }) => isSameUnit(unit, product.unit)),
    );
    const quantity = roundMoney(quantityOf(now) - quantityOf(before));
    const cost = changedCost(now, before);
    return quantity === 0 && cost === undefined ? [] : [{ productId, quantity, cost }];
  });
}

const bookProduct = (product: Product, { quantity, cost = product.cost }: StockBooking): Product => ({
  ...product,
  stock: roundMoney(toNumber(product.stock) + quantity),
  cost,
});

interface ProductStore {
  /** The product as it is stored now. */
  find: FindProduct;
  saveProduct: (product: Product, base: Product) => Promise<unknown>;
}

/**
 * Remembers for one editor what of its purchase is booked: of a stored one the lines with which it was opened, of a new
 * one none. Each call books what has changed since, and after a failure the next one goes on where it stopped.
 */
export function createStockBooker(opened: readonly PurchaseItem[] = []) {
  let booked = linesByProduct(opened);
  const markBooked = (productId: string, items: readonly PurchaseItem[]) => {
    booked = new Map(booked).set(productId, linesByProduct(items).get(productId) ?? []);
  };
  let tries: { product: Product; items: readonly PurchaseItem[] }[] = [];

  return async (items: readonly PurchaseItem[], { find, saveProduct }: ProductStore): Promise<void> => {
    // Of a save that failed, only the answer may have been lost: the product has come in as it was sent.
    const arrived = tries.filter(({ product }) => isSameChange(product as never, find(product.id) as never));
    for (const { product, items: sent } of arrived) markBooked(product.id, sent);
    for (const booking of openBookings(items, booked, find)) {
      const base = find(booking.productId);
      if (!base) continue;
      const product = bookProduct(base, booking);
      tries.push({ product, items });
      await saveProduct(product, base);
      tries = tries.filter((each) => each.product.id !== product.id);
      markBooked(product.id, items);
    }
  };
}

/** The product's unit when the line counts in another, such as boxes: it then changes neither stock nor cost. */
export const otherUnitOf = ({ unit }: PurchaseItem, product: Product | undefined): string | undefined =>
  product && !isSameUnit(unit, product.unit) ? product.unit : undefined;
