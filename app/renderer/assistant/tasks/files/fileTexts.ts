/*
 * Words the answers about files from reports, rows and drafts that are already complete; nothing
 * is measured or priced here. Small helpers return an empty string for what is unknown, and the
 * sentences around them drop that part along with its punctuation. PDFs and pictures are described
 * from their reports, drafts line by line with a closing total, and missing prices as a question
 * to the user.
 */
import { formatFixed, formatQty } from "../../../core/basics/numbers";
import type { DesignFileLine } from "../../../documents/read/designFiles";
import type { ImageReport } from "../../../documents/read/imageInspect";
import { sizeTextFromMm } from "../../../documents/read/paperSizes";
import type { PdfReport } from "../../../documents/read/pdfInspect";
import type { OrderDraft, OrderDraftItem, PriceGap } from "../../../extract/drafts/orderDraft";
import type { FileReport, ImageAnalysis } from "../../answers/fileRecords";
import { rowSize, type SizeGroup, sizeGroupsOf } from "./fileRows";
import { imageCategoryLabel } from "./imageAnalysis";

// What an answer says of files by the measures that were taken on this computer.

const LONGEST_TEXT = 300;

/**
 * White space is folded before the length is measured, so line breaks and runs of blanks do not
 * use up the 300 characters. The mark of omission comes on top of them.
 */
function clipAnswerText(text: string): string {
  const line = text.replace(/\s+/g, " ").trim();
  return line.length > LONGEST_TEXT ? `${line.slice(0, LONGEST_TEXT)}…` : line;
}

const withText = (answer: string, label: string, text: string) =>
  text.trim() ? `${answer}\n\n${label}：${clipAnswerText(text)}` : answer;

/**
 * Empty when either side is missing or 0. The callers take that as "size unknown".
 */
const inMm = ({ widthMm, heightMm }: Pick<FileReport, "widthMm" | "heightMm">) =>
  widthMm && heightMm ? sizeTextFromMm(widthMm, heightMm).replace("*", "×") : "";

const listSizes = (groups: readonly SizeGroup[]) => groups.map(({ label, pages }) => `${label} ${pages} 页`).join("、");

/**
 * Several sizes are listed with their pages. A single one gets its measure in brackets, unless its
 * label is that measure already, which would say the same twice. With no label at all the result
 * is empty and the sentence about the PDF ends after the page counts.
 */
function describePageSizes(report: PdfReport, rows: readonly DesignFileLine[]): string {
  const groups = sizeGroupsOf(rows);
  if (groups.length > 1) return `页面尺寸分 ${groups.length} 组：${listSizes(groups)}`;
  const label = groups[0]?.label || report.paperSize;
  const measured = inMm(report);
  return label && `页面 ${label}${measured && measured !== label ? `（${measured}）` : ""}`;
}

export function describePdfLocally(report: PdfReport, text: string, rows: readonly DesignFileLine[]): string {
  const { pages, colorPages, bwPages } = report;
  const sizes = describePageSizes(report, rows);
  const told = `这份 PDF 共 ${pages} 页：彩色 ${colorPages} 页，黑白 ${bwPages} 页${sizes && `，${sizes}`}。`;
  return withText(told, "文字内容", text);
}

export function describeImageLocally(report: ImageReport, text: string): string {
  const { widthPx, heightPx, dpi } = report;
  const measured = inMm(report);
  const size = measured
    ? `，约 ${measured}${dpi ? `（按 ${Math.round(dpi)} DPI）` : ""}`
    : "（没有 DPI 信息，无法换算成毫米）";
  return withText(`这张图片是 ${widthPx}×${heightPx} 像素${size}。`, "识别到的文字", text);
}

/** A sum is that of the order only when each line has a price. */
function describeTotal({ items, total }: OrderDraft): string {
  // Three cases: with all lines priced the total is that of the order; with some open, as in one
  // line at 24 and one without a price, it is called the priced part; with none priced nothing is
  // said, as a sum of 0 would mislead.
  const open = items.filter(({ price }) => !(price > 0)).length;
  if (open === 0) return `合计 ¥${formatFixed(total)}。`;
  return open < items.length ? `已定价合计 ¥${formatFixed(total)}，另有 ${open} 行待定价。` : "";
}

/** "按文件带出 2 行开单草稿：…": each line with its price, as far as it has one. */
export function describeFileRowsDraft(draft: OrderDraft, rows: readonly DesignFileLine[]): string {
  // Items and rows are paired by position, so the rows must be those the draft was built from, in
  // the same order. An item without a row is simply called "文件".
  const { items } = draft;
  const lines = items.map(({ qty, unit, price, amount }, index) => {
    const row = rows[index];
    const what = row ? [row.fileTypeLabel, rowSize(row)].filter(Boolean).join(" ") : "文件";
    const cost = price > 0 ? `¥${formatQty(price)}/${unit}，小计 ¥${formatFixed(amount)}` : "未匹配到价目，单价留空";
    return `${what} · ${formatQty(qty)}${unit} · ${cost}`;
  });
  return `按文件带出 ${items.length} 行开单草稿：${lines.join("；")}。${describeTotal(draft)}`;
}

/**
 * The two counts differ in kind: the sizes count pages of the file, the gaps count sheets with all
 * copies. Three pages wanted twice read as 3 页 and then 6 张.
 */
export function describePriceGaps(gaps: readonly PriceGap[], rows: readonly DesignFileLine[]): string {
  const groups = sizeGroupsOf(rows);
  const seen = groups.length > 0 ? `识别到：${listSizes(groups)}。` : "";
  const lacking = gaps.map(({ sizeLabel, pages }) => `「${sizeLabel}」${pages} 张`).join("、");
  return (
    `${seen}货品库里没有${lacking}的精确规格蓝图价目，这部分暂时不能算价。` +
    "要我帮你建一个价目，还是用已有价目 / 先留空带入开单页？"
  );
}

/**
 * The limit shortens the list alone. Of eight lines six are written out, followed by "等 8 行", and
 * the total still covers all eight.
 */
const MOST_LINES = 6;

/**
 * Merged lines come from several files and have no rows beside them, so the item's own name and
 * spec describe it.
 */
const describeItem = ({ name, spec, qty, unit, price, amount }: OrderDraftItem) => {
  const cost = price > 0 ? `¥${formatQty(price)}/${unit}，小计 ¥${formatFixed(amount)}` : "单价留空";
  return `${name}${spec && `（${spec}）`} · ${formatQty(qty)}${unit} · ${cost}`;
};

export function describeMergedDraft(draft: OrderDraft): string {
  const { items } = draft;
  const more = items.length > MOST_LINES ? `；等 ${items.length} 行` : "";
  const lines = items.slice(0, MOST_LINES).map(describeItem).join("；");
  return `已合并成 ${items.length} 行开单草稿：${lines}${more}。${describeTotal(draft)}`;
}

/** One file of several, on one line. */
export function fileReportLine(report: FileReport, analysis?: ImageAnalysis): string {
  if (report.kind === "pdf") {
    const { pages, colorPages, bwPages, paperSize } = report;
    return `PDF · ${pages} 页（彩色 ${colorPages} / 黑白 ${bwPages}）${paperSize && ` · ${paperSize}`}`;
  }
  // Without a DPI there is no measure, and the brackets go with it; the pixels are given either
  // way.
  const measured = inMm(report);
  const seen = analysis ? ` · 识别为${imageCategoryLabel(analysis)}` : "";
  return `图片 · ${report.widthPx}×${report.heightPx}px${measured && `（约 ${measured}）`}${seen}`;
}
