import { useMemo, useSyncExternalStore } from "react";
import { currentUiScale } from "../uiScale";
import type { Column } from "./DataTable";

/** Width of the window in rem. In less, as at 125 % on a small screen, the buttons of a row lie over its amounts. */
const ROOM_FOR_ALL = 94;

const isNarrow = () => window.innerWidth / (12 * currentUiScale()) < ROOM_FOR_ALL;

function watch(tell: () => void) {
  window.addEventListener("resize", tell);
  return () => window.removeEventListener("resize", tell);
}

/** The columns that the window has room for: half a figure would pass for a whole one. */
export function useColumnsInSight<Item>(columns: readonly Column<Item>[]): readonly Column<Item>[] {
  const leavesOut = useSyncExternalStore(watch, isNarrow);
  return useMemo(() => (leavesOut ? columns.filter(({ isSpare }) => !isSpare) : columns), [columns, leavesOut]);
}

/** In rem; `least` is what a column without a width of its own needs. */
export const widthOf = <Item>(columns: readonly Column<Item>[], least = 13) =>
  columns.reduce((sum, { width = least }) => sum + width, 0);
