import type { AuditMeta } from "../../core/audit";
import { DAY_MS } from "../../core/basics/dates";
import { deviceStore } from "../../core/basics/deviceStore";
import { readStoredJson, storeJson } from "../../core/basics/storedJson";
import { asObject, asShortText } from "../../core/basics/values";
import type { AuditChange } from "../../core/records/audit";
import { CloudError } from "../cloudError";
import { currentSession } from "../session";
import { reviewHarnessUndo, sendHarnessFeedback, sendHarnessUndo, type UndoReport } from "./harness";

// When the user takes back what the assistant had prepared, the assistant's log learns of it. The user first asks for
// the undo, which leaves a link; the deletion or reversal that follows within two minutes takes it. The report then
// waits here until the service has it.

const PENDING_LIFE_MS = 120_000;
const QUEUE_LIFE_MS = 7 * DAY_MS;
const MOST_PENDING = 20;
const MOST_QUEUED = 50;
const MOST_CHANGES = 10;

/** Whose lists are meant: each user of each shop has their own. */
export type UndoScope = { shopId: string; userId: string };

/** What connects a record with the assistant's task that prepared it. */
type TaskTrace = { traceId: string; draftId?: string; approvalId?: string };

type PendingUndoLink = TaskTrace & { entity: string; entityId: string; changes: AuditChange[]; at: number };

export type TakenUndoLink = TaskTrace & { before: AuditChange[] };

type UndoQueueItem = { id: string; payload: UndoReport; at: number };

const storageKey = (kind: "pending" | "queue", { shopId, userId }: UndoScope) =>
  `wrenna.undo.${kind}.v1:${shopId || "-"}:${userId || "-"}`;

const isRecent = (at: unknown, now: number, life: number) => Number(at) > 0 && now - Number(at) <= life;

const namesRecord = ({ traceId, entity, entityId }: Record<string, unknown>) =>
  [traceId, entity, entityId].every((text) => asShortText(text, 1) !== "");

function readList(key: string): unknown[] {
  const list = readStoredJson(key);
  return Array.isArray(list) ? list : [];
}

/** False when nothing can be kept on this computer. */
function writeList(key: string, list: readonly object[]): boolean {
  if (list.length > 0) return storeJson(key, list);
  deviceStore.remove(key);
  return true;
}

const readPending = (scope: UndoScope, now: number) =>
  readList(storageKey("pending", scope)).filter((value): value is PendingUndoLink => {
    const link = asObject(value);
    return namesRecord(link) && isRecent(link.at, now, PENDING_LIFE_MS);
  });

const readQueue = (scope: UndoScope, now: number) =>
  readList(storageKey("queue", scope)).filter((value): value is UndoQueueItem => isLiveUndoQueueItem(value, now));

export function isLiveUndoQueueItem(value: unknown, now: number): boolean {
  const { payload, at } = asObject(value);
  const report = asObject(payload);
  return (
    namesRecord(report) &&
    (report.action === "revert" || report.action === "compensate") &&
    isRecent(at, now, QUEUE_LIFE_MS)
  );
}

/** The first changes that have a label, as short texts. */
export const clampChangeList = (changes: unknown): AuditChange[] =>
  (Array.isArray(changes) ? changes.map(asObject) : [])
    .filter(({ label }) => asShortText(label, 1) !== "")
    .slice(0, MOST_CHANGES)
    .map(({ label, from, to }) => ({
      label: asShortText(label, 40),
      from: String(from ?? "").slice(0, 120),
      to: String(to ?? "").slice(0, 120),
    }));

const cutTrace = ({ traceId, draftId, approvalId }: TaskTrace): TaskTrace => ({
  traceId: asShortText(traceId, 120),
  ...(draftId && { draftId: asShortText(draftId, 120) }),
  ...(approvalId && { approvalId: asShortText(approvalId, 120) }),
});

/** Notes that the user is about to undo a change of the assistant's; false when that could not be kept. */
export function addPendingUndoLink(
  link: TaskTrace & { entity: string; entityId: string; changes?: AuditChange[] },
  scope: UndoScope,
  now = Date.now(),
): boolean {
  const { entity, entityId, changes } = link;
  if (!namesRecord(link)) return false;
  const added: PendingUndoLink = {
    ...cutTrace(link),
    entity: asShortText(entity, 40),
    entityId: asShortText(entityId, 120),
    changes: clampChangeList(changes),
    at: now,
  };
  const others = readPending(scope, now).filter((other) => !isSameRecord(other, added));
  return writeList(storageKey("pending", scope), [...others, added].slice(-MOST_PENDING));
}

