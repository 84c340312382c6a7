import { type AppState, initialState, type ListName, type RecordLists } from "./appState";

/** Holds the one state of the window. Every change replaces it, then tells the listeners. */
export interface StateHub {
  readonly state: AppState;
  set(change: Partial<AppState>): void;
  /** Applies a change to the list as it is at this moment, so that overlapping operations don't undo each other. */
  updateList<Name extends ListName>(name: Name, change: (list: RecordLists[Name]) => RecordLists[Name]): void;
  /** Calls the listener after every change; the result takes it away again. */
  subscribe(listener: () => void): () => void;
}

export function createStateHub(): StateHub {
  let state = initialState();
  const listeners = new Set<() => void>();

  const set = (change: Partial<AppState>) => {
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
    updateList(name, change) {
      set({ [name]: change(state[name]) });
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}
