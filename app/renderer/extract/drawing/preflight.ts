import { groupSheets, isLargeSheet, type MeasuredPages } from "./sheetGroups";
import type { DrawingPreflight } from "./sheetTypes";

// Whether dropped files are drawings, charged by the sheet, or documents, charged by the page.

const DRAWING_NAME =
  /施工图|竣工图|[建结水电暖]施(?!工)|总平面|总图|详图|平面图|立面图|剖面图|大样图|节点图|布置图|蓝图|白图|图框|图号|晒图|加长|工程图|图集|图纸|CAD/i;

/** Shares of the pages. */
const DRAWING_SHARE = 0.7;
const SURE_DRAWING_SHARE = 0.85;
const SURE_DOCUMENT_SHARE = 0.9;
const MIXED_SHARE = 0.15;
const MIXED_PAGES = 3;

type Judgement = Pick<DrawingPreflight, "kind" | "confidence">;

function judge(total: number, large: number, byName: boolean): Judgement {
  const documents = total - large;
  if (total === 0) return { kind: "unknown", confidence: "low" };
  if (large >= 2 && large / total >= DRAWING_SHARE) {
    return { kind: "drawing", confidence: large / total >= SURE_DRAWING_SHARE ? "high" : "medium" };
  }
  if (byName) return { kind: "drawing", confidence: large > 0 ? "high" : "medium" };
  const fewer = Math.min(large, documents);
  if (fewer >= MIXED_PAGES && fewer / total >= MIXED_SHARE) return { kind: "mixed", confidence: "medium" };
  return { kind: "document", confidence: documents / total >= SURE_DOCUMENT_SHARE ? "high" : "medium" };
}

export const PREFLIGHT_TITLES: Readonly<Record<DrawingPreflight["kind"], string>> = {
  drawing: "工程图纸 · 按张计价",
  document: "文档 · 按页计价",
  mixed: "像两份东西混在一起",
  unknown: "判不出类型",
};

const sumPages = (groups: readonly MeasuredPages[]) => groups.reduce((sum, { pages }) => sum + pages, 0);

function firstPageOf(groups: readonly MeasuredPages[]): number {
  const known = groups.map(({ firstPage }) => firstPage).filter((page) => page > 0);
  return known.length > 0 ? Math.min(...known) : 0;
}

/** Judges by the pages that were measured: those that nobody has seen are neither. */
export function drawingPreflight({
  fileName,
  groups,
  totalPages = 0,
}: {
  fileName: string;
  groups: readonly MeasuredPages[];
  totalPages?: number;
}): DrawingPreflight {
  const large = groups.filter(({ widthMm, heightMm }) => isLargeSheet(widthMm, heightMm));
  const small = groups.filter((group) => !large.includes(group));
  const total = totalPages > 0 ? totalPages : sumPages(groups);
  const largePages = sumPages(large);
  const documentPages = Math.max(0, total - largePages);
  const byName = DRAWING_NAME.test(fileName);
  const sheets = groupSheets(groups);
  const { kind, confidence } = judge(total, largePages, byName);

  const segments: DrawingPreflight["segments"] = [
    { kind: "large", pages: largePages, firstPage: firstPageOf(large), label: "A3 及以上大图幅" },
    { kind: "document", pages: documentPages, firstPage: firstPageOf(small), label: "A4 及更小" },
  ];
  const share = (pages: number) => `${pages} 页（${Math.round((pages / total) * 100)}%）`;
  const named = sheets.slice(0, 3).map(({ label, pages }) => `${label} ${pages} 张`);
  const more = sheets.length > 3 ? ` 等 ${sheets.length} 种` : "";
  const evidence = [
    total > 0 && `共 ${total} 页`,
    largePages > 0 && `大图幅 ${share(largePages)}`,
    documentPages > 0 && `A4 及更小 ${share(documentPages)}`,
    byName && "文件名含图纸词",
    named.length > 0 && named.join(" · ") + more,
    kind === "mixed" && "两类都成规模，像两份东西",
  ].filter((text) => text !== false);

  return {
    kind,
    title: PREFLIGHT_TITLES[kind],
    detail: evidence.join(" · ") || "没有读到页幅信息",
    confidence,
    evidence,
    segments: segments.filter(({ pages }) => pages > 0),
    suggestSplit: kind === "mixed",
    byName,
    sheets,
    largePages,
    documentPages,
    totalPages: total,
  };
}
