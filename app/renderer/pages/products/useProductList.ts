import { useCallback, useEffect, useMemo, useState } from "react";
import { readStoredJson, storeJson } from "../../core/basics/storedJson";
import { useFilterHandoff } from "../../parts/handoff/filterHandoff";
import { useApp } from "../../state/useApp";
import { usePagedList } from "../../ui/usePagedList";
import { isKnownCategory, listCategories } from "./nameLists";
import {
  ALL_CATEGORIES,
  baseProducts,
  type FilterColumn,
  filterColumns,
  filterOptions,
  PRODUCT_VIEW_KEY,
  type ProductViewPrefs,
  readProductView,
  sortProducts,
} from "./productList";

/** The products that search, filters and order leave. All but the search is kept on this computer. */
export function useProductList() {
  const { products, settings } = useApp();
  const [view, setView] = useState(() => readProductView(readStoredJson(PRODUCT_VIEW_KEY)));
  const [search, setSearch] = useState("");
  const change = useCallback((next: Partial<ProductViewPrefs>) => setView((old) => ({ ...old, ...next })), []);
  useEffect(() => {
    storeJson(PRODUCT_VIEW_KEY, view);
  }, [view]);

  const categories = listCategories(products, settings);
  // Renamed or hidden meanwhile
  if (view.category !== ALL_CATEGORIES && !categories.includes(view.category)) change({ category: ALL_CATEGORIES });

  const handed = useFilterHandoff("products");
  const [taken, setTaken] = useState(handed);
  if (handed && handed !== taken) {
    setTaken(handed);
    if (handed.only) {
      setSearch("");
      change({ category: ALL_CATEGORIES, onlyActive: false, filters: {} });
    }
    if (handed.search !== undefined) setSearch(handed.search);
    if (handed.category && isKnownCategory(handed.category, products, settings)) change({ category: handed.category });
  }

  const { category, onlyActive, filters, sort } = view;
  // Sorted first: a search need not sort again.
  const sorted = sortProducts(products, sort?.key, sort?.dir);
  const base = useMemo(
    () => baseProducts(sorted, { category, onlyActive, search }),
    [sorted, category, onlyActive, search],
  );
  const shown = useMemo(() => filterColumns(base, filters), [base, filters]);
  const shownBy = JSON.stringify([search, category, onlyActive, filters, sort]);

  return {
    view,
    change,
    search,
    setSearch,
    /** The shop's categories, without the word for all. */
    categories,
    shown,
    /** For `ListScroll`. */
    shownBy,
    paged: usePagedList(shown, shownBy),
    filterBy: (column: FilterColumn, values: readonly string[]) => {
      const { [column]: _, ...others } = filters;
      change({ filters: values.length > 0 ? { ...others, [column]: values } : others });
    },
    /** What a column can be filtered by now, with what is chosen already. */
    optionsFor: (column: FilterColumn) => {
      const options = filterOptions(base, filters, column);
      const listed = new Set(options.map(({ value }) => value));
      const gone = (filters[column] ?? []).filter((value) => !listed.has(value));
      return [...options, ...gone.map((value) => ({ value, count: 0 }))];
    },
    clearFilters: () => {
      setSearch("");
      change({ category: ALL_CATEGORIES, onlyActive: false, filters: {}, sort: null });
    },
  };
}

export type ProductList = ReturnType<typeof useProductList>;
