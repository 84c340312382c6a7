import { withoutBlanks } from "../../core/basics/texts";
import { readWholeWorkbook, readWorkbook } from "../readWorkbook";
import { tellNoRecord } from "./listRows";
import { tellUnread } from "./sheetImport";

/** One line of the customer archive of another shop program; a field is absent when the sheet has no column for it. */
export interface ArchiveRecord {
  name: string;
  group?: string;
  code?: string;
  phone?: string;
  address?: string;
  remark?: string;
}

export interface ArchiveImport {
  records: ArchiveRecord[];
  /** What is wrong with the file, and which of its sheets are not read. */
  errors: string[];
  /** Records found. */
  total: number;
  sheetName: string;
}

/** Such a sheet may begin with a title and the day of the export. */
const LAST_HEADER_ROW = 6;

const HEADERS = {
  group: ["分组", "客户分组"],
  code: ["编号", "客户编号"],
  phone: ["电话", "联系电话", "手机号"],
  address: ["地址", "客户地址"],
  remark: ["说明备注", "说明简介", "备注"],
} as const;

/** Reads the archive. A sheet of another kind gives no records and no errors. */
export async function readLegacyCustomerArchive(file: File): Promise<ArchiveImport> {
  const sheet = await readWorkbook(file);
  if (!sheet) return { records: [], errors: ["文件里没有可读的工作表"], total: 0, sheetName: "" };
  const { name: sheetName, texts } = sheet;
  const headerRow = texts.slice(0, LAST_HEADER_ROW).findIndex((row) => {
    const cells = row.map(withoutBlanks);
    return cells.includes("名称") && (cells.includes("分组") || cells.includes("类型"));
  });
  if (headerRow < 0) return { records: [], errors: [], total: 0, sheetName };

  const headers = (texts[headerRow] ?? []).map(withoutBlanks);
  const columnOf = (names: readonly string[]) => headers.findIndex((header) => names.includes(header));
  const nameColumn = columnOf(["名称", "客户名称"]);
  const columns = Object.entries(HEADERS)
    .map(([field, names]) => [field, columnOf(names)] as const)
    .filter(([, column]) => column >= 0);
  const records = texts.slice(headerRow + 1).flatMap((row): ArchiveRecord[] => {
    const name = (row[nameColumn] ?? "").trim();
    const fields = columns.map(([field, column]) => [field, (row[column] ?? "").trim()]);
    return name && !tellNoRecord(name) ? [{ name, ...Object.fromEntries(fields) }] : [];
  });
  const unread = tellUnread(await readWholeWorkbook(file), sheet);
  const errors = [records.length > 0 ? "" : "没有读到客户数据行，请确认表头与「名称」列", unread].filter(Boolean);
  return { records, errors, total: records.length, sheetName };
}
