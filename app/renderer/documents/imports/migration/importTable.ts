import type { Customer } from "../../../core/records/customer";
import type { ImportKind } from "../../../core/vocabulary";
import { type CellValue, type ReadSheet, readEverySheet } from "../../readWorkbook";
import { fillDown, HEADER_SEARCH_ROWS, isBroughtForward, isSummaryRow, readHeaders, readRowsBelow } from "../listRows";
import { readImportDate, tellsSum } from "./cells";
import { autoMapColumns, normalizeHeader } from "./columns";
import { nameCustomersByTab } from "./customerTabs";
import { nameColumns } from "./headless";
import { IMPORT_KINDS, type ImportField } from "./kinds";
import { alignMonths } from "./monthColumns";
import { addsWays, joinPaymentColumns } from "./paymentColumns";
import { completeDays, nameFileBySheet, takeDayFromTab } from "./sheetDays";

export interface ImportTable {
  sheetName: string;
  /** One for each column; empty for a column without a head. */
  headers: string[];
  /** The rows below the head, as a person reads them. */
  rows: CellValue[][];
  /** The numbers behind them: 1234.5 may show as "1,235". Absent where nothing else is stored. */
  values?: CellValue[][];
  /** Where each row stands in the file, as the user finds it there; absent for a table that is no sheet. */
  places?: string[];
  /** The sheet of each row, where several were read. */
  tabs?: string[];
  /** The columns in which the cell of a row above reaches into each row; absent for a table that is no sheet. */
  reachedFromAbove?: (readonly number[])[];
  /** The place of the head among the rows that hold anything; absent for a table that is no sheet. */
  headerRowIndex?: number;
  skippedSummaryRows?: number;
  /** What the sheet itself adds up, with the number of rows that stand above. */
  sums?: { above: number; cells: CellValue[] }[];
  /** Other sheets with the same heads: a list for each month, or for each kind of goods. */
  alike?: ImportTable[];
  /** Those of them that go on with the orders of the first one: of other months, or of other customers. */
  months?: ImportTable[];
  /** What stands above the head. */
  title?: string;
  /** The last column holds the name of the sheet, which is that of the customer. */
  isCustomerTab?: true;
  /** The first row is a record: no words tell what the columns hold. */
  hasNoHead?: true;
  /** Names of the further sheets that hold rows. */
  unread?: string[];
}

/**
 * The first sheet of a file that holds a list, and what the others are. A head is found by the names of the fields,
 * without them in the first row.
 */
export async function readImportSheet(
  file: File,
  fields: readonly ImportField[] = [],
  customers: readonly Pick<Customer, "name">[] = [],
): Promise<ImportTable> {
  const all = await readEverySheet(file);
  const sheets = all.filter(({ isHidden }) => !isHidden);
  if (sheets.length === 0) throw new Error("文件里没有可读的工作表");
  const filled = all.filter(({ texts }) => texts.length > 0);
  const fileNames = nameFileBySheet(
    file.name,
    filled.map(({ name }) => name),
  );
  const read = joinPaymentColumns(
    filled.map((sheet, index) => tableOf(sheet, fields, fileNames[index] ?? file.name)),
    fields,
  );
  const named = nameCustomersByTab(
    read.filter((_, index) => !filled[index]?.isHidden),
    fields,
    customers,
  );
  const isOfDays = fields.some(({ key }) => key === "businessDate");
  const months = named.filter((table) => isOfDays && isTime(table) && !table.isCustomerTab && tellsSales(table));
  const aligned = alignMonths(months, fields);
  const tables = named.map((table) => aligned[months.indexOf(table)] ?? table);
  const first =
    tables.find((table) => isList(table, fields) && !isBesideSales(table, fields, tables)) ??
    tables.find((table) => isList(table, fields)) ??
    tables.find(({ rows }) => rows.length > 0) ??
    tables[0];
  if (!first) throw new Error(`工作表「${sheets[0]?.name || "未命名"}」里没有可读的数据行`);
  const whole = withOthers(
    first,
    tables.filter((table) => table !== first && table.rows.length > 0),
    fields,
  );
  // Finished months are often hidden; so are lists of words to choose from.
  const heads = new Set([first, ...months].map(headsOf));
  const hidden = read
    .filter((table, index) => filled[index]?.isHidden && table.rows.length > 0 && heads.has(headsOf(table)))
    .map(({ sheetName }) => `${sheetName}（已隐藏）`);
  return hidden.length > 0 ? { ...whole, unread: [...(whole.unread ?? []), ...hidden] } : whole;
}

