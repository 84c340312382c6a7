/*
 * Holds the state behind the history sidebar and the metrics panel, and the actions that change
 * it. Pages come from the service through loadHistory, which search, opening and deletion all use,
 * and a request counter decides whose answer is shown. Ticked conversations live in useSelection,
 * which follows the signed-in user and stores each change on the device. Exports and deletions
 * hold back while an answer or a page is on its way. The owner of the panel has to call
 * resetHistory when the user or shop changes, as only the selection switches by itself.
 */
import { useEffect, useRef, useState } from "react";
import { deleteHarnessSession, fetchHarnessMetrics, listHarnessSessions } from "../../../cloud/ai/harness";
import type { HarnessMetrics } from "../../../cloud/ai/harnessMetrics";
import type { HarnessSessionPage, SessionSummary } from "../../../cloud/ai/harnessSessions";
import { messageOf } from "../../../core/basics/texts";
import type { ShowToast } from "../../../state/toasts";
import { type ExportScope, exportArchive, exportFailure, exportSessions, UNREADABLE } from "./sessionExport";
import {
  clearSessionSelection,
  loadSelectedSessions,
  type SessionSelection,
  saveSelectedSessions,
  setSessionsSelected,
  toggleSessionSelection,
} from "./sessionSelection";

interface SessionHistoryInput {
  shopId: string;
  userId: string;
  toast: ShowToast;
  /** A question is being answered. */
  busy: boolean;
  resumeBusy: boolean;
  initialOpen: boolean;
  /** The panel forgets a conversation that was deleted. */
  onDeleted: (id: string) => void;
  /** How long the service keeps an archive; 0 when it keeps none. */
  sessionArchiveDays: number;
}

type ShownPage = Pick<HarnessSessionPage, "sessions" | "page" | "total" | "hasMore" | "q">;

/** Files that are made one beside the other, but each only once at a time. */
type Export = "sessions" | "archive";
const NO_EXPORTS: ReadonlySet<Export> = new Set();

const NO_PAGE: ShownPage = { sessions: [], page: 1, total: 0, hasMore: false, q: "" };

export type SessionHistory = ReturnType<typeof useSessionHistory>;

