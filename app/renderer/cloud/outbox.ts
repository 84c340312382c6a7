import { nowDateTime } from "../core/basics/dates";
import { newId } from "../core/basics/ids";
import { formatMoney, toNumber } from "../core/basics/numbers";
import type { StoredRecord, SyncedRecord } from "../core/records/common";
import type { StoreName } from "../core/records/stores";
import type { OutboxOp, RecordData, ServiceCopy, SyncEntity, SyncIssue, SyncOp } from "../core/records/sync";
import { isSyncEntity, SYNC_ENTITY_LABELS, SYNC_ENTITY_STORES } from "../core/syncEntities";
import { labelOf, PREPAY_KIND_LABELS } from "../core/vocabulary";
import { deleteRecord, getAllRecords, type StoreWriter, updateStore, updateStores } from "../local/database";
import { CloudError } from "./cloudError";
import { getShopId } from "./session";
import { makeEntityKey } from "./shopCache";

// Changes made without the service wait here; those that it then refuses or has overtaken become issues.

const belongsTo = (op: OutboxOp, shopId: string) => op.shopId === shopId || op.shopId === "";

/** In the order in which they were made: the time leads. */
const newOutboxId = () => `${String(Date.now()).padStart(13, "0")}-${newId("op")}`;

export type OutboxChange = Pick<
  OutboxOp,
  "entity" | "recordId" | "op" | "version" | "data" | "reason" | "forgottenVersion" | "sent"
>;

type Author = NonNullable<OutboxOp["authors"]>[number];

const keyOf = ({ entity, recordId }: Pick<OutboxOp, "entity" | "recordId">) => makeEntityKey(entity, recordId);

/** The queue and the copies of these kinds of records: what concerns both is written in one transaction. */
const updateQueue = (
  entities: readonly OutboxOp["entity"][],
  work: (queue: StoreWriter<OutboxOp>, storeOf: (name: StoreName) => StoreWriter<StoredRecord>) => void,
) => {
  const mirrors = entities.flatMap((entity) => (isSyncEntity(entity) ? [SYNC_ENTITY_STORES[entity]] : []));
  return updateStores<StoreName>([...new Set<StoreName>(["outbox", "syncIssues", ...mirrors])], (storeOf) => {
    // Each store holds its own records, which the types cannot follow through the table.
    work(storeOf("outbox"), storeOf as unknown as (name: StoreName) => StoreWriter<StoredRecord>);
  });
};

/** Puts a copy into its store, or takes it out when there is none. */
function putCopy(store: StoreWriter<StoredRecord>, id: string, { data, version }: ServiceCopy) {
  const record = { ...data, id, version };
  if (data) store.put(record);
  else store.delete(id);
}

/** Queues a change of the current shop in place of the one that still waits for the same record. */
export const enqueueOutboxOp = (change: OutboxChange, author?: Author | null) => enqueueOutboxOps([change], author);

/**
 * The same for several changes at once: all are queued, or none. The copies here change with them: a queue that holds
 * more than the lists show would lose it to the next edit.
 */
export function enqueueOutboxOps(changes: readonly OutboxChange[], author?: Author | null): Promise<void> {
  const shopId = getShopId();
  const entities = changes.map(({ entity }) => entity);
  return updateQueue(entities, (queue, storeOf) => {
    const waiting = queue.getAll();
    waiting.onsuccess = () => {
      const earlier = new Map(waiting.result.filter((op) => belongsTo(op, shopId)).map((op) => [keyOf(op), op]));
      for (const { entity, recordId, op, version, data, reason, forgottenVersion, sent } of changes) {
        const replaced = earlier.get(makeEntityKey(entity, recordId));
        if (replaced) queue.delete(replaced.id);
        const queued: OutboxOp = { id: newOutboxId(), entity, recordId, op, version, data, at: nowDateTime(), shopId };
        if (reason) queued.reason = reason;
        const others = (replaced?.authors ?? []).filter(({ id }) => id !== author?.id);
        if (author) queued.authors = [...others, { id: author.id, name: author.name, role: author.role }];
        if (replaced?.base) queued.base = replaced.base;
        if (replaced?.newer) queued.newer = replaced.newer;
        if (sent ?? replaced?.sent) queued.sent = sent ?? replaced?.sent;
        const forgotten = forgottenVersion ?? replaced?.forgottenVersion;
        if (forgotten !== undefined) queued.forgottenVersion = forgotten;
        if (!isSyncEntity(entity)) {
          queue.put(queued);
          continue;
        }
        const mirror = storeOf(SYNC_ENTITY_STORES[entity]);
        const stored = mirror.get(recordId) as IDBRequest<SyncedRecord | undefined>;
        stored.onsuccess = () => {
          if (!replaced && version > 0 && stored.result) queued.base = dataOf(stored.result);
          queue.put(queued);
          putCopy(mirror, recordId, { data: op === "delete" ? undefined : data, version });
        };
      }
    };
  });
}

