import type { StoredRecord } from "../core/records/common";
import type { SyncEntity } from "../core/records/sync";
import { type AppState, ENTITY_LISTS, initialState, LIST_NAMES } from "./appState";
import { inListOrder } from "./lists";

type RecordList = readonly StoredRecord[];

/** Holds the one state of the window. Every change replaces it, then tells the listeners. */
export interface StateHub {
  readonly state: AppState;
  set(change: Partial<AppState>): void;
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

  const set = (given: Partial<AppState>) => {
    const change = { ...given };
    for (const name of LIST_NAMES) {
      const list = change[name];
      if (list && list !== state[name]) Object.assign(change, { [name]: inListOrder(name, list, state[name]) });
    }
    const keys = Object.keys(change) as (keyof AppState)[];
    if (keys.every((key) => Object.is(state[key], change[key]))) return;
    state = { ...state, ...change };
    for (const listener of listeners) listener();
  };

  return {
    get state() {
      return state;
    },
    set,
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
