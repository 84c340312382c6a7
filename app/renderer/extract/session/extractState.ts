import type { PriceBook } from "../../core/pricing/priceBook";
import type { DrawingBundle, DrawingPreflight } from "../drawing/sheetTypes";
import type { ExtractFailure, ExtractNotes, ExtractProgress, ExtractSource } from "../extractResult";
import type { FileRole } from "../fileRoles";
import type { ExtractFileRef, NoteConflict, WorkItem } from "../items/workItem";
import type { MappedExtract } from "../matching/mappedOrder";
import type { SizeGate } from "../sizeGate";

// All that the dialog shows, without the dialog.

/** `ready` waits to be read. */
export type FileStatus = "ready" | "parsing" | "done" | "failed" | "cancelled";

export interface ExtractFileEntry {
  id: string;
  file: File;
  kind: "pdf" | "image" | "other";
  kindLabel: string;
  role: FileRole;
  status: FileStatus;
  sizeGate: SizeGate;
  /** The user lets a large PDF be read. */
  largeConfirmed: boolean;
  hash?: string;
  pageCount?: number;
  progress?: ExtractProgress;
  failure?: ExtractFailure;
  /** Address of a picture's preview. */
  previewUrl?: string;
}

/** What the review card starts from. A new run makes a new one: the card then starts over. */
export interface ExtractRunResult extends ExtractNotes {
  mapped: MappedExtract;
  source?: ExtractSource;
  workItems: WorkItem[];
  conflicts: NoteConflict[];
  itemFileIds: string[];
  files: ExtractFileRef[];
  textPreview: string;
  /** Empty for none. */
  imageUrl: string;
  fileHashes: string[];
  /** "YYYY-MM-DD". */
  date: string;
  /** The name that the files were looked up under; empty for none. */
  checkedCustomer: string;
  /** The same files were an order before; null when not. */
  duplicateMessage: string | null;
}

export interface ExtractState {
  files: readonly ExtractFileEntry[];
  note: string;
  /** A run is going on: files stay as they are. */
  busy: boolean;
  /** The file being read. */
  currentFileId: string | null;
  /** The review card shows this. */
  result: ExtractRunResult | null;
  /** The drawing card shows this. */
  drawing: DrawingBundle | null;
  /** The bar above everything else. */
  preflight: DrawingPreflight | null;
  /** What the last preflight measured, for "改成按图纸算". */
  lastBundle: DrawingBundle | null;
  failure: ExtractFailure | null;
  failureLines: readonly string[];
  /** One line; empty for none. */
  warning: string;
  priceBook: PriceBook | null;
  isReadingNote: boolean;
  /** What became of a note screenshot; empty for none. */
  noteStatus: string;
}

export const EMPTY_STATE: ExtractState = {
  files: [],
  note: "",
  busy: false,
  currentFileId: null,
  result: null,
  drawing: null,
  preflight: null,
  lastBundle: null,
  failure: null,
  failureLines: [],
  warning: "",
  priceBook: null,
  isReadingNote: false,
  noteStatus: "",
};

/** What a new run takes away. */
export const NOTHING_SHOWN = {
  result: null,
  drawing: null,
  preflight: null,
  lastBundle: null,
  failure: null,
  failureLines: [],
} satisfies Partial<ExtractState>;

export const isRetryable = ({ sizeGate, status }: ExtractFileEntry) =>
  !sizeGate.blocked && (status === "failed" || status === "cancelled");

/** Counts and switches that the dialog reads off the state. */
export function viewOf(state: ExtractState) {
  const { files, busy, result, drawing, preflight, lastBundle } = state;
  const blocked = files.filter(({ sizeGate }) => sizeGate.blocked).length;
  return {
    done: files.filter(({ status }) => status === "done").length,
    blocked,
    /** Files that "只重试这些文件" reads again. */
    retryable: files.filter(isRetryable).length,
    canStart: !busy && files.length > blocked,
    /** The intake area is shown. */
    isTakingFiles: !result && !drawing,
    canBillAsDrawings: lastBundle !== null && !drawing && preflight?.kind !== "drawing",
    canReadAsDocuments: drawing !== null || preflight?.kind === "drawing" || preflight?.kind === "mixed",
    /** Closing would lose what the user has checked: ask first. "手工开单" needs no question. */
    asksBeforeClosing: result !== null || drawing !== null,
  };
}

/** A file card's line of state. */
export function fileStatusText({ status, sizeGate, largeConfirmed, progress, failure }: ExtractFileEntry): string {
  if (sizeGate.blocked) return "不参与识别";
  if (sizeGate.needsConfirm && !largeConfirmed && status === "ready") return "待确认大文件";
  if (status === "parsing") return progress ? `解析中：${progress.text}` : "解析中…";
  if (status === "failed") return `失败：${failure?.message ?? ""}`;
  return { ready: "排队", done: "已完成", cancelled: "已取消" }[status];
}
