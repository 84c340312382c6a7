import { normalizeExprText, trimmed } from "./basics/texts";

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
  metres: string;
}

/** The lines that seem to count centimetres as metres. What was stored so before has been looked at. */
export const findSizeDoubts = (
  lines: readonly (SizedLine & { name: string; qty: number })[],
  stored: readonly SizedLine[] = [],
): SizeDoubt[] =>
  lines.flatMap((line, index) => {
    const isKnown = stored.some(({ unit, qtyExpr }) => unit === line.unit && qtyExpr === line.qtyExpr);
    const metres = trimmed(line.name) && line.qty > 0 && !isKnown ? sidesInMetres(line) : "";
    return metres ? [{ index, metres }] : [];
  });
