import type { DateText, DateTimeText } from "./records/common";

const two = (value: number) => String(value).padStart(2, "0");

/** The local calendar date of a moment. */
export function formatDate(date: Date): DateText {
  return `${String(date.getFullYear()).padStart(4, "0")}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
}

export function nowDateTime(): DateTimeText {
  const now = new Date();
  return `${formatDate(now)} ${two(now.getHours())}:${two(now.getMinutes())}:${two(now.getSeconds())}`;
}

export const todayDate = (): DateText => formatDate(new Date());

/** The limit of every box for a date: without one the year takes six digits, and what is typed next goes into it. */
export const LAST_DAY: DateText = "9999-12-31";

/** Now without its seconds: the form of an order's business time. */
export const nowToMinute = () => nowDateTime().slice(0, 16);

/** The date of a timestamp; empty for nothing. */
export const datePart = (text: string | null | undefined): DateText => (text ?? "").slice(0, 10);

/** Hours and minutes of a timestamp; empty when it has none. */
export const timePart = (text: string) => text.match(/\d{2}:\d{2}/)?.[0] ?? "";

export const monthStart = (date = new Date()): DateText => `${formatDate(date).slice(0, 8)}01`;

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

/** A date or timestamp as lists show it, "-" for nothing. */
export function displayDateTime(text: string | null | undefined): string {
  if (!text) return "-";
  return text.length > 11 ? `${text.slice(0, 10)} ${text.slice(11, 19)}` : text.slice(0, 10);
}
