/*
 * Lists the kept conversations by day, with search, paging, deletion and export. Nearly all state
 * lives in the SessionHistory object h, which is handed down to the list, its rows, the foot and
 * the pager; only the range of the archive export is held here. A press calls a method of h or a
 * callback from the props, and the parts are drawn from what h then holds. The busy flags decide
 * which controls are locked meanwhile.
 */
import { useState } from "react";
import type { SessionSummary } from "../../../cloud/ai/harnessSessions";
import { formatTimeAgo } from "../../../core/basics/dates";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Icon } from "../../../ui/icons/Icon";
import { groupSessionsByDay } from "./sessionTimes";
import type { SessionHistory } from "./useSessionHistory";
import "./sessions.css";

interface SidebarProps {
  h: SessionHistory;
  /** A question is being answered. */
  busy: boolean;
  /**
   * Locks the rows as busy does, but is not passed on to the foot, whose exports stay usable.
   */
  resumeBusy: boolean;
  currentSessionId: string;
  resumeLastSession: (session: SessionSummary) => void;
  onNewConversation: () => void;
}

/**
 * The days named in the texts when h gives no archive period.
 */
const USUAL_RETENTION = 7;
/**
 * Turns page.total into a number of pages, so it has to equal the number of rows that a page is
 * loaded with.
 */
const PAGE_SIZE = 10;
const ARCHIVE_RANGES = [7, 30, 90];

/** The earlier conversations: to go on with, to delete, to take along as a file. */
export function SessionSidebar(props: SidebarProps) {
  const { h, onNewConversation } = props;
  const { page, historyBusy, historyInput } = h;
  // A period of 0 also falls back to 7, hence || and not ??. The foot looks at the unaltered value
  // too, because its archive export appears only above 0.
  const retention = h.sessionArchiveDays || USUAL_RETENTION;
  return (
    <aside className="sessions" aria-label="会话记录">
      <div className="row">
        <Button kind="quick" icon="plus" onClick={onNewConversation}>
          新对话
        </Button>
        <Button
          kind="ghost"
          icon="close"
          title="收起会话栏"
          aria-label="收起会话栏"
          onClick={() => {
            // Closing also withdraws a delete that waits for its second press. Otherwise the row
            // would still be one press from deletion when the sidebar opens again.
            h.setHistoryOpen(false);
            h.setConfirmDeleteId("");
          }}
        />
      </div>
      <form
        onSubmit={(event) => {
          // Keeps the browser from submitting the form itself, which would load the page anew.
          event.preventDefault();
          h.searchHistory();
        }}
      >
        <label className="search">
          <Icon name="search" size={14} />
          <input
            className="input"
            aria-label="搜索会话记录"
            placeholder="搜索会话"
            maxLength={40}
            value={historyInput}
            disabled={historyBusy}
            onChange={(event) => h.setHistoryInput(event.target.value)}
          />
        </label>
        {(historyInput || page.q) && (
          <Button
            small
            kind="ghost"
            aria-label="清空搜索"
            disabled={historyBusy}
            onClick={() => {
              // The empty search is passed outright, so the load does not depend on the cleared
              // input having arrived in h.
              h.setHistoryInput("");
              h.loadHistory(1, "");
            }}
          >
            清空
          </Button>
        )}
      </form>
      <SessionList {...props} retention={retention} />
      <SidebarFoot h={h} busy={props.busy} retention={retention} />
    </aside>
  );
}

function SessionList({ retention, ...props }: SidebarProps & { retention: number }) {
  // The order of the tests matters: while reading, neither old rows nor the "nothing here" text
  // may show. An empty result then has two texts, since a search without a match does not mean
  // that nothing is kept.
  const { historyBusy, page } = props.h;
  if (historyBusy) return <p className="none">正在读取会话记录…</p>;
  if (page.sessions.length === 0) {
    const none = `还没有可恢复的会话。聊过的问题会在这里保留 ${retention} 天。`;
    return <p className="none">{page.q ? `没有匹配「${page.q}」的会话。` : none}</p>;
  }
  return (
    <ol>
      {groupSessionsByDay(page.sessions).map(({ key, label, sessions }) => (
        <li key={key}>
          <h4>{label}</h4>
          {sessions.map((session) => (
            <SessionRow key={session.id} session={session} {...props} />
          ))}
        </li>
      ))}
    </ol>
  );
}

