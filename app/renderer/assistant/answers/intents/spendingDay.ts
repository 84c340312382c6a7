import { addDays, formatDate, isSoundDay, monthStart } from "../../../core/basics/dates";
import { parseDateRange } from "../../../core/reading/days";
import type { DateText } from "../../../core/records/common";
import { plainly } from "../query/question";

// On which day something was paid, as people say it. It has happened: 周五 and 5号 are the last ones.

const DAYS: readonly (readonly [words: RegExp, ahead: number])[] = [
  [/昨晚/, -1],
  [/明[天日]/, 1],
];
/** What was paid for lasts from one day to another: 3月5日到6月4日的房租. */
const PERIOD = /\d\s*[月日号]?\s*[到至~]\s*\d/;
/** 3号机 and 五号电池 are no days. */
const DAY_OF_MONTH = /(?<!\d|\d\s*月\s*)(\d{1,2})[号日](?![机楼线门店库游]|电池)/;

/** The day of the month that the sentence names, else the last day of this number. */
function dayOfMonth(day: string, named: DateText | undefined, today: DateText): DateText {
  const inMonth = (date: DateText) => monthStart(date).slice(0, 8) + day.padStart(2, "0");
  if (named) return inMonth(named);
  return inMonth(today) > today ? inMonth(addDays(monthStart(today), -1)) : inMonth(today);
}

function findDay(text: string, now: Date): DateText | undefined {
  const today = formatDate(now);
  const ahead = DAYS.find(([words]) => words.test(text))?.[1];
  if (ahead !== undefined) return addDays(today, ahead);
  const range = parseDateRange(text, now);
  if (range && range.from === range.to) return range.from;
  const [, day] = DAY_OF_MONTH.exec(text) ?? [];
  const isOneMonth = range && monthStart(range.from) === monthStart(range.to);
  return day ? dayOfMonth(day, isOneMonth ? range.from : undefined, today) : undefined;
}

/** The day that the sentence names. */
export function toldDay(said: string, now = new Date()): DateText | undefined {
  const text = plainly(said);
  const day = PERIOD.test(text) ? undefined : findDay(text, now);
  return day && isSoundDay(day) ? day : undefined;
}
