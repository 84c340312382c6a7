import type { PDFDocumentProxy } from "pdfjs-dist";
import { EndlessPdfError } from "./endlessPages";
import { BYTES_PER_MB, inMegabytes, PDF_TEXT_MAX_PAGES } from "./limits";
import { isColorPage } from "./pageColour";
import { mmFromPoints } from "./paperSizes";
import { countChars } from "./parsedDoc";
import { drawPdfPage, isProtectedPdf, LARGEST_PDF_IMAGE, openPdf, releasePdf } from "./pdfDocument";
import { extractPdfText } from "./pdfText";
import { reasonOf } from "./reasonOf";

export const MAX_PDF_BYTES = 60 * BYTES_PER_MB;
export const MAX_SCAN_PAGES = 200;

const SCALE = 0.6;
const LONGEST_SIDE = 2400;
const MAX_PREVIEW_CHARS = 240;
const TOLERANCE_MM = 5;

export const MIXED_SIZES_NOTE = "这份 PDF 的页面尺寸不一致：打印估算按第一页的纸张，开单草稿已按尺寸拆行";

/** A PDF as a print shop prices it. */
export interface PdfReport {
  kind: "pdf";
  name: string;
  sizeBytes: number;
  pages: number;
  colorPages: number;
  bwPages: number;
  /** Of the first page, such as "A4" or "300×200mm". */
  paperSize: string;
  widthMm?: number;
  heightMm?: number;
  /** This and the next three only when the text was asked for. */
  hasText?: boolean;
  textChars?: number;
  textPreview?: string;
  textTruncated?: boolean;
  /** For the user. */
  notes: string[];
}

export interface PdfInspection {
  report: PdfReport;
  /** True for each page in colour. */
  pageColors: boolean[];
  text: string;
  textTruncated: boolean;
}

const PAPERS: readonly [name: string, short: number, long: number][] = [
  ["A4", 210, 297],
  ["A3", 297, 420],
  ["A5", 148, 210],
  ["B5", 176, 250],
  ["B5", 182, 257],
];

interface PageSize {
  width: number;
  height: number;
}

/** Whichever way both lie. */
const isSameSize = (a: PageSize, b: PageSize) =>
  Math.abs(Math.min(a.width, a.height) - Math.min(b.width, b.height)) <= TOLERANCE_MM &&
  Math.abs(Math.max(a.width, a.height) - Math.max(b.width, b.height)) <= TOLERANCE_MM;

export function pdfPaperName(width = 0, height = 0): string {
  if (!width || !height) return "";
  const paper = PAPERS.find(([, short, long]) => isSameSize({ width, height }, { width: short, height: long }));
  return paper?.[0] ?? `${Math.round(width)}×${Math.round(height)}mm`;
}

/** Counts the pages that print in colour, and reads the text when asked. Fails with a sentence for the user. */
export async function inspectPdf(
  file: File,
  onProgress?: (page: number, pages: number) => void,
  withText = false,
): Promise<PdfInspection> {
  if (file.size > MAX_PDF_BYTES) throw new Error(`PDF 超过 ${inMegabytes(MAX_PDF_BYTES)}，请拆分后再上传`);
  const notes: string[] = [];
  try {
    const pdf = await open(file);
    const { sizes, pageColors } = await lookAtPages(pdf, notes, onProgress);
    if (!sizes.some(Boolean)) throw new Error("PDF 打不开（一页都读不出来，文件可能已损坏）");
    const [first] = sizes;
    if (sizes.some((size) => first && size && !isSameSize(first, size))) {
      notes.push(MIXED_SIZES_NOTE);
    }
    if (await hasOversizeImage(file)) notes.push("有的图片太大，没有画出来：彩色页数可能少算，请核对");
    const read = withText ? await readText(file, pdf.numPages, notes) : undefined;
    const colorPages = pageColors.filter(Boolean).length;
    const report: PdfReport = {
      kind: "pdf",
      name: file.name,
      sizeBytes: file.size,
      pages: pageColors.length,
      colorPages,
      bwPages: pageColors.length - colorPages,
      paperSize: pdfPaperName(first?.width, first?.height),
      ...(first?.width && { widthMm: first.width }),
      ...(first?.height && { heightMm: first.height }),
      ...(read && {
        hasText: read.text.trim() !== "",
        textChars: countChars(read.text),
        textPreview: read.text.slice(0, MAX_PREVIEW_CHARS).trim(),
        textTruncated: read.truncated,
      }),
      notes,
    };
    return { report, pageColors, text: read?.text ?? "", textTruncated: read?.truncated ?? false };
  } finally {
    releasePdf(file);
  }
}

