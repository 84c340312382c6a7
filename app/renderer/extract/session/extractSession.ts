import { askAiNoteExtract } from "../../assistant/client/aiOperations";
import type { OrderDraft } from "../../assistant/drafts/orderDraft";
import { recordExtractConfirm } from "../../cloud/extractMetrics";
import { fetchActivePriceBook } from "../../cloud/serverOperations";
import { getDeviceTag } from "../../cloud/session";
import { isAbortError } from "../../core/abort";
import { todayWithWeekday } from "../../core/dates";
import { IS_LOCAL_EDITION } from "../../core/edition";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { asText } from "../../core/values";
import { reasonOf } from "../../documents/read/reasonOf";
import { PREFLIGHT_TITLES } from "../drawing/preflight";
import type { DrawingPreflight } from "../drawing/sheetTypes";
import { cancelledFailure } from "../extractFailures";
import { extractOrderFromFile } from "../extractOrder";
import type { ExtractFailure, ExtractProgress, ExtractResult } from "../extractResult";
import type { FileRole } from "../fileRoles";
import { fileFingerprintHash, recordFingerprint } from "../items/fingerprints";
import { ORDER_NOTE_MAX_CHARS } from "../limits";
import { throttleProgress } from "../throttleProgress";
import { compressForVision } from "../visionPicture";
import { buildResult, type ReadFile } from "./buildResult";
import { EMPTY_STATE, type ExtractFileEntry, type ExtractState, isRetryable } from "./extractState";
import { type MeasuredBundle, measureBundle } from "./measureBundle";
import { inputSignature, takeFile } from "./takeFiles";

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

  /** Takes files in, up to the limit; `warning` tells of the last that was refused. Ignored during a run. */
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

/** What no run has shown yet, or what a new one takes away. */
const NOTHING_SHOWN = {
  result: null,
  drawing: null,
  preflight: null,
  lastBundle: null,
  failure: null,
  failureLines: [],
} satisfies Partial<ExtractState>;

const TOO_LARGE: Pick<ExtractFailure, "guidance"> = { guidance: "可以换文件，或手工开单；其他文件不受影响。" };

function blockedFailure({ sizeGate: { mode, message } }: ExtractFileEntry): ExtractFailure {
  const code = mode === "tablet" ? "tablet" : "oversize";
  return { code, message: message || "这个文件太大，不能自动识别。", ...TOO_LARGE };
}

/** One run of the reading. It writes nothing any more once another has taken its place. */
interface Run {
  abort: AbortController;
  failure: ExtractFailure | null;
  lines: string[];
}

