import { recordExtractConfirm } from "../../cloud/extractMetrics";
import { fetchActivePriceBook } from "../../cloud/serverOperations";
import { IS_LOCAL_EDITION } from "../../core/edition";
import type { OrderDraft } from "../drafts/orderDraft";
import { PREFLIGHT_TITLES } from "../drawing/preflight";
import type { FileRole } from "../fileRoles";
import { recordFingerprint } from "../items/fingerprints";
import { ORDER_NOTE_MAX_CHARS } from "../limits";
import { EMPTY_STATE, type ExtractFileEntry, type ExtractState, isRetryable, NOTHING_SHOWN } from "./extractState";
import { cancelWaiting, createReading, type ShopRecords, storeHash } from "./reading";
import { readNotePicture } from "./readNotePicture";
import { createSessionStore } from "./sessionStore";
import { inputSignature, takeFile } from "./takeFiles";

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

  /** Takes files in, up to the limit; `warning` tells of all that were refused. Ignored during a run. */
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

export function createExtractSession(records: ShopRecords): ExtractSession {
  const store = createSessionStore();
  const { change, changeFile, changeFiles } = store;
  const reading = createReading(store, records);
  /** Changes when the dialog is emptied or shut: what was asked for before must not land in it. */
  let visit = {};
  let isOpen = false;
  let lastInput = "";
  let adding = Promise.resolve();

  function dropFiles(dropped: readonly ExtractFileEntry[]) {
    for (const { id, previewUrl } of dropped) {
      reading.read.delete(id);
      if (previewUrl) URL.revokeObjectURL(previewUrl);
    }
    const files = store.get().files.filter((entry) => !dropped.includes(entry));
    // What was measured, was measured of all of them.
    change({ files, preflight: null, lastBundle: null });
    // What went wrong with files that are gone would be taken for the next ones' fault.
    if (!files.some(({ status }) => status === "failed" || status === "cancelled")) {
      change({ failure: null, failureLines: [], warning: "" });
    }
  }

  function reset() {
    reading.end();
    visit = {};
    lastInput = "";
    const { files, priceBook } = store.get();
    dropFiles(files);
    change({ ...EMPTY_STATE, priceBook });
  }

  async function loadPriceBook() {
    if (IS_LOCAL_EDITION) return;
    try {
      const { book, version } = await fetchActivePriceBook();
      if (isOpen) change({ priceBook: { ...book, version } });
    } catch {
      // Prices then come from the file and the product list alone.
    }
  }

  async function takeFiles(files: readonly File[]) {
    const started = visit;
    if (store.get().busy || files.length === 0) return;
    change({ warning: "" });
    const refusals = new Set<string>();
    for (const file of files) {
      const { entry, warning, isFull } = await takeFile(file, store.get().files);
      if (started !== visit) {
        if (entry?.previewUrl) URL.revokeObjectURL(entry.previewUrl);
        return;
      }
      if (warning && !entry) refusals.add(warning);
      // No later file's hint may hide that one was left out.
      if (warning) change({ warning: [...refusals].join(" ") || warning });
      if (isFull) return;
      if (!entry) continue;
      change({ files: [...store.get().files, entry], preflight: null, lastBundle: null });
      void storeHash(store, entry);
    }
  }
  const addFiles = (files: readonly File[]) => {
    // One after the other: each must see which files the dialog holds already.
    const take = () => takeFiles(files);
    adding = adding.then(take, take);
    return adding;
  };

  const judgedAs = (kind: "drawing" | "document"): Pick<ExtractState, "preflight" | "lastBundle"> => {
    const { preflight, lastBundle } = store.get();
    return {
      preflight: preflight && { ...preflight, kind, title: PREFLIGHT_TITLES[kind], suggestSplit: false },
      lastBundle,
    };
  };

  return {
    getState: store.get,
    subscribe: store.subscribe,
    async open({ files = [], note = "" } = {}) {
      isOpen = true;
      const input = files.length > 0 || note ? inputSignature(files, note) : "";
      const isNew = input !== "" && input !== lastInput;
      if (isNew) {
        reset();
        lastInput = input;
        change({ note: note.slice(0, ORDER_NOTE_MAX_CHARS) });
      }
      await Promise.all([loadPriceBook(), isNew && addFiles(files)]);
    },
    close() {
      isOpen = false;
      if (!store.get().busy) {
        reset();
        // The next one may be that of another shop.
        change({ priceBook: null });
        return;
      }
      reading.end();
      visit = {};
      cancelWaiting(store);
      change({ isReadingNote: false, noteStatus: "" });
    },

    addFiles,
    removeFile: (id) => dropFiles(store.get().files.filter((entry) => entry.id === id)),
    setFileRole: (id, role) => changeFile(id, { role }),
    confirmLargeFile(id) {
      change({ warning: "" });
      changeFile(id, { largeConfirmed: true });
    },
    clearFiles: () => dropFiles(store.get().files),

    setNote: (note) => change({ note: note.slice(0, ORDER_NOTE_MAX_CHARS) }),
    async readNotePicture(picture) {
      if (store.get().isReadingNote) return;
      const started = visit;
      change({ isReadingNote: true, noteStatus: "正在读截图里的制作要求…" });
      const answer = await readNotePicture(picture, () => store.get().note);
      if (started === visit) change({ ...answer, isReadingNote: false });
    },

    async start() {
      // A picture that was just dropped is still being looked at.
      await adding;
      const { read } = reading;
      const waiting = store.get().files.filter(({ id, status }) => status !== "done" || !read.has(id));
      if (waiting.length > 0 || read.size > 0) await reading.start(waiting);
    },
    retry: () => reading.start(store.get().files.filter(isRetryable), { skipPreflight: true }),
    cancel: reading.cancel,

    billAsDrawings() {
      const { lastBundle } = store.get();
      if (!lastBundle) return;
      reading.end();
      changeFiles((entry) => (entry.status === "parsing" ? { ...entry, status: "ready" } : entry));
      change({ ...NOTHING_SHOWN, warning: "", ...judgedAs("drawing"), drawing: lastBundle });
    },
    async readAsDocuments() {
      const { busy, files } = store.get();
      const readable = files.filter(({ sizeGate }) => !sizeGate.blocked);
      if (busy || readable.length === 0) return;
      reading.read.clear();
      change({ ...NOTHING_SHOWN, ...judgedAs("document") });
      await reading.start(readable, { skipPreflight: true });
    },
    startOver: reset,

    handedOff(draft, checked) {
      const { result } = store.get();
      if (result && checked) {
        recordExtractConfirm({ channel: result.source?.channel, correctedFields: checked.correctedFields });
        // The next check looks for the name that the document gives, whoever the order was for in the end.
        for (const customerName of new Set([draft.customerName, result.checkedCustomer])) {
          recordFingerprint({ fileHashes: result.fileHashes, customerName, date: result.date });
        }
      }
      reset();
    },
  };
}