/** Sheets that tell how to fill the others name the same columns. */
const INSTRUCTIONS = /说明|须知|指南|示例|样例|封面|目录/;

function isList({ sheetName, headers, rows, hasNoHead }: ImportTable, fields: readonly ImportField[]): boolean {
  const mapping = autoMapColumns(headers, fields);
  const isKnown = Object.keys(mapping).length > 1 && fields.some(({ key, required }) => required && key in mapping);
  return rows.length > 0 && isKnown && !hasNoHead && !INSTRUCTIONS.test(sheetName);
}

/** Whether the sheet tells what was sold on which day. */
function tellsSales({ headers, rows }: ImportTable): boolean {
  const { businessDate, amount, totalAmount, price } = autoMapColumns(headers, IMPORT_KINDS.orders.fields);
  const hasSums = (amount ?? totalAmount ?? price) !== undefined || headers.some(addsWays);
  return rows.length > 0 && businessDate !== undefined && hasSums;
}

/** A sheet that sums up the months, or lists their customers, may stand before them. */
function isBesideSales(table: ImportTable, fields: readonly ImportField[], tables: readonly ImportTable[]): boolean {
  const orders = IMPORT_KINDS.orders.fields;
  if (fields.every(({ key }) => key !== "businessDate") || tellsSales(table)) return false;
  const isOther = fields.every((field) => orders.includes(field)) || /汇总|统计|合计|总[表览]/.test(table.sheetName);
  return isOther && tables.some((each) => tellsSales(each) && isList(each, fields));
}

const headsOf = ({ headers }: ImportTable) => headers.join("\t").trimEnd();
const nameOf = ({ sheetName }: ImportTable) => sheetName;

/** "12月", "2025年第一季度" and "1月销售明细", but not "全年", "未收款" or "12月报价". */
const isTime = (table: ImportTable) => {
  const name = withoutNumber(table);
  return /\d|月|季|周|半年/.test(name) && isOfSales(name);
};

const isOfSales = (name: string) =>
  /^(?:[\d\s元一二三四五六七八九十年月日号份第季度周旬上中下半初底至到~.·/_-]|销售|营业|订单|开单|流水|明细|台账|记录|账|帐|表)+$/.test(
    name,
  );

/** A spreadsheet program calls the sheet that goes on with 流水账, or is its copy, 流水账 (2). */
const withoutNumber = ({ sheetName }: ImportTable) => sheetName.replace(/\s*[(（]\d+[)）]$/, "");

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
  const alike = others.filter((table) => headsOf(table) === headsOf(first) && !INSTRUCTIONS.test(table.sheetName));
  const unread = others.filter((table) => !alike.includes(table)).map(nameOf);
  return { ...first, alike, months: monthsAfter(first, alike, fields), unread };
}

