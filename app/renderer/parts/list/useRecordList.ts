import { useCallback, useEffect, useEffectEvent, useMemo, useState } from "react";
import type { ListFilters } from "../../cloud/ai/assistantActions";
import { datePart, todayDate } from "../../core/basics/dates";
import type { PageKey } from "../../core/pageTitles";
import { boundsOf, isWithin, type PeriodChoice, type PeriodKey } from "../../core/periods";
import { countByTab, type StatusTab } from "../../ui/countedTabs";
import { useNow } from "../../ui/useNow";
import { usePagedList } from "../../ui/usePagedList";
import { useFilterHandoff } from "../handoff/filterHandoff";
import { ALL } from "./Choice";

/** What a page lists and how. Declare it outside the view: its functions tell whether something has changed. */
export interface ListRules<Item, Tab extends string, Filter extends string> {
  page: PageKey;
  /** None for a list without periods. */
  period?: PeriodKey;
  /** The day that the period looks at. */
  dateOf?: (record: Item) => string;
  tabs: readonly StatusTab<Item, Tab>[];
  /** What can be chosen beside the tabs, such as a category: the value of a record under each name, or its values. */
  choices?: { readonly [Name in Filter]: (record: Item) => string | readonly string[] };
  /** Of handed filters, the only ones that the page takes. */
  takes?: readonly (keyof ListFilters)[];
  /** Whether a typed search finds the record; it is neither blank nor has it blanks around it. */
  finds: (record: Item, search: string) => boolean;
}

export type RecordFilters<Filter extends string> = PeriodChoice & {
  search: string;
  /** The key of a tab. */
  status: string;
  /** Beside the tabs; "all" filters nothing. */
  chosen: Readonly<Record<Filter, string>>;
};

/** The filters with which each list was last shown. */
const lastFilters = new Map<PageKey, RecordFilters<string>>();

function chosenOf<Item, Filter extends string>(
  records: readonly Item[],
  choices: ListRules<Item, string, Filter>["choices"],
  chosen: Readonly<Record<Filter, string>>,
): readonly Item[] {
  const wanted = Object.entries(chosen).filter(([, value]) => value !== ALL) as [Filter, string][];
  if (!choices || wanted.length === 0) return records;
  const has = (held: string | readonly string[], value: string) =>
    typeof held === "string" ? held === value : held.includes(value);
  return records.filter((record) => wanted.every(([name, value]) => has(choices[name](record), value)));
}

function foundIn<Item>(records: readonly Item[], finds: ListRules<Item, string, string>["finds"], search: string) {
  const wanted = search.trim();
  return wanted ? records.filter((record) => finds(record, wanted)) : records;
}

const underTab = <Item>(records: readonly Item[], tabs: readonly StatusTab<Item>[], tab: string) =>
  records.filter(tabs.find(({ key }) => key === tab)?.match ?? (() => true));

/**
 * What every list page does: period, tabs with their counts, choices, search, pages, and filters that the assistant or
 * another page hands in. Whoever comes back from a record finds the list as it was.
 */
export function useRecordList<Item extends object, Tab extends string, Filter extends string = never>(
  rules: ListRules<Item, Tab, Filter>,
  records: readonly Item[],
  comesBack = false,
) {
  const { page, tabs, period = "all", dateOf, choices, finds, takes } = rules;
  const today = datePart(useNow());
  const firstFilters = (): RecordFilters<Filter> => {
    const chosen = Object.fromEntries(Object.keys(choices ?? {}).map((name) => [name, ALL]));
    const day = todayDate();
    return { period, from: day, to: day, status: tabs[0]?.key ?? ALL, search: "", chosen: chosen as never };
  };
  const [filters, setFilters] = useState(() => {
    const last = comesBack && lastFilters.get(page);
    return last ? (last as RecordFilters<Filter>) : firstFilters();
  });
  useEffect(() => {
    lastFilters.set(page, filters);
  }, [page, filters]);
  const filter = useCallback(
    (change: Partial<RecordFilters<Filter>>) => setFilters((old) => ({ ...old, ...change })),
    [],
  );
  const choose = useCallback(
    (name: Filter, value: string) => setFilters((old) => ({ ...old, chosen: { ...old.chosen, [name]: value } })),
    [],
  );

  const handed = useFilterHandoff(page);
  const take = useEffectEvent((all: ListFilters) => {
    const known = Object.entries(all).filter(([name]) => !takes || takes.includes(name as keyof ListFilters));
    const { search: text, status, from, to }: ListFilters = Object.fromEntries(known);
    if (all.only) {
      setFilters(firstFilters);
      filter({ period: "all" });
    }
    if (text !== undefined) filter({ search: text });
    if (status && tabs.some(({ key }) => key === status)) filter({ status });
    const isPeriod = all.only ? from || to : from && to;
    if (dateOf && isPeriod) filter({ period: "custom", from: from ?? "", to: to ?? "" });
  });
  // Once: what the user chooses afterwards counts, also when the records change.
  useEffect(() => {
    if (handed) take(handed);
  }, [handed]);

  const { from, to } = boundsOf(filters, today);
  const inPeriod = useMemo(
    () => (dateOf ? records.filter((record) => isWithin({ from, to }, dateOf(record))) : records),
    [records, from, to, dateOf],
  );
  const { chosen, search: searched, status: tab } = filters;
  const listed = useMemo(() => chosenOf(inPeriod, choices, chosen), [inPeriod, choices, chosen]);
  const counts = countByTab(listed, tabs);
  const found = useMemo(() => foundIn(listed, finds, searched), [listed, finds, searched]);
  const shown = useMemo(() => underTab(found, tabs, tab), [found, tabs, tab]);
  const onOtherDays = useMemo(() => {
    if (shown.length > 0 || inPeriod.length === records.length) return 0;
    return underTab(foundIn(chosenOf(records, choices, chosen), finds, searched), tabs, tab).length;
  }, [shown, inPeriod, records, choices, chosen, finds, searched, tabs, tab]);
  const shownBy = JSON.stringify(filters);
  const paged = usePagedList(shown, shownBy);

  return {
    tabs,
    filters,
    filter,
    choose,
    /** The last filters that were handed in, for what a page takes beyond search, tab and days. */
    handed,
    bounds: { from, to },
    /** Of the period alone, whatever else is filtered. */
    inPeriod,
    counts,
    /** What the choices and the search leave, in whatever tab. */
    found,
    /** What all filters leave: sums are over these, drawn or not. */
    shown,
    /** How many the period alone hides; counted only when nothing is shown. */
    onOtherDays,
    /** For `ListScroll`. */
    shownBy,
    paged,
  };
}

export type RecordList<Item extends object, Tab extends string, Filter extends string = never> = ReturnType<
  typeof useRecordList<Item, Tab, Filter>
>;
