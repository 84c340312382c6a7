import { type RefObject, useLayoutEffect, useState } from "react";
import { currentUiScale } from "../../../ui/uiScale";

/** Widths in rem, below which a column or a mark would take the room of what is sold. */
const LEAST_WIDTH = { badges: 72, performance: 66 };

/** What the lines have room for beside what nobody can do without. */
export function useSheetRoom(
  sheet: RefObject<HTMLElement | null>,
): Readonly<Record<keyof typeof LEAST_WIDTH, boolean>> {
  const [badges, setBadges] = useState(true);
  const [performance, setPerformance] = useState(true);
  useLayoutEffect(() => {
    const element = sheet.current;
    if (!element) return;
    const measure = () => {
      const width = element.clientWidth / (12 * currentUiScale());
      setBadges(width >= LEAST_WIDTH.badges);
      setPerformance(width >= LEAST_WIDTH.performance);
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [sheet]);
  return { badges, performance };
}
