import { AUDIT_ENTITY_PAGES, AUDIT_FIELD_LABELS } from "../../core/auditFields";
import { fieldRightsOf, SUM_RIGHTS } from "../../core/figureRights";
import type { PageKey } from "../../core/pageTitles";
import type { AuditChange, AuditEntry } from "../../core/records/audit";
import type { AuditEntity, CapKey } from "../../core/vocabulary";
import { mayOpen } from "../../parts/navigation";
import { describeChange } from "./wordChanges";

/** The right to a field by what the log calls it, where the rest of its record is open to more people. */
const fieldCapsOf = (entity: AuditEntity): Readonly<Record<string, CapKey | undefined>> =>
  Object.fromEntries(Object.entries(fieldRightsOf(entity)).map(([field, cap]) => [AUDIT_FIELD_LABELS[field], cap]));

const ENTITIES = Object.keys(AUDIT_ENTITY_PAGES) as AuditEntity[];

/** What the assistant drafted is told with the system's entries, and leads to the page of the record to be. */
const recordOf = ({ entity, undo }: AuditEntry): AuditEntity =>
  (entity === "system" && undo && ENTITIES.find((each) => AUDIT_ENTITY_PAGES[each] === undo.page)) || entity;

const hideSums = (text: string) => text.replace(/\d[\d,]*\.\d{2,}/g, "***");
const hideChanges = (changes: readonly AuditChange[] | undefined) =>
  changes?.map(({ label, from, to }) => ({ label, from: hideSums(from), to: hideSums(to) }));

/** The entry without its sums: those of all orders come to the turnover. */
const withoutSums = (entry: AuditEntry): AuditEntry => ({
  ...entry,
  summary: hideSums(entry.summary),
  changes: hideChanges(entry.changes),
  undoBefore: hideChanges(entry.undoBefore),
  undoAfter: hideChanges(entry.undoAfter),
});

/**
 * What of the stored log a user may read: the right to the log opens no page and no figure that other rights hide. Sums stand
 * only with the orders that the user `sees`.
 */
export function seenEntries(
  entries: readonly AuditEntry[],
  can: (cap: CapKey) => boolean,
  sees: (orderId: string) => boolean,
): readonly AuditEntry[] {
  const isOpen = ({ entity, undo }: AuditEntry) => {
    const page = entity === "system" && undo ? (undo.page as PageKey) : AUDIT_ENTITY_PAGES[entity];
    // Prepaid money stands on the customers' page, behind a right of its own.
    return mayOpen(page, can) && (entity !== "prepay" || can("managePrepay"));
  };
  const hidesSums = ({ entity, entityId }: AuditEntry) =>
    entity === "order" && !can(SUM_RIGHTS.revenue) && !sees(entityId);
  return entries.filter(isOpen).map((stored) => {
    const entry = hidesSums(stored) ? withoutSums(stored) : stored;
    const caps = fieldCapsOf(recordOf(entry));
    const isHidden = (change: AuditChange) => {
      const cap = caps[change.label];
      return cap !== undefined && !can(cap);
    };
    const { changes = [], undoBefore = [], undoAfter = [] } = entry;
    if (![...changes, ...undoBefore, ...undoAfter].some(isHidden)) return entry;
    const hidden = new Set(changes.filter(isHidden).map(describeChange));
    const show = (all: readonly AuditChange[]) => all.filter((change) => !isHidden(change));
    return {
      ...entry,
      summary: entry.summary
        .split("；")
        .filter((text) => !hidden.has(text))
        .join("；"),
      changes: show(changes),
      undoBefore: show(undoBefore),
      undoAfter: show(undoAfter),
    };
  });
}
