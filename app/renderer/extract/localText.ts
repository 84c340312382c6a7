/*
 * Turns a PDF or an image into the same LocalText record, with progress told to the caller along
 * the way. The PDF path splits the parser's warnings into notes and alerts and groups the pages by
 * size; the image path is a single recognition that counts as one page. The channel tells where
 * the text came from, or "none".
 */
import type { ParsedPage } from "../documents/read/parsedDoc";
import type { ExtractChannel, ExtractNotes, ExtractProgress, ExtractStage, PageSizeGroup } from "./extractResult";

// What this computer reads of a file by itself. The readers are loaded when the first file comes.

export interface LocalText extends ExtractNotes {
  text: string;
  channel: Extract<ExtractChannel, "pdf-text" | "ocr"> | "none";
  pageCount: number;
  pageSizeGroups?: PageSizeGroup[];
  /** 0 to 100. */
  ocrConfidence?: number;
}

type Report = (progress: ExtractProgress) => void;

const STAGE_TEXTS = {
  "reading-sizes": "正在读取 PDF 页尺寸…",
  "text-layer": "正在抽取 PDF 文字层…",
  ocr: "正在本机识别文字…",
};

/** Of the readers' warnings, those that tell of pages or characters that are not in the text. */
const TELLS_OF_LOSS = /只统计|只读|只抽取|只识别|没有读到|读不出的字符|跳过|渲染失败/;

export async function readPdfText(
  file: File,
  report: Report,
  { largeFileMode, signal }: { largeFileMode: boolean; signal?: AbortSignal },
): Promise<LocalText> {
  const { parsePdf } = await import("../documents/read/parsePdf");
  // Plain progress messages carry no stage, so the last one told by onStageProgress is kept here
  // and put on them.
  let stage: ExtractStage = "reading-sizes";
  const {
    text = "",
    pages,
    metadata,
    warnings,
  } = await parsePdf(file, {
    largeFileMode,
    signal,
    onProgress: (told) => report({ stage, text: told }),
    onStageProgress: (progress) => {
      stage = progress.stage;
      report({ ...progress, text: STAGE_TEXTS[progress.stage] });
    },
  });
  const groups = groupPdfPagesBySize(pages);
  const { textSource, ocrConfidence } = metadata;
  // Each warning lands in exactly one of notes and alerts, as both filters use the same test. A
  // page count that is missing or no number becomes 0.
  return {
    text: text.trim(),
    channel: textSource === "text-layer" ? "pdf-text" : textSource === "ocr" ? "ocr" : "none",
    pageCount: Number(metadata.pages) || 0,
    ...(groups.length > 0 && { pageSizeGroups: groups }),
    ...(typeof ocrConfidence === "number" && { ocrConfidence }),
    notes: warnings.filter((warning) => !TELLS_OF_LOSS.test(warning)),
    alerts: warnings.filter((warning) => TELLS_OF_LOSS.test(warning)),
  };
}

/** The pages of each paper, or of each size that is none, in the order in which they first come. */
export function groupPdfPagesBySize(pages: readonly ParsedPage[]): PageSizeGroup[] {
  const groups = new Map<string, PageSizeGroup>();
  for (const { width = 0, height = 0, sizeLabel = "" } of pages) {
    const label = sizeLabel.trim();
    const [widthMm, heightMm] = [Math.round(width), Math.round(height)];
    // Without a label the rounded millimetres are the key: 210.2 by 296.9 gives "210x297", while
    // the same sheet turned is a group of its own.
    const key = label || (widthMm > 0 && heightMm > 0 ? `${widthMm}x${heightMm}` : "");
    // A page with neither label nor both sides is left out, so the groups can add up to less than
    // pageCount.
    if (!key) continue;
    const group = groups.get(key);
    // Later pages only raise the count; the measures stay those of the group's first page.
    if (group) group.pages += 1;
    else groups.set(key, { label, pages: 1, ...(widthMm > 0 && { widthMm }), ...(heightMm > 0 && { heightMm }) });
  }
  return [...groups.values()];
}

export async function readImageText(file: File, report: Report, signal?: AbortSignal): Promise<LocalText> {
  report({ stage: "ocr", text: "正在本机识别图片文字…" });
  const { recognizeImage } = await import("../documents/read/ocr");
  const onProgress = ({ status, progress }: { status: string; progress: number }) =>
    report({ stage: "ocr", text: `${status}（${Math.round(progress * 100)}%）`, progress });
  const { text, confidence } = await recognizeImage(file, onProgress, { signal });
  // Text of nothing but blanks gives the channel "none", though its confidence is still handed on.
  const read = text.trim();
  return { text: read, channel: read ? "ocr" : "none", ocrConfidence: confidence, pageCount: 1, notes: [], alerts: [] };
}
