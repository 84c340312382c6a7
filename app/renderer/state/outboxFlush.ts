import { CloudError } from "../cloud/cloudError";
import {
  heldCopyOf,
  isRejectedPushError,
  isWaiting,
  keepForOthers,
  keepRefusedOp,
  listShopOutboxOps,
  noteSent,
  type Settlement,
  settleOutboxOp,
  toPushOp,
} from "../cloud/outbox";
import { fetchShop, pushOps, updateShop } from "../cloud/serverOperations";
import { assertSession, currentSession, getShopId, hasRefreshToken } from "../cloud/session";
import { clearSyncRev } from "../cloud/syncProgress";
import { messageOf } from "../core/basics/texts";
import { adviseNamesake } from "../core/customers";
import type { AuditEntry } from "../core/records/audit";
import type { OutboxOp, RecordData } from "../core/records/sync";
import { isSyncEntity, SYNC_ENTITY_STORES } from "../core/syncEntities";
import type { EntityWriter } from "./entityWriter";
import { dependsOnCounts, refuseSinceCount } from "./lateMoney";
import { adoptShop } from "./shopFields";
import type { StateHub } from "./stateHub";
import type { ShowToast } from "./toasts";
import {
  findStayingQuotes,
  heldEntry,
  joinDeletions,
  lossEntry,
  noticeOf,
  rejectionOf,
  settlementOf,
} from "./uploadOutcome";
import type { RecordVersions } from "./versions";
import { askerOf, isNewRecord } from "./waiting";

const MOST_PASSES = 50;
const MOST_NAMED = 3;
const BATCH_SIZE = 20;
/** So many changes in a row that the service fails on mean that it fails on all. */
const MOST_FAULTS = 2;

const isFault = (error: unknown) => error instanceof CloudError && error.status >= 500;

/** `catchUp` follows the shop's changes, and tells whether it came to their end. */
export type OutboxFlush = (catchUp: () => Promise<boolean>) => Promise<void>;

/**
 * Uploads what was changed offline. What the service refuses for good, or has a newer copy of, becomes an issue
 * that the user is shown. Anything else that goes wrong leaves the rest queued.
 */
