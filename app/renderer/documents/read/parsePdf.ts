/*
 * Reads a PDF in steps: page sizes first, then the text layer, then text recognition if there is
 * still no text. The size scan must succeed, since it supplies the page list; later steps turn
 * their failures into warnings, so the user still gets a document. A shared `Reading` carries
 * pages, text and warnings from step to step, and each step changes it in place. Cancelling is the
 * exception everywhere: an abort error is passed on unchanged. At the end `documentOf` infers
 * tables and builds the result.
 */
import { isAbortError, throwIfAborted } from "../../core/basics/abort";
import {
  largeFileModeNote,
  MAX_BYTES_BY_KIND,
  PDF_OCR_MAX_PAGE_MM,
  PDF_OCR_MAX_PAGES,
  PDF_OCR_TOTAL_PAGE_LIMIT,
  PDF_OVERSIZE_MESSAGE,
  PDF_SIZE_SCAN_LARGE_PAGES,
  PDF_SIZE_SCAN_NORMAL_PAGES,
  PDF_TEXT_MAX_CHARS,
  PDF_TEXT_MAX_PAGES,
  PDF_VISION_MAX_PAGES,
} from "./limits";
import { LOW_CONFIDENCE } from "./ocr";
import { ocrPdfPages, pdfOcrSupported } from "./ocrPdf";
import { countChars, FileParseError, type ParsedDoc, type ParsedPage, withDocId } from "./parsedDoc";
import { isProtectedPdf, releasePdf } from "./pdfDocument";
import { type PdfSizeScan, scanPdfPageSizes } from "./pdfPageSizes";
import { extractPdfText } from "./pdfText";
import { reasonOf } from "./reasonOf";
import { inferTextTables } from "./textTables";

export interface PdfStageProgress {
  stage: "reading-sizes" | "text-layer" | "ocr";
  page?: number;
  totalPages?: number;
  /** 0 to 1. */
  progress?: number;
}

export interface ParsePdfOptions {
  /** False reads the page sizes only. */
  needText?: boolean;
  /** False leaves out text recognition. */
  ocrPdf?: boolean;
  /** Reads fewer page sizes, for files that take long. */
  largeFileMode?: boolean;
  signal?: AbortSignal;
  onProgress?: (text: string) => void;
  onStageProgress?: (progress: PdfStageProgress) => void;
}

/** How much of a PDF is read. */
export const pdfParseLimits = (largeFileMode = false) => ({
  sizeScanPages: largeFileMode ? PDF_SIZE_SCAN_LARGE_PAGES : PDF_SIZE_SCAN_NORMAL_PAGES,
  textPages: PDF_TEXT_MAX_PAGES,
  textChars: PDF_TEXT_MAX_CHARS,
  ocrPages: PDF_OCR_MAX_PAGES,
  ocrTotalPages: PDF_OCR_TOTAL_PAGE_LIMIT,
  visionPages: PDF_VISION_MAX_PAGES,
});
export type PdfParseLimits = ReturnType<typeof pdfParseLimits>;

/** Why a scan is not recognised on this computer; empty when it can be. */
export function pdfOcrSkipWarning({ pages, hasLargePage }: { pages: number; hasLargePage: boolean }): string {
  // Checked before the large page, so a document with both troubles reports its page count.
  if (pages > PDF_OCR_TOTAL_PAGE_LIMIT) {
    return `PDF 共 ${pages} 页，超过本机 OCR 的 ${PDF_OCR_TOTAL_PAGE_LIMIT} 页上限，已跳过本机识别；请拆分成小份再试，或手工补字段`;
  }
  return hasLargePage ? "PDF 是大幅面图纸，已跳过本机 OCR；请让客户发 JPG / PNG，或手工补字段" : "";
}

/** What the steps find out, one after the other. */
interface Reading {
  file: File;
  options: ParsePdfOptions;
  limits: PdfParseLimits;
  /**
   * One entry for each page of the document in order, so page n is at place n - 1.
   */
  pages: ParsedPage[];
  warnings: string[];
  text: string;
  textSource: "text-layer" | "ocr" | "none";
  /**
   * Set only when recognition found text. `confidence` is 0 to 100 here, unlike that of the
   * finished document.
   */
  ocr?: { pages: number; confidence: number };
}

