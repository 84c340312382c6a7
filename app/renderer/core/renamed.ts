import { trimmed } from "./basics/texts";
import { WALK_IN } from "./vocabulary";

const keyOf = (name: string | undefined) => trimmed(name).toLowerCase();

/**
 * Finds a record that was renamed by its name before: what was `written` for it, with its id, keeps that one. A name that
 * somebody has now, or several had, finds nobody.
 */
export function findRenamed<T extends { id: string; name: string }>(
  records: readonly T[],
  written: readonly (readonly [id: string, name: string])[],
) {
  const byId = new Map(records.map((record) => [record.id, record]));
  const taken = new Set(["", WALK_IN, ...records.map(({ name }) => keyOf(name))]);
  const found = new Map<string, Set<T>>();
  for (const [id, writtenName] of written) {
    const record = byId.get(id);
    const name = keyOf(writtenName);
    if (record && !taken.has(name)) found.set(name, (found.get(name) ?? new Set()).add(record));
  }
  return (name: string): T | undefined => {
    const [only, ...others] = found.get(keyOf(name)) ?? [];
    return others.length === 0 ? only : undefined;
  };
}
