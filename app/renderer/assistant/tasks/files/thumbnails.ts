import { createWhiteCanvas, loadImageElement } from "../../../cloud/images";
import { untilAborted } from "../../../core/basics/abort";
import { drawPdfPage, openPdf, releasePdf } from "../../../documents/read/pdfDocument";

// Small pictures of the files that were sent. Without one the conversation shows an icon.

const PDF_TIMEOUT_MS = 6000;
/** A PDF page is drawn a little larger than it is shown. */
const PDF_SHARPNESS = 1.2;

/** The picture on a white square that it fills, from its middle outwards. */
function squareOf(picture: CanvasImageSource, width: number, height: number, size: number, quality: number): string {
  const surface = createWhiteCanvas(size, size);
  const scale = Math.max(size / width, size / height);
  const [drawnWidth, drawnHeight] = [width * scale, height * scale];
  surface.drawImage(picture, (size - drawnWidth) / 2, (size - drawnHeight) / 2, drawnWidth, drawnHeight);
  return surface.canvas.toDataURL("image/jpeg", quality);
}

/** The picture as a small square data address; nothing when it cannot be shown. */
export async function imageThumbnail(file: Blob, size = 96): Promise<string | undefined> {
  const address = URL.createObjectURL(file);
  try {
    const image = await loadImageElement(address);
    const { naturalWidth, naturalHeight } = image;
    return naturalWidth && naturalHeight ? squareOf(image, naturalWidth, naturalHeight, size, 0.72) : undefined;
  } catch {
    return undefined;
  } finally {
    URL.revokeObjectURL(address);
  }
}

/** The same of a PDF's first page. The document stays open for whoever reads it next. */
export async function pdfFirstPageThumbnail(file: Blob, size = 240): Promise<string | undefined> {
  const signal = AbortSignal.timeout(PDF_TIMEOUT_MS);
  try {
    const page = await untilAborted(
      openPdf(file).then((document) => document.getPage(1)),
      signal,
    );
    const { width, height } = page.getViewport({ scale: 1 });
    const scale = (size * PDF_SHARPNESS) / Math.max(width, height);
    const surface = createWhiteCanvas(width * scale, height * scale);
    await drawPdfPage(page, surface, scale, signal);
    return squareOf(surface.canvas, surface.canvas.width, surface.canvas.height, size, 0.75);
  } catch {
    releasePdf(file);
    return undefined;
  }
}
