import {
  addSyncIssue,
  getSyncIssueLabel,
  isRejectedPushError,
  listShopOutboxOps,
  settleOutboxOp,
  toPushOp,
} from "../../cloud/outbox";
import { pushOps, updateShop } from "../../cloud/serverOperations";
import { assertSession, currentSession, getShopId, hasRefreshToken } from "../../cloud/session";
import type { OutboxOp, SyncIssue, SyncOpResult } from "../records/sync";
import { isSyncEntity, SYNC_ENTITY_STORES } from "../syncEntities";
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
  const report = async (op: OutboxOp, reason: SyncIssue["reason"], message?: string) => {
    await addSyncIssue({ entity: op.entity, recordId: op.recordId, label: getSyncIssueLabel(op), reason, message });
  };

  const reject = async (op: OutboxOp, error: unknown) => {
    await settleOutboxOp(op);
    await report(op, "rejected", error instanceof Error ? error.message : undefined);
  };

  const settle = async (op: OutboxOp, result: SyncOpResult | undefined) => {
    const { entity, recordId } = op;
    if (!isSyncEntity(entity)) return;
    const { data, version = 0 } = result ?? {};
    const status = isSameChange(op.data, data) ? "ok" : result?.status;
    // An answer that says nothing known settles nothing: the change stays queued and holds up no other.
    if (status !== "ok" && status !== "conflict" && status !== "missing") return;

    const isNewerQueued = await settleOutboxOp(op, status === "ok" ? version : undefined);
    if (status !== "ok" && !isNewerQueued) await report(op, status);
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
      for (const [index, op] of batch.entries()) await settle(op, results[index]);
    } catch (error) {
      if (!isRejectedPushError(error)) throw error;
      const [only, ...others] = batch;
      if (only && others.length === 0) return reject(only, error);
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
