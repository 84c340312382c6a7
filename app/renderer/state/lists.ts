import { listChange } from "../core/basics/listChange";
import { compareTexts, compareZh } from "../core/basics/texts";
import type { StoredRecord } from "../core/records/common";
import type { ListName, RecordLists } from "./appState";

// Lists are never changed in place: every change hands out a new one, so that views can compare by identity.

type Compare<Item> = (a: Item, b: Item) => number;

/** An import makes all its records in one moment: their ids follow each other, too. */
const newestFirst: Compare<{ createdAt: string; id: string }> = (a, b) =>
  compareTexts(b.createdAt, a.createdAt) || compareTexts(b.id, a.id);

/** Lists of other kinds have their newest records first. */
const OWN_ORDERS: { readonly [Name in ListName]?: Compare<RecordLists[Name][number]> } = {
  accounts: (a, b) => a.sortOrder - b.sortOrder || compareTexts(a.createdAt, b.createdAt),
  // A new package begins with the first ones, and the shop's own firm was the first.
  bidSubjects: (a, b) => compareTexts(a.createdAt, b.createdAt),
  // As price lists have them; of equals it is the shop's own one that is meant.
  products: (a, b) => Number(a.builtin ?? false) - Number(b.builtin ?? false) || compareZh(a.code, b.code),
};

/** The list, which is in order, with the record where it belongs: before those that are equal. */
function insert<Item>(list: readonly Item[], record: Item, compare: Compare<Item>): Item[] {
  let [low, high] = [0, list.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (compare(list[middle] as Item, record) < 0) low = middle + 1;
    else high = middle;
  }
  // A copy that grows afterwards is copied once more: with tens of thousands of records a save would take longer.
  return list.slice(0, low).concat(record, list.slice(low));
}

// Each list holds records of its own kind, which the types cannot follow through the table.
const orderOf = (name: ListName) => (OWN_ORDERS[name] ?? newestFirst) as unknown as Compare<StoredRecord>;

/**
 * The list in the order that it always has. Loaded, saved and pulled records come in different ones, and what a page
 * takes first must be the same after the next start and on every computer. `known` is the list that it takes the place of,
 * which is in order: another computer has changed a few records among tens of thousands.
 */
export function inListOrder<Name extends ListName>(
  name: Name,
  list: RecordLists[Name],
  known: RecordLists[Name],
): RecordLists[Name] {
  const compare = orderOf(name);
  const records: readonly StoredRecord[] = list;
  const { start, end } = listChange(records, known);
  const isInOrder = records.slice(Math.max(0, start - 1), end + 1).every((record, index, part) => {
    const before = part[index - 1];
    return !before || compare(before, record) <= 0;
  });
  if (isInOrder) return list;
  if (end - start === 1) {
    const others = [...records.slice(0, start), ...records.slice(end)];
    return insert(others, records[start] as StoredRecord, compare) as unknown as RecordLists[Name];
  }
  const sorted = [...records];
  // The database gives the oldest first: turned round they are nearly in order, and those of one moment the newest first.
  const [first, last] = [records[0], records.at(-1)];
  if (first && last && compare(first, last) > 0) sorted.reverse();
  return sorted.sort(compare) as unknown as RecordLists[Name];
}

/** The list with one record more, or with that one in place of `old`, in the order that it always has. */
export function placeRecord(
  name: ListName,
  list: readonly StoredRecord[],
  record: StoredRecord,
  old: StoredRecord | undefined,
): readonly StoredRecord[] {
  const compare = orderOf(name);
  if (old && compare(old, record) === 0) {
    const next = list.slice();
    next[list.indexOf(old)] = record;
    return next;
  }
  return insert(old ? list.filter((other) => other !== old) : list, record, compare);
}

/** Exchanges every record that the list knows and adds the others at the end, in their order. */
export function mergeRecords<Item extends StoredRecord>(
  list: readonly Item[],
  records: readonly Item[],
): readonly Item[] {
  if (records.length === 0) return list;
  const incoming = new Map(records.map((record) => [record.id, record]));
  const next = list.map((item) => {
    const record = incoming.get(item.id);
    if (!record) return item;
    incoming.delete(item.id);
    return record;
  });
  return [...next, ...incoming.values()];
}

export function removeRecords<Item extends StoredRecord>(
  list: readonly Item[],
  ids: ReadonlySet<string>,
): readonly Item[] {
  return list.some((item) => ids.has(item.id)) ? list.filter((item) => !ids.has(item.id)) : list;
}
