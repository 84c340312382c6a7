import { roundMoney, roundQty } from "../../core/basics/numbers";
import { joinThousands, readNumeral, WRITTEN_NUMBER } from "../../core/basics/numerals";
import { toHalfWidth } from "../../core/basics/texts";
import { evaluateQtyExpr, priceForCustomer } from "../../core/orderMath";
import { figures as recognisers } from "../../core/reading/figures";
import { isA, readPieces } from "../../core/reading/pieces";
import { plainText } from "../../core/reading/plainText";
import { readSentence, type ShopWords } from "../../core/reading/readSentence";
import { isCraft } from "../../core/reading/words";
import type { Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { isSoldByArea, isSoldByLength } from "../../core/sizes";
import { isFigure } from "../drafts/clauses";
import { draftLines } from "../drafts/draftLines";
import { findOffers } from "../drafts/matchProducts";
import { parseOrderText } from "../drafts/orderText";
import { type Figure, newPhrase, type Phrase, slotOf, type WantedItem } from "../drafts/phrases";
import { amountOf, assumedUnit, type Quantity, quantityOf } from "../drafts/quantities";
import type { QuoteDraftItem } from "../drafts/quoteDraft";
import type { WantedRow } from "../wantedList";
import { productQtyOf } from "./extractDraft";
import { findSureProduct } from "./productMatch";
import { standardUnit } from "./units";

// The rows of a customer's list as lines. Sizes, pieces and units are read as in a sentence; what cannot be priced for sure is
// left open.

export interface ListLine {
  item: QuoteDraftItem;
  lacks: "" | "单价" | "数量" | "尺寸";
  /** What the price list asks, where the customer's list names another price for the same. */
  listed?: Money;
  /** What the customer's list has as the sum of the row, where it comes to another one here. */
  theirs?: Money;
  /** What the user should know of how it was reckoned. */
  assumed: string;
}

interface Shop {
  words: ShopWords;
  products: readonly Product[];
  customer?: Customer;
}

const COUNT = new RegExp(`^约?(${WRITTEN_NUMBER})\\s*([^\\d\\s些/*×+~-]{0,3}?)(?:左右|上下)?$`);

/** 3万张, 一百 and 30 beside 本; nothing for 3-5 and 20盒/200张. */
function readCount(count: string, column: string): Figure | undefined {
  const text = joinThousands(toHalfWidth(count).replace(/[（(].*?[)）]/g, "")).trim();
  const [, written = "", beside = ""] = COUNT.exec(text) ?? [];
  const value = readNumeral(written);
  if (!value) return undefined;
  const unit = standardUnit(beside || column);
  const told = { value, text, at: -1 };
  if (isSoldByArea({ unit })) return { kind: "area", ...told };
  if (isSoldByLength({ unit })) return { kind: "length", isWidth: false, ...told };
  return unit ? { kind: "count", unit, ...told } : { kind: "number", ...told };
}

/** What is written of it, with the number of its own column. */
function readFigures(text: string, count: Figure | undefined): WantedItem {
  const item = newPhrase();
  for (const piece of readPieces(plainText(text), recognisers)) {
    // 4 holes are no four boards; 32页 tells what one copy has.
    const isOther = piece.kind === "number" || (piece.kind === "count" && !/[页张]/.test(piece.unit));
    if (isFigure(piece) && !isOther) item.figures[slotOf(piece, item)] ??= piece;
  }
  const { count: sheets, ...others } = item.figures;
  const figures: Phrase["figures"] = others;
  const isOfSheets = count?.kind === "count" && /[页张]/.test(count.unit);
  if (sheets && !isOfSheets) figures.copies = sheets;
  if (count?.kind === "count" || count?.kind === "number") figures.count = count;
  return { ...item, figures };
}

/** 易拉宝 80*200 is one of those that the price list has by their size. */
function productAsSaid({ name, spec, more }: WantedRow, { words, products, customer }: Shop): Product | undefined {
  const find = (text: string) => {
    const { items, unread } = parseOrderText(readSentence(`${text} 1个`.replace(/[,，、]/g, " "), words));
    const [line, other] = draftLines(findOffers(items, products), products, customer);
    const isAll = line && ![...unread, ...line.unmet, ...line.item.unknown].some((word) => word.trim());
    return isAll && !other && !line.isVariantOpen ? products.find(({ id }) => id === line.product?.id) : undefined;
  };
  // 红底黄字 makes no other product of it.
  const isKind = readSentence(more, words).pieces.some(isA("goods", "trait"));
  return find(`${name} ${spec} ${more}`) ?? (isKind ? undefined : find(`${name} ${spec}`));
}

/** Work that is written beside it and that its price in the list does not hold: 覆膜. */
const craftsBeside = ({ name, spec, more }: WantedRow, product: Product, { words }: Shop) =>
  readSentence(`${spec} ${more}`, words).pieces.flatMap((piece) =>
    piece.kind === "goods" && isCraft(piece.word) && !`${name}${product.name}`.includes(piece.word) ? piece.text : [],
  );

const isMeasured = (unit: string) => isSoldByArea({ unit }) || isSoldByLength({ unit });
const amountIn = (figure: Figure) => ("value" in figure ? figure.value : 0);

/** How much it is in a unit of area or length. What was counted in that unit must be whole pieces of the size told. */
function measured(name: string, unit: string, item: WantedItem, count: Figure): Quantity {
  const isTotal =
    count.kind === (isSoldByArea({ unit }) ? "area" : "length") ||
    (count.kind === "number" && !Number.isInteger(count.value));
  if (!isTotal) return quantityOf({ name, unit }, item);
  const { count: _, ...figures } = item.figures;
  const one = quantityOf({ name, unit }, { ...item, figures });
  if (one.lacks) return { qtyExpr: String(amountIn(count)), copies: 1, lacks: "" };
  const pieces = roundQty(amountIn(count) / amountOf(one));
  return Number.isInteger(pieces) ? { ...one, copies: pieces } : { ...one, lacks: "数量" };
}

const counted = (qty: number): Quantity =>
  Number.isInteger(qty) ? { qtyExpr: "1", copies: qty, lacks: "" } : { qtyExpr: String(qty), copies: 1, lacks: "" };

/**
 * Whether a price without a unit is one of the square metre that the shop sells, and not one of each piece: as the row's sum
 * tells, else as is nearer to the shop's own price.
 */
function isPerMeasure(price: Money, { amount }: WantedRow, qty: number, listed: Money, all: Quantity): boolean {
  const isSum = (sum: number) => amount !== undefined && Math.abs(sum - amount) < 0.01;
  if (isSum(price * qty)) return false;
  if (all.lacks) return price === listed;
  if (isSum(price * amountOf(all))) return true;
  const distance = (usual: number) => Math.abs(Math.log(price / usual));
  return listed > 0 && distance(listed) < distance((listed * amountOf(all)) / qty);
}

/**
 * Whether the price is one of a page, and not one of a copy: as it says, or as the row's sum tells, else as the shop sells it.
 */
function isPerPage({ pages, per, amount }: WantedRow, price: Money, qty: number, product?: Product): boolean {
  if (!pages) return false;
  if (per) return /[张页]/.test(per);
  const isSum = (sum: number) => amount !== undefined && Math.abs(sum - amount) < 0.01;
  return !isSum(price * qty) && (isSum(price * qty * pages) || /[张页]/.test(product?.unit ?? ""));
}

const PIECES: Readonly<Record<string, number>> = { 打: 12, 百: 100, 千: 1000, 万: 10_000 };

/** What holds many, and how many: 10打, 3 beside 千张, 2箱（每箱100本）. */
function readPacks({ count, unit }: WantedRow) {
  const [, packs = "", beside = "", size = "", piece = ""] =
    /^(\d+(?:\.\d+)?)\s*(\D?)(?:\s*[（(]每\2\s*(\d+)\s*(\D)[)）])?$/.exec(joinThousands(toHalfWidth(count)).trim()) ??
    [];
  const pack = beside || unit;
  if (size) return { pack, packs: Number(packs), pieces: Number(packs) * Number(size), piece };
  const isMany = pack === "打" || (!beside && /^[百千万]\S?$/.test(pack));
  const many = isMany && packs ? (PIECES[pack.charAt(0)] ?? 0) : 0;
  return many
    ? { pack, packs: Number(packs), pieces: roundQty(Number(packs) * many), piece: pack.slice(1) }
    : undefined;
}

/** The row with its number of what the price is for. */
function unpacked(row: WantedRow): { row: WantedRow; lacks?: "数量"; assumed?: string } {
  const read = readPacks(row);
  if (!read) return { row };
  const { pack, packs, pieces, piece } = read;
  const { price, per, amount } = row;
  const inPieces = { row: { ...row, count: `${pieces}${piece || (per === pack ? "" : per)}`, unit: "" } };
  const isSum = (qty: number) => price !== undefined && amount !== undefined && Math.abs(price * qty - amount) < 0.01;
  if (per) return per !== pack && (!piece || per === piece) ? inPieces : { row };
  if (isSum(packs)) return { row };
  const isCounted = price === undefined && amount === undefined && PIECES[pack.charAt(0)] !== undefined;
  if (isSum(pieces) || isCounted) return inPieces;
  if (price === undefined) return { row };
  // 3 千张 at 0.09, but 5盒 at 25.
  return /^[百千万]/.test(pack)
    ? { row, lacks: "数量" }
    : { row, assumed: `**「${row.name}」的单价按一${pack}算，请核对。**` };
}

/** The same row with its price as one of a square metre, of a metre, or less its discount, where its sum tells that. */
function lineOfSum(row: WantedRow, amount: Money, { item }: ListLine, shop: Shop): ListLine | undefined {
  if (row.price === undefined || row.price === 0) return undefined;
  const reduced = row.unread ? [{ ...row, price: roundMoney(amount / item.qty) }] : [];
  const readings = row.per ? reduced : [{ ...row, per: "平米" }, { ...row, per: "米" }, ...reduced];
  return readings
    .map((reading) => lineOfRow(reading, shop))
    .find((line) => !line.lacks && Math.abs(line.item.amount - amount) < 0.01);
}

/** What nobody read, such as a charge for each corner, shows in the row's own sum. */
export function listLine(written: WantedRow, shop: Shop): ListLine {
  const { row, lacks, assumed = "" } = unpacked(written);
  const { name, amount, unread } = row;
  const line = lineOfRow(lacks ? { ...row, count: "?" } : row, shop);
  if (amount !== undefined) {
    const isOther = !line.lacks && Math.abs(amount - line.item.amount) >= 0.01;
    return isOther ? (lineOfSum(row, amount, line, shop) ?? { ...line, theirs: amount }) : line;
  }
  const isLeftOut = unread && line.item.price > 0;
  const told = isLeftOut ? `**「${name}」的${unread}没有算进去，请核对。**` : "";
  return { ...line, assumed: line.assumed + assumed + told };
}

function lineOfRow(row: WantedRow, shop: Shop): ListLine {
  const { name, spec, more, amount } = row;
  const product = findSureProduct(row, shop.products) ?? productAsSaid(row, shop);
  const listed = product ? priceForCustomer(product, shop.customer) : 0;
  const ownName = product && name.includes(product.name) ? name.replace(product.name, "").trim() : name;
  const known = product && product.spec !== product.name ? product.spec : "";
  const pages = row.pages ? `${row.pages}页` : "";
  const told = [product && ownName !== name && ownName, spec, more, pages].filter(Boolean).join(" ");
  const lineOf = (unit: string, price: Money, quantity: Quantity, others: Partial<ListLine> = {}): ListLine => {
    const lacks = quantity.lacks || (price > 0 ? "" : "单价");
    // Both pages ask for the quantity of a line that has a price.
    const qtyExpr = quantity.lacks ? (price > 0 ? "0" : "1") : quantity.qtyExpr;
    const qty = roundQty((evaluateQtyExpr(qtyExpr) ?? 0) * quantity.copies);
    const item: QuoteDraftItem = {
      ...{ productId: product?.id ?? "", group: product?.category || "其他", name: product?.name ?? name },
      spec: told.startsWith(known) ? told : `${known} ${told}`.trim(),
      ...{ unit, qtyExpr, copies: quantity.copies, qty, price, amount: roundMoney(qty * price) },
    };
    return { item, lacks, assumed: "", ...others };
  };

  const count = readCount(row.count, row.unit);
  if (!count) {
    const isOnce = !row.count;
    const price = (isOnce ? (amount ?? row.price) : row.price) ?? listed;
    const unit = isOnce ? "项" : (product?.unit ?? row.unit);
    return lineOf(unit, price, { ...counted(1), lacks: isOnce ? "" : "数量" });
  }
  const qty = amountIn(count);
  const item = readFigures(`${ownName} ${spec} ${more} ${pages}`, count);
  const each = amount === undefined ? undefined : roundMoney(amount / qty);
  const price = row.price ?? (each !== undefined && roundMoney(each * qty) === amount ? each : undefined);
  const unitSaid =
    count.kind === "count" ? count.unit : count.kind === "area" ? "平米" : count.kind === "length" ? "米" : "";
  if (price === undefined) {
    if (!product) return lineOf(unitSaid, 0, counted(qty));
    const { unit } = product;
    const quantity = isMeasured(unit) ? measured(name, unit, item, count) : quantityOf(product, item);
    const crafts = craftsBeside(row, product, shop);
    const apart = crafts.length > 0 ? `**「${name}」的${crafts.join("、")}没有另外算钱。**` : "";
    return lineOf(unit, listed, quantity, { assumed: assumedUnit(product, item) + apart });
  }

  if (isPerPage(row, price, qty, product)) {
    return lineOf(row.per || "张", price, { qtyExpr: String(row.pages), copies: qty, lacks: "" });
  }
  const isOpen = !row.per && !isMeasured(unitSaid) && product && isMeasured(product.unit);
  const all = isOpen && measured(name, product.unit, item, count);
  const isGuessed = all && isPerMeasure(price, row, qty, listed, all);
  const unit = row.per || (isGuessed ? product.unit : unitSaid || (isOpen ? "张" : (product?.unit ?? "")));
  const quantity = isMeasured(unit)
    ? measured(name, unit, item, count)
    : row.per && unitSaid
      ? quantityOf({ name, unit }, item)
      : counted(qty);
  const pieceSqm = all && !all.lacks ? amountOf(all) / qty : null;
  const isSame = product && standardUnit(unit) === standardUnit(product.unit);
  const line = lineOf(unit, price, quantity, {
    ...(isSame && listed !== price && { listed }),
    assumed: (isGuessed || row.pages) && amount === undefined ? `「${name}」的单价按一${unit || "份"}算。` : "",
  });
  return { ...line, item: { ...line.item, ...productQtyOf(product, { unit, pieceSqm }) } };
}
