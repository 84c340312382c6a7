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

export const isSame = (one: unknown, other: unknown) => canonicalJson(one) === canonicalJson(other);

type Entry = object & { id?: string; name?: string; productId?: string };

const isEntryList = (value: unknown): value is Entry[] =>
  Array.isArray(value) && value.every((entry) => typeof entry === "object" && entry !== null);

/** Entries by what tells each from the others. Lines have no id: the first of a name stays that line, whatever it costs. */
function byKey(entries: readonly Entry[]): Map<string, Entry> {
  const keyed = new Map<string, Entry>();
  for (const entry of entries) {
    const { id, name, productId } = entry;
    const key = id ?? name ?? productId ?? canonicalJson(entry);
    let number = 1;
    while (keyed.has(`${number} ${key}`)) number++;
    keyed.set(`${number} ${key}`, entry);
  }
  return keyed;
}

/** The same for a list: what others have added, changed or removed in it does not go because one entry was typed in. */
function keepTypedEntries(form: readonly Entry[], opened: readonly Entry[], latest: readonly Entry[]): Entry[] {
  const [before, now] = [byKey(opened), byKey(latest)];
  const mine = byKey(form);
  const kept = [...mine].flatMap(([key, entry]) =>
    before.has(key) && isSame(entry, before.get(key)) ? (now.get(key) ?? []) : entry,
  );
  // Two people may each add a line of the same name, but not a second price of one product.
  const isLine = ({ id, name }: Entry) => id === undefined && name !== undefined;
  const isHere = ([key, entry]: [string, Entry]) =>
    isLine(entry) ? form.some((own) => isSame(own, entry)) : mine.has(key);
  return [...kept, ...[...now].flatMap((each) => (before.has(each[0]) || isHere(each) ? [] : each[1]))];
}

/** The entries that others have changed and that are not taken over, since they were changed or removed here, too. */
export function replacedEntries(form: readonly Entry[], opened: readonly Entry[], latest: readonly Entry[]): Entry[] {
  const [mine, before] = [byKey(form), byKey(opened)];
  return [...byKey(latest)].flatMap(([key, entry]) => {
    const isReplaced = ![before, mine].some((others) => isSame(others.get(key), entry));
    return before.has(key) && isReplaced && !isSame(mine.get(key), before.get(key)) ? entry : [];
  });
}

/** Whether a file brings nothing new for a record. When it was changed last does not count. */
export const bringsNothing = <Stored extends { updatedAt: string }>(changed: Stored, before: Stored): boolean =>
  (Object.keys(changed) as (keyof Stored)[]).every(
    (field) => field === "updatedAt" || isSameValue(changed[field], before[field]),
  );
