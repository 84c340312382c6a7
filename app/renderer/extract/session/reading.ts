/*
 * Reads the chosen files one by one and writes progress, failures and the final outcome into the
 * session store. A first run made up of PDFs alone is measured beforehand and may end there as
 * drawings; otherwise each file is extracted, and `finish` builds one result from everything
 * gathered in `read`. `run` holds the run in charge: after every wait the code compares its own
 * run with it and stays silent if it was replaced. Cancelling only aborts the signal, so that run
 * still finishes, whereas ending also clears `run`.
 */
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { reasonOf } from "../../documents/read/reasonOf";
import { extractOrderFromFile } from "../extractOrder";
import type { ExtractFailure, ExtractProgress } from "../extractResult";
import { fileFingerprintHash } from "../items/fingerprints";
import { throttleProgress } from "../throttleProgress";
import { buildResult, type ReadFile } from "./buildResult";
import { type ExtractFileEntry, NOTHING_SHOWN } from "./extractState";
import { type MeasuredBundle, measureBundle } from "./measureBundle";
import type { SessionStore } from "./sessionStore";

// The runs that read the dialog's files, one file after the other.

/** The shop's records as they are at the moment of asking. */
export type ShopRecords = () => { customers: readonly Customer[]; products: readonly Product[] };

/** One run. It writes nothing any more once another has taken its place. */
interface Run {
  /**
   * Aborting does not take the run out of `run`; that is what lets a cancelled run still reach
   * `finish`.
   */
  abort: AbortController;
  /** The first of its files. */
  failure: ExtractFailure | null;
  /**
   * One line of file name and message for each failure, in the order they occurred.
   */
  lines: string[];
}

export interface Reading {
  /** What the files gave so far, by their ids. */
  read: Map<string, ReadFile>;
  /** Reads the files. What others gave before stays, and goes into the result as well. */
  start(files: readonly ExtractFileEntry[], options?: { skipPreflight?: boolean }): Promise<void>;
  /** Lets the run end by itself, with what it has. */
  cancel(): void;
  /** Ends the run at once; its later steps are not heard any more. */
  end(): void;
}

/**
 * Meant for blocked entries only: any mode but `tablet` is reported as oversize.
 */
function blockedFailure({ sizeGate: { mode, message } }: ExtractFileEntry): ExtractFailure {
  return {
    code: mode === "tablet" ? "tablet" : "oversize",
    message: message || "这个文件太大，不能自动识别。",
    guidance: "可以换文件，或手工开单；其他文件不受影响。",
  };
}

/** Keeps what tells the file apart from others; without it, the file takes no part in the search for double orders. */
export async function storeHash({ changeFile }: SessionStore, { id, file }: Pick<ExtractFileEntry, "id" | "file">) {
  const hash = await fileFingerprintHash(file).catch(() => undefined);
  if (hash) changeFile(id, { hash });
}

/**
 * Touches only files that wait or are being read; those done or failed keep their status.
 */
export const cancelWaiting = ({ changeFiles }: SessionStore) =>
  changeFiles((entry) =>
    entry.status === "ready" || entry.status === "parsing"
      ? { ...entry, status: "cancelled", progress: undefined }
      : entry,
  );

