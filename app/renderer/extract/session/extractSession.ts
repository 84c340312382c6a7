import type { OrderDraft } from "../../assistant/drafts/orderDraft";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import type { FileRole } from "../fileRoles";
import { unfinished } from "../unfinished";
import type { ExtractState } from "./extractState";

/** The shop's records as they are at the moment of asking. */
export type ShopRecords = () => { customers: readonly Customer[]; products: readonly Product[] };

/**
 * Everything that the dialog does, without the dialog. One for as long as the program's window lives: it outlasts the
 * dialog's closing. Nothing here throws; what goes wrong is in the state.
 */
export interface ExtractSession {
  getState(): ExtractState;
  /** Calls the listener after every change; the result takes it away again. Fits `useSyncExternalStore`. */
  subscribe(listener: () => void): () => void;

  /** The dialog opens. New files or a new note begin with an empty dialog; without any, a cancelled run is still there. */
  open(input?: { files?: readonly File[]; note?: string }): Promise<void>;
  /** The dialog closes. Ends a run and keeps its files; without a run everything is forgotten. */
  close(): void;

  /** Takes files in, up to the limit; `warning` tells of each one that was refused. Ignored during a run. */
  addFiles(files: readonly File[]): Promise<void>;
  /** Takes a file away, with what was read of it. */
  removeFile(id: string): void;
  setFileRole(id: string, role: FileRole): void;
  /** "继续" of a large PDF. */
  confirmLargeFile(id: string): void;
  /** "清空文件" */
  clearFiles(): void;

  /** Cuts to the limit. */
  setNote(note: string): void;
  /** Adds the wishes on a screenshot to the note. `noteStatus` tells how that went. */
  readNotePicture(picture: Blob): Promise<void>;

  /** "开始识别": reads the files that are not read yet, and builds the result from all. */
  start(): Promise<void>;
  /** "只重试这些文件": reads the failed and cancelled files again; what the others gave stays. */
  retry(): Promise<void>;
  /** "取消": ends the run; files read so far keep their results. */
  cancel(): void;

  /** "改成按图纸算" */
  billAsDrawings(): void;
  /** "改成按单据识别" */
  readAsDocuments(): Promise<void>;
  /** "换一份文件": forgets files, note and results; the dialog then opens the file picker. */
  startOver(): void;

  /** Order entry has the draft: notes it for the figures and for the warning of a double order, and forgets all. */
  handedOff(draft: OrderDraft, checked?: { correctedFields: number }): void;
}

export const createExtractSession: (records: ShopRecords) => ExtractSession = unfinished;