/** Reads page sizes, text and tables of a PDF. Fails with `FileParseError`, or with the abort error when cancelled. */
export async function parsePdf(file: File, options: ParsePdfOptions = {}): Promise<ParsedDoc & { id: string }> {
  // Checked before anything is opened, so a file that is too large costs no reading.
  if (file.size > MAX_BYTES_BY_KIND.pdf) {
    const guidance = "请拆分/压缩后重试，或只发关键页（封面/报价页/盖章页），也可以手工开单。";
    throw new FileParseError("oversize", PDF_OVERSIZE_MESSAGE, guidance);
  }
  const { signal, needText = true, ocrPdf = true, largeFileMode } = options;
  throwIfAborted(signal);
  const limits = pdfParseLimits(largeFileMode === true);
  const scan = await scanSizes(file, options, limits);
  throwIfAborted(signal);

  const reading: Reading = {
    file,
    options,
    limits,
    pages: pagesOf(scan),
    warnings: sizeWarnings(scan, largeFileMode === true),
    text: "",
    textSource: "none",
  };
  if (needText) await readTextLayer(reading);
  // An empty text is the one sign for recognition, whether the layer was missing or could not be
  // read. If a text layer gives text for some pages only, its silent pages are not recognised.
  if (needText && ocrPdf && !reading.text) await recognizeText(reading);
  throwIfAborted(signal);
  return withDocId(documentOf(reading, scan));
}

async function scanSizes(file: File, { signal, onProgress, onStageProgress }: ParsePdfOptions, limits: PdfParseLimits) {
  onProgress?.("正在读取 PDF 页数 / 页面尺寸…");
  onStageProgress?.({ stage: "reading-sizes" });
  const report = (page: number, totalPages: number) => {
    onProgress?.(`正在读取 PDF 页尺寸：${page}/${totalPages}…`);
    onStageProgress?.({ stage: "reading-sizes", page, totalPages, progress: page / totalPages });
  };
  try {
    return await scanPdfPageSizes(file, report, { maxPages: limits.sizeScanPages, signal });
  } catch (error) {
    // Must come before the other cases, or cancelling would be shown as a broken file.
    if (isAbortError(error)) throw error;
    if (isProtectedPdf(error)) {
      const guidance = "在 PDF 工具里解除密码，或让客户另发一份无密码 PDF";
      throw new FileParseError("parse_failed", "PDF 有密码保护，打不开；请去掉密码后再上传", guidance);
    }
    const reason = reasonOf(error, "文件可能已损坏");
    throw new FileParseError("parse_failed", `PDF 打不开（${reason}）`, "请重新导出 PDF，或换一份文件后再试");
  } finally {
    // The steps after this one get the file itself, not the document opened here.
    releasePdf(file);
  }
}

/**
 * The list covers the whole document even when the scan stopped early. With 3 sizes for 5 pages,
 * pages 4 and 5 have an index but no width or height.
 */
const pagesOf = ({ sizes, totalPages }: PdfSizeScan): ParsedPage[] =>
  Array.from({ length: totalPages }, (_, place) => {
    const size = sizes[place];
    if (!size) return { index: place + 1 };
    const { widthMm: width, heightMm: height, sizeLabel } = size;
    return { index: place + 1, width, height, unit: "mm", ...(sizeLabel && { sizeLabel }) };
  });

function sizeWarnings({ truncated, scannedPages, totalPages, groups }: PdfSizeScan, largeFileMode: boolean): string[] {
  const warnings: string[] = [];
  if (truncated) warnings.push(`页尺寸只统计了前 ${scannedPages} 页（共 ${totalPages} 页），后面的页面没有计入`);
  if (largeFileMode) warnings.push(largeFileModeNote());
  if (groups.length === 0) warnings.push("PDF 页尺寸读不出来；打印计价前需要客户确认尺寸");
  return warnings;
}

/**
 * Fills `text` and the page texts if the layer can be read. On failure it leaves `text` empty,
 * which lets `parsePdf` go on to recognition.
 */
async function readTextLayer(reading: Reading) {
  const { file, options, limits, pages, warnings } = reading;
  const { signal, onProgress, onStageProgress } = options;
  onProgress?.("正在抽取 PDF 文字层…");
  onStageProgress?.({ stage: "text-layer" });
  try {
    const { text, pageTexts, truncated, garbledPages } = await extractPdfText(file, {
      maxPages: limits.textPages,
      maxChars: limits.textChars,
      signal,
      onPage: (page, totalPages) =>
        onStageProgress?.({ stage: "text-layer", page, totalPages, progress: page / totalPages }),
    });
    reading.text = text;
    reading.textSource = "text-layer";
    // `pageTexts` starts at place 0 and page indexes at 1. Pages beyond the texts that were read
    // stay without text.
    for (const page of pages) setText(page, pageTexts[page.index - 1]);
    if (truncated) {
      warnings.push(`文字只抽取了前 ${limits.textPages} 页 / ${limits.textChars} 字，问内容时可能不完整`);
    }
    // Pages after the limit were not read, so they are not called silent; the warning about
    // truncation speaks for them.
    const silent = pages.filter(({ index, text }) => index <= limits.textPages && !text).map(({ index }) => index);
    if (silent.length > 0) warnings.push(`第 ${inRanges(silent)} 页没有文字（空白页或扫描页），这些页的内容没有读到`);
    if (garbledPages.length > 0) warnings.push(`第 ${inRanges(garbledPages)} 页有读不出的字符，可能缺数字，请对照原文`);
  } catch (error) {
    if (isAbortError(error)) throw error;
    const reason = reasonOf(error);
    // The kind of failure is recognised by the wording of the reason, so changing that message can
    // change which warning appears.
    const isScan = /没有文字层|扫描件|PdfNoText/i.test(reason);
    warnings.push(isScan ? "PDF 没有文字层（可能是扫描件）。" : `PDF 文字层读取失败：${reason}`);
  }
}

