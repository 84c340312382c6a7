import { canonicalJson } from "../../core/basics/canonicalJson";
import { roundMoney, toNumber } from "../../core/basics/numbers";
import { byLatestDay, trimmed } from "../../core/basics/texts";
import type { Money } from "../../core/records/common";
import type { Product } from "../../core/records/product";
import type { Purchase, PurchaseItem, StockLine, StockUpdate } from "../../core/records/purchasing";
import { isSameUnit } from "../../core/units";
import { tryUntilTaken } from "../../state/refusedChange";

// What a purchase brings to the shop's products: stock and cost are booked once, however often it is saved, and an update
// that broke off goes on where it stopped, also on another day.

type FindProduct = (id: string) => Product | undefined;
type Goods = Pick<Purchase, "items" | "stockUpdates">;

/** As many purchases may follow on the same product before one that broke off is finished. */
const MOST_MARKS = 20;

const quantityOf = (lines: readonly StockLine[]) => lines.reduce((sum, { qty }) => sum + toNumber(qty), 0);

/** The cost of the last line that is new or has another cost than before. What came free of charge sets none. */
function changedCost(lines: readonly StockLine[], before: readonly StockLine[]): Money | undefined {
  const known = before.map(({ unitCost }) => unitCost);
  let cost: Money | undefined;
  for (const { unitCost } of lines) {
    const place = known.indexOf(unitCost);
    if (place >= 0) known.splice(place, 1);
    else if (unitCost !== 0) cost = unitCost;
  }
  return cost;
}

/** What the product holds of the purchase, and what it is to hold. */
interface ComparedStock {
  held: StockLine[];
  wanted: StockLine[];
}

function compareStock({ items, stockUpdates = [] }: Goods, id: string, product: Product | undefined): ComparedStock {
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

/** Added to the stock; below 0 when the purchase brings less than was booked. */
const openQuantity = ({ held, wanted }: ComparedStock) => roundMoney(quantityOf(wanted) - quantityOf(held));

/** Whether the product still lacks something of the purchase. */
function isOpen(purchase: Goods, product: Product): boolean {
  const compared = compareStock(purchase, product.id, product);
  return openQuantity(compared) !== 0 || changedCost(compared.wanted, compared.held) !== undefined;
}

/** The products that lack something of the purchase. Those that are gone do not. */
const openProducts = (purchase: Goods, find: FindProduct): Product[] =>
  productIdsOf(purchase)
    .map(find)
    .filter((product) => product !== undefined)
    .filter((product) => isOpen(purchase, product));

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

/** What the last of these lines that brought goods for money has paid for them. */
const costIn = (lines: readonly StockLine[], { id, unit }: Product): Money | undefined =>
  lines
    .filter((line) => line.productId === id && line.qty > 0 && line.unitCost !== 0 && isSameUnit(line.unit, unit))
    .at(-1)?.unitCost;

/** The latest other delivery of the product. */
const latestDelivery = (purchase: Purchase, product: Product, purchases: readonly Purchase[]) =>
  purchases
    .filter(({ id }) => id !== purchase.id)
    .map(({ date, createdAt, items, stockUpdates }) => ({
      ...{ date, createdAt },
      cost: costIn(stockUpdates?.at(-1)?.lines ?? items, product),
    }))
    .filter(({ cost }) => cost !== undefined)
    .sort(byLatestDay)[0];

/** What the product costs once it holds `wanted` of the purchase in place of `held`. */
function costAfter(
  purchase: Purchase,
  product: Product,
  { held, wanted }: ComparedStock,
  purchases: readonly Purchase[],
): Pick<Product, "cost" | "costBefore"> {
  const { cost, costBefore } = product;
  const other = latestDelivery(purchase, product, purchases);
  // An older delivery that is entered, corrected or deleted leaves the cost of a later one.
  if (other && other.date > purchase.date) return { cost };
  const isOfPurchase = cost === costIn(held, product);
  const changed = changedCost(wanted, held);
  if (changed !== undefined) {
    return isOfPurchase || cost === other?.cost ? { cost: changed } : { cost: changed, costBefore: cost };
  }
  // The goods were others, or went back. A cost that somebody has entered since stays.
  const before = isOfPurchase ? (costIn(wanted, product) ?? other?.cost ?? costBefore) : undefined;
  return { cost: before ?? cost };
}

interface ProductStore {
  /** All of the shop. */
  purchases: readonly Purchase[];
  /** The product as it is stored now. */
  find: FindProduct;
  saveProduct: (product: Product, base: Product, isRepeated?: boolean) => Promise<unknown>;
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
  const book = async (id: string) => {
    const product = find(id);
    if (!product || !isOpen(purchase, product)) return;
    const compared = compareStock(purchase, id, product);
    const stock = roundMoney(toNumber(product.stock) + openQuantity(compared));
    const stockMarks = [update.mark, ...(product.stockMarks ?? [])].slice(0, MOST_MARKS);
    const cost = costAfter(purchase, product, compared, purchases);
    await saveProduct({ ...product, stock, stockMarks, ...cost }, product, true);
  };
  // A colleague may book a delivery of the same goods in the same moment.
  for (const { id } of openProducts(purchase, find)) await tryUntilTaken(() => book(id));
  await markStocked(purchase.id, update.mark);
}

/** Once the purchase is deleted, its goods cost what they did without it. Their stock stays. */
export async function takeBackCosts(
  purchase: Purchase,
  { purchases, find, saveProduct }: Omit<ProductStore, "markStocked">,
): Promise<void> {
  for (const id of productIdsOf(purchase)) {
    const product = find(id);
    if (!product) continue;
    const { held } = compareStock(purchase, id, product);
    const { cost } = costAfter(purchase, product, { held, wanted: [] }, purchases);
    if (cost !== product.cost) await saveProduct({ ...product, cost }, product);
  }
}

/** The product's unit when the line counts in another, such as boxes: it then changes neither stock nor cost. */
export const otherUnitOf = ({ unit }: PurchaseItem, product: Product | undefined): string | undefined =>
  product && !isSameUnit(unit, product.unit) ? product.unit : undefined;

export interface DearLine {
  /** Its place, from 0. */
  line: number;
  item: PurchaseItem;
  /** What the shop takes for it. */
  price: Money;
}

/** So many times its price, or what it has cost so far, makes nobody wonder. */
const USUAL_COST = 2;

/** The lines that would set a cost far above the price: paper that was entered as the print on it. */
export const findDearLines = (items: readonly PurchaseItem[], find: FindProduct): DearLine[] =>
  items.flatMap((item, line) => {
    const product = find(item.productId);
    const [price, cost] = [toNumber(product?.price), toNumber(product?.cost)];
    const isBooked = item.qty > 0 && !otherUnitOf(item, product);
    return isBooked && price > 0 && item.unitCost > USUAL_COST * Math.max(price, cost) ? { line, item, price } : [];
  });

/** Why lines change neither stock nor cost, each with its number. */
export const linesLeftOut = (items: readonly PurchaseItem[], find: FindProduct): string[] =>
  items.flatMap((item, index) => {
    const product = find(item.productId);
    const unit = otherUnitOf(item, product);
    if (unit) return [`第 ${index + 1} 行按「${item.unit}」进货，货品按「${unit}」计`];
    return product || !trimmed(item.name) ? [] : [`第 ${index + 1} 行「${trimmed(item.name)}」不在货品库`];
  });
