/*
 * Shows the local audit log, either entry by entry or gathered into tasks of the assistant. Stored
 * entries are first cut down to what the user may see, then worded and given account names, and
 * then filtered. The filtered list feeds the sums, the export and whichever view is open, so they
 * agree with each other. Opening a task turns its id into a filter and leads back to the single
 * entries.
 */
import { useCallback, useMemo, useState } from "react";
import { isPending } from "../../core/orderMath";
import { describeBounds } from "../../core/periods";
import type { AuditEntry } from "../../core/records/audit";
import { exportAuditLogExcel } from "../../documents/exports/archives";
import { ExportButton } from "../../parts/ExportButton";
import { useAssistantPage } from "../../parts/handoff/useAssistantPage";
import type { PageProps } from "../../parts/navigation";
import { useApp } from "../../state/useApp";
import { Figure, Figures } from "../../ui/Figure";
import { PageTip } from "../../ui/PageTip";
import { useColumnsInSight, widthOf } from "../../ui/table/columnsInSight";
import { DataTable } from "../../ui/table/DataTable";
import { ListScroll } from "../../ui/table/ListScroll";
import { useExpansion } from "../../ui/table/useExpansion";
import { AuditTools, type AuditView } from "./AuditTools";
import { AUDIT_COLUMNS, LEAST_CHANGE } from "./auditColumns";
import { operatorsOf } from "./auditFilters";
import { type AuditTask, groupAuditTasks } from "./auditTasks";
import "./audit.css";
import { BLOCK_TITLE, type EntryActions, EntryBlock, hasBlock, remarkOf } from "./EntryBlock";
import { nameAccounts } from "./nameAccounts";
import { seenEntries } from "./seenEntries";
import { TaskList } from "./TaskList";
import { useAuditEntries, useAuditFilters } from "./useAuditLog";
import { useUndo } from "./useUndo";
import { wordChanges } from "./wordChanges";

/**
 * Limits only the rows of the table; the sums, the tasks and the export take the whole filtered
 * list.
 */
const AUDIT_TABLE_LIMIT = 500;

const NOTE = "说明：日志只记录关键字段的变化（如「应收 260.00 → 300.00」），不保存单据全文；本地最多保留 5000 条。";

/** Who has changed what, and what the assistant did on their behalf. */
export function AuditLog({ go }: PageProps) {
  const { settings, isOwner, accounts, orders, can } = useApp();
  const { entries: stored, review } = useAuditEntries();
  // Stays undefined while the log is being read, which the page tells apart from an empty log. The
  // ids of pending orders go into a set, since they are looked up from within the pass over the
  // entries. Orders are a dependency because an order that stops pending may change what is seen.
  const entries = useMemo(() => {
    const seen = new Set(orders.filter(isPending).map(({ id }) => id));
    return stored && nameAccounts(wordChanges(seenEntries(stored, can, (id) => seen.has(id))), accounts);
  }, [stored, can, accounts, orders]);
  const filters = useAuditFilters(entries);
  const { choices, choose, bounds, shown, shownBy } = filters;
  const [view, setView] = useState<AuditView>("detail");
  const columns = useColumnsInSight(AUDIT_COLUMNS);
  const { pageOf, undo } = useUndo(go);
  // Drawn from the entries before filtering: taken from the shown ones, the choice would shrink to
  // the operator just picked.
  const operators = useMemo(() => operatorsOf(entries ?? []), [entries]);
  // Entries on the page have been reworded, so an undo looks up the stored one by its id. Without
  // the owner's role onReview is undefined.
  const actions = useMemo<EntryActions>(
    () => ({
      leadsOn: (entry) => pageOf(entry) !== undefined,
      // The service knows the change by the words of the stored entry.
      onUndo: (entry) => undo(stored?.find(({ id }) => id === entry.id) ?? entry),
      onReview: isOwner ? review : undefined,
    }),
    [pageOf, undo, stored, isOwner, review],
  );

  const { period, from, to, operator, search } = choices;
  useAssistantPage("audit", {
    filters: { range: period, from, to, operator },
    search: search.trim() || undefined,
    ability: { actions: ["navigate"] },
  });

  // Only the first draft and the first approval of a task are taken; from an empty list they come
  // out undefined.
  const openTask = useCallback(
    ({ traceId, draftIds: [draftId], approvalIds: [approvalId] }: AuditTask) => {
      // The trace goes first, then the draft, then the approval. A task without a trace but with
      // the draft "odraft-1" is thus filtered by that draft. With none of the three the filters
      // stay as they are, and only the view changes.
      if (traceId) choose({ idType: "trace", idText: traceId });
      else if (draftId) choose({ idType: "draft", idText: draftId });
      else if (approvalId) choose({ idType: "approval", idText: approvalId });
      setView("detail");
    },
    [choose],
  );

  return (
    <div className="page fill audit">
      <Sums shown={shown} period={describeBounds(bounds, "全部记录")} />
      <section className="card list">
        <AuditTools filters={filters} operators={operators} view={view} onView={setView}>
          <ExportButton
            nothing={shown.length === 0 && "当前筛选条件下没有可导出的日志"}
            onExport={() => exportAuditLogExcel(shown, settings, bounds)}
            done={`已导出 ${shown.length} 条操作日志`}
          >
            导出日志
          </ExportButton>
        </AuditTools>
        <ListScroll
          key={view}
          shownBy={shownBy}
          columnsWidth={view === "detail" ? widthOf(columns, LEAST_CHANGE) : undefined}
        >
          {!entries && <p className="load-more">正在读取本地操作日志...</p>}
          {entries && view === "detail" && <EntryTable columns={columns} entries={shown} actions={actions} />}
          {entries && view === "task" && <Tasks entries={shown} actions={actions} onOpen={openTask} />}
        </ListScroll>
      </section>
      <PageTip text={NOTE} />
    </div>
  );
}

