import {
  AUDIT_DIFF_FIELDS,
  AUDIT_ENTITY_PAGES,
  AUDIT_FIELD_LABELS,
  AUDIT_MONEY_FIELDS,
  AUDIT_PRICE_FIELDS,
  type AuditedRecords,
} from "./auditFields";
import { canonicalJson } from "./basics/canonicalJson";
import { formatFixed, formatQty, roundMoney } from "./basics/numbers";
import type { AuditChange, AuditEntry, AuditUndo } from "./records/audit";
import {
  AUDIT_STATUS_LABELS,
  type AuditAction,
  type AuditEntity,
  CUSTOMER_LEVEL_LABELS,
  INVOICE_STATUS_LABELS,
  labelOf,
} from "./vocabulary";

/** What an operation says about its change; id, time and user are added when the entry is written. */
export type AuditMeta = Pick<
  AuditEntry,
  "action" | "entity" | "entityId" | "entityLabel" | "summary" | "changes" | "undo"
>;

const EMPTY = "（空）";

const UNDO_HINTS: Record<AuditAction, string> = {
  create: "如需撤销，到对应页面删除这条记录（原始数据不保留）。",
  update: "如需还原，到对应页面手动改回；涉及金额的用冲正，不要直接改已收款。",
  delete: "记录已删除，应用内无法撤销；如需恢复请用最近一次备份。",
};

/** How the user can undo a change, and where. */
export function auditUndoHint(entity: AuditEntity, entityId: string, action: AuditAction): AuditUndo {
  const undo = { page: AUDIT_ENTITY_PAGES[entity], hint: UNDO_HINTS[action] };
  return action === "delete" || entity === "system" ? undo : { ...undo, id: entityId };
}

/** The entry for a record about to be saved, or null when nothing changes and no reason is given. */
export function buildAuditEntry<Entity extends AuditEntity>({
  entity,
  entityId,
  entityLabel,
  before,
  after,
  createSummary,
  reason,
}: {
  entity: Entity;
  entityId: string;
  entityLabel: string;
  /** The stored record; nothing for a new one. */
  before: AuditedRecords[Entity] | null | undefined;
  after: AuditedRecords[Entity];
  createSummary: string;
  reason?: string;
}): AuditMeta | null {
  const about = { entity, entityId, entityLabel };
  const withReason = (texts: string[]) => (reason ? [...texts, reason] : texts).join("；");
  if (!before) {
    const undo = auditUndoHint(entity, entityId, "create");
    return { action: "create", ...about, summary: withReason([createSummary]), undo };
  }
  const changes = buildChangeList(before, after, AUDIT_DIFF_FIELDS[entity]);
  const summary = withReason(changes.map(({ label, from, to }) => `${label} ${from} → ${to}`));
  if (!summary) return null;
  return { action: "update", ...about, summary, changes, undo: auditUndoHint(entity, entityId, "update") };
}

export const buildDeleteAuditEntry = (
  entity: AuditEntity,
  entityId: string,
  entityLabel: string,
  summary?: string,
): AuditMeta => ({
  action: "delete",
  entity,
  entityId,
  entityLabel,
  summary: summary || "删除记录",
  undo: auditUndoHint(entity, entityId, "delete"),
});

/** The fields that differ between two records, as the log shows them. A missing record counts as an empty one. */
export function buildChangeList(
  before: object | null | undefined,
  after: object | null | undefined,
  fields: readonly string[],
): AuditChange[] {
  const [old, current] = [before ?? {}, after ?? {}] as Record<string, unknown>[];
  return fields
    .filter((field) => !auditValuesEqual(old?.[field], current?.[field]))
    .map((field) => ({
      label: AUDIT_FIELD_LABELS[field] ?? field,
      from: formatAuditValue(field, old?.[field]),
      to: formatAuditValue(field, current?.[field]),
    }));
}

const isMissing = (value: unknown) => value === undefined || value === null || value === "";

const isEmptyList = (value: unknown) => Array.isArray(value) && value.length === 0;

/** Whether the log has nothing to tell when a field goes from one value to the other. */
export function auditValuesEqual(a: unknown, b: unknown): boolean {
  const [left, right] = [a, b].map((value) => (isMissing(value) || isEmptyList(value) ? "" : value));
  if (left === right) return true;
  if (typeof left === "boolean" || typeof right === "boolean") return Boolean(left) === Boolean(right);
  if (typeof left !== "object" || typeof right !== "object") return false;
  try {
    // The service may give a record back with its fields in another order.
    return canonicalJson(left) === canonicalJson(right);
  } catch {
    return false;
  }
}

/** One side of a change, as the log shows it. */
export function formatAuditValue(field: string, value: unknown): string {
  if (field === "invoiceStatus") return labelOf(INVOICE_STATUS_LABELS, value || "none");
  if (field === "level") return labelOf(CUSTOMER_LEVEL_LABELS, value || "normal");
  if (field === "auditStatus") return labelOf(AUDIT_STATUS_LABELS, value, EMPTY);
  if (field === "role") return value === "owner" ? "管理员" : "员工";
  if (field === "caps" && (isMissing(value) || isEmptyList(value))) return "默认";
  if (field === "tags") return (Array.isArray(value) && value.filter(Boolean).join("、")) || EMPTY;
  if (isMissing(value)) return EMPTY;
  if (typeof value === "boolean") return value ? "是" : "否";
  if (typeof value === "number" && AUDIT_PRICE_FIELDS.has(field)) return formatQty(value);
  if (typeof value === "number")
    return AUDIT_MONEY_FIELDS.has(field) ? formatFixed(roundMoney(value)) : String(roundMoney(value));
  if (Array.isArray(value)) return `${value.length} 项`;
  return typeof value === "object" ? "（已改动）" : String(value);
}
