/*
 * Turns all bookings of one kind into what their page shows. They are first cut to the chosen days
 * and sorted, then filtered by category and search in the shared record list, and finally paged.
 * Total and shares are taken after the first step, so they follow the days but not the filters;
 * the month's total follows neither. Filters handed over from elsewhere are applied through the
 * same setters that the user's choices go through.
 */
import { useEffect, useEffectEvent, useMemo } from "react";
import type { ListFilters } from "../../../cloud/ai/assistantActions";
import { byLatestDay } from "../../../core/basics/texts";
import type { Booking } from "../../../core/bookings";
import { findsBooking } from "../../../core/names/recordSearch";
import { isWithin } from "../../../core/periods";
import { pickExpenseFilters } from "../../../parts/handoff/listFilters";
import { ALL } from "../../../parts/list/Choice";
import { useDaySpan } from "../../../parts/list/useDaySpan";
import { type ListRules, useRecordList } from "../../../parts/list/useRecordList";
import { useApp } from "../../../state/useApp";
import { makeAllTab } from "../../../ui/countedTabs";
import { useNow } from "../../../ui/useNow";
import { usePagedList } from "../../../ui/usePagedList";
import { sharesOf, sumBookings } from "./bookingSums";

interface BookingRules<Item extends Booking> {
  page: "expenses" | "incomes";
  categories: readonly string[];
  /** Who got the money or gave it. */
  partyOf: (booking: Item) => string;
}

/**
 * Both constants live outside the hook so that they stay the same objects from render to render.
 */
const TABS = [makeAllTab()];
const CHOICES = { category: ({ category }: Booking) => category };

/** The bookings of a period with what they come to, filtered by category and search. `rules` are always the same. */
export function useBookingList<Item extends Booking>(rules: BookingRules<Item>, bookings: readonly Item[]) {
  const { page, categories, partyOf } = rules;
  const { accounts } = useApp();
  const { days, bounds, chooseDays } = useDaySpan();
  const { from, to } = bounds;
  // `filter` makes a new array, so the sort that follows leaves the caller's `bookings` in their
  // order.
  const inPeriod = useMemo(
    () => bookings.filter(({ date }) => isWithin({ from, to }, date)).sort(byLatestDay),
    [bookings, from, to],
  );
  const accountNames = useMemo(() => new Map(accounts.map(({ id, name }) => [id, name])), [accounts]);
  const listRules = useMemo(
    (): ListRules<Item, "all", "category"> => ({
      page,
      tabs: TABS,
      choices: CHOICES,
      finds: (booking, search) => findsBooking(booking, partyOf(booking), accountNames, search),
    }),
    [page, partyOf, accountNames],
  );
  const list = useRecordList(listRules, inPeriod);
  const { handed, choose, shown } = list;
  // Days are part of the key because the record list knows nothing of them: another period must
  // count as another list even if category and search are unchanged.
  const shownBy = [list.shownBy, from, to].join();
  const paged = usePagedList(shown, shownBy);

  const take = useEffectEvent((filters: ListFilters) => {
    const { category, from: first, to: last } = pickExpenseFilters(filters);
    // A category that this page doesn't offer is dropped, or the list would be filtered by
    // something the user can't see among the choices.
    if (category && categories.includes(category)) choose("category", category);
    // With `only`, a missing end is cleared to "". Without it, only the ends that were given are
    // passed: a lone first day of 2025-04-01 is handed over without any last day.
    if (filters.only) chooseDays({ from: first ?? "", to: last ?? "" });
    else chooseDays({ ...(first && { from: first }), ...(last && { to: last }) });
  });
  // Once: what the user chooses afterwards counts.
  useEffect(() => {
    if (handed) take(handed);
  }, [handed]);

  // The first seven characters are year and month, such as 2025-04, which is how the dates of that
  // month begin.
  const thisMonth = useNow().slice(0, 7);
  const monthTotal = useMemo(
    () => sumBookings(bookings.filter(({ date }) => date.startsWith(thisMonth))),
    [bookings, thisMonth],
  );
  const { category } = list.filters.chosen;
  const search = list.filters.search.trim();
  // Counts what category and search would find if the days were left out. As nothing is shown,
  // these matches lie outside the period, and the page can offer to lift it. With rows on show the
  // search through all bookings is spared.
  const onOtherDays = useMemo(() => {
    if (shown.length > 0) return 0;
    const isFound = (booking: Item) =>
      (category === ALL || booking.category === category) && (!search || listRules.finds(booking, search));
    return bookings.filter(isFound).length;
  }, [shown, bookings, category, search, listRules]);
  return {
    ...list,
    /** How many the days alone hide; counted only when nothing is shown. */
    onOtherDays,
    shownBy,
    paged,
    days,
    bounds,
    chooseDays,
    categories,
    accountNames,
    /** Nothing has ever been booked. */
    neverBooked: bookings.length === 0,
    /** Whatever category and search say. */
    inPeriod,
    total: useMemo(() => sumBookings(inPeriod), [inPeriod]),
    shares: useMemo(() => sharesOf(inPeriod), [inPeriod]),
    monthTotal,
    /** As the assistant is told of the list. */
    view: {
      filters: { ...(category !== ALL && { category }), ...days },
      search: list.filters.search.trim() || undefined,
    },
  };
}

export type BookingList<Item extends Booking> = ReturnType<typeof useBookingList<Item>>;
