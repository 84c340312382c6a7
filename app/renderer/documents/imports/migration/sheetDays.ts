import { isSoundDay, todayDate } from "../../../core/basics/dates";
import { toNumber } from "../../../core/basics/numbers";
import { readNumeral } from "../../../core/basics/numerals";
import type { DateText } from "../../../core/records/common";
import type { CellValue } from "../../readWorkbook";
import type { ListRows } from "../listRows";
import { readDayNumber, readImportDate, readYearlessDate } from "./cells";
import { normalizeHeader } from "./columns";

// What the days of a list lack, and its titles, tab, file or columns beside them say.

/** Where the year and month of a list may stand besides its rows. */
export interface ListNames {
  fileName: string;
  sheetName: string;
  titles: readonly string[];
  /** Whether its rows are what was sold day by day: a list of debts is in no such order. */
  isBook: boolean;
}

/** They name the day on which the list was made, and not those in it. */
const MADE_ON = /(?:制表|制单|填表|打印|导出|审核).*$/s;
const YEAR_OF_TITLE = /(?<!\d)(20\d\d)(?:\s*年|[-/._]?(?:0?[1-9]|1[0-2])(?!\d))/g;
const YEAR_OF_NAME = /(?<!\d)20\d\d/g;
/** "订单_20270105.csv" was saved on that day. */
const WHOLE_DAY = /20\d\d(?:[-._年]\d{1,2}[-._月]\d{1,2}|\d{4})/g;

/** The years that they name. */
function yearsIn({ fileName, sheetName, titles }: ListNames): string[] {
  const told = titles.map((title) => title.replace(MADE_ON, "")).join(" ");
  const ofSheet = [
    ...(sheetName.match(YEAR_OF_NAME) ?? []),
    ...Array.from(told.matchAll(YEAR_OF_TITLE), ([, year = ""]) => year),
  ];
  return [...new Set(ofSheet.length > 0 ? ofSheet : fileName.replace(WHOLE_DAY, "").match(YEAR_OF_NAME))].sort();
}

const A_DAY = /20\d\d(?:年\d{1,2}月\d{1,2}|([-/.])\d{1,2}\1\d{1,2})(?!\d)/g;

/** The day that a list says its balances are of: 截至2026-12-31, or the only day in its title but that on which it was made. */
export function dayInTitle({ title = "", sheetName }: { title?: string; sheetName: string }): DateText | undefined {
  const text = `${title} ${sheetName}`;
  const [until] = /截[至止].*$/s.exec(text) ?? [];
  const days = (until ?? text.replace(MADE_ON, "")).match(A_DAY) ?? [];
  const day = until || days.length === 1 ? readImportDate(days[0]) : undefined;
  return day && day <= todayDate() ? day : undefined;
}

const DAY_ALONE = /^\s*(\d{1,2})\s*[日号]?\s*$/;
const MONTH_ALONE = /^\s*(\d{1,2})\s*(?:月份?)?\s*$/;
const MONTH_AND_DAY = /^\s*(\d{1,2})\s*[-/.月]\s*(\d{1,2})\s*[日号]?\s*$/;
const MONTHS = /^(?:月份?|年月)$/;

/** 十二月 and 元月, but not 50元月底结. */
const MONTH_IN_WORDS = /(?<![\d一二三四五六七八九十])(?:元|十[一二]?|[一二三四五六七八九])(?=月(?!底))/g;
const monthInFigures = (word: string) => String(word === "元" ? 1 : readNumeral(word));

/** The days of a month that a cell may mean. */
interface MonthDays {
  month: number;
  days: readonly number[];
}

function readMonthDays(text: string, value: CellValue | undefined): MonthDays | undefined {
  const date = readImportDate(text) ?? readImportDate(value) ?? "";
  const [, month, day] = /-(\d\d)-(\d\d)$/.exec(date) ?? MONTH_AND_DAY.exec(text) ?? [];
  return readDayNumber(value) ?? (month && day ? { month: Number(month), days: [Number(day)] } : undefined);
}

