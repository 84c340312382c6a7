import type { StoredRecord } from "../core/records/common";
import type { SyncEntity } from "../core/records/sync";
import type { EntityRecord } from "../core/syncEntities";
import { type AppState, ENTITY_LISTS, initialState, LIST_NAMES, type ListedEntity } from "./appState";
import { inListOrder, placeRecord } from "./lists";

type RecordList = readonly StoredRecord[];

/** Holds the one state of the window. Every change replaces it, then tells the listeners. */
export interface StateHub {
  readonly state: AppState;
  set(change: Partial<AppState>): void;
  /** The record as the window holds it now. */
  find<Entity extends ListedEntity>(entity: Entity, id: string): EntityRecord<Entity> | undefined;
  /** Puts the record into its list, in place of the one with its id. The audit log has no list. */
  put(entity: SyncEntity, record: StoredRecord): void;
  /**
   * Changes the list of that kind of record as it is at this moment, so that overlapping operations don't undo each
   * other. The audit log has no list.
   */
  updateList(entity: SyncEntity, change: (records: RecordList) => RecordList): void;
  /** Calls the listener after every change; the result takes it away again. */
  subscribe(listener: () => void): () => void;
}

export function createStateHub(): StateHub {
  let state = initialState();
  const listeners = new Set<() => void>();

  /**
   * The records of a list by their ids. Saving looks for one several times, and to go through tens of thousands would take
   * longer than all else that it does. Made when a list is first searched, and handed on to the next one by `put`.
   */
  const indexes = new WeakMap<RecordList, Map<string, StoredRecord>>();
  const indexOf = (list: RecordList) => {
    let byId = indexes.get(list);
    if (byId) return byId;
    byId = new Map();
    for (const record of list) byId.set(record.id, record);
    indexes.set(list, byId);
    return byId;
  };

  const replace = (change: Partial<AppState>) => {
    state = { ...state, ...change };
    for (const listener of listeners) listener();
  };

  const set = (given: Partial<AppState>) => {
    const change = { ...given };
    for (const name of LIST_NAMES) {
      const list = change[name];
      if (list && list !== state[name]) Object.assign(change, { [name]: inListOrder(name, list, state[name]) });
    }
    const keys = Object.keys(change) as (keyof AppState)[];
    if (keys.every((key) => Object.is(state[key], change[key]))) return;
    replace(change);
  };

  return {
    get state() {
      return state;
    },
    set,
    find: <Entity extends ListedEntity>(entity: Entity, id: string) =>
      indexOf(state[ENTITY_LISTS[entity]]).get(id) as EntityRecord<Entity> | undefined,
    put(entity, record) {
      if (entity === "audit_logs") return;
      const name = ENTITY_LISTS[entity];
      const byId = indexOf(state[name]);
      const list = placeRecord(name, state[name], record, byId.get(record.id));
      indexes.delete(state[name]);
      indexes.set(list, byId.set(record.id, record));
      replace({ [name]: list });
    },
    updateList(entity, change) {
      if (entity === "audit_logs") return;
      // A list holds records of its own kind, which the types cannot follow through the table.
      const name = ENTITY_LISTS[entity];
      set({ [name]: change(state[name]) });
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}
