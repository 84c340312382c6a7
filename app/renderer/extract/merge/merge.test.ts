/*
 * Checks how the results of several files are joined by mergeExtractParts, and how drawings
 * without lines get theirs from applyDrawingFallback. partOf builds a part out of short "name |
 * spec | quantity" lines and file builds the matching PartFile, so each test states just the
 * fields it is about. The alerts are compared as whole lists, so an unexpected extra alert fails a
 * test as well.
 */
import { expect, test } from "vitest";
import type { PageSizeGroup } from "../extractResult";
import { sampleExtract } from "../samples";
import { applyDrawingFallback, drawingPageGroups, type PartFile } from "./drawingFallback";
import { mergeExtractParts } from "./mergeParts";

const partOf = (fileId: string, lines: readonly string[], more: object = {}) => ({
  fileId,
  fileName: `${fileId}.pdf`,
  extract: sampleExtract(lines, more),
});
const numbered = (word: string, count: number) =>
  Array.from({ length: count }, (_, index) => `${word}${index} | A4 | 1 张`);

test("three files are one order, and say what did not fit into it", () => {
  // 24 lines go in and 20 are kept, so the last file loses four. Its repeated 传单0 comes first in
  // that file and therefore survives the cut, which the second alert depends on.
  const merged = mergeExtractParts([
    partOf("a", numbered("传单", 8), { customer: { name: "晨光", confidence: 0.7 }, totals: { amountCents: 100 } }),
    partOf("b", numbered("海报", 8), { customer: { name: "晨光设计院", confidence: 0.9 }, order: { title: "综合楼" } }),
    partOf("c", ["传单0 | A4 | 1 张", ...numbered("名片", 7)]),
  ]);
  const { extract, itemFileIds, alerts } = merged;
  expect(itemFileIds.map((id) => id).join("")).toBe("aaaaaaaabbbbbbbbcccc");
  // The name with confidence 0.9 beats the one with 0.7, and the total of 100 is gone although
  // only one file had any.
  expect(extract).toMatchObject({
    customer: { name: "晨光设计院" },
    order: { title: "综合楼" },
    totals: { amountCents: null },
  });
  expect(alerts).toEqual([
    expect.stringContaining("另有 4 行没有带入"),
    expect.stringContaining("不同文件识别到相同明细：传单0"),
  ]);
});

test("files of two customers do not become one order without a word", () => {
  const from = (fileId: string, name: string) =>
    partOf(fileId, [`${fileId} | A4 | 1 张`], { customer: { name, confidence: 0.9 } });
  const { alerts } = mergeExtractParts([
    from("a", "启明小学"),
    from("b", "李四"),
    from("c", "李四广告"),
    from("d", ""),
  ]);
  // 李四广告 contains 李四 and counts as the same customer, and the file without a name is passed over,
  // so two of the four are listed.
  expect(alerts).toEqual([expect.stringContaining("不同的客户：「启明小学」（a.pdf）、「李四」（b.pdf）；")]);
});

test("a single file keeps its total, and repeats nothing", () => {
  const { extract, alerts } = mergeExtractParts([
    partOf("a", ["传单 | A4 | 1 张", "传单 | A4 | 1 张"], { totals: { amountCents: 100 } }),
  ]);
  // The same line twice within one file raises no alert; only a repeat across files does.
  expect([extract.totals.amountCents, alerts]).toEqual([100, []]);
});

test("questions of several files keep their own answers", () => {
  const asking = (question: string) => ({
    questions: [{ id: "q1", question, options: [{ label: "甲" }, { label: "乙" }] }],
  });
  const { extract } = mergeExtractParts([
    partOf("a", [], asking("覆膜？")),
    partOf("b", [], asking("尺寸？")),
    partOf("c", [], asking("覆膜？")),
  ]);
  // The second q1 becomes q1-2 because it is the second question kept, and the third is dropped
  // since its text is already there.
  expect(extract.questions?.map(({ id, question }) => [id, question])).toEqual([
    ["q1", "覆膜？"],
    ["q1-2", "尺寸？"],
  ]);
});

const file = (fields: Partial<PartFile>): PartFile => ({
  fileId: "a",
  fileName: "a.pdf",
  role: "source",
  pageCount: 0,
  ...fields,
});

test("drawings without lines are counted by their sheets", () => {
  const sizes = Array.from(
    { length: 9 },
    (_, index): PageSizeGroup => ({ label: `A${index % 3}`, pages: index < 8 ? 4 : 3 }),
  );
  const groups = drawingPageGroups(sizes, 40);
  // The first five sizes stay apart, the other four add up to 4 + 4 + 4 + 3 = 15, and 40 - 35 = 5
  // pages were never measured.
  expect(groups.map(({ pages }) => pages)).toEqual([4, 4, 4, 4, 4, 15, 5]);

  const empty = partOf("a", []);
  const fallback = (fields: Partial<PartFile>) => applyDrawingFallback([empty], [file(fields)]);
  const drawn = fallback({ fileName: "一期施工图.pdf", pageCount: 40, pageSizeGroups: sizes });
  expect(drawn.parts[0]?.extract.items[0]).toMatchObject({ name: "一期施工图", spec: "A0", qty: 4, unit: "张" });
  expect(drawn.alerts).toEqual([expect.stringContaining("只统计了前 35 页（共 40 页）")]);
  // The default name a.pdf holds no drawing word, so here and in the A4 case the paper size alone
  // decides.
  expect(fallback({ pageCount: 2, pageSizeGroups: [{ label: "A1+1/4", pages: 2 }] }).files).toBe(1);
  expect(fallback({ pageCount: 2, pageSizeGroups: [{ label: "A4", pages: 2 }] }).files).toBe(0);
  // The name says drawing, but a reference file is not billable.
  expect(fallback({ fileName: "图纸.pdf", pageCount: 2, role: "reference" }).files).toBe(0);
});
