import { sanitizeFileName, saveOrShareFile } from "../local/files";
import "./paper.css";
import { buildPdf, type PdfPage, type PlacedJpeg } from "./pdfFile";
import { type PdfPageSlice, planPdfPages, refuseTooManyPages } from "./pdfPlan";
import { drawPart, type RegionPicture, takePicture } from "./regionPicture";

export interface PdfPaper {
  widthMm: number;
  heightMm: number;
  /** On all four sides; absent: 8. */
  marginMm?: number;
}

/** Called after each page that is drawn: hundreds of lines take a while. */
type PageReport = (done: number, total: number) => void;

export interface PdfExportOptions {
  onPage?: PageReport;
  /** The footer inside the region; it is drawn on every page. */
  footerSelector?: string;
  /** Draw the head of the first table again on every following page, or that of each table where more of its rows follow. */
  repeatTableHeader?: boolean | "rows";
  /** The element inside the footer that shows the page number. */
  pageNoSelector?: string;
  /** Layout pixels between a page's content and its footer; absent: 6. */
  footerGap?: number;
}

export interface PdfPagesOptions {
  onPage?: PageReport;
  /** Black and white. */
  mono?: boolean;
  /** Picture pixels for each pixel of the layout. */
  scale?: number;
}

type PdfBytes = Uint8Array<ArrayBuffer>;

const A4_WITH_MARGINS: PdfPaper = { widthMm: 210, heightMm: 297, marginMm: 8 };
const PDF_CANVAS_MAX_SIDE = 16_000;
const PDF_CANVAS_MAX_AREA = 64_000_000;
const SMALLEST_SCALE = 0.5;
const PDF_FOOTER_GAP = 6;
const JPEG_QUALITY = 0.95;

/** Blocks that move whole to the next page: table rows, save those that belong to the row above, and the parts of a quote. */
const UNCUT_BLOCKS = [
  "tr:not(thead tr, .with-above, .q-shot, .qp-blank)",
  ".quote-section, .quote-total-wrap, .quote-validity, .quote-terms, .quote-sign",
  ".qp-totals, .qp-issuer, .qp-cust-meta, .qp-bottom-info, .qp-remark",
  ".q-note, .q-terms-title, .q-terms, .q-sign",
  ".ledger-paper > section",
].join();

/** Nobody should sign a page that does not show the sum: what follows the last of these stays with it, if a page holds it. */
const SUMS = ".qp-totals, .quote-total-wrap, .entries-sum";
const SIGNATURES = ".q-sign, .quote-sign, .seals";

/** The part of a page that the end of a paper may take: above it come the table's head and a line. */
const LONGEST_END = 0.8;

/** They may be longer than a page. */
const LONG_TEXTS = ".quote-terms, .q-terms, .qp-remark > p, .pre";

/**
 * Makes a PDF of one region of the window, on as many pages as it needs, and saves it.
 * Gives the file's bytes, or null when the user chose not to save it.
 */
export async function exportElementPdf(
  element: HTMLElement,
  fileName: string,
  paper: PdfPaper = A4_WITH_MARGINS,
  options: PdfExportOptions = {},
): Promise<PdfBytes | null> {
  const area = contentArea(paper);
  const pictures = await atFullSize([element], async () => {
    refuseLongPaper(element, paper);
    const region = await takeFullPage(element, area);
    const pageHeight = (area.height * region.width) / area.width;
    const scale = renderScale(region.width, Math.min(region.height, pageHeight));
    if (region.height <= pageHeight) return composePdfPages(region, wholePages(region.height, region.height), scale);

    const { onPage } = options;
    const strips = () => composePdfPages(region, wholePages(region.height, pageHeight), scale, { onPage });
    const footer = options.footerSelector ? element.querySelector<HTMLElement>(options.footerSelector) : null;
    const tables = options.repeatTableHeader ? [...element.querySelectorAll("table")].map(placeIn(element)) : [];
    if (options.repeatTableHeader === true) tables.splice(1);
    const footerHeight = footer?.offsetHeight ?? 0;
    const textLines = linesOf(element, LONG_TEXTS);
    const safeBreaks = [...collectSafeBreaks(element), ...textLines];
    const lastOf = (blocks: string) => topsOf(element, blocks).pop() ?? region.height;
    const sum = lastOf(SUMS);
    const keptFrom = region.height - sum < pageHeight * LONGEST_END ? sum : lastOf(SIGNATURES);
    const { footerGap = PDF_FOOTER_GAP } = options;
    // Two pixels of slack keep rounded heights from spilling over.
    const usable = Math.floor(pageHeight) - 2;
    const slices = planPdfPages({
      paperHeight: region.height,
      contentEnd: footer ? measureOffsetTop(footer, element) : undefined,
      pageContentHeight: usable > 20 ? usable : 0,
      safeBreaks,
      lesserBreaks: [...textLines, ...safeBreaks.filter((top) => top >= keptFrom)],
      headerHeight: Math.max(0, ...tables.map(({ head }) => head.height)),
      footerHeight,
      footerGap,
    });
    const headOf = ({ start, repeatHeader }: PdfPageSlice) => {
      if (!repeatHeader) return undefined;
      if (options.repeatTableHeader === true) return tables[0]?.head;
      return tables.find(({ head, end }) => start >= head.top + head.height && start < end - 1)?.head;
    };
    const first = slices[0];
    // A footer that leaves no room for content cannot be repeated.
    if (!first || first.end + footerHeight > pageHeight) return strips();
    return composePdfPages(region, slices, scale, {
      onPage,
      headOf,
      footer: footer
        ? {
            ...{ element: footer, region: element, pageNoSelector: options.pageNoSelector, gap: footerGap },
            // It closes a frame where the lines end, and else stands at the foot of the page.
            pageHeight: footerGap > 0 ? usable : 0,
          }
        : undefined,
    }).catch((error) => {
      if (!element.isConnected) throw error;
      return strips();
    });
  });

  const pages = pictures.map((picture): PdfPage => {
    const height = Math.min(area.height, (picture.pixelHeight * area.width) / picture.pixelWidth);
    return { picture: { ...picture, left: area.margin, top: area.margin, width: area.width, height } };
  });
  return savePdf(pages, paper, fileName);
}

