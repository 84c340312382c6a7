import { newId } from "../../core/basics/ids";
import { formatFixed, roundMoney } from "../../core/basics/numbers";
import { draftTotal, type OrderDraft, type OrderDraftItem, type PriceGap } from "../drafts/orderDraft";
import { foldName, foldSize } from "./sheetPrices";
import {
  DRAWING_COLOR_LABELS,
  type DrawingColor,
  type DrawingServices,
  type FoldRow,
  type SheetGroup,
  type SheetPriceRow,
} from "./sheetTypes";

// Priced sheets become the draft of an order.

export interface DrawingDraftInput {
  projectName: string;
  color: DrawingColor;
  rows: readonly SheetPriceRow[];
  serviceRows: readonly FoldRow[];
  services: DrawingServices;
  /** Pages that were counted, without copies. */
  totalPages: number;
  uncountedPages?: number;
  note?: string;
}

interface DraftPart {
  item: OrderDraftItem;
  gap?: Omit<PriceGap, "itemIndex">;
  missing?: string;
}

const sizeText = ({ shortMm, longMm }: SheetGroup) => `${shortMm}×${longMm}mm`;

const joined = (texts: readonly (string | false | undefined)[], separator = "；") =>
  texts.filter((text) => text).join(separator);

/** What the customer is told when not every page could be counted; empty when all were. */
export const uncountedNote = (totalPages: number, uncountedPages: number) =>
  uncountedPages > 0 ? `页数较多或有页面读不出，只统计了 ${totalPages} 页，另有 ${uncountedPages} 页没有计入` : "";

export function buildDrawingDraft(input: DrawingDraftInput): OrderDraft {
  const { projectName, color, rows, serviceRows, services, totalPages, uncountedPages = 0, note = "" } = input;
  const copies = Math.max(1, Math.round(services.copies));
  const parts = [
    ...rows.map((row) => sheetPart(row, input, copies)),
    ...serviceRows.map((row) => foldPart(row, input, copies)),
  ];
  const items = parts.map(({ item }) => item);
  const gaps = parts.flatMap(({ gap }, itemIndex) => (gap ? [{ ...gap, itemIndex }] : []));
  const word = DRAWING_COLOR_LABELS[color];
  const uncounted = uncountedNote(totalPages, uncountedPages);
  return {
    id: newId("draft-drawing"),
    customerName: "",
    taskName: `${word}工程图纸 ${totalPages} 张${copies > 1 ? ` × ${copies} 份` : ""}`,
    projectName,
    requirement: joined([
      `${word}图纸 ${rows.length} 种图幅 / ${totalPages} 张`,
      ...rows.map(({ sheet }) => `${sheet.label} ${sheet.pages} 张`),
      copies > 1 && `打 ${copies} 份（数量已 ×${copies}）`,
      foldingText(services, serviceRows.length),
      note.trim(),
      uncounted && `（${uncounted}，请核对总张数）`,
    ]),
    deliveryAt: "",
    deliveryText: "",
    items,
    total: draftTotal(items),
    missing: parts.flatMap(({ missing }) => missing ?? []),
    ...(gaps.length > 0 && { priceGaps: gaps }),
    note: note.trim(),
    source: "local",
  };
}

function foldingText({ fold, foldMode, foldFromNote }: DrawingServices, sizes: number): string {
  if (fold) return `叠图：${foldName(foldMode)} ${sizes} 种图幅`;
  return foldFromNote ? "不叠图" : "";
}

/** The members that sheets and folding have in common. The typed quantity is that of one copy. */
function chargedFields({ sheet, unitPriceCents, productId }: SheetPriceRow | FoldRow, copies: number) {
  const qty = sheet.pages * copies;
  const price = roundMoney((unitPriceCents ?? 0) / 100);
  return {
    productId,
    unit: "张",
    qtyExpr: String(sheet.pages),
    qtyPerCopy: sheet.pages,
    copies,
    qty,
    price,
    amount: roundMoney(price * qty),
  };
}

const gapOf = (
  key: string,
  sizeLabel: string,
  row: SheetPriceRow | FoldRow,
  named: { name: string; spec: string },
) => ({
  key,
  sizeLabel,
  sizeText: sizeText(row.sheet),
  pages: row.sheet.pages,
  areaExpr: formatFixed(row.sheet.areaSqm),
  suggestedName: named.name,
  suggestedSpec: named.spec,
  candidates: row.candidates,
});

function sheetPart(row: SheetPriceRow, { color }: DrawingDraftInput, copies: number): DraftPart {
  const { sheet, basis, productName, priceNote, unitPriceCents } = row;
  const { label, extended, custom, firstPage } = sheet;
  const item: OrderDraftItem = {
    ...chargedFields(row, copies),
    name: productName || `${DRAWING_COLOR_LABELS[color]}图纸 ${label}`,
    category: "工程图纸",
    spec: `${label} ${sizeText(sheet)}`,
    remark: joined([
      label,
      sizeText(sheet),
      extended && "加长",
      custom && "非标",
      basis === "area" && priceNote,
      firstPage > 0 && `首图第 ${firstPage} 页`,
    ]),
  };
  if (unitPriceCents === null) {
    const gap = gapOf(`drawing-${color}-${sheet.key}`, label, row, { name: item.name, spec: label });
    return { item: { ...item, gapKey: gap.key }, gap, missing: `${label} 待定价` };
  }
  if (basis !== "area") return { item };
  // The product is sold by the square metre; the line counts sheets, at the price of one.
  return { item: { ...item, productQty: sheet.areaSqm } };
}

function foldPart(row: FoldRow, { color, services }: DrawingDraftInput, copies: number): DraftPart {
  const { sheet, productName, label, unitPriceCents } = row;
  const name = foldName(services.foldMode);
  const first = sheet.firstPage > 0 ? `（首图第 ${sheet.firstPage} 页）` : "";
  const item: OrderDraftItem = {
    ...chargedFields(row, copies),
    name: productName || `${name}，${foldSize(sheet)}`,
    category: "叠图",
    spec: foldSize(sheet),
    remark: `${name}；跟 ${sheet.label} 走${first}`,
  };
  if (unitPriceCents !== null) return { item };
  const gap = gapOf(`fold-${color}-${sheet.key}`, label, row, { name: item.name, spec: item.spec });
  return { item: { ...item, gapKey: gap.key }, gap, missing: `${label} 待定价` };
}
