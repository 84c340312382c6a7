import { isSoundDay, todayDate } from "../../../core/basics/dates";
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
}

/** They name the day on which the list was made, and not those in it. */
const MADE_ON = /(?:制表|制单|填表|打印|导出|审核).*$/s;
const YEAR_OF_TITLE = /(?<!\d)(20\d\d)(?:\s*年|[-/._]?(?:0?[1-9]|1[0-2])(?!\d))/g;
const YEAR_OF_NAME = /(?<!\d)20\d\d/g;
/** "订单_20270105.csv" was saved on that day. */
const WHOLE_DAY = /20\d\d(?:[-._年]\d{1,2}[-._月]\d{1,2}|\d{4})/g;

/** The one year that they name; nothing where there are several. */
function yearIn({ fileName, sheetName, titles }: ListNames): string | undefined {
  const told = titles.map((title) => title.replace(MADE_ON, "")).join(" ");
  const ofSheet = [
    ...(sheetName.match(YEAR_OF_NAME) ?? []),
    ...Array.from(told.matchAll(YEAR_OF_TITLE), ([, year = ""]) => year),
  ];
  const years = new Set(ofSheet.length > 0 ? ofSheet : fileName.replace(WHOLE_DAY, "").match(YEAR_OF_NAME));
  return years.size === 1 ? [...years][0] : undefined;
}

const DAY_ALONE = /^\s*(\d{1,2})\s*[日号]?\s*$/;
const MONTH_ALONE = /^\s*(\d{1,2})\s*(?:月份?)?\s*$/;
const MONTH_AND_DAY = /^\s*(\d{1,2})\s*[-/.月]\s*(\d{1,2})\s*[日号]?\s*$/;
const MONTHS = /^(?:月份?|年月)$/;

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

/**
 * A list may name its days without a year, "3.15", or alone, "5" or "5日": month and year stand in columns beside them,
 * where they may be written once, in a title or on the tab, which may say "2025.12".
 */
export function completeDays(list: ListRows, column: number | undefined, names: ListNames): void {
  const { headers, texts, values } = list;
  if (column === undefined) return;
  const title = [names.sheetName, ...names.titles].join(" ");
  const [, tabYear, tabMonth] = /^(20\d\d)[-._/]?(\d\d?)$/.exec(names.sheetName.trim()) ?? [];
  let [, month = tabMonth] = /(\d{1,2})\s*月/.exec(title) ?? [];
  let [, year = tabYear] = /(\d{4})\s*年/.exec(title) ?? [];
  let sureYear = yearIn(names);
  const [years, months] = ["年", "月"].map((name) => headers.indexOf(name));
  const numberIn = (row: readonly string[], place = -1) => /^\s*(\d+)\s*[年月]?\s*$/.exec(row[place] ?? "")?.[1];
  const isMonthColumn = MONTHS.test(normalizeHeader(headers[column] ?? ""));
  const today = todayDate();

  /** The cell with all that is known of its day; nothing for one that needs nothing, or of which nothing is known. */
  const complete = (cell: string): string | undefined => {
    const [, inMonth] = (isMonthColumn && MONTH_ALONE.exec(cell)) || [];
    if (inMonth) return `${sureYear ? `${sureYear}年` : ""}${inMonth}月`;
    const [, day] = DAY_ALONE.exec(cell) ?? [];
    if (day !== undefined) return month && `${year ? `${year}年` : ""}${month}月${day}日`;
    const [, ownMonth = "", ownDay = ""] = (sureYear && MONTH_AND_DAY.exec(cell)) || [];
    const date = `${sureYear}-${ownMonth.padStart(2, "0")}-${ownDay.padStart(2, "0")}`;
    return isSoundDay(date) && date <= today ? `${sureYear}年${ownMonth}月${ownDay}日` : undefined;
  };

  const days = texts.map((row, index) => readMonthDays(row[column] ?? "", values[index]?.[column]));
  keepOrder(days.flatMap((each) => each ?? []));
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
    const whole = complete(monthAndDay ?? row[column] ?? "") ?? monthAndDay;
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
export function findLastDays(cells: readonly string[], today: DateText): DateText[] {
  const found = cells.flatMap((cell, index) => {
    const date = readYearlessDate(cell.trim(), today);
    return date ? { index, month: date.slice(5, 7), year: date.slice(0, 4) } : [];
  });
  // From both ends, a day takes over the year of its neighbour in the month.
  for (const rows of [found, [...found].reverse()]) {
    for (const [place, row] of rows.entries()) {
      const before = rows[place - 1];
      if (before?.month === row.month && before.year < row.year) row.year = before.year;
    }
  }
  const lastDays = cells.map(() => today);
  for (const { index, year } of found) if (!today.startsWith(year)) lastDays[index] = `${year}-12-31`;
  return lastDays;
}
