import {
  type ApprovedSave,
  findApprovedSave,
  hasArrived,
  listApprovedSaves,
  noteApprovedSave,
} from "../cloud/ai/approvedSaves";
import { findDraftHandoff } from "../cloud/ai/draftHandoffs";
import { applyHarnessApproval } from "../cloud/ai/harness";
import { dropKeptDraft } from "../cloud/ai/keptDrafts";
import { isRefusedForGood, type UndoScope } from "../cloud/ai/undoQueue";
import { getShopId } from "../cloud/session";
import type { AuditEntry } from "../core/records/audit";
import type { User } from "../core/records/user";
import { getRecord } from "../local/database";
import { UnknownOutcome } from "./refusedChange";
import type { StateHub } from "./stateHub";

export const scopeOf = (user: User): UndoScope => ({ shopId: getShopId(), userId: user.id });

/** Sees to it that an approved save is told in the log and uses its approval up, whatever got lost on the way. */
export function createApprovedSaves(hub: StateHub, log: (entry: AuditEntry) => Promise<void>) {
  /** Those that were tried in this window. */
  const tried = new Set<string>();
  const settling = new Set<string>();

  /** The record is in the ledger. What the service does not hear now, it is told again later. */
  const settle = async (scope: UndoScope, { approvalId, entry }: ApprovedSave) => {
    if (settling.has(approvalId)) return;
    settling.add(approvalId);
    dropKeptDraft(scope, approvalId);
    if (!(await getRecord("auditLogs", entry.id).catch(() => undefined))) await log(entry);
    const isHeard = await applyHarnessApproval(approvalId).then(() => true, isRefusedForGood);
    if (isHeard) noteApprovedSave(scope, approvalId);
    settling.delete(approvalId);
  };

  /** The page may still hold the draft, and its user press again. */
  const isHeld = (scope: UndoScope, { approvalId, entry }: ApprovedSave) =>
    tried.has(approvalId) && findDraftHandoff(scope, entry.entity)?.approvalId === approvalId;

  return {
    settle,
    /** Does the write; without an answer it stays noted as one that may have arrived. */
    async run(scope: UndoScope, save: ApprovedSave, work: () => Promise<void>): Promise<void> {
      const { approvalId } = save;
      const earlier = findApprovedSave(scope, approvalId);
      noteApprovedSave(scope, approvalId, save);
      tried.add(approvalId);
      try {
        await work();
      } catch (error) {
        if (!(error instanceof UnknownOutcome)) noteApprovedSave(scope, approvalId, earlier);
        throw error;
      }
    },
    /** Settles what has arrived since, though its answer was lost or the window closed. */
    async settleAll(): Promise<void> {
      const { currentUser, mode } = hub.state;
      if (mode !== "cloud" || !currentUser) return;
      const scope = scopeOf(currentUser);
      for (const save of listApprovedSaves(scope)) {
        if (!isHeld(scope, save) && (await hasArrived(save))) await settle(scope, save);
      }
    },
  };
}
