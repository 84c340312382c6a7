import { type RefObject, useLayoutEffect, useState } from "react";
import { currentUiScale } from "../../../ui/uiScale";

/** Widths in rem, below which a column or a mark would take the room of what is sold. */
const LEAST_WIDTH = { badges: 72, performance: 66 };

/** What the last sheet had room for: the next one is most likely as wide, and need not be drawn twice. */
let lastRoom = { badges: true, performance: true };

/** What the lines have room for beside what nobody can do without. */
export function useSheetRoom(
  sheet: RefObject<HTMLElement | null>,
): Readonly<Record<keyof typeof LEAST_WIDTH, boolean>> {
  const [badges, setBadges] = useState(lastRoom.badges);
  const [performance, setPerformance] = useState(lastRoom.performance);
  useLayoutEffect(() => {
    const element = sheet.current;
    if (!element) return;
    const measure = () => {
      const width = element.clientWidth / (12 * currentUiScale());
      lastRoom = { badges: width >= LEAST_WIDTH.badges, performance: width >= LEAST_WIDTH.performance };
      setBadges(lastRoom.badges);
      setPerformance(lastRoom.performance);
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [sheet]);
  return { badges, performance };
}
