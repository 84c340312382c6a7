import { useCallback, useDeferredValue, useEffect, useEffectEvent, useMemo, useState } from "react";
import type { ListFilters } from "../../../cloud/ai/assistantActions";
import { datePart, todayDate } from "../../../core/basics/dates";
import { deviceStore } from "../../../core/basics/deviceStore";
import { boundsOf } from "../../../core/periods";
import { useFilterHandoff } from "../../../parts/handoff/filterHandoff";
import { useApp } from "../../../state/useApp";
import { countByTab } from "../../../ui/countedTabs";
import { useNow } from "../../../ui/useNow";
import {
  choicesOf,
  colleaguesOf,
  findOrders,
  firstFilters,
  type OrderFilters,
  ordersBetween,
  ordersOf,
  receivedBy,
  type SortKey,
  STATUS_TABS,
  seenBy,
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
  const { orders, customers, users, isOwner } = useApp();
  const today = datePart(useNow());
  const [filters, setFilters] = useState(
    () => (comesBack && lastFilters) || firstFilters(todayDate(), readTimeBasis()),
  );
  useEffect(() => {
    lastFilters = filters;
  }, [filters]);

  const filter = useCallback((change: Partial<OrderFilters>) => setFilters((old) => ({ ...old, ...change })), []);

  const handed = useFilterHandoff("orders");
  const take = useEffectEvent((all: ListFilters) => setFilters(takeHanded(filters, all, orders, users)));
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
  // Thousands of names in Chinese order: the rows come before what they can be filtered by.
  const listed = useDeferredValue(seenBy(inPeriod, isOwner));
  const choices = choicesOf(listed, customers);
  const colleagues = useMemo(() => colleaguesOf(users, listed, operator, orders), [users, listed, operator, orders]);
  const base = useMemo(
    () => ordersOf(inPeriod, { operator, customer, payMethod }, isOwner, customers),
    [inPeriod, operator, customer, payMethod, isOwner, customers],
  );
  const found = useMemo(
    () => findOrders(base, status, filters.search, customers),
    [base, status, filters.search, customers],
  );
  // Sorted last: in another order the orders add up to the same.
  const shown = sortOrders(found, sortKey, direction, basis);
  const onOtherDays = useMemo(() => {
    if (shown.length > 0 || inPeriod.length === orders.length) return 0;
    const all = ordersOf(orders, { operator, customer, payMethod }, isOwner, customers);
    return findOrders(all, status, filters.search, customers).length;
  }, [shown, inPeriod, orders, customers, operator, customer, payMethod, isOwner, status, filters.search]);

  return {
    filters,
    filter,
    chooseBasis,
    sortBy,
    bounds: { from, to },
    choices,
    colleagues,
    counts: countByTab(base, STATUS_TABS),
    shown,
    /** How many the period alone hides; counted only when nothing is shown. */
    onOtherDays,
    totals: totalsOf(found),
    /** The money alone that came in the chosen way. */
    received: receivedBy(found, payMethod),
  };
}

export type OrderList = ReturnType<typeof useOrderList>;
