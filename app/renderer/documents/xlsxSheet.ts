import { widthOfText } from "./columnWidths";
import type { StyledCell, StyledRow, StyledSheet } from "./sheetStyle";
import type { createNumbering, Styles } from "./xlsxStyles";

/** A styled sheet with its tab's name and the widths of its columns in characters. */
export interface XlsxSheet extends StyledSheet {
  name: string;
  columnWidths: number[];
}

/** Excel offers to repair a workbook in which a cell holds more. */
const LONGEST_CELL_TEXT = 32_767;

/** A head that stands lower would leave little room for the rows that scroll under it. */
const LOWEST_HEAD = 5;

/** What an upright A4 page holds beside one another at full size. */
const UPRIGHT_CHARACTERS = 100;

/** Points. Excel knows no higher rows. */
const [LINE_HEIGHT, HIGHEST_ROW] = [16, 409];

/** What programs give a column that names no width. */
const DEFAULT_WIDTH = 8;

/** In halves of a Chinese character: a digit is a little wider than one. */
const WIDTH_OF_DIGIT = 1.07;
const CELL_PADDING = 0.8;

const columnNames: string[] = [];

/** A, B, … Z, AA … */
function columnName(column: number): string {
  const last = String.fromCharCode(65 + (column % 26));
  columnNames[column] ??= column < 26 ? last : columnName(Math.floor(column / 26) - 1) + last;
  return columnNames[column];
}

const isHeadInSight = ({ head = Number.POSITIVE_INFINITY }: StyledSheet) => head <= LOWEST_HEAD;

/** Everything above the rows: the head stays in sight, and the sheet is printed as wide as its paper. */
export function sheetStart(sheet: XlsxSheet, isFirst: boolean): string {
  const top = (sheet.head ?? 0) + 1;
  const pane = `<pane ySplit="${top}" topLeftCell="A${top + 1}" activePane="bottomLeft" state="frozen"/><selection pane="bottomLeft"/>`;
  const columns = sheet.columnWidths.map(
    (width, column) => `<col min="${column + 1}" max="${column + 1}" width="${width}" customWidth="1"/>`,
  );
  return [
    '<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">',
    '<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>',
    `<sheetViews><sheetView${isFirst ? ' tabSelected="1"' : ""} workbookViewId="0">`,
    isHeadInSight(sheet) ? pane : "",
    "</sheetView></sheetViews>",
    `<sheetFormatPr defaultRowHeight="${LINE_HEIGHT}"/>`,
    columns.length > 0 ? `<cols>${columns.join("")}</cols>` : "",
    "<sheetData>",
  ].join("");
}

/** Printed lists come apart: each page says which sheet it is from, and its number. */
const SHEET_FOOT =
  "<headerFooter><oddFooter>&amp;L&amp;8&amp;A&amp;R&amp;8第 &amp;P 页 / 共 &amp;N 页</oddFooter></headerFooter>";

/** Everything below the rows. */
export function sheetEnd({ columnWidths, width }: XlsxSheet, mergedRows: readonly number[]): string {
  const merged = mergedRows.map((row) => `<mergeCell ref="A${row}:${columnName(width - 1)}${row}"/>`);
  const characters = columnWidths.reduce((sum, each) => sum + each, 0);
  return [
    "</sheetData>",
    merged.length > 0 ? `<mergeCells count="${merged.length}">${merged.join("")}</mergeCells>` : "",
    '<pageMargins left="0.4" right="0.4" top="0.5" bottom="0.5" header="0.3" footer="0.3"/>',
    // Paper 9 is A4. Height 0: as many pages as the rows need.
    `<pageSetup paperSize="9" orientation="${characters > UPRIGHT_CHARACTERS ? "landscape" : "portrait"}" fitToHeight="0"/>`,
    SHEET_FOOT,
    "</worksheet>",
  ].join("");
}

/** The rows that stand on top of every printed page, as the workbook names them. */
export function repeatedRows(sheet: XlsxSheet): string | undefined {
  if (sheet.head === undefined) return undefined;
  return `'${sheet.name.replaceAll("'", "''")}'!$${sheet.head + 1}:$${sheet.head + 1}`;
}

/** Gives a function that writes one row after another, the first having the number 1. */
export function createRowWriter(
  { columnWidths }: XlsxSheet,
  styles: Styles,
  texts: ReturnType<typeof createNumbering>,
): (row: StyledRow, number: number) => string {
  const linesOf = (text: string, column: number) => {
    const room = (columnWidths[column] ?? DEFAULT_WIDTH) * WIDTH_OF_DIGIT - CELL_PADDING;
    return text.split("\n").reduce((lines, line) => lines + Math.max(1, Math.ceil(widthOfText(line) / room)), 0);
  };

  /** The lines of the row's longest text. */
  const linesOfRow = ({ cells, wraps }: StyledRow) =>
    cells.reduce((most, { value, style }, column) => {
      const isText = typeof value === "string" && !style?.numberFormat;
      const wrapsHere = wraps === "all" || (wraps === "cut" && cells[column + 1]?.value !== undefined);
      return isText && wrapsHere ? Math.max(most, linesOf(value, column)) : most;
    }, 1);

  const cellXml = ({ value, style = {} }: StyledCell, address: string, wraps: boolean) => {
    // Programs forget a number's indent where its cell wraps.
    const start = `<c r="${address}" s="${styles.numberOf(style, wraps && typeof value !== "number")}"`;
    if (typeof value === "number") return Number.isFinite(value) ? `${start}><v>${value}</v></c>` : `${start}/>`;
    if (!value) return `${start}/>`;
    if (style.numberFormat) return `${start}><v>${serialOf(value)}</v></c>`;
    return `${start} t="s"><v>${texts.numberOf(value.slice(0, LONGEST_CELL_TEXT))}</v></c>`;
  };

  return (row, number) => {
    const lines = linesOfRow(row);
    // Not every program makes room for the lines by itself.
    const linesHeight = lines > 1 && ` ht="${Math.min(HIGHEST_ROW, lines * LINE_HEIGHT)}"`;
    const height = row.height ? ` ht="${row.height}" customHeight="1"` : linesHeight || "";
    const content = row.cells.map((cell, column) => cellXml(cell, columnName(column) + number, lines > 1)).join("");
    return `<row r="${number}"${height}>${content}</row>`;
  };
}

const MS_PER_DAY = 24 * 3600 * 1000;
const DAY_ZERO = Date.UTC(1899, 11, 30);

/** A day and its time as sheets count them: in days since the end of 1899. */
const serialOf = (text: string) =>
  (Date.parse(text.includes(" ") ? `${text.replace(" ", "T")}Z` : text) - DAY_ZERO) / MS_PER_DAY;
