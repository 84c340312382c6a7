import { useCallback } from "react";
import { addPendingUndoLink, sendUndoFeedback } from "../../cloud/ai/undoQueue";
import { getShopId } from "../../cloud/session";
import { PAGE_TITLES, type PageKey } from "../../core/pageTitles";
import type { AuditEntry } from "../../core/records/audit";
import { publishFilterHandoff } from "../../parts/handoff/filterHandoff";
import { type Go, mayOpen } from "../../parts/navigation";
import { useApp } from "../../state/useApp";
import { findPlace } from "./recordPlaces";

/** Whether the assistant's log is to learn that a change was taken back. */
export const isUndoable = ({ traceId, entity, action }: AuditEntry) =>
  Boolean(traceId) && entity !== "system" && entity !== "user" && action !== "delete";

const isPage = (name: string): name is PageKey => Object.hasOwn(PAGE_TITLES, name);

/** Leads from an entry to where its change can be taken back. */
export function useUndo(go: Go) {
  const { currentUser, mode, can, latest, toast } = useApp();
  const userId = currentUser?.id ?? "";

  /** The page of the entry's record; nothing where the button would lead nowhere. */
  const pageOf = useCallback(
    ({ undo }: AuditEntry) =>
      undo && isPage(undo.page) && undo.page !== "audit" && mayOpen(undo.page, can) ? undo.page : undefined,
    [can],
  );

  const undo = useCallback(
    (entry: AuditEntry) => {
      const page = pageOf(entry);
      if (!page) return;
      const id = entry.undo?.id;
      const filters = id ? findPlace(entry, latest) : {};
      // The page would show everything but this record, or nothing at all.
      if (!filters || entry.action === "delete") return toast("这条记录已经删除，账本里找不到了", "info");
      const { traceId, draftId, approvalId, entity, entityId, changes } = entry;
      if (traceId && entityId && isUndoable(entry)) {
        const link = { traceId, draftId, approvalId, entity, entityId, changes };
        addPendingUndoLink(link, { shopId: mode === "cloud" ? getShopId() : "", userId });
        sendUndoFeedback(traceId);
      }
      if (Object.keys(filters).length > 0) publishFilterHandoff(page, filters);
      go(page, { id });
    },
    [pageOf, mode, userId, latest, toast, go],
  );
  return { pageOf, undo };
}