/** A paper that is shorter than its page grows to it: else the room below would be larger than that above. */
async function takeFullPage(element: HTMLElement, { width, height }: ReturnType<typeof contentArea>) {
  const { minHeight } = element.style;
  // Two pixels less: as long as the page by a rounded width, it would be cut in two.
  element.style.minHeight = `${Math.floor((element.offsetWidth * height) / width) - 2}px`;
  try {
    return await takePicture(element);
  } finally {
    element.style.minHeight = minHeight;
  }
}

/** Refuses a region that needs too many pages, by its height alone; what it needs exactly shows when it is cut. */
export function refuseLongPaper(element: HTMLElement, paper: PdfPaper = A4_WITH_MARGINS): void {
  const area = contentArea(paper);
  refuseTooManyPages((element.offsetHeight / element.offsetWidth) * (area.width / area.height));
}

/** The same of regions that are one page each. */
export async function exportPagesPdf(
  elements: readonly HTMLElement[],
  fileName: string,
  paper: PdfPaper = A4_WITH_MARGINS,
  numberPages = false,
  options: PdfPagesOptions = {},
): Promise<PdfBytes | null> {
  if (elements.length === 0) throw new Error("没有可导出的页面");
  const area = contentArea(paper);
  const pages = await atFullSize(elements, async () => {
    const done: PdfPage[] = [];
    for (const [index, element] of elements.entries()) {
      const region = await takePicture(element, ({ classList }) => {
        classList.toggle("pdf-mono", options.mono === true);
        classList.toggle("pdf-numbered", numberPages);
      });
      const scale = renderScale(region.width, region.height, options.scale);
      const [picture] = await composePdfPages(region, wholePages(region.height, region.height), scale);
      if (!picture) continue;
      const fit = Math.min(area.width / region.width, area.height / region.height);
      const [width, height] = [region.width * fit, region.height * fit];
      done.push({
        picture: { ...picture, left: area.margin + (area.width - width) / 2, top: area.margin, width, height },
        number: numberPages ? done.length + 1 : undefined,
      });
      options.onPage?.(index + 1, elements.length);
    }
    return done;
  });
  return savePdf(pages, paper, fileName);
}

/** A band of the region. */
interface Band {
  top: number;
  height: number;
}

/** Where the head of a table lies in the region, and where its last row ends. */
const placeIn = (region: HTMLElement) => (table: HTMLTableElement) => {
  const top = measureOffsetTop(table, region);
  const { tHead } = table;
  const head: Band = { top: tHead ? measureOffsetTop(tHead, region) : top, height: tHead?.offsetHeight ?? 0 };
  return { head, end: top + table.offsetHeight };
};

/** How far below the region's top the element begins, as laid out. */
export const measureOffsetTop = (element: Element, region: Element) =>
  element.getBoundingClientRect().top - region.getBoundingClientRect().top;

const topsOf = (region: HTMLElement, blocks: string) =>
  [...region.querySelectorAll(blocks)].map((block) => Math.round(measureOffsetTop(block, region)));

/** Where the lines of the texts begin, each text's first one left out. */
function linesOf(region: HTMLElement, texts: string): number[] {
  const { top: regionTop } = region.getBoundingClientRect();
  const range = document.createRange();
  return [...region.querySelectorAll(texts)].flatMap((text) => {
    range.selectNodeContents(text);
    return [...range.getClientRects()].slice(1).map(({ top }) => Math.floor(top - regionTop));
  });
}

