import { findDraftHandoff } from "../cloud/ai/draftHandoffs";
import { applyHarnessApproval } from "../cloud/ai/harness";
import { dropKeptDraft } from "../cloud/ai/keptDrafts";
import { isRefusedForGood, type UndoScope } from "../cloud/ai/undoQueue";
import { findNotedSave, hasArrived, keyOfSave, listNotedSaves, type NotedSave, noteSave } from "../cloud/notedSaves";
import { currentSession, getShopId } from "../cloud/session";
import type { AuditEntry } from "../core/records/audit";
import type { User } from "../core/records/user";
import { getRecord } from "../local/database";
import { UnknownOutcome } from "./refusedChange";
import type { StateHub } from "./stateHub";

export const scopeOf = (user: User): UndoScope => ({ shopId: getShopId(), userId: user.id });

/** Sees to it that a save is told in the log and uses its approval up, if any, whatever got lost on the way. */
export function createNotedSaves(hub: StateHub, log: (entry: AuditEntry) => Promise<void>) {
  /** Those that were tried in this window. */
  const tried = new Set<string>();
  const settling = new Set<string>();

  /** The record is in the ledger. What the service does not hear now, it is told again later. */
  const settle = async (scope: UndoScope, save: NotedSave) => {
    const { approvalId, entry } = save;
    if (settling.has(entry.id)) return;
    settling.add(entry.id);
    if (approvalId) dropKeptDraft(scope, approvalId);
    const session = currentSession();
    const isLogged = await getRecord("auditLogs", entry.id).catch(() => undefined);
    // Somebody else may have signed in: it waits for its own user.
    if (session !== currentSession()) return void settling.delete(entry.id);
    if (!isLogged) await log(entry);
    const isHeard = !approvalId || (await applyHarnessApproval(approvalId).then(() => true, isRefusedForGood));
    const key = keyOfSave(save);
    // The record may have been saved again meanwhile.
    if (isHeard && findNotedSave(scope, key)?.entry.id === entry.id) noteSave(scope, key);
    settling.delete(entry.id);
  };

  /** The page may still hold the draft, and its user press again. */
  const isHeld = (scope: UndoScope, { approvalId, entry }: NotedSave) =>
    tried.has(approvalId) && findDraftHandoff(scope, entry.entity)?.approvalId === approvalId;

  return {
    settle,
    /** Does the write; without an answer it stays noted as one that may have arrived. */
    async run(scope: UndoScope, save: NotedSave, work: () => Promise<void>): Promise<void> {
      const key = keyOfSave(save);
      const earlier = findNotedSave(scope, key);
      noteSave(scope, key, save);
      tried.add(key);
      try {
        await work();
      } catch (error) {
        if (!(error instanceof UnknownOutcome)) noteSave(scope, key, earlier);
        throw error;
      }
    },
    /** Settles what has arrived since, though its answer was lost or the window closed. */
    async settleAll(): Promise<void> {
      const { currentUser, mode, syncVerified } = hub.state;
      if (mode !== "cloud" || !currentUser) return;
      const scope = scopeOf(currentUser);
      const session = currentSession();
      for (const save of listNotedSaves(scope)) {
        // Before the first sync, a record may only be missing here.
        const isTellable = syncVerified || save.entry.action !== "delete";
        const isDue = isTellable && !isHeld(scope, save) && (await hasArrived(save));
        if (session !== currentSession()) return;
        if (isDue) await settle(scope, save);
      }
    },
  };
}
