/*
 * Holds the session state in a closure and replaces it with a new object on every change, then
 * calls the listeners synchronously; edits to files go through the same `change`.
 */
import { EMPTY_STATE, type ExtractFileEntry, type ExtractState } from "./extractState";

/** The one state of a reading, and every way to change it. */
export interface SessionStore {
  get(): ExtractState;
  subscribe(listener: () => void): () => void;
  change(next: Partial<ExtractState>): void;
  changeFiles(edit: (entry: ExtractFileEntry) => ExtractFileEntry): void;
  changeFile(id: string, next: Partial<ExtractFileEntry>): void;
}

export function createSessionStore(): SessionStore {
  let state = EMPTY_STATE;
  const listeners = new Set<() => void>();
  const change = (next: Partial<ExtractState>) => {
    state = { ...state, ...next };
    // Runs over a copy, so a listener that subscribes or unsubscribes meanwhile does not alter
    // this round.
    for (const listener of [...listeners]) listener();
  };
  const changeFiles: SessionStore["changeFiles"] = (edit) => change({ files: state.files.map(edit) });
  return {
    get: () => state,
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    change,
    changeFiles,
    // An unknown id changes no entry, but the listeners are still called.
    changeFile: (id, next) => changeFiles((entry) => (entry.id === id ? { ...entry, ...next } : entry)),
  };
}
