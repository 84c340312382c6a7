import { formatMoney } from "../core/numbers";
import type { StyledCell, StyledRow } from "./sheetStyle";

/** A Chinese character and its punctuation are as wide as two digits. */
const widthOfText = (text: string) => text.length + (text.match(/[\u2e80-\uffef]/g)?.length ?? 0);

/** What the program that opens the workbook keeps free beside a text, and what bold digits take more. */
const MARGIN = 2;

const DATE = /^\d{4}-\d\d-\d\d( [\d:]+)?$/;

/**
 * The wished widths of the columns, in characters, widened to what must be read in full: a sheet shows "###" in place
 * of an amount that does not fit, and cuts a date or the label of a total at the amount beside it.
 */
export function fitColumns(wished: readonly number[], rows: readonly StyledRow[]): number[] {
  const widths = [...wished];
  const largest: number[] = [];
  const widen = (column: number, text: string) => {
    widths[column] = Math.max(widths[column] ?? 0, widthOfText(text) + MARGIN);
  };
  for (const { cells, merged } of rows) {
    if (merged) continue;
    cells.forEach(({ value, style }, column) => {
      if (typeof value === "string") {
        if (DATE.test(value) || (column === 0 && isTotalLabel(cells))) widen(column, value);
      } else if (value !== undefined && !style?.numberFormat) {
        widen(column, String(value));
      } else if (value !== undefined && Math.abs(value) > (largest[column] ?? 0)) {
        // Of many thousand amounts only the largest need their text.
        largest[column] = Math.abs(value);
        widen(column, formatMoney(value));
      }
    });
  }
  return widths;
}

const isTotalLabel = ([label, next]: StyledCell[]) => label?.style?.font?.bold && typeof next?.value === "number";
