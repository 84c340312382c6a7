import { isSoundNumber } from "../../../core/basics/numbers";
import { PHONE } from "../../../core/basics/texts";
import { isBlankNumber, readSheetNumber, withoutUnit } from "../../importCells";
import { readImportDate } from "./cells";
import type { ImportField } from "./kinds";

// A list may be nothing but names and sums, or names and telephones.

const IS_PHONE = new RegExp(`^${PHONE}$`);

const isFigure = (cell: string) => !isBlankNumber(cell) && isSoundNumber(readSheetNumber(withoutUnit(cell)));

/** 1, 2, 3 in the first column count the lines. */
const countsLines = (rows: readonly string[][]) =>
  rows.length > 1 && rows.slice(0, 3).every(([first = ""], index) => first.trim() === String(index + 1));

/**
 * Names the columns of a list whose first row holds a sum or a telephone number and no known word, so that it is a record and no head. Nothing for any
 * other list. Where a kind needs a name and a sum and there is one of each, nobody has to tell which is which.
 */
export function nameColumns(
  rows: readonly string[][],
  fields: readonly ImportField[],
  isHead: (cell: string) => boolean,
): string[] | undefined {
  const [first = []] = rows;
  const needed = fields.filter(({ required }) => required);
  // Where the kind is open, so is what a name or a sum would be.
  const [nameField, sumField] = needed.length > 2 ? [] : needed;
  const kinds = first.map((cell, column) => {
    const text = cell.trim();
    if (text === "" || (column === 0 && countsLines(rows))) return "";
    if (IS_PHONE.test(text)) return "phone";
    if (isFigure(text)) return "sum";
    return readImportDate(text) ? "date" : "name";
  });
  const count = (kind: string) => kinds.filter((each) => each === kind).length;
  const has = (kind: string) => count(kind) > 0;
  // "单价 100 500 1000" is the head of a price list.
  const isRecord = has("phone") || count("sum") === 1 || (has("sum") && (sumField || has("date")));
  if (!isRecord || !has("name") || first.some(isHead)) return undefined;
  const labelOf = (...keys: string[]) => fields.find(({ key }) => keys.includes(key))?.label;
  const labels: Readonly<Record<string, string | undefined>> = {
    ...((sumField || count("name") === 1) && { name: nameField?.label }),
    ...(count("sum") === 1 && { sum: sumField?.label }),
    phone: labelOf("customerPhone", "phone"),
    date: labelOf("date", "businessDate"),
  };
  const width = Math.max(...rows.map((row) => row.length));
  return Array.from({ length: width }, (_, column) => {
    const kind = kinds[column] ?? "";
    return (kinds.indexOf(kind) === column && labels[kind]) || `第 ${column + 1} 列`;
  });
}
