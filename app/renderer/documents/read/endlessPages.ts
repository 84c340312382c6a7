import type { PDFPageProxy } from "pdfjs-dist";
import { BYTES_PER_MB } from "./limits";

// Pages without an end: forms and patterns that hold themselves, or billions of strokes. The PDF engine follows them
// until the memory is full and the window gone.

/** More drawing steps than the densest plans have. */
const MOST_STEPS = 3_000_000;
/** Deeper than forms lie in one another. */
const DEEPEST_FORM = 100;
/** Pieces of text on one page. */
const MOST_TEXTS = 200_000;
/** A page of honest text takes seconds at most. */
const LONGEST_READING_MS = 15_000;
/**
 * Seconds without a word from the engine. An old computer unpacks the picture of a large poster for half a minute, but
 * such a file has its size.
 */
const longestSilence = (fileBytes: number) => Math.min(120, 20 + (20 * fileBytes) / BYTES_PER_MB);

/** The engine hears nothing more: the document has to be released. */
export class EndlessPdfError extends Error {
  override name = "EndlessPdfError";

  constructor({ pageNumber }: PDFPageProxy) {
    super(`第 ${pageNumber} 页的内容多得读不完，文件可能有问题；请重新导出，或转成图片再试`);
  }
}

type Steps = Readonly<Record<"paintFormXObjectBegin" | "paintFormXObjectEnd", number>>;

/** Looks after a page of a file that is being drawn. `look` and the clock fail `endless` when the page has no end. */
export function watchDrawing(page: PDFPageProxy, steps: Steps, fileBytes: number) {
  let fail = () => {};
  const endless = new Promise<never>((_, reject) => {
    fail = () => reject(new EndlessPdfError(page));
  });
  let [seen, depth, silence] = [0, 0, 0];
  const look = () => {
    const [drawing] = page._intentStates.values();
    const { fnArray = [], lastChunk = false } = drawing?.operatorList ?? {};
    silence = fnArray.length > seen || lastChunk ? 0 : silence;
    for (; seen < fnArray.length && depth <= DEEPEST_FORM; seen++) {
      if (fnArray[seen] === steps.paintFormXObjectBegin) depth += 1;
      if (fnArray[seen] === steps.paintFormXObjectEnd) depth -= 1;
    }
    const isEndless = depth > DEEPEST_FORM || seen > MOST_STEPS || silence > longestSilence(fileBytes);
    if (isEndless) fail();
    return !isEndless;
  };
  // Counted, not measured: a computer that slept has not been silent.
  const clock = setInterval(() => {
    silence += 1;
    look();
  }, 1000);
  return { endless, look, end: () => clearInterval(clock) };
}

type PageText = Awaited<ReturnType<PDFPageProxy["getTextContent"]>>;

/** Waits for something that is read from a page, but not for ever. */
export async function inReadingTime<Result>(page: PDFPageProxy, work: Promise<Result>): Promise<Result> {
  let clock = 0;
  const late = new Promise<never>((_, reject) => {
    clock = window.setTimeout(() => reject(new EndlessPdfError(page)), LONGEST_READING_MS);
  });
  try {
    return await Promise.race([work, late]);
  } finally {
    clearTimeout(clock);
  }
}

/** The pieces of text on a page. */
export const textOfPage = (page: PDFPageProxy) => inReadingTime(page, readTexts(page));

async function readTexts(page: PDFPageProxy): Promise<PageText["items"]> {
  const items: PageText["items"] = [];
  const reader: ReadableStreamDefaultReader<PageText> = page.streamTextContent().getReader();
  for (;;) {
    const read = await reader.read();
    if (items.length > MOST_TEXTS) throw new EndlessPdfError(page);
    if (read.done) return items;
    items.push(...read.value.items);
  }
}
