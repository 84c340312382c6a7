import { isSoundDay } from "../core/basics/dates";
import { roundMoney } from "../core/basics/numbers";

/** One sheet of a workbook, as plain rows: its look follows from what the rows hold. */
export interface SheetSpec {
  /** The tab's name; the first 31 characters are used. */
  name: string;
  rows: SheetRow[];
  /** Column widths in characters, first column first. */
  widths?: number[];
  /** Indices of the header rows; absent: row 0, if it has at least 3 filled cells. */
  headerRows?: number[];
  /** Indices of rows that are totals although they do not begin with a word like "合计". */
  totalRows?: number[];
}

export type SheetCell = string | number | null | undefined;
export type SheetRow = readonly SheetCell[];

/** Colours of every exported sheet, RGB in hexadecimal. */
export const EXCEL_PALETTE = {
  headerBg: "388E3C",
  headerFg: "FFFFFF",
  sectionBg: "E8F5E9",
  sectionFg: "2E7D32",
  totalBg: "EEEEEE",
  stripBg: "FAFAFA",
  border: "E0E0E0",
  totalLine: "BDBDBD",
  titleFg: "212121",
  dangerFg: "C62828",
  successFg: "00796B",
} as const;

export interface BorderSide {
  style: "thin" | "medium";
  color: { rgb: string };
}

export interface CellStyle {
  fill?: string;
  font?: { bold?: boolean; size?: number; color?: string };
  align?: "left" | "center" | "right";
  /** Vertically centred. */
  middle?: boolean;
  border?: { top: BorderSide; bottom: BorderSide; left: BorderSide; right: BorderSide };
  numberFormat?: string;
}

/** A text whose style has a number format is a day, or a day and a time. */
export interface StyledCell {
  value?: string | number;
  style?: CellStyle;
}

export interface StyledRow {
  kind: RowKind;
  cells: StyledCell[];
  /** Points; absent: the default height. */
  height?: number;
  /** The first cell runs across the whole sheet. */
  merged: boolean;
  /** Which texts that are too long for their column go on in a second line: all, or those that the next cell cuts. */
  wraps?: "all" | "cut";
}

export interface StyledSheet {
  /** Dressed one by one as they are asked for: all at once, those of a long list would fill the memory. */
  rows: Iterable<StyledRow>;
  count: number;
  /** Cells of the widest row. */
  width: number;
  /** The index of the header row, if there is one and no more. */
  head?: number;
}

export const excelBorderSide = (
  style: BorderSide["style"] = "thin",
  color: string = EXCEL_PALETTE.border,
): BorderSide => ({ style, color: { rgb: color } });

export const excelThinBorders = () => ({
  top: excelBorderSide(),
  bottom: excelBorderSide(),
  left: excelBorderSide(),
  right: excelBorderSide(),
});

/** Above this, borders, stripes and heights of data rows are left out: they cost more than they help. */
const LARGE_SHEET_ROWS = 20_000;

const MONEY_HEADER =
  /金额|应收|已收|已结|未结|余额|小计|合计|单价|价|费|款|成本|毛利|收入|支出|工资|退款|折让|让利|抹零|核销|营业额|预存|额度|员工绩效|^账龄/;
