import { roundMoney } from "../../core/basics/numbers";
import { type DayBounds, tellDays } from "../../core/periods";
import type { DateText } from "../../core/records/common";
import type { Settings } from "../../core/records/settings";
import { resolveStoreName } from "../../local/files";
import type { SheetCell, SheetRow, SheetSpec } from "../sheetStyle";

type Cell<T> = (record: T) => SheetCell;

/** One column of an exported list: header, width in characters, cell and, for some, what stands in the totals row. */
export type Column<T> = readonly [header: string, width: number, cell: Cell<T>, total?: Total<T>];
type Total<T> = (records: readonly T[], cell: Cell<T>) => SheetCell;

/** A totals cell: the sum of the column's numbers, in cents. */
export function sum<T>(records: readonly T[], cell: Cell<T>): number {
  return roundMoney(
    records.reduce((total, record) => {
      const value = cell(record);
      return total + (typeof value === "number" ? value : 0);
    }, 0),
  );
}

/** The sum, where the user may know it. */
export const sumIf = (shown: boolean) => (shown ? sum : undefined);

/** A totals cell with a fixed text. */
export const label = (text: string) => () => text;

/** Columns that only some users may see. */
export const onlyIf = <T>(shown: boolean, columns: Column<T>[]) => (shown ? columns : []);

interface ListOptions {
  /** Written above the list. */
  period?: DayBounds;
  /** The totals follow the last record without an empty row. */
  totalsAttached?: boolean;
}

/** A sheet with one row for each record, and a totals row when a column has a total. */
export function listSheet<T>(
  name: string,
  columns: readonly Column<T>[],
  records: readonly T[],
  { period, totalsAttached }: ListOptions = {},
): SheetSpec {
  const rows: SheetRow[] = period ? [["统计区间", tellDays(period)], []] : [];
  const headerRows = [rows.length];
  rows.push(columns.map(([header]) => header));
  for (const record of records) rows.push(columns.map(([, , cell]) => cell(record)));
  if (columns.some(([, , , total]) => total)) {
    if (!totalsAttached) rows.push([]);
    rows.push(columns.map(([, , cell, total]) => total?.(records, cell) ?? ""));
  }
  return { name, rows, headerRows, widths: columns.map(([, width]) => width) };
}

/** "<store>_<title>_<date>.xlsx" */
export function exportFileName(settings: Settings, title: string, date: DateText | DayBounds): string {
  const days = typeof date === "string" ? date : tellDays(date, "_");
  return `${resolveStoreName(settings)}_${title}_${days}.xlsx`;
}