/** The user's earlier conversations on the service, and the figures about all of them. */
export function useSessionHistory(input: SessionHistoryInput) {
  const { shopId, userId, toast, busy, resumeBusy, onDeleted } = input;
  // Only the first render reads initialOpen. Neither it nor setHistoryOpen loads a page;
  // toggleHistory does.
  const [historyOpen, setHistoryOpen] = useState(input.initialOpen);
  const [page, setPage] = useState(NO_PAGE);
  const [historyInput, setHistoryInput] = useState("");
  const [historyBusy, setHistoryBusy] = useState(false);
  const [exporting, setExporting] = useState<ReadonlySet<Export>>(NO_EXPORTS);
  const [confirmDeleteId, setConfirmDeleteId] = useState("");
  const [metricsOpen, setMetricsOpen] = useState(false);
  const [metricsBusy, setMetricsBusy] = useState(false);
  const [metrics, setMetrics] = useState<HarnessMetrics | null>(null);
  const [selection, select] = useSelection(shopId, userId);
  // A ref, not state: an answer that comes back after later renders must see the current count,
  // and counting must not draw anything.
  const newest = useRef(0);

  /** Of several requests on their way only the newest counts. */
  const loadHistory = async (number = 1, query = page.q) => {
    const request = ++newest.current;
    setHistoryBusy(true);
    const answer = await listHarnessSessions({ page: number, q: query });
    // An outdated request leaves the busy flag alone, since it now belongs to the newer request,
    // or resetHistory has cleared it.
    if (request !== newest.current) return;
    setHistoryBusy(false);
    // The page shown before stays when nothing could be read.
    if (!answer) return toast(UNREADABLE, "error");
    setPage(answer);
    // The field takes the query that the service answered for, so text typed in the meantime gives
    // way to it.
    setHistoryInput(answer.q);
  };

  const toggleHistory = () => {
    setConfirmDeleteId("");
    setHistoryOpen(!historyOpen);
    // historyOpen still has its value from before the click. Opening starts at page 1 without the
    // former search.
    if (!historyOpen) loadHistory(1, "");
  };

  const toggleMetrics = async () => {
    setMetricsOpen(!metricsOpen);
    if (metricsOpen) return;
    setMetricsBusy(true);
    setMetrics(await fetchHarnessMetrics());
    setMetricsBusy(false);
  };

  const searchHistory = () => {
    setConfirmDeleteId("");
    // Ticks do not carry over from one search to the next; turning pages through loadHistory keeps
    // them.
    select(clearSessionSelection);
    return loadHistory(1, historyInput);
  };

  const runExport = async (kind: Export, work: () => Promise<void>) => {
    if (exporting.has(kind) || historyBusy || busy) return;
    // Built on the latest set, because the other kind of export may start or end while this one
    // runs.
    setExporting((running) => new Set([...running, kind]));
    // The failure is caught here so that the next line runs either way; otherwise this kind would
    // stay blocked.
    await work().catch((error) => toast(exportFailure(error), "error"));
    setExporting((running) => new Set([...running].filter((other) => other !== kind)));
  };
  const exportHistory = (scope: ExportScope) =>
    runExport("sessions", async () => {
      const { sessions, q: query, total } = page;
      const gone = await exportSessions({ scope, page: sessions, query, total, selection }, toast);
      // Conversations that the export reports as gone lose their ticks; the others stay ticked.
      if (gone.length > 0) select((old) => setSessionsSelected(old, gone, false));
    });

  const deleteSessionRecord = async (session: SessionSummary) => {
    if (historyBusy || resumeBusy || busy) return;
    // The first call only marks the conversation, the second for the same id deletes it. Calling
    // it for another one moves the mark there.
    if (confirmDeleteId !== session.id) return setConfirmDeleteId(session.id);
    setHistoryBusy(true);
    try {
      const wasThere = await deleteHarnessSession(session.id);
      select((old) => setSessionsSelected(old, [session], false));
      onDeleted(session.id);
      toast(wasThere ? "已删除这次会话记录" : "这条会话已过期或不存在", wasThere ? "success" : "info");
      // When the last conversation of a page is deleted, the page before it is loaded: from page 3
      // to page 2, while page 1 stays page 1.
      await loadHistory(page.sessions.length <= 1 ? Math.max(1, page.page - 1) : page.page);
    } catch (error) {
      toast(`没有删除：${messageOf(error)}`, "error");
    }
    setConfirmDeleteId("");
    setHistoryBusy(false);
  };

  return {
    historyOpen,
    setHistoryOpen,
    historyBusy,
    page,
    historyInput,
    setHistoryInput,
    loadHistory,
    toggleHistory,
    searchHistory,
    confirmDeleteId,
    setConfirmDeleteId,
    deleteSessionRecord,

    selection,
    // Changes start from the latest selection, not the one drawn, so two quick ticks both count.
    toggleSession: (session: SessionSummary) => select((old) => toggleSessionSelection(old, session)),
    selectPage: (isSelected: boolean) => select((old) => setSessionsSelected(old, page.sessions, isSelected)),
    clearSelection: () => select(clearSessionSelection),
    isExporting: exporting.has("sessions"),
    exportHistory,

    sessionArchiveDays: Math.min(3650, Math.max(0, Math.floor(input.sessionArchiveDays) || 0)),
    isExportingArchive: exporting.has("archive"),
    exportArchiveCsv: (days: number) => runExport("archive", () => exportArchive(days, toast)),

    metricsOpen,
    metricsBusy,
    metrics,
    toggleMetrics,

    /** Another user or shop: nothing of the former one stays in sight, and no late answer brings it back. */
    resetHistory() {
      // Raising the count makes each page request still on its way drop its answer. Such a request
      // no longer clears the busy flag, so that is done below.
      newest.current += 1;
      setPage(NO_PAGE);
      setHistoryInput("");
      setConfirmDeleteId("");
      setHistoryBusy(false);
      setExporting(NO_EXPORTS);
      setMetrics(null);
      setMetricsOpen(false);
    },
  };
}

/** The ticked conversations of whoever is signed in; they last a week, each under their own name. */
function useSelection(shopId: string, userId: string) {
  const [stored, setSelection] = useState<SessionSelection>(() => loadSelectedSessions({ shopId, userId }));
  const isOwn = stored.scope.shopId === shopId && stored.scope.userId === userId;
  // In the very render in which the user or shop changes, the new owner's choice is already
  // returned, so the former one's ticks are never drawn.
  const selection = isOwn ? stored : loadSelectedSessions({ shopId, userId });
  // Setting state while rendering makes React render again at once. It ends there because the
  // loaded selection carries the new scope.
  if (!isOwn) setSelection(selection);
  // The selection brings its own scope along, so it is stored under the user it belongs to even
  // around a switch.
  useEffect(() => saveSelectedSessions(selection), [selection]);
  return [selection, setSelection] as const;
}
