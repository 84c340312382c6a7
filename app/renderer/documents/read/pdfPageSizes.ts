import type { PDFDocumentProxy } from "pdfjs-dist";
import { throwIfAborted, untilAborted } from "../../core/basics/abort";
import { roundQty } from "../../core/basics/numbers";
import { PDF_SIZE_SCAN_NORMAL_PAGES } from "./limits";
import { mmFromPoints, sizeLabelOf } from "./paperSizes";
import { openPdf } from "./pdfDocument";

export const PDF_SCAN_MAX_PAGES = PDF_SIZE_SCAN_NORMAL_PAGES;
const REPORT_EVERY = 5;

export interface PdfPageSize {
  widthMm: number;
  heightMm: number;
  /** The paper's name; empty for a size that has none. */
  sizeLabel: string;
}

/** The pages of one size, wherever they lie. The sizes are those of the first one. */
export interface PdfSizeGroup extends PdfPageSize {
  pages: number;
  /** Counted from 1. */
  firstPage: number;
}

export interface PdfSizeScan {
  /** Named papers by name, then the others, the most pages first. */
  groups: PdfSizeGroup[];
  /** Each scanned page's own size; nothing for one that cannot be read. */
  sizes: (PdfPageSize | undefined)[];
  totalPages: number;
  truncated: boolean;
  scannedPages: number;
}

/** Measures the pages of a PDF without drawing them. It stays open: the caller releases it with `releasePdf`. */
export async function scanPdfPageSizes(
  file: Blob,
  onProgress?: (page: number, pages: number) => void,
  { maxPages = PDF_SCAN_MAX_PAGES, signal }: { maxPages?: number; signal?: AbortSignal } = {},
): Promise<PdfSizeScan> {
  throwIfAborted(signal);
  const pdf = await untilAborted(openPdf(file), signal);
  const totalPages = pdf.numPages;
  const scannedPages = Math.min(totalPages, Math.max(1, maxPages));
  const sizes: PdfSizeScan["sizes"] = [];
  const groups = new Map<string, PdfSizeGroup>();
  for (let number = 1; number <= scannedPages; number++) {
    const size = await untilAborted(sizeOfPage(pdf, number), signal);
    sizes.push(size);
    if (size) {
      const key = size.sizeLabel || sidesOf(size);
      const group = groups.get(key);
      if (group) group.pages += 1;
      else groups.set(key, { ...size, pages: 1, firstPage: number });
    }
    if (number % REPORT_EVERY === 0 || number === scannedPages) onProgress?.(number, scannedPages);
  }
  return {
    groups: [...groups.values()].sort(byPaper),
    sizes,
    totalPages,
    truncated: totalPages > scannedPages,
    scannedPages,
  };
}

async function sizeOfPage(pdf: PDFDocumentProxy, number: number): Promise<PdfPageSize | undefined> {
  try {
    const page = await pdf.getPage(number);
    const { width, height } = page.getViewport({ scale: 1 });
    page.cleanup();
    if (!(width > 0 && height > 0)) return undefined;
    const [widthMm, heightMm] = [roundQty(mmFromPoints(width)), roundQty(mmFromPoints(height))];
    return { widthMm, heightMm, sizeLabel: sizeLabelOf(widthMm, heightMm) };
  } catch {
    return undefined;
  }
}

const sidesOf = ({ widthMm, heightMm }: PdfPageSize) =>
  [widthMm, heightMm]
    .sort((a, b) => a - b)
    .map((side) => side.toFixed(1))
    .join("x");

const byPaper = (a: PdfSizeGroup, b: PdfSizeGroup) => {
  if (a.sizeLabel && b.sizeLabel) return a.sizeLabel < b.sizeLabel ? -1 : 1;
  if (a.sizeLabel || b.sizeLabel) return a.sizeLabel ? -1 : 1;
  return b.pages - a.pages;
};
