import { todayDate } from "../../../core/basics/dates";
import type { DateText } from "../../../core/records/common";
import { isBlankNumber, readSheetNumber, withoutUnit } from "../../importCells";
import type { CellValue } from "../../readWorkbook";
import { readDayNumber, readImportDate, readYearlessDate, tellsSum } from "./cells";
import { type ColumnMapping, normalizeHeader } from "./columns";
import type { ImportTable } from "./importTable";
import { DEPOSIT, PAID_ON } from "./kinds";

// Many books have no sum below 收款 or 结清, but the day on which the order was paid: 1.20.

/** What was paid on a day, as other books write it. */
const paidOn = (date: DateText) => `${Number(date.slice(5, 7))}月${Number(date.slice(8))}日付清`;

const FIGURE = /^\d+(?:\.\d+)?$/;

/** The day that a cell names. A figure is none before its order was made. */
function dayIn(text: string, value: CellValue | undefined, ordered: DateText, today: DateText): DateText | undefined {
  const { month, days = [] } = readDayNumber(value) ?? {};
  return (month ? days.map((day) => `${month}.${day}`) : [text])
    .map((day) => readImportDate(day) ?? readYearlessDate(day, today) ?? "")
    .find((date) => date !== "" && date <= today && (!FIGURE.test(text) || date >= ordered));
}

/** Beside sums, 1.20 is a day only where nobody pays so little of the price. */
const LEAST_PART = 0.1;

/** The days in such a column by the places of their rows. */
function findPaydays({ headers, rows, values = rows }: ImportTable, mapping: ColumnMapping, column: number) {
  const today = todayDate();
  const isOfDays = PAID_ON.test(normalizeHeader(headers[column] ?? ""));
  const days = new Map<number, DateText>();
  /** Where a figure is too much for a day among sums. */
  const parts: number[] = [];
  let hasSums = false;
  for (const [index, row] of rows.entries()) {
    const [text, cells = []] = [String(row[column] ?? "").trim(), values[index]];
    if (isBlankNumber(text)) continue;
    const numberIn = (key: string) => readSheetNumber(withoutUnit(cells[mapping[key] ?? -1] ?? "")) ?? 0;
    const due = Math.max(numberIn("totalAmount"), numberIn("amount"), (numberIn("qty") || 1) * numberIn("price"));
    const written = String(row[mapping.businessDate ?? -1] ?? "");
    const ordered = readImportDate(written) ?? readYearlessDate(written, today) ?? "";
    const isSum = !isOfDays && (/^\d+$/.test(text) || Number(text) * 2 >= due);
    const day = isSum ? undefined : dayIn(text, cells[column], ordered, today);
    if (day) days.set(index, day);
    else if (tellsSum(text)) hasSums = true;
    if (day && Number(text) >= due * LEAST_PART) parts.push(index);
  }
  if (hasSums) for (const index of parts) days.delete(index);
  return days.size > 0 ? days : undefined;
}

/** Lets the days in such a column say that the orders were paid. `told` is what the user should know of it. */
export function readPaydays(table: ImportTable, mapping: ColumnMapping): { table: ImportTable; told?: string } {
  const { headers, rows, values = rows } = table;
  for (const key of ["status", "received"]) {
    const column = mapping[key] ?? -1;
    const head = headers[column]?.trim() ?? "";
    const isOfSums = /金额|元$/.test(head) || DEPOSIT.test(normalizeHeader(head));
    const days = isOfSums ? undefined : findPaydays(table, mapping, column);
    if (!days) continue;
    const isPartPaid = (index: number) =>
      ["received", "deposit"].some((each) => mapping[each] !== column && !!values[index]?.[mapping[each] ?? -1]);
    // Beside a part of the price, it is the day of that part, unless it is that of the rest.
    const wordFor = (day: DateText, index: number) => {
      if (!isPartPaid(index)) return paidOn(day);
      return /[尾余清]/.test(head) ? "尾款已付" : "";
    };
    const change = (list: CellValue[][]) =>
      list.map((row, index) => {
        const day = days.get(index);
        return day ? Object.assign([...row], { [column]: wordFor(day, index) }) : row;
      });
    const example = [...days.keys()]
      .map((index) => String(rows[index]?.[column]).trim())
      .find((text) => FIGURE.test(text));
    const doubt = `「${head}」写的「${example}」按日期读，算已付清（这样的有 ${days.size} 张）`;
    return {
      table: { ...table, rows: change(rows), values: change(values) },
      ...(example &&
        !PAID_ON.test(normalizeHeader(head)) && { told: `${doubt}；是金额的，请写成「${example}元」再导入` }),
    };
  }
  return { table };
}
