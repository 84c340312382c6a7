import { canonicalJson } from "../../core/basics/canonicalJson";
import { roundMoney, toNumber } from "../../core/basics/numbers";
import { trimmed } from "../../core/basics/texts";
import type { Money } from "../../core/records/common";
import type { Product } from "../../core/records/product";
import type { Purchase, PurchaseItem, StockLine, StockUpdate } from "../../core/records/purchasing";
import { isSameUnit } from "../../core/units";

// What a purchase brings to the shop's products: stock and cost are booked once, however often it is saved, and an update
// that broke off goes on where it stopped, also on another day.

interface StockBooking {
  /** Added to the stock; below 0 when the purchase brings less than was booked. */
  quantity: number;
  /** The product's new cost; absent when it stays. */
  cost?: Money;
}

type FindProduct = (id: string) => Product | undefined;
type Goods = Pick<Purchase, "items" | "stockUpdates">;

/** As many purchases may follow on the same product before one that broke off is finished. */
const MOST_MARKS = 20;

const quantityOf = (lines: readonly StockLine[]) => lines.reduce((sum, { qty }) => sum + toNumber(qty), 0);

/** The cost of the last line that is new or has another cost than before. */
function changedCost(lines: readonly StockLine[], before: readonly StockLine[]): Money | undefined {
  const known = before.map(({ unitCost }) => unitCost);
  let cost: Money | undefined;
  for (const { unitCost } of lines) {
    const place = known.indexOf(unitCost);
    if (place >= 0) known.splice(place, 1);
    else cost = unitCost;
  }
  return cost;
}

/** What the product holds of the purchase, and what it is to hold. */
function compareStock({ items, stockUpdates = [] }: Goods, id: string, product: Product | undefined) {
  const isInUnit = ({ unit }: StockLine) => !product || isSameUnit(unit, product.unit);
  const lines = items
    .filter(({ productId }) => productId === id)
    .map(({ productId, unit, qty, unitCost }): StockLine => ({ productId, unit, qty, unitCost }));
  const latest = stockUpdates.filter(({ mark }) => !mark || product?.stockMarks?.includes(mark)).at(-1);
  // Older purchases do not say what is booked: all of it.
  const held = latest ? latest.lines.filter(({ productId }) => productId === id) : lines.filter(isInUnit);
  // Where the product's unit has got another name since, lines in the old one stay as they were booked.
  const renamed = held.filter((line) => !isInUnit(line) && lines.some(({ unit }) => isSameUnit(unit, line.unit)));
  return { held, wanted: [...lines.filter(isInUnit), ...renamed] };
}

const productIdsOf = ({ items, stockUpdates = [] }: Goods) => [
  ...new Set([items, ...stockUpdates.map(({ lines }) => lines)].flat().flatMap(({ productId }) => productId || [])),
];

/** All that the products are to hold of the purchase. */
const wantedLines = (purchase: Goods, find: FindProduct): StockLine[] =>
  productIdsOf(purchase).flatMap((id) => compareStock(purchase, id, find(id)).wanted);

/** What the product still lacks of the purchase. */
function openBooking(purchase: Goods, product: Product): StockBooking | undefined {
  const { held, wanted } = compareStock(purchase, product.id, product);
  const quantity = roundMoney(quantityOf(wanted) - quantityOf(held));
  const cost = changedCost(wanted, held);
  return quantity === 0 && cost === undefined ? undefined : { quantity, cost };
}

/** The products that lack something of the purchase. Those that are gone do not. */
const openProducts = (purchase: Goods, find: FindProduct): Product[] =>
  productIdsOf(purchase)
    .map(find)
    .filter((product) => product !== undefined)
    .filter((product) => openBooking(purchase, product));

/** The latest update, when it is to bring just these goods. */
function begunUpdate(purchase: Goods, find: FindProduct): StockUpdate | undefined {
  const latest = purchase.stockUpdates?.at(-1);
  const isSame = latest?.mark && canonicalJson(latest.lines) === canonicalJson(wantedLines(purchase, find));
  return isSame ? latest : undefined;
}

