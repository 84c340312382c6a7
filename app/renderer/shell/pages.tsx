import type { ComponentType } from "react";
import type { Pieces } from "../core/basics/pieces";
import type { PageKey } from "../core/pageTitles";
import Dashboard from "../pages/dashboard/dashboard.page";
import { mayOpen, type PageProps } from "../parts/navigation";
import type { AppStore, AppStoreHandle } from "../state/appStore";
import { type LateView, lateView } from "../ui/lateView";
import { whenQuiet } from "../ui/whenQuiet";
import type { AssistantProps } from "./frame/AssistantLauncher";
import { rehearse } from "./rehearse";

interface PageModule {
  default: ComponentType<PageProps>;
  /** Works out in pieces what the page has to know of the whole ledger, before anybody opens it. */
  sumAhead?: (app: AppStore) => Pieces;
}

// Every KEY.page.tsx is the page of that key. Only the first page is part of the start.
const files = import.meta.glob<PageModule>(["../pages/**/*.page.tsx", "!../pages/dashboard/dashboard.page.tsx"]);

const keyOf = (path: string) => path.replace(/^.*\/|\.page\.tsx$/g, "");

const loaders = Object.fromEntries(Object.entries(files).map(([path, load]) => [keyOf(path), load]));

const latePages = Object.fromEntries(
  Object.entries(loaders).map(([key, load]) => [key, lateView(async () => (await load()).default)]),
) as Record<PageKey, LateView<PageProps>>;

export const PAGES: Record<PageKey, LateView<PageProps>> = { ...latePages, dashboard: Dashboard };

/** The assistant comes once the window has opened, or when somebody asks for it. */
export const loadAssistant = async (): Promise<ComponentType<AssistantProps>> =>
  (await import("../assistant/panel/AssistantCorner")).Assistant;

const QUIET_MS = 700;

/** What works with the whole ledger, the busiest first. */
const LEDGER_PAGES = [
  "new",
  "orders",
  "customers",
  "products",
  "receivables",
  "accounts",
  "invoices",
  "reports",
] as const;

/**
 * Loads the pages while nothing else is going on, the two busiest first: what is there already opens at once, everything
 * else after the 300 ms for which a loading screen stays. A failure shows when the page is opened. Then those that work with
 * the whole ledger are drawn once.
 */
export async function preparePages(store: AppStoreHandle): Promise<void> {
  const idle = () => new Promise((resolve) => requestIdleCallback(resolve));
  for (const page of new Set([PAGES.orders, PAGES.new, ...Object.values(PAGES)])) {
    await idle();
    await page?.preload?.().catch(() => {});
  }
  for (const name of LEDGER_PAGES) {
    // No key has to wait for what nobody has asked for yet.
    await new Promise<void>((resolve) => whenQuiet(QUIET_MS, resolve));
    await idle();
    const app = store.getSnapshot();
    if (!app.currentUser) return;
    if (!mayOpen(name, app.can)) continue;
    try {
      const page = await loaders[name]?.();
      for (const _ of page?.sumAhead?.(app) ?? []) await idle();
    } catch {
      // What fails here tells of itself when the page is opened.
    }
    await rehearse(name, PAGES[name], store, idle);
  }
}
