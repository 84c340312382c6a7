import { roundQty } from "../../core/basics/numbers";
import { isBoard, unitsOfSides } from "../../core/sizes";
import { UNIT_SYNONYMS } from "../../core/units";
import { PAPER_SERIES } from "../../documents/read/paperSizes";
import { parseSheetSpec } from "../drawing/sheetSpec";

// Customers count pieces, and shops charge some of them by the square metre.

const SQUARE_METRE = "平方米";

const UNIT_WORDS: Readonly<Record<string, string>> = {
  ...UNIT_SYNONYMS,
  平: SQUARE_METRE,
  m: "米",
  延米: "米",
  mm: "毫米",
  cm: "厘米",
  公分: "厘米",
};

/** One word for each unit; a word that is not known stays. */
export function standardUnit(unit: string): string {
  const plain = unit.toLowerCase().replace(/\s/g, "");
  return Object.hasOwn(UNIT_WORDS, plain) ? (UNIT_WORDS[plain] ?? unit) : unit.trim();
}

export const isAreaUnit = (unit: string) => standardUnit(unit) === SQUARE_METRE;

const SIZE =
  /(\d+(?:\.\d+)?)\s*(毫米|mm|厘米|cm|公分|米|m)?\s*[×xX✕✖*]\s*(\d+(?:\.\d+)?)\s*(毫米|mm|厘米|cm|公分|米|m)?/i;
const MM_PER_UNIT: Readonly<Record<string, number>> = { 毫米: 1, 厘米: 10, 米: 1000 };
/** The two sides that a text gives, in whole millimetres. */
export function parseSizeMm(text: string): { widthMm: number; heightMm: number } | null {
  const [, width = "", widthUnit, height = "", heightUnit] = SIZE.exec(text) ?? [];
  const sides = [Number(width), Number(height)] as const;
  if (!sides.every((side) => side > 0)) return null;
  const [guessed] = unitsOfSides(...sides, { isBoard: isBoard(text) });
  const toMm = (side: string, unit: string = guessed) =>
    Math.round(Number(side) * (MM_PER_UNIT[standardUnit(unit)] ?? 1));
  return {
    widthMm: toMm(width, widthUnit ?? heightUnit),
    heightMm: toMm(height, heightUnit ?? widthUnit),
  };
}

/** Only of drawings: 2号店 names a place, and not the size of what hangs there. */
const OTHER_NUMBER = /号(?!\s*(?:$|[图蓝白加,，；;、]))/g;

/** Square metres of one piece: by its measured sides, else by the size or the paper that its description names. */
export function pieceArea(
  spec: string,
  { widthMm, heightMm }: { widthMm?: number | null; heightMm?: number | null } = {},
): number | null {
  const size = widthMm && heightMm ? { widthMm, heightMm } : parseSizeMm(spec);
  if (size) return roundQty((size.widthMm / 1000) * (size.heightMm / 1000)) || null;
  const paper = parseSheetSpec(spec.replace(OTHER_NUMBER, ""));
  const sheet = PAPER_SERIES.find(({ base }) => base === paper?.base);
  return sheet && paper ? roundQty((sheet.short * sheet.long * (1 + paper.ext)) / 1_000_000) : null;
}

/** Words for one thing, whichever shape it has. A copy (份) or a set may hold many. */
const ONE_PIECE = /^[张页块面条幅个件片副枚只]$/;
const ONE_SET = /^[个件副只]$/;

export interface Counted {
  qty: number;
  /** Empty when nobody said it: the price's own is meant. */
  unit: string;
  /** Square metres of one piece, where its size is known. */
  pieceSqm: number | null;
}

/** The quantity in the unit that a price is for; null when that cannot be computed, as with cards and boxes. */
export function countInUnit({ qty, unit, pieceSqm }: Counted, priceUnit: string): number | null {
  const [from, to] = [standardUnit(unit), standardUnit(priceUnit)];
  if (from === to || to === "") return qty;
  if (to === SQUARE_METRE) {
    // Without a unit, a quantity that is the area of the piece is meant as one.
    if (from === "" && (!pieceSqm || !Number.isInteger(qty) || qty === pieceSqm)) return qty;
    return pieceSqm && MM_PER_UNIT[from] === undefined ? roundQty(qty * pieceSqm) : null;
  }
  if (from === "") return qty;
  if (from === SQUARE_METRE) {
    const pieces = pieceSqm ? qty / pieceSqm : 0;
    const whole = Math.round(pieces);
    return whole > 0 && Math.abs(pieces - whole) < 0.01 ? whole : null;
  }
  const isOnePiece = ONE_PIECE.test(from) && (ONE_PIECE.test(to) || (ONE_SET.test(from) && to === "套"));
  return isOnePiece ? qty : null;
}

export const unitWarning = (unit: string, priceUnit: string) =>
  `数量与单价的单位不同：数量按「${unit}」写，单价按「${priceUnit}」算，请核对数量`;
