/*
 * Loads the operation log from the local database into state, marks single entries as reviewed,
 * and narrows a list of entries by the chosen filters. The first hook owns the entries, the second
 * takes such a list and owns the choices; a change of either brings a new selection. A review goes
 * to the service first and reaches the list in state only once that has succeeded.
 */
import { useCallback, useEffect, useMemo, useState } from "react";
import { markUndoReviewed } from "../../cloud/ai/undoQueue";
import { datePart, todayDate } from "../../core/basics/dates";
import { boundsOf, type PeriodChoice } from "../../core/periods";
import type { AuditEntry } from "../../core/records/audit";
import { getAllRecords } from "../../local/database";
import { ALL } from "../../parts/list/Choice";
import { useApp } from "../../state/useApp";
import { useNow } from "../../ui/useNow";
import { type AuditFilter, filterAuditEntries } from "./auditFilters";

/**
 * One shared array: a new one made as the default on each render would make the memo below filter
 * again each time.
 */
const NOTHING: readonly AuditEntry[] = [];

/** The log as it was when the page was opened; nothing until it is read. */
export function useAuditEntries() {
  const { toast } = useApp();
  const [entries, setEntries] = useState<readonly AuditEntry[]>();
  useEffect(() => {
    let isShown = true;
    getAllRecords("auditLogs").then(
      (all) => isShown && setEntries(all),
      () => {
        // Once the page is gone, a late failure neither sets state nor shows a message.
        if (!isShown) return;
        // A failed read ends as an empty list, so undefined keeps meaning that the log is still
        // being read.
        setEntries(NOTHING);
        toast("操作日志读取失败", "error");
      },
    );
    return () => {
      isShown = false;
    };
  }, [toast]);

  /** The stored entry says so too once the service has sent it again. */
  const review = useCallback(
    async ({ id, undoId = "" }: AuditEntry) => {
      try {
        await markUndoReviewed(undoId);
      } catch {
        return toast("标记失败，请稍后重试", "error");
      }
      setEntries((all) => all?.map((entry) => (entry.id === id ? { ...entry, undoReview: "reviewed" } : entry)));
      toast("已标记撤销复核");
    },
    [toast],
  );
  return { entries, review };
}

export type AuditChoices = PeriodChoice & Omit<AuditFilter, "days"> & { search: string };

/** What the page's filters leave of the entries. */
export function useAuditFilters(entries: readonly AuditEntry[] = NOTHING) {
  const today = datePart(useNow());
  const [choices, setChoices] = useState((): AuditChoices => {
    const day = todayDate();
    const all = { operator: ALL, entity: ALL, action: ALL, source: ALL, idType: ALL } as const;
    return { period: "week", from: day, to: day, ...all, idText: "", search: "" };
  });
  const choose = useCallback((change: Partial<AuditChoices>) => setChoices((old) => ({ ...old, ...change })), []);
  // Worked out on each render with the current day. The memo depends on the two dates, not on the
  // object that carries them.
  const { from, to } = boundsOf(choices, today);
  const shown = useMemo(
    () => filterAuditEntries(entries, { ...choices, days: { from, to } }, choices.search),
    [entries, choices, from, to],
  );
  return { choices, choose, bounds: { from, to }, shown, shownBy: JSON.stringify(choices) };
}

export type AuditFilters = ReturnType<typeof useAuditFilters>;