/** For each row the first day that is not before that of the last one, or from the end of a list not after it. */
function daysInTurn(list: readonly MonthDays[], direction: 1 | -1): number[] {
  let last = { month: 0, day: 0 };
  return list.map(({ month, days }) => {
    const offered = direction > 0 ? days : [...days].reverse();
    const fits = (day: number) => month !== last.month || (day - last.day) * direction >= 0;
    last = { month, day: offered.find(fits) ?? offered[0] ?? 0 };
    return last.day;
  });
}

/** Between the eighth and the fifteenth, 12.1 is the tenth: leaves each row the days that keep the list in order. */
function keepOrder(rows: MonthDays[]): void {
  const sure = rows.filter(({ days }) => days.length === 1);
  const steps = sure.map(({ month, days: [day = 0] }, index) => {
    const before = sure[index - 1];
    return before?.month === month ? Math.sign(day - (before.days[0] ?? 0)) : 0;
  });
  const direction = steps.reduce((sum: number, step) => sum + step, 0);
  if (direction === 0) return;
  const rising = direction > 0 ? rows : [...rows].reverse();
  const earliest = daysInTurn(rising, 1);
  const latest = daysInTurn([...rising].reverse(), -1).reverse();
  for (const [index, row] of rising.entries()) row.days = [...new Set([earliest[index] ?? 0, latest[index] ?? 0])];
}

/** In days. From October to February, and back in a list that begins with its newest rows. */
const OVER_NEW_YEAR = 240;

/** Tells which rows lie behind a New Year that the list goes over; nothing for a list in no order. */
function findNewYear(days: readonly (MonthDays | undefined)[]): ((index: number) => boolean) | undefined {
  const found = days.flatMap((each, index) => (each ? { index, day: each.month * 31 + (each.days[0] ?? 0) } : []));
  const steps = found.slice(1).map(({ index, day }, place) => ({ index, size: day - (found[place]?.day ?? 0) }));
  const [turn, ...others] = steps.filter(({ size }) => Math.abs(size) > OVER_NEW_YEAR);
  if (!turn) return () => false;
  const small = steps.filter(({ size }) => size !== 0 && Math.abs(size) <= OVER_NEW_YEAR);
  const rising = small.filter(({ size }) => size > 0).length;
  const direction = rising * 2 >= small.length ? 1 : -1;
  const inOrder = direction > 0 ? rising : small.length - rising;
  if (others.length > 0 || turn.size * direction > 0 || inOrder < small.length * 0.9) return undefined;
  return (index) => (direction > 0 ? index >= turn.index : index < turn.index);
}

/** The file's name for each of its sheets, with the year of that one: 2026年账 may go on from 12月 to 1月. */
export function nameFileBySheet(fileName: string, sheetNames: readonly string[]): string[] {
  const months = sheetNames.map((name) => {
    const [, month] = /(\d{1,2})月/.exec(name.replace(MONTH_IN_WORDS, monthInFigures)) ?? [];
    return month ? { month: Number(month), days: [1] } : undefined;
  });
  const isAfter = findNewYear(months);
  const later = months.flatMap((each, index) => (each && isAfter?.(index) ? each.month : []));
  const [year, ...others] = fileName.replace(WHOLE_DAY, "").match(YEAR_OF_NAME) ?? [];
  if (!year || others.length > 0 || later.length === 0) {
    return sheetNames.map(() => fileName);
  }
  // None of them is still to come.
  const last = `${Number(year) + 1}-${String(Math.max(...later)).padStart(2, "0")}`;
  const first = last > todayDate().slice(0, 7) ? Number(year) - 1 : Number(year);
  return sheetNames.map((_, index) => fileName.replace(year, String(first + Number(isAfter?.(index) ?? false))));
}

interface Told {
  /** The years and months in the titles. */
  years: readonly number[];
  months: readonly number[];
  today: DateText;
}