function Sums({ shown, period }: { shown: readonly AuditEntry[]; period: string }) {
  // Counts the filtered entries, so the figures follow the period and the search. Of six shown,
  // three updates and one deletion give 6, 3 and 1, the last one marked as bad.
  const countOf = (wanted: AuditEntry["action"]) => shown.filter(({ action }) => action === wanted).length;
  const deleted = countOf("delete");
  return (
    <Figures label="日志汇总">
      <Figure label="区间日志条数" value={shown.length} hint={period} />
      <Figure label="修改次数" value={countOf("update")} hint="单据与档案的改动留痕" />
      <Figure label="删除次数" tone={deleted > 0 ? "bad" : undefined} value={deleted} hint="谁删了单、删了什么" />
    </Figures>
  );
}

interface EntriesProps {
  entries: readonly AuditEntry[];
  actions: EntryActions;
}

/**
 * With 620 entries the first 500 become rows, and the line below names both numbers. With exactly
 * 500 nothing is cut and the line is left out.
 */
function EntryTable({ columns, entries, actions }: EntriesProps & { columns: typeof AUDIT_COLUMNS }) {
  const expansion = useExpansion();
  return (
    <>
      <DataTable
        oneLine
        columns={columns}
        rows={entries.slice(0, AUDIT_TABLE_LIMIT)}
        empty={{ icon: "list", text: "该条件下还没有操作记录，动一动单据就会留下痕迹" }}
        expansion={expansion}
        details={(entry) => (
          <>
            {hasBlock(entry) && <h4>{BLOCK_TITLE}</h4>}
            {remarkOf(entry)}
            <EntryBlock entry={entry} actions={actions} />
          </>
        )}
      />
      {entries.length > AUDIT_TABLE_LIMIT && (
        <p className="load-more">
          {`共 ${entries.length} 条，表格只显示最近 ${AUDIT_TABLE_LIMIT} 条，导出 Excel 可看到全部。`}
        </p>
      )}
    </>
  );
}

/**
 * Groups what has passed the filters, so a task may hold fewer entries here than the log has for
 * it. The grouping is redone only when the list changes.
 */
function Tasks({ entries, ...list }: EntriesProps & { onOpen: (task: AuditTask) => void }) {
  const tasks = useMemo(() => groupAuditTasks(entries), [entries]);
  return <TaskList tasks={tasks} {...list} />;
}
