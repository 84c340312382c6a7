import type { StoredRecord } from "../core/records/common";

// Lists are never changed in place: every change hands out a new one, so that views can compare by identity.

/** The list with the record of that id exchanged; a list without it comes back as it was. */
export function replaceRecord<Item extends StoredRecord>(list: readonly Item[], record: Item): readonly Item[] {
  const index = list.findIndex((item) => item.id === record.id);
  if (index < 0) return list;
  const next = list.slice();
  next[index] = record;
  return next;
}

/** Exchanges the record of that id, or adds a new one at the front, where pages show the newest. */
export function putRecordFirst<Item extends StoredRecord>(list: readonly Item[], record: Item): readonly Item[] {
  const next = replaceRecord(list, record);
  return next === list ? [record, ...list] : next;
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
