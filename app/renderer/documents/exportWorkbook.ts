import { sanitizeFileName, saveOrShareFile } from "../core/files";
import { messageOf } from "../core/texts";
import { fitColumns } from "./columnWidths";
import { tellExportShare } from "./exportProgress";
import { type SheetSpec, styleSheet } from "./sheetStyle";
import type { XlsxSheet } from "./xlsxSheet";

export const XLSX_MIME = "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet";

/**
 * Writes the sheets, in tab order, as one styled workbook and saves it. False when the user chose not to; its errors
 * are worded for the user.
 */
export async function exportWorkbook(sheets: SheetSpec[], fileName: string): Promise<boolean> {
  const { writeXlsx } = await import("./xlsxFile");
  try {
    const dressed: XlsxSheet[] = [];
    for (const sheet of sheets) dressed.push(await dress(sheet));
    const file = await writeXlsx(dressed, tellExportShare).finally(() => tellExportShare(undefined));
    return await saveOrShareFile(file.slice(0, file.size, XLSX_MIME), sanitizeFileName(fileName));
  } catch (error) {
    if (!isOutOfSpace(error)) throw error;
    throw new Error("数据量过大，Excel 导出失败；请缩小时间范围，或分批次导出", { cause: error });
  }
}

const isOutOfSpace = (error: unknown) =>
  error instanceof RangeError || /call stack|out of memory|allocation/i.test(messageOf(error));

async function dress(spec: SheetSpec): Promise<XlsxSheet> {
  const styled = styleSheet(spec);
  return {
    ...styled,
    // Excel refuses a workbook with one of these characters in a tab's name.
    name: spec.name.slice(0, 31).replace(/[\\/:*?[\]]/g, "_"),
    columnWidths: await fitColumns(spec.widths ?? [], styled),
  };
}
