/*
 * Checks how the records of a conversation's files are built, deduplicated, split into jobs,
 * merged and told to others. Most cases start from `item`, a parsed PDF of three pages, and add
 * `DOC` where real pages and tables have to be cut. The splitting cases take counts from the item
 * alone or from its document, and both ways must give the same jobs. The last cases follow what
 * may be told of a file: counts for a question, and on the card what was sent.
 */
import { expect, test } from "vitest";
import type { ParsedDoc } from "../../../documents/read/parsedDoc";
import type { SessionFile } from "../../answers/fileRecords";
import { parseToSessionFile, reparseSessionFile } from "./readSessionFile";
import {
  dedupeSessionFiles,
  describeSent,
  fileGroupBlock,
  mergeSessionFileGroup,
  sessionFileDigest,
  splittableParts,
} from "./sessionFileList";
import { failedSessionFile, sessionFileFromReport } from "./sessionFiles";
import { sliceParsedDoc, splitSessionFileByPages, splitSessionFileByTables } from "./splitSessionFile";

/**
 * Without overrides two items share name and size, which is all that makes them the same file for
 * deduplication.
 */
const item = (fields: Partial<SessionFile> = {}): SessionFile => ({
  id: "sfile_1",
  name: "标书.pdf",
  kind: "pdf",
  size: 9,
  status: "parsed",
  group: "标书.pdf",
  pages: 3,
  ...fields,
});

/**
 * Pages carry an index from 1, while tables are chosen by their position from 0: table 0 lies on
 * page 2, table 1 on page 3.
 */
const DOC: ParsedDoc = {
  fileName: "标书.pdf",
  ext: "pdf",
  bytes: 9,
  pages: [1, 2, 3].map((index) => ({ index, text: `第${index}页` })),
  tables: [
    {
      page: 2,
      rows: [
        ["名称", "数量"],
        ["海报", "2"],
      ],
      confidence: 1,
    },
    { page: 3, rows: [["合计", "9"]], confidence: 1 },
  ],
  metadata: {},
  warnings: [],
  parser: "pdf",
  confidence: 1,
};

const ids = (items: readonly SessionFile[]) => items.map(({ id }) => id);

test("a file that was read stays the first reading, a failed one gives way to the next try", () => {
  // "again" meets a parsed reading and is dropped. "retried" replaces "failed", because all its
  // earlier readings are unread, and "failed late" then loses to "retried". Size 10 instead of 9
  // makes another file.
  const items = [
    item({ id: "read" }),
    item({ id: "again" }),
    item({ id: "failed", name: "图.png", status: "failed" }),
    item({ id: "retried", name: "图.png" }),
    item({ id: "failed late", name: "图.png", status: "failed" }),
    item({ id: "other size", size: 10 }),
  ];
  const { kept, duplicates } = dedupeSessionFiles(items);
  expect([ids(kept), ids(duplicates)]).toEqual([
    ["read", "retried", "other size"],
    ["again", "failed", "failed late"],
  ]);
});

test("the jobs that were cut out of a file outlive its next analysis", () => {
  const parts = splitSessionFileByPages(item());
  // The parts differ in `splitPages`, so they stand side by side. The whole file has none, so it
  // matches each part and is dropped.
  expect(dedupeSessionFiles([...parts, item({ id: "whole" })]).kept).toEqual(parts);
});

// Of pages 1 to 3, [2, 2, 3] picks 2 and 3 once each. [2, 2, 7] leaves only page 2, too few for a
// split, so the item comes back as it was. An empty choice picks nothing, whereas an undefined one
// would pick all.
test.each([
  ["two of its pages", [2, 2, 3], ["sfile_1", "标书.pdf · 第 2 页", "标书.pdf · 第 3 页"]],
  ["one real page", [2, 2, 7], ["sfile_1", "标书.pdf"]],
  ["nothing", [], ["sfile_1", "标书.pdf"]],
])("a file with %s chosen becomes %o", (_, chosen, [id, ...groups]) => {
  for (const doc of [undefined, DOC]) {
    const parts = splitSessionFileByPages(item({ doc }), chosen);
    expect([parts[0]?.id, ...parts.map(({ group }) => group)]).toEqual([id, ...groups]);
  }
});

