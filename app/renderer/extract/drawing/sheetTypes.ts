import type { PaperBase } from "../../documents/read/paperSizes";

// Engineering drawings, charged by the sheet.

/** Sheets of one size. */
export interface SheetGroup {
  key: string;
  /** Empty for a size of its own. */
  base: PaperBase | "";
  /** How much longer than its base a sheet is: 0, 0.25, 0.5, 0.75 or 1. */
  ext: number;
  label: string;
  shortMm: number;
  longMm: number;
  /** Without copies. */
  pages: number;
  /** Counted from 1; 0 when unknown. */
  firstPage: number;
  extended: boolean;
  custom: boolean;
  /** A3 and larger. */
  large: boolean;
  areaSqm: number;
}

/** Blueprint or white print. */
export type DrawingColor = "blue" | "white";

export const DRAWING_COLOR_LABELS: Readonly<Record<DrawingColor, string>> = { blue: "蓝图", white: "白图" };

export type FoldMode = "none" | "plain" | "a4" | "accordion";

export interface DrawingServices {
  /** 1 to 99. */
  copies: number;
  fold: boolean;
  foldMode: FoldMode;
  /** The order note says whether to fold. */
  foldFromNote: boolean;
}

export interface DrawingCandidate {
  id: string;
  name: string;
  spec: string;
  unit: string;
  /** Yuan. */
  price: number;
  reason: string;
}

interface PricedRow {
  sheet: SheetGroup;
  /** Null when the price list lacks it. */
  unitPriceCents: number | null;
  /** Pages × copies. */
  qty: number;
  /** 0 when unpriced. */
  amountCents: number;
  productId: string;
  productName: string;
  priceNote: string;
  candidates: DrawingCandidate[];
}

export interface SheetPriceRow extends PricedRow {
  basis: "sheet" | "area" | "none";
}

export interface FoldRow extends PricedRow {
  key: string;
  label: string;
}

/** All files of a drawing run together. */
export interface DrawingBundle {
  fileName: string;
  projectName: string;
  /** Pages that were measured: those that are billed. */
  totalPages: number;
  /** Pages that could not be counted; the user must be told. */
  uncountedPages: number;
  truncated: boolean;
  sheets: SheetGroup[];
  /** Names of files beside the drawings that look like documents: nobody has read what they order. */
  unread: string[];
}

/** Whether the files look like drawings, documents or both. */
export interface DrawingPreflight {
  kind: "drawing" | "document" | "mixed" | "unknown";
  title: string;
  detail: string;
  confidence: "high" | "medium" | "low";
  evidence: string[];
  segments: { kind: "large" | "document"; pages: number; firstPage: number; label: string }[];
  /** Two sets of pages lie in one file. */
  suggestSplit: boolean;
  byName: boolean;
  sheets: SheetGroup[];
  largePages: number;
  documentPages: number;
  totalPages: number;
}