async function open(file: File): Promise<PDFDocumentProxy> {
  const pdf = await openPdf(file).catch((error: unknown) => {
    if (isProtectedPdf(error)) throw new Error("这份 PDF 有密码保护，打不开；请去掉密码后再上传");
    throw new Error(`PDF 打不开（${reasonOf(error, "文件可能已损坏")}）`);
  });
  if (pdf.numPages <= MAX_SCAN_PAGES) return pdf;
  throw new Error(`这份 PDF 共 ${pdf.numPages} 页，超过一次分析的 ${MAX_SCAN_PAGES} 页上限，请拆分后再试`);
}

async function lookAtPages(pdf: PDFDocumentProxy, notes: string[], onProgress?: (page: number, pages: number) => void) {
  // Not opaque: there the system smooths black letters with coloured edges, and every page would be one in colour.
  const context = document.createElement("canvas").getContext("2d", { willReadFrequently: true });
  if (!context) throw new Error("无法创建画布，不能统计 PDF 颜色");
  const sizes: (PageSize | undefined)[] = [];
  const pageColors: boolean[] = [];
  for (let number = 1; number <= pdf.numPages; number++) {
    let isColor = false;
    try {
      const page = await pdf.getPage(number);
      const { width, height } = page.getViewport({ scale: 1 });
      sizes[number - 1] = { width: toMm(width), height: toMm(height) };
      isColor = await isDrawnInColor(page, context);
    } catch (error) {
      if (error instanceof EndlessPdfError) throw error;
      notes.push(`第 ${number} 页渲染失败，已按黑白计`);
    }
    pageColors.push(isColor);
    onProgress?.(number, pdf.numPages);
  }
  return { sizes, pageColors };
}

const toMm = (points: number) => Math.round(mmFromPoints(points) * 10) / 10;

async function isDrawnInColor(
  page: Awaited<ReturnType<PDFDocumentProxy["getPage"]>>,
  context: CanvasRenderingContext2D,
): Promise<boolean> {
  const { width, height } = page.getViewport({ scale: 1 });
  const scale = Math.min(SCALE, LONGEST_SIDE / Math.max(width, height));
  const { canvas } = context;
  canvas.width = Math.max(1, Math.ceil(width * scale));
  canvas.height = Math.max(1, Math.ceil(height * scale));
  context.fillStyle = "#fff";
  context.fillRect(0, 0, canvas.width, canvas.height);
  try {
    await drawPdfPage(page, context, scale);
    const { data } = context.getImageData(0, 0, canvas.width, canvas.height);
    return isColorPage(data, canvas.width, canvas.height);
  } finally {
    page.cleanup();
  }
}

async function readText(file: File, pages: number, notes: string[]): Promise<{ text: string; truncated: boolean }> {
  try {
    const read = await extractPdfText(file);
    if (pages > PDF_TEXT_MAX_PAGES) notes.push(`文字只抽取了前 ${PDF_TEXT_MAX_PAGES} 页，问内容时可能不完整`);
    return read;
  } catch (error) {
    const isScan = /没有文字层|扫描件/.test(reasonOf(error));
    notes.push(isScan ? "这份 PDF 是扫描件或没有文字层，文字内容读不出来" : "PDF 文字层读取失败，只能统计页数与颜色");
    return { text: "", truncated: false };
  }
}

/** Whether the engine left an image out, without a word. The sizes of images stand in a PDF as plain text. */
async function hasOversizeImage(file: File): Promise<boolean> {
  const text = new TextDecoder("latin1").decode(await file.arrayBuffer());
  const sides = [...text.matchAll(/\/(?:Width|Height)\s+(\d+)/g)];
  return sides.some(({ index, 1: side }, place) => {
    const next = sides[place + 1];
    return next && next.index - index < 1000 && Number(side) * Number(next[1]) > LARGEST_PDF_IMAGE;
  });
}
