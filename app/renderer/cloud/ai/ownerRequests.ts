import { DAY_MS, momentOf } from "../../core/basics/dates";
import type { AuditChange, AuditEntry } from "../../core/records/audit";
import { getAllRecords } from "../../local/database";
import { findNotedSave, hasArrived, listNotedSaves } from "../notedSaves";
import type { UndoScope } from "./undoQueue";

// What the shop's log tells on every computer about drafts that were put before the owner. Their values stay on the
// computer on which the draft was made.

export const REQUEST_LABEL = "高级助手 · 提交审批";
const KEEP_MS = 7 * DAY_MS;

export interface OwnerRequest {
  approvalId: string;
  /** The draft was saved or given up. */
  isOver: boolean;
  /** In milliseconds. */
  at: number;
  title: string;
  summary: string;
  changes: readonly AuditChange[];
}

const readLog = (): Promise<AuditEntry[]> => getAllRecords("auditLogs").catch(() => []);

export const requestSummary = ({ title, summary }: Pick<OwnerRequest, "title" | "summary">) =>
  `提交审批：${title}｜${summary}`;

/** What the log says once a draft is given up. */
export const GIVEN_UP_LABELS = ["高级助手 · 草稿取消", "高级助手 · 转人工"] as const;

const endsRequest = ({ entity, entityLabel }: AuditEntry) =>
  entity !== "system" || GIVEN_UP_LABELS.some((label) => label === entityLabel);

function readRequest({ entityId, at, summary, changes = [] }: AuditEntry): Omit<OwnerRequest, "isOver"> {
  const [title = "", ...rest] = summary.replace("提交审批：", "").split("｜");
  return { approvalId: entityId, at: momentOf(at), title, summary: rest.join("｜"), changes };
}

/** What a user has asked for in the last days, the newest first. */
export async function listOwnerRequests(userId: string, now = Date.now()): Promise<OwnerRequest[]> {
  const log = await readLog();
  const over = new Set(log.filter(endsRequest).map(({ approvalId }) => approvalId));
  return log
    .filter((entry) => entry.entityLabel === REQUEST_LABEL && entry.userId === userId)
    .map((entry) => ({ ...readRequest(entry), isOver: over.has(entry.entityId) }))
    .filter(({ at }) => now - at <= KEEP_MS)
    .sort((a, b) => b.at - a.at);
}

/** What the log calls the record that it tells of. */
export const nameOf = ({ entityLabel }: Pick<AuditEntry, "entityLabel">) => entityLabel.split(" · ")[0] ?? "";

/** The number or name of the record that an approved draft was saved as; empty when none is known here. */
export async function findSavedAs(approvalId: string, scope: UndoScope): Promise<string> {
  const saved = (await readLog()).find((entry) => entry.approvalId === approvalId && entry.entity !== "system");
  if (saved) return nameOf(saved);
  // The answer to the save was lost, and the log does not tell of it yet.
  const tried = findNotedSave(scope, approvalId);
  return tried && (await hasArrived(tried)) ? nameOf(tried.entry) : "";
}

/** The same of a draft that nobody had to agree to. */
export async function findDraftSavedAs(traceId: string, draftId: string, scope: UndoScope): Promise<string> {
  const isOf = (entry: AuditEntry) =>
    entry.traceId === traceId && entry.draftId === draftId && entry.entity !== "system";
  const saved = (await readLog()).find(isOf);
  if (saved) return nameOf(saved);
  const tried = listNotedSaves(scope).find(({ entry }) => isOf(entry));
  return tried && (await hasArrived(tried)) ? nameOf(tried.entry) : "";
}
