import { useState } from "react";
import { datePart, monthStart } from "../../core/basics/dates";
import { boundsOf, type DayBounds } from "../../core/periods";
import type { DateText } from "../../core/records/common";
import { useNow } from "../../ui/useNow";

const thisMonth = (today: DateText): DayBounds => ({ from: monthStart(today), to: today });

/**
 * Two days that a page looks at, those of this month unless it begins with others. A day that nobody has chosen follows the
 * calendar, so that a page left open overnight does not end yesterday.
 */
export function useDaySpan(firstDays = thisMonth) {
  const today = datePart(useNow());
  const [chosen, setChosen] = useState<Partial<DayBounds>>({});
  const days: DayBounds = { ...firstDays(today), ...chosen };
  return {
    /** As the boxes show them. */
    days,
    /** What they hold: an emptied day leaves its side open. */
    bounds: boundsOf({ period: "custom", ...days }, today),
    chooseDays: (change: Partial<DayBounds>) => setChosen((old) => ({ ...old, ...change })),
  };
}
