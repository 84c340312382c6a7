import type { ImportKind } from "../../../core/vocabulary";
import { type CellValue, type ReadSheet, readWholeWorkbook } from "../../readWorkbook";
import { readImportDate } from "./cells";
import { autoMapColumns, type ColumnMapping, normalizeHeader } from "./columns";
import type { ImportField } from "./kinds";

export interface ImportTable {
  sheetName: string;
  /** One for each column; empty for a column without a head. */
  headers: string[];
  /** The rows below the head, as a person reads them. */
  rows: CellValue[][];
  /** The numbers behind them: 1234.5 may show as "1,235". Absent where nothing else is stored. */
  values?: CellValue[][];
  /** The place of the head among the rows that hold anything; absent for a table that is no sheet. */
  headerRowIndex?: number;
  skippedSummaryRows?: number;
  /** Other sheets with the same heads: a list for each month, or for each kind of goods. */
  alike?: ImportTable[];
  /** Those of them that go on with the orders of the first one. */
  months?: ImportTable[];
  /** Names of the further sheets that hold rows. */
  unread?: string[];
}

export const HEADER_SEARCH_ROWS = 20;

const SUMMARY_ROW_PATTERN =
  /^(?:以上)?(?:合计|小计|总计|累计|共计|本页合计|本页小计|本页总计|本期合计|本期小计|总合计|合计金额|总计金额|累计金额)(?:[（(:：].*)?$/s;

/** Whether a cell names a sum and not a customer, product or account. */
export function isSummaryLabel(cell: CellValue | undefined): boolean {
  const text = String(cell ?? "");
  // Most cells are done here: a long sheet has a hundred thousand of them.
  return text.includes("计") && SUMMARY_ROW_PATTERN.test(text.replace(/[\s\u3000]/g, ""));
}

/**
 * The first sheet of a file that has rows below its head, and what the others are. A head is found by the names of the
 * fields, without them in the first row.
 */
export async function readImportSheet(file: File, fields: readonly ImportField[] = []): Promise<ImportTable> {
  const sheets = await readWholeWorkbook(file);
  if (sheets.length === 0) throw new Error("文件里没有可读的工作表");
  const filled = sheets.filter(({ texts }) => texts.length > 0);
  const tables = filled.map((sheet) => tableOf(sheet, fields));
  const first = tables.find(({ rows }) => rows.length > 0) ?? tables[0];
  if (!first) throw new Error(`工作表「${sheets[0]?.name || "未命名"}」里没有可读的数据行`);
  return withOthers(
    first,
    tables.filter((table) => table !== first && table.rows.length > 0),
    fields,
  );
}

const headsOf = ({ headers }: ImportTable) => headers.join("\t").trimEnd();
const nameOf = ({ sheetName }: ImportTable) => sheetName;

/** "12月", "2025年第一季度" and "1月销售明细", but not "全年", "未收款" or "12月报价". */
const isTime = ({ sheetName }: ImportTable) =>
  /\d|月|季|周|半年/.test(sheetName) &&
  /^(?:[\d\s一二三四五六七八九十年月日号份第季度周旬上中下半初底至到~.·/_-]|销售|营业|订单|开单|流水|明细|台账|记录|账|帐|表)+$/.test(
    sheetName,
  );

/** What the rows say of the fields: the year's list numbers them anew, and may write days and amounts in another form. */
function rowReader(headers: readonly string[], fields: readonly ImportField[]): (table: ImportTable) => string[] {
  const mapped = Object.entries(autoMapColumns(headers, fields));
  const columns = mapped.length > 0 ? mapped : headers.map((_, column) => ["", column] as const);
  const contentOf = (cell: CellValue = "", key: string) => {
    const day = /date$/i.test(key) ? readImportDate(cell) : undefined;
    return day ?? (Number.isNaN(Number(cell)) ? String(cell).trim() : Number(cell));
  };
  return ({ rows, values = rows }) =>
    // "制表：小周" stands below the list of every month.
    values
      .filter((row) => filledCells(row).length > 2)
      .map((row) => columns.map(([key, column]) => contentOf(row[column], key)).join("\t"));
}

function withOthers(first: ImportTable, others: readonly ImportTable[], fields: readonly ImportField[]): ImportTable {
  if (others.length === 0) return first;
  const alike = others.filter((table) => headsOf(table) === headsOf(first));
  const unread = others.filter((table) => !alike.includes(table)).map(nameOf);
  return { ...first, alike, months: monthsAfter(first, alike, fields), unread };
}

function monthsAfter(first: ImportTable, alike: readonly ImportTable[], fields: readonly ImportField[]): ImportTable[] {
  const months = isTime(first) ? alike.filter(isTime) : [];
  if (months.length === 0) return [];
  const rowsOf = rowReader(first.headers, fields);
  const seen = new Set(rowsOf(first));
  return months.filter((table) => {
    const rows = rowsOf(table);
    // A copy, or the list of the whole year, would bring every order twice.
    if (rows.some((row) => seen.has(row))) return false;
    for (const row of rows) seen.add(row);
    return true;
  });
}

/** Each month's list says them anew. */
const BALANCES: readonly ImportKind[] = ["openingReceivable", "openingPrepay", "accountBalance"];

/**
 * What is read of the workbook for a kind: the orders of all months, but not what was owed at the end of each, nor lists
 * of quotes, of void orders or of those that are still owed. Goods and customers that are named twice come in once.
 */
export function sheetsFor(kind: ImportKind, table: ImportTable): ImportTable {
  const { alike = [], months = [], unread = [], ...first } = table;
  if (alike.length === 0) return table;
  const others = kind === "orders" ? months : alike;
  const read = BALANCES.includes(kind) ? [] : others;
  const all = [first, ...read];
  return {
    ...first,
    sheetName: all.map(nameOf).join("、"),
    rows: all.flatMap(({ rows }) => rows),
    values: all.flatMap(({ rows, values = rows }) => values),
    skippedSummaryRows: all.reduce((sum, { skippedSummaryRows = 0 }) => sum + skippedSummaryRows, 0),
    unread: [...alike.filter((other) => !read.includes(other)).map(nameOf), ...unread],
  };
}

function tableOf(sheet: ReadSheet, fields: readonly ImportField[]): ImportTable {
  const { name, texts, values } = sheet;
  const scores = createScores(fields);
  const index = fields.length > 0 ? findHeaderRow(texts, scores) : 0;
  const { headers, lastRow } = readHeaders(sheet, index, scores);
  fillDown(sheet, lastRow, autoMapColumns(headers, fields));
  const kept = texts.flatMap((row, place) =>
    place > lastRow && !row.slice(0, 3).some((cell) => isSummaryLabel(cell)) ? place : [],
  );
  return {
    sheetName: name,
    headers,
    rows: kept.map((place) => texts[place] ?? []),
    values: kept.map((place) => values[place] ?? []),
    headerRowIndex: index,
    skippedSummaryRows: texts.length - lastRow - 1 - kept.length,
  };
}

/** What holds for each line beside a tall cell. A sum in one is that of all lines together. */
const HOLDS_FOR_EACH = "code name customerName businessDate date category group spec unit".split(" ");
/** So does the price of a piece, unless a sum is as tall: then it may be the price of all of them. */
const PRICES = ["price", "cost"];
const SUMS = ["amount", "totalAmount"];

/** Some programs write a number, a name or a day once, in a cell as tall as the lines that it holds for. */
function fillDown({ lines, texts, values, tall }: ReadSheet, headerRow: number, mapping: ColumnMapping): void {
  const rows = new Map(lines.map((line, index) => [line, index]));
  const columnsOf = (keys: readonly string[]) => new Set(keys.map((key) => mapping[key]));
  const [own, prices, sums] = [HOLDS_FOR_EACH, PRICES, SUMS].map(columnsOf);
  const summed = new Set(tall.filter(({ column }) => sums?.has(column)).map(({ line }) => line));
  for (const { column, line, lastLine } of tall) {
    const first = rows.get(line);
    const holdsForEach = own?.has(column) || (prices?.has(column) && !summed.has(line));
    if (!holdsForEach || first === undefined || first <= headerRow) continue;
    for (let below = line + 1; below <= lastLine; below++) {
      const index = rows.get(below);
      for (const cells of [texts, values]) {
        const row = index === undefined ? undefined : cells[index];
        if (row) row[column] = cells[first]?.[column] ?? "";
      }
    }
  }
}

/** Longer cells are sentences. */
const LONGEST_HEADER = 24;
const EXACT = 20;

/** Tells how much a cell looks like the head of a column. */
function createScores(fields: readonly ImportField[]): (cell: string) => number {
  const names = fields.flatMap(({ aliases }) => aliases.map(normalizeHeader));
  const needed = fields.filter(({ required }) => required).map(({ aliases }) => new Set(aliases.map(normalizeHeader)));
  return (cell) => {
    const text = normalizeHeader(cell);
    if (text === "" || text.length > LONGEST_HEADER) return 0;
    if (names.includes(text)) return EXACT + 6 * needed.filter((aliases) => aliases.has(text)).length;
    if (names.some((name) => text.startsWith(name))) return 8;
    return names.some((name) => text.includes(name)) ? 2 : 0;
  };
}

const filledCells = (row: readonly CellValue[]) => row.map(String).filter((cell) => cell.trim() !== "");

/** Where no row names its columns in known words, the first one that is no title is the head: the user tells them apart. */
function findFirstWideRow(rows: readonly string[][]): number {
  const widths = rows.slice(0, HEADER_SEARCH_ROWS).map((row) => filledCells(row).length);
  return widths.findIndex((width) => width >= Math.max(...widths) / 2);
}

function findHeaderRow(rows: readonly string[][], scoreOf: (cell: string) => number): number {
  let best = { index: findFirstWideRow(rows), score: 9 };
  for (const [index, row] of rows.slice(0, HEADER_SEARCH_ROWS).entries()) {
    const cells = filledCells(row);
    const scores = cells.map(scoreOf).filter((score) => score > 0);
    const share = scores.length / cells.length;
    const isLate = index > 2 && scores.length < 3 && share < 0.6;
    if (cells.length < 2 || scores.length < 2 || share < 0.12 || isLate) continue;
    const score = scores.reduce((sum, each) => sum + each, 0);
    if (score > best.score) best = { index, score };
  }
  return best.index;
}

/**
 * A head may fill two rows: "金额" over "应收" and "已收", and beside them cells that reach over both rows. Such a sheet
 * holds the text of a merged cell in its first one only.
 */
function readHeaders({ lines, texts, tall }: ReadSheet, index: number, scoreOf: (cell: string) => number) {
  const width = texts.reduce((widest, row) => Math.max(widest, row.length), 0);
  const rowAt = (place: number) => Array.from({ length: width }, (_, column) => texts[place]?.[column]?.trim() ?? "");
  const [above, own, below] = [rowAt(index - 1), rowAt(index), rowAt(index + 1)];
  const isGroup = (column: number) => own[column] === "" || (column + 1 < width && own[column + 1] === "");
  const filled = below.flatMap((cell, column) => (cell ? { cell, column } : []));
  const reachesOver = tall.some(({ line, lastLine }) => line === lines[index] && lastLine === lines[index + 1]);
  const hasSecondRow =
    filled.every(({ cell, column }) => isGroup(column) && !/\d/.test(cell)) &&
    (reachesOver || filled.filter(({ cell }) => scoreOf(cell) >= EXACT).length >= 2);
  const headers = own.map((cell, column) => {
    if (hasSecondRow && below[column]) return below[column];
    return cell || (scoreOf(above[column] ?? "") >= EXACT ? (above[column] ?? "") : "");
  });
  return { headers, lastRow: hasSecondRow ? index + 1 : index };
}
