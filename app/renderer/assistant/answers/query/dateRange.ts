/*
 * Finds the days that a Chinese text speaks of and returns them as a first and a last day, both
 * included. The patterns are tried from top to bottom, and the first that matches hands its
 * captured parts to a small reader, which counts from today where the words do. Order matters: 大前天
 * stands before 前天 and 上上个月 before 上个月, because the shorter words are found within the longer
 * ones.
 */
import { addDays, formatDate, mondayOf, monthStart, parseDate, recentDay } from "../../../core/dates";
import type { DayBounds } from "../../../core/periods";
import type { DateText } from "../../../core/records/common";

// The days that a question speaks of.

const DAY_LIMIT = 365;

const oneDay = (day: DateText | undefined): DayBounds | null => (day && parseDate(day) ? { from: day, to: day } : null);

/**
 * Pads to the two digits that a date text needs: "3" becomes "03", and "12" stays as it is.
 */
const two = (digits: string) => digits.padStart(2, "0");

const monthOf = (year: number | string, month: number | string): DayBounds | null => {
  // The last day is found without a table of month lengths, as 31 days after the first of a month
  // lie in the next one: 2025-02-01 leads to 2025-03-04, back to 2025-03-01, and one day less is
  // 2025-02-28.
  const from = `${year}-${two(String(month))}-01`;
  return parseDate(from) ? { from, to: addDays(monthStart(addDays(from, 31)), -1) } : null;
};

/**
 * Needs the first day of a month, since the day before it must lie in the month wanted: 2025-03-01
 * gives 2025-02-01 to 2025-02-28.
 */
const monthBefore = (firstDay: DateText): DayBounds => ({
  from: monthStart(addDays(firstDay, -1)),
  to: addDays(firstDay, -1),
});

const yearOf = (year: number | string): DayBounds => ({ from: `${year}-01-01`, to: `${year}-12-31` });

/**
 * The parts are the captured groups without the whole match. An optional group that took no part
 * is undefined in spite of the type.
 */
type Read = (today: DateText, parts: string[]) => DayBounds | null;

/** 12月1号到10号, 11月28日至12月3日 */
const FROM_TO = /(?<!\d)(\d{1,2})\s*月\s*(\d{1,2})\s*[日号]?\s*[到至~-]\s*(?:(\d{1,2})\s*月\s*)?(\d{1,2})\s*[日号]/;

function readFromTo(today: DateText, [month = "", day = "", lastMonth, lastDay = ""]: string[]): DayBounds | null {
  // The end comes first because the start is then looked up from it and not from today. Without a
  // second month, as in 12月1号到10号, both days are in the first one.
  const to = recentDay(Number(lastMonth ?? month), Number(lastDay), today);
  const from = recentDay(Number(month), Number(day), to ?? today);
  return from && to && from <= to ? { from, to } : null;
}

/** The first that fits decides: in 今年3月 the year does. */
const RULES: readonly (readonly [RegExp, Read])[] = [
  [FROM_TO, readFromTo],
  [/今[天日]/, (today) => oneDay(today)],
  [/昨[天日]/, (today) => oneDay(addDays(today, -1))],
  [/大前天/, (today) => oneDay(addDays(today, -3))],
  [/前天/, (today) => oneDay(addDays(today, -2))],
  [
    /(?:最近|近|过去)\s*(\d{1,3})\s*[天日]/,
    (today, [days]) => ({ from: addDays(today, 1 - Math.min(DAY_LIMIT, Math.max(1, Number(days)))), to: today }),
  ],
  [/[本这]个?(?:周|星期)/, (today) => ({ from: mondayOf(today), to: today })],
  [/上个?(?:周|星期)/, (today) => ({ from: addDays(mondayOf(today), -7), to: addDays(mondayOf(today), -1) })],
  [/[本当]月|这个月/, (today) => monthOf(today.slice(0, 4), today.slice(5, 7))],
  [/上上个?月/, (today) => monthBefore(monthStart(addDays(monthStart(today), -1)))],
  [/上个?月/, (today) => monthBefore(monthStart(today))],
  [
    /([今本去])年\s*(\d{1,2})\s*月\s*(\d{1,2})\s*[日号]/,
    (today, [which, month = "", day = ""]) =>
      oneDay(`${Number(today.slice(0, 4)) - Number(which === "去")}-${two(month)}-${two(day)}`),
  ],
  [/[今本全]年/, (today) => yearOf(today.slice(0, 4))],
  [/去年/, (today) => yearOf(Number(today.slice(0, 4)) - 1)],
  [
    /(?<!\d)(\d{4})[-/.](\d{1,2})[-/.](\d{1,2})(?!\d)/,
    (_, [year, month = "", day = ""]) => oneDay(`${year}-${two(month)}-${two(day)}`),
  ],
  [
    /(?<!\d)(\d{4})\s*年\s*(\d{1,2})\s*月(?:\s*(\d{1,2})\s*[日号])?/,
    (_, [year = "", month = "", day]) => (day ? oneDay(`${year}-${two(month)}-${two(day)}`) : monthOf(year, month)),
  ],
  [/(?<!\d)(\d{4})\s*年(?!\d)/, (_, [year = ""]) => yearOf(year)],
  [
    /(?<!\d)(\d{1,2})\s*月\s*(\d{1,2})\s*[日号]/,
    (today, [month, day]) => oneDay(recentDay(Number(month), Number(day), today)),
  ],
  [/(?<!\d)(\d{1,2})\s*月份?/, (today, [month = ""]) => monthOf(today.slice(0, 4), month)],
];

/** The days and the words that name them. */
export function findDateRange(text: string, now = new Date()): (DayBounds & { words: string }) | null {
  const today = formatDate(now);
  for (const [pattern, read] of RULES) {
    const match = pattern.exec(text);
    if (!match) continue;
    const range = read(today, match.slice(1));
    // A match whose days do not exist ends the search with null, and no later pattern gets to read
    // a part of the same words.
    return range && { ...range, words: match[0] };
  }
  return null;
}

/** The days that the text names, both ends included; null when it names none, or one that does not exist. */
export function parseDateRange(text: string, now = new Date()): DayBounds | null {
  const found = findDateRange(text, now);
  return found && { from: found.from, to: found.to };
}