/** Tells the year of rows that name none by those that name one, the titles and the order of the list. */
function findYears(
  days: readonly (MonthDays | undefined)[],
  dates: readonly (DateText | undefined)[],
  { years, months, today }: Told,
): (index: number) => number | undefined {
  const isAfter = findNewYear(days);
  const later = days.flatMap((each, index) => (each && isAfter?.(index) ? each : []));
  const yearFrom = (first: number) => (index: number) => first + Number(isAfter?.(index) ?? false);
  const [[year, next], [month = 0, lastMonth = 0]] = [years, months];
  const named = new Set(dates.flatMap((date, index) => (date ? Number(date.slice(0, 4)) - yearFrom(0)(index) : [])));
  if (isAfter && named.size === 1) return yearFrom([...named][0] ?? 0);
  const nobodyKnows = () => undefined;
  if (year === undefined || named.size > 0 || years.length > 2) return nobodyKnows;
  if (next !== undefined) {
    if (next !== year + 1) return nobodyKnows;
    if (later.length > 0) return yearFrom(year);
    // "2025年12月至2026年1月" has each month once.
    const isOnce = month > lastMonth && lastMonth > 0;
    return isOnce ? (index) => ((days[index]?.month ?? 0) >= month ? year : next) : nobodyKnows;
  }
  if (later.length === 0) return nobodyKnows;
  if (month > 0) return yearFrom(later.some((each) => each.month === month) ? year - 1 : year);
  // None of them is still to come.
  const last = Math.max(...later.map((each) => each.month * 100 + (each.days[0] ?? 0)));
  return yearFrom((year + 1) * 10_000 + last > Number(today.replaceAll("-", "")) ? year - 1 : year);
}

/** 12月30日, 12.30 and 2026-12-30. */
const WHOLE_DAY_ON_TAB = /^(?:(?:20)?\d\d[-_.年])?(?:1[0-2]|0?[1-9])[-_.月](?:3[01]|[12]\d|0?[1-9])[日号]?$/;

/** Gives a list of orders without days a column with that on its tab. The month of 30日 may stand in `titles`. */
export function takeDayFromTab(list: ListRows, { sheetName, fileName, titles }: Omit<ListNames, "isBook">): void {
  const tab = sheetName.trim();
  const [, month] = /(\d{1,2})\s*月/.exec([...titles, fileName].join(" ")) ?? [];
  const inMonth = month && /^\d{1,2}[日号]$/.test(tab) ? `${month}月${tab}` : "";
  const day = WHOLE_DAY_ON_TAB.test(tab) ? tab.replaceAll("_", "-") : inMonth;
  if (!day) return;
  const column = list.headers.length;
  list.headers.push("日期");
  for (const row of [...list.texts, ...list.values]) {
    while (row.length < column) row.push("");
    row[column] = day;
  }
}

/**
 * A list may name its days without a year, "3.15", or alone, "5" or "5日": month and year stand in columns beside them,
 * where they may be written once, in a title or on the tab, which may say "2025.12".
 */