const dataOf = ({ version: _, ...data }: SyncedRecord): RecordData => ({ ...data });

/** What the service held when it was last heard of; nothing for a change that an older program has queued. */
export const heldCopyOf = ({ base, newer, version }: OutboxOp): ServiceCopy | undefined =>
  newer ?? (base && { data: base, version });

type IssueContent = Pick<SyncIssue, "reason" | "message" | "lostMoney" | "isDeletion" | "typed">;

/** What follows from the service's answer to a queued change. */
export interface Settlement {
  /** What the service holds now. Nothing is known for changes of the shop itself. */
  held?: ServiceCopy;
  /** What the user is told was lost. */
  issue?: IssueContent;
  /** What the owner is told though nothing was lost. */
  notice?: IssueContent;
  /** What is uploaded next in place of the change. */
  next?: RecordData;
}

/**
 * Takes an answered change out of the queue, in one transaction with all that follows from it: a program that is
 * closed in between has neither lost a notice nor kept what the service did not take. True when the same record was
 * changed again meanwhile: that change stays, and so does its copy here.
 */
export async function settleOutboxOp(
  settled: OutboxOp,
  { held, issue, notice = issue, next }: Settlement = {},
): Promise<boolean> {
  let isNewerQueued = false;
  const { entity, recordId, shopId } = settled;
  await updateQueue([entity], (queue, storeOf) => {
    queue.delete(settled.id);
    const waiting = queue.getAll();
    waiting.onsuccess = () => {
      const newerOps = waiting.result.filter((op) => keyOf(op) === keyOf(settled) && op.shopId === shopId);
      isNewerQueued = newerOps.length > 0;
      if (isNewerQueued) {
        // It builds on this answer, unless that was another device's change: then the newer one meets it, too.
        const isTaken = !issue && !next;
        for (const { newer: _, ...op } of newerOps) {
          if (held) queue.put(isTaken ? { ...op, base: held.data, version: held.version } : { ...op, newer: held });
        }
        return;
      }
      if (notice) storeOf("syncIssues").put(toIssue(settled, notice));
      if (!held || !isSyncEntity(entity)) return;
      const { version } = held;
      const { newer: _, ...change } = settled;
      if (next) queue.put({ ...change, id: newOutboxId(), op: "upsert", version, data: next, base: held.data });
      putCopy(storeOf(SYNC_ENTITY_STORES[entity]), recordId, next ? { data: next, version } : held);
    };
  });
  return isNewerQueued;
}

/** Keeps a new record that the service refused: it stays in the queue without being sent, and the user is told once. */
export const keepRefusedOp = (refused: OutboxOp, message = "") =>
  updateQueue([], (queue, storeOf) => {
    const waiting = queue.get(refused.id);
    waiting.onsuccess = () => {
      // Changed again since, it is sent again.
      if (!waiting.result) return;
      queue.put({ ...waiting.result, refusal: message });
      const issues = storeOf("syncIssues") as unknown as StoreWriter<SyncIssue>;
      const told = issues.getAll();
      told.onsuccess = () => {
        const earlier = told.result.find(
          ({ recordId, reason }) => recordId === refused.recordId && reason === "rejected",
        );
        issues.put({ ...toIssue(refused, { reason: "rejected", message }), ...(earlier && { id: earlier.id }) });
      };
    };
  });

