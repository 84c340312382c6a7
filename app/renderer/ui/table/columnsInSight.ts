import { useMemo, useSyncExternalStore } from "react";
import { currentUiScale } from "../uiScale";
import type { Column } from "./DataTable";

/**
 * Width of the window in rem, in less than which a spare column is left out: at 125 % on a small screen the buttons of a row
 * would lie over its amounts, and at 150 % the more so.
 */
const LEAST_WINDOW = { usual: 127, narrow: 94, narrowest: 80 };

export type SpareIn = keyof typeof LEAST_WINDOW;

const isAtLeast = (size: SpareIn) => window.innerWidth / (12 * currentUiScale()) >= LEAST_WINDOW[size];

const isInSight = <Item>({ spareIn }: Column<Item>) => !spareIn || isAtLeast(spareIn);

function watch(tell: () => void) {
  window.addEventListener("resize", tell);
  return () => window.removeEventListener("resize", tell);
}

/** Whether columns that are spare in such a window are left out: others may tell in a second line what they told. */
export const useIsSpare = (size: SpareIn): boolean => useSyncExternalStore(watch, () => !isAtLeast(size));

/** The columns that the window has room for: half a figure would pass for a whole one. */
export function useColumnsInSight<Item>(columns: readonly Column<Item>[]): readonly Column<Item>[] {
  const count = useSyncExternalStore(watch, () => columns.filter(isInSight).length);
  return useMemo(() => (count < columns.length ? columns.filter(isInSight) : columns), [columns, count]);
}

/** In rem; `least` is what a column without a width of its own needs. */
export const widthOf = <Item>(columns: readonly Column<Item>[], least = 13) =>
  columns.reduce((sum, { width = least }) => sum + width, 0);
