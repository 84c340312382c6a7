import type { ExtractChannel, ExtractSource } from "../extractResult";
import { TEXT_PREVIEW_CHARS } from "../limits";

// What the dialog says of its files.

/** "厂房.pdf", or "3 个文件" */
export const filesName = (names: readonly string[]) =>
  names.length === 1 ? (names[0] ?? "") : `${names.length} 个文件`;

/** Files that only their own programs can measure. */
const SOURCE_FILE_KINDS: readonly [endings: RegExp, label: string][] = [
  [/\.docx?$/i, "Word 文档"],
  [/\.xlsx?$/i, "Excel 表格"],
  [/\.(?:pptx?|key)$/i, "PPT"],
  [/\.psd$/i, "PSD 源文件"],
  [/\.(?:ai|cdr|eps)$/i, "设计源文件"],
  [/\.(?:dwg|dxf)$/i, "CAD 源文件"],
  [/\.(?:zip|rar|7z)$/i, "压缩包"],
];

/** Texts and lists: their size is that of the paper. */
export const isOfficeFile = (fileName: string) => /\.(?:docx?|xlsx?|pptx?|key)$/i.test(fileName);

export const sourceFileLabel = (fileName: string) => SOURCE_FILE_KINDS.find(([endings]) => endings.test(fileName))?.[1];

export const joinPreviews = (previews: readonly (string | undefined)[]) =>
  previews
    .filter((preview) => preview)
    .join("\n\n---\n\n")
    .slice(0, TEXT_PREVIEW_CHARS);

const CHANNELS: readonly ExtractChannel[] = ["ocr", "pdf-text", "note"];

/** How all files together were read. */
export function summarizeSources(sources: readonly ExtractSource[]): ExtractSource | undefined {
  if (sources.length <= 1) return sources[0];
  const usedVision = sources.some((source) => source.usedVision);
  const channel = CHANNELS.find((each) => sources.some((source) => source.channel === each)) ?? "ocr";
  const textPreview = joinPreviews(sources.map((source) => source.textPreview));
  const sumOf = (key: "textChars" | "pageCount") => sources.reduce((sum, source) => sum + (source[key] ?? 0), 0);
  return {
    fileName: filesName(sources.map(({ fileName }) => fileName)),
    channel: usedVision ? "vision" : channel,
    textChars: sumOf("textChars"),
    pageCount: sumOf("pageCount"),
    usedVision,
    elapsedMs: Math.max(...sources.map(({ elapsedMs }) => elapsedMs)),
    ...(textPreview && { textPreview }),
  };
}
