import { describeDepartures } from "../cloud/ai/draftDepartures";
import { type DiffedDraft, verifyDraftHash } from "../cloud/ai/draftDiff";
import { type DraftHandoff, findDraftHandoff, takeDraftHandoff } from "../cloud/ai/draftHandoffs";
import { getDraftEnvelope } from "../cloud/ai/draftRegistry";
import { applyHarnessApproval, getHarnessApproval } from "../cloud/ai/harness";
import { dropKeptDraft, findKeptDraft } from "../cloud/ai/keptDrafts";
import { findSavedAs } from "../cloud/ai/ownerRequests";
import { submitUndoReport, takePendingUndoLink, type UndoScope } from "../cloud/ai/undoQueue";
import { currentSession, getShopId } from "../cloud/session";
import type { AuditMeta } from "../core/audit";
import { nowDateTime } from "../core/basics/dates";
import { newId } from "../core/basics/ids";
import type { AuditEntry } from "../core/records/audit";
import type { User } from "../core/records/user";
import type { EntityWriter } from "./entityWriter";
import { RefusedChange } from "./refusedChange";
import type { StateHub } from "./stateHub";
import type { ShowToast } from "./toasts";

/**
 * Runs the writes of one operation and notes them in the audit log. A save that carries a draft of the assistant is
 * refused when the draft has changed since it was confirmed, or when its approval no longer holds. `saved` is the record
 * as it is written: what the user has changed of an approved draft is told in the log.
 */
export type AuditedWrite = (meta: AuditMeta | null, work: () => Promise<void>, saved?: object) => Promise<void>;

export function createAuditedWrite(
  hub: StateHub,
  toast: ShowToast,
  { writeEntity, queue }: EntityWriter,
): AuditedWrite {
  // The log follows the record and never holds it up.
  const log = (user: User, entry: Omit<AuditEntry, "id" | "at" | "userId" | "userName">) => {
    const id = newId("log");
    const stamped = { id, at: nowDateTime(), userId: user.id, userName: user.name, ...entry };
    const session = currentSession();
    writeEntity("audit_logs", stamped, { version: 0 }).catch(async () => {
      // Who deleted what has to be on record: it goes with the next upload.
      if (hub.state.mode !== "cloud" || session !== currentSession()) return;
      await queue({ entity: "audit_logs", id, op: "upsert", version: 0, data: stamped as never }).catch(() => {});
    });
    return id;
  };

  const refuse = (message: string): never => {
    toast(message, "error");
    throw new RefusedChange("draft", message);
  };

  const checkDraft = async (user: User, handoff: DraftHandoff, draft: DiffedDraft | undefined) => {
    const { draftId, diffHash, approvalId } = handoff;
    if (diffHash && draft) {
      const isUnchanged = await verifyDraftHash(draft, diffHash).then(
        ({ ok }) => ok,
        () => true,
      );
      if (!isUnchanged) {
        log(user, {
          action: "update",
          entity: "system",
          entityId: draftId.slice(0, 80),
          entityLabel: "高级助手 · 草稿校验",
          summary: "diff_mismatch：草稿内容已变化，已拒绝保存，请重新确认",
          ...traceOf(handoff),
        });
        refuse("草稿内容已变化，请重新确认");
      }
    }
    if (!approvalId) return;
    const approval = await getHarnessApproval(approvalId).catch(() => refuse("审批状态暂时无法核验，请联网后再保存"));
    if (approval.status === "applied") {
      const savedAs = await findSavedAs(approvalId);
      refuse(`这份草稿已经保存${savedAs && `为 ${savedAs}`}，不用再存一次`);
    }
    const isExpired = approval.expiresAt ? new Date(approval.expiresAt).getTime() <= Date.now() : false;
    if (approval.status !== "approved" || isExpired) refuse("审批已失效，请重新提交");
  };

  return async (meta, work, saved) => {
    const user = hub.state.currentUser;
    if (!meta || !user) return work();

    const scope: UndoScope = { shopId: getShopId(), userId: user.id };
    const found = meta.action === "delete" ? null : findDraftHandoff(scope, meta.entity);
    const draft = found ? draftOf(found, scope) : undefined;
    const handoff = found && isSaveOf(draft, meta) ? found : null;
    if (handoff) await checkDraft(user, handoff, draft);

    await work();

    if (handoff) takeDraftHandoff(scope, meta.entity);
    const undoLink = hub.state.mode === "cloud" ? takePendingUndoLink(meta, scope) : null;
    const trace = undoLink ?? handoff;
    const departures = handoff?.approvalId && draft && saved ? describeDepartures(draft, saved, meta.changes) : "";
    const summary = [meta.summary, departures].filter(Boolean).join("；");
    const auditId = log(user, { ...meta, summary, ...(trace && traceOf(trace)) });
    if (handoff?.approvalId) {
      applyHarnessApproval(handoff.approvalId);
      dropKeptDraft(scope, handoff.approvalId);
    }
    if (undoLink) submitUndoReport({ scope, link: undoLink, meta, auditId });
  };
}

/** The draft as it was handed over; one that the owner has decided about is there after a restart, too. */
const draftOf = ({ draftId, approvalId }: DraftHandoff, scope: UndoScope) =>
  (getDraftEnvelope(draftId) as unknown as DiffedDraft | null) ??
  (approvalId ? findKeptDraft(scope, approvalId) : undefined);

/** A draft for a new record is used up by a new record, one that changes a record by a change of that record. */
function isSaveOf(draft: DiffedDraft | undefined, meta: AuditMeta): boolean {
  const changedId = draft?.update?.orderId;
  return changedId ? meta.entityId === changedId : meta.action === "create";
}

const traceOf = ({ traceId, draftId, diffHash, approvalId }: Partial<DraftHandoff>) => ({
  ...(traceId && { traceId }),
  ...(draftId && { draftId }),
  ...(diffHash && { diffHash }),
  ...(approvalId && { approvalId }),
});
