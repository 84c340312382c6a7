import type { ComponentType } from "react";
import type { PageKey } from "../core/pageTitles";
import Dashboard from "../pages/dashboard/dashboard.page";
import type { PageProps } from "../parts/navigation";
import type { AppStore } from "../state/appStore";
import { type LateView, lateView } from "../ui/lateView";
import type { AssistantProps } from "./frame/AssistantLauncher";

interface PageFile {
  default: ComponentType<PageProps>;
  /** Works out sums over the whole ledger that the page would otherwise begin with. */
  prepare?(app: AppStore): unknown;
}

// Every KEY.page.tsx is the page of that key. Only the first page is part of the start.
const files = import.meta.glob<PageFile>(["../pages/**/*.page.tsx", "!../pages/dashboard/dashboard.page.tsx"]);

const keyOf = (path: string) => path.replace(/^.*\/|\.page\.tsx$/g, "");

const latePages = Object.fromEntries(
  Object.entries(files).map(([path, load]) => [keyOf(path), lateView(async () => (await load()).default)]),
) as Record<PageKey, LateView<PageProps>>;

export const PAGES: Record<PageKey, LateView<PageProps>> = { ...latePages, dashboard: Dashboard };

/** The assistant comes once the window has opened, or when somebody asks for it. */
export const loadAssistant = async (): Promise<ComponentType<AssistantProps>> =>
  (await import("../assistant/panel/AssistantCorner")).Assistant;

/**
 * Loads the pages while nothing else is going on, the two busiest first: what is there already opens at once, everything
 * else after the 300 ms for which a loading screen stays. A failure shows when the page is opened.
 */
export async function prefetchPages(getApp: () => AppStore): Promise<void> {
  const idle = () => new Promise((resolve) => requestIdleCallback(resolve));
  for (const page of new Set([PAGES.orders, PAGES.new, ...Object.values(PAGES)])) {
    await idle();
    await page?.preload?.().catch(() => {});
  }
  for (const load of Object.values(files)) {
    const file = await load().catch(() => undefined);
    if (!file?.prepare) continue;
    await idle();
    file.prepare(getApp());
  }
}
