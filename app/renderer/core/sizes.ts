import { normalizeExprText } from "./basics/texts";

// Goods that are sold by their size, which is typed in metres.

export const isSoldByArea = ({ unit }: { unit: string }) => /平|㎡|m[2²]/i.test(unit);
export const isSoldByLength = ({ unit }: { unit: string }) => unit.trim() === "米";

/** No shop prints a longer side: 60*90 are centimetres. */
const MOST_METRES = 30;
const SIDES = /^([\d.]+)(cm|厘米|公分)?\*([\d.]+)(cm|厘米|公分)?((?:\*[\d.]+)?)$/i;

/** The expression in metres, when its two sides were typed in centimetres; empty when they were not. */
export function sidesInMetres({ unit, qtyExpr = "" }: { unit: string; qtyExpr?: string }): string {
  const [, width, widthUnit, height, heightUnit, rest = ""] = SIDES.exec(normalizeExprText(qtyExpr)) ?? [];
  const sides = [Number(width), Number(height)];
  const areCentimetres = widthUnit || heightUnit || Math.max(...sides) > MOST_METRES;
  if (!isSoldByArea({ unit }) || !areCentimetres || !sides.every((side) => side > 0)) return "";
  return sides.map((side) => String(side / 100)).join("*") + rest;
}
