/** One tab over a list: which records belong to it, and how many if that is to be shown. */
export interface StatusTab<Item, Key extends string = string> {
  key: Key;
  label: string;
  match: (item: Item) => boolean;
  count?: number;
}

/** How many records each tab holds; one that belongs to several counts in each. */
export function countByTab<Item, Key extends string>(
  items: readonly Item[],
  tabs: readonly StatusTab<Item, Key>[],
): Record<Key, number> {
  const counts = tabs.map(({ key, match }) => [key, items.filter(match).length]);
  return Object.fromEntries(counts);
}

/** The tab that holds every record. */
export const makeAllTab = (label = "全部") => ({ key: "all" as const, label, match: () => true });
