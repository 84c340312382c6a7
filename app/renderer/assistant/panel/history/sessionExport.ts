/*
 * Writes conversations to a workbook and the service's archive to a CSV file. exportSessions picks
 * summaries by scope, fetches the conversations one after another, and returns those that were
 * gone, so that the caller can deal with them. Failed requests are thrown to the caller, for whom
 * exportFailure puts them into words. A success toast follows only when the saving function
 * answered true.
 */
import { exportHarnessSessionsCsv, fetchHarnessSession, listHarnessSessions } from "../../../cloud/ai/harness";
import type { HarnessSession, SessionSummary } from "../../../cloud/ai/harnessSessions";
import { todayDate } from "../../../core/basics/dates";
import { messageOf } from "../../../core/basics/texts";
import { exportWorkbook } from "../../../documents/exportWorkbook";
import { saveOrShareFile } from "../../../local/files";
import type { ShowToast } from "../../../state/toasts";
import { listSelectedSessions, MAX_EXPORT_SESSIONS, type SessionSelection } from "./sessionSelection";
import { archiveDateRange, sessionArchiveFileName } from "./sessionTimes";
import { buildSessionWorkbook } from "./sessionWorkbook";

// Conversations as files. Nobody reads "exported" before a file was saved, and a lost connection makes no file.

export const UNREADABLE = "会话记录读取失败，请稍后再试";

export type ExportScope = "page" | "selected" | "all";

const NOTHING_TO_EXPORT: Readonly<Record<ExportScope, string>> = {
  page: "当前页没有可导出的会话",
  selected: "请先勾选要导出的会话",
  all: "当前没有可导出的会话",
};

const PAGE_SIZE = 20;

async function listAll(query: string): Promise<SessionSummary[]> {
  const found: SessionSummary[] = [];
  // Stops once the limit is reached: with full pages of 20 that is after three requests and 60
  // finds, which the caller cuts to 50. An empty page also ends the loop, or a hasMore that stays
  // true would keep it running.
  for (let page = 1; found.length < MAX_EXPORT_SESSIONS; page += 1) {
    const answer = await listHarnessSessions({ page, pageSize: PAGE_SIZE, q: query });
    // A page that cannot be read ends the export, so a partial list is not taken for the whole.
    if (!answer) throw new Error(UNREADABLE);
    found.push(...answer.sessions);
    if (!answer.hasMore || answer.sessions.length === 0) break;
  }
  return found;
}

interface Exported {
  scope: ExportScope;
  /** The page that is shown, the search behind it and how many there are in all. */
  page: readonly SessionSummary[];
  query: string;
  total: number;
  selection: SessionSelection;
}

/** Exports conversations, and answers with those that are no longer there. */
export async function exportSessions(
  { scope, page, query, total, selection }: Exported,
  toast: ShowToast,
): Promise<readonly SessionSummary[]> {
  const chosen = listSelectedSessions(selection);
  // For "all" the total alone is not enough: rows on the shown page count as something to export
  // even when the total says 0.
  const isEmpty = { page: page.length === 0, selected: chosen.length === 0, all: total === 0 && page.length === 0 };
  if (isEmpty[scope]) {
    toast(NOTHING_TO_EXPORT[scope], "info");
    return [];
  }
  // Functions, not values, so that listAll sends its requests only when "all" is asked for.
  const wanted = { page: () => page, selected: () => chosen, all: () => listAll(query) };
  // Ticked conversations come newest first, so with 60 ticked the 10 oldest are cut.
  const summaries = (await wanted[scope]()).slice(0, MAX_EXPORT_SESSIONS);
  const sessions: HarnessSession[] = [];
  const gone: SessionSummary[] = [];
  for (const summary of summaries) {
    // An empty answer means that the conversation is gone, and the export goes on without it. A
    // thrown error leaves the loop before a workbook is built.
    const session = await fetchHarnessSession(summary.id);
    if (session) sessions.push(session);
    else gone.push(summary);
  }
  if (sessions.length === 0) {
    toast(scope === "selected" ? "勾选的会话都已过期或被删除" : "当前筛选没有可导出的会话", "info");
    return gone;
  }
  if (await exportWorkbook(buildSessionWorkbook(sessions), `Wrenna会话记录-${todayDate()}.xlsx`)) {
    toast(successText(scope, sessions.length, gone.length, scope === "selected" ? chosen.length : total), "success");
  }
  return gone;
}

/**
 * With 3 ticked and 1 gone, the text names 2 exported, 1 skipped and 3 chosen, because 3 > 2. The
 * note on the limit thus also appears below 50. "page" has no words for it and leaves it out;
 * "all" leaves out the skipped ones.
 */
function successText(scope: ExportScope, exported: number, gone: number, all: number): string {
  const what = { page: "本页 ", selected: "勾选 ", all: " " }[scope];
  const skipped = scope !== "all" && gone > 0 ? `（跳过 ${gone} 条已过期）` : "";
  const words = { page: "", selected: "已选", all: "共" }[scope];
  const limited = words && all > exported ? `（${words} ${all} 条，最多导出 ${MAX_EXPORT_SESSIONS} 条）` : "";
  return `已导出${what}${exported} 条会话${skipped}${limited}`;
}

/** Without it, Excel reads Chinese text in the old code page. */
const BYTE_ORDER_MARK = "\ufeff";

/** Saves what the service keeps of the last days. */
export async function exportArchive(days: number, toast: ShowToast): Promise<void> {
  const { from, to } = archiveDateRange(days);
  const text = await exportHarnessSessionsCsv(from, to);
  if (!text) return toast("导出失败，请稍后再试", "error");
  // A mark that the text already carries is removed first, so the file begins with exactly one.
  const file = new Blob([BYTE_ORDER_MARK, text.replace(/^\ufeff/, "")], { type: "text/csv;charset=utf-8" });
  if (await saveOrShareFile(file, sessionArchiveFileName(from, to))) toast(`已导出 ${from} 至 ${to} 的会话`, "success");
}

export const exportFailure = (error: unknown) => {
  // UNREADABLE is a full sentence and is shown as it is; other messages get the prefix. The match
  // is by text, so it has to be thrown unchanged.
  const message = messageOf(error);
  return message === UNREADABLE ? message : `导出失败：${message || "未知原因"}`;
};
