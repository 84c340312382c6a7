import type { ComponentType } from "react";
import type { PageKey } from "../core/pageTitles";
import { Dashboard } from "../pages/dashboard/Dashboard";
import type { AssistantProps } from "./frame/AssistantLauncher";
import { type PageModule, page } from "./pageModule";

/** The pages that there are; the menu offers no others. */
export const PAGE_MODULES: Partial<Record<PageKey, PageModule>> = {
  dashboard: { draw: ({ go }) => <Dashboard go={go} /> },
  new: page(
    async () => (await import("../pages/orders/entry/NewOrder")).NewOrder,
    ({ go, route, onDirtyChange }) => ({ go, editId: route.id, onDirtyChange }),
  ),
  orders: page(
    async () => (await import("../pages/orders/list/Orders")).Orders,
    ({ go }) => ({ go }),
  ),
  receipt: page(
    async () => (await import("../pages/money/Receipt")).Receipt,
    ({ go, route: { id = "", from = "orders" } }) => ({ go, orderId: id, back: from }),
  ),
};

/** Loads the assistant's panel; nothing as long as there is none. */
export const loadAssistant: (() => Promise<ComponentType<AssistantProps>>) | undefined = undefined;

export const hasPage = (name: PageKey) => PAGE_MODULES[name] !== undefined;

/** Loads the two busiest pages while nothing else is going on. A failure shows when the page is opened. */
export function prefetchFrequentPages(): void {
  requestIdleCallback(() => {
    for (const frequent of [PAGE_MODULES.orders, PAGE_MODULES.new]) frequent?.preload?.().catch(() => {});
  });
}
