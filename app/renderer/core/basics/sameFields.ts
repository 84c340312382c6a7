import { canonicalJson } from "./canonicalJson";

/** Texts are equal but for blanks around them; what a record of an older program lacks equals an empty value. */
function isSameValue(value: unknown, before: unknown): boolean {
  if (Object.is(value, before)) return true;
  if (typeof value === "string" && typeof before === "string") return value.trim() === before.trim();
  if (typeof value === "object" && value && before) return canonicalJson(value) === canonicalJson(before);
  return !value && before === undefined;
}

/** A form over a newer copy of its record: what was typed stays, all else is as it is stored by now. */
export function keepTyped<Form extends object>(form: Form, opened: Partial<Form>, latest: Form): Form {
  const typed = Object.entries(form).flatMap(([name, value]) => {
    const field = name as keyof Form;
    if (isSame(value, opened[field])) return [];
    const lists = [value, opened[field], latest[field]];
    return [[name, lists.every(isEntryList) ? keepTypedEntries(...(lists as [Entry[], Entry[], Entry[]])) : value]];
  });
  return { ...latest, ...Object.fromEntries(typed) };
}

const isSame = (one: unknown, other: unknown) => canonicalJson(one) === canonicalJson(other);

interface Entry {
  id: string;
}

const isEntryList = (value: unknown): value is Entry[] =>
  Array.isArray(value) && value.every((entry) => typeof (entry as Partial<Entry> | null)?.id === "string");

/** The same for a list: what others have added, changed or removed in it does not go because one entry was typed in. */
function keepTypedEntries(form: readonly Entry[], opened: readonly Entry[], latest: readonly Entry[]): Entry[] {
  const find = (entries: readonly Entry[], { id }: Entry) => entries.find((entry) => entry.id === id);
  const kept = form.flatMap((entry) => {
    const before = find(opened, entry);
    return before && isSame(entry, before) ? (find(latest, entry) ?? []) : entry;
  });
  return [...kept, ...latest.filter((entry) => !find(opened, entry) && !find(form, entry))];
}

/** Whether a file brings nothing new for a record. When it was changed last does not count. */
export const bringsNothing = <Stored extends { updatedAt: string }>(changed: Stored, before: Stored): boolean =>
  (Object.keys(changed) as (keyof Stored)[]).every(
    (field) => field === "updatedAt" || isSameValue(changed[field], before[field]),
  );
