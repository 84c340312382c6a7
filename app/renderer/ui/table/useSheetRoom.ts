import { type RefObject, useLayoutEffect, useState } from "react";
import { currentUiScale } from "../uiScale";

/** Widths in rem, below which marks, and then a column that is told elsewhere too, would take the room of what is sold. */
const LEAST_WIDTH = { badges: 72, extraColumn: 68 };

/** What the last sheet had room for: the next one is most likely as wide, and need not be drawn twice. */
let lastRoom = { badges: true, extraColumn: true };

/** What the lines of a record have room for beside what nobody can do without. */
export function useSheetRoom(
  sheet: RefObject<HTMLElement | null>,
): Readonly<Record<keyof typeof LEAST_WIDTH, boolean>> {
  const [badges, setBadges] = useState(lastRoom.badges);
  const [extraColumn, setExtraColumn] = useState(lastRoom.extraColumn);
  useLayoutEffect(() => {
    const element = sheet.current;
    if (!element) return;
    const measure = () => {
      const width = element.clientWidth / (12 * currentUiScale());
      lastRoom = { badges: width >= LEAST_WIDTH.badges, extraColumn: width >= LEAST_WIDTH.extraColumn };
      setBadges(lastRoom.badges);
      setExtraColumn(lastRoom.extraColumn);
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [sheet]);
  return { badges, extraColumn };
}
