import { AUDIT_FIELD_LABELS } from "../../core/auditFields";
import { fieldRightsOf } from "../../core/figureRights";
import type { PageKey } from "../../core/pageTitles";
import type { AuditChange, AuditEntry } from "../../core/records/audit";
import type { AuditEntity, CapKey } from "../../core/vocabulary";
import { mayOpen } from "../../parts/navigation";
import { describeChange } from "./wordChanges";

/** The right that opens a kind of record; those without one are open to everybody. */
const RECORD_CAPS: Partial<Record<AuditEntity, CapKey>> = {
  purchase: "viewPurchases",
  supplier: "viewPurchases",
  expense: "viewExpenses",
  income: "viewIncomes",
  product: "manageProducts",
  customer: "viewCustomers",
  prepay: "managePrepay",
  account: "viewAccounts",
  user: "manageUsers",
};

/** The right to a field by what the log calls it, where the rest of its record is open to more people. */
const fieldCapsOf = (entity: AuditEntity): Readonly<Record<string, CapKey | undefined>> =>
  Object.fromEntries(Object.entries(fieldRightsOf(entity)).map(([field, cap]) => [AUDIT_FIELD_LABELS[field], cap]));

/** What of the stored log a user may read: the right to the log opens no page and no figure that other rights hide. */
export function seenEntries(entries: readonly AuditEntry[], can: (cap: CapKey) => boolean): readonly AuditEntry[] {
  const isOpen = ({ entity, undo }: AuditEntry) => {
    const cap = RECORD_CAPS[entity];
    // What the assistant drafted is told with the system's entries, and leads to the page of the record to be.
    return (!cap || can(cap)) && (entity !== "system" || !undo || mayOpen(undo.page as PageKey, can));
  };
  return entries.filter(isOpen).map((entry) => {
    const caps = fieldCapsOf(entry.entity);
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
