import { useMemo, useState } from "react";

export const LIST_PAGE_SIZE = 100;

export interface PagedList<Item> {
  visible: readonly Item[];
  total: number;
  rest: number;
  hasMore: boolean;
  loadMore: () => void;
}

/** The first rows of a long list, one page more with each `loadMore`. A changed reset key starts again at the top. */
export function usePagedList<Item>(items: readonly Item[], resetKey = "", pageSize = LIST_PAGE_SIZE): PagedList<Item> {
  const [state, setState] = useState({ resetKey, pageSize, pages: 1 });
  const reset = state.resetKey !== resetKey || state.pageSize !== pageSize;
  if (reset) setState({ resetKey, pageSize, pages: 1 });

  const limit = (reset ? 1 : state.pages) * pageSize;
  // The same rows stay the same list: a table would draw itself twice for another.
  const visible = useMemo(() => (limit >= items.length ? items : items.slice(0, limit)), [items, limit]);
  return {
    visible,
    total: items.length,
    rest: items.length - visible.length,
    hasMore: visible.length < items.length,
    loadMore: () => setState((current) => ({ ...current, pages: current.pages + 1 })),
  };
}
