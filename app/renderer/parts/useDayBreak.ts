import { useEffectEvent, useLayoutEffect, useRef } from "react";
import { datePart } from "../core/basics/dates";
import type { DateText } from "../core/records/common";
import { useNow } from "../ui/useNow";

/**
 * The program may be left open overnight: what is filled in in the morning is not booked on the evening before. A date that
 * the user has chosen stays.
 */
export function useDayBreak(date: DateText, isBlank: boolean, begin: (today: DateText) => void) {
  const today = datePart(useNow());
  const day = useRef(today);
  const beginDay = useEffectEvent(() => {
    if (isBlank && today !== day.current && date === day.current) begin(today);
    day.current = today;
  });
  // Before the key that woke the program writes into the form.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once a day.
  useLayoutEffect(() => beginDay(), [today]);
}