test("a part holds its own page or table alone", () => {
  const [, page] = splitSessionFileByPages(item({ doc: DOC }), [1, 2]);
  expect(page).toMatchObject({ pages: 1, tables: 1, summary: "PDF · 1 页 · 1 张表", doc: { text: "第2页" } });
  // The second table is at position 1. Its cells become the text, and page 3 stays because the
  // table lies on it.
  const [, table] = splitSessionFileByTables(item({ doc: DOC }));
  expect(table).toMatchObject({ splitTables: [1], doc: { text: "合计\t9", pages: [{ index: 3 }] } });
  // Position 9 does not exist, so one table is found for two asked and the slice is refused as a
  // whole.
  expect(sliceParsedDoc(DOC, { tables: [0, 9] })).toBeUndefined();
  // The document's own count wins over the item's `tables: 5`.
  expect(splittableParts(item({ doc: { ...DOC, tables: [] }, tables: 5 }))).toEqual({ pages: true, tables: false });
});

test("without the file itself nothing can be read again", async () => {
  expect(await reparseSessionFile(item())).toMatchObject({
    id: "sfile_1",
    status: "failed",
    error: "本机没有这份文件了，请重新拖入",
  });
});

test.each([
  ["平面图.dwg", "AC1032", "deferred", /导出 PDF/],
  ["客户.csv", "名称", "deferred", /旧账导入/],
  ["标书.pdf", "不是 PDF", "failed", /内容不像 PDF/],
])("%s with '%s' is %s", async (name, content, status, error) => {
  const read = await parseToSessionFile(new File([content], name));
  expect(read).toMatchObject({ status, error: expect.stringMatching(error) });
});

test("the conversation tells counts of its last five files, never their text", () => {
  const many = Array.from({ length: 6 }, (_, index) =>
    item({ name: `${index}.pdf`, doc: DOC, summary: "彩 1 / 黑白 2 页" }),
  );
  // `slice(-5)` drops "0.pdf", the oldest of the six.
  const told = sessionFileDigest(many);
  expect(told?.map(({ name }) => name)).toEqual(["1.pdf", "2.pdf", "3.pdf", "4.pdf", "5.pdf"]);
  expect(JSON.stringify(told)).not.toContain("第2页");
  expect(sessionFileDigest([])).toBeUndefined();
});

test("the card of the files names what of them was sent", () => {
  const files = [
    item({ name: "a.png", sent: ["picture"] }),
    item({ name: "b.pdf", sent: ["text"] }),
    failedSessionFile(new File([], "c.pdf"), ""),
  ];
  // The failed file keeps its own name as its group, so it forms a second group beside the merged
  // one.
  expect(fileGroupBlock(mergeSessionFileGroup(files, files.slice(0, 2)))).toMatchObject({
    groups: [{ label: "合并文件组", files: [{ name: "a.png" }, { name: "b.pdf" }] }, { label: "c.pdf" }],
    note: expect.stringContaining("「a.png」压缩后的图片、「b.pdf」开头的文字发给过云端"),
  });
  expect(describeSent(files.slice(2))).toContain("没有原文");
});

test("an item is made of what an answer measured", () => {
  const report = {
    kind: "image",
    name: "门头.jpg",
    sizeBytes: 5,
    widthPx: 800,
    heightPx: 600,
    confidence: 58.6,
  } as const;
  const text = { hasText: true, textChars: 12, textPreview: "", textTruncated: false, notes: [] };
  // No file is passed, so kind and size come from the report. An image counts as one page, and
  // 58.6 is rounded to 59.
  expect(sessionFileFromReport(undefined, { ...report, ...text })).toMatchObject({
    kind: "image",
    size: 5,
    pages: 1,
    ocr: 59,
    summary: "800×600px · 识别 12 字",
  });
});
