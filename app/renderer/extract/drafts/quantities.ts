import { roundQty } from "../../core/basics/numbers";
import { evaluateQtyExpr } from "../../core/orderMath";
import type { Product } from "../../core/records/product";
import { inMetres, isBoard, isSoldByArea, isSoldByLength, LENGTH_UNITS, unitsOfSides } from "../../core/sizes";
import type { WantedItem } from "./phrases";

// How much of a product a sentence orders.

const BOOKS = /^[份本套册批]$/;
const SHEETS = /^[张页]$/;
const PACKS = /^[盒箱包卷桶瓶令袋]$/;

export interface Quantity {
  /** Of one piece, in the product's unit; "1.2*2.4" square metres. */
  qtyExpr: string;
  copies: number;
  /** What the sentence leaves open. */
  lacks: "" | "尺寸" | "数量";
}

type Figures = WantedItem["figures"];

const amountIn = (figure: Figures[keyof Figures]) => (figure && "value" in figure ? figure.value : undefined);
const unitOf = (figure: Figures["count"]) => (figure?.kind === "count" ? figure.unit : "");

const MOST_METRES = 30;
/** The numbers of a size whose unit nobody told. */
function bareSidesOf({ size, width, length }: Figures): readonly [number, number] | undefined {
  if (size?.kind === "size") return size.bare;
  const [across, along] = [width, length].map((side) => (side?.kind === "length" ? side.bare : undefined));
  // 宽80 长5: nobody says both in one unit.
  const isAlike = across && along && across > MOST_METRES === along > MOST_METRES;
  return isAlike ? [across, along] : undefined;
}

// Cloth is printed by many metres, but KT板 15×20 is of centimetres.
const unitsFor = ({ name }: Pick<Product, "name">, bare: readonly [number, number]) =>
  unitsOfSides(...bare, { isBoard: isBoard(name) });

/** How the size of a piece was read, where its unit was not told and may be another one; else empty. */
export function assumedUnit(product: Pick<Product, "name" | "unit">, { figures, on }: WantedItem): string {
  const bare = bareSidesOf((on ?? { figures }).figures);
  const [unit, other] = bare && isSoldByArea(product) ? unitsFor(product, bare) : [];
  if (!bare || !unit || !other) return "";
  const size = bare.join("×");
  return `**${size} 没说单位，先按${LENGTH_UNITS[unit]}算。**如果是${LENGTH_UNITS[other]}，就说「改成${size}${LENGTH_UNITS[other]}」。`;
}

/** The sides in metres, also where each has words of its own: 宽1米长2米. */
function sidesFor(product: Pick<Product, "name">, figures: Figures): readonly number[] {
  const bare = bareSidesOf(figures);
  if (bare) return bare.map((side) => inMetres(side, unitsFor(product, bare)[0]));
  const { size, width, length } = figures;
  if (size?.kind === "size") return size.sides;
  const [across, along] = [amountIn(width), amountIn(length)];
  return across && along ? [across, along] : [];
}

/** How many copies, and how many sheets each of them has: "20张，3份", "5本，每本200页". */
function copiesOf({ count, copies, pages }: Figures, isDouble: boolean) {
  const figures = [count, copies].filter((figure) => figure !== undefined);
  const books = figures.find((figure) => !SHEETS.test(unitOf(figure)));
  const sheets = pages ?? figures.find((figure) => SHEETS.test(unitOf(figure)));
  const arePages = sheets?.kind === "pages" ? !sheets.areSheets : unitOf(sheets) === "页";
  const value = amountIn(sheets);
  return {
    copies: amountIn(books),
    sheets: value === undefined ? undefined : Math.ceil(arePages && isDouble ? value / 2 : value),
    arePages,
  };
}

/** The sheets of one copy, by which a binding is chosen. */
export const sheetsOfCopy = ({ figures, traits }: WantedItem) => copiesOf(figures, traits.sides === "双面").sheets;

/** Whether the product can be counted in this unit: of cards sold by the box, 500张 tell no number of boxes. */
function isCountedBy(unit: string, said: string): boolean {
  if (unit === said || said === "个") return true;
  if (PACKS.test(unit) || PACKS.test(said)) return false;
  return !(BOOKS.test(unit) && SHEETS.test(said));
}

