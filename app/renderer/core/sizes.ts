import { normalizeExprText, trimmed } from "./basics/texts";
import type { Money } from "./records/common";

// Goods that are sold by their size, which is typed in metres.

interface SizedLine {
  unit: string;
  qtyExpr?: string;
}

export const isSoldByArea = ({ unit }: { unit: string }) => /平|㎡|m[2²]/i.test(unit);
export const isSoldByLength = ({ unit }: { unit: string }) => unit.trim() === "米";

/** No shop prints a longer side: 60*90 are centimetres. */
const MOST_METRES = 30;
/** Hardly a shop prints so many square metres in one piece, or sells so long a banner: 20*30 are centimetres as well. */
const DOUBTFUL_AREA = 150;
const DOUBTFUL_LENGTH = 100;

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

function areCentimetres(first: number, second: number | undefined): boolean {
  if (second === undefined) return first >= DOUBTFUL_LENGTH;
  // Nothing is half a centimetre wide: 50*0.7 is a long strip.
  return Math.min(first, second) >= 1 && (Math.max(first, second) > MOST_METRES || first * second >= DOUBTFUL_AREA);
}

/** The expression in metres, when its sides were typed in another unit, or with one; empty when they were not. */
export function sidesInMetres(line: SizedLine): string {
  const size = SIZE.exec(normalizeExprText(line.qtyExpr ?? "").toLowerCase());
  const [, first, firstUnit, second, secondUnit, rest = ""] = size ?? [];
  const isWhole = second ? isSoldByArea(line) : isSoldByLength(line);
  const sides = (second ? [first, second] : [first]).map(Number);
  if (!isWhole || !sides.every((side) => side > 0)) return "";
  const unit = firstUnit || secondUnit;
  if (!unit && !areCentimetres(sides[0] ?? 0, sides[1])) return "";
  const units = [unit || "cm", secondUnit || unit || "cm"];
  return sides.map((side, place) => String(side / (PER_METRE[units[place] ?? ""] ?? 1))).join("*") + rest;
}

/** What to tell who typed a quantity that cannot be worked out: how it is written. */
export const brokenQtyText = (line: SizedLine, number: number): string => {
  const metres = sidesInMetres(line);
  const way = metres ? `请写成 ${metres}` : "只写数字和 + - * /，如 1.2*2.4";
  return `第 ${number} 行「计量明细」的算式无法计算：${line.qtyExpr}，${way}`;
};

export interface SizeDoubt {
  /** The line's place, from 0. */
  index: number;
  /** What the line holds when its sides were centimetres. */
  inMetres: { qtyExpr: string; unit: string };
}

interface PricedLine extends SizedLine {
  name: string;
  qty: number;
  price: Money;
}

/** The size of one dear piece that is sold by the piece, and was counted as thousands of them. */
function sizeOfPiece(line: PricedLine): string {
  const sides =
    /^(\d+)\*(\d+)$/
      .exec(normalizeExprText(line.qtyExpr ?? ""))
      ?.slice(1)
      .map(Number) ?? [];
  const isSize = sides.length > 0 && sides.every((side) => side >= SHORTEST_SIDE) && line.price >= DEAR_PIECE;
  return isSize && !isSoldByArea(line) && !isSoldByLength(line) ? sides.map((side) => side / 100).join("*") : "";
}

/** The lines that seem to count centimetres as metres or as pieces. What was stored so before has been looked at. */
export const findSizeDoubts = (lines: readonly PricedLine[], stored: readonly SizedLine[] = []): SizeDoubt[] =>
  lines.flatMap((line, index) => {
    const isKnown = stored.some(({ unit, qtyExpr }) => unit === line.unit && qtyExpr === line.qtyExpr);
    if (!trimmed(line.name) || line.qty <= 0 || isKnown) return [];
    const metres = sidesInMetres(line);
    const qtyExpr = metres || sizeOfPiece(line);
    return qtyExpr ? [{ index, inMetres: { qtyExpr, unit: metres ? line.unit : "平米" } }] : [];
  });
