/*
 * Draws PDF pages on a canvas as PNG files and hands the first pages of a document to text
 * recognition. `ocrPdfPages` lets `drawFirstPages` render all the pages it will take, then gives
 * the pictures to `recognizeImages` in one call. The engine therefore counts places in that list,
 * which have to be turned back into page numbers. One result object passes through both steps and
 * gathers the warnings. Each opening of the document is paired with `releasePdf` in a `finally`,
 * so failure and cancelling release it too.
 */
import type { PDFPageProxy } from "pdfjs-dist";
import { isAbortError, throwIfAborted, untilAborted } from "../../core/basics/abort";
import { EndlessPdfError } from "./endlessPages";
import { PDF_OCR_MAX_PAGES } from "./limits";
import { LOW_CONFIDENCE, type OcrWord, recognizeImages } from "./ocr";
import { pictureForOcr } from "./ocrPicture";
import { mmFromPoints } from "./paperSizes";
import { drawPdfPage, openPdf, releasePdf } from "./pdfDocument";
import { reasonOf } from "./reasonOf";

// Text recognition of scanned PDF pages, and a page as a picture.

/** The longest side of a drawn page in pixels. */
export const PDF_OCR_MAX_DIMENSION = 2200;
/**
 * A caller that asks for a smaller longest side gets this one instead.
 */
const LEAST_MAX_DIMENSION = 800;
/** Pixels for each point of the page, at most. */
const LARGEST_SCALE = 2.5;
const TABLE_LINES = { across: 0.35, down: 0.25 };
const THICKEST_LINE_MM = 2;

export interface PdfOcrPage {
  /** Counted from 1. */
  page: number;
  text: string;
  /** 0 to 100. */
  confidence: number;
  widthPx: number;
  heightPx: number;
  words: OcrWord[];
}

export interface PdfOcrResult {
  pages: PdfOcrPage[];
  text: string;
  confidence: number;
  /** True when the document has more pages. */
  truncated: boolean;
  warnings: string[];
}

export interface PdfOcrProgress {
  page?: number;
  totalPages?: number;
  /** 0 to 1. */
  progress?: number;
}

export interface PdfOcrOptions {
  maxPages?: number;
  maxDimension?: number;
  /** The engine's page segmentation mode. */
  psm?: string;
  /** False leaves the ruled lines of tables in the pictures. */
  stripLines?: boolean;
  onProgress?: (text: string) => void;
  /**
   * Runs through the pages twice: first while they are drawn, then again while they are
   * recognised.
   */
  onStageProgress?: (progress: PdfOcrProgress) => void;
  signal?: AbortSignal;
}

/**
 * False in a worker, for example, where there is no `document` to create a canvas with.
 */
export const pdfOcrSupported = () => typeof document !== "undefined" && typeof HTMLCanvasElement !== "undefined";

/** One page as a PNG picture. */
export async function renderPdfPageImage(
  file: Blob,
  {
    page = 1,
    maxDimension = PDF_OCR_MAX_DIMENSION,
    signal,
  }: { page?: number; maxDimension?: number; signal?: AbortSignal } = {},
): Promise<File> {
  if (!pdfOcrSupported()) throw new Error("当前环境不支持 PDF 渲染（缺少 Canvas）");
  throwIfAborted(signal);
  try {
    const pdf = await untilAborted(openPdf(file), signal);
    if (pdf.numPages === 0) throw new Error("PDF 没有页面");
    // Page 0 becomes 1, and page 9 of a document with 5 pages becomes 5. An empty document must be
    // refused before this, since the result would be 0.
    const number = Math.min(pdf.numPages, Math.max(1, page));
    const drawn = await drawPage(await untilAborted(pdf.getPage(number), signal), {
      maxDimension,
      stripLines: false,
      signal,
    });
    return drawn.picture;
  } finally {
    releasePdf(file);
  }
}

interface DrawnPage {
  picture: File;
  page: number;
  widthPx: number;
  heightPx: number;
}

async function drawPage(
  page: PDFPageProxy,
  { maxDimension, stripLines, signal }: { maxDimension: number; stripLines: boolean; signal?: AbortSignal },
): Promise<DrawnPage> {
  const { width, height } = page.getViewport({ scale: 1 });
  // At scale 1 a pixel is a point. An A4 page is about 842 points long: 2200 / 842 is 2.61, so the
  // cap of 2.5 holds and the picture is about 2105 pixels long. An A3 page of about 1191 points
  // gets 1.85. The inner 1 keeps a page without size from dividing by zero.
  const scale = Math.min(LARGEST_SCALE, Math.max(LEAST_MAX_DIMENSION, maxDimension) / Math.max(1, width, height));
  const canvas = document.createElement("canvas");
  // Rounding down could leave a very narrow page with 0 pixels, and such a canvas yields no
  // picture.
  canvas.width = Math.max(1, Math.floor(width * scale));
  canvas.height = Math.max(1, Math.floor(height * scale));
  try {
    // Opaque, the system smooths letters better. Not where colours are counted: it smooths with coloured edges.
    const context = canvas.getContext("2d", { alpha: false });
    if (!context) throw new Error("Canvas 2D 不可用");
    await drawPdfPage(page, context, scale, signal);
    const drawn = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
    // `toBlob` cannot be cancelled, so the signal is looked at once it is done, and before an
    // empty result is reported as an error.
    throwIfAborted(signal);
    if (!drawn) throw new Error("页面渲染结果为空");
    // The thickness becomes a fraction of the longer side: on A4, 2 / 297 or about 0.0067. That
    // way it does not depend on the scale of the drawing.
    const lines = { ...TABLE_LINES, thickest: THICKEST_LINE_MM / mmFromPoints(Math.max(width, height)) };
    // Without `stripLines` the picture skips the worker altogether, so its paper is not whitened
    // either.
    const ready = stripLines ? await untilAborted(pictureForOcr(drawn, { lines }), signal) : drawn;
    const picture = new File([ready], `pdf-${page.pageNumber}.png`, { type: "image/png" });
    // The canvas size is read here before the `finally` block sets it to 0.
    return { picture, page: page.pageNumber, widthPx: canvas.width, heightPx: canvas.height };
  } finally {
    page.cleanup();
    // Frees its memory at once.
    canvas.width = 0;
    canvas.height = 0;
  }
}

