import { DEPARTURES, findDepartures } from "../cloud/ai/draftDepartures";
import { type DiffedDraft, verifyDraftHash } from "../cloud/ai/draftDiff";
import { type DraftHandoff, findDraftHandoff, takeDraftHandoff } from "../cloud/ai/draftHandoffs";
import { getDraftEnvelope } from "../cloud/ai/draftRegistry";
import { getHarnessApproval } from "../cloud/ai/harness";
import { findKeptDraft } from "../cloud/ai/keptDrafts";
import { findSavedAs, nameOf } from "../cloud/ai/ownerRequests";
import { submitUndoReport, takePendingUndoLink, type UndoScope } from "../cloud/ai/undoQueue";
import { findNotedSave, hasArrived, hasArrivedAtService, type NotedSave, noteSave } from "../cloud/notedSaves";
import { currentSession } from "../cloud/session";
import type { AuditMeta } from "../core/audit";
import { newId } from "../core/basics/ids";
import type { AuditChange, AuditEntry } from "../core/records/audit";
import type { StoredRecord, SyncedRecord } from "../core/records/common";
import type { RecordData, SyncEntity } from "../core/records/sync";
import type { User } from "../core/records/user";
import type { ListedEntity } from "./appState";
import type { EntityWriter } from "./entityWriter";
import { RefusedChange, UnknownOutcome } from "./refusedChange";
import { createNotedSaves, scopeOf } from "./settleSaves";
import { shopTime } from "./shopTime";
import type { StateHub } from "./stateHub";
import type { ShowToast } from "./toasts";

/** A record as an operation writes it, and as it was before. */
interface SavedRecord {
  list: SyncEntity;
  record: StoredRecord & { updatedAt?: string };
  before?: StoredRecord;
  /** Only forms hold a draft of the assistant. */
  isForm?: boolean;
}

/**
 * Runs the writes of one operation and notes them in the audit log. A save that carries a draft of the assistant is
 * refused when the draft has changed since it was confirmed, or when its approval no longer holds. What the user has changed
 * of an approved draft is told in the log, from `saved`. By it, a change whose answer was lost gets its entry later.
 */
export type AuditedWrite = (meta: AuditMeta | null, work: () => Promise<void>, saved?: SavedRecord) => Promise<void>;

