import type { RecordData, SyncOp, SyncPullPage, SyncPushResult } from "../core/records/sync";
import { soundRecord } from "../core/soundRecord";
import { isSyncEntity, SYNC_ENTITY_STORES } from "../core/syncEntities";

// Records that the service sends were written by any version of the program, on any computer.

const soundData = (entity: string | undefined, data: RecordData | undefined) =>
  entity && isSyncEntity(entity) ? soundRecord(SYNC_ENTITY_STORES[entity], data) : data;

/** The page with every record as the window's pages rely on it. */
export const soundPage = (page: SyncPullPage): SyncPullPage =>
  Array.isArray(page?.changes)
    ? { ...page, changes: page.changes.map((change) => ({ ...change, data: soundData(change.entity, change.data) })) }
    : page;

/**
 * The same for the copies with which a push is answered, in the order of its operations. An "ok" without the record
 * that it speaks of settles nothing: its status is then one that nobody knows.
 */
export const soundResults = (ops: readonly SyncOp[], answer: SyncPushResult): SyncPushResult =>
  Array.isArray(answer?.results)
    ? {
        ...answer,
        results: answer.results.map((result, index) => {
          const { entity, op } = ops[index] ?? {};
          if (result?.data) return { ...result, data: soundData(entity, result.data) };
          return result?.status === "ok" && op === "upsert" ? { ...result, status: "" } : result;
        }),
      }
    : answer;
