import { createContext, type ReactNode, useContext, useEffect, useState, useSyncExternalStore } from "react";
import { type AppStore, type AppStoreHandle, createAppStore } from "./appStore";

export const AppContext = createContext<AppStoreHandle | null>(null);

/** Holds the one app state for the life of the window. */
export function AppProvider({ children }: { children: ReactNode }) {
  const [store] = useState(createAppStore);
  useEffect(() => store.start(), [store]);
  return <AppContext.Provider value={store}>{children}</AppContext.Provider>;
}

/** The shop's records and every operation on them. A view is drawn anew when a member changes that it has read. */
export function useApp(): AppStore {
  const store = useContext(AppContext);
  if (!store) throw new Error("useApp 必须在 AppProvider 内使用");
  const [getView] = useState(() => trackReads(store));
  return useSyncExternalStore(store.subscribe, getView);
}

/** Gives the same view of the store until something changes that was read from one of its views. */
function trackReads({ getSnapshot }: AppStoreHandle): () => AppStore {
  const read = new Map<keyof AppStore, unknown>();
  const createView = () =>
    new Proxy({} as AppStore, {
      get(_, key: keyof AppStore) {
        const value = getSnapshot()[key];
        read.set(key, value);
        return value;
      },
    });
  let view = createView();
  return () => {
    const snapshot = getSnapshot();
    const isChanged = [...read].some(([key, value]) => !Object.is(snapshot[key], value));
    if (isChanged) {
      read.clear();
      view = createView();
    }
    return view;
  };
}
