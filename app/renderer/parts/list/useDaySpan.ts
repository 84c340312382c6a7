import { useState } from "react";
import { datePart, monthStart } from "../../core/dates";
import { boundsOf, type DayBounds } from "../../core/periods";
import { useNow } from "../../ui/useNow";

/**
 * Two days that a page lists between, this month's at first. A day that nobody has chosen follows the calendar, so that a
 * page left open overnight does not end yesterday.
 */
export function useDaySpan() {
  const today = datePart(useNow());
  const [chosen, setChosen] = useState<Partial<DayBounds>>({});
  const days: DayBounds = { from: monthStart(today), to: today, ...chosen };
  return {
    /** As the boxes show them. */
    days,
    /** What they hold: an emptied day leaves its side open. */
    bounds: boundsOf({ period: "custom", ...days }, today),
    chooseDays: (change: Partial<DayBounds>) => setChosen((old) => ({ ...old, ...change })),
  };
}
