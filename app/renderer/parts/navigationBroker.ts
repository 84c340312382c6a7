import type { PageKey } from "../core/pageTitles";
import type { RouteExtra } from "./navigation";

// How the assistant moves the user: it must know whether the page really opened, and whether the user stayed.

export type NavigationResult =
  { ok: true; route: PageKey } | { ok: false; reason: "blocked-by-dirty" | "timeout" | "unavailable" };

export interface NavigationTarget {
  name: PageKey;
  extra?: RouteExtra;
}

/** What the user answered about an unsaved order, and where the way led or would have led. */
export interface NavigationDecision {
  kind: "confirm" | "cancel";
  target: NavigationTarget | null;
}

interface BrokerOptions {
  timeoutMs: number;
  /** Switches the page without asking. */
  navigate(page: PageKey, extra?: RouteExtra): void;
  /** Whether going there would lose an unsaved order. */
  isDirty(page: PageKey, extra?: RouteExtra): boolean;
  /** Asks the user about the unsaved order. */
  intercept(page: PageKey, extra?: RouteExtra): void;
}

const refuse = (reason: "blocked-by-dirty" | "timeout" | "unavailable"): NavigationResult => ({ ok: false, reason });

/** Switches pages and tells whether they arrived. A way that would lose an unsaved order waits for the user's answer. */
export function createNavigationBroker({ timeoutMs, navigate, isDirty, intercept }: BrokerOptions) {
  const waits = new Set<{ name: PageKey; finish(result: NavigationResult): void }>();
  let intercepted: NavigationTarget | null = null;

  const takeIntercepted = () => {
    const target = intercepted;
    intercepted = null;
    return target;
  };

  const open = ({ name, extra }: NavigationTarget) =>
    new Promise<NavigationResult>((resolve) => {
      const finish = (result: NavigationResult) => {
        clearTimeout(timer);
        waits.delete(wait);
        resolve(result);
      };
      const wait = { name, finish };
      const timer = setTimeout(() => finish(refuse("timeout")), timeoutMs);
      waits.add(wait);
      try {
        navigate(name, extra);
      } catch (error) {
        console.error("[navigation]", error);
        finish(refuse("unavailable"));
      }
    });

  return {
    losesWork: isDirty,

    async go(name: PageKey, extra?: RouteExtra): Promise<NavigationResult> {
      intercepted = isDirty(name, extra) ? { name, extra } : null;
      if (!intercepted) return open({ name, extra });
      intercept(name, extra);
      return refuse("blocked-by-dirty");
    },

    /** The page is shown. */
    arrive(page: PageKey): void {
      for (const { name, finish } of [...waits]) if (name === page) finish({ ok: true, route: page });
    },

    /** The user gives the order up: goes where the way was intercepted, else to the given place. */
    async confirm(fallback?: NavigationTarget): Promise<NavigationResult> {
      const target = takeIntercepted() ?? fallback;
      if (!target) return refuse("unavailable");
      const result = await open(target);
      emitNavigationDecision({ kind: result.ok ? "confirm" : "cancel", target });
      return result;
    },

    /** The user stays. */
    cancel: () => emitNavigationDecision({ kind: "cancel", target: takeIntercepted() }),

    pending: () => intercepted && { ...intercepted },
  };
}

interface InstalledBroker {
  request(page: PageKey, extra?: RouteExtra): Promise<NavigationResult>;
  losesWork(page: PageKey, extra?: RouteExtra): boolean;
}

let installed: InstalledBroker | null = null;

/** The frame installs its broker while it is shown. */
export function setNavigationBroker(broker: InstalledBroker | null): void {
  installed = broker;
}

/** Takes the user to a page on the assistant's behalf. Never fails. */
export async function requestNavigation(page: PageKey, extra?: RouteExtra): Promise<NavigationResult> {
  try {
    return (await installed?.request(page, extra)) ?? refuse("unavailable");
  } catch {
    return refuse("unavailable");
  }
}

/** Whether the user would be asked about unsaved work on the way there. */
export const wouldLoseWork = (page: PageKey, extra?: RouteExtra) => installed?.losesWork(page, extra) ?? false;

/** The result in the words of the assistant's actions. */
export function navigationOutcome(result: NavigationResult): "done" | "intercepted" | "timeout" {
  if (result.ok) return "done";
  return result.reason === "blocked-by-dirty" ? "intercepted" : "timeout";
}

type DecisionListener = (decision: NavigationDecision) => void;

const decisionListeners = new Set<DecisionListener>();

/** Calls the listener with every answer about an unsaved order; the result ends that. */
export function onNavigationDecision(listener: DecisionListener): () => void {
  decisionListeners.add(listener);
  return () => {
    decisionListeners.delete(listener);
  };
}

export function emitNavigationDecision(decision: NavigationDecision): void {
  for (const listener of [...decisionListeners]) {
    try {
      listener(decision);
    } catch (error) {
      console.error("[navigation]", error);
    }
  }
}