/** Where a region can be cut without harm, from the top down. */
export function collectSafeBreaks(region: HTMLElement): number[] {
  return [...new Set(topsOf(region, UNCUT_BLOCKS))].filter((top) => top > 1).sort((a, b) => a - b);
}

type JpegPicture = Pick<PlacedJpeg, "bytes" | "pixelWidth" | "pixelHeight">;

interface PageParts {
  onPage?: PageReport;
  /** The table head that is drawn again above a page. */
  headOf?: (slice: PdfPageSlice) => Band | undefined;
  footer?: { element: HTMLElement; region: HTMLElement; pageNoSelector?: string; gap: number; pageHeight: number };
}

/** Draws the planned pages of a region, each with its table head and its numbered footer. */
export async function composePdfPages(
  region: RegionPicture,
  slices: readonly PdfPageSlice[],
  scale: number,
  { headOf, footer, onPage }: PageParts = {},
): Promise<JpegPicture[]> {
  const pictures: JpegPicture[] = [];
  for (const [index, slice] of slices.entries()) {
    const { start, end } = slice;
    const head = headOf?.(slice);
    const headHeight = head?.height ?? 0;
    const foot = footer && (await takePicture(footer.element, numberPage(footer.pageNoSelector, index, slices.length)));
    const footTop = Math.max(
      headHeight + (end - start) + (footer?.gap ?? 0),
      (footer?.pageHeight ?? 0) - (foot?.height ?? 0),
    );

    const canvas = document.createElement("canvas");
    canvas.width = Math.round(region.width * scale);
    canvas.height = Math.max(1, Math.round((footTop + (foot?.height ?? 0)) * scale));
    const context = canvas.getContext("2d", { alpha: false });
    if (!context) throw new Error("无法生成页面图片");
    context.fillStyle = "#ffffff";
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.scale(scale, scale);
    if (head && headHeight > 0) drawPart(context, region, head.top, headHeight);
    context.translate(0, headHeight);
    drawPart(context, region, start, end - start);
    if (footer && foot) {
      const left = footer.element.getBoundingClientRect().left - footer.region.getBoundingClientRect().left;
      context.translate(left, footTop - headHeight);
      drawPart(context, foot, 0, foot.height);
    }
    pictures.push({ bytes: await toJpeg(canvas), pixelWidth: canvas.width, pixelHeight: canvas.height });
    onPage?.(index + 1, slices.length);
  }
  return pictures;
}

const numberPage = (selector: string | undefined, index: number, count: number) => (footer: HTMLElement) => {
  const place = selector && footer.querySelector(selector);
  if (place) place.textContent = `第 ${index + 1} 页 / 共 ${count} 页`;
};

async function toJpeg(canvas: HTMLCanvasElement): Promise<Uint8Array<ArrayBuffer>> {
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/jpeg", JPEG_QUALITY));
  if (!blob) throw new Error("无法生成页面图片");
  return new Uint8Array(await blob.arrayBuffer());
}

/** Pages of one height, cut wherever they end. */
const wholePages = (height: number, pageHeight: number): PdfPageSlice[] =>
  Array.from({ length: Math.max(1, Math.ceil(height / pageHeight)) }, (_, index) => ({
    start: index * pageHeight,
    end: Math.min(height, (index + 1) * pageHeight),
    repeatHeader: false,
  }));

function contentArea({ widthMm, heightMm, marginMm = 8 }: PdfPaper) {
  return { margin: marginMm, width: widthMm - 2 * marginMm, height: heightMm - 2 * marginMm };
}

function renderScale(width: number, height: number, wanted = 0): number {
  const preferred = wanted > 0 ? wanted : window.devicePixelRatio > 1 ? 2 : 3;
  const bySide = PDF_CANVAS_MAX_SIDE / Math.max(width, height);
  const byArea = Math.sqrt(PDF_CANVAS_MAX_AREA / (width * height));
  return Math.max(SMALLEST_SCALE, Math.min(preferred, bySide, byArea));
}

/** Papers are shrunk to fit the screen; while they are measured and drawn they have their real size. */
async function atFullSize<T>(elements: readonly HTMLElement[], work: () => Promise<T>): Promise<T> {
  const before = elements.map((element) => element.style.getPropertyValue("--paper-zoom"));
  for (const element of elements) element.style.setProperty("--paper-zoom", "1");
  try {
    return await work();
  } finally {
    elements.forEach((element, index) => {
      element.style.setProperty("--paper-zoom", before[index] ?? "");
    });
  }
}

async function savePdf(pages: PdfPage[], paper: PdfPaper, fileName: string): Promise<PdfBytes | null> {
  const bytes = buildPdf(pages, paper.widthMm, paper.heightMm);
  const isSaved = await saveOrShareFile(new Blob([bytes], { type: "application/pdf" }), sanitizeFileName(fileName));
  return isSaved ? bytes : null;
}