/** Whether an update of the products by the stored purchase has broken off. */
export const isStockBrokenOff = (purchase: Goods, find: FindProduct): boolean =>
  !!begunUpdate(purchase, find) && openProducts(purchase, find).length > 0;

/** Whether the products were to stay as they are when the purchase was saved. */
export const isStockLeftOut = (purchase: Goods, find: FindProduct): boolean =>
  !begunUpdate(purchase, find) && openProducts(purchase, find).length > 0;

/**
 * The purchase as it is to be saved before its goods are booked: it says what the products hold. `mark` names the update,
 * and is empty when they are to stay as they are.
 */
export function withStockUpdate(
  purchase: Purchase,
  stored: Purchase | null,
  find: FindProduct,
  mark: string,
): Purchase {
  const before = stored?.stockUpdates ?? [{ mark: "", lines: stored ? wantedLines(stored, find) : [] }];
  const goods = { items: purchase.items, stockUpdates: before };
  const lines = wantedLines(goods, find);
  if (openProducts(goods, find).length === 0) return { ...purchase, stockUpdates: [{ mark: "", lines }] };
  const isKept = !mark || begunUpdate(goods, find);
  return { ...purchase, stockUpdates: isKept ? before : [...before, { mark: `${mark}-${before.length}`, lines }] };
}

/** Whether a later delivery has set what the product costs now: an older one that is entered or corrected leaves that. */
const isOutdated = ({ id, date }: Purchase, productId: string, purchases: readonly Purchase[]): boolean =>
  purchases.some(
    (other) =>
      other.date > date &&
      other.id !== id &&
      (other.stockUpdates?.at(-1)?.lines ?? other.items).some((line) => line.productId === productId && line.qty > 0),
  );

interface ProductStore {
  /** All of the shop. */
  purchases: readonly Purchase[];
  /** The product as it is stored now. */
  find: FindProduct;
  saveProduct: (product: Product, base: Product) => Promise<unknown>;
  /** Notes that all of the purchase is booked. */
  markStocked: (id: string, mark: string) => Promise<unknown>;
}

/** Books what the saved purchase says is open. After a failure the next call goes on where this one stopped. */
export async function bookGoods(
  purchase: Purchase,
  { purchases, find, saveProduct, markStocked }: ProductStore,
): Promise<void> {
  const update = begunUpdate(purchase, find);
  if (!update) return;
  for (const { id } of openProducts(purchase, find)) {
    const product = find(id);
    const booking = product && openBooking(purchase, product);
    if (!booking) continue;
    const stock = roundMoney(toNumber(product.stock) + booking.quantity);
    const stockMarks = [update.mark, ...(product.stockMarks ?? [])].slice(0, MOST_MARKS);
    const cost = isOutdated(purchase, id, purchases) ? product.cost : (booking.cost ?? product.cost);
    await saveProduct({ ...product, stock, cost, stockMarks }, product);
  }
  await markStocked(purchase.id, update.mark);
}

/** The product's unit when the line counts in another, such as boxes: it then changes neither stock nor cost. */
export const otherUnitOf = ({ unit }: PurchaseItem, product: Product | undefined): string | undefined =>
  product && !isSameUnit(unit, product.unit) ? product.unit : undefined;

/** Why lines change neither stock nor cost, each with its number. */
export const linesLeftOut = (items: readonly PurchaseItem[], find: FindProduct): string[] =>
  items.flatMap((item, index) => {
    const product = find(item.productId);
    const unit = otherUnitOf(item, product);
    if (unit) return [`第 ${index + 1} 行按「${item.unit}」进货，货品按「${unit}」计`];
    return product || !trimmed(item.name) ? [] : [`第 ${index + 1} 行「${trimmed(item.name)}」不在货品库`];
  });
