import { badAnswer, CloudError, isOutcomeUnknown, isUnanswered } from "../cloud/cloudError";
import { isOnline } from "../cloud/exchange";
import { isOfflineWriteAllowed, readOfflineVault } from "../cloud/offlineVault";
import { enqueueOutboxOps, findOutboxOp, isWaiting, settleOutboxOp } from "../cloud/outbox";
import { fetchSyncPage, pushOps } from "../cloud/serverOperations";
import { assertSession, currentSession } from "../cloud/session";
import { makeEntityKey } from "../cloud/shopCache";
import { readLocalPrefs } from "../cloud/shopSettings";
import { readSyncRev } from "../cloud/syncProgress";
import { DEFAULT_SETTINGS } from "../core/defaultSettings";
import type { StoredRecord } from "../core/records/common";
import type { RecordData, ServiceCopy, SyncEntity, SyncOp, SyncOpResult } from "../core/records/sync";
import { type EntityRecord, SYNC_ENTITY_STORES } from "../core/syncEntities";
import { deleteRecord, putRecord } from "../local/database";
import { removeRecords } from "./lists";
import type { PullLoop } from "./pull";
import {
  changedElsewhere,
  conflictOf,
  DELETED_ELSEWHERE,
  DELETED_SINCE,
  isSameChange,
  refuseChange,
} from "./recordEdits";
import { RefusedChange, UnknownOutcome } from "./refusedChange";
import type { StateHub } from "./stateHub";
import type { ShowToast } from "./toasts";
import { settlementOf } from "./uploadOutcome";
import type { RecordVersions } from "./versions";
import { refreshWaiting } from "./waiting";

export const OFFLINE_WINDOW_CLOSED = "离线宽限期已过，当前为只读；联网登录后可继续";

const readOnly = (message: string) => new CloudError(0, "offline_read_only", message);

export interface WriteOptions {
  /** Sent with the change; the service keeps it in its own log. */
  reason?: string;
  /** The version that the change is based on; the known one when absent, 0 for a record new to the service. */
  version?: number;
  /** The user hears nothing when another device was faster: whoever asks for the change makes it anew. */
  isRepeated?: boolean;
}

/** Writes records one at a time, to the ledger of this computer or to the shop's on the service. */
export interface EntityWriter {
  /** Stores the record whole, and gives it as it is stored now. It is in its list when this is done. */
  writeEntity<Entity extends SyncEntity>(
    entity: Entity,
    record: EntityRecord<Entity>,
    options?: WriteOptions,
  ): Promise<EntityRecord<Entity>>;
  /** Removes the record from the ledger and from its list. */
  deleteEntity(entity: SyncEntity, id: string, options?: WriteOptions): Promise<void>;
  /** Shows what the store of this computer holds by now. */
  show(entity: SyncEntity, id: string, copy: ServiceCopy): void;
  /** Puts the service's copy in place of this computer's, unless a newer one came in meanwhile. */
  adoptServerCopy(entity: SyncEntity, id: string, data: RecordData, version: number): Promise<void>;
  /** Forgets a record that the service no longer has. */
  dropLocalCopy(entity: SyncEntity, id: string): Promise<void>;
  /** What was sent of the record last, when no answer came: it may have arrived. */
  unanswered(entity: SyncEntity, id: string): RecordData | undefined;
  /** Fails when the offline ledger may only be read by now. */
  assertOfflineWindow(): Promise<void>;
  /** Queues changes for the next upload together with the copies here, and counts what waits. */
  queue(...ops: SyncOp[]): Promise<void>;
}

