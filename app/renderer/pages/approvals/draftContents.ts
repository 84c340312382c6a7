import { formatAuditValue } from "../../core/audit";
import { AUDIT_FIELD_LABELS } from "../../core/auditFields";
import type { AuditChange } from "../../core/records/audit";
import type { Order } from "../../core/records/order";

// What a draft would write, as the log of whoever asked tells it.

export interface DraftContent extends AuditChange {
  /** What stands in the order by now, where that is no longer what the draft was made from. */
  now?: string;
}

/** Somebody may have changed the order since the draft was put before the owner. */
export function withPresentValues(changes: readonly AuditChange[], order: Order | undefined): readonly DraftContent[] {
  if (!order) return changes;
  const fields = Object.entries(order);
  return changes.map((change) => {
    const [field, value] = fields.find(([key]) => AUDIT_FIELD_LABELS[key] === change.label) ?? [];
    // An empty field may be missing, and of some values the service hides a part.
    const now = formatAuditValue(field ?? "", value);
    return now === change.from || change.from.includes("**") ? change : { ...change, now };
  });
}

const labels = (keys: readonly string[], ...others: string[]) => [
  ...keys.flatMap((key) => AUDIT_FIELD_LABELS[key] ?? []),
  ...others,
];
const WHOM = labels(["customerName", "name", "payee"]);
const WHAT = labels(["taskName", "category"]);
const SUM = labels(["amount", "price"], "应收合计", "报价合计");

/** By what the owner tells one draft from another in the list: for whom it is, and what it changes or comes to. */
export function draftGist(contents: readonly DraftContent[]): { whom: string; what: string } {
  const find = (among: readonly string[]) => contents.find(({ label }) => among.includes(label))?.to ?? "";
  const changed = contents.filter(({ from }) => from).map(({ label, from, to }) => `${label} ${from} → ${to}`);
  const sum = find(SUM);
  const what = changed.length > 0 ? changed : [find(WHAT), sum && `${sum} 元`];
  return { whom: changed.length > 0 ? "" : find(WHOM), what: what.filter(Boolean).join(" · ") };
}

/** Those that wait beside another one for the same: somebody may have asked twice. */
export function findTwins<
  Log extends { status: string; subject: string; order?: { id: string }; contents: readonly AuditChange[] },
>(logs: readonly Log[]): ReadonlySet<Log> {
  const first = new Map<string, Log>();
  const twins = new Set<Log>();
  for (const log of logs) {
    if (log.status !== "pending" || log.contents.length === 0) continue;
    const text = JSON.stringify([log.subject, log.order?.id, log.contents]);
    const other = first.get(text);
    if (other) twins.add(other).add(log);
    else first.set(text, log);
  }
  return twins;
}
