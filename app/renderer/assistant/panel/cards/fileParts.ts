import { countChars, type ParsedDoc } from "../../../documents/read/parsedDoc";
import type { SessionFile } from "../../answers/fileRecords";
import { countParts } from "../../tasks/files/sessionFileList";
import { splitSessionFileByPages, splitSessionFileByTables } from "../../tasks/files/splitSessionFile";

// A file of the conversation that holds several jobs, cut into parts by the user.

export type SplitMode = "pages" | "tables";

export interface PartOption {
  /** A page from 1 on, or a table from 0 on. */
  value: number;
  label: string;
  detail: string;
}

const join = (...parts: (string | false | undefined)[]) => parts.filter(Boolean).join(" · ");

function describePage({ pages, tables }: ParsedDoc, place: number): string {
  const page = pages[place];
  if (!page) return "";
  const { index, width, height, unit, sizeLabel, text = "" } = page;
  const chars = countChars(text);
  return join(
    sizeLabel || (!!width && !!height && `${width}×${height}${unit ?? "px"}`),
    chars > 0 ? `${chars} 字` : "无文字",
    tables.some((table) => table.page === index) && "含表",
  );
}

function describeTable({ tables }: ParsedDoc, index: number): string {
  const rows = tables[index]?.rows;
  return rows ? join(`${rows.length} 行`, rows[0]?.slice(0, 3).join(" | ")) : "";
}

/** The pages or tables to choose from. */
export function splitPickerOptions(item: SessionFile, mode: SplitMode): PartOption[] {
  const { doc } = item;
  return Array.from({ length: countParts(item)[mode] }, (_, index) =>
    mode === "pages"
      ? { value: index + 1, label: `第 ${index + 1} 页`, detail: doc ? describePage(doc, index) : "" }
      : { value: index, label: `第 ${index + 1} 张表`, detail: doc ? describeTable(doc, index) : "" },
  );
}

/** The files with one cut into parts, and what to tell the user; null when fewer than two parts were chosen. */
export function splitSessionFile(
  files: readonly SessionFile[],
  item: SessionFile,
  mode: SplitMode,
  chosen: readonly number[],
): { files: SessionFile[]; told: string } | null {
  const parts = mode === "pages" ? splitSessionFileByPages(item, chosen) : splitSessionFileByTables(item, chosen);
  if (parts.length < 2) return null;
  const what = item.doc ? "，每组只保留所选页 / 表的内容" : "（这个文件没有本机解析结果，只调整了分组）";
  return {
    files: files.flatMap((file) => (file.id === item.id ? parts : file)),
    told: `已拆成 ${parts.length} 个任务组${what}`,
  };
}