/** Recognises the text of the first pages. Trouble with single pages becomes a warning. */
export async function ocrPdfPages(file: Blob, options: PdfOcrOptions = {}): Promise<PdfOcrResult> {
  const { psm, onProgress, onStageProgress, signal } = options;
  const result: PdfOcrResult = { pages: [], text: "", confidence: 0, truncated: false, warnings: [] };
  if (!pdfOcrSupported()) return { ...result, warnings: ["当前环境不支持 PDF 本机 OCR（缺少 Canvas）"] };

  // This also fills `truncated` and `warnings` of the result, so they are kept even when no page
  // could be drawn.
  const drawn = await drawFirstPages(file, options, result);
  throwIfAborted(signal);
  if (drawn.pages.length === 0) {
    result.warnings.push("PDF 页面渲染失败，无法本机 OCR；可让客户发 JPG / PNG 或手工补字段");
    return result;
  }

  onProgress?.("正在本机识别 PDF 文字…");
  const recognized = await recognizeImages(
    drawn.pages.map(({ picture }) => picture),
    ({ page: place = 1, progress, status }) => {
      // The engine's place is not the page number once a page has failed. With pages 1 and 3
      // drawn, place 2 is page 3.
      const page = drawn.pages[place - 1]?.page;
      onProgress?.(`正在识别 PDF 第 ${page}/${drawn.totalPages} 页 · ${status}`);
      onStageProgress?.({ page, totalPages: drawn.totalPages, progress });
    },
    { psm, preserveInterwordSpaces: true, signal },
  );
  result.pages = drawn.pages.map(({ page, widthPx, heightPx }, index) => {
    // Results are matched to pages by their place in the list. A page without a result stays in
    // the list with empty text and confidence 0.
    const { text = "", confidence = 0, words = [] } = recognized[index] ?? {};
    return { page, text: text.trim(), confidence, widthPx, heightPx, words };
  });
  result.text = result.pages
    .map(({ text }) => text)
    .filter(Boolean)
    .join("\n");
  // A plain mean over the drawn pages, where one without text counts too: 90 and 0 give 45. The
  // list is not empty here, because of the early return above.
  result.confidence = result.pages.reduce((sum, { confidence }) => sum + confidence, 0) / result.pages.length;

  // Pages with confidence 0 are left out of this count.
  const unsure = result.pages.filter(({ confidence }) => confidence > 0 && confidence < LOW_CONFIDENCE).length;
  if (unsure > 0) result.warnings.push(`${unsure} 页 OCR 置信度低于 ${LOW_CONFIDENCE}%，可能有错，请逐行核对`);
  if (!result.text) result.warnings.push("OCR 没有识别到文字；可让客户发 JPG / PNG 或手工补字段");
  return result;
}

async function drawFirstPages(
  file: Blob,
  { maxPages = PDF_OCR_MAX_PAGES, maxDimension = PDF_OCR_MAX_DIMENSION, stripLines = true, ...options }: PdfOcrOptions,
  result: PdfOcrResult,
): Promise<{ pages: DrawnPage[]; totalPages: number }> {
  const { onProgress, onStageProgress, signal } = options;
  throwIfAborted(signal);
  try {
    // Outside the inner `try`, so a document that cannot be opened fails the whole call instead of
    // becoming a warning.
    const pdf = await untilAborted(openPdf(file), signal);
    // At least 1, so a `maxPages` of 0 still tries the first page.
    const totalPages = Math.max(1, Math.min(maxPages, pdf.numPages));
    if (pdf.numPages > totalPages) {
      result.truncated = true;
      result.warnings.push(`PDF 共 ${pdf.numPages} 页，只识别了前 ${totalPages} 页`);
    }
    const pages: DrawnPage[] = [];
    for (let number = 1; number <= totalPages; number++) {
      throwIfAborted(signal);
      onProgress?.(`正在渲染 PDF 第 ${number}/${totalPages} 页…`);
      // Counts the pages already finished: page 3 of 4 starts at 0.5.
      onStageProgress?.({ page: number, totalPages, progress: (number - 1) / totalPages });
      try {
        pages.push(
          await drawPage(await untilAborted(pdf.getPage(number), signal), { maxDimension, stripLines, signal }),
        );
      } catch (error) {
        // Cancelling and `EndlessPdfError` stop the whole run. Other errors cost just this page,
        // and the loop goes on.
        if (isAbortError(error) || error instanceof EndlessPdfError) throw error;
        result.warnings.push(`第 ${number} 页渲染失败：${reasonOf(error)}`);
      }
    }
    return { pages, totalPages };
  } finally {
    // The drawn pages are PNG files of their own by now, so recognition does not need the open
    // document.
    releasePdf(file);
  }
}
