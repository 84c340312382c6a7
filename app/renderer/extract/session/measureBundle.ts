import { isAbortError } from "../../core/basics/abort";
import { drawingProjectName, projectNameFromLines } from "../drawing/drawingNames";
import { drawingPreflight } from "../drawing/preflight";
import { groupSheets, type MeasuredPages } from "../drawing/sheetGroups";
import type { DrawingBundle, DrawingPreflight } from "../drawing/sheetTypes";
import type { ExtractProgress } from "../extractResult";
import { filesName } from "./fileTexts";

// The page sizes of dropped PDFs tell drawings from documents before anything else is read.

export interface MeasuredBundle {
  bundle: DrawingBundle;
  preflight: DrawingPreflight;
}

const TITLE_CHARS = 4000;

/** Each page by its own size: sheets that are a few millimetres apart may be charged differently. */
function groupPages(sizes: readonly (MeasuredSize | undefined)[], offset: number): MeasuredPages[] {
  const groups = new Map<string, MeasuredPages>();
  for (const [index, size] of sizes.entries()) {
    if (!size) continue;
    const { widthMm, heightMm } = size;
    const key = `${Math.round(widthMm)}x${Math.round(heightMm)}`;
    const group = groups.get(key);
    if (group) group.pages += 1;
    else groups.set(key, { widthMm, heightMm, pages: 1, firstPage: offset + index + 1 });
  }
  return [...groups.values()];
}

type MeasuredSize = Pick<MeasuredPages, "widthMm" | "heightMm">;

export interface MeasureOptions {
  signal?: AbortSignal;
  onFile?: (index: number) => void;
  onProgress?: (progress: ExtractProgress) => void;
  onMeasured?: (index: number, pageCount: number) => void;
}

/** Measures all pages; null when nothing can be said of them. Fails when a file cannot be opened. */
export async function measureBundle(
  files: readonly File[],
  { signal, onFile, onProgress, onMeasured }: MeasureOptions = {},
): Promise<MeasuredBundle | null> {
  const { scanPdfPageSizes } = await import("../../documents/read/pdfPageSizes");
  const { releasePdf } = await import("../../documents/read/pdfDocument");
  const pages: MeasuredPages[] = [];
  const documents: string[] = [];
  let title = "";
  let documentPages = 0;
  let truncated = false;
  for (const [index, file] of files.entries()) {
    onFile?.(index);
    try {
      const report = (page: number, totalPages: number) =>
        onProgress?.({
          stage: "reading-sizes",
          text: "正在读取 PDF 页尺寸…",
          page,
          totalPages,
          progress: page / totalPages,
        });
      const scan = await scanPdfPageSizes(file, report, { signal });
      const groups = groupPages(scan.sizes, documentPages);
      pages.push(...groups);
      const { byName, largePages } = drawingPreflight({ fileName: file.name, groups });
      if (!byName && largePages === 0) documents.push(file.name);
      documentPages += scan.totalPages;
      truncated ||= scan.truncated;
      title ||= await readTitle(file, signal);
      onMeasured?.(index, scan.totalPages);
    } finally {
      releasePdf(file);
    }
  }

  const sheets = groupSheets(pages);
  if (sheets.length === 0) return null;
  const fileName = filesName(files.map(({ name }) => name));
  const totalPages = pages.reduce((sum, group) => sum + group.pages, 0);
  const projectName = drawingProjectName(files[0]?.name ?? "", title);
  const uncountedPages = documentPages - totalPages;
  const unread = documents.length < files.length ? documents : [];
  return {
    bundle: { fileName, projectName, totalPages, uncountedPages, truncated, sheets, unread },
    preflight: drawingPreflight({ fileName, groups: pages }),
  };
}

async function readTitle(file: File, signal?: AbortSignal): Promise<string> {
  try {
    const { extractPdfText } = await import("../../documents/read/pdfText");
    const { lines } = await extractPdfText(file, { maxPages: 1, maxChars: TITLE_CHARS, signal });
    return projectNameFromLines(lines);
  } catch (error) {
    if (isAbortError(error)) throw error;
    return "";
  }
}
