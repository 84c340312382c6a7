/*
 * Fills in order lines for drawing files in which no line was recognized, so that their sheets can
 * still be charged. applyDrawingFallback pairs each part with its file by id, asks whether the
 * file is a billable drawing, and has drawingFallbackItems turn the page groups into lines. Parts
 * that need nothing pass through as they are, and the notes and alerts tell the user what was made
 * up and what was not measured.
 */
import type { ExtractNotes, PageSizeGroup } from "../extractResult";
import { type FileRole, isBillableRole } from "../fileRoles";
import type { OrderExtract, OrderExtractItem } from "../orderExtract";

// Drawings hold no lines that anybody could read, and are charged by the sheet all the same.

/** One file's fields of an order. */
export interface ExtractPart {
  fileId: string;
  fileName: string;
  extract: OrderExtract;
}

export interface PartFile {
  fileId: string;
  fileName: string;
  role: FileRole;
  /** 0 when unknown. */
  pageCount: number;
  pageSizeGroups?: readonly PageSizeGroup[];
}

const DRAWING_NAME = /图纸|施工图|竣工图|平面图|蓝图|白图|工程图|CAD|晒图|图框|图号/i;
/**
 * Takes "A1" and "A1+1/4", but neither "A3" nor "A1加长": after the size only a plus may follow.
 */
const LARGE_PAPER = /^A[012](?:\s*\+.*)?$/;

/**
 * Either sign is enough: a word in the file name, or a single group on large paper among many
 * small ones.
 */
const isDrawing = ({ fileName, pageSizeGroups = [] }: PartFile) =>
  DRAWING_NAME.test(fileName) || pageSizeGroups.some(({ label }) => LARGE_PAPER.test(label.trim()));

const sumPages = (groups: readonly PageSizeGroup[]) => groups.reduce((sum, { pages }) => sum + pages, 0);

const MOST_GROUPS = 6;

/** The pages by their size; rare sizes and pages that were not measured are groups without a name. */
export function drawingPageGroups(pageSizeGroups: readonly PageSizeGroup[] = [], pageCount = 0): PageSizeGroup[] {
  const measured = pageSizeGroups.filter(({ pages }) => pages > 0);
  // Above six sizes only the first five keep their names, which leaves the sixth place for the
  // rest. Nothing is sorted here, so the order of the input decides which are named.
  const named = measured.length > MOST_GROUPS ? measured.slice(0, MOST_GROUPS - 1) : measured;
  const rare = sumPages(measured) - sumPages(named);
  const unmeasured = pageCount - sumPages(measured);
  // Nine sizes, eight of 4 pages and one of 3, in a file of 40 pages give five groups of 4, then
  // 15 rare and 5 unmeasured. The filter also drops the negative rest that comes of an unknown
  // pageCount of 0.
  return [...named, { label: "", pages: rare }, { label: "", pages: unmeasured }].filter(({ pages }) => pages > 0);
}

export function drawingFallbackItems(file: PartFile): OrderExtractItem[] {
  // Cuts from the last dot only: "a.b.pdf" becomes "a.b". A name that is nothing but an ending
  // falls back to the general word.
  const name = file.fileName.replace(/\.[^.]*$/, "").trim() || "工程图纸";
  return drawingPageGroups(file.pageSizeGroups, file.pageCount).map(({ label, pages, widthMm, heightMm }) => ({
    name,
    spec: label || (widthMm && heightMm ? `${widthMm}×${heightMm}mm` : ""),
    category: "工程图纸",
    unit: "张",
    widthMm: widthMm ?? null,
    heightMm: heightMm ?? null,
    qty: pages,
    copies: 1,
    unitPriceCents: null,
    amountCents: null,
    processes: [],
    confidence: 0.55,
  }));
}

export interface DrawingFallback extends ExtractNotes {
  parts: ExtractPart[];
  /** How many files got lines. */
  files: number;
}

/** Gives drawings without lines one line for each size of sheet. */
export function applyDrawingFallback(parts: readonly ExtractPart[], files: readonly PartFile[]): DrawingFallback {
  const result: DrawingFallback = { parts: [], files: 0, notes: [], alerts: [] };
  for (const part of parts) {
    const file = files.find(({ fileId }) => fileId === part.fileId);
    const isWanted = file && part.extract.items.length === 0 && isBillableRole(file.role) && isDrawing(file);
    const items = isWanted ? drawingFallbackItems(file) : [];
    // Copies the part instead of changing it, so the caller's extract keeps its empty list. A
    // drawing with no known pages yields no items and passes through too.
    result.parts.push(items.length > 0 ? { ...part, extract: { ...part.extract, items } } : part);
    if (!file || items.length === 0) continue;

    const { fileName, pageCount, pageSizeGroups = [] } = file;
    result.files += 1;
    result.notes.push(
      `「${fileName}」没有识别到单据明细，已按图幅与页数生成 ${items.length} 个工作项，请核对图幅 / 数量 / 货品价格。`,
    );
    const covered = sumPages(pageSizeGroups);
    // With nothing measured there is no alert, as the one line then simply holds the whole page
    // count.
    if (covered > 0 && covered < pageCount) {
      result.alerts.push(
        `「${fileName}」页尺寸只统计了前 ${covered} 页（共 ${pageCount} 页），其余页已单独列为待核对项。`,
      );
    }
  }
  return result;
}