export function createReading(store: SessionStore, records: ShopRecords): Reading {
  const { change, changeFile, changeFiles } = store;
  // Outlives the single run, so a retry of one file is merged with what earlier runs gave.
  const read: Reading["read"] = new Map();
  let run: Run | null = null;

  async function start(wanted: readonly ExtractFileEntry[], { skipPreflight = false } = {}) {
    // No await stands between this check and setting `busy`, so a second call made during a run
    // returns here.
    if (store.get().busy) return;
    // A single unconfirmed large file holds back the whole call, before any file's status is
    // touched.
    if (wanted.some(({ sizeGate, largeConfirmed }) => sizeGate.needsConfirm && !largeConfirmed)) {
      change({ warning: "有文件较大，请先在文件卡上点「继续」确认后再开始识别。" });
      return;
    }
    const isAddition = read.size > 0;
    // Additions and retries keep what is on show; only a fresh start clears it.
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
    // Blocked files fail before any reading, so their failure becomes the run's first even if they
    // stand last in the list.
    for (const entry of wanted) if (entry.sizeGate.blocked) fail(current, entry, blockedFailure(entry));
    // One picture among the files, or one blocked PDF, is enough to skip measuring and go straight
    // to reading.
    const mayBeDrawings = !skipPreflight && !isAddition && wanted.every((entry) => isReadablePdf(entry));
    if (mayBeDrawings && (await measure(current, readable))) return;
    for (const entry of readable) {
      // A replaced run leaves without a word, as the state is no longer its own. A merely aborted
      // one breaks out and goes on to `finish`, which keeps the files already read.
      if (run !== current) return;
      if (current.abort.signal.aborted) break;
      await readFile(current, entry);
    }
    if (run === current) await finish(current);
  }

  const isReadablePdf = ({ kind, sizeGate }: ExtractFileEntry) => kind === "pdf" && !sizeGate.blocked;

  function fail(current: Run, { id, file }: ExtractFileEntry, failure: ExtractFailure) {
    changeFile(id, { status: failure.code === "cancelled" ? "cancelled" : "failed", failure });
    current.failure ??= failure;
    current.lines.push(`${file.name}：${failure.message}`);
  }

  /** True when the run is over: the files are drawings, or another run has begun. */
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
          // The waiting report is delivered first; arriving later, it would put progress back on a
          // file that is already done.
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
    // True makes `start` return without `finish`, which would otherwise write over the state of
    // the newer run.
    if (!isCurrent()) return true;
    if (measured) change({ preflight: measured.preflight, lastBundle: measured.bundle });
    // After an abort the drawings are not shown; false leads back to `start`, whose loop breaks
    // and lets `finish` mark the files as cancelled.
    if (measured?.preflight.kind === "drawing" && !current.abort.signal.aborted) {
      // `finish` is not reached on this path, so the run and `busy` are cleared here.
      run = null;
      change({ drawing: measured.bundle, busy: false, currentFileId: null });
      return true;
    }
    // Measuring marked these files as done, yet their content has not been extracted. Back at
    // `ready`, they are also caught by `cancelWaiting` if the user cancels.
    changeFiles((entry) => (entries.some(({ id }) => id === entry.id) ? { ...entry, status: "ready" } : entry));
    return false;
  }

  const beginFile = (id: string) => {
    change({ currentFileId: id });
    changeFile(id, { status: "parsing" });
  };

  const progressOf = (current: Run) =>
    throttleProgress((progress: ExtractProgress) => {
      // The file is looked up on delivery, not when the report was made. A report left waiting
      // would land on the next file, hence the flush or cancel before moving on.
      const { currentFileId } = store.get();
      if (run === current && currentFileId) changeFile(currentFileId, { progress });
    });

  async function readFile(current: Run, entry: ExtractFileEntry) {
    const { id, file } = entry;
    beginFile(id);
    const onProgress = progressOf(current);
    const { signal } = current.abort;
    // Taken afresh for each file, so a note edited during the run reaches the files still to come.
    const { note } = store.get();
    const result = await extractOrderFromFile(file, { signal, onProgress, note, allowVision: true, withBrief: true });
    // Even a successful result is dropped once the run has been replaced; nothing goes into
    // `read`.
    if (run !== current) {
      onProgress.cancel();
      return;
    }
    onProgress.flush();
    if (!result.ok) return fail(current, entry, result.failure);
    const { extract, source, notes, alerts } = result;
    read.set(id, { part: { fileId: id, fileName: file.name, extract }, source, notes, alerts });
    changeFile(id, { status: "done", pageCount: source.pageCount });
  }

  async function finish(current: Run) {
    const isAborted = current.abort.signal.aborted;
    if (isAborted) {
      cancelWaiting(store);
      change({ warning: "已取消识别；已完成的文件结果会保留，可以只重试失败或已取消的文件。" });
    }
    // Covers all files in the store, not just those of this run, and comes before `outcomeOf`,
    // which hands the entries with their hashes to `buildResult`. A file that cannot be hashed
    // does not stop the others, and is tried again when a later run finishes.
    await Promise.all(store.get().files.map((entry) => entry.hash || storeHash(store, entry)));
    if (run !== current) return;
    run = null;
    // The outcome is computed first and set in one change, so listeners never see `busy` off while
    // the result is still missing.
    change({ busy: false, currentFileId: null, ...outcomeOf(current, isAborted) });
  }

  // A failure is returned only if no file has ever been read or the result cannot be built.
  // Otherwise the failed files appear merely as lines handed to `buildResult`.
  function outcomeOf({ failure, lines }: Run, isAborted: boolean) {
    if (read.size === 0) {
      const unread: ExtractFailure = {
        code: "parse_failed",
        message: isAborted ? "已取消识别。" : "这些文件都没有识别成功。",
        guidance: isAborted ? "已完成的文件结果会保留；可以只重试失败或已取消的文件。" : "请换一份文件，或手工开单。",
      };
      return { failure: failure ?? unread, failureLines: lines };
    }
    const { files, note, priceBook } = store.get();
    // Follows the order in the store, not that of reading: with a, b, c where b succeeded only on
    // retry, `read` holds a, c, b, but the result gets a, b, c. Files no longer in the store drop
    // out.
    const inOrder = files.flatMap(({ id }) => read.get(id) ?? []);
    try {
      const result = buildResult({ read: inOrder, files, failureLines: lines, note, priceBook, ...records() });
      return { result, drawing: null };
    } catch (error) {
      const message = `识别结果整理失败：${reasonOf(error)}`;
      const unbuilt: ExtractFailure = { code: "parse_failed", message, guidance: "请重试，或手工开单。" };
      return { failure: unbuilt, failureLines: lines };
    }
  }

  return {
    read,
    start,
    cancel() {
      if (!run) return;
      run.abort.abort();
      change({ warning: "正在取消识别；已完成的文件结果会保留。" });
    },
    end() {
      // Clearing `run` silences the steps still under way; as they will not reset `busy`, it is
      // done here.
      run?.abort.abort();
      run = null;
      change({ busy: false, currentFileId: null });
    },
  };
}
