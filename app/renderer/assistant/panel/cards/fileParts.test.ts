/*
 * Checks how a file is described in the split picker and then cut into parts. The picker tests
 * read page and table details from a parsed document, or just a page count where there is none;
 * the split tests follow the parts back into the list of files and into the group title.
 */
import { expect, test } from "vitest";
import type { SessionFile } from "../../answers/fileRecords";
import { fileGroupTitle } from "./FileGroupCard";
import { splitPickerOptions, splitSessionFile } from "./fileParts";

const file = (fields: Partial<SessionFile>): SessionFile => ({
  id: "f1",
  name: "清单.pdf",
  kind: "pdf",
  size: 1,
  status: "parsed",
  group: "清单.pdf",
  ...fields,
});
const other = file({ id: "f2", name: "图.png", group: "图.png" });

const doc = {
  pages: [
    { index: 1, sizeLabel: "A4", text: "开学 物料" },
    { index: 2, width: 210, height: 900, unit: "mm" },
  ],
  tables: [{ page: 1, rows: [["项目", "规格", "数量", "单价"], ["展板"]] }],
} as unknown as SessionFile["doc"];

test("the picker tells what is on each page and in each table", () => {
  expect(splitPickerOptions(file({ doc }), "pages").map(({ detail }) => detail)).toEqual([
    "A4 · 4 字 · 含表",
    "210×900mm · 无文字",
  ]);
  // The fourth heading, 单价, is dropped because a table is described by the first three cells of
  // its first row.
  expect(splitPickerOptions(file({ doc }), "tables")).toEqual([
    { value: 0, label: "第 1 张表", detail: "2 行 · 项目 | 规格 | 数量" },
  ]);
  expect(splitPickerOptions(file({ pages: 2 }), "pages").at(-1)).toEqual({ value: 2, label: "第 2 页", detail: "" });
});

test("the parts of a file take its place among the others", () => {
  const item = file({ pages: 4 });
  // The pages are chosen as 3, 1 but come out in page order.
  const split = splitSessionFile([item, other], item, "pages", [3, 1]);
  expect(split?.files.map(({ group }) => group)).toEqual(["清单.pdf · 第 1 页", "清单.pdf · 第 3 页", "图.png"]);
  expect([split?.files[0]?.id, split?.told]).toEqual([
    "f1",
    "已拆成 2 个任务组（这个文件没有本机解析结果，只调整了分组）",
  ]);
  expect(fileGroupTitle(split?.files ?? [])).toBe("2 个文件 · 3 个任务组");
  // The file has four pages, so 9 yields no part, and a single part is no split.
  expect(splitSessionFile([item], item, "pages", [2, 9])).toBeNull();
  expect(splitSessionFile([other], item, "pages", [1, 2])?.files).toEqual([other]);
});
