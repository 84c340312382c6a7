import type { AuditEntry } from "../../core/records/audit";

/** The steps of a change that the assistant prepares, in their order. */
export const AUDIT_HOPS = { ask: "问", draft: "草稿", approval: "审批", saved: "落库", undo: "撤销" } as const;
export type AuditHop = keyof typeof AUDIT_HOPS;

const HOPS = Object.keys(AUDIT_HOPS) as AuditHop[];

export const TASK_STATUSES = {
  saved: { label: "已落库", tone: "ok" },
  "approval-pending": { label: "待审批", tone: "warn" },
  rejected: { label: "已驳回 / 已失效", tone: "bad" },
  undone: { label: "已撤销", tone: "warn" },
  "draft-only": { label: "仅草稿", tone: "warn" },
  unknown: { label: "未完成", tone: undefined },
} as const;
export type TaskStatus = keyof typeof TASK_STATUSES;

/** Everything that the log holds of one task of the assistant. */
export interface AuditTask {
  key: string;
  traceId?: string;
  draftIds: string[];
  approvalIds: string[];
  /** The oldest first. */
  rows: AuditEntry[];
  hops: { hop: AuditHop; row: AuditEntry }[];
  present: AuditHop[];
  /** What should have happened and is not in the log. */
  missing: AuditHop[];
  status: TaskStatus;
}

/** The step that an entry belongs to. Those of the assistant itself say it only in words. */
export function auditHop({ entity, action, entityLabel, summary, draftId, approvalId }: AuditEntry): AuditHop {
  if (entity !== "system") return action === "delete" ? "undo" : "saved";
  const text = `${entityLabel} ${summary}`;
  if (text.includes("撤销")) return "undo";
  if (approvalId && text.includes("审批")) return "approval";
  if (draftId && /草稿|确认带入/.test(text)) return "draft";
  if (text.includes("会话") || summary.startsWith("问：")) return "ask";
  if (approvalId) return "approval";
  return draftId ? "draft" : "ask";
}

const distinct = (ids: readonly (string | undefined)[]) => [...new Set(ids.flatMap((id) => id || []))];

function statusOf(rows: readonly AuditEntry[], present: readonly AuditHop[]): TaskStatus {
  if (present.includes("undo")) return "undone";
  if (present.includes("saved")) return "saved";
  if (present.includes("approval")) {
    const isOver = rows.some(
      ({ entity, approvalId, summary }) => entity === "system" && approvalId && /驳回|撤回|过期|失效/.test(summary),
    );
    return isOver ? "rejected" : "approval-pending";
  }
  return present.includes("draft") ? "draft-only" : "unknown";
}

function makeTask(key: string, rows: AuditEntry[]): AuditTask {
  const hops = rows.map((row) => ({ hop: auditHop(row), row }));
  const present = HOPS.filter((hop) => hops.some((each) => each.hop === hop));
  const approvalIds = distinct(rows.map(({ approvalId }) => approvalId));
  const expected = HOPS.filter((hop) => hop !== "undo" && (hop !== "approval" || approvalIds.length > 0));
  return {
    key,
    traceId: rows.find(({ traceId }) => traceId)?.traceId,
    draftIds: distinct(rows.map(({ draftId }) => draftId)),
    approvalIds,
    rows,
    hops,
    present,
    missing: expected.filter((hop) => !present.includes(hop)),
    status: statusOf(rows, present),
  };
}

/** The tasks behind the entries, which come with the latest first; so do the tasks. */
export function groupAuditTasks(entries: readonly AuditEntry[]): AuditTask[] {
  const own = entries.filter(({ traceId, draftId, approvalId }) => traceId || draftId || approvalId);
  // A save may name only the draft that it came from: the task is that of the draft.
  const traces = new Map<string, string>();
  for (const { traceId, draftId, approvalId } of own) {
    for (const id of [draftId && `draft ${draftId}`, approvalId && `approval ${approvalId}`]) {
      if (traceId && id && !traces.has(id)) traces.set(id, traceId);
    }
  }
  const groups = new Map<string, AuditEntry[]>();
  for (const entry of own) {
    const { traceId, draftId, approvalId } = entry;
    const key =
      traceId || traces.get(`draft ${draftId}`) || traces.get(`approval ${approvalId}`) || draftId || approvalId || "";
    const group = groups.get(key);
    if (group) group.push(entry);
    else groups.set(key, [entry]);
  }
  // Each group has its latest entry first, and they were met in that order.
  return [...groups].map(([key, rows]) => makeTask(key, rows.reverse()));
}
