import { formatAuditValue } from "../../core/audit";
import { AUDIT_FIELD_LABELS } from "../../core/auditFields";
import { formatFixed, toNumber } from "../../core/basics/numbers";
import { asObject, asText } from "../../core/basics/values";
import { fieldRightsOf } from "../../core/figureRights";
import type { AuditChange } from "../../core/records/audit";
import { MONEY_EPSILON } from "../../core/vocabulary";
import type { DiffedDraft } from "./draftDiff";
import { type DraftFieldSpec, getDraftFieldSpecs, getUpdateFieldSpecs, toDraftKind } from "./draftFields";

// A draft may be corrected on its page before it is saved, also one that the owner has approved. What the owner has not
// seen is then told in the log.

/** Where a stored record has a field of the draft under another name. */
const STORED_NAMES: Readonly<Record<string, string>> = { total: "totalAmount" };

const NAMES = ["customerName", "name", "payee"];

const isOtherName = (drafted: string, saved: string) =>
  !saved || (!saved.includes(drafted) && !drafted.includes(saved));

function differs({ key, kind, value }: DraftFieldSpec, saved: unknown): boolean {
  if (value === undefined || value === null || value === "" || saved === undefined) return false;
  if (kind === "money" || kind === "number") return Math.abs(toNumber(value) - toNumber(saved)) > MONEY_EPSILON;
  // The page may complete a name, and write a day or a text in its own way.
  return NAMES.includes(key) && isOtherName(asText(value).trim(), asText(saved).trim());
}

/** What somebody had written since the draft was made, and the draft has taken the place of. */
const describeReplaced = (draft: DiffedDraft, changes: readonly AuditChange[]) =>
  (draft.update?.changes ?? []).flatMap(({ field, before }) => {
    const known = formatAuditValue(field, before);
    const change = changes.find(({ label }) => label === AUDIT_FIELD_LABELS[field]);
    const isNewer = change && change.from !== known && !known.includes("**");
    return isNewer ? `${change.label}换掉了后来写的「${change.from}」` : [];
  });

/** With these words the log begins to tell them. */
export const DEPARTURES = "与店主批准的草稿不同：";

/**
 * How the saved record departs from its draft in sums, number of lines and whom it is for, and what the save replaced
 * that the draft did not know of; empty when it does not. `replaced` is what the save changed.
 */
export function describeDepartures(draft: DiffedDraft, record: object, replaced: readonly AuditChange[] = []): string {
  const saved = asObject(record);
  const kind = toDraftKind(draft.type);
  const rights = fieldRightsOf(kind);
  const specs = draft.update
    ? getUpdateFieldSpecs(draft).specs.map((spec) => ({ ...spec, key: spec.key.replace(/^update\./, "") }))
    : getDraftFieldSpecs(draft.type, draft.payload);
  const changes = specs.flatMap((spec) => {
    const { key, label, value } = spec;
    const stored = saved[STORED_NAMES[key] ?? key];
    if (!differs(spec, stored)) return [];
    // The log is open to more people than some fields are.
    if (rights[key]) return label;
    const show = (each: unknown) => (spec.kind === "money" ? formatFixed(each) : formatAuditValue(key, each));
    return `${label} ${show(value)} → ${show(stored)}`;
  });
  const [drafted, lines] = [asObject(draft.payload).items, saved.items];
  if (!draft.update && Array.isArray(drafted) && Array.isArray(lines) && drafted.length !== lines.length) {
    changes.push(`明细 ${drafted.length} 项 → ${lines.length} 项`);
  }
  changes.push(...describeReplaced(draft, replaced));
  return changes.length > 0 ? DEPARTURES + changes.join("、") : "";
}
