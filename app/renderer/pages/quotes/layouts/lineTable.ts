import { formatMoney, formatPrice } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import type { LayoutRow } from "./layoutModel";
import { orDash, quoteQtyText } from "./quoteTexts";

// Which layout shows what of a quote's lines.

export type LineField = "seq" | "name" | "spec" | "unit" | "qty" | "price" | "amount";

export interface LineColumn {
  field: LineField;
  label: string;
  /** Percent of the table. */
  width: number;
}

export interface LineTable {
  columns: readonly LineColumn[];
  /** Empty rows fill the table up to this many lines. */
  minRows: number;
  /** Lines stand under the names of their groups. */
  isGrouped?: boolean;
  /** Without a column of its own the description stands under the name, after these words. */
  specPrefix?: string;
}

/** The lines that 简洁黑头 has room for at least, as its hint says. */
export const SLATE_ROWS = 8;

type ColumnRow = readonly [LineField, string, number];

const columnsOf = (...rows: readonly ColumnRow[]): readonly LineColumn[] =>
  rows.map(([field, label, width]) => ({ field, label, width }));

const DETAILED: LineTable = {
  columns: columnsOf(
    ["name", "货物或应税劳务、服务名称", 47],
    ["unit", "单位", 9],
    ["qty", "数量", 11],
    ["price", "单价", 14],
    ["amount", "金额", 19],
  ),
  minRows: 6,
  specPrefix: "备注：",
};

export const LINE_TABLES = {
  classic: {
    columns: columnsOf(
      ["seq", "序号", 8],
      ["name", "项目名称 / 说明", 43],
      ["unit", "单位", 8],
      ["qty", "数量", 11],
      ["price", "单价（元）", 14],
      ["amount", "小计（元）", 16],
    ),
    minRows: 0,
    isGrouped: true,
    specPrefix: "",
  },
  mono: {
    columns: columnsOf(
      ["name", "商品名称", 22],
      ["spec", "型号", 34],
      ["unit", "单位", 8.5],
      ["qty", "数量", 8.5],
      ["price", "单价", 12],
      ["amount", "金额", 15],
    ),
    minRows: 6,
  },
  amber: DETAILED,
  magenta: DETAILED,
  violet: DETAILED,
  inquiry: {
    columns: columnsOf(
      ["name", "产品名称", 22],
      ["spec", "型号（或规格）", 33],
      ["unit", "单位", 8.5],
      ["qty", "数量", 8.5],
      ["price", "单价（元）", 13],
      ["amount", "合计（元）", 15],
    ),
    minRows: 6,
  },
  slate: {
    columns: columnsOf(
      ["seq", "序号", 6.5],
      ["name", "品名", 20],
      ["spec", "型号", 33],
      ["unit", "单位", 8.5],
      ["qty", "数量", 7.5],
      ["price", "单价", 11.5],
      ["amount", "金额", 13],
    ),
    minRows: SLATE_ROWS,
  },
} satisfies Record<string, LineTable>;

export type QuoteLayoutId = keyof typeof LINE_TABLES;

/**
 * The table's columns for these lines. What a price list calls "彩色打印，A3，双面，157g（铜版纸）" needs the room of its
 * description, which is a word or none.
 */
export function columnsFor({ columns }: LineTable, rows: readonly LayoutRow[]): readonly LineColumn[] {
  const widths: Record<LineField, number> = { seq: 0, name: 0, spec: 0, unit: 0, qty: 0, price: 0, amount: 0 };
  for (const { field, width } of columns) widths[field] = width;
  const lengthOf = (field: "name" | "spec") => rows.reduce((sum, { item }) => sum + trimmed(item[field]).length, 0);
  if (widths.spec > widths.name && lengthOf("name") > lengthOf("spec")) {
    [widths.name, widths.spec] = [widths.spec, widths.name];
  }
  // The longer text gives way to a figure that would stick out.
  const widest = widths.spec > widths.name ? "spec" : "name";
  for (const field of ["qty", "price", "amount"] as const) {
    const missing = Math.max(0, ...rows.map((row) => figureWidth(CELL_TEXTS[field](row)))) - widths[field];
    if (missing <= 0) continue;
    widths[field] += missing;
    widths[widest] -= missing;
  }
  return columns.map((column) => ({ ...column, width: widths[column.field] }));
}

/** Percent of a table that a figure takes, with the space beside it. */
const figureWidth = (text: string) => text.length + 2.2;

const CELL_TEXTS: Readonly<Record<LineField, (row: LayoutRow) => string>> = {
  seq: ({ seq }) => String(seq),
  name: ({ item }) => item.name,
  spec: ({ item }) => orDash(item.spec),
  unit: ({ item }) => item.unit,
  qty: ({ item }) => quoteQtyText(item.qty),
  price: ({ item }) => formatPrice(item.price),
  amount: ({ item }) => formatMoney(item.amount),
};

/** Among group names the numbers are set in two digits, so that they stand under one another. */
export const lineCellText = ({ isGrouped }: LineTable, field: LineField, row: LayoutRow) =>
  CELL_TEXTS[field](row).padStart(isGrouped && field === "seq" ? 2 : 0, "0");

/** The description under the name; empty where it has a column of its own or says nothing more, as in the catalogue. */
export const specUnderName = ({ specPrefix }: LineTable, { item }: LayoutRow) =>
  specPrefix === undefined || item.name.includes(trimmed(item.spec)) ? "" : specPrefix + item.spec;

/** Pictures take no place from the lines. */
export const blankRowCount = ({ minRows }: LineTable, rows: readonly LayoutRow[]) => Math.max(0, minRows - rows.length);
