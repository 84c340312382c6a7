import type { Citation } from "../../cloud/ai/harnessAnswers";
import type { PageKey } from "../../core/pageTitles";
import { toNavigablePage } from "../../parts/handoff/targets";
import { type ReadOnlyAction, sanitizeUiAction } from "./plans/modelPlan";

export const CITATION_SEARCH_PAGES: readonly PageKey[] = ["orders", "receivables", "invoices"];

/** The way to the source of an answer: its page, filtered where that is possible, then the place on it. */
export function actionsFromCitation({ type, deepLink }: Citation, question: string): ReadOnlyAction[] {
  const page = toNavigablePage(deepLink?.page);
  if (!deepLink || !page) return [];
  const check = (action: object) => sanitizeUiAction({ page, ...action }, question, page);

  const search = (deepLink.filters.search || (type === "order" ? deepLink.search : "")).trim().slice(0, 60);
  const filter = search && CITATION_SEARCH_PAGES.includes(page) && check({ type: "filter", filters: { search } });
  const anchor = (deepLink.highlight.anchor || deepLink.anchor).trim();
  const place = anchor && check({ type: "highlight", anchor });
  return [filter || check({ type: "navigate" }), place && place.page === page ? place : null].filter(
    (action) => action !== null,
  );
}