export function createOutboxFlush(
  hub: StateHub,
  toast: ShowToast,
  writer: EntityWriter,
  versions: RecordVersions,
): OutboxFlush {
  const userId = () => hub.state.currentUser?.id ?? "";

  const settle = async (session: number, op: OutboxOp, settlement: Settlement) => {
    // The lists and stores may be another shop's by now; the change is sent again later.
    assertSession(session);
    const isNewerQueued = await settleOutboxOp(op, { ...noticeOf(op, settlement, userId()), ...settlement });
    assertSession(session);
    const { entity, recordId } = op;
    const { held, issue, next } = settlement;
    if (held && isSyncEntity(entity)) {
      if (!isNewerQueued) writer.show(entity, recordId, next ? { data: next, version: held.version } : held);
      // The user has changed the record again since: that change stays here, and the next one builds on this answer.
      else if (!issue && !next) versions.set(SYNC_ENTITY_STORES[entity], recordId, held.version);
    }
    // Last, since it may fail: the stores have changed, and the lists must show it.
    const entry = isNewerQueued ? undefined : lossEntry(op, settlement);
    if (entry) await log(session, entry);
  };

  const log = async (session: number, entry: AuditEntry) => {
    const data = entry as unknown as RecordData;
    await writer.queue({ entity: "audit_logs", id: entry.id, op: "upsert", version: 0, data });
    assertSession(session);
  };

  /**
   * What the owner did offline must not be lost because a clerk signs in first, nor money that a clerk took. Nobody may do
   * more than an owner.
   */
  const isForOthers = (op: OutboxOp, error: unknown) =>
    error instanceof CloudError &&
    error.status === 403 &&
    hub.state.currentUser?.role === "staff" &&
    (isNewRecord(op) || op.authors?.some(({ id }) => id !== userId()));

  const reject = async (session: number, op: OutboxOp, error: unknown) => {
    if (isForOthers(op, error)) {
      await keepForOthers(op.id, askerOf(hub.state));
      const entry = heldEntry(op, hub.state.currentUser?.name);
      return entry && log(session, entry);
    }
    if (isNewRecord(op)) return keepRefusedOp(op, messageOf(error));
    await settle(session, op, rejectionOf(op, messageOf(error)));
    // Queued by an older program, without the copy that comes back: the next pull brings every record anew.
    if (op.version > 0 && !heldCopyOf(op)) clearSyncRev();
  };

  /** Another computer may have entered the same customer meanwhile: money on account would lie with one of two. */
  const tellNamesakes = (sent: readonly OutboxOp[]) => {
    const twins = sent.flatMap((op) => {
      const customer = op.entity === "customers" && isNewRecord(op) && hub.find("customers", op.recordId);
      const advice = customer && adviseNamesake(customer, hub.state.customers);
      return advice ? [{ name: customer.name, advice }] : [];
    });
    const [first] = twins;
    const names = twins.slice(0, MOST_NAMED).map(({ name }) => `「${name}」`);
    if (first) toast(`离线时新增的客户${names.join("")}已上传${first.advice}`, "info");
  };

  const sendShop = async (session: number, op: OutboxOp) => {
    try {
      const shop = await updateShop(op.data ?? {});
      await settleOutboxOp(op);
      adoptShop(hub, shop);
    } catch (error) {
      if (!isRejectedPushError(error)) return;
      await reject(session, op, error);
      const shop = await fetchShop();
      assertSession(session);
      adoptShop(hub, shop);
    }
  };

  const sendBatch = async (session: number, batch: readonly OutboxOp[]): Promise<void> => {
    // In another session these changes would reach another shop.
    assertSession(session);
    if (batch.length === 0) return;
    await noteSent(batch).catch(() => {});
    assertSession(session);
    try {
      const { results } = await pushOps(batch.map(toPushOp));
      for (const [index, op] of batch.entries()) {
        const settlement = settlementOf(op, results[index]);
        if (settlement) await settle(session, op, settlement);
      }
      tellNamesakes(batch);
    } catch (error) {
      const isRejected = isRejectedPushError(error);
      const parts = joinDeletions(batch);
      if (parts.length === 1 && isRejected) {
        for (const op of batch) await reject(session, op, error);
        return;
      }
      if (parts.length === 1 || !(isRejected || isFault(error))) throw error;
      // One bad change makes the service refuse them all, or fail: alone, the others pass.
      let faults = 0;
      for (const part of parts) {
        await sendBatch(session, part).catch((failure) => {
          faults += 1;
          if (faults > MOST_FAULTS || !isFault(failure)) throw failure;
        });
      }
    }
  };

  const listWaiting = async () =>
    (await listShopOutboxOps(getShopId())).filter((op) => isWaiting(op) && op.refusedTo !== askerOf(hub.state));

  return async (catchUp) => {
    if (!hasRefreshToken()) return;
    const session = currentSession();
    // A new record may have arrived before without an answer, and been deleted since: sent again it would come back.
    // Following the shop's changes takes it out of the queue; while that is not possible, it waits. They also tell what was
    // counted meanwhile.
    const needsNews = (op: OutboxOp) => isNewRecord(op) || dependsOnCounts(hub.state, op);
    const isCaughtUp = (await listWaiting()).some(needsNews) && (await catchUp());
    const listSendable = async () => (await listWaiting()).filter((op) => isCaughtUp || !needsNews(op));
    for (const op of findStayingQuotes(await listSendable())) {
      const settlement = settlementOf(op, { id: op.recordId, status: "conflict", ...heldCopyOf(op) });
      if (settlement) await settle(session, op, settlement);
    }
    for (const op of await listSendable()) {
      const refusal = refuseSinceCount(hub.state, op);
      if (refusal) await settle(session, op, rejectionOf(op, refusal));
    }
    let waiting = await listSendable();
    for (let pass = 0; pass < MOST_PASSES && waiting.length > 0; pass++) {
      for (const op of waiting) {
        assertSession(session);
        if (op.entity === "shop") await sendShop(session, op);
      }
      const parts = joinDeletions(waiting.filter((op) => op.entity !== "shop"));
      await sendBatch(session, parts.slice(0, BATCH_SIZE).flat());
      assertSession(session);
      const rest = await listSendable();
      // Changes made meanwhile may have taken the places of those that are done.
      const left = new Set(rest.map(({ id }) => id));
      if (waiting.every(({ id }) => left.has(id))) return;
      waiting = rest;
    }
  };
}
