import { filledHeader, isDayCell, readSheetNumber, withoutUnit } from "../importCells";
import { type CellValue, type ReadSheet, readWholeWorkbook } from "../readWorkbook";

// How a sheet with the shop's own headers in its first line becomes rows.

export interface SheetImport<Row> {
  rows: Row[];
  /** Lines that were left out and why, and what is wrong with the file. */
  errors: string[];
  /** All lines under the header, also those left out. */
  total: number;
  sheetName: string;
  /** Says which further sheets hold lines; empty without any. */
  unread?: string;
  /** The fields for which the sheet has no column: it says nothing of them. */
  absent?: readonly string[];
}

/** The names that a column may have, the best first. */
type Headers = readonly string[];

/** One line of the sheet. A cell is that of the first header which has one filled. */
export interface LineCells {
  line: number;
  /** Whether the sheet has the column at all. */
  has: (headers: Headers) => boolean;
  text: (headers: Headers) => string;
  /** 0 when blank. What cannot be read is noted, and the line is left out. */
  number: (headers: Headers, read?: (value: CellValue, text: string) => number | undefined) => number;
}

/**
 * Reads the first sheet line by line. `readLine` gives the row, or says why there is none; `columns` names some
 * headers for the user whose sheet has no data, and `fields` has those of each field.
 */
export async function readSheetImport<Row>(
  file: File,
  columns: string,
  fields: Readonly<Record<string, Headers>>,
  readLine: (cells: LineCells) => Row | string,
): Promise<SheetImport<Row>> {
  const [sheet, ...others] = await readWholeWorkbook(file);
  if (!sheet) {
    return { rows: [], errors: ["文件里没有可读的工作表，请使用下载的模板格式"], total: 0, sheetName: "" };
  }
  const rows: Row[] = [];
  const errors: string[] = [];
  const total = Math.max(0, sheet.lines.length - 1);
  for (const { cells, faults } of linesOf(sheet)) {
    const row = readLine(cells);
    const reason = typeof row === "string" ? row : faults[0];
    if (reason !== undefined) errors.push(`第 ${cells.line} 行：${reason}，已跳过`);
    else rows.push(row as Row);
  }
  if (total === 0) errors.push(`没有读到数据行。请确认第一行是表头（${columns}…）`);
  const headers = (sheet.texts[0] ?? []).map((text) => text.trim());
  const absent = Object.keys(fields).filter((field) => !fields[field]?.some((name) => headers.includes(name)));
  return { rows, errors, total, sheetName: sheet.name, unread: tellUnread(others), absent };
}

export function tellUnread(others: readonly ReadSheet[]): string {
  const names = others.filter(({ lines }) => lines.length > 1).map(({ name }) => name);
  return names.length > 0 ? `只读了第一张工作表，还有没有读的：${names.join("、")}` : "";
}

/** What the sheet says of a record that is there already: a price list without stock leaves the stock alone. */
export const givenFields = <Fields extends object>(fields: Fields, absent: readonly string[] = []): Partial<Fields> =>
  Object.fromEntries(Object.entries(fields).filter(([field]) => !absent.includes(field))) as Partial<Fields>;

function* linesOf({ lines, texts, values }: ReadSheet): Generator<{ cells: LineCells; faults: string[] }> {
  const headers = (texts[0] ?? []).map((text) => text.trim());
  // Of two columns with one header the first counts.
  const columns = headers.map((header, column) => [header, column] as const).reverse();
  const byHeader = <Cell>(row: readonly Cell[] = []): Record<string, Cell | undefined> =>
    Object.fromEntries(columns.map(([header, column]) => [header, row[column]]));
  for (let index = 1; index < lines.length; index++) {
    const [text, value] = [byHeader(texts[index]), byHeader(values[index])];
    const faults: string[] = [];
    const cells: LineCells = {
      line: lines[index] ?? 0,
      has: (names) => names.some((name) => headers.includes(name)),
      text: (names) => text[filledHeader(text, names) ?? ""]?.trim() ?? "",
      number: (names, read = readSheetNumber) => {
        const header = filledHeader(text, names);
        if (header === undefined) return read("", "") ?? 0;
        const shown = text[header] ?? "";
        const number = isDayCell(value[header], shown) ? undefined : read(withoutUnit(value[header] ?? ""), shown);
        if (number === undefined) faults.push(`「${header}」的内容「${shown.trim()}」无法识别`);
        return number ?? 0;
      },
    };
    yield { cells, faults };
  }
}

/** Tells whether a text was there before, blanks around it and letter case aside. A blank one never was. */
export function createSeenTexts(): (text: string) => boolean {
  const seen = new Set<string>();
  return (text) => {
    const key = text.trim().toLowerCase();
    if (key === "") return false;
    if (seen.has(key)) return true;
    seen.add(key);
    return false;
  };
}
