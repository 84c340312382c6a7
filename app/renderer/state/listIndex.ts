import { listChange } from "../core/basics/listChange";
import type { StoredRecord } from "../core/records/common";

export type RecordList = readonly StoredRecord[];
type Index = Map<string | undefined, StoredRecord>;

/**
 * Finds the records of a list by their ids, or by the numbers of documents. Saving asks several times, and to go through tens
 * of thousands would take longer than all else that it does.
 */
export function createListIndex(textOf: (record: StoredRecord) => string | undefined) {
  const indexes = new WeakMap<RecordList, Index>();
  const note = (index: Index, records: RecordList) => {
    for (const record of records) index.set(textOf(record), record);
    return index;
  };
  return {
    /** Made when a list is first searched. */
    of(list: RecordList): ReadonlyMap<string | undefined, StoredRecord> {
      const index = indexes.get(list) ?? note(new Map(), list);
      indexes.set(list, index);
      return index;
    },
    /** What is known of the list serves the one that takes its place: mostly a single record differs. */
    handOn(list: RecordList, next: RecordList): void {
      const index = indexes.get(list);
      if (!index || next.length === 0) return;
      indexes.delete(list);
      const { start, end, knownEnd } = listChange(next, list);
      for (const record of list.slice(start, knownEnd)) index.delete(textOf(record));
      indexes.set(next, note(index, next.slice(start, end)));
    },
  };
}
