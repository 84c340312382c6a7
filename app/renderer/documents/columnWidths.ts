import { formatMoney } from "../core/numbers";
import type { StyledRow } from "./sheetStyle";

/** A Chinese character and its punctuation are as wide as two digits. */
const widthOfText = (text: string) => text.length + (text.match(/[\u2e80-\uffef]/g)?.length ?? 0);

/** What the program that opens the workbook keeps free beside a text, and what bold digits take more. */
const MARGIN = 2;

/**
 * The wished widths of the columns, in characters, widened to what must be read in full: a sheet shows "###" in place
 * of an amount that does not fit, and cuts the label of a total at the amount beside it.
 */
export function fitColumns(wished: readonly number[], rows: readonly StyledRow[]): number[] {
  const widths = [...wished];
  for (const { cells, merged } of rows) {
    if (merged) continue;
    cells.forEach(({ value, style }, column) => {
      const isLabel = column === 0 && style?.font?.bold && typeof cells[1]?.value === "number";
      if (typeof value !== "number" && !isLabel) return;
      const text = typeof value === "number" && style?.numberFormat ? formatMoney(value) : String(value);
      widths[column] = Math.max(widths[column] ?? 0, widthOfText(text) + MARGIN);
    });
  }
  return widths;
}
