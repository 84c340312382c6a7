import { rememberLast } from "../core/basics/rememberLast";

/** One tab over a list: which records belong to it, and how many if that is to be shown. */
export interface StatusTab<Item, Key extends string = string> {
  key: Key;
  label: string;
  match: (item: Item) => boolean;
  count?: number;
}

/** How many records each tab holds; one that belongs to several counts in each. Known already when a page opens again. */
export const countByTab = rememberLast(
  <Item, Key extends string>(items: readonly Item[], tabs: readonly StatusTab<Item, Key>[]): Record<Key, number> => {
    const counts = Object.fromEntries(tabs.map(({ key }) => [key, 0])) as Record<Key, number>;
    // Each record is looked at once: with tens of thousands, reaching them takes longer than counting.
    for (const item of items) {
      for (const { key, match } of tabs) if (match(item)) counts[key]++;
    }
    return counts;
  },
);

/** The tab that holds every record. */
export const makeAllTab = (label = "全部") => ({ key: "all" as const, label, match: () => true });
