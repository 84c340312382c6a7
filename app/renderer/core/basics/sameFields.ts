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

/** Whether something else was typed into a field of the form that others have changed as well. */
export const haveBothChanged = <Form extends object>(form: Form, opened: Form, latest: Form): boolean =>
  (Object.keys(form) as (keyof Form)[]).some((field) => {
    const [typed, before, now] = [form[field], opened[field], latest[field]];
    return !isSame(typed, before) && !isSame(now, before) && !isSame(typed, now);
  });

type Entry = object & { id?: string; name?: string; productId?: string };

const isEntryList = (value: unknown): value is Entry[] =>
  Array.isArray(value) && value.every((entry) => typeof entry === "object" && entry !== null);

const keyOf = (entry: Entry) => entry.id ?? entry.name ?? entry.productId ?? canonicalJson(entry);

/** Two people may each add a line of the same name, but not a second price of one product. */
const isLine = ({ id, name }: Entry) => id === undefined && name !== undefined;

/** Whether two people have changed different figures of one line, such as its number and its price. */
function areFiguresApart(own: Entry, before: Entry, other: Entry): boolean {
  const [mine, first, theirs] = [own, before, other] as Record<string, unknown>[];
  const isKept = (field: string) => [mine, theirs].every((entry) => isSame(entry?.[field], first?.[field]));
  const isApart = (field: string) => [first, theirs].some((entry) => isSame(mine?.[field], entry?.[field]));
  const isOneSided = (field: string) => isApart(field) || isSame(theirs?.[field], first?.[field]);
  return isLine(before) && ["name", "unit"].every(isKept) && ["qty", "price", "unitCost"].every(isOneSided);
}

/**
 * What has become of the `opened` entries, each in its place, and what was added to them. Lines have no id: of several with one
 * name those are found first that nobody has changed, and one that was renamed is known by its place.
 */
function compareEntries(opened: readonly Entry[], entries: readonly Entry[]) {
  const left = entries.map((entry, place) => ({ entry, place, key: keyOf(entry), text: canonicalJson(entry) }));
  const known: (Entry | undefined)[] = opened.map(() => undefined);
  const find = (isMeant: (each: (typeof left)[number], before: Entry, place: number) => boolean) => {
    for (const [place, before] of opened.entries()) {
      const index = known[place] ? -1 : left.findIndex((each) => isMeant(each, before, place));
      if (index >= 0) known[place] = left.splice(index, 1)[0]?.entry;
    }
  };
  const texts = opened.map(canonicalJson);
  find(({ text }, _, place) => text === texts[place]);
  find(({ key }, before) => key === keyOf(before));
  find((each, before, place) => isLine(before) && each.place === place);
  return { known, added: left.map(({ entry }) => entry) };
}

/** Of lines that were put together, what follows from their figures: the others stay as they were typed or stored. */
export const finishJoined = <Line extends object>(
  lines: readonly Line[],
  known: readonly Line[],
  finish: (line: Line) => Line,
): Line[] => lines.map((line) => (known.some((each) => isSame(each, line)) ? line : finish(line)));

/** The same for a list: what others have added, changed or removed in it does not go because one entry was typed in. */
function keepTypedEntries(form: readonly Entry[], opened: readonly Entry[], latest: readonly Entry[]): Entry[] {
  const [mine, theirs] = [compareEntries(opened, form), compareEntries(opened, latest)];
  const kept = form.flatMap((entry) => {
    const place = mine.known.indexOf(entry);
    const [before, other] = [opened[place], theirs.known[place]];
    if (before && isSame(entry, before)) return other ?? [];
    return before && other && areFiguresApart(entry, before, other) ? keepTyped(entry, before, other) : entry;
  });
  const isHere = (entry: Entry) =>
    form.some((own) => (isLine(entry) ? isSame(own, entry) : keyOf(own) === keyOf(entry)));
  return [...kept, ...theirs.added.filter((entry) => !isHere(entry))];
}

/** The entries that others have changed and that are not taken over, since they were changed or removed here, too. */
export function replacedEntries(form: readonly Entry[], opened: readonly Entry[], latest: readonly Entry[]): Entry[] {
  const [mine, theirs] = [compareEntries(opened, form), compareEntries(opened, latest)];
  return opened.flatMap((before, place) => {
    const [own, other] = [mine.known[place], theirs.known[place]];
    const isReplaced = other && ![before, own].some((each) => isSame(each, other));
    if (!isReplaced || isSame(own, before)) return [];
    return own && areFiguresApart(own, before, other) ? [] : other;
  });
}

/** Whether a file brings nothing new for a record. When it was changed last does not count. */
export const bringsNothing = <Stored extends { updatedAt: string }>(changed: Stored, before: Stored): boolean =>
  (Object.keys(changed) as (keyof Stored)[]).every(
    (field) => field === "updatedAt" || isSameValue(changed[field], before[field]),
  );
