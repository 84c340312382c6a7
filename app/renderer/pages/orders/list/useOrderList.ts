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
  appliedFilters,
  appliesToAllDebts,
  changeFilters,
  choicesOf,
  colleaguesOf,
  findOrders,
  firstFilters,
  isOfDebts,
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
  const [chosen, setFilters] = useState(() => (comesBack && lastFilters) || firstFilters(todayDate(), readTimeBasis()));
  useEffect(() => {
    lastFilters = chosen;
  }, [chosen]);
  const filters = useMemo(() => appliedFilters(chosen), [chosen]);

  const filter = useCallback((change: Partial<OrderFilters>) => setFilters((old) => changeFilters(old, change)), []);

  const handed = useFilterHandoff("orders");
  const take = useEffectEvent((all: ListFilters) => setFilters(takeHanded(chosen, all, orders, users)));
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

  // Each tab tells how many it will show: those of debts may be of other days than the rest.
  const usual = boundsOf(chosen, today);
  const hasOtherDays = appliesToAllDebts(chosen);
  const counts = useMemo(() => {
    if (!hasOtherDays) return countByTab(base, STATUS_TABS);
    const isDebts = isOfDebts(status);
    const otherDays = isDebts ? ordersBetween(orders, usual.from, usual.to, basis) : orders;
    const others = ordersOf(otherDays, { operator, customer, payMethod }, isOwner, customers);
    const { unpaid, partial } = countByTab(isDebts ? base : others, STATUS_TABS);
    return { ...countByTab(isDebts ? others : base, STATUS_TABS), unpaid, partial };
  }, [
    base,
    hasOtherDays,
    status,
    orders,
    usual.from,
    usual.to,
    basis,
    operator,
    customer,
    payMethod,
    isOwner,
    customers,
  ]);

  return {
    filters,
    filter,
    chooseBasis,
    sortBy,
    bounds: { from, to },
    choices,
    colleagues,
    counts,
    shown,
    /** How many the period alone hides; counted only when nothing is shown. */
    onOtherDays,
    totals: totalsOf(found),
    /** The money alone that came in the chosen way. */
    received: receivedBy(found, payMethod),
  };
}

export type OrderList = ReturnType<typeof useOrderList>;
