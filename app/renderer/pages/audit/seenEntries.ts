import { AUDIT_FIELD_LABELS } from "../../core/auditFields";
import type { AuditChange, AuditEntry } from "../../core/records/audit";
import type { AuditEntity, CapKey } from "../../core/vocabulary";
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

const label = (field: string) => AUDIT_FIELD_LABELS[field] ?? field;

/** The right that shows a field where the rest of its record is open to more people. */
const FIELD_CAPS: Partial<Record<AuditEntity, Readonly<Record<string, CapKey>>>> = {
  order: { [label("costAmount")]: "viewCost" },
  product: {
    [label("cost")]: "viewCost",
    [label("perfType")]: "viewPerformance",
    [label("perfValue")]: "viewPerformance",
  },
  customer: {
    [label("discountRate")]: "viewProfit",
    [label("creditLimit")]: "viewProfit",
    [label("creditDays")]: "viewProfit",
  },
};

/** What of the stored log a user may read: the right to the log opens no page and no figure that other rights hide. */
export function seenEntries(entries: readonly AuditEntry[], can: (cap: CapKey) => boolean): readonly AuditEntry[] {
  const isOpen = ({ entity }: AuditEntry) => {
    const cap = RECORD_CAPS[entity];
    return !cap || can(cap);
  };
  return entries.filter(isOpen).map((entry) => {
    const caps = FIELD_CAPS[entry.entity] ?? {};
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
