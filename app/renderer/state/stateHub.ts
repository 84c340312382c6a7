import type { StoredRecord } from "../core/records/common";
import type { SyncEntity } from "../core/records/sync";
import type { EntityRecord } from "../core/syncEntities";
import { type AppState, ENTITY_LISTS, initialState, LIST_NAMES, type ListedEntity } from "./appState";
import { createListIndex, type RecordList } from "./listIndex";
import { inListOrder, placeRecord } from "./lists";

/** The documents that carry a number. */
const NUMBERED = ["orders", "quotes", "purchases", "expenses", "incomes", "bidPackages"] as const;

/** Holds the one state of the window. Every change replaces it, then tells the listeners. */
export interface StateHub {
  readonly state: AppState;
  set(change: Partial<AppState>): void;
  /** The record as the window holds it now. */
  find<Entity extends ListedEntity>(entity: Entity, id: string): EntityRecord<Entity> | undefined;
  /** Whether a document of any kind has that number. */
  hasCode(code: string): boolean;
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

  const byId = createListIndex(({ id }) => id);
  const byCode = createListIndex((record: StoredRecord & { code?: string }) => record.code);

  const replace = (change: Partial<AppState>) => {
    const before = state;
    state = { ...before, ...change };
    for (const name of LIST_NAMES) {
      if (state[name] === before[name]) continue;
      for (const index of [byId, byCode]) index.handOn(before[name], state[name]);
    }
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
      byId.of(state[ENTITY_LISTS[entity]]).get(id) as EntityRecord<Entity> | undefined,
    hasCode: (code) => NUMBERED.some((name) => byCode.of(state[name]).has(code)),
    put(entity, record) {
      if (entity === "audit_logs") return;
      const name = ENTITY_LISTS[entity];
      const list = state[name];
      replace({ [name]: placeRecord(name, list, record, byId.of(list).get(record.id)) });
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