/** Leaves a change that this user may not make in the queue until another one signs in. */
export const keepForOthers = (opId: string, refusedTo: string) =>
  updateStore("outbox", (queue) => {
    const waiting = queue.get(opId);
    waiting.onsuccess = () => {
      if (waiting.result) queue.put({ ...waiting.result, refusedTo });
    };
  });

/** Lets refused new records be sent again. */
export const releaseRefusedOps = (recordIds: ReadonlySet<string>) =>
  updateStore("outbox", (queue) => {
    const waiting = queue.getAll();
    waiting.onsuccess = () => {
      for (const { refusal, ...op } of waiting.result) {
        if (refusal !== undefined && recordIds.has(op.recordId)) queue.put(op);
      }
    };
  });

/** Notes what the service holds by now of records whose change still waits here. */
export const noteNewerCopies = (copies: ReadonlyMap<string, ServiceCopy>) =>
  updateStore("outbox", (queue) => {
    for (const [opId, newer] of copies) {
      const waiting = queue.get(opId);
      waiting.onsuccess = () => {
        if (waiting.result) queue.put({ ...waiting.result, newer });
      };
    }
  });

/** Notes what is on its way: the window may be closed before the answer comes. */
export const noteSent = (ops: readonly OutboxOp[]) =>
  updateStore("outbox", (queue) => {
    for (const { id, data } of ops) {
      const waiting = queue.get(id);
      waiting.onsuccess = () => {
        if (waiting.result && data) queue.put({ ...waiting.result, sent: { ...waiting.result.sent, [id]: data } });
      };
    }
  });

/** The changes of every shop, oldest first. */
export const listOutboxOps = () => getAllRecords("outbox");

/** The change of this record that is still in the queue of the current shop. */
export const findOutboxOp = async (entity: OutboxOp["entity"], recordId: string) =>
  (await listShopOutboxOps(getShopId())).find((op) => op.entity === entity && op.recordId === recordId);

/** Not the refused ones, which wait for the user. */
export const isWaiting = ({ refusal }: OutboxOp) => refusal === undefined;

export const removeOutboxOp = (id: string) => deleteRecord("outbox", id);

export const ofShop = (ops: readonly OutboxOp[], shopId: string) => ops.filter((op) => belongsTo(op, shopId));

/** The changes of this shop, oldest first. */
export const listShopOutboxOps = async (shopId: string) => ofShop(await listOutboxOps(), shopId);

/** How many changes wait for their upload to this shop. */
export const countOutboxOps = async (shopId: string) => (await listShopOutboxOps(shopId)).filter(isWaiting).length;

/** The keys of the records of the current shop that are newer here than on the service. */
export const collectPendingOutboxKeys = async () => new Set((await listShopOutboxOps(getShopId())).map(keyOf));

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

const toIssue = (op: OutboxOp, issue: IssueContent): SyncIssue => ({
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

export const addSyncIssues = (issues: readonly SyncIssue[]) =>
  updateStore("syncIssues", (store) => {
    for (const issue of issues) store.put(issue);
  });

/** Only those that somebody has read: others may have come since. */
export const clearSyncIssues = (read: readonly SyncIssue[]) =>
  updateStore("syncIssues", (store) => {
    for (const { id } of read) store.delete(id);
  });

const tellPrepay = ({ kind, amount, payMethod }: RecordData) =>
  amount ? ` ${labelOf(PREPAY_KIND_LABELS, kind)} ${formatMoney(toNumber(amount))} ${payMethod}` : "";

const isName = (text: unknown): text is string => typeof text === "string" && text !== "";

/** What the user knows the record by: its code and whom it is about, or its kind and the end of its id. */
export function getSyncIssueLabel({ entity, recordId, data: changed, base }: OutboxOp): string {
  if (entity === "shop") return "店铺信息";
  // A deletion holds only what was there before.
  const data = changed ?? base ?? {};
  const who = [data.name, data.customerName, data.supplierName, data.payee, data.payer, data.category];
  const names = [data.code, who.find(isName)].filter(isName);
  if (names.length > 0) return names.join(" · ") + (entity === "prepays" ? tellPrepay(data) : "");
  return `${isSyncEntity(entity) ? SYNC_ENTITY_LABELS[entity] : entity} ${recordId.slice(-6)}`;
}
