import type { AuditChange, AuditEntry } from "../../core/records/audit";
import {
  ACCOUNT_KINDS,
  type AuditEntity,
  labelOf,
  PERFORMANCE_LABELS,
  QUOTE_STATUS_LABELS,
} from "../../core/vocabulary";

// Some entries keep the program's own names for fields and values, which the service goes by.

const FIELDS: Readonly<Record<string, string>> = { prepayAmount: "预存抵扣", terms: "条款" };

/** By the field as entries name it. */
const VALUES: Partial<Record<AuditEntity, Readonly<Record<string, Readonly<Record<string, string>>>>>> = {
  quote: { 状态: QUOTE_STATUS_LABELS },
  product: { 绩效方式: PERFORMANCE_LABELS },
  account: { 账户类型: ACCOUNT_KINDS },
};

/** A change as entries sum it up. */
export const describeChange = ({ label, from, to }: AuditChange) => `${label} ${from} → ${to}`;

/** The entries in the words of the shop. */
export const wordChanges = (entries: readonly AuditEntry[]): readonly AuditEntry[] =>
  entries.map((entry) => {
    const { entity, changes = [] } = entry;
    const isWorded = ({ label }: AuditChange) => !Object.hasOwn(FIELDS, label) && !VALUES[entity]?.[label];
    if (changes.every(isWorded)) return entry;
    let { summary } = entry;
    const worded = changes.map((change) => {
      const values = VALUES[entity]?.[change.label] ?? {};
      const [from, to] = [labelOf(values, change.from), labelOf(values, change.to)];
      const read = { label: labelOf(FIELDS, change.label), from, to };
      summary = summary.replace(describeChange(change), () => describeChange(read));
      return read;
    });
    return { ...entry, summary, changes: worded };
  });
