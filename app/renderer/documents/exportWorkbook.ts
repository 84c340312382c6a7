import type { CellObject, Sheet } from "write-excel-file/universal";
import { sanitizeFileName, saveOrShareFile } from "../core/files";
import { messageOf } from "../core/texts";
import { fitColumns } from "./columnWidths";
import { type CellStyle, type SheetSpec, type StyledCell, type StyledRow, styleSheet } from "./sheetStyle";

export const XLSX_MIME = "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet";

/** Without a font of its own a workbook looks different in every program that opens it. */
const FONT = { fontFamily: "微软雅黑", fontSize: 10 };

/** Excel offers to repair a workbook in which a cell holds more. */
const LONGEST_CELL_TEXT = 32_767;

/**
 * Writes the sheets, in tab order, as one styled workbook and saves it. False when the user chose not to; its errors
 * are worded for the user.
 */
export async function exportWorkbook(sheets: SheetSpec[], fileName: string): Promise<boolean> {
  const { default: writeSheets } = await import("write-excel-file/universal");
  try {
    const bytes = await writeSheets(sheets.map(toSheet), FONT).toBlob();
    return await saveOrShareFile(new Blob([bytes], { type: XLSX_MIME }), sanitizeFileName(fileName));
  } catch (error) {
    if (!isOutOfSpace(error)) throw error;
    throw new Error("数据量过大，Excel 导出失败；请缩小时间范围，或分批次导出", { cause: error });
  }
}

const isOutOfSpace = (error: unknown) =>
  error instanceof RangeError || /call stack|out of memory|allocation/i.test(messageOf(error));

function toSheet(spec: SheetSpec): Sheet<Blob> {
  const { rows, width } = styleSheet(spec);
  const widths = spec.widths && fitColumns(spec.widths, rows);
  return {
    // Excel refuses a workbook with one of these characters in a tab's name.
    sheet: spec.name.slice(0, 31).replace(/[\\/:*?[\]]/g, "_"),
    data: rows.map((row) =>
      row.cells.map((cell, column) => ({
        ...toCell(cell, row, width),
        wrap: row.wraps && row.cells[column + 1]?.value !== undefined,
      })),
    ),
    columns: widths?.map((characters) => ({ width: characters })),
  };
}

function toCell({ value, style = {} }: StyledCell, row: StyledRow, width: number): CellObject {
  return {
    value: typeof value === "string" ? value.slice(0, LONGEST_CELL_TEXT) : value,
    columnSpan: row.merged ? width : undefined,
    height: row.height,
    ...toCellFormat(style),
  };
}

const hash = (rgb: string | undefined) => rgb && `#${rgb}`;

function toCellFormat({ fill, font, align, middle, border, numberFormat }: CellStyle): CellObject {
  return {
    backgroundColor: hash(fill),
    fontWeight: font?.bold ? "bold" : undefined,
    fontSize: font?.size,
    textColor: hash(font?.color),
    align,
    alignVertical: middle ? "center" : undefined,
    format: numberFormat,
    ...(border && {
      topBorderStyle: border.top.style,
      topBorderColor: hash(border.top.color.rgb),
      bottomBorderStyle: border.bottom.style,
      bottomBorderColor: hash(border.bottom.color.rgb),
      leftBorderStyle: border.left.style,
      leftBorderColor: hash(border.left.color.rgb),
      rightBorderStyle: border.right.style,
      rightBorderColor: hash(border.right.color.rgb),
    }),
  };
}
