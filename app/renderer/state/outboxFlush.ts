import { CloudError } from "../cloud/cloudError";
import { isRejectedPushError, listShopOutboxOps, settleOutboxOp, toPushOp } from "../cloud/outbox";
import { pushOps, updateShop } from "../cloud/serverOperations";
import { assertSession, currentSession, getShopId, hasRefreshToken } from "../cloud/session";
import { clearSyncRev } from "../cloud/syncProgress";
import type { OutboxOp, SyncOpResult } from "../core/records/sync";
import { isSyncEntity, SYNC_ENTITY_STORES } from "../core/syncEntities";
import type { EntityWriter } from "./entityWriter";
import { isSameChange } from "./recordEdits";
import { adoptShop } from "./shopFields";
import type { StateHub } from "./stateHub";
import type { RecordVersions } from "./versions";

const MOST_PASSES = 50;
const BATCH_SIZE = 20;

/**
 * Uploads what was changed offline. What the service refuses for good, or has a newer copy of, becomes an issue
 * that the user is shown. Anything else that goes wrong leaves the rest queued.
 */
export function createOutboxFlush(hub: StateHub, writer: EntityWriter, versions: RecordVersions): () => Promise<void> {
  const reject = async (op: OutboxOp, error: unknown) => {
    await settleOutboxOp(op, undefined, {
      reason: "rejected",
      message: error instanceof Error ? error.message : undefined,
    });
    // What was changed here is not the shop's: the next pull brings every record anew.
    clearSyncRev();
  };

  const settle = async (session: number, op: OutboxOp, result: SyncOpResult | undefined) => {
    // The lists and stores may be another shop's by now; the change is sent again later.
    assertSession(session);
    const { entity, recordId } = op;
    if (!isSyncEntity(entity)) return;
    const { data, version = 0 } = result ?? {};
    const isDeleted = op.op === "delete" && result?.status === "missing";
    const status = isDeleted || isSameChange(op.data, data) ? "ok" : result?.status;
    // An answer that says nothing known settles nothing: the change stays queued and holds up no other.
    if (status !== "ok" && status !== "conflict" && status !== "missing") return;

    const isGone = status === "missing" || (status === "ok" && op.op === "delete");
    const record = isGone || !data ? undefined : { ...data, id: recordId, version };
    // All at once: a program that is closed in between would keep what the service did not take.
    const copy = isGone || record ? { store: SYNC_ENTITY_STORES[entity], record } : undefined;
    const isNewerQueued = await (status === "ok"
      ? settleOutboxOp(op, version, undefined, copy)
      : settleOutboxOp(op, undefined, { reason: status }, copy));
    assertSession(session);
    if (isNewerQueued) {
      // The user has changed the record again since: that change stays here, and the next one builds on this answer.
      if (status === "ok") versions.set(SYNC_ENTITY_STORES[entity], recordId, version);
      return;
    }
    if (status === "missing" || (status === "ok" && op.op === "delete")) await writer.dropLocalCopy(entity, recordId);
    else if (data) await writer.adoptServerCopy(entity, recordId, data, version);
  };

  const sendShop = async (op: OutboxOp) => {
    try {
      const shop = await updateShop(op.data ?? {});
      await settleOutboxOp(op);
      adoptShop(hub, shop);
    } catch (error) {
      if (isRejectedPushError(error)) await reject(op, error);
    }
  };

  const sendBatch = async (session: number, batch: OutboxOp[]) => {
    // In another session these changes would reach another shop.
    assertSession(session);
    if (batch.length === 0) return;
    try {
      const { results } = await pushOps(batch.map(toPushOp));
      for (const [index, op] of batch.entries()) await settle(session, op, results[index]);
    } catch (error) {
      const [only, ...others] = batch;
      // A fault that only one change causes must not hold up the others.
      const isFault = error instanceof CloudError && error.status >= 500;
      if (!isRejectedPushError(error) && !(isFault && others.length > 0)) throw error;
      if (isFault) {
        let faults = 0;
        for (const op of batch) {
          await sendBatch(session, [op]).catch((fault) => {
            faults += 1;
            if (faults > 2 || !(fault instanceof CloudError) || fault.status < 500) throw fault;
          });
        }
        return;
      }
      if (only && others.length === 0) return void (await reject(only, error));
      // One bad change makes the service refuse them all: alone, the others pass.
      for (const op of batch) await sendBatch(session, [op]);
    }
  };

  return async () => {
    if (!hasRefreshToken()) return;
    const session = currentSession();
    let waiting = await listShopOutboxOps(getShopId());
    for (let pass = 0; pass < MOST_PASSES && waiting.length > 0; pass++) {
      for (const op of waiting) {
        assertSession(session);
        if (op.entity === "shop") await sendShop(op);
      }
      const batch = waiting.filter((op) => op.entity !== "shop").slice(0, BATCH_SIZE);
      await sendBatch(session, batch);
      assertSession(session);
      const rest = await listShopOutboxOps(getShopId());
      // Changes made meanwhile may have taken the places of those that are done.
      const left = new Set(rest.map(({ id }) => id));
      if (waiting.every(({ id }) => left.has(id))) return;
      waiting = rest;
    }
  };
}
