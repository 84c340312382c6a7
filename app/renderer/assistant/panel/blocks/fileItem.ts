import type { BlockFile } from "../../../cloud/ai/answerBlocks";
import { labelOf } from "../../../core/vocabulary";
import { LOW_OCR_CONFIDENCE } from "../../../parts/handoff/pageContext";

// How a file reads in a list of files.

const FILE_STATUS_LABELS: Readonly<Record<string, string>> = {
  parsed: "已解析",
  failed: "解析失败",
  deferred: "待处理",
  parsing: "解析中",
};

export const hasLowOcr = ({ ocr }: Pick<BlockFile, "ocr">) => !!ocr && ocr < LOW_OCR_CONFIDENCE;

/** What was found in the file, else how far its reading is. */
export function fileItemDetail(file: Omit<BlockFile, "name" | "kind">): string {
  const { pages, tables, ocr, status } = file;
  const found = [
    pages && `${pages} 页`,
    tables && `${tables} 张表`,
    ocr && `OCR ${ocr}%${hasLowOcr(file) ? "（偏低，请核对）" : ""}`,
  ].filter(Boolean);
  return found.join(" · ") || labelOf(FILE_STATUS_LABELS, status);
}
