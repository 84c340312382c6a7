import { DAY_MS, momentOf } from "../core/basics/dates";
import { deviceStore } from "../core/basics/deviceStore";
import { toNumber } from "../core/basics/numbers";
import { readStoredJson, storeJson } from "../core/basics/storedJson";
import { asListOf, asObject, asText } from "../core/basics/values";
import type { AuditEntry } from "../core/records/audit";
import type { RecordData } from "../core/records/sync";
import { isSyncEntity, SYNC_ENTITY_STORES } from "../core/syncEntities";
import { getRecord } from "../local/database";
import type { UndoScope } from "./ai/undoQueue";
import { fetchSyncPage } from "./serverOperations";
import { readSyncRev } from "./syncProgress";

// The answer to a save may be lost, and the window with it: the save is noted here before it is sent, until the log tells of
// the record. One approval is one record: there the service has to hear, too, that the approval is used up.

const KEEP_MS = 7 * DAY_MS;

export interface NotedSave {
  /** Empty where nobody had to agree. */
  approvalId: string;
  /** The kind of record, as the service calls it. */
  list: string;
  /** The record's own time, by which a change is known again. */
  updatedAt: string;
  /** What the log tells of it. */
  entry: AuditEntry;
  /** What was sent, and the version that it builds on; absent for a deletion. */
  sent?: { data: RecordData; version: number };
}

const storageKey = ({ shopId, userId }: UndoScope) => `wrenna.approved.v1:${shopId || "-"}:${userId || "-"}`;

export const listNotedSaves = (scope: UndoScope, now = Date.now()): NotedSave[] =>
  asListOf(readStoredJson(storageKey(scope)), (value) => {
    const save = asObject(value) as unknown as NotedSave;
    const { entityId, at } = asObject(save.entry);
    const isSound = isSyncEntity(asText(save.list)) && asText(entityId);
    return isSound && now - momentOf(asText(at)) <= KEEP_MS ? save : null;
  });

/** What only one noted save can have: its approval, or else its record. */
export const keyOfSave = ({ approvalId, entry }: NotedSave) => approvalId || entry.entityId;

export const findNotedSave = (scope: UndoScope, key: string): NotedSave | undefined =>
  listNotedSaves(scope).find((save) => keyOfSave(save) === key);

/** Notes the save in place of an earlier one with the same key; without one, none is left. */
export function noteSave(scope: UndoScope, key: string, save?: NotedSave): void {
  const others = listNotedSaves(scope).filter((other) => keyOfSave(other) !== key);
  const kept = save ? [...others, save] : others;
  // There is little room for texts: the log needs less than the offline ledger.
  const told = kept.map(({ sent: _, ...rest }) => rest);
  if (kept.length === 0) deviceStore.remove(storageKey(scope));
  else if (!storeJson(storageKey(scope), kept)) storeJson(storageKey(scope), told);
}

const isOf = ({ entry, updatedAt }: NotedSave, record: object | undefined) =>
  entry.action === "delete"
    ? !record
    : record !== undefined && (entry.action === "create" || asObject(record).updatedAt === updatedAt);

/** Whether the record, or its deletion, is in the ledger, as far as this computer knows by now. */
export async function hasArrived(save: NotedSave): Promise<boolean> {
  if (!isSyncEntity(save.list)) return false;
  return isOf(save, await getRecord(SYNC_ENTITY_STORES[save.list], save.entry.entityId));
}

/**
 * Whether nobody can tell yet what became of the save: this computer has not followed the shop to its end since, nor seen
 * another change of the record.
 */
export async function isUnheard({ list, entry, updatedAt, sent }: NotedSave, lastSyncAt: number): Promise<boolean> {
  // The time of a record knows no parts of a second.
  if (!sent || !isSyncEntity(list) || !(lastSyncAt < momentOf(updatedAt) + 1000)) return false;
  const held = await getRecord(SYNC_ENTITY_STORES[list], entry.entityId);
  return toNumber(asObject(held).version) === sent.version;
}

/** Whether it is in the ledger by now, and the service is asked for what has not come here yet. */
export async function hasArrivedAtService(save: NotedSave): Promise<boolean> {
  if (await hasArrived(save)) return true;
  const { changes } = await fetchSyncPage(readSyncRev());
  return changes.some(({ entity, id, data }) => entity === save.list && id === save.entry.entityId && isOf(save, data));
}
