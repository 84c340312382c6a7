import { useCallback, useEffect, useEffectEvent, useMemo, useState } from "react";
import type { ListFilters } from "../../../assistant/client/assistantActions";
import { datePart, todayDate } from "../../../core/dates";
import { deviceStore } from "../../../core/deviceStore";
import { boundsOf } from "../../../core/periods";
import { useFilterHandoff } from "../../../parts/filterHandoff";
import { useSearchText } from "../../../parts/list/useSearchText";
import { useApp } from "../../../state/useApp";
import { countByTab } from "../../../ui/countedTabs";
import { useNow } from "../../../ui/useNow";
import {
  choicesOf,
  colleaguesOf,
  findOrders,
  firstFilters,
  latestFirst,
  type OrderFilters,
  ordersBetween,
  ordersOf,
  type SortKey,
  STATUS_TABS,
  sortOrders,
  type TimeBasis,
  takeHanded,
  totalsOf,
} from "./orderFilters";

const TIME_BASIS_KEY = "velmora.orders.timeBasis";

const readTimeBasis = (): TimeBasis => (deviceStore.read(TIME_BASIS_KEY) === "created" ? "created" : "business");

/** The filters with which the list was last shown. */
let lastFilters: OrderFilters | undefined;

/** The filters of the order list and the orders that they leave. Whoever comes back to it finds the filters as they were. */
export function useOrderList(comesBack: boolean) {
  const { orders, users, isOwner } = useApp();
  const today = datePart(useNow());
  const [filters, setFilters] = useState(
    () => (comesBack && lastFilters) || firstFilters(todayDate(), readTimeBasis()),
  );
  useEffect(() => {
    lastFilters = filters;
  }, [filters]);

  const filter = useCallback((change: Partial<OrderFilters>) => setFilters((old) => ({ ...old, ...change })), []);
  const search = useSearchText(
    filters.search,
    useCallback((text: string) => filter({ search: text }), [filter]),
  );

  const handed = useFilterHandoff("orders");
  const take = useEffectEvent((all: ListFilters) => {
    const taken = takeHanded(filters, all, orders);
    if (all.only || all.search !== undefined) search.searchNow(taken.search);
    setFilters(taken);
  });
  // Once: what the user chooses afterwards counts, also when the orders change.
  useEffect(() => {
    if (handed) take(handed);
  }, [handed]);

  const chooseBasis = useCallback(
    (basis: TimeBasis) => {
      deviceStore.write(TIME_BASIS_KEY, basis);
      filter({ basis });
    },
    [filter],
  );

  const sortBy = useCallback((sortKey: SortKey) => {
    setFilters((old) => {
      const isReversed = old.sortKey === sortKey && old.direction === "asc";
      return { ...old, sortKey, direction: isReversed ? "desc" : "asc" };
    });
  }, []);

  const { basis, sortKey, direction, operator, customer, payMethod, status } = filters;
  const { from, to } = boundsOf(filters, today);
  const inPeriod = ordersBetween(orders, from, to, basis);
  const choices = choicesOf(inPeriod);
  const colleagues = useMemo(() => colleaguesOf(users, orders, operator), [users, orders, operator]);
  // Sorted before the quick filters, so that a search need not sort again.
  const latest = latestFirst(inPeriod);
  const sorted = useMemo(
    () => (sortKey === "created" ? latest : sortOrders(latest, { sortKey, direction, basis })),
    [latest, sortKey, direction, basis],
  );
  const base = useMemo(
    () => ordersOf(sorted, { operator, customer, payMethod }, isOwner),
    [sorted, operator, customer, payMethod, isOwner],
  );
  const counts = useMemo(() => countByTab(base, STATUS_TABS), [base]);
  const shown = useMemo(() => findOrders(base, status, filters.search), [base, status, filters.search]);
  const totals = useMemo(() => totalsOf(shown), [shown]);
  const onOtherDays = useMemo(() => {
    if (shown.length > 0 || inPeriod.length === orders.length) return 0;
    return findOrders(ordersOf(orders, { operator, customer, payMethod }, isOwner), status, filters.search).length;
  }, [shown, inPeriod, orders, operator, customer, payMethod, isOwner, status, filters.search]);

  return {
    filters,
    filter,
    ...search,
    chooseBasis,
    sortBy,
    bounds: { from, to },
    choices,
    colleagues,
    counts,
    shown,
    /** How many the period alone hides; counted only when nothing is shown. */
    onOtherDays,
    totals,
  };
}

export type OrderList = ReturnType<typeof useOrderList>;