/** 25一平, 6块一个: whether the price is one of the unit that the product is sold by. */
export function isPriceFor({ text }: { text: string }, product: Pick<Product, "unit">): boolean {
  const [, said = ""] = /[一每/]\s*(?![百千万])(平|米|\S)/.exec(text) ?? [];
  if (!said) return true;
  if (isSoldByArea(product)) return said === "平";
  return isSoldByLength(product) ? said === "米" : isCountedBy(product.unit.trim(), said);
}

const MOST_PACKS = 20;

function piecesOf({ name, unit }: Pick<Product, "name" | "unit">, figures: Figures): Quantity {
  // 画册32页100本
  const isThick = BOOKS.test(unit) && SHEETS.test(unitOf(figures.count)) && figures.copies !== undefined;
  const count = isThick ? figures.copies : figures.count;
  const said = amountIn(count);
  const open: Quantity = { qtyExpr: "1", copies: 1, lacks: "数量" };
  // 画册 asks for how many, and 设计 for one.
  if (!figures.count && !figures.copies && !figures.pages) return /[项次]/.test(unit) ? { ...open, lacks: "" } : open;
  if (said !== undefined && (said <= 0 || !Number.isInteger(said))) return open;
  if (unit !== "张") {
    // 名片2, but 名片500 are no boxes.
    const isKnown =
      said === undefined || isCountedBy(unit, unitOf(count)) || (count?.kind === "number" && said <= MOST_PACKS);
    return isKnown ? { qtyExpr: "1", copies: said ?? 1, lacks: "" } : open;
  }
  const { copies, sheets, arePages } = copiesOf(figures, name.includes("双面"));
  if (figures.count && !isCountedBy(unit, unitOf(figures.count))) return open;
  // 蓝图2套 tells not how many sheets a set has.
  if (sheets === undefined && unitOf(figures.count) === "套") return { ...open, copies: copies ?? 1 };
  const isOne = sheets === undefined || (copies === undefined && !arePages);
  return { qtyExpr: isOne ? "1" : String(sheets), copies: copies ?? (isOne ? sheets : undefined) ?? 1, lacks: "" };
}

export function quantityOf(product: Pick<Product, "name" | "unit">, item: WantedItem): Quantity {
  const { times = 1, figures } = item.on ?? item;
  const one = quantityOfOne(product, item);
  const isOpen = times === 0 || amountIn(figures.count) === 0;
  return { ...one, copies: one.copies * (times || 1), lacks: one.lacks || (isOpen ? "数量" : "") };
}

/** Nobody prints them on one sheet: 论文三份 tells not how many pages one has. */
const LONG = /论文|标书|教材|讲义/;

function quantityOfOne(product: Pick<Product, "name" | "unit">, { words, figures: own, on }: WantedItem): Quantity {
  const unit = product.unit.trim();
  const figures = on?.figures ?? own;
  const copies = amountIn(figures.count) || 1;
  const sides = sidesFor(product, figures);
  if (isSoldByArea(product)) {
    const area = amountIn(figures.area);
    return {
      qtyExpr: sides.length > 0 ? sides.join("*") : String(area || 1),
      copies,
      lacks: sides.length > 0 || area ? "" : "尺寸",
    };
  }
  if (isSoldByLength(product)) {
    const [, along] = figures.size ? [] : sides;
    const length = along ?? amountIn(figures.length) ?? Math.max(0, ...sides);
    return { qtyExpr: String(length || 1), copies, lacks: length ? "" : "尺寸" };
  }
  // Nobody knows how many sheets of a book are covered: 画册35本，覆膜.
  const isOfBooks =
    on && SHEETS.test(unit) && /[本册]/.test(unitOf(figures.count)) && !figures.pages && !figures.copies;
  if (isOfBooks) return { qtyExpr: "1", copies: 1, lacks: "数量" };
  // One book is bound of all the sheets, unless there are several copies.
  if (on && BOOKS.test(unit)) return { qtyExpr: "1", copies: copiesOf(figures, false).copies ?? 1, lacks: "" };
  const isOpen =
    unit === "张" && words.some((word) => LONG.test(word)) && copiesOf(figures, false).sheets === undefined;
  return { ...piecesOf({ ...product, unit }, figures), ...(isOpen && { lacks: "数量" }) };
}

/** In the unit of the product; a whole number of what is sold by the piece. */
export const amountOf = ({ qtyExpr, copies }: Quantity) => roundQty((evaluateQtyExpr(qtyExpr) ?? 1) * copies);
