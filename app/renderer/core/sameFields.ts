import { canonicalJson } from "./canonicalJson";

/** Texts are equal but for blanks around them; what a record of an older program lacks equals an empty value. */
function isSameValue(value: unknown, before: unknown): boolean {
  if (Object.is(value, before)) return true;
  if (typeof value === "string" && typeof before === "string") return value.trim() === before.trim();
  if (typeof value === "object" && value && before) return canonicalJson(value) === canonicalJson(before);
  return !value && before === undefined;
}

/** Whether a file brings nothing new for a record. When it was changed last does not count. */
export const bringsNothing = <Stored extends { updatedAt: string }>(changed: Stored, before: Stored): boolean =>
  (Object.keys(changed) as (keyof Stored)[]).every(
    (field) => field === "updatedAt" || isSameValue(changed[field], before[field]),
  );
