import { deleteRecord, getAllRecords, updateStore, updateStores } from "../core/database";
import { nowDateTime } from "../core/dates";
import { newId } from "../core/ids";
import type { StoredRecord } from "../core/records/common";
import type { StoreName } from "../core/records/stores";
import type { OutboxOp, SyncEntity, SyncIssue, SyncOp } from "../core/records/sync";
import { isSyncEntity, SYNC_ENTITY_LABELS, SYNC_ENTITY_STORES, type SyncedStore } from "../core/syncEntities";
import { CloudError } from "./cloudError";
import { getShopId } from "./session";
import { makeEntityKey } from "./shopCache";

// Changes made without the service wait here; those that it then refuses or has overtaken become issues.

const belongsTo = (op: OutboxOp, shopId: string) => op.shopId === shopId || op.shopId === "";

/** In the order in which they were made: the time leads. */
const newOutboxId = () => `${String(Date.now()).padStart(13, "0")}-${newId("op")}`;

type OutboxChange = Pick<OutboxOp, "entity" | "recordId" | "op" | "version" | "data" | "reason">;

/** Queues a change of the current shop in place of the one that still waits for the same record. */
export const enqueueOutboxOp = (change: OutboxChange) => enqueueOutboxOps([change]);

/** The same for several changes at once: all are queued, or none. */
export function enqueueOutboxOps(changes: readonly OutboxChange[]): Promise<void> {
  const shopId = getShopId();
  const replaced = new Set(changes.map(({ entity, recordId }) => makeEntityKey(entity, recordId)));
  const mirrors = changes.flatMap(({ entity }) => (isSyncEntity(entity) ? [SYNC_ENTITY_STORES[entity]] : []));
  return updateStores<StoreName>([...new Set<StoreName>(["outbox", ...mirrors])], (storeOf) => {
    const store = storeOf("outbox");
    // With the copy: a queue that holds more than the lists show would lose it to the next edit.
    for (const { entity, recordId, op, data, version } of changes) {
      if (!isSyncEntity(entity)) continue;
      const mirror = storeOf(SYNC_ENTITY_STORES[entity]);
      if (op === "delete") mirror.delete(recordId);
      else mirror.put({ ...data, id: recordId, version } as never);
    }
    const waiting = store.getAll();
    waiting.onsuccess = () => {
      for (const op of waiting.result) {
        if (belongsTo(op, shopId) && replaced.has(makeEntityKey(op.entity, op.recordId))) store.delete(op.id);
      }
      for (const { entity, recordId, op, version, data, reason } of changes) {
        const queued: OutboxOp = { id: newOutboxId(), entity, recordId, op, version, data, at: nowDateTime(), shopId };
        store.put(reason ? { ...queued, reason } : queued);
      }
    };
  });
}

/**
 * Takes an answered change out of the queue. True when the same record was changed again meanwhile: that newer
 * change then builds on the version that the service gave the answered one.
 */
export async function settleOutboxOp(
  settled: OutboxOp,
  version?: number,
  issue?: Pick<SyncIssue, "reason" | "message">,
  copy?: { store: SyncedStore; record: StoredRecord | undefined },
): Promise<boolean> {
  let isNewerQueued = false;
  await updateStores<StoreName>(["outbox", "syncIssues", ...(copy ? [copy.store] : [])], (storeOf) => {
    const store = storeOf("outbox");
    store.delete(settled.id);
    const waiting = store.getAll();
    waiting.onsuccess = () => {
      for (const op of waiting.result) {
        if (op.entity !== settled.entity || op.recordId !== settled.recordId || op.shopId !== settled.shopId) continue;
        isNewerQueued = true;
        if (version !== undefined) store.put({ ...op, version });
      }
      // With the change itself, or a program that is closed in between has told nobody.
      if (issue && !isNewerQueued) storeOf("syncIssues").put(toIssue(settled, issue));
      if (!copy || isNewerQueued) return;
      if (copy.record) storeOf(copy.store).put(copy.record as never);
      else storeOf(copy.store).delete(settled.recordId);
    };
  });
  return isNewerQueued;
}

/** The changes of every shop, oldest first. */
export const listOutboxOps = () => getAllRecords("outbox");

/** Whether a change of this record still waits for its upload. */
export const isWaiting = async (entity: OutboxOp["entity"], recordId: string) =>
  (await collectPendingOutboxKeys()).has(makeEntityKey(entity, recordId));

export const removeOutboxOp = (id: string) => deleteRecord("outbox", id);

/** The changes that wait for this shop, oldest first. */
export const listShopOutboxOps = async (shopId: string) =>
  (await listOutboxOps()).filter((op) => belongsTo(op, shopId));

export const countOutboxOps = async (shopId: string) => (await listShopOutboxOps(shopId)).length;

/** The keys of the records of the current shop whose change still waits. */
export const collectPendingOutboxKeys = async () =>
  new Set((await listShopOutboxOps(getShopId())).map((op) => makeEntityKey(op.entity, op.recordId)));

export const toPushOp = ({ recordId, op, version, data, reason, ...queued }: OutboxOp): SyncOp => ({
  // Changes of the shop itself never travel in a push.
  entity: queued.entity as SyncEntity,
  id: recordId,
  op,
  version,
  data,
  ...(reason && { reason }),
});

/** True when the service will never take the change: sending it again would not help. */
export const isRejectedPushError = (error: unknown) =>
  error instanceof CloudError && [400, 403, 413, 422].includes(error.status);

const toIssue = (op: OutboxOp, issue: Pick<SyncIssue, "reason" | "message">): SyncIssue => ({
  id: newId("issue"),
  at: nowDateTime(),
  entity: op.entity,
  recordId: op.recordId,
  label: getSyncIssueLabel(op),
  shopId: op.shopId,
  ...issue,
});

const isOfShop = (issue: SyncIssue) => !issue.shopId || issue.shopId === getShopId();

/** Those of the current shop, newest first. */
export const listSyncIssues = async () =>
  (await getAllRecords("syncIssues")).filter(isOfShop).sort((a, b) => b.at.localeCompare(a.at));

export async function clearSyncIssues(): Promise<void> {
  const read = await listSyncIssues();
  await updateStore("syncIssues", (store) => {
    for (const { id } of read) store.delete(id);
  });
}

/** What the user knows the record by: its code, its name, or its kind and the end of its id. */
export function getSyncIssueLabel({ entity, recordId, data = {} }: OutboxOp): string {
  if (entity === "shop") return "店铺信息";
  const name = [data.code, data.name, data.customerName].find((text) => typeof text === "string" && text !== "");
  if (typeof name === "string") return name;
  return `${isSyncEntity(entity) ? SYNC_ENTITY_LABELS[entity] : entity} ${recordId.slice(-6)}`;
}