export function createEntityWriter(
  hub: StateHub,
  toast: ShowToast,
  versions: RecordVersions,
  pull: Pick<PullLoop, "doubt">,
): EntityWriter {
  // An entity's store holds its own records, which the types cannot follow through the table.
  const store = (entity: SyncEntity, record: StoredRecord) => putRecord(SYNC_ENTITY_STORES[entity], record as never);

  const removeFromList = (entity: SyncEntity, id: string) =>
    hub.updateList(entity, (records) => removeRecords(records, new Set([id])));

  // Version and list change together: who saves next must build on what they see.
  const show: EntityWriter["show"] = (entity, id, { data, version }) => {
    versions.set(SYNC_ENTITY_STORES[entity], id, data ? version : 0);
    if (data) hub.put(entity, { ...data, id, version } as StoredRecord);
    else removeFromList(entity, id);
  };

  const adoptServerCopy: EntityWriter["adoptServerCopy"] = async (entity, id, data, version) => {
    if (versions.seen(SYNC_ENTITY_STORES[entity], id) > version) return;
    show(entity, id, { data, version });
    const record: StoredRecord & { version: number } = { ...data, id, version };
    // The service has the record; if its copy cannot be kept here now, the next pull brings it again.
    await store(entity, record).catch((error) => console.error("[mirror]", error));
  };

  const dropLocalCopy: EntityWriter["dropLocalCopy"] = async (entity, id) => {
    show(entity, id, { version: 0 });
    await deleteRecord(SYNC_ENTITY_STORES[entity], id);
  };

  const assertOfflineWindow = async () => {
    const [vault, prefs] = await Promise.all([readOfflineVault(), readLocalPrefs()]);
    const days = prefs.offlineWriteDays ?? DEFAULT_SETTINGS.offlineWriteDays;
    const offlineWriteAllowed = vault !== null && isOfflineWriteAllowed(vault, days);
    hub.set({ offlineWriteAllowed });
    if (!offlineWriteAllowed) throw readOnly(OFFLINE_WINDOW_CLOSED);
  };

  const queue: EntityWriter["queue"] = async (...ops) => {
    const changes = ops.map(({ id, ...op }) => ({ ...op, recordId: id }));
    await enqueueOutboxOps(changes, hub.state.currentUser);
    await refreshWaiting(hub);
  };

  /** What was sent of records whose last change got no answer in this window: it may have arrived. */
  const unsure = new Map<string, SyncOp>();
  const isUnsure = (entity: SyncEntity, id: string) => unsure.has(makeEntityKey(entity, id));
  const unanswered = (entity: SyncEntity, id: string) => unsure.get(makeEntityKey(entity, id))?.data;

  const push = async (op: SyncOp): Promise<SyncOpResult> => {
    if (!isOnline()) throw readOnly("当前离线，已切换为只读；联网后才能保存");
    try {
      const { results } = await pushOps([op]);
      unsure.delete(makeEntityKey(op.entity, op.id));
      const [answer] = results;
      if (!answer) throw new Error("服务端未返回推送结果");
      // It holds less than it had confirmed.
      if (answer.status === "conflict" && (answer.version ?? op.version) < op.version) pull.doubt(true);
      return answer;
    } catch (error) {
      if (!isOutcomeUnknown(error)) throw error;
      unsure.set(makeEntityKey(op.entity, op.id), op);
      const cause = isUnanswered(error) ? "网络没有回应" : "服务器出错";
      throw new UnknownOutcome(cause);
    }
  };

  /** Sends one change and gives the service's answer, or nothing when it was queued for later. */
  const send = async (session: number, op: SyncOp): Promise<SyncOpResult | undefined> => {
    assertSession(session);
    if (hub.state.offline) {
      await assertOfflineWindow();
      await queue(op);
      return undefined;
    }
    const queued = await findOutboxOp(op.entity, op.id);
    assertSession(session);
    // The older change would follow this one, and bring a deleted record back.
    if (queued && isWaiting(queued)) {
      const { waitingFor } = hub.state;
      if (queued.refusedTo && waitingFor) {
        throw new Error(`这条记录有离线时的改动，要等${waitingFor}在这台电脑上登录上传后才能再改`);
      }
      throw new Error("这条记录离线时的改动还在上传，本次未保存；请稍后再试");
    }
    if (!queued) return push(op);
    // Refused when it was new: the service has nothing to delete.
    const result = op.op === "delete" ? { id: op.id, status: "ok" } : await push(op);
    assertSession(session);
    const settlement = result.status === "ok" && settlementOf({ ...queued, op: op.op }, result);
    if (settlement) await settleOutboxOp(queued, settlement);
    await refreshWaiting(hub);
    return result;
  };

  const isDeletedSince = async (revision: number, entity: SyncEntity, id: string) => {
    const { changes } = await fetchSyncPage(revision);
    return changes.some((change) => change.entity === entity && change.id === id && !change.data);
  };

  /** What follows when the service did not take the change. Always fails. */
  const refuse = async (
    entity: SyncEntity,
    id: string,
    { status, data, version = 0 }: SyncOpResult,
    { isRepeated = false, earlier }: { isRepeated?: boolean; earlier?: SyncOp } = {},
  ): Promise<never> => {
    if (status === "conflict") {
      const before = entity === "audit_logs" ? undefined : hub.find(entity, id);
      // Without its copy the record stays as it was, and so does its version: only a pull may bring the newer one.
      if (data) await adoptServerCopy(entity, id, data, version);
      if (isRepeated) throw new RefusedChange("changed", changedElsewhere(entity).failure);
      refuseChange(toast, conflictOf(entity, data, before, earlier?.data));
    }
    if (status === "missing") {
      // The stored copy goes with the pull that tells of the deletion: a service that was set back may have lost the record.
      show(entity, id, { version: 0 });
      refuseChange(toast, earlier?.version === 0 ? DELETED_SINCE : DELETED_ELSEWHERE);
    }
    throw badAnswer();
  };

  const writeEntity: EntityWriter["writeEntity"] = async (entity, record, options = {}) => {
    const session = currentSession();
    const { version: _, ...data } = record;
    if (hub.state.mode === "local") {
      await store(entity, data);
      // Nobody is signed in any more, or somebody else: their lists are loaded anew.
      if (session === currentSession()) hub.put(entity, data);
      return data as typeof record;
    }
    const earlier = unsure.get(makeEntityKey(entity, record.id));
    const isSecondTry = earlier !== undefined && !hub.state.offline;
    const followed = readSyncRev();
    const given = isSecondTry ? undefined : options.version;
    const version = given ?? (await versions.known(SYNC_ENTITY_STORES[entity], record.id));
    // A new record that has arrived with the first try may have been deleted since, and would come back.
    if (isSecondTry && version === 0 && (await isDeletedSince(followed, entity, record.id))) {
      unsure.delete(makeEntityKey(entity, record.id));
      return refuse(entity, record.id, { id: record.id, status: "missing" }, { earlier });
    }
    const reason = options.reason?.trim();
    const op: SyncOp = { entity, id: record.id, op: "upsert", version, data: data as RecordData, reason };
    const answer = await send(session, op);
    assertSession(session);
    const isTaken = answer?.status === "ok" || isSameChange(data as RecordData, answer?.data);
    if (answer && !isTaken) return refuse(entity, record.id, answer, { ...options, earlier });
    if (!answer) {
      show(entity, record.id, { data: data as RecordData, version });
      if (entity !== "audit_logs") toast("已存在本机，联网后会自动上传");
      return { ...data, version } as typeof record;
    }
    const stored = { ...answer.data, id: record.id, version: answer.version ?? version };
    await adoptServerCopy(entity, record.id, stored, stored.version);
    return stored as unknown as typeof record;
  };

  const deleteEntity: EntityWriter["deleteEntity"] = async (entity, id, options = {}) => {
    if (hub.state.mode === "local") {
      await deleteRecord(SYNC_ENTITY_STORES[entity], id);
      removeFromList(entity, id);
      return;
    }
    const session = currentSession();
    const version = options.version ?? (await versions.known(SYNC_ENTITY_STORES[entity], id));
    const isSecondTry = isUnsure(entity, id);
    const answer = await send(session, { entity, id, op: "delete", version, reason: options.reason?.trim() });
    assertSession(session);
    // The first try has arrived after all, and its entry in the log is still to be written.
    const isDone = answer?.status === "missing" && isSecondTry;
    if (answer && answer.status !== "ok" && !isDone) return refuse(entity, id, answer);
    await dropLocalCopy(entity, id);
  };

  return { writeEntity, deleteEntity, show, adoptServerCopy, dropLocalCopy, unanswered, assertOfflineWindow, queue };
}
