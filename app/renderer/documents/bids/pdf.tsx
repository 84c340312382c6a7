import { createElement, type ReactNode } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import type { Quote } from "../../core/records/quote";
import { exportPagesPdf, type PdfPaper } from "../exportPdf";
import { PAPER_PRESETS, PIXELS_PER_MM, settled, twoFrames } from "../print";
import type { BidDocPage } from "./bidDoc";
import { type BidContractInput, buildContractPages } from "./contractPages";
import { contractFilename } from "./contracts";
import DocPages from "./DocPages";
import { pdfCaptureOptions, resolvePrintOptions } from "./options";
import { type BidPackageDocInput, buildBidPackageDoc, slotQuotes } from "./packageDoc";

// Bidding documents as PDF: their sheets are drawn out of the user's sight, and each becomes one page.

const WHOLE_SHEET: PdfPaper = { ...PAPER_PRESETS.a4, marginMm: 0 };

interface PackagePdfInput extends BidPackageDocInput {
  /** Draws a quote on its paper, with the class "quote-paper". */
  drawQuote: (quote: Quote) => ReactNode;
}

const drawPage = (page: BidDocPage) => createElement(DocPages, { pages: [page] });

/** The whole package. Gives the number of pages, or null when the user chose not to save it. */
export async function exportBidPackagePdf({ drawQuote, ...input }: PackagePdfInput): Promise<number | null> {
  const { filename, pages } = buildBidPackageDoc(input);
  const quotes = slotQuotes(input.pkg, input.quotes);
  const sheets = pages.map((page) => {
    const quote = page.role === "quote" && quotes.shift();
    return quote ? drawQuote(quote) : drawPage(page);
  });
  const options = resolvePrintOptions(input.pkg);
  return exportElementsOffScreen(
    sheets,
    (counts) => `页面没渲染完整（${counts}），请重试`,
    async (elements) => {
      const pdf = await exportPagesPdf(
        elements,
        `${filename}.pdf`,
        WHOLE_SHEET,
        options.numberPages,
        pdfCaptureOptions(options),
      );
      return pdf && elements.length;
    },
  );
}

/** One contract, always in colour and with page numbers. Gives the same. */
export function exportContractPdf(input: BidContractInput): Promise<number | null> {
  const sheets = buildContractPages(input).map(drawPage);
  return exportElementsOffScreen(
    sheets,
    (counts) => `合同页没渲染完整（${counts}），请重试`,
    async (elements) => {
      const name = `${contractFilename(input.pkg, input.contract)}.pdf`;
      return (await exportPagesPdf(elements, name, WHOLE_SHEET, true)) && elements.length;
    },
  );
}

/**
 * Draws the sheets at their real size where nobody sees them, hands their elements to `save` and clears them away again.
 * Each sheet is one paper; `incomplete` words the failure when some are missing.
 */
export async function exportElementsOffScreen<T>(
  sheets: readonly ReactNode[],
  incomplete: (counts: string) => string,
  save: (elements: HTMLElement[]) => Promise<T>,
): Promise<T> {
  if (sheets.length === 0) throw new Error("没有可导出的页面");
  const stage = document.createElement("div");
  stage.className = "off-screen-papers";
  stage.inert = true;
  document.body.append(stage);
  const root = createRoot(stage);
  try {
    flushSync(() => root.render(sheets.map((sheet, index) => <div key={index}>{sheet}</div>)));
    const papers = [...stage.querySelectorAll<HTMLElement>(".quote-paper, .bid-paper")];
    if (papers.length !== sheets.length) {
      throw new Error(incomplete(`${papers.length}/${sheets.length}`));
    }
    await document.fonts.ready;
    await Promise.all([...stage.querySelectorAll("img")].map(settled));
    papers.forEach(fitToSheet);
    await twoFrames();
    refuseBrokenPictures(papers);
    return await save(papers);
  } finally {
    root.unmount();
    stage.remove();
  }
}

const { widthMm } = PAPER_PRESETS.a4;
const WIDEST = 1.8;

/**
 * Each paper becomes one page, however long it is. One that is too long is laid out wider, until it has the proportions of
 * a short one: its text is shrunk no more than it must, and the page's number keeps its room below a quote.
 */
function fitToSheet(paper: HTMLElement): void {
  const usualHeight = Number.parseFloat(getComputedStyle(paper).minHeight) + PIXELS_PER_MM;
  const proportions = usualHeight / paper.offsetWidth;
  const isTooTall = () => paper.offsetHeight > paper.offsetWidth * proportions;
  for (let scale = 1.04; isTooTall() && scale < WIDEST; scale += 0.04) {
    paper.classList.add("dense");
    paper.style.width = `${widthMm * scale}mm`;
  }
}

/** A certificate that shows nothing would otherwise be noticed by the purchaser first. */
function refuseBrokenPictures(papers: readonly HTMLElement[]): void {
  const page = papers.findIndex((paper) =>
    [...paper.querySelectorAll<HTMLImageElement>(".bid-paper img")].some(({ naturalWidth }) => naturalWidth === 0),
  );
  if (page >= 0) throw new Error(`第 ${page + 1} 页的图片打不开，请重新上传这张图片`);
}
