// Every reader in a page of its own: choose one and then files, and see what it makes of them. To open it:
//   npx tsx tests/support/tryPage.ts tests/readers/page
import * as designFiles from "../../../app/renderer/documents/read/designFiles";
import { recognizeImage } from "../../../app/renderer/documents/read/ocr";
import { renderPdfPageImage } from "../../../app/renderer/documents/read/ocrPdf";
import { parseImage } from "../../../app/renderer/documents/read/parseImage";
import { parsePdf } from "../../../app/renderer/documents/read/parsePdf";
import { parsePsd } from "../../../app/renderer/documents/read/parsePsd";
import { parseWord } from "../../../app/renderer/documents/read/parseWord";
import { releasePdf } from "../../../app/renderer/documents/read/pdfDocument";
import { inspectPdf } from "../../../app/renderer/documents/read/pdfInspect";
import { scanPdfPageSizes } from "../../../app/renderer/documents/read/pdfPageSizes";
import { renderPdfPages } from "../../../app/renderer/documents/read/pdfPictures";
import { extractPdfText } from "../../../app/renderer/documents/read/pdfText";

type Show = (progress: string) => void;

/** What can be tried by hand. */
const readers: Readonly<Record<string, (file: File, show: Show) => Promise<unknown>>> = {
  parsePdf: (file, onProgress) => parsePdf(file, { onProgress }),
  inspectPdf: (file, show) => inspectPdf(file, (page, pages) => show(`${page}/${pages}`), true),
  scanPdfPageSizes: (file, show) =>
    scanPdfPageSizes(file, (page, pages) => show(`${page}/${pages}`)).finally(() => releasePdf(file)),
  extractPdfText: (file) => extractPdfText(file),
  renderPdfPageImage: (file) => renderPdfPageImage(file),
  renderPdfPages: (file) => renderPdfPages(file),
  parseImage: (file, onProgress) => parseImage(file, { onProgress }),
  parsePsd: (file, onProgress) => parsePsd(file, { onProgress }),
  parseWord: (file, onProgress) => parseWord(file, { onProgress }),
  parseDesignFile: async (file) => {
    const measured = await designFiles.parseDesignFile(file);
    releasePdf(file);
    return { measured, line: designFiles.toConfirmed(measured) };
  },
};

const read = { readers, parsePdf, recognizeImage, releasePdf, renderPdfPages, scanPdfPageSizes };
declare global {
  interface Window {
    /** For the tests to call. */
    read: typeof read;
  }
}
window.read = read;

const find = <Name extends keyof HTMLElementTagNameMap>(name: Name) => {
  const element = document.querySelector(name);
  if (!element) throw new Error(`The page has no ${name}`);
  return element;
};
const [choice, picker, status, result] = [find("select"), find("input"), find("output"), find("pre")];
choice.append(...Object.keys(readers).map((name) => new Option(name)));

picker.onchange = async () => {
  result.replaceChildren();
  for (const file of picker.files ?? []) {
    const start = performance.now();
    const show: Show = (progress) => {
      status.textContent = `${file.name} ${progress}`;
    };
    const outcome = await readers[choice.value]?.(file, show).catch((error: unknown) => error);
    const seconds = ((performance.now() - start) / 1000).toFixed(2);
    result.append(`${file.name} ${seconds} s\n`, ...[outcome].flat().map(asShown), "\n\n");
  }
  status.textContent = "完成";
};

function asShown(outcome: unknown): Node | string {
  if (outcome instanceof Error) return `${outcome.name}: ${outcome.message}`;
  if (!(outcome instanceof Blob)) return JSON.stringify(outcome, null, 2);
  const picture = new Image();
  picture.src = URL.createObjectURL(outcome);
  return picture;
}
