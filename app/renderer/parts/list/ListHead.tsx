import type { ReactNode } from "react";
import type { PeriodChoice, PeriodKey } from "../../core/periods";
import type { StatusTab } from "../../ui/countedTabs";
import { SlideHint } from "../../ui/SlideHint";
import { StatusTabs } from "../../ui/StatusTabs";
import { PeriodPicker } from "./PeriodPicker";
import { SearchBox } from "./SearchBox";

type ListFilters = PeriodChoice & { status: string; search: string };

interface ListHeadProps<Tab extends string> {
  /** From `useRecordList`. */
  list: {
    tabs: readonly Pick<StatusTab<never, Tab>, "key" | "label">[];
    counts: Readonly<Record<Tab, number>>;
    filters: ListFilters;
    filter(change: Partial<ListFilters>): void;
  };
  /** Names under which the assistant finds tabs and search are `PAGE-status` and `PAGE-search`. */
  page: string;
  placeholder: string;
  /** Absent where the list has no period. */
  periods?: readonly PeriodKey[];
  tabsLabel?: string;
  /** Further filters, after the search. */
  filters?: ReactNode;
  /** What is done with the list as a whole, the main button last. */
  children?: ReactNode;
}

/** What stands over the rows of a list: tabs, filters, actions. */
export function ListHead<Tab extends string>({ list, page, placeholder, periods, ...more }: ListHeadProps<Tab>) {
  const { tabs, counts, filters, filter } = list;
  return (
    <div className="list-head">
      {tabs.length > 1 && (
        <StatusTabs
          ariaLabel={more.tabsLabel ?? "状态筛选"}
          anchor={`${page}-status`}
          tabs={tabs.map(({ key, label }) => ({ key, label, count: counts[key] }))}
          value={filters.status as Tab}
          onChange={(status) => filter({ status })}
        />
      )}
      <div className="tool-bar">
        {periods && <PeriodPicker periods={periods} choice={filters} onChange={filter} />}
        <SearchBox
          search={filters.search}
          onSearch={(search) => filter({ search })}
          placeholder={placeholder}
          anchor={`${page}-search`}
          field={`${page}-search`}
        />
        {more.filters}
        <SlideHint />
      </div>
      {more.children && <div className="tool-bar-end">{more.children}</div>}
    </div>
  );
}
