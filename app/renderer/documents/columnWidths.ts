import { formatMoney } from "../core/basics/numbers";
import { createTimeSlices } from "../core/basics/timeSlices";
import type { StyledCell, StyledSheet } from "./sheetStyle";

/** The characters of its longest line; a Chinese character and its punctuation are as wide as two digits. */
export const widthOfText = (text: string): number =>
  text.includes("\n")
    ? Math.max(...text.split("\n").map(widthOfText))
    : text.length + (text.match(/[\u2e80-\uffef]/g)?.length ?? 0);

/** What the program that opens the workbook keeps free beside a text, and what bold digits take more. */
const MARGIN = 2;

/** What numbers keep free at their right. */
const INDENT = 1.5;

/** Numbers of documents and invoices, dates with their time: they would break in the middle. */
const CODE = /^[\w-]{1,30}( [\d:]+)?$/;

/** Excel knows no wider columns. */
const WIDEST = 255;

/** Columns for which no width is wished are as wide as their texts, up to here. */
const WIDEST_BY_TEXT = 40;

/**
 * The wished widths of the columns, in characters, widened to what must stand on one line: a sheet shows "###" in place
 * of an amount or a date that does not fit, and cuts a header or the label of a total at the cell beside it.
 */
export async function fitColumns(wished: readonly number[], { rows }: Pick<StyledSheet, "rows">): Promise<number[]> {
  const pause = createTimeSlices();
  const widths = [...wished];
  const largest: number[] = [];
  const widen = (column: number, text: string, limit = WIDEST, indent = 0) => {
    widths[column] = Math.max(widths[column] ?? 0, Math.min(limit, widthOfText(text) + MARGIN + indent));
  };
  for (const { kind, cells, merged } of rows) {
    if (merged) continue;
    cells.forEach(({ value, style }, column) => {
      if (typeof value === "string") {
        if (kind === "header" || CODE.test(value) || (column === 0 && isTotalLabel(cells))) widen(column, value);
        else if (wished[column] === undefined) widen(column, value, WIDEST_BY_TEXT);
      } else if (value !== undefined && !style?.numberFormat) {
        widen(column, String(value), WIDEST, INDENT);
      } else if (value !== undefined && Math.abs(value) > (largest[column] ?? 0)) {
        // Of many thousand amounts only the largest need their text.
        largest[column] = Math.abs(value);
        widen(column, formatMoney(value), WIDEST, INDENT);
      }
    });
    await pause();
  }
  return widths;
}

const isTotalLabel = ([label, next]: StyledCell[]) => label?.style?.font?.bold && typeof next?.value === "number";
