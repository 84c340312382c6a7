import { addDays, datePart, monthStart } from "./basics/dates";
import type { DateText } from "./records/common";

// The period that a list page shows. A page keeps the choice and asks for its days anew with the day that it is, so that
// a page left open overnight does not end yesterday.

/** Every period that a page may offer, as it is called there. */
export const PERIODS = {
  today: "今天",
  week: "近 7 天",
  month: "本月",
  quarter: "近 90 天",
  all: "全部",
  custom: "自定义",
} as const;

export type PeriodKey = keyof typeof PERIODS;

/** The options of a page that offers these periods, in this order. */
export const periodOptions = <Key extends PeriodKey>(...keys: readonly Key[]) =>
  keys.map((value) => ({ value, label: PERIODS[value] }));

/** The first and the last day, both included. */
export interface DayBounds {
  from: DateText;
  to: DateText;
}

/** What a page keeps of its period: the days are those of the custom one. */
export interface PeriodChoice extends DayBounds {
  period: PeriodKey;
}

/** The whole month before that of the day: accounts are closed after its end. */
export function lastMonth(today: DateText): DayBounds {
  const to = addDays(monthStart(today), -1);
  return { from: monthStart(to), to };
}

const EVER: DayBounds = { from: "1970-01-01", to: "9999-12-31" };

/** The days of the period. An emptied day leaves its side open; days in the wrong order hold nothing. */
export function boundsOf({ period, from, to }: PeriodChoice, today: DateText): DayBounds {
  switch (period) {
    case "today":
      return { from: today, to: today };
    case "week":
      return { from: addDays(today, -6), to: today };
    case "month":
      return { from: monthStart(today), to: today };
    case "quarter":
      return { from: addDays(today, -89), to: today };
    case "all":
      return EVER;
    case "custom":
      return { from: from || EVER.from, to: to || EVER.to };
  }
}

/**
 * Whether the day of a date or timestamp lies in the period. An open side takes whatever is there: a record without a
 * date, or of the year 26 by a slip, must at least be found among all.
 */
export function isWithin({ from, to }: DayBounds, time: string | null | undefined): boolean {
  const day = datePart(time);
  return (day >= from || from === EVER.from) && day <= to;
}

/** Follows "saved" where a list leaves the record's day out: it would seem lost, and be entered again. */
export const tellUnlisted = (bounds: DayBounds, day: DateText): string =>
  isWithin(bounds, day) ? "" : `。日期是 ${day}，列表现在没有显示这一天`;

/** Whether both the first and the last day are known: those of an open side are no days that anybody wants to read. */
export const isClosed = ({ from, to }: DayBounds) => from !== EVER.from && to !== EVER.to;

/** Two days with that between them, or in words where a side is open. */
export const tellDays = (bounds: DayBounds, between = " 至 ") =>
  isClosed(bounds) ? `${bounds.from}${between}${bounds.to}` : describeBounds(bounds, "全部日期");

/** "2025-03-01 ~ 2025-03-09", or the page's own words for everything. */
export function describeBounds({ from, to }: DayBounds, everything: string): string {
  if (from === EVER.from) return to === EVER.to ? everything : `${to} 及以前`;
  return to === EVER.to ? `${from} 至今` : `${from} ~ ${to}`;
}
