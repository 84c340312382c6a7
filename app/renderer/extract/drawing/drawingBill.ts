import type { OrderDraft } from "../../assistant/drafts/orderDraft";
import type { Product } from "../../core/records/product";
import { unfinished } from "../unfinished";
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

/** The card as it first stands, with what the order note says of copies and folding. */
export const startDrawing: (bundle: DrawingBundle, note: string) => DrawingChoice = unfinished;

export const billDrawings: (
  bundle: DrawingBundle,
  products: readonly Product[],
  note: string,
  choice: DrawingChoice,
) => DrawingBill = unfinished;

/** The draft for order entry. */
export const drawingOrderDraft: (
  bundle: DrawingBundle,
  bill: DrawingBill,
  note: string,
  choice: DrawingChoice,
) => OrderDraft = unfinished;