export function createExtractSession(records: ShopRecords): ExtractSession {
  let state = EMPTY_STATE;
  const listeners = new Set<() => void>();
  const read = new Map<string, ReadFile>();
  let run: Run | null = null;
  /** Changes when the dialog is emptied: what was asked for before must not land in it. */
  let visit = {};
  let isOpen = false;
  let lastInput = "";
  let adding = Promise.resolve();

  const change = (next: Partial<ExtractState>) => {
    state = { ...state, ...next };
    for (const listener of [...listeners]) listener();
  };
  const changeFiles = (edit: (entry: ExtractFileEntry) => ExtractFileEntry) => change({ files: state.files.map(edit) });
  const changeFile = (id: string, next: Partial<ExtractFileEntry>) =>
    changeFiles((entry) => (entry.id === id ? { ...entry, ...next } : entry));

  function dropFiles(dropped: readonly ExtractFileEntry[]) {
    for (const { id, previewUrl } of dropped) {
      read.delete(id);
      if (previewUrl) URL.revokeObjectURL(previewUrl);
    }
    const files = state.files.filter((entry) => !dropped.includes(entry));
    // What was measured, was measured of all of them.
    change({ files, preflight: null, lastBundle: null });
  }

  function reset() {
    endRun();
    visit = {};
    lastInput = "";
    dropFiles(state.files);
    change({ ...EMPTY_STATE, priceBook: state.priceBook });
  }

  /** Ends the run at once; its later steps are not heard any more. */
  function endRun() {
    run?.abort.abort();
    run = null;
    change({ busy: false, currentFileId: null });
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
    if (state.busy || files.length === 0) return;
    change({ warning: "" });
    for (const file of files) {
      const { entry, warning, isFull } = await takeFile(file, state.files);
      if (started !== visit) {
        if (entry?.previewUrl) URL.revokeObjectURL(entry.previewUrl);
        return;
      }
      if (warning) change({ warning });
      if (isFull) return;
      if (!entry) continue;
      change({ files: [...state.files, entry], preflight: null, lastBundle: null });
      void storeHash(entry);
    }
  }
  const addFiles = (files: readonly File[]) => {
    // One after the other: each must see which files the dialog holds already.
    const take = () => takeFiles(files);
    adding = adding.then(take, take);
    return adding;
  };

  async function storeHash({ id, file }: Pick<ExtractFileEntry, "id" | "file">) {
    try {
      const hash = await fileFingerprintHash(file);
      changeFile(id, { hash });
    } catch {
      // The file takes no part in the search for double orders.
    }
  }

  async function readNotePicture(picture: Blob) {
    if (state.isReadingNote) return;
    const started = visit;
    const tell = (noteStatus: string, next: Partial<ExtractState> = {}) => {
      if (started === visit) change({ ...next, noteStatus, isReadingNote: false });
    };
    change({ isReadingNote: true, noteStatus: "正在读截图里的制作要求…" });
    try {
      const image = await compressForVision(picture, { maxEdge: 1024 });
      const answer = await askAiNoteExtract({ image, today: todayWithWeekday(), deviceTag: getDeviceTag() });
      const wishes = asText(answer.text).trim();
      if (!wishes) return tell("没从截图里读到制作要求，可以换一张或手工写。");
      const before = state.note.trim();
      const note = (before ? `${before}\n${wishes}` : wishes).slice(0, ORDER_NOTE_MAX_CHARS);
      tell(before ? "已把截图里的要求追加到说明，可自行删改。" : "已按截图填好说明，可自行删改。", { note });
    } catch (error) {
      const reason = reasonOf(error, "");
      tell(reason ? `读截图失败：${reason}` : "读截图失败，请手工填写说明。");
    }
  }

  /** Reads the files. What the others gave before stays, and goes into the result as well. */
  async function readFiles(wanted: readonly ExtractFileEntry[], { skipPreflight = false } = {}) {
    if (state.busy) return;
    if (wanted.some(({ sizeGate, largeConfirmed }) => sizeGate.needsConfirm && !largeConfirmed)) {
      change({ warning: "有文件较大，请先在文件卡上点「继续」确认后再开始识别。" });
      return;
    }
    const isAddition = read.size > 0;
    if (!isAddition && !skipPreflight) change(NOTHING_SHOWN);
    const current: Run = { abort: new AbortController(), failure: null, lines: [] };
    run = current;
    change({ busy: true, warning: "", failure: null, failureLines: [] });
    changeFiles((entry) =>
      wanted.some(({ id }) => id === entry.id)
        ? { ...entry, status: "ready", failure: undefined, progress: undefined }
        : entry,
    );

    const readable = wanted.filter(({ sizeGate }) => !sizeGate.blocked);
    for (const entry of wanted) if (entry.sizeGate.blocked) fail(current, entry, blockedFailure(entry));
    const mayBeDrawings = !skipPreflight && !isAddition && readable.length === wanted.length;
    if (mayBeDrawings && readable.every(({ kind }) => kind === "pdf") && (await measure(current, readable))) return;
    for (const entry of readable) {
      if (run !== current) return;
      if (current.abort.signal.aborted) break;
      await readFile(current, entry);
    }
    if (run === current) await finish(current);
  }

  function fail(current: Run, { id, file }: ExtractFileEntry, failure: ExtractFailure) {
    changeFile(id, { status: "failed", failure });
    current.failure ??= failure;
    current.lines.push(`${file.name}：${failure.message}`);
  }

  /** True when the files are drawings, and the run is over. */
  async function measure(current: Run, entries: readonly ExtractFileEntry[]): Promise<boolean> {
    const idOf = (index: number) => entries[index]?.id ?? "";
    const isCurrent = () => run === current;
    const report = progressOf(current);
    let measured: MeasuredBundle | null = null;
    try {
      measured = await measureBundle(
        entries.map(({ file }) => file),
        {
          signal: current.abort.signal,
          onFile: (index) => isCurrent() && beginFile(idOf(index)),
          onProgress: report,
          onMeasured(index, pageCount) {
            report.flush();
            if (isCurrent()) changeFile(idOf(index), { status: "done", pageCount, progress: undefined });
          },
        },
      );
    } catch {
      // Whatever is wrong with the file, its reading finds and tells.
    }
    report.cancel();
    if (!isCurrent()) return true;
    if (measured) change({ preflight: measured.preflight, lastBundle: measured.bundle });
    if (measured?.preflight.kind === "drawing" && !current.abort.signal.aborted) {
      run = null;
      change({ drawing: measured.bundle, busy: false, currentFileId: null });
      return true;
    }
    changeFiles((entry) => (entries.some(({ id }) => id === entry.id) ? { ...entry, status: "ready" } : entry));
    return false;
  }

  const beginFile = (id: string) => {
    change({ currentFileId: id });
    changeFile(id, { status: "parsing" });
  };

  const progressOf = (current: Run) =>
    throttleProgress((progress: ExtractProgress) => {
      if (run === current && state.currentFileId) changeFile(state.currentFileId, { progress });
    });

  async function readFile(current: Run, entry: ExtractFileEntry) {
    const { id, file } = entry;
    const { signal } = current.abort;
    beginFile(id);
    const onProgress = progressOf(current);
    const note = state.note.trim();
    let result: ExtractResult;
    try {
      result = await extractOrderFromFile(file, {
        signal,
        onProgress,
        allowVision: true,
        withBrief: true,
        ...(note && { note }),
      });
    } catch (error) {
      const failure: ExtractFailure = {
        code: "parse_failed",
        message: `识别失败：${reasonOf(error)}`,
        guidance: "请换一份文件，或手工开单。",
      };
      result = { ok: false, failure: isAbortError(error) || signal.aborted ? cancelledFailure : failure };
    }
    if (run !== current) {
      onProgress.cancel();
      return;
    }
    onProgress.flush();
    if (result.ok) {
      const { extract, source, notes, alerts } = result;
      read.set(id, { part: { fileId: id, fileName: file.name, extract }, source, notes, alerts });
      changeFile(id, { status: "done", pageCount: source.pageCount });
    } else if (result.failure.code === "cancelled") {
      changeFile(id, { status: "cancelled", failure: result.failure });
      current.lines.push(`${file.name}：${result.failure.message}`);
    } else {
      fail(current, entry, result.failure);
    }
  }

  async function finish(current: Run) {
    const isAborted = current.abort.signal.aborted;
    if (isAborted) {
      cancelWaiting();
      change({ warning: "已取消识别；已完成的文件结果会保留，可以只重试失败或已取消的文件。" });
    }
    const failureLines = [
      ...[...read.values()].flatMap(({ alerts, notes }) => [...notes, ...alerts]),
      ...current.lines,
    ];
    if (read.size === 0) {
      const failure = current.failure ?? {
        code: "parse_failed",
        message: isAborted ? "已取消识别。" : "这些文件都没有识别成功。",
        guidance: isAborted ? "已完成的文件结果会保留；可以只重试失败或已取消的文件。" : "请换一份文件，或手工开单。",
      };
      run = null;
      change({ busy: false, currentFileId: null, failure, failureLines });
      return;
    }
    await Promise.all(state.files.filter(({ hash }) => !hash).map(storeHash));
    if (run !== current) return;
    run = null;
    try {
      const { files, note, priceBook } = state;
      const inOrder = files.flatMap(({ id }) => read.get(id) ?? []);
      const result = buildResult({
        read: inOrder,
        files,
        failureLines: current.lines,
        note,
        priceBook,
        ...records(),
      });
      change({ busy: false, currentFileId: null, result, drawing: null });
    } catch (error) {
      const message = `识别结果整理失败：${reasonOf(error)}`;
      const failure: ExtractFailure = { code: "parse_failed", message, guidance: "请重试，或手工开单。" };
      change({ busy: false, currentFileId: null, failure, failureLines });
    }
  }

  const cancelWaiting = () =>
    changeFiles((entry) =>
      entry.status === "ready" || entry.status === "parsing"
        ? { ...entry, status: "cancelled", progress: undefined }
        : entry,
    );

  const judgedAs = (kind: "drawing" | "document"): DrawingPreflight | null =>
    state.preflight && { ...state.preflight, kind, title: PREFLIGHT_TITLES[kind], suggestSplit: false };

  return {
    getState: () => state,
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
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
      if (!state.busy) {
        reset();
        // The next one may be that of another shop.
        change({ priceBook: null });
        return;
      }
      endRun();
      visit = {};
      cancelWaiting();
      change({ isReadingNote: false, noteStatus: "" });
    },
    addFiles,
    removeFile: (id) => dropFiles(state.files.filter((entry) => entry.id === id)),
    setFileRole: (id, role) => changeFile(id, { role }),
    confirmLargeFile(id) {
      change({ warning: "" });
      changeFile(id, { largeConfirmed: true });
    },
    clearFiles: () => dropFiles(state.files),
    setNote: (note) => change({ note: note.slice(0, ORDER_NOTE_MAX_CHARS) }),
    readNotePicture,
    async start() {
      // A picture that was just dropped is still being looked at.
      await adding;
      const waiting = state.files.filter(({ id, status }) => status !== "done" || !read.has(id));
      if (waiting.length > 0 || read.size > 0) await readFiles(waiting);
    },
    retry: () => readFiles(state.files.filter(isRetryable), { skipPreflight: true }),
    cancel() {
      if (!run) return;
      run.abort.abort();
      change({ warning: "正在取消识别；已完成的文件结果会保留。" });
    },
    billAsDrawings() {
      const { lastBundle } = state;
      if (!lastBundle) return;
      endRun();
      changeFiles((entry) => (entry.status === "parsing" ? { ...entry, status: "ready" } : entry));
      change({ ...NOTHING_SHOWN, warning: "", preflight: judgedAs("drawing"), lastBundle, drawing: lastBundle });
    },
    async readAsDocuments() {
      const readable = state.files.filter(({ sizeGate }) => !sizeGate.blocked);
      if (state.busy || readable.length === 0) return;
      read.clear();
      const { lastBundle } = state;
      change({ ...NOTHING_SHOWN, preflight: judgedAs("document"), lastBundle });
      await readFiles(readable, { skipPreflight: true });
    },
    startOver: reset,
    handedOff(draft, checked) {
      const { result } = state;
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