function monthsAfter(first: ImportTable, alike: readonly ImportTable[], fields: readonly ImportField[]): ImportTable[] {
  const name = withoutNumber(first);
  const isPart = (table: ImportTable) => isOfSales(name) && withoutNumber(table) === name;
  const goesOn = (table: ImportTable) =>
    first.isCustomerTab ? table.isCustomerTab : (isTime(first) && isTime(table)) || isPart(table);
  const months = alike.filter(goesOn);
  if (months.length === 0) return [];
  const rowsOf = rowReader(first.headers, fields);
  const seen = new Set(rowsOf(first));
  return months.filter((table) => {
    const rows = rowsOf(table);
    // A copy, or the list of the whole year, would bring every order twice. A few rows may be debts of the month before, and
    // "复印 0.50" without a day is sold every month.
    const repeated = rows.filter((row) => seen.has(row)).length;
    if (repeated > Math.min(rows.length * 0.5, seen.size * 0.8)) return false;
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
  const placesOf = ({ sheetName, places = [] }: ImportTable) =>
    read.length > 0 ? places.map((place) => `「${sheetName}」${place}`) : places;
  return {
    ...first,
    sheetName: all.map(nameOf).join("、"),
    places: all.flatMap(placesOf),
    tabs: all.flatMap(({ sheetName, rows }) => rows.map(() => sheetName)),
    reachedFromAbove: all.flatMap(({ rows, reachedFromAbove = rows.map(() => []) }) => reachedFromAbove),
    rows: all.flatMap(({ rows }) => rows),
    values: all.flatMap(({ rows, values = rows }) => values),
    sums: all.flatMap(({ sums = [] }, index) => {
      const before = all.slice(0, index).reduce((count, { rows }) => count + rows.length, 0);
      return sums.map(({ above, cells }) => ({ above: above + before, cells }));
    }),
    skippedSummaryRows: all.reduce((sum, { skippedSummaryRows = 0 }) => sum + skippedSummaryRows, 0),
    unread: [...alike.filter((other) => !read.includes(other)).map(nameOf), ...unread],
  };
}

function tableOf(sheet: ReadSheet, fields: readonly ImportField[], fileName: string): ImportTable {
  const scores = createScores(fields);
  const index = fields.length > 0 ? findHeaderRow(sheet.texts, scores) : 0;
  const isHead = (cell: string) => scores(cell) >= EXACT;
  const ownNames = fields.length > 0 ? nameColumns(sheet.texts.slice(index), fields, isHead) : undefined;
  const { headers: heads, lastRow } = ownNames
    ? { headers: ownNames, lastRow: index - 1 }
    : readHeaders(sheet, index, isHead);
  fillDown(sheet, lastRow, autoMapColumns(heads, fields), tellsSum);
  const list = readRowsBelow(sheet, lastRow, heads);
  const reached = columnsReachedFromAbove(sheet, list.headers.length === heads.length ? list.lines : []);
  // The year may stand in the head itself, above "月" and "日".
  const titles = sheet.texts.slice(0, lastRow + 1).flat();
  const names = { fileName, sheetName: sheet.name, titles };
  const isOfDays = fields.some(({ key }) => key === "businessDate");
  if (isOfDays && autoMapColumns(list.headers, fields).businessDate === undefined) takeDayFromTab(list, names);
  const { headers, lines, texts, values } = list;
  const title = sheet.texts.slice(0, index).flat().join(" ").trim();
  const { businessDate, date, customerName = -1, itemName = -1, name } = autoMapColumns(headers, fields);
  const dayColumn = businessDate ?? date;
  const isBook = isOfDays && !/截[至止]|欠款|应收|余额/.test(title + sheet.name);
  completeDays(list, dayColumn, { ...names, isBook });
  // In the account of one customer, only the first line is of a debt that stands nowhere else.
  const isOldDebt = (row: readonly string[]) =>
    isBroughtForward(row[itemName]) && (customerName < 0 ? row === texts[0] : !!row[customerName]?.trim());
  const isSum = (row: readonly string[]) => !isOldDebt(row) && isSummaryRow(row, [dayColumn, customerName, name]);
  const kept = texts.flatMap((row, place) => (isSum(row) ? [] : place));
  return {
    sheetName: sheet.name,
    headers,
    rows: kept.map((place) => texts[place] ?? []),
    values: kept.map((place) => values[place] ?? []),
    places: kept.map((place) => `第 ${lines[place]} 行`),
    reachedFromAbove: kept.map((place) => reached.get(lines[place] ?? 0) ?? []),
    ...(ownNames ? { hasNoHead: true } : { headerRowIndex: index }),
    ...(title && { title }),
    skippedSummaryRows: texts.length - kept.length,
    sums: texts.flatMap((row, place) =>
      isSum(row) ? { above: kept.filter((each) => each < place).length, cells: values[place] ?? [] } : [],
    ),
  };
}

/** By the line of the file. The halves of a list that goes on beside itself share their lines: nothing is known of them. */
function columnsReachedFromAbove({ tall }: ReadSheet, lines: readonly number[]): Map<number, number[]> {
  const columns = new Map<number, number[]>(lines.map((line) => [line, []]));
  for (const { column, line, lastLine } of tall) {
    for (let below = line + 1; below <= lastLine; below++) columns.get(below)?.push(column);
  }
  return columns;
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
  const widest = Math.max(...widths);
  return widths.findIndex((width) => width >= widest / 2 && (width > 1 || widest === 1));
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
