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
  const typed = Object.entries(form).filter(
    ([field, value]) => canonicalJson(value) !== canonicalJson(opened[field as keyof Form]),
  );
  return { ...latest, ...Object.fromEntries(typed) };
}

/** Whether a file brings nothing new for a record. When it was changed last does not count. */
export const bringsNothing = <Stored extends { updatedAt: string }>(changed: Stored, before: Stored): boolean =>
  (Object.keys(changed) as (keyof Stored)[]).every(
    (field) => field === "updatedAt" || isSameValue(changed[field], before[field]),
  );
