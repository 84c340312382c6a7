import type { Product } from "../../core/records/product";
import type { OrderDraft } from "../drafts/orderDraft";
import { buildDrawingDraft } from "./drawingDraft";
import { drawingColorIn } from "./drawingProducts";
import { foldServiceRows, MOST_COPIES, parseDrawingServices, priceSheets } from "./sheetPrices";
import type { DrawingBundle, DrawingColor, DrawingServices, FoldRow, SheetPriceRow } from "./sheetTypes";

// The rules of the drawing card.

/** What the user chooses on the card. */
export interface DrawingChoice {
  projectName: string;
  color: DrawingColor;
  copies: number;
  fold: boolean;
}

export interface DrawingBill {
  rows: SheetPriceRow[];
  foldRows: FoldRow[];
  services: DrawingServices;
  totalCents: number;
  /** Rows that the price list has no price for. */
  openPrices: number;
  /** Without copies. */
  sheetCount: number;
}

/** The card as it first stands, with what the order note says of colour, copies and folding. */
export function startDrawing({ projectName }: Pick<DrawingBundle, "projectName">, note: string): DrawingChoice {
  const { copies, fold } = parseDrawingServices(note);
  return { projectName, color: drawingColorIn(note) ?? "blue", copies, fold };
}

export function billDrawings(
  { sheets }: Pick<DrawingBundle, "sheets">,
  products: readonly Product[],
  note: string,
  { color, copies: typed, fold }: DrawingChoice,
): DrawingBill {
  const copies = Math.min(MOST_COPIES, Math.max(1, Math.round(typed) || 1));
  const noted = parseDrawingServices(note);
  const foldMode = fold && noted.foldMode === "none" ? "plain" : noted.foldMode;
  const services = { ...noted, copies, fold, foldMode };
  const rows = priceSheets(sheets, products, color, copies);
  const foldRows = foldServiceRows(sheets, products, services);
  const all = [...rows, ...foldRows];
  return {
    rows,
    foldRows,
    services,
    totalCents: all.reduce((sum, { amountCents }) => sum + amountCents, 0),
    openPrices: all.filter(({ unitPriceCents }) => unitPriceCents === null).length,
    sheetCount: sheets.reduce((sum, { pages }) => sum + pages, 0),
  };
}

const ABOUT_PRINTS = /[份套叠]|蓝图|白图/;

export function drawingOrderDraft(
  bundle: DrawingBundle,
  { rows, foldRows, services }: DrawingBill,
  note: string,
  { projectName, color }: DrawingChoice,
): OrderDraft {
  const { totalPages, uncountedPages } = bundle;
  const noted = startDrawing(bundle, note);
  const isChanged = noted.color !== color || noted.copies !== services.copies || noted.fold !== services.fold;
  const isOverruled = isChanged && ABOUT_PRINTS.test(note);
  return buildDrawingDraft({
    projectName: projectName.trim() || bundle.projectName,
    color,
    rows,
    serviceRows: foldRows,
    services,
    totalPages,
    uncountedPages,
    note: isOverruled ? `原说明「${note.trim()}」，以上面改过的为准` : note,
  });
}
