import { normalizeExprText, trimmed } from "./basics/texts";
import { evaluateQtyExpr } from "./orderMath";
import type { Money } from "./records/common";

// Goods that are sold by their size, which is typed in metres.

interface SizedLine {
  name?: string;
  unit: string;
  qtyExpr?: string;
}

export const isSoldByArea = ({ unit }: { unit: string }) => /平|㎡|m[2²]/i.test(unit);
export const isSoldByLength = ({ unit }: { unit: string }) => unit.trim() === "米";

export const LENGTH_UNITS = { m: "米", cm: "厘米", mm: "毫米" } as const;
export type LengthUnit = keyof typeof LENGTH_UNITS;

/** No shop prints a longer side: 60*90 are centimetres. */
const MOST_METRES = 30;
/** Hardly a shop prints so many square metres in one piece, or sells so long a banner: 20*30 can be centimetres as well. */
const DOUBTFUL_AREA = 150;
const DOUBTFUL_LENGTH = 100;
/** In centimetres: boards are made up to so long, and commonly only up to 122*244. */
const LONGEST_BOARD = 305;
const COMMON_LENGTH = 250;
/** In centimetres: machines print no wider. */
const WIDEST_PRINT = 500;
/** Photographs of 10*15 on a board. */
const FEWEST_BOARD_CENTIMETRES = 10;

export const isBoard = (name: string) => /[板片]|亚克力/.test(name);

/** The units in which two sides can be meant that were told without one, the likeliest first. */
export function unitsOfSides(
  first: number,
  second: number,
  { isBoard = false } = {},
): readonly [LengthUnit, ...LengthUnit[]] {
  const [short, long] = first < second ? [first, second] : [second, first];
  // Nothing is half a centimetre wide: 50*0.7 is a long strip.
  if (short < 1) return ["m"];
  if (long <= MOST_METRES) {
    const isLarge = short * long >= DOUBTFUL_AREA;
    if (isBoard && (isLarge || short >= FEWEST_BOARD_CENTIMETRES)) return ["cm"];
    return isLarge ? ["m", "cm"] : ["m"];
  }
  if (long >= 1000 && (short >= 100 || isBoard)) return ["mm"];
  // 1000*70 is a banner of ten metres.
  if (short < 100) return long >= 1000 ? ["cm", "mm"] : ["cm"];
  if (isBoard && long > LONGEST_BOARD) return ["mm"];
  if (long <= COMMON_LENGTH) return ["cm"];
  return short > WIDEST_PRINT ? ["mm", "cm"] : ["cm", "mm"];
}

const unitsOfLength = (length: number): readonly LengthUnit[] =>
  length < DOUBTFUL_LENGTH ? ["m"] : length < 1000 ? ["cm"] : ["cm", "mm"];

/** In yuan: of pieces as dear as this nobody sells hundreds, so 60*90 of them are one piece's size. */
const DEAR_PIECE = 10;
const SHORTEST_SIDE = 10;

/** How many of a unit make a metre. */
const PER_METRE: Readonly<Record<string, number>> = {
  ...{ m: 1, 米: 1 },
  ...{ cm: 100, 厘米: 100, 公分: 100 },
  ...{ mm: 1000, 毫米: 1000 },
};
const SIDE = "([\\d.]+)(mm|毫米|cm|厘米|公分|m|米)?";
const SIZE = new RegExp(`^${SIDE}(?:\\*${SIDE}((?:\\*[\\d.]+)?))?$`);

/** A typed quantity as it is read; 1米2 is said for 1.2 metres. */
const readQtyExpr = ({ qtyExpr }: SizedLine) =>
  normalizeExprText(qtyExpr ?? "")
    .toLowerCase()
    .replace(/(\d)米(\d+)/g, "$1.$2米");

export const inMetres = (length: number, unit: string) => length / (PER_METRE[unit] ?? 1);

/** What a line holds when its sides were typed in another unit than metres. */
export interface Size {
  /** Empty when it was typed as well: 60cm*90cm. */
  unit: string;
  qtyExpr: string;
}

function sizesIn(units: readonly LengthUnit[], sides: readonly number[], rest = ""): Size[] {
  const others = units.filter((unit) => unit !== "m");
  return others.map((unit) => ({
    unit: LENGTH_UNITS[unit],
    qtyExpr: sides.map((side) => inMetres(side, unit)).join("*") + rest,
  }));
}

