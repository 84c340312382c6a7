import { type CompressedImage, compressImage, createWhiteCanvas, pictureOnCanvas } from "../../../cloud/images";
import { drawPdfPage, openPdf, releasePdf } from "../../../documents/read/pdfDocument";
import type { DraftPreview } from "../../../parts/handoff/orderDrafts";
import { attachmentKind } from "./attachments";

/** Pixels of the longer side. */
const PREVIEW_MAX_SIDE = 1000;
const PREVIEW_JPEG_QUALITY = 0.8;

async function renderPdfFirstPagePreview(file: File): Promise<CompressedImage> {
  try {
    const page = await (await openPdf(file)).getPage(1);
    const { width, height } = page.getViewport({ scale: 1 });
    if (!(width > 0 && height > 0)) throw new Error("读不出 PDF 第一页的尺寸");
    const scale = Math.min(1, PREVIEW_MAX_SIDE / Math.max(width, height));
    const surface = createWhiteCanvas(width * scale, height * scale);
    await drawPdfPage(page, surface, scale);
    return pictureOnCanvas(surface.canvas, PREVIEW_JPEG_QUALITY);
  } finally {
    releasePdf(file);
  }
}

/** A picture of the first file that can be drawn. It goes with the draft and is stored nowhere. */
export async function previewOfFiles(files: readonly File[], keyword: string): Promise<DraftPreview | undefined> {
  for (const file of files) {
    try {
      const draw = attachmentKind(file) === "pdf" ? renderPdfFirstPagePreview : compressImage;
      return { ...(await draw(file)), keyword };
    } catch {
      // The order does without it.
    }
  }
  return undefined;
}