type RecordName = { entity: string; entityId: string };
const isSameRecord = (a: RecordName, b: RecordName) => a.entity === b.entity && a.entityId === b.entityId;

export const isReversalEntry = ({ action, summary }: Pick<AuditMeta, "action" | "summary">) =>
  action === "delete" || /撤销|冲正|红冲|反冲|作废/.test(summary);

/** The link that a saved deletion or reversal settles; it is gone afterwards. */
export function takePendingUndoLink(entry: AuditMeta, scope: UndoScope, now = Date.now()): TakenUndoLink | null {
  if (!isReversalEntry(entry)) return null;
  const links = readPending(scope, now);
  const taken = links.find((link) => isSameRecord(link, entry));
  if (!taken) return null;
  writeList(
    storageKey("pending", scope),
    links.filter((link) => link !== taken),
  );
  return { ...cutTrace(taken), before: clampChangeList(taken.changes) };
}

export function buildUndoReport(link: TakenUndoLink, entry: AuditMeta, auditId?: string): UndoReport {
  const { before, ...trace } = link;
  const action = entry.action === "delete" ? "revert" : "compensate";
  const withDefault = (changes: AuditChange[]) =>
    changes.length > 0 ? changes : [{ label: "状态", from: "已保存", to: action === "revert" ? "已删除" : "已冲正" }];
  return {
    ...trace,
    entity: entry.entity,
    entityId: entry.entityId,
    action,
    before: withDefault(clampChangeList(before)),
    after: withDefault(clampChangeList(entry.changes)),
    reason: entry.summary.slice(0, 200),
    ...(auditId && { auditId }),
  };
}

/** Puts a report into the queue, once, and gives the queue's length; 0 when nothing can be kept here. */
export function queueUndoReport(report: UndoReport, scope: UndoScope, now = Date.now()): number {
  const items = readQueue(scope, now);
  const isQueued = items.some(
    ({ payload }) =>
      payload.traceId === report.traceId && payload.action === report.action && isSameRecord(payload, report),
  );
  if (!isQueued) items.push({ id: `undoq-${now}-${items.length}`, payload: report, at: now });
  const kept = items.slice(-MOST_QUEUED);
  return writeList(storageKey("queue", scope), kept) ? kept.length : 0;
}

let isFlushing = false;

/** Sends what waits. A report stays in the queue until the service has taken it or refused it for good. */
export async function flushUndoQueue(scope: UndoScope, now = Date.now()): Promise<void> {
  if (isFlushing) return;
  isFlushing = true;
  const session = currentSession();
  for (const { id, payload } of readQueue(scope, now)) {
    const isSettled = await sendHarnessUndo(payload).then(() => true, isRefusedForGood);
    // Read again: more may have been queued meanwhile.
    const rest = readQueue(scope, now).filter((item) => item.id !== id);
    if (isSettled) writeList(storageKey("queue", scope), rest);
    if (session !== currentSession()) break;
  }
  isFlushing = false;
}

/** An expired sign-in, a time-out and a busy service pass; other refusals don't. */
export const isRefusedForGood = (error: unknown) =>
  error instanceof CloudError && error.status >= 400 && error.status < 500 && ![401, 408, 429].includes(error.status);

/** Reports a reversal. Where nothing can be kept, the report is sent once and forgotten. */
export function submitUndoReport({
  scope,
  link,
  meta,
  auditId,
}: {
  scope: UndoScope;
  link: TakenUndoLink;
  meta: AuditMeta;
  auditId: string;
}): void {
  const report = buildUndoReport(link, meta, auditId);
  if (queueUndoReport(report, scope) > 0) flushUndoQueue(scope);
  else sendHarnessUndo(report).catch(() => {});
}

/** Marks an undo in the assistant's log as seen. */
export const markUndoReviewed = async (undoId: string) => {
  if (undoId) await reviewHarnessUndo(undoId);
};

export function sendUndoFeedback(traceId?: string): void {
  if (traceId) sendHarnessFeedback({ traceId, action: "undo" }).catch(() => {});
}
