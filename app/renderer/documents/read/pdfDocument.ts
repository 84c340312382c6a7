import type { PDFDocumentProxy, PDFPageProxy, PDFWorker } from "pdfjs-dist";
import workerAddress from "pdfjs-dist/legacy/build/pdf.worker.min.mjs?url";
import { untilAborted } from "../../core/basics/abort";
import { createTimeSlices } from "../../core/basics/timeSlices";
import { besidePage } from "./besidePage";
import { watchDrawing } from "./endlessPages";
import { reasonOf } from "./reasonOf";

// The one road to the PDF engine. The build puts its data files beside the start page.

/** In pixels: A0 at 300 dots per inch. A larger one takes gigabytes to draw and is left out. */
export const LARGEST_PDF_IMAGE = 150_000_000;

const loadPdfEngine = () => import("pdfjs-dist/legacy/build/pdf.mjs");

/** How long the engine may take to end by itself. One that is caught in a page hears nothing. */
const FAREWELL_MS = 500;

interface OpenDocument {
  document: Promise<PDFDocumentProxy>;
  worker: Promise<PDFWorker>;
}

/** Every open document, by the very file object that was picked. */
const documents = new Map<Blob, OpenDocument>();

/** The file's document; whoever asks again before `releasePdf` gets the same one. Fails with a reason for the user. */
export function openPdf(file: Blob): Promise<PDFDocumentProxy> {
  const known = documents.get(file);
  if (known) return known.document;
  const worker = startWorker();
  const opened = { worker, document: load(file, worker) };
  documents.set(file, opened);
  opened.document.catch(() => {
    if (documents.get(file) === opened) documents.delete(file);
    void end(opened);
  });
  return opened.document;
}

async function startWorker(): Promise<PDFWorker> {
  const { GlobalWorkerOptions, PDFWorker } = await loadPdfEngine();
  GlobalWorkerOptions.workerSrc = workerAddress;
  return new PDFWorker();
}

async function load(file: Blob, starting: Promise<PDFWorker>): Promise<PDFDocumentProxy> {
  const worker = await starting;
  if (file.size === 0) throw new Error("文件是空的");
  const { getDocument } = await loadPdfEngine();
  const task = getDocument({
    worker,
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
    const isBroken = error instanceof Error && error.name === "InvalidPDFException";
    throw isBroken ? new Error("文件已损坏、没有传完整，或者不是 PDF") : error;
  }
}

/** Ends the file's document, or all of them, and frees their memory. */
export function releasePdf(file?: Blob): void {
  for (const released of file ? [file] : [...documents.keys()]) {
    const opened = documents.get(released);
    documents.delete(released);
    if (opened) void end(opened);
  }
}

async function end({ document, worker }: OpenDocument): Promise<void> {
  const farewell = document.then((opened) => opened.destroy()).catch(() => {});
  await Promise.race([farewell, new Promise((resolve) => setTimeout(resolve, FAREWELL_MS))]);
  await worker.then((started) => started.destroy()).catch(() => {});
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
  const { OPS } = await loadPdfEngine();
  const task = page.render({ canvasContext, viewport: page.getViewport({ scale }), intent: "print" });
  // The page does not tell its file; hardly ever is more than one open.
  const largest = Math.max(0, ...Array.from(documents.keys(), ({ size }) => size));
  const watch = watchDrawing(page, OPS, largest);
  const pause = createTimeSlices();
  task.onContinue = async (goOn: () => void) => {
    await pause();
    if (watch.look()) goOn();
  };
  try {
    await untilAborted(Promise.race([watch.endless, task.promise]), signal);
  } catch (error) {
    task.cancel();
    throw error;
  } finally {
    watch.end();
  }
}
