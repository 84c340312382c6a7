import { isSoundDay, todayDate } from "../../../core/basics/dates";
import type { ListRows } from "../listRows";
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
  const complete = (cell: string, isNumber: boolean): string | undefined => {
    const [, inMonth] = (isMonthColumn && MONTH_ALONE.exec(cell)) || [];
    if (inMonth) return `${sureYear ? `${sureYear}年` : ""}${inMonth}月`;
    const [, day] = DAY_ALONE.exec(cell) ?? [];
    if (day !== undefined) return month && `${year ? `${year}年` : ""}${month}月${day}日`;
    // The number 12.1 was typed as the first of December, or as the tenth.
    const [, ownMonth = "", ownDay = ""] = (!isNumber && sureYear && MONTH_AND_DAY.exec(cell)) || [];
    const date = `${sureYear}-${ownMonth.padStart(2, "0")}-${ownDay.padStart(2, "0")}`;
    return isSoundDay(date) && date <= today ? `${sureYear}年${ownMonth}月${ownDay}日` : undefined;
  };

  for (const [index, row] of texts.entries()) {
    const ownYear = numberIn(row, years);
    if (ownYear) {
      year = ownYear;
      sureYear = ownYear;
    }
    month = (months !== column && numberIn(row, months)) || month;
    const cells = values[index];
    const whole = complete(row[column] ?? "", typeof cells?.[column] === "number");
    if (!whole) continue;
    row[column] = whole;
    if (cells) cells[column] = whole;
  }
}
