import { createContext, type ReactNode, useContext, useEffect, useState, useSyncExternalStore } from "react";
import { type AppStore, type AppStoreHandle, createAppStore } from "./appStore";

export const AppContext = createContext<AppStoreHandle | null>(null);

/** Holds the one app state for the life of the window. */
export function AppProvider({ children }: { children: ReactNode }) {
  const [store] = useState(createAppStore);
  useEffect(() => store.start(), [store]);
  return <AppContext.Provider value={store}>{children}</AppContext.Provider>;
}

/** The shop's records and every operation on them. */
export function useApp(): AppStore {
  const store = useContext(AppContext);
  if (!store) throw new Error("useApp 必须在 AppProvider 内使用");
  return useSyncExternalStore(store.subscribe, store.getSnapshot);
}
