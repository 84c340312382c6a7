import type { OrderExtract } from "./orderExtract";

// One file's way through the reading: how far it is, and how it ended.

export type ExtractStage = "reading-sizes" | "text-layer" | "ocr" | "compress" | "ai" | "done";

export const EXTRACT_STAGE_LABELS: Readonly<Record<ExtractStage, string>> = {
  "reading-sizes": "读取页尺寸",
  "text-layer": "抽取文字层",
  ocr: "本机 OCR",
  compress: "压缩图片",
  ai: "AI 识别",
  done: "完成",
};

/** Empty for no stage. */
export const extractStageLabel = (stage?: ExtractStage) => (stage ? EXTRACT_STAGE_LABELS[stage] : "");

export interface ExtractProgress {
  stage: ExtractStage;
  /** What is happening now. */
  text: string;
  page?: number;
  totalPages?: number;
  /** 0 to 1; absent while nobody can tell. */
  progress?: number;
  /** Whole seconds that the service has taken so far. */
  waitSeconds?: number;
}

export type ExtractChannel = "vision" | "pdf-text" | "ocr" | "note";

export interface PageSizeGroup {
  /** The paper's name, such as A1+1/4; may be empty. */
  label: string;
  pages: number;
  widthMm?: number;
  heightMm?: number;
}

/** How a file was read. */
export interface ExtractSource {
  fileName: string;
  channel?: ExtractChannel;
  /** Characters read on this computer, blanks left out. */
  textChars: number;
  /** 0 to 100. */
  ocrConfidence?: number;
  /** A picture went to the service, and the answer came from it. */
  usedVision: boolean;
  pageCount?: number;
  pageSizeGroups?: PageSizeGroup[];
  elapsedMs: number;
  textPreview?: string;
}

export type ExtractFailureCode =
  | "cancelled"
  | "oversize"
  | "tablet"
  | "unsupported"
  | "parse_failed"
  | "no_text"
  | "ai_unavailable"
  | "not_enabled"
  | "vision_unavailable"
  | "throttled"
  | "bad_output";

/** Why a file was not read, in words for the user. */
export interface ExtractFailure {
  code: ExtractFailureCode;
  message: string;
  /** What the user can do about it. */
  guidance?: string;
}

/** What the user is told beside a result. */
export interface ExtractNotes {
  notes: string[];
  /** What tells of something left out or doubled. These are always shown, all of them. */
  alerts: string[];
}

export type ExtractResult =
  | ({
      ok: true;
      extract: OrderExtract;
      source: ExtractSource;
      /** Members of the answer that were wrong and are empty now. */
      issues: string[];
    } & ExtractNotes)
  | ({ ok: false; failure: ExtractFailure; source?: ExtractSource } & Partial<ExtractNotes>);