function setText(page: ParsedPage | undefined, text: string | undefined) {
  if (page && text) page.text = text;
}

/** "3、5-7" for 3, 5, 6 and 7. */
function inRanges(numbers: readonly number[]): string {
  const ranges: [first: number, last: number][] = [];
  for (const number of numbers) {
    const range = ranges.at(-1);
    // Extends the last range if the number follows it directly, so the input must be ascending.
    // After 5, the number 6 turns [5, 5] into [5, 6], while 8 would start a range of its own.
    if (range && range[1] === number - 1) range[1] = number;
    else ranges.push([number, number]);
  }
  return ranges.map(([first, last]) => (first === last ? first : `${first}-${last}`)).join("、");
}

/**
 * Recognises a scan on this computer, or adds a warning that says why not. Except for cancelling,
 * trouble here does not fail the document.
 */
async function recognizeText(reading: Reading) {
  const { file, options, limits, pages, warnings } = reading;
  const { signal, onProgress, onStageProgress } = options;
  throwIfAborted(signal);
  // A page of unknown size counts as 0 and does not prevent recognition. One page over the limit
  // is enough to skip the whole document.
  const hasLargePage = pages.some(({ width = 0, height = 0 }) => Math.max(width, height) > PDF_OCR_MAX_PAGE_MM);
  const skipped = pdfOcrSkipWarning({ pages: pages.length, hasLargePage });
  if (skipped) {
    warnings.push(skipped);
    return;
  }
  try {
    if (!pdfOcrSupported()) {
      warnings.push("当前环境不支持 PDF 本机 OCR（缺少 Canvas）；可让客户发 JPG / PNG 或手工补字段");
      return;
    }
    onProgress?.("PDF 没有文字层，正在本机识别文字…");
    const recognized = await ocrPdfPages(file, {
      maxPages: limits.ocrPages,
      psm: "6",
      signal,
      onProgress,
      // The drawing and the recognition of pages both report under the one stage "ocr".
      onStageProgress: (progress) => onStageProgress?.({ stage: "ocr", ...progress }),
    });
    // If nothing was recognised, `textSource` and `ocr` stay as they were, and the document does
    // not claim to come from recognition.
    if (recognized.text) {
      reading.text = recognized.text;
      reading.textSource = "ocr";
      reading.ocr = { pages: recognized.pages.length, confidence: recognized.confidence };
      for (const { page, text } of recognized.pages) setText(pages[page - 1], text);
    }
    // Added in either case, as they also explain why there is no text.
    warnings.push(...recognized.warnings);
  } catch (error) {
    if (isAbortError(error)) throw error;
    warnings.push(`本机 OCR 失败：${reasonOf(error)}；可手工补字段`);
  }
}

function documentOf({ file, pages, warnings, text, textSource, ocr }: Reading, scan: PdfSizeScan): ParsedDoc {
  // Tables are sought page by page so that each can be tied to its page. The joined text is tried
  // only when no page yields a table.
  const onPages = pages.flatMap((page) => (page.text ? inferTextTables(page.text, page.index) : []));
  const tables = onPages.length > 0 ? onPages : inferTextTables(text);
  if (tables.length > 0) warnings.push(`识别到 ${tables.length} 张表（按文字层排版推断，开单前请核对原文）`);
  return {
    fileName: file.name,
    ext: "pdf",
    bytes: file.size,
    pages,
    tables,
    metadata: {
      pages: scan.totalPages,
      sizeGroupCount: scan.groups.length,
      sizeScanTruncated: Number(scan.truncated),
      textChars: countChars(text),
      hasText: Number(text !== ""),
      textSource,
      ...(tables.length > 0 && { tableCount: tables.length }),
      ...(ocr && { ocrPages: ocr.pages, ocrConfidence: Math.round(ocr.confidence) }),
    },
    warnings,
    parser: ocr ? "pdf+ocr" : "pdf",
    confidence: confidenceOf(textSource, ocr?.confidence),
    ...(text && { text }),
  };
}

/**
 * Gives fixed values from 0 to 1 by the source of the text. The recognition's own 0 to 100 only
 * chooses between 0.82 and 0.7, with `LOW_CONFIDENCE` itself still getting the higher one.
 */
function confidenceOf(textSource: Reading["textSource"], ocrConfidence = 0): number {
  if (textSource === "text-layer") return 0.85;
  if (textSource === "none") return 0.6;
  return ocrConfidence >= LOW_CONFIDENCE ? 0.82 : 0.7;
}
