import { PAPER_SERIES } from "../../documents/read/paperSizes";
import type { SheetGroup } from "./sheetTypes";

// Measured pages become the sheets that a print shop charges for. All sizes in mm.

const TOLERANCE = 5;
/** The standard's longer sheets are up to this much longer than their exact step. */
const STEP_TOLERANCE = 1.5;
const LONGEST_EXTENSION = 1.05;
const STEPS: readonly [ext: number, name: string][] = [
  [0.25, "1/4"],
  [0.5, "1/2"],
  [0.75, "3/4"],
  [1, "1"],
];

export type SheetClass = Pick<SheetGroup, "base" | "ext" | "label" | "extended" | "custom">;

const customSheet = (label: string): SheetClass => ({ base: "", ext: 0, label, extended: false, custom: true });

/** The sheet that is charged for a page. Part of a step longer counts as the whole step. */
export function classifySheet(shortMm: number, longMm: number): SheetClass {
  if (!(shortMm > 0 && longMm > 0)) return customSheet("尺寸未知");
  const [short, long] = [Math.round(shortMm), Math.round(longMm)];
  const paper = PAPER_SERIES.find((each) => Math.abs(shortMm - each.short) <= TOLERANCE);
  if (!paper || longMm / paper.long - 1 > LONGEST_EXTENSION) return customSheet(`${short}×${long}`);
  const { base } = paper;
  if (longMm <= paper.long + TOLERANCE) return { base, ext: 0, label: base, extended: false, custom: false };
  const step = STEPS.find(([ext]) => long <= paper.long * (1 + ext) + STEP_TOLERANCE);
  const [ext, name] = step ?? [1, "1"];
  return { base, ext, label: `${base} + ${name}`, extended: true, custom: false };
}

/** A3 and larger. */
export const isLargeSheet = (width: number, height: number) =>
  Math.max(width, height) >= 400 && Math.min(width, height) >= 280;

/** Pages of one size. */
export interface MeasuredPages {
  widthMm: number;
  heightMm: number;
  pages: number;
  /** Counted from 1; 0 when unknown. */
  firstPage: number;
}

/** The sheets that the pages are, the standard sizes first. */
export function groupSheets(measured: readonly MeasuredPages[]): SheetGroup[] {
  const sheets = measured
    .filter(({ widthMm, heightMm }) => widthMm > 0 && heightMm > 0)
    .map(({ widthMm, heightMm, pages, firstPage }): SheetGroup => {
      const [short, long] = [Math.min(widthMm, heightMm), Math.max(widthMm, heightMm)];
      const sheet = classifySheet(short, long);
      const [shortMm, longMm] = [Math.round(short), Math.round(long)];
      return {
        ...sheet,
        key: keyOf(sheet, shortMm, longMm),
        shortMm,
        longMm,
        pages: Math.max(1, Math.round(pages)),
        firstPage,
        large: isLargeSheet(short, long),
        areaSqm: (short * long) / 1_000_000,
      };
    });
  return mergeSheetGroups(sheets);
}

function keyOf({ base, label, extended, custom }: SheetClass, shortMm: number, longMm: number): string {
  if (custom) return `raw@${longMm}x${shortMm}`;
  return extended ? `${label.replaceAll(" ", "")}@${longMm}` : base;
}

/** The sheets of several files together. */
export function mergeSheetGroups(groups: readonly SheetGroup[]): SheetGroup[] {
  const merged = new Map<string, SheetGroup>();
  for (const group of groups) {
    const same = merged.get(group.key);
    const firstPages = [group.firstPage, same?.firstPage ?? 0].filter((page) => page > 0);
    const firstPage = firstPages.length > 0 ? Math.min(...firstPages) : 0;
    merged.set(group.key, { ...(same ?? group), pages: group.pages + (same?.pages ?? 0), firstPage });
  }
  return [...merged.values()].sort(byPaper);
}

function byPaper(a: SheetGroup, b: SheetGroup): number {
  if (a.custom !== b.custom) return Number(a.custom) - Number(b.custom);
  if (a.custom) return b.areaSqm - a.areaSqm;
  // "A0" comes before "A1".
  return a.base.localeCompare(b.base) || a.ext - b.ext || b.longMm - a.longMm;
}
