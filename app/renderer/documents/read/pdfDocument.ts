import type { PDFDocumentProxy, PDFPageProxy } from "pdfjs-dist";
import workerAddress from "pdfjs-dist/legacy/build/pdf.worker.min.mjs?url";
import { untilAborted } from "../../core/abort";
import { createTimeSlices } from "../../core/timeSlices";
import { besidePage } from "./besidePage";
import { reasonOf } from "./reasonOf";

// The one road to the PDF engine. The build puts its data files beside the start page.

/** In pixels: A0 at 300 dots per inch. A larger one takes gigabytes to draw and is left out. */
export const LARGEST_PDF_IMAGE = 150_000_000;

const loadPdfEngine = () => import("pdfjs-dist/legacy/build/pdf.mjs");

/** Every open document, by the very file object that was picked. */
const documents = new Map<Blob, Promise<PDFDocumentProxy>>();

/** The file's document; whoever asks again before `releasePdf` gets the same one. Fails with the engine's error. */
export function openPdf(file: Blob): Promise<PDFDocumentProxy> {
  const known = documents.get(file);
  if (known) return known;
  const document = load(file);
  documents.set(file, document);
  document.catch(() => {
    if (documents.get(file) === document) documents.delete(file);
  });
  return document;
}

async function load(file: Blob): Promise<PDFDocumentProxy> {
  const { getDocument, GlobalWorkerOptions } = await loadPdfEngine();
  GlobalWorkerOptions.workerSrc = workerAddress;
  const task = getDocument({
    data: await file.arrayBuffer(),
    // Without them, text in fonts that the file only names is lost without a word.
    cMapUrl: besidePage("pdf/cmaps/"),
    cMapPacked: true,
    standardFontDataUrl: besidePage("pdf/fonts/"),
    // It turns photographs once more, as their camera says.
    isImageDecoderSupported: false,
    maxImageSize: LARGEST_PDF_IMAGE,
    // Without it the engine tries out how much memory it can get.
    canvasMaxAreaInBytes: 4 * LARGEST_PDF_IMAGE,
  });
  try {
    return await task.promise;
  } catch (error) {
    void task.destroy();
    throw error;
  }
}

/** Ends the file's document, or all of them, and frees their memory. */
export function releasePdf(file?: Blob): void {
  for (const released of file ? [file] : [...documents.keys()]) {
    documents
      .get(released)
      ?.then((document) => document.destroy())
      .catch(() => {});
    documents.delete(released);
  }
}

/** True for the engine's error about a file that opens only with a password. */
export const isProtectedPdf = (error: unknown) => /password|encrypted/i.test(reasonOf(error));

/**
 * Draws a page as it would be printed. The engine's way for the screen waits for the window's next frame, and a
 * minimised window has none.
 */
export async function drawPdfPage(
  page: PDFPageProxy,
  canvasContext: CanvasRenderingContext2D,
  scale: number,
  signal?: AbortSignal,
): Promise<void> {
  const task = page.render({ canvasContext, viewport: page.getViewport({ scale }), intent: "print" });
  const pause = createTimeSlices();
  task.onContinue = async (goOn: () => void) => {
    await pause();
    goOn();
  };
  try {
    await untilAborted(task.promise, signal);
  } catch (error) {
    task.cancel();
    throw error;
  }
}
