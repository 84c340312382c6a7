import { useSyncExternalStore } from "react";

/** A state that lives outside the drawing: what runs on its own reads it as it is, views follow a part of it. */
export interface Store<State> {
  readonly state: State;
  set(change: Partial<State>): void;
  /** Calls the listener after every change; the result takes it away again. */
  subscribe(listener: () => void): () => void;
}

export function createStore<State extends object>(first: State): Store<State> {
  let state = first;
  const listeners = new Set<() => void>();
  return {
    get state() {
      return state;
    },
    set(change) {
      const keys = Object.keys(change) as (keyof State)[];
      if (keys.every((key) => Object.is(state[key], change[key]))) return;
      state = { ...state, ...change };
      for (const listener of [...listeners]) listener();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

/** A part of the state. The view is drawn anew when it changes, so it must not be made anew each time. */
export const usePart = <State, Part>(store: Store<State>, part: (state: State) => Part): Part =>
  useSyncExternalStore(store.subscribe, () => part(store.state));