const NOT_MONEY_HEADER = /折扣|率|方式|类别|账期|天数/;
const COUNT_LABEL = /数[:：]?$/;
const STATUS_HEADER = /状态|是否/;
const DATE_HEADER = /日期|时间|最早|最近/;
const DATE = /^\d{4}-\d\d-\d\d( \d\d:\d\d(:\d\d)?)?$/;
/** But a customer may be called 合计广告. */
const TOTAL_LABEL = /^(?:合计|总计|小计)(?:[（(:：].*)?$|^其中(?:已退|多收)/;
const BAD_STATUS = /^(未结|未付|未收|挂账|停用|逾期|待审|待开票|作废|超限)/;
const GOOD_STATUS = /^(已结|已收|已付|启用|已开票|结清|正常)/;

export type RowKind = "blank" | "header" | "total" | "title" | "section" | "meta" | "data";

const textOf = (cell: SheetCell) => String(cell ?? "").trim();
const isFilled = (cell: SheetCell) => textOf(cell) !== "";

const FILL: Partial<Record<RowKind, string>> = {
  header: EXCEL_PALETTE.headerBg,
  section: EXCEL_PALETTE.sectionBg,
  total: EXCEL_PALETTE.totalBg,
};

const FONT: Partial<Record<RowKind, CellStyle["font"]>> = {
  title: { bold: true, size: 14, color: EXCEL_PALETTE.titleFg },
  header: { bold: true, color: EXCEL_PALETTE.headerFg },
  section: { bold: true, color: EXCEL_PALETTE.sectionFg },
  total: { bold: true },
};

const ALIGN: Partial<Record<RowKind, CellStyle["align"]>> = { title: "center", header: "center", section: "left" };

const HEIGHT: Partial<Record<RowKind, number>> = { title: 24, header: 20, section: 18 };

const inTable = (kind: RowKind | undefined) => kind === "header" || kind === "data" || kind === "total";

function findHeaderRows({ rows, headerRows }: SheetSpec): Set<number> {
  if (headerRows) return new Set(headerRows);
  return new Set((rows[0] ?? []).filter(isFilled).length >= 3 ? [0] : []);
}

/** 0, 1, or 2 for any more. */
function countFilled(row: SheetRow): number {
  const first = row.findIndex(isFilled);
  if (first < 0) return 0;
  return row.some((cell, column) => column > first && isFilled(cell)) ? 2 : 1;
}

function kindsOfRows(spec: SheetSpec, headers: Set<number>): RowKind[] {
  const totals = new Set(spec.totalRows);
  const firstHeader = Math.min(...headers, spec.rows.length);
  const kinds: RowKind[] = [];
  let tableWidth = 0;
  spec.rows.forEach((row, index) => {
    const filled = countFilled(row);
    const label = textOf(row[0]);
    const kind = (): RowKind => {
      if (filled === 0) return "blank";
      if (headers.has(index)) return "header";
      if (TOTAL_LABEL.test(label) || totals.has(index)) return "total";
      // A record with nothing but a name is no heading: it fills every column of the table that it stands in.
      const isRecord = inTable(kinds[index - 1]) && row.length === tableWidth;
      // Merged, a row would show its first cell alone.
      if (filled === 1 && label && !isRecord) {
        if (index === 0) return "title";
        return label.length > 20 ? "meta" : "section";
      }
      return index < firstHeader ? "meta" : "data";
    };
    kinds.push(kind());
    if (kinds[index] === "header") tableWidth = row.length;
  });
  return kinds;
}

interface Columns {
  money: Set<number>;
  status: Set<number>;
  date: Set<number>;
}

/** A column found in any header, or beside any label above the table, counts for the whole sheet. */
function findColumns(rows: SheetRow[], kinds: RowKind[]): Columns {
  const columns: Columns = { money: new Set(), status: new Set(), date: new Set() };
  rows.forEach((row, index) => {
    const kind = kinds[index];
    if (kind !== "header" && kind !== "meta") return;
    row.forEach((cell, column) => {
      const text = textOf(cell);
      if (text === "") return;
      if (kind === "header") {
        if (MONEY_HEADER.test(text) && !NOT_MONEY_HEADER.test(text)) columns.money.add(column);
        if (STATUS_HEADER.test(text)) columns.status.add(column);
        if (DATE_HEADER.test(text)) columns.date.add(column);
      } else if (!/[:：]$/.test(text) && typeof row[column + 1] === "number") {
        columns.money.add(column + 1);
      }
    });
  });
  return columns;
}

/** How many cells each row of a table gets, so that fills and borders run across it; 0 outside tables. */
function tableWidths(rows: SheetRow[], kinds: RowKind[]): number[] {
  const widths = rows.map(() => 0);
  let start = 0;
  const close = (end: number) => {
    const width = rows.slice(start, end).reduce((widest, row) => Math.max(widest, row.length), 0);
    widths.fill(width, start, end);
  };
  kinds.forEach((kind, index) => {
    const open = index > start;
    if (!inTable(kind)) {
      if (open) close(index);
      start = index + 1;
    } else if (kind === "header" && open) {
      close(index);
      start = index;
    }
  });
  close(rows.length);
  return widths;
}

function rowStyle(kind: RowKind, striped: boolean, large: boolean): CellStyle {
  const style: CellStyle = {};
  const fill = striped ? EXCEL_PALETTE.stripBg : FILL[kind];
  if (fill) style.fill = fill;
  if (FONT[kind]) style.font = FONT[kind];
  if (ALIGN[kind]) {
    style.align = ALIGN[kind];
    style.middle = true;
  }
  if (kind === "header" || (kind === "data" && !large)) style.border = excelThinBorders();
  if (kind === "total") {
    style.border = { ...excelThinBorders(), top: excelBorderSide("medium", EXCEL_PALETTE.totalLine) };
  }
  return style;
}

/** The styles of a row's cells. Rows that look the same share them: a long list has a million cells. */
const looksFrom = (plain: CellStyle) => {
  const number: CellStyle = { ...plain, align: "right", middle: true };
  return {
    plain,
    number,
    money: { ...number, numberFormat: "#,##0.00" },
    price: { ...number, numberFormat: "#,##0.00##" },
    day: { ...plain, align: "left", numberFormat: "yyyy-mm-dd" },
    minute: { ...plain, align: "left", numberFormat: "yyyy-mm-dd hh:mm" },
    second: { ...plain, align: "left", numberFormat: "yyyy-mm-dd hh:mm:ss" },
    bad: { ...plain, font: { color: EXCEL_PALETTE.dangerFg } },
    good: { ...plain, font: { color: EXCEL_PALETTE.successFg } },
  } satisfies Record<string, CellStyle>;
};

type Look = keyof ReturnType<typeof looksFrom>;

/** The label is what stands above the cell in its table, or beside it where there is none. */
function lookOf(kind: RowKind, cell: SheetCell, column: number, columns: Columns, label: SheetCell): Look {
  if (kind !== "header" && typeof cell === "number") {
    if (!columns.money.has(column) || COUNT_LABEL.test(textOf(label))) return "number";
    // A page copied for 0.035 would read 0.04 beside its sum.
    return roundMoney(cell) === cell ? "money" : "price";
  }
  if (kind !== "data") return "plain";
  if (columns.date.has(column) && typeof cell === "string" && isDate(cell)) return DATE_LOOKS[cell.length] ?? "plain";
  if (!columns.status.has(column)) return "plain";
  const text = textOf(cell);
  if (BAD_STATUS.test(text)) return "bad";
  return GOOD_STATUS.test(text) ? "good" : "plain";
}

const isDate = (text: string) => DATE.test(text) && isSoundDay(text);

/** By the length of the text. */
const DATE_LOOKS: Readonly<Record<number, Look>> = { 10: "day", 16: "minute", 19: "second" };

/** Gives a sheet the house style: what each row is follows from its cells, and its look from what it is. */
export function styleSheet(spec: SheetSpec): StyledSheet {
  const { rows } = spec;
  const large = rows.length > LARGE_SHEET_ROWS;
  const headers = findHeaderRows(spec);
  const kinds = kindsOfRows(spec, headers);
  const columns = findColumns(rows, kinds);
  const widths = tableWidths(rows, kinds);
  const looks = new Map<string, ReturnType<typeof looksFrom>>();

  function* styledRows(): Generator<StyledRow> {
    let dataRows = 0;
    let header: SheetRow | undefined;
    for (const [index, row] of rows.entries()) {
      const kind = kinds[index] ?? "blank";
      if (kind === "data") dataRows++;
      else if (kind !== "blank") dataRows = 0;
      if (kind === "header") header = row;
      const striped = kind === "data" && !large && dataRows % 2 === 0;
      const key = striped ? "striped" : kind;
      const look = looks.get(key) ?? looksFrom(rowStyle(kind, striped, large));
      looks.set(key, look);
      const merged = kind === "title" || kind === "section";
      const cells = Array.from({ length: merged ? 1 : Math.max(row.length, widths[index] ?? 0) }, (_, column) => {
        const value = row[column] ?? undefined;
        const label = kind === "meta" ? row[column - 1] : header?.[column];
        return { value, style: look[lookOf(kind, value, column, columns, label)] };
      });
      yield { kind, cells, height: large ? undefined : HEIGHT[kind], merged, wraps: wrapsOf(kind, large) };
    }
  }

  return {
    rows: { [Symbol.iterator]: styledRows },
    count: rows.length,
    width: rows.reduce((widest, row) => Math.max(widest, row.length), 1),
    head: headers.size === 1 ? [...headers][0] : undefined,
  };
}

function wrapsOf(kind: RowKind, large: boolean): StyledRow["wraps"] {
  if (kind === "meta") return "cut";
  return (kind === "data" || kind === "total") && !large ? "all" : undefined;
}
