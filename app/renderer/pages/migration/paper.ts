import { messageOf } from "../../core/basics/texts";
import type { ImportKind } from "../../core/vocabulary";
import { takesPaper } from "../../documents/imports/migration/importBatch";
import type { OcrProgress, OcrResult } from "../../documents/read/ocr";
import type { PdfTextResult } from "../../documents/read/pdfText";
import type { ShowToast } from "../../state/toasts";

// Statements and books that are no sheet. Their text is gathered on this computer.

/** A scan or photograph whose text has yet to be recognised. */
export interface Scan {
  type: "image" | "pdf";
  file: File;
  label: string;
}

export type Paper = { text: PdfTextResult; scan?: undefined } | { scan: Scan; text?: undefined };

const PICTURE = /\.(?:png|jpe?g|webp|bmp)$/i;
const PDF = /\.pdf$/i;

export const isPaper = ({ name }: File) => PICTURE.test(name) || PDF.test(name);

/** The text that the document carries, or the scan that has none. Nothing when it is refused; the user is told. */
export async function openPaper(
  file: File,
  kind: ImportKind,
  toast: ShowToast,
  signal: AbortSignal,
): Promise<Paper | undefined> {
  const isPicture = PICTURE.test(file.name);
  if (!takesPaper(kind)) {
    toast(`${isPicture ? "图片 OCR" : "PDF 识别"}目前只支持「历史单据」和「期初应收」，其他类型请用 Excel`, "error");
    return undefined;
  }
  if (isPicture) {
    toast("图片已就绪：OCR 在本机完成，图片不会上传", "info");
    return { scan: { type: "image", file, label: file.name } };
  }
  const [{ extractPdfText, PdfNoTextError }, { isProtectedPdf }] = await Promise.all([
    import("../../documents/read/pdfText"),
    import("../../documents/read/pdfDocument"),
  ]);
  try {
    const text = await extractPdfText(file, { signal });
    if (text.truncated) toast(`PDF 文本较长，已截取前 ${text.text.length} 字用于识别`, "info");
    return { text };
  } catch (error) {
    if (signal.aborted) return undefined;
    if (error instanceof PdfNoTextError) {
      toast("这份 PDF 没有文字层（扫描件），可在下方用 OCR 识别前 3 页", "info");
      return { scan: { type: "pdf", file, label: `扫描 PDF · ${file.name}` } };
    }
    const reason = isProtectedPdf(error) ? "它有密码，请去掉密码后再试" : messageOf(error);
    toast(`读取 PDF 失败：${reason}`, "error");
    return undefined;
  }
}

export interface Recognized extends OcrResult {
  label: string;
  /** The engine may have misread it. */
  isDoubtful: boolean;
}

const PAGES = 3;

/** Reads the text on a picture, or on the first pages of a scanned document. */
export async function recognizeScan(
  { type, file, label }: Scan,
  onProgress: (progress: OcrProgress) => void,
  signal: AbortSignal,
): Promise<Recognized> {
  const { LOW_CONFIDENCE, recognizeImage } = await import("../../documents/read/ocr");
  if (type === "image") {
    const read = await recognizeImage(file, onProgress, { signal });
    return { ...read, label, isDoubtful: read.confidence < LOW_CONFIDENCE };
  }
  const { renderPdfPages } = await import("../../documents/read/pdfPictures");
  const pictures = await renderPdfPages(file, { maxPages: PAGES });
  const pages: OcrResult[] = [];
  for (const [index, picture] of pictures.entries()) {
    const tell = ({ progress, status }: OcrProgress) =>
      onProgress({
        progress: (index + progress) / pictures.length,
        status: `第 ${index + 1}/${pictures.length} 页 · ${status}`,
      });
    pages.push(await recognizeImage(picture, tell, { signal }));
  }
  const text = pages.map((page) => page.text).join("\n\n");
  const confidence = pages.reduce((sum, page) => sum + page.confidence, 0) / Math.max(1, pages.length);
  return {
    text,
    lines: text
      .split("\n")
      .map((line) => line.trim())
      .filter(Boolean),
    confidence,
    label: `扫描 PDF · ${pages.length} 页`,
    isDoubtful: confidence < LOW_CONFIDENCE,
  };
}