/** What the line may be meant to hold, in metres, the likeliest first; nothing when its sides were typed so. */
export function sizesInMetres(line: SizedLine): Size[] {
  const size = SIZE.exec(readQtyExpr(line));
  const [, first, firstUnit, second, secondUnit, rest = ""] = size ?? [];
  const isWhole = second ? isSoldByArea(line) : isSoldByLength(line);
  const sides = (second ? [first, second] : [first]).map(Number);
  if (!isWhole || !sides.every((side) => side > 0)) return [];
  const unit = firstUnit || secondUnit;
  if (unit) {
    const units = [unit, secondUnit || unit];
    return [{ unit: "", qtyExpr: sides.map((side, place) => inMetres(side, units[place] ?? unit)).join("*") + rest }];
  }
  const [width = 0, height] = sides;
  const units =
    height === undefined ? unitsOfLength(width) : unitsOfSides(width, height, { isBoard: isBoard(line.name ?? "") });
  return sizesIn(units, sides, rest);
}

/**
 * Whether a calculation comes to so many square metres that its sides were hardly typed in metres, though what they are
 * cannot be told: 60*90+80*120. Five hundred small pieces are no large one.
 */
export function isAreaDoubtful(line: SizedLine): boolean {
  const expression = readQtyExpr(line);
  if (!isSoldByArea(line) || !/\d\)*[-+*/]/.test(expression)) return false;
  const [, first, , second] = SIZE.exec(expression) ?? [];
  const area = second ? Number(first) * Number(second) : evaluateQtyExpr(expression);
  return area !== undefined && area >= DOUBTFUL_AREA;
}

/** Whether the quantity has words or units in it, so that it is not just unfinished. */
export const hasWordsInQty = (line: SizedLine) => /[^\d+\-*/().]/.test(readQtyExpr(line));

/** What to tell who typed a quantity that cannot be worked out: how it is written. */
export const brokenQtyText = (line: SizedLine, number: number): string => {
  const [size] = sizesInMetres(line);
  const way = size ? `请写成 ${size.qtyExpr}` : "只写数字和 + - * /，如 1.2*2.4";
  return `第 ${number} 行「计量明细」的算式无法计算：${line.qtyExpr}，${way}`;
};

export interface SizeDoubt {
  /** The line's place, from 0. */
  index: number;
  /** What it may be meant to hold, the likeliest first; none where that cannot be told. */
  sizes: readonly Size[];
  /** What it is sold by then. */
  unit: string;
}

interface PricedLine extends SizedLine {
  name: string;
  qty: number;
  price: Money;
}

/** The size of one dear piece that is sold by the piece, and was counted as thousands of them. */
function sizesOfPiece(line: PricedLine): Size[] {
  const [, first, second] = /^(\d+)\*(\d+)$/.exec(normalizeExprText(line.qtyExpr ?? "")) ?? [];
  const sides = [Number(first), Number(second)] as const;
  const isSize = sides.every((side) => side >= SHORTEST_SIDE) && line.price >= DEAR_PIECE;
  if (!isSize || isSoldByArea(line) || isSoldByLength(line)) return [];
  const sizes = sizesIn(unitsOfSides(...sides, { isBoard: isBoard(line.name) }), sides);
  return sizes.length > 0 ? sizes : sizesIn(["cm"], sides);
}

/** The lines that seem to count other units as metres or as pieces. What was stored so before has been looked at. */
export const findSizeDoubts = (lines: readonly PricedLine[], stored: readonly SizedLine[] = []): SizeDoubt[] =>
  lines.flatMap((line, index) => {
    const isKnown = stored.some(({ unit, qtyExpr }) => unit === line.unit && qtyExpr === line.qtyExpr);
    if (!trimmed(line.name) || line.qty <= 0 || isKnown) return [];
    const sizes = sizesInMetres(line);
    if (sizes.length > 0 || isAreaDoubtful(line)) return [{ index, sizes, unit: line.unit }];
    const ofPiece = sizesOfPiece(line);
    return ofPiece.length > 0 ? [{ index, sizes: ofPiece, unit: "平米" }] : [];
  });
