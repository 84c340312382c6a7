import { roundQty } from "../../core/basics/numbers";

// Paper as a print shop prices it: the A series, and its sheets made longer for engineering drawings. All in mm.

export type PaperBase = "A0" | "A1" | "A2" | "A3" | "A4" | "A5";

export const PAPER_SERIES: readonly { base: PaperBase; short: number; long: number; isExtendable: boolean }[] = [
  { base: "A0", short: 841, long: 1189, isExtendable: true },
  { base: "A1", short: 594, long: 841, isExtendable: true },
  { base: "A2", short: 420, long: 594, isExtendable: true },
  { base: "A3", short: 297, long: 420, isExtendable: true },
  { base: "A4", short: 210, long: 297, isExtendable: false },
  { base: "A5", short: 148, long: 210, isExtendable: false },
];

export interface PaperSpec {
  base: PaperBase;
  /** How much longer the sheet is, as a fraction of its long side: 0, or 2/8 to 8/8. */
  ext: number;
  label: string;
}

const TOLERANCE = 10;
/** Long sheets may be cut less exactly. */
const TOLERANCE_SHARE = 0.006;
const EXTENSIONS = [0, 2, 3, 4, 5, 6, 7, 8].map((eighths) => eighths / 8);
const EXTENSION_NAMES = ["", "1/8", "1/4", "3/8", "1/2", "5/8", "3/4", "7/8", "1"];

/** "A1", or "A1+1/4" for a sheet that is a quarter longer. */
export function paperLabel(base: string, ext = 0): string {
  const name = EXTENSION_NAMES[Math.min(8, Math.round(Math.max(0, ext) * 8))];
  return name ? `${base}+${name}` : base;
}

/** The paper that a page of this size is printed on, whichever way it lies. */
export function paperSpecOf(widthMm?: number, heightMm?: number): PaperSpec | undefined {
  if (!widthMm || !heightMm) return undefined;
  const short = Math.min(widthMm, heightMm);
  const long = Math.max(widthMm, heightMm);
  let best: PaperSpec | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const sheet of PAPER_SERIES) {
    if (Math.abs(short - sheet.short) > TOLERANCE) continue;
    for (const ext of sheet.isExtendable ? EXTENSIONS : [0]) {
      const target = sheet.long * (1 + ext);
      const difference = Math.abs(long - target);
      if (difference > Math.max(TOLERANCE, target * TOLERANCE_SHARE) || difference >= least) continue;
      least = difference;
      best = { base: sheet.base, ext, label: paperLabel(sheet.base, ext) };
    }
  }
  return best;
}

export const sizeLabelOf = (widthMm?: number, heightMm?: number) => paperSpecOf(widthMm, heightMm)?.label ?? "";

const MM_PER_INCH = 25.4;
const POINTS_PER_INCH = 72;

export const mmFromPoints = (points: number) => (points * MM_PER_INCH) / POINTS_PER_INCH;

/** 0 when either is missing. */
export const mmFromPx = (pixels?: number, dpi?: number) => (pixels && dpi ? roundQty((pixels * MM_PER_INCH) / dpi) : 0);

/** The area as a quantity expression in metres, such as "0.594*0.841"; empty without both sides. */
export function exprFromMm(widthMm = 0, heightMm = 0): string {
  if (!(widthMm > 0 && heightMm > 0)) return "";
  return `${roundQty(widthMm / 1000)}*${roundQty(heightMm / 1000)}`;
}

/** "594*841mm"; with one side only that one. */
export function sizeTextFromMm(widthMm?: number, heightMm?: number): string {
  const sides = [widthMm, heightMm].filter((side) => side).map((side) => Number(side).toFixed(1).replace(/\.0$/, ""));
  return sides.length > 0 ? `${sides.join("*")}mm` : "";
}
