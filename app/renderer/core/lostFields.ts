import { AUDIT_FIELD_LABELS } from "./auditFields";

/** What an empty cell of a list leaves in a field that is never empty. */
const PLAIN_VALUES: Readonly<Record<string, unknown>> = {
  level: "normal",
  discountRate: 100,
  category: "其他服务",
  unit: "个",
  perfType: "none",
};

interface Stored {
  id: string;
  name?: string;
}

/** Whether a field tells something: that a record is out of use is told by no lost text or figure. */
const isFilled = (field: string, value: unknown) => Boolean(value) && value !== true && value !== PLAIN_VALUES[field];

/** The fields that changed records no longer have, by their names, and of how many records each. */
export function countLostFields(
  changed: readonly Stored[],
  stored: readonly Stored[],
): [name: string, count: number][] {
  const before = new Map(stored.map((record) => [record.id, record]));
  const counts = new Map<string, number>();
  for (const record of changed) {
    for (const [field, value] of Object.entries(before.get(record.id) ?? {})) {
      const name = AUDIT_FIELD_LABELS[field];
      if (!name || !isFilled(field, value) || isFilled(field, record[field as keyof Stored])) continue;
      counts.set(name, (counts.get(name) ?? 0) + 1);
    }
  }
  return [...counts];
}

/** The records that get another name: two computers of a shop number their own goods alike. */
export function listRenamed(changed: readonly Stored[], stored: readonly Stored[]): [from: string, to: string][] {
  const names = new Map(stored.map(({ id, name }) => [id, name]));
  return changed.flatMap(({ id, name }) => {
    const old = names.get(id);
    return old && name && old !== name ? [[old, name]] : [];
  });
}
