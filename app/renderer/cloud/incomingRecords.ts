import { isPlainObject } from "../core/basics/values";
import type { RecordData, SyncOp, SyncPullPage, SyncPushResult } from "../core/records/sync";
import { soundRecord } from "../core/soundRecord";
import { isSyncEntity, SYNC_ENTITY_STORES } from "../core/syncEntities";
import { badAnswer } from "./cloudError";

// Records that the service sends were written by any version of the program, on any computer.

const soundData = (entity: string | undefined, data: RecordData | undefined) => {
  if (!isPlainObject(data)) return undefined;
  return entity && isSyncEntity(entity) ? soundRecord(SYNC_ENTITY_STORES[entity], data) : data;
};

/** The page with every record as the window's pages rely on it. A change that names no record must not hold up the others. */
export function soundPage(page: SyncPullPage): SyncPullPage {
  if (!Array.isArray(page.changes)) throw badAnswer();
  const changes = page.changes.filter((change) => typeof change?.id === "string");
  return { ...page, changes: changes.map((change) => ({ ...change, data: soundData(change.entity, change.data) })) };
}

/**
 * The same for the copies with which a push is answered, in the order of its operations. An "ok" without the record
 * that it speaks of settles nothing: its status is then one that nobody knows.
 */
export function soundResults(ops: readonly SyncOp[], answer: SyncPushResult): SyncPushResult {
  if (!Array.isArray(answer.results)) throw badAnswer();
  const results = answer.results.map((result, index) => {
    const { entity, op } = ops[index] ?? {};
    const sound = { ...result, data: soundData(entity, result?.data) };
    return sound.status === "ok" && op === "upsert" && !sound.data ? { ...sound, status: "" } : sound;
  });
  return { ...answer, results };
}
