import { useEffect, useState } from "react";
import type { ListFilters } from "../../cloud/ai/assistantActions";
import type { PageKey } from "../../core/pageTitles";
import { actionBus } from "./actionBus";

/** Hands filters to a list page that is open or about to be opened. */
export const publishFilterHandoff = (page: PageKey, filters: ListFilters) => actionBus.publishHandoff(page, filters);

/** The filters that were last handed to the page while it was shown; null before the first. */
export function useFilterHandoff(page: PageKey): ListFilters | null {
  const [filters, setFilters] = useState<ListFilters | null>(null);
  useEffect(() => actionBus.subscribeHandoff(page, setFilters), [page]);
  return filters;
}
