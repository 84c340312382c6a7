/** One planned page of a tall region. All distances are style-sheet pixels from the region's top. */
export interface PdfPageSlice {
  start: number;
  end: number;
  /** The table head is drawn again above the slice. */
  repeatHeader: boolean;
}

interface PlanInput {
  /** The region's height. */
  paperHeight: number;
  /** Where the paged content ends, such as at the footer; absent: the region's height. */
  contentEnd?: number;
  /** Usable height of one page. */
  pageContentHeight: number;
  /** Where a cut does no harm. */
  safeBreaks: readonly number[];
  /** Those of the safe breaks that are taken only where no other fits: before what should not stand alone on a page. */
  lesserBreaks?: readonly number[];
  headerHeight: number;
  footerHeight: number;
  footerGap: number;
  /** A page is filled at least this far before a safe break ends it. */
  minFillRatio?: number;
}

/** Each page is a picture: more of them take minutes and hundreds of megabytes. */
const PDF_MAX_PAGES = 200;

/** Refuses what would be too long, before anything is drawn or saved: a document without its end is worse than none. */
export function refuseTooManyPages(pages: number): void {
  if (pages > PDF_MAX_PAGES) throw new Error(`内容超过 ${PDF_MAX_PAGES} 页，请缩短期间，分几次导出`);
}

const atLeast0 = (value: number | undefined) =>
  value !== undefined && Number.isFinite(value) ? Math.max(0, value) : 0;

/** Cuts a region into pages, between rows and blocks where that is possible. */
export function planPdfPages(input: PlanInput): PdfPageSlice[] {
  const { contentEnd, minFillRatio = 0.35, lesserBreaks = [] } = input;
  const regionHeight = atLeast0(input.paperHeight);
  const wanted = Number.isFinite(contentEnd) ? atLeast0(contentEnd) : regionHeight;
  const end = regionHeight > 0 ? Math.min(wanted, regionHeight) : wanted;
  const pageHeight = atLeast0(input.pageContentHeight);
  if (end === 0 || pageHeight === 0) return [];

  const footerHeight = atLeast0(input.footerHeight);
  const firstCapacity = pageHeight - footerHeight - (footerHeight > 0 ? atLeast0(input.footerGap) : 0);
  if (firstCapacity <= 1) return [{ start: 0, end, repeatHeader: false }];
  const laterCapacity = Math.max(1, firstCapacity - atLeast0(input.headerHeight));
  const fillRatio = Math.min(1, Math.max(0, minFillRatio));
  const breaks = input.safeBreaks.filter((at) => at > 0 && at < end).sort((a, b) => a - b);

  const slices: PdfPageSlice[] = [];
  let start = 0;
  while (start < end) {
    refuseTooManyPages(slices.length + 1);
    const capacity = start === 0 ? firstCapacity : laterCapacity;
    const limit = Math.min(end, start + capacity);
    const earliest = Math.max(start + 1, start + capacity * fillRatio);
    // Half a pixel is rounding, not content.
    const isLast = limit >= end - 0.5;
    const fitting = breaks.filter((at) => at > start + 1 && at >= earliest && at <= limit + 0.5);
    const safe = fitting.filter((at) => !lesserBreaks.includes(at)).pop() ?? fitting.pop();
    const cut = isLast ? end : (safe ?? limit);
    slices.push({ start, end: cut, repeatHeader: slices.length > 0 });
    start = cut;
  }
  return slices;
}
