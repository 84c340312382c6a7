import { badAnswer } from "../cloud/cloudError";
import { enqueueOutboxOps, type OutboxChange } from "../cloud/outbox";
import { fetchSyncPage } from "../cloud/serverOperations";
import { assertSession, currentSession } from "../cloud/session";
import { makeEntityKey } from "../cloud/shopCache";
import { asText } from "../core/basics/values";
import type { SyncedRecord } from "../core/records/common";
import type { SyncChange, SyncEntity, SyncPullPage } from "../core/records/sync";
import { isSyncEntity, SYNC_ENTITY_STORES, type SyncedStore } from "../core/syncEntities";
import { readStores } from "../local/database";
import { mergeRecords } from "./lists";
import { isSameContent } from "./recordEdits";
import type { StateHub } from "./stateHub";
import type { RecordVersions } from "./versions";
import { refreshWaiting } from "./waiting";

// A service that was set back to an earlier state, as from a backup, has forgotten what it had confirmed since. The
// computers of the shop still have that.

/**
 * Whether the service holds less than it had confirmed. `page` is what it has changed since the revision `since`, and
 * `reached` is the last one that was followed.
 */
export async function isSetBack(
  versions: RecordVersions,
  page: SyncPullPage,
  { since, reached }: { since: number; reached: number },
): Promise<boolean> {
  if (!page.hasMore && page.rev < reached) return true;
  const older = page.changes.flatMap(({ entity, id, version = 0 }) => {
    const seen = isSyncEntity(entity) ? versions.seen(SYNC_ENTITY_STORES[entity], id) : 0;
    return version > 0 && version < seen ? [{ entity, id, seen }] : [];
  });
  if (older.length === 0) return false;
  // What was saved while the page was on its way is in the next one.
  const { changes } = await fetchSyncPage(since);
  return older.some(({ entity, id, seen }) =>
    changes.some((change) => change.entity === entity && change.id === id && (change.version ?? 0) < seen),
  );
}

/** What the service holds and what was deleted there, by the keys of the records. */
type Held = ReadonlyMap<string, SyncChange>;

/** Nobody knows who has made these changes: whoever lacks the right to them leaves them to the owner. */
const SOMEBODY = { id: "", name: "店长" };

/** Queues what this computer has and the service has forgotten. The shop's changes then have to be followed anew. */
export async function offerForgotten(hub: StateHub, versions: RecordVersions): Promise<void> {
  const session = currentSession();
  const held = await readShop();
  const stored = await readStores(Object.values(SYNC_ENTITY_STORES));
  assertSession(session);

  const kept = new Set<string>();
  const offers: OutboxChange[] = [];
  for (const [entity, store] of Object.entries(SYNC_ENTITY_STORES) as [SyncEntity, SyncedStore][]) {
    const records: readonly SyncedRecord[] = stored[store];
    const forgotten = records.filter((record) => {
      const key = makeEntityKey(entity, record.id);
      kept.add(key);
      return isForgotten(record, held.get(key));
    });
    for (const { version: forgottenVersion = 0, ...data } of forgotten) {
      versions.set(store, data.id, 0);
      offers.push({ entity, recordId: data.id, op: "upsert", version: 0, data, forgottenVersion });
    }
    // Somebody may have tried to change one, and been told that it is gone.
    hub.updateList(entity, (list) => mergeRecords(list, forgotten));
  }
  // The log tells what was deleted: itself, or with the import that had brought it.
  const deletions = stored.auditLogs.filter(({ action }) => action === "delete");
  const deletedAt = new Map(deletions.map(({ entityId, at }) => [entityId, at]));
  for (const [key, { entity, id, data, version = 0 }] of held) {
    if (!isSyncEntity(entity)) continue;
    versions.set(SYNC_ENTITY_STORES[entity], id, version);
    const at = !kept.has(key) && data && (deletedAt.get(id) ?? deletedAt.get(asText(data.importBatchId)));
    if (at && at >= asText(data.updatedAt)) offers.push({ entity, recordId: id, op: "delete", version });
  }
  await enqueueOutboxOps(offers, SOMEBODY);
  await refreshWaiting(hub);
}

/** Whether the service lacks this computer's copy. What others have deleted since stays deleted. */
function isForgotten({ version = 0, ...record }: SyncedRecord, theirs: SyncChange | undefined): boolean {
  if (!theirs) return true;
  return theirs.data !== undefined && version >= (theirs.version ?? 0) && !isSameContent(record, theirs.data, []);
}

async function readShop(): Promise<Held> {
  const held = new Map<string, SyncChange>();
  let reached = 0;
  for (;;) {
    const { changes, rev, hasMore } = await fetchSyncPage(reached);
    for (const change of changes) held.set(makeEntityKey(change.entity, change.id), change);
    if (!hasMore) return held;
    if (!(rev > reached)) throw badAnswer();
    reached = rev;
  }
}
