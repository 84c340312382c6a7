import type { ComponentType } from "react";
import type { PageKey } from "../core/pageTitles";
import Dashboard from "../pages/dashboard/dashboard.page";
import type { PageProps } from "../parts/navigation";
import { type LateView, lateView } from "../ui/lateView";
import type { AssistantProps } from "./frame/AssistantLauncher";

// Every KEY.page.tsx is the page of that key. Only the first page is part of the start.
const files = import.meta.glob<{ default: ComponentType<PageProps> }>([
  "../pages/**/*.page.tsx",
  "!../pages/dashboard/dashboard.page.tsx",
]);

const keyOf = (path: string) => path.replace(/^.*\/|\.page\.tsx$/g, "");

/** The pages that there are; the menu offers no others. */
export const PAGES: Partial<Record<PageKey, LateView<PageProps>>> = {
  dashboard: Dashboard,
  ...Object.fromEntries(
    Object.entries(files).map(([path, load]) => [keyOf(path), lateView(async () => (await load()).default)]),
  ),
};

/** Loads the assistant's panel; nothing as long as there is none. */
export const loadAssistant: (() => Promise<ComponentType<AssistantProps>>) | undefined = undefined;

export const hasPage = (name: PageKey) => PAGES[name] !== undefined;

/**
 * Loads the pages one by one while nothing else is going on, the two busiest first: a page that is loaded opens at once, any
 * other behind a loading screen. A failure shows when the page is opened.
 */
export function prefetchPages(): void {
  const waiting = [PAGES.orders, PAGES.new, ...Object.values(PAGES)];
  const loadNext = () => {
    const page = waiting.shift();
    if (page) requestIdleCallback(() => (page.preload?.() ?? Promise.resolve()).catch(() => {}).then(loadNext));
  };
  loadNext();
}
