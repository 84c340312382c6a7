import { useEffect, useSyncExternalStore } from "react";
import type { PageKey } from "../../core/pageTitles";
import type { PageContextPartial } from "./pageContext";
import { getPageContext, publishPageContext, subscribePageContext, withdrawPageContext } from "./pageStores";

/** Tells the assistant what the page shows, for as long as it is shown. */
export function usePageContext(page: PageKey, partial: PageContextPartial): void {
  const text = JSON.stringify(partial);
  useEffect(() => publishPageContext(page, JSON.parse(text)), [page, text]);
  useEffect(() => () => withdrawPageContext(page), [page]);
}

/** What that page tells of itself now; null when another page, or none, is open. */
export const usePageContextPartial = (page: PageKey): PageContextPartial | null =>
  useSyncExternalStore(subscribePageContext, () => getPageContext(page));
