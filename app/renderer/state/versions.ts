import { makeVersionKey } from "../cloud/shopCache";
import type { StoreName } from "../core/records/stores";
import type { SyncedStore } from "../core/syncEntities";
import { getAllRecords } from "../local/database";

/** The service's version of every mirrored record that this device has seen. */
export interface RecordVersions {
  /** The version to base a change on: 0 for a record that the service has never stored. */
  known(store: SyncedStore, id: string): Promise<number>;
  /** The same as far as it is at hand, without reading the store. */
  seen(store: SyncedStore, id: string): number;
  set(store: SyncedStore, id: string, version: number): void;
  /** Takes the versions of all records of a store. */
  remember(store: SyncedStore, records: readonly { id: string; version?: number }[]): void;
  forgetAll(): void;
}

export function createRecordVersions(): RecordVersions {
  const versions = new Map<string, number>();
  const loaded = new Set<StoreName>();

  const set: RecordVersions["set"] = (store, id, version) => versions.set(makeVersionKey(store, id), version);
  const seen: RecordVersions["seen"] = (store, id) => versions.get(makeVersionKey(store, id)) ?? 0;

  return {
    set,
    seen,
    async known(store, id) {
      if (!loaded.has(store) && !versions.has(makeVersionKey(store, id))) {
        const records: readonly { id: string; version?: number }[] = await getAllRecords(store);
        loaded.add(store);
        // What came in while the store was read is newer.
        for (const record of records) {
          if (!versions.has(makeVersionKey(store, record.id))) set(store, record.id, record.version ?? 0);
        }
      }
      return seen(store, id);
    },
    remember(store, records) {
      for (const record of records) set(store, record.id, record.version ?? 0);
      loaded.add(store);
    },
    forgetAll() {
      versions.clear();
      loaded.clear();
    },
  };
}
