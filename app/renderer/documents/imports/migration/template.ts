import { todayDate } from "../../../core/basics/dates";
import type { ImportKind } from "../../../core/vocabulary";
import { exportWorkbook } from "../../exportWorkbook";
import { IMPORT_KINDS, THIS_DAY } from "./kinds";

/** Saves the empty sheet of a kind, with two rows that show how to fill it. False when the user chose not to. */
export function downloadImportTemplate(kind: ImportKind): Promise<boolean> {
  const { label, fields, examples, widths } = IMPORT_KINDS[kind];
  const rows = [
    fields.map((field) => field.label),
    ...examples.map((row) => row.map((cell) => (cell === THIS_DAY ? todayDate() : cell))),
  ];
  return exportWorkbook([{ name: label, rows, widths: [...widths] }], `${label}导入模板.xlsx`);
}