function SessionRow({
  session,
  h,
  busy,
  resumeBusy,
  currentSessionId,
  resumeLastSession,
}: SidebarProps & { session: SessionSummary }) {
  const { id, title, updatedAt, messageCount } = session;
  // Both presses on the bin call deleteSessionRecord, and h keeps track of which one it is. The
  // row only shows whether it is the one being asked about. As confirmDeleteId holds a single id,
  // asking about one row ends the question on another.
  const isAsking = h.confirmDeleteId === id;
  // The tick box does not heed this lock: a choice can still be changed while an answer is on its
  // way.
  const isLocked = h.historyBusy || resumeBusy || busy;
  const isCurrent = id === currentSessionId;
  return (
    <div className={isCurrent ? "session current" : "session"}>
      <input
        type="checkbox"
        aria-label={`勾选会话：${title}`}
        checked={h.selection.sessions.has(id)}
        onChange={() => h.toggleSession(session)}
      />
      <button
        type="button"
        title={`恢复「${title}」`}
        aria-current={isCurrent}
        disabled={isLocked}
        onClick={onFirstPress(() => resumeLastSession(session))}
      >
        <b>{title}</b>
        <small>{`${formatTimeAgo(updatedAt)} · ${messageCount} 条`}</small>
      </button>
      <button
        type="button"
        className={isAsking ? "bad" : undefined}
        title={isAsking ? "再点一次就删除这条记录" : "删除这条会话记录"}
        aria-label={`${isAsking ? "确认删除" : "删除会话"}：${title}`}
        disabled={isLocked}
        onClick={onFirstPress(() => h.deleteSessionRecord(session))}
      >
        <Icon name={isAsking ? "warn" : "trash"} size={14} />
      </button>
    </div>
  );
}

function SidebarFoot({ h, busy, retention }: Pick<SidebarProps, "h" | "busy"> & { retention: number }) {
  const { page, historyBusy, selection, sessionArchiveDays, isExportingArchive } = h;
  // Has to be one of ARCHIVE_RANGES, or the select would have no option for its value.
  const [days, setDays] = useState(30);
  // Counts the ticks of all pages, not just the one shown, so it can exceed the rows in view.
  const count = selection.sessions.size;
  // With 9 of 10 rows ticked this is false, and the button ticks the whole page; with all 10 it
  // unticks them. On an empty page every() would give true, but the button is not drawn there.
  const isPageSelected = page.sessions.every(({ id }) => selection.sessions.has(id));
  // Holds for the workbook exports. The archive export has its own flag, so each kind can run
  // without locking the other.
  const isLocked = historyBusy || h.isExporting || busy;
  return (
    <footer>
      {page.total > 0 && <Pager h={h} />}
      {page.sessions.length > 0 && (
        <>
          <Button disabled={historyBusy} onClick={() => h.selectPage(!isPageSelected)}>
            {isPageSelected ? "取消本页" : "全选本页"}
          </Button>
          <Button disabled={isLocked} onClick={() => h.exportHistory("page")}>
            导出本页
          </Button>
          <Button disabled={isLocked || count === 0} onClick={() => h.exportHistory("selected")}>
            {`导出勾选（${count}）`}
          </Button>
          <Button disabled={isLocked} onClick={() => h.exportHistory("all")}>
            导出全部
          </Button>
        </>
      )}
      {h.isExporting && <span role="status">正在导出…</span>}
      {sessionArchiveDays > 0 && (
        <>
          <span>{`长期保留 ${sessionArchiveDays} 天`}</span>
          <select
            className="input"
            aria-label="归档导出范围"
            value={days}
            disabled={isExportingArchive}
            onChange={(event) => setDays(Number(event.target.value))}
          >
            {ARCHIVE_RANGES.map((range) => (
              <option key={range} value={range}>{`近 ${range} 天`}</option>
            ))}
          </select>
          <Button
            disabled={isExportingArchive || historyBusy || busy || page.total === 0}
            onClick={() => h.exportArchiveCsv(days)}
          >
            {isExportingArchive ? "导出中…" : "导出归档 CSV"}
          </Button>
        </>
      )}
      {count > 0 && (
        <Button className="whole" disabled={historyBusy} onClick={h.clearSelection}>
          {`清空选择（${count}）`}
        </Button>
      )}
      <span>{`只存问答文本 · 保留 ${retention} 天 · 删除后不可恢复`}</span>
    </footer>
  );
}

function Pager({ h: { page, historyBusy, loadHistory } }: Pick<SidebarProps, "h">) {
  // 23 conversations make ceil(23 / 10) = 3 pages. This number is only shown: whether one can go
  // on is decided by hasMore, not by comparing with it.
  const pages = Math.max(1, Math.ceil(page.total / PAGE_SIZE));
  return (
    <div className="pager">
      <Button
        icon="back"
        title="上一页"
        aria-label="上一页"
        disabled={historyBusy || page.page <= 1}
        onClick={() => loadHistory(page.page - 1)}
      />
      {`${page.page} / ${pages} · 共 ${page.total} 条`}
      <Button
        icon="back"
        title="下一页"
        aria-label="下一页"
        disabled={historyBusy || !page.hasMore}
        onClick={() => loadHistory(page.page + 1)}
      />
    </div>
  );
}
