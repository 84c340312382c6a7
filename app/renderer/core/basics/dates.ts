import type { DateText, DateTimeText } from "../records/common";

const two = (value: number) => String(value).padStart(2, "0");

/** The local calendar date of a moment. */
export function formatDate(date: Date): DateText {
  return `${String(date.getFullYear()).padStart(4, "0")}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
}

export const formatDateTime = (date: Date): DateTimeText =>
  `${formatDate(date)} ${two(date.getHours())}:${two(date.getMinutes())}:${two(date.getSeconds())}`;

export const nowDateTime = () => formatDateTime(new Date());

export const todayDate = (): DateText => formatDate(new Date());

/** Today as requests to the assistant name it: "2025-03-09 星期日". */
export function todayWithWeekday(): string {
  const now = new Date();
  return `${formatDate(now)} 星期${"日一二三四五六"[now.getDay()]}`;
}

/**
 * The limits of every box for a date. Without the last one the year takes six digits, and what is typed next goes into
 * it; without the first one a year typed as 26 is the year 26, and the record is in no list.
 */
export const FIRST_DAY: DateText = "2000-01-01";
export const LAST_DAY: DateText = "9999-12-31";

/** Whether a record may be saved under the date or timestamp: a real day within the limits. The boxes let others pass. */
export const isSoundDay = (text: string) =>
  parseDate(text) !== undefined && datePart(text) >= FIRST_DAY && datePart(text) <= LAST_DAY;

/** What is said of a day that is none, in every form the same. */
export const wrongDayText = (name = "日期") => `请填写完整的${name}，年份用四位数`;

/** A deposit may come before its order, but hardly so many days. */
const MOST_DAYS_AHEAD = 300;

/** Why money cannot have moved on that day; empty when it can. The year is mistyped, or a debt was paid before it fell due. */
export function refuseMoneyDay(day: DateText, name?: string, orderedAt: DateTimeText = ""): string {
  if (!isSoundDay(day)) return wrongDayText(name);
  if (day > todayDate()) return `${name ?? "日期"} ${day} 还没到，请改成今天或以前的日期`;
  // The cash flow lists the money under the day of its order.
  if (datePart(orderedAt) > todayDate()) {
    return `这张单的业务日期 ${datePart(orderedAt)} 还没到，请先点「修改」改成今天或以前的日期`;
  }
  const isTooEarly = orderedAt !== "" && day < addDays(datePart(orderedAt), -MOST_DAYS_AHEAD);
  return isTooEarly ? `${name ?? "日期"} ${day} 比开单早了快一年，请核对年份` : "";
}

/** Now without its seconds: the form of an order's business time. */
export const nowToMinute = () => nowDateTime().slice(0, 16);

/** The moment that a text names, in milliseconds; not a number for any other text. Without a zone it is local time. */
export const momentOf = (text: string) => new Date(text.includes("T") ? text : text.replaceAll("-", "/")).getTime();

/** A moment in milliseconds or as a text, as local date and minute; empty when it is none. */
export function formatDateTimeMinute(time: number | string): string {
  const moment = typeof time === "number" ? time : momentOf(time);
  return Number.isNaN(moment) ? "" : formatDateTime(new Date(moment)).slice(0, 16);
}

/** A time of the service as this computer's own: "2025/3/9 00:05:00". An unreadable text stays, "—" stands for none. */
export function formatServiceTime(text: string | null | undefined): string {
  if (!text) return "—";
  const moment = momentOf(text);
  // With `hour12: false` midnight would be 24:00.
  return Number.isNaN(moment) ? text : new Date(moment).toLocaleString("zh-CN", { hourCycle: "h23" });
}

/** The date of a timestamp; empty for nothing. */
export const datePart = (text: string | null | undefined): DateText => (text ?? "").slice(0, 10);

/** Hours and minutes of a timestamp; empty when it has none. */
export const timePart = (text: string) => text.match(/\d{2}:\d{2}/)?.[0] ?? "";

/** The first day of the month of a date. */
export const monthStart = (day: DateText = todayDate()): DateText => `${day.slice(0, 8)}01`;

/** The parts of a date text that names a real day, else nothing. */
export function parseDate(text: string): { year: number; month: number; day: number } | undefined {
  const parts = datePart(text).match(/^(\d{4})-(\d{2})-(\d{2})$/);
  if (!parts) return undefined;
  const [year, month, day] = [Number(parts[1]), Number(parts[2]), Number(parts[3])];
  const date = new Date(Date.UTC(year, month - 1, day));
  return date.getUTCMonth() === month - 1 && date.getUTCDate() === day ? { year, month, day } : undefined;
}

/** The date n calendar days later; a text that is no date comes back as it was. */
export function addDays(text: DateText, days: number): DateText {
  const date = parseDate(text);
  return date ? formatDate(new Date(date.year, date.month - 1, date.day + days)) : text;
}

/** So long ago that all of the date's month and of its last 30 days came after it. */
export const monthBefore = (day: DateText): DateText => addDays(day, -31);

/** The Monday of the week of a date. */
export function mondayOf(text: DateText): DateText {
  const date = parseDate(text);
  return date ? addDays(text, -((new Date(date.year, date.month - 1, date.day).getDay() + 6) % 7)) : text;
}

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
export const DAY_MS = 24 * HOUR_MS;

/** How long ago a moment in milliseconds is. */
export function formatTimeAgo(moment: number, now = Date.now()): string {
  const age = Math.max(0, now - moment);
  if (age < MINUTE_MS) return "刚刚";
  if (age < HOUR_MS) return `${Math.floor(age / MINUTE_MS)} 分钟前`;
  return age < DAY_MS ? `${Math.floor(age / HOUR_MS)} 小时前` : `${Math.floor(age / DAY_MS)} 天前`;
}

/**
 * Calendar days from the first date to the second, below 0 when it lies before; nothing where one is no real day. A change
 * to summer time does not count.
 */
export function daysUntil(from: string, to: string): number | undefined {
  const [first, last] = [from, to].map(parseDate);
  const dayNumber = ({ year, month, day }: NonNullable<typeof first>) => Date.UTC(year, month - 1, day) / DAY_MS;
  return first && last && dayNumber(last) - dayNumber(first);
}

/** A date or timestamp as lists show it, "-" for nothing. */
export function displayDateTime(text: string | null | undefined): string {
  if (!text) return "-";
  return text.length > 11 ? `${text.slice(0, 10)} ${text.slice(11, 19)}` : text.slice(0, 10);
}

const DAYS_AHEAD = 7;

/**
 * The day that "3月5日" means for something that has happened: this year's, or last year's when that lies more than a
 * week ahead. Nothing for a day that does not exist.
 */
export function recentDay(month: number, day: number, today: DateText = todayDate()): DateText | undefined {
  const year = Number(today.slice(0, 4));
  const inYear = (each: number) => `${each}-${two(month)}-${two(day)}`;
  const isAhead = inYear(year) > addDays(today, DAYS_AHEAD);
  const meant = inYear(isAhead ? year - 1 : year);
  return parseDate(meant) ? meant : undefined;
}

/** Whether something told today can have happened on this day: within the last year, or in a week at the latest. */
export const isPlausibleDay = (day: string, today: DateText = todayDate()) =>
  parseDate(day) !== undefined && day.length === 10 && day >= addDays(today, -365) && day <= addDays(today, DAYS_AHEAD);