export function completeDays(list: ListRows, column: number | undefined, names: ListNames): void {
  const { headers, texts, values } = list;
  if (column === undefined) return;
  const title = [names.sheetName, ...names.titles].join(" ").replace(MONTH_IN_WORDS, monthInFigures);
  const [, tabYear, tabMonth] = /^(20\d\d)[-._/]?(\d\d?)$/.exec(names.sheetName.trim()) ?? [];
  let [, month = tabMonth] = /(\d{1,2})\s*月/.exec(title) ?? [];
  let [, year = tabYear] = /(\d{4})\s*年/.exec(title) ?? [];
  const namedYears = yearsIn(names);
  let sureYear = namedYears.length === 1 ? namedYears[0] : undefined;
  const [years, months] = ["年", "月"].map((name) => headers.indexOf(name));
  const numberIn = (row: readonly string[], place = -1) => /^\s*(\d+)\s*[年月]?\s*$/.exec(row[place] ?? "")?.[1];
  const isMonthColumn = MONTHS.test(normalizeHeader(headers[column] ?? ""));
  const today = todayDate();

  // 12 | 30 in two columns is as much as 12.30 in one. The month may stand beside its first day alone.
  let monthAbove: string | undefined;
  const monthsBeside = texts.map((row) => {
    monthAbove = (months !== column && numberIn(row, months)) || monthAbove;
    return monthAbove;
  });

  /** The cell with all that is known of its day; nothing for one that needs nothing, or of which nothing is known. */
  const complete = (cell: string, index: number): string | undefined => {
    const [, inMonth] = (isMonthColumn && MONTH_ALONE.exec(cell)) || [];
    if (inMonth) return `${sureYear ? `${sureYear}年` : ""}${inMonth}月`;
    const [, day] = DAY_ALONE.exec(cell) ?? [];
    if (day !== undefined) {
      const yearBeside = (monthsBeside[index] && yearOf?.(index)) || year;
      return month && `${yearBeside ? `${yearBeside}年` : ""}${month}月${day}日`;
    }
    const yearOfRow = yearOf?.(index) ?? sureYear;
    const [, ownMonth = "", ownDay = ""] = (yearOfRow && MONTH_AND_DAY.exec(cell)) || [];
    const date = `${yearOfRow}-${ownMonth.padStart(2, "0")}-${ownDay.padStart(2, "0")}`;
    return isSoundDay(date) && date <= today ? `${yearOfRow}年${ownMonth}月${ownDay}日` : undefined;
  };

  const days = texts.map((row, index) => {
    const [, day] = DAY_ALONE.exec(row[column] ?? "") ?? [];
    const inMonth = Number(monthsBeside[index]);
    return day && inMonth
      ? { month: inMonth, days: [Number(day)] }
      : readMonthDays(row[column] ?? "", values[index]?.[column]);
  });
  keepOrder(days.flatMap((each) => each ?? []));
  const dates = texts.map((row, index) => readImportDate(row[column] ?? "") ?? readImportDate(values[index]?.[column]));
  const titleMonths = Array.from(title.matchAll(/(\d{1,2})\s*月/g), ([, each]) => Number(each));
  const told = { years: namedYears.map(Number), months: tabMonth ? [Number(tabMonth)] : titleMonths, today };
  const yearOf = !names.isBook || texts.some((row) => numberIn(row, years)) ? undefined : findYears(days, dates, told);
  for (const [index, row] of texts.entries()) {
    const ownYear = numberIn(row, years);
    if (ownYear) {
      year = ownYear;
      sureYear = ownYear;
    }
    month = (months !== column && numberIn(row, months)) || month;
    const cells = values[index];
    const typed = readDayNumber(cells?.[column]) && days[index];
    const monthAndDay = typed && `${typed.month}.${typed.days[0]}`;
    const whole = complete(monthAndDay ?? row[column] ?? "", index) ?? monthAndDay;
    if (!whole) continue;
    row[column] = whole;
    // The number stays where it leaves a doubt: whoever reads the row tells it.
    if (cells && !typed?.days[1]) cells[column] = whole;
  }
}

/**
 * The last day that each cell without a year may mean. Where a month goes on with a day that is still to come, all of it was
 * last year.
 */
export function findLastDays(cells: readonly string[], today: DateText, isOneBook = true): DateText[] {
  const found = cells.flatMap((cell, index) => {
    const date = readYearlessDate(cell.trim(), today);
    return date ? { index, month: date.slice(5, 7), day: Number(date.slice(8)), year: date.slice(0, 4) } : [];
  });
  // From both ends, a day takes over the year of its neighbour in the month.
  for (const rows of [found, [...found].reverse()]) {
    for (const [place, row] of rows.entries()) {
      const before = rows[place - 1];
      if (before?.month === row.month && before.year < row.year) row.year = before.year;
    }
  }
  // January stands before the months that follow it. A few days that are still to come are mistyped.
  const steps = found.slice(1).map(({ month, day }, place) => {
    const before = found[place];
    return (Number(month) - Number(before?.month)) * 31 + day - toNumber(before?.day);
  });
  const isOneYear = [1, -1].some((way) => steps.every((step) => step * way >= 0 && step * way <= OVER_NEW_YEAR));
  const [firstYear = ""] = found.map(({ year }) => year).sort();
  const isLastYear = found.filter(({ year }) => year === firstYear).length * 4 >= found.length;
  if (isOneBook && isOneYear && isLastYear) for (const row of found) row.year = firstYear;
  // December stands before the January that follows it.
  const isAfter = isOneBook
    ? findNewYear(found.map(({ month, day }) => ({ month: Number(month), days: [day] })))
    : undefined;
  const nextYear = found.find((_, place) => isAfter?.(place))?.year;
  for (const [place, row] of found.entries()) {
    if (nextYear && isAfter && !isAfter(place) && row.year >= nextYear) row.year = String(Number(nextYear) - 1);
  }
  const lastDays = cells.map(() => today);
  for (const { index, year } of found) if (!today.startsWith(year)) lastDays[index] = `${year}-12-31`;
  return lastDays;
}
