import { FIRST_ROUTE, type Go, type PageRoute, placeOf } from "../parts/navigation";
import { createNavigationBroker, type NavigationTarget } from "../parts/navigationBroker";

const ARRIVAL_TIMEOUT_MS = 800;

export interface NavigatorState {
  route: PageRoute;
  /** What waits for the user's answer about the unsaved work: another page, or something that ends this one. */
  leaving: NavigationTarget | (() => void) | null;
  /** Narrow windows keep the menu in a drawer. */
  isDrawerOpen: boolean;
}

/** Holds where the user is, and lets nobody leave unsaved work without a question. */
export function createNavigator() {
  let state: NavigatorState = { route: FIRST_ROUTE, leaving: null, isDrawerOpen: false };
  let hasUnsavedWork = false;
  let isWorkKept = false;
  const listeners = new Set<() => void>();

  const set = (change: Partial<NavigatorState>) => {
    state = { ...state, ...change };
    for (const listener of listeners) listener();
  };

  const isWorkAtRisk = () => hasUnsavedWork;
  const losesWork: (...to: Parameters<Go>) => boolean = (name, extra) =>
    isWorkAtRisk() && placeOf({ name, ...extra }) !== placeOf(state.route);

  const showPage: Go = (name, extra) => {
    const route = { name, ...extra };
    if (placeOf(route) !== placeOf(state.route)) hasUnsavedWork = false;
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

  /** The work counts as unsaved until its form is really gone: the way out may fail. */
  const giveUpWork = () => {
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

    /** The page tells whether it holds something that is stored nowhere, and whether it offers that again. */
    setUnsavedWork(unsaved: boolean, isKept = false) {
      hasUnsavedWork = unsaved;
      isWorkKept = isKept;
      // It was saved while the user was being asked: nothing is left to give up.
      if (!unsaved && state.leaving) giveUpWork();
    },
    isWorkAtRisk,
    isWorkKept: () => isWorkKept,

    /** Does what ends the present page: at once, or when the user has given the unsaved work up. */
    leaveFor: (action: () => void) => (isWorkAtRisk() ? ask(action) : action()),

    /** "放弃并离开" */
    giveUpWork,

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
