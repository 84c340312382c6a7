import type { PageKey } from "../core/pageTitles";
import { FIRST_ROUTE, type Go, type PageRoute, placeOf } from "../parts/navigation";
import { createNavigationBroker, type NavigationTarget } from "./navigationBroker";

const ARRIVAL_TIMEOUT_MS = 800;

/** Where a record is written over many minutes. */
const WRITING_PAGES: readonly PageKey[] = ["new", "quoteEdit"];

export interface NavigatorState {
  route: PageRoute;
  /** What waits for the user's answer about the unsaved order or quote: another page, or something that ends this one. */
  leaving: NavigationTarget | (() => void) | null;
  /** Narrow windows keep the menu in a drawer. */
  isDrawerOpen: boolean;
}

/** Holds where the user is, and lets nobody leave an unsaved order or quote without a question. */
export function createNavigator() {
  let state: NavigatorState = { route: FIRST_ROUTE, leaving: null, isDrawerOpen: false };
  let hasUnsaved = false;
  const listeners = new Set<() => void>();

  const set = (change: Partial<NavigatorState>) => {
    state = { ...state, ...change };
    for (const listener of listeners) listener();
  };

  const isWorkAtRisk = () => hasUnsaved && WRITING_PAGES.includes(state.route.name);
  const losesWork: (...to: Parameters<Go>) => boolean = (name, extra) =>
    isWorkAtRisk() && placeOf({ name, ...extra }) !== placeOf(state.route);

  const showPage: Go = (name, extra) => {
    const route = { name, ...extra };
    if (placeOf(route) !== placeOf(state.route)) hasUnsaved = false;
    set({ route, isDrawerOpen: false });
  };
  const ask = (leaving: NavigatorState["leaving"]) => set({ leaving, isDrawerOpen: false });

  const broker = createNavigationBroker({
    timeoutMs: ARRIVAL_TIMEOUT_MS,
    navigate: showPage,
    isDirty: losesWork,
    // The assistant may come while the user is being asked about something else; the user's own wish comes first.
    intercept: (name, extra) => ask(typeof state.leaving === "function" ? state.leaving : { name, extra }),
  });

  const go: Go = (name, extra) => (losesWork(name, extra) ? ask({ name, extra }) : showPage(name, extra));

  /** What was written counts as unsaved until its form is really gone: the way out may fail. */
  const giveUp = () => {
    const { leaving } = state;
    set({ leaving: null });
    if (typeof leaving !== "function") return void broker.confirm(leaving ?? undefined);
    broker.cancel();
    leaving();
  };

  return {
    getState: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },

    go,
    /** For the assistant, which has to know how it ended. */
    broker,

    /** The page tells whether its form holds something that is stored nowhere. */
    setUnsaved(unsaved: boolean) {
      hasUnsaved = unsaved;
      // It was saved while the user was being asked: nothing is left to give up.
      if (!unsaved && state.leaving) giveUp();
    },
    isWorkAtRisk,

    /** Does what ends the present page: at once, or when the user has given up what is unsaved. */
    leaveFor: (action: () => void) => (isWorkAtRisk() ? ask(action) : action()),

    /** "放弃并离开" */
    giveUp,

    /** "继续填写" */
    stay() {
      set({ leaving: null });
      broker.cancel();
    },

    /** The shop has changed: its records are not those of the shop before. */
    leaveRecord() {
      if (state.route.id) showPage(FIRST_ROUTE.name);
    },

    openDrawer: () => set({ isDrawerOpen: true }),
    closeDrawer: () => set({ isDrawerOpen: false }),
  };
}

export type Navigator = ReturnType<typeof createNavigator>;
