import { messageOf } from "../core/basics/texts";
import { sanitizeFileName, saveOrShareFile } from "../local/files";
import { fitColumns } from "./columnWidths";
import { tellExportShare } from "./exportProgress";
import { type SheetSpec, styleSheet } from "./sheetStyle";
import type { writeXlsx } from "./xlsxFile";
import type { XlsxSheet } from "./xlsxSheet";

export const XLSX_MIME = "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet";

/** Rows that take a moment even to measure. */
const LONG_LIST = 5000;

/**
 * Writes the sheets, in tab order, as one styled workbook and saves it. False when the user chose not to; its errors
 * are worded for the user.
 */
export async function exportWorkbook(sheets: SheetSpec[], fileName: string): Promise<boolean> {
  const { writeXlsx } = await import("./xlsxFile");
  try {
    const file = await buildWorkbook(sheets, writeXlsx);
    return await saveOrShareFile(file, sanitizeFileName(fileName));
  } catch (error) {
    if (!isOutOfSpace(error)) throw error;
    throw new Error("数据量过大，Excel 导出失败；请缩小时间范围，或分批次导出", { cause: error });
  }
}

async function buildWorkbook(sheets: SheetSpec[], write: typeof writeXlsx): Promise<Blob> {
  if (sheets.some(({ rows }) => rows.length > LONG_LIST)) tellExportShare(0);
  try {
    const dressed: XlsxSheet[] = [];
    const names = tabNames(sheets);
    for (const [index, sheet] of sheets.entries()) dressed.push(await dress(sheet, names[index] ?? ""));
    return new Blob([await write(dressed, tellExportShare)], { type: XLSX_MIME });
  } finally {
    tellExportShare(undefined);
  }
}

const isOutOfSpace = (error: unknown) =>
  error instanceof RangeError || /call stack|out of memory|allocation/i.test(messageOf(error));

/** Excel refuses a workbook with a longer name, one of these characters in it, or two names that are the same to it. */
function tabNames(sheets: readonly SheetSpec[]): string[] {
  const taken = new Set<string>();
  return sheets.map(({ name }) => {
    const wanted = name.replace(/[\\/:*?[\]]/g, "_");
    let free = wanted.slice(0, 31);
    for (let count = 2; taken.has(free.toLowerCase()); count++) {
      const end = ` (${count})`;
      free = wanted.slice(0, 31 - end.length) + end;
    }
    taken.add(free.toLowerCase());
    return free;
  });
}

async function dress(spec: SheetSpec, name: string): Promise<XlsxSheet> {
  const styled = styleSheet(spec);
  return {
    ...styled,
    name,
    columnWidths: await fitColumns(spec.widths ?? [], styled),
  };
}
