import { filledHeader, isDayCell, isSpoiltNumber, readSheetNumber, withoutUnit } from "../importCells";
import { type CellValue, type ReadSheet, readWholeWorkbook } from "../readWorkbook";
import {
  fillDown,
  findSummaryLabel,
  HEADER_SEARCH_ROWS,
  type ListRows,
  readHeaders,
  readRowsBelow,
  tellNoRecord,
} from "./listRows";

// How a sheet with the shop's own headers becomes rows.

export interface SheetImport<Row> {
  rows: Row[];
  /** Lines that were left out and why, and what is wrong with the file. */
  errors: string[];
  /** All lines under the header, also those left out. */
  total: number;
  sheetName: string;
  /** Says which further sheets hold lines, and which columns are not taken over; empty without any. */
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
 * Reads the first sheet that has such headers line by line. `readLine` gives the row, or says why there is none; `columns` names some
 * headers for the user whose sheet has no data, and `fields` has those of each field.
 */
export async function readSheetImport<Row>(
  file: File,
  columns: string,
  fields: Readonly<Record<string, Headers>>,
  readLine: (cells: LineCells) => Row | string,
  /** Why a row is one too many, after those that were taken. A line with a fault is none: the next of its name counts. */
  findRepeat: (row: Row) => string | false,
): Promise<SheetImport<Row>> {
  const sheets = await readWholeWorkbook(file);
  const known = new Set(Object.values(fields).flat());
  const found = sheets.find((each) => findHead(each, known) !== undefined);
  const sheet = found ?? sheets[0];
  if (!sheet) {
    return { rows: [], errors: ["文件里没有可读的工作表，请使用下载的模板格式"], total: 0, sheetName: "" };
  }
  const rows: Row[] = [];
  const errors: string[] = [];
  const head = findHead(sheet, known) ?? 0;
  const { headers: heads, lastRow } = readHeaders(sheet, head, (cell) => known.has(nameOfHead(cell, known)));
  const named = heads.map((text) => nameOfHead(text, known));
  const columnOf = (names: Headers) => named.findIndex((text) => names.includes(text));
  fillDown(
    sheet,
    lastRow,
    Object.fromEntries(Object.entries(fields).map(([field, names]) => [field, columnOf(names)])),
  );
  const below = readRowsBelow(sheet, lastRow, heads);
  const list = { ...below, headers: below.headers.map((text) => nameOfHead(text, known)) };
  for (const { cells, faults, sum } of linesOf(list)) {
    const row = tellNoRecord(sum) || readLine(cells);
    const reason = typeof row === "string" ? row : (faults[0] ?? findRepeat(row));
    if (reason) errors.push(`第 ${cells.line} 行：${reason}，已跳过`);
    else rows.push(row as Row);
  }
  const total = list.lines.length;
  if (total === 0) errors.push(`没有读到数据行。请确认第一行是表头（${columns}…）`);
  const absent = Object.keys(fields).filter((field) => !fields[field]?.some((name) => list.headers.includes(name)));
  const strange = list.headers.filter((header) => header && !known.has(header));
  const unread = [tellUnread(sheets, sheet), strange.length > 0 && `没有导入的列：${strange.join("、")}`];
  return { rows, errors, total, sheetName: sheet.name, unread: unread.filter(Boolean).join("；"), absent };
}

/**
 * The header that a cell of the head means: "单价（元）", "*单价" and "单价/元" are one of "单价". The price of a thousand is no
 * price of a piece, whatever stands before the brackets.
 */
function nameOfHead(text: string, known: ReadonlySet<string>): string {
  if (known.has(text)) return text;
  const bare = text.replace(/[\s*＊]/g, "").replace(/[（(【[][^）)】\]千百万令]*[）)】\]]$|[/／][^千百万令]*$|元$/, "");
  return known.has(bare) ? bare : text;
}

/** Titles may stand above the head. A sheet that tells how to fill the list names its columns one by one. */
function findHead({ texts }: ReadSheet, known: ReadonlySet<string>): number | undefined {
  const index = texts
    .slice(0, HEADER_SEARCH_ROWS)
    .findIndex((row) => row.filter((text) => known.has(nameOfHead(text.trim(), known))).length > 1);
  return index < 0 ? undefined : index;
}

export function tellUnread(sheets: readonly ReadSheet[], read: ReadSheet | undefined): string {
  const names = sheets.filter((sheet) => sheet.name !== read?.name && sheet.lines.length > 1).map(({ name }) => name);
  return names.length > 0 ? `只读了工作表「${read?.name}」，还有没有读的：${names.join("、")}` : "";
}

/** What the sheet says of a record that is there already: a price list without stock leaves the stock alone. */
export const givenFields = <Fields extends object>(fields: Fields, absent: readonly string[] = []): Partial<Fields> =>
  Object.fromEntries(Object.entries(fields).filter(([field]) => !absent.includes(field))) as Partial<Fields>;

function* linesOf({
  headers,
  lines,
  texts,
  values,
}: ListRows): Generator<{ cells: LineCells; faults: string[]; sum: string }> {
  // Of two columns with one header the first counts. One without says of nothing what it holds.
  const columns = headers.flatMap((header, column) => (header ? [[header, column] as const] : [])).reverse();
  const byHeader = <Cell>(row: readonly Cell[] = []): Record<string, Cell | undefined> =>
    Object.fromEntries(columns.map(([header, column]) => [header, row[column]]));
  for (let index = 0; index < lines.length; index++) {
    const [text, value] = [byHeader(texts[index]), byHeader(values[index])];
    const faults: string[] = [];
    const cells: LineCells = {
      line: lines[index] ?? 0,
      has: (names) => names.some((name) => headers.includes(name)),
      text: (names) => {
        const header = filledHeader(text, names) ?? "";
        const shown = text[header]?.trim() ?? "";
        if (isSpoiltNumber(shown)) faults.push(`「${header}」的号码已被表格软件缩写成 ${shown}`);
        return shown;
      },
      number: (names, read = readSheetNumber) => {
        const header = filledHeader(text, names);
        if (header === undefined) return read("", "") ?? 0;
        const shown = text[header] ?? "";
        const number = isDayCell(value[header], shown) ? undefined : read(withoutUnit(value[header] ?? ""), shown);
        if (number === undefined) faults.push(`「${header}」的内容「${shown.trim()}」无法识别`);
        return number ?? 0;
      },
    };
    yield { cells, faults, sum: findSummaryLabel(texts[index]) ?? "" };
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
