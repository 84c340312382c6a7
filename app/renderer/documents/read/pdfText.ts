import { throwIfAborted, untilAborted } from "../../core/basics/abort";
import { textOfPage } from "./endlessPages";
import { PDF_TEXT_MAX_CHARS, PDF_TEXT_MAX_PAGES } from "./limits";
import { countChars } from "./parsedDoc";
import { openPdf, releasePdf } from "./pdfDocument";
import { textFilledIn } from "./pdfFilledIn";
import { isScanStamp, linesOf, piecesOf, type TextItem, withoutLetterNumbers } from "./pdfLines";
import { isUnreadable, spokenTextReader } from "./pdfSpokenText";

/** With less, a few stray characters on scanned pages would count as the document's text. */
const FEWEST_CHARS = 20;
const FEWEST_LINES = 2;

export interface PdfTextResult {
  /** All pages of the document, not only those read. */
  pages: number;
  lines: string[];
  /** The lines as one text, cut to the most characters wanted. */
  text: string;
  /** Characters that are not blank, before the cut. */
  charCount: number;
  truncated: boolean;
  /**
   * One for each page of the document, empty for those not read; never cut. Their lines begin with a tab for each cell of a
   * table that is empty.
   */
  pageTexts: string[];
  /** Pages with characters that the file does not tell; sometimes the digits of prices. */
  garbledPages: number[];
}

/** A PDF whose pages are pictures, or nearly so. */
export class PdfNoTextError extends Error {
  override name = "PdfNoTextError";

  constructor(message = "这份 PDF 没有文字层（多半是扫描件），P2 只支持文本型 PDF") {
    super(message);
  }
}

export const isPdfTextTruncated = (read: { numPages: number; pagesRead: number; chars: number; maxChars: number }) =>
  read.chars > read.maxChars || read.numPages > read.pagesRead;

export interface PdfTextOptions {
  maxPages?: number;
  maxChars?: number;
  signal?: AbortSignal;
  onPage?: (page: number, totalPages: number) => void;
}

/** The text that a PDF carries, line by line; a tab stands between columns. Fails with `PdfNoTextError` for a scan. */
export async function extractPdfText(
  file: Blob,
  { maxPages = PDF_TEXT_MAX_PAGES, maxChars = PDF_TEXT_MAX_CHARS, signal, onPage }: PdfTextOptions = {},
): Promise<PdfTextResult> {
  throwIfAborted(signal);
  try {
    const document = await untilAborted(openPdf(file), signal);
    const pagesRead = Math.min(document.numPages, maxPages);
    const pageItems: TextItem[][] = [];
    const filledIn: TextItem[][] = [];
    const garbledPages: number[] = [];
    const readSpokenText = spokenTextReader(file);
    for (let number = 1; number <= pagesRead; number++) {
      const page = await untilAborted(document.getPage(number), signal);
      onPage?.(number, pagesRead);
      const found = await untilAborted(textOfPage(page), signal);
      let items = found.flatMap((item): TextItem[] => ("str" in item ? [item] : []));
      if (items.some(isUnreadable)) items = (await untilAborted(readSpokenText(page), signal)) ?? items;
      if (items.some(isUnreadable)) garbledPages.push(number);
      pageItems.push(items);
      filledIn.push(await untilAborted(textFilledIn(page), signal));
      page.cleanup();
    }

    const pageLines = linesOfPages(pageItems, filledIn);
    const text = pageLines
      .flat()
      .map((line) => line.trim())
      .join("\n");
    const charCount = countChars(text);
    const pages = document.numPages;
    const truncated = isPdfTextTruncated({ numPages: pages, pagesRead, chars: text.length, maxChars });
    const pageTexts = Array.from({ length: pages }, (_, place) => pageLines[place]?.join("\n") ?? "");
    const kept = text.slice(0, maxChars);
    return { pages, lines: kept.split("\n"), text: kept, charCount, truncated, pageTexts, garbledPages };
  } finally {
    releasePdf(file);
  }
}

/** The lines of each page with what was filled in there. Fails when the pages are pictures, or nearly so. */
function linesOfPages(pageItems: readonly TextItem[][], filledIn: readonly TextItem[][]): string[][] {
  const own = withoutLetterNumbers(pageItems);
  const table = { columns: [] };
  const ownLines = own.map((items) => {
    const lines = linesOf(piecesOf(items), table);
    return isScanStamp(lines) ? [] : lines;
  });
  const all = ownLines.flat();
  if (all.length < FEWEST_LINES || countChars(all.join("")) < FEWEST_CHARS) throw new PdfNoTextError();
  return ownLines.map((lines, place) => {
    // A remark on a scanned page does not make it one that was read.
    const added = lines.length > 0 ? (filledIn[place] ?? []) : [];
    return added.length > 0 ? linesOf(piecesOf([...(own[place] ?? []), ...added])) : lines;
  });
}