export function createAuditedWrite(hub: StateHub, toast: ShowToast, { writeEntity, queue }: EntityWriter) {
  const stamp = (user: User, entry: Omit<AuditEntry, "id" | "at" | "userId" | "userName">): AuditEntry => ({
    id: newId("log"),
    at: shopTime(hub.state),
    userId: user.id,
    userName: user.name,
    ...entry,
  });

  const store = async (entry: AuditEntry): Promise<void> => {
    const session = currentSession();
    try {
      await writeEntity("audit_logs", entry, { version: 0, isRepeated: true });
    } catch (error) {
      // Who deleted what has to be on record: it goes with the next upload.
      if (hub.state.mode !== "cloud" || session !== currentSession() || error instanceof RefusedChange) return;
      const op = { entity: "audit_logs", id: entry.id, op: "upsert", version: 0, data: entry as never } as const;
      await queue(op).catch(() => {});
    }
  };

  // The log follows the record and never holds it up.
  const log = (...[user, told]: Parameters<typeof stamp>) => {
    const entry = stamp(user, told);
    store(entry);
    return entry.id;
  };

  const notedSaves = createNotedSaves(hub, store);

  /** The last try of each record whose answer was lost in this window. */
  const unanswered = new Map<string, NotedSave>();

  /** Does a write that nobody had to agree to; the line in the log that tells of it already, from a try before. */
  const runNoted = async (
    scope: UndoScope,
    save: NotedSave,
    work: () => Promise<void>,
  ): Promise<AuditEntry | undefined> => {
    const { entityId, summary } = save.entry;
    const key = [scope.shopId, scope.userId, entityId].join();
    const earlier = unanswered.get(key);
    const hadArrived = earlier !== undefined && (await hasArrived(earlier));
    if (hadArrived) notedSaves.settle(scope, earlier);
    const isUntold = !hadArrived && findNotedSave(scope, entityId)?.entry.id === earlier?.entry.id;
    const find = () => hub.find(save.list as ListedEntity, entityId);
    const held = find();
    try {
      await notedSaves.run(scope, save, work);
    } catch (error) {
      if (error instanceof UnknownOutcome) unanswered.set(key, save);
      if (earlier?.entry.action === "create" && error instanceof RefusedChange && error.reason === "deleted") {
        // It had arrived. Saved once more, it comes back, and the log has to tell that, too.
        unanswered.delete(key);
        notedSaves.settle(scope, earlier);
      }
      throw error;
    }
    unanswered.delete(key);
    noteSave(scope, entityId);
    const isUnwritten = held === find();
    const isSame = isUnwritten || (isUntold && earlier?.entry.summary === summary);
    if (!earlier || !isSame) return undefined;
    notedSaves.settle(scope, earlier);
    return earlier.entry;
  };

  const refuse = (message: string): never => {
    toast(message, "error");
    throw new RefusedChange("draft", message);
  };

  const checkDraft = async (user: User, handoff: DraftHandoff, draft: DiffedDraft | undefined, recordId: string) => {
    const { draftId, diffHash, approvalId } = handoff;
    const scope = scopeOf(user);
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
    const approval = await getHarnessApproval(approvalId).catch(() => refuse(UNCHECKED));
    const earlier = findNotedSave(scope, approvalId);
    const isOther = earlier && earlier.entry.entityId !== recordId;
    const isSaved = isOther && (await hasArrivedAtService(earlier).catch(() => refuse(UNCHECKED)));
    if (isSaved || approval.status === "applied") {
      if (isSaved) notedSaves.settle(scope, earlier);
      const savedAs = isSaved ? nameOf(earlier.entry) : await findSavedAs(approvalId, scope);
      refuse(`这份草稿已经保存${savedAs && `为 ${savedAs}`}，不用再存一次`);
    }
    const isExpired = approval.expiresAt ? new Date(approval.expiresAt).getTime() <= Date.now() : false;
    if (approval.status !== "approved" || isExpired) refuse("审批已失效，请重新提交");
  };

  const saveOf = ({ list, record }: SavedRecord, entry: AuditEntry, approvalId = ""): NotedSave => {
    const { version: _, ...data } = record as StoredRecord & SyncedRecord;
    const version = hub.find(list as ListedEntity, record.id)?.version ?? 0;
    const sent = entry.action === "delete" ? undefined : { data: data as RecordData, version };
    return { approvalId, list, entry, updatedAt: record.updatedAt ?? "", sent };
  };

  const auditedWrite: AuditedWrite = async (meta, work, saved) => {
    const user = hub.state.currentUser;
    if (!meta || !user) return work();

    const scope = scopeOf(user);
    const found = saved?.isForm ? findDraftHandoff(scope, meta.entity) : null;
    const draft = found ? draftOf(found, scope) : undefined;
    const earlier = found?.approvalId ? findNotedSave(scope, found.approvalId) : undefined;
    const isDrafted = isSaveOf(draft, meta) || earlier?.entry.entityId === meta.entityId;
    const handoff = isDrafted ? found : null;
    if (handoff) await checkDraft(user, handoff, draft, meta.entityId);

    if (saved && handoff?.approvalId) {
      const { approvalId } = handoff;
      const { record, before } = saved;
      const departures = draft ? findDepartures(draft, record, before, meta.changes) : [];
      const entry = stamp(user, { ...tellDepartures(meta, departures), ...traceOf(handoff) });
      // What was typed after a lost answer changes the record that has arrived since.
      if (earlier?.entry.action === "create" && meta.action === "update") store(earlier.entry);
      const save = saveOf(saved, entry, approvalId);
      await notedSaves.run(scope, save, work);
      takeDraftHandoff(scope, meta.entity);
      notedSaves.settle(scope, save);
      return;
    }

    const entry = stamp(user, { ...meta, ...traceOf(handoff ?? {}) });
    // A changed account keeps the time of its last count, and could not be told from the one before.
    const isKnownAgain = saved && (meta.action !== "update" || saved.list !== "accounts");
    const noted = isKnownAgain && hub.state.mode === "cloud" && saveOf(saved, entry);
    const told = noted ? await runNoted(scope, noted, work) : await work();
    if (handoff) takeDraftHandoff(scope, meta.entity);
    const undoLink = hub.state.mode === "cloud" ? takePendingUndoLink(meta, scope) : null;
    // The log follows the record and never holds it up.
    if (!told) store({ ...entry, ...(undoLink && traceOf(undoLink)) });
    if (undoLink) submitUndoReport({ scope, link: undoLink, meta, auditId: (told ?? entry).id });
  };

  return { auditedWrite, settleNotedSaves: notedSaves.settleAll };
}

const UNCHECKED = "审批状态暂时无法核验，请联网后再保存";

/** What the log says of a save that departs from what the owner has approved. */
function tellDepartures(meta: AuditMeta, departures: readonly AuditChange[]): AuditMeta {
  if (departures.length === 0) return meta;
  const { summary, changes = [] } = meta;
  const describe = ({ label, from, to }: AuditChange) => `${label} ${from} → ${to}`;
  const told = new Set(changes.map(describe));
  const added = departures.filter((change) => !told.has(describe(change)));
  const labels = [...new Set(departures.map(({ label }) => label))];
  return {
    ...meta,
    summary: [summary, DEPARTURES + labels.join("、"), ...added.map(describe)].join("；"),
    changes: [...changes, ...added],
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
