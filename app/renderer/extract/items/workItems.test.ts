import { describe, expect, test, vi } from "vitest";
import { buildCatalogProducts } from "../../core/catalog";
import { newPriceRule, type PriceBook } from "../../core/pricing/priceBook";
import { product } from "../../core/records/samples/product";
import { mapExtractToDraft } from "../matching/extractDraft";
import { sampleExtract } from "../samples";
import { buildWorkItems, type WorkItemsInput } from "./buildWorkItems";
import { mergeableGroups, mergeWorkItems } from "./changeWorkItems";
import { findPageOverlaps, pageRangeText } from "./fileUses";
import { customerHash, fileFingerprintHash, findDuplicateFingerprint } from "./fingerprints";
import { noteHintsForItem } from "./orderNote";
import { classifyProductGroup } from "./productGroups";
import type { ExtractFileRef } from "./workItem";

const products = [
  product({ id: "kt", name: "KT板", spec: "", unit: "平米", price: 70, category: "写真喷绘" }),
  product({ id: "color", name: "彩打", spec: "", unit: "张", price: 1.5, category: "彩色打印" }),
  product({ id: "bw", name: "黑白", spec: "", unit: "张", price: 0.2, category: "黑白打印" }),
];

const fileOf = (id: string, role: ExtractFileRef["role"] = "source"): ExtractFileRef => ({
  id,
  fileName: `${id}.pdf`,
  role,
  sizeBytes: 1,
  kindLabel: "PDF",
});

function itemsOf(lines: readonly string[], more: Partial<WorkItemsInput> = {}) {
  const { draft, archive, extract } = mapExtractToDraft({ extract: sampleExtract(lines), customers: [], products });
  return buildWorkItems({
    draftItems: draft.items,
    extractItems: extract.items,
    archive,
    products,
    files: [fileOf("f1")],
    ...more,
  });
}

test.each([
  ["彩色打印", "标书", "color_print"],
  ["A4黑白", "", "bw_print"],
  ["CAD蓝图，A1", "工程图纸", "engineering"],
  ["无线胶装", "", "binding"],
  ["锦旗", "", "other"],
])("%s of the category “%s” is made in the group %s", (name, category, key) => {
  expect(classifyProductGroup({ name, category })).toBe(key);
});

describe("the order note", () => {
  test.each([
    ["彩打 2 份，黑白 50 份", "彩打", 2],
    ["彩打 2 份，黑白 50 份", "黑白", 50],
    ["彩打 2 份，黑白 50 份", "胶装", null],
    ["2份彩打50份黑白", "黑白", 50],
    ["彩打2份黑白50份", "黑白", 50],
    ["彩打2份黑白50份", "彩打", 2],
    ["彩打要 A3 的，第 3 页不要", "彩打", null],
    ["彩打每份 10 页", "彩打", null],
    ["周五取；彩打 20 份。黑白5张", "彩打", 20],
    ["彩打一式3份，黑白双面", "黑白", null],
    ["彩打，A3，20份", "彩打", 20],
    ["黑白 1,000 张", "黑白", 1000],
    ["彩打20-30份", "彩打", null],
    ["彩打2盒，黑白500张", "彩打", 2],
  ])("“%s” wants of %s: %s", (note, name, qty) => {
    expect(noteHintsForItem(note, { name, spec: "" }, 2).qty).toBe(qty);
  });

  test("speaks of an order's only line without naming it", () => {
    expect(noteHintsForItem("A3 200份", { name: "海报", spec: "" }, 1)).toEqual({ qty: 200, unit: "份", spec: "A3" });
    expect(noteHintsForItem("A3 200份", { name: "海报", spec: "" }, 2)).toEqual({ qty: null, unit: "", spec: "" });
  });

  test("means the line that it names, and of two with one name that of its size", () => {
    const lines = ["彩打 | A4 | 1 张", "黑白 | A4 | 2 张", "黑白 | A3 | 3 张"];
    const counts = (note: string) => itemsOf(lines, { note }).items.map(({ qty }) => qty);
    expect([counts("A4 彩打 20张"), counts("黑白 A3 20张"), counts("黑白 20张"), counts("A3 20张")]).toEqual([
      [20, 2, 3],
      [1, 2, 20],
      [1, 2, 3],
      [1, 2, 20],
    ]);
    expect(counts("A4黑白20张，A3黑白30张")).toEqual([1, 20, 30]);
    expect(counts("彩打3米，黑白500张")).toEqual([1, 2, 3]);
  });

  test("holds over the file, and the user is asked", () => {
    const { items, conflicts } = itemsOf(["彩打 | A4 | 100 张"], { note: "A3 200张" });
    expect(items).toMatchObject([{ qty: 200, spec: "A3", fieldSources: { qty: "note", spec: "note" } }]);
    expect(conflicts.map(({ message }) => message)).toEqual([
      "说明写 200，文件是 100，请确认按哪个",
      "说明写 A3，文件是 A4，请确认按哪个",
    ]);
    expect(conflicts[0]?.itemId).toBe(items[0]?.id);
  });

  test("does not differ where it says the same in other signs, or less", () => {
    const told = itemsOf(["彩打 | A3 157g | 9 张", "KT板 | 60×90cm | 2 张"], { note: "彩打 A3，KT板 60*90" });
    expect(told.conflicts).toEqual([]);
    expect(told.items.map(({ spec }) => spec)).toEqual(["A3 157g", "60×90cm"]);
  });

  test("counts pieces where the price is one per square metre", () => {
    const { items, conflicts } = itemsOf(["KT板 | 60×90cm | 2 张", "彩打 | A4 | 1 张"], { note: "KT板 3 张" });
    expect(items[0]).toMatchObject({ qty: 1.62, unit: "平米", amountCents: 11340 });
    expect(conflicts).toMatchObject([
      { noteValue: "1.62", fileValue: "1.08", message: expect.stringContaining("说明写 3") },
    ]);
    const resized = itemsOf(["KT板 | 60×90cm | 2 张"], { note: "KT板要 1×2米" });
    expect(resized.items[0]).toMatchObject({ qty: 4, spec: "1×2米" });
  });
});

describe("a work item", () => {
  test("knows its file and where its values came from", () => {
    const lines = ["彩打 | A4 | 10 张 | 2", "黑白 | A4 | 10 张", "无线胶装 | | 2 本"];
    const { items, warnings } = itemsOf(lines, { files: [fileOf("f1"), fileOf("f2", "reference")] });
    expect(items.map(({ fileUses, fieldSources }) => [fileUses.length, fieldSources.price])).toEqual([
      [1, "file"],
      [1, "archive"],
      [0, "empty"],
    ]);
    expect([items[2]?.priceStatus, warnings]).toEqual(["missing", []]);
    const unclear = itemsOf(lines, { files: [fileOf("f1"), fileOf("f2")], itemFileIds: ["", "f2", ""] });
    expect(unclear.warnings).toEqual(["第 1 项「彩打」需要源文件，请指定文件。"]);
  });

  test("of pages beside copies asks whether the copies are counted", () => {
    const pages = "黑白 | A4 | 25 张";
    const [read] = sampleExtract([pages]).items;
    const warningsOf = (copies: number, amountCents: number | null = null) =>
      itemsOf([pages], { extractItems: [{ ...read!, copies, amountCents }] }).items[0]?.warnings;
    expect(warningsOf(60)).toEqual(["文件写 25 × 60 份，请核对数量"]);
    expect([warningsOf(1), warningsOf(25), warningsOf(5, 500)]).toEqual([[], [], []]);
  });

  test("says that the document's amount is another than its own", () => {
    expect(itemsOf(["单页 | A4 | 10000 张 | | 680"]).items[0]?.warnings).toEqual([
      "文件金额 680.00 元，按单价算 700.00 元，请核对",
    ]);
  });

  test("gets a missing price from the price book, in the book's unit", () => {
    const rule = (name: string, more: object) => ({ ...newPriceRule(name), name, ...more });
    const priceBook = {
      version: 3,
      policies: { lossRateBp: 0 },
      rules: [
        rule("海报", { unit: "sqm", basePriceCents: 3500, minChargeCents: 1500 }),
        rule("名片", { unit: "box", basePriceCents: 2500 }),
        rule("传单", {
          mode: "tiered",
          basePriceCents: 150,
          tiers: [{ minQty: 51, maxQty: 500, unitPriceCents: 100 }],
        }),
      ],
    } as unknown as PriceBook;
    const lines = ["海报 | 1×2米 | 3 张", "名片 | | 500 张", "传单 | A4 | 60 张", "海报 | | x 张"];
    const { items } = itemsOf(lines, { priceBook });
    expect(items).toMatchObject([
      { qty: 6, unit: "平方米", amountCents: 21000, priceNote: expect.stringMatching(/^参考价目「海报」v3，有起步价/) },
      { qty: 500, warnings: [expect.stringContaining("按「张」写，单价按「盒」算")] },
      { qty: 60, unitPriceCents: 100, unit: "张", warnings: [] },
      { qty: null, unitPriceCents: 3500, unit: "平方米" },
    ]);
  });

  test("for a drawing offers sheets of its size", () => {
    const catalog = buildCatalogProducts();
    const { draft, archive, extract } = mapExtractToDraft({
      extract: sampleExtract(["一期施工 | A1+1/4 | 3 张"]),
      customers: [],
      products: catalog,
    });
    const [item] = buildWorkItems({
      draftItems: draft.items,
      extractItems: extract.items.map((line) => ({ ...line, category: "工程图纸" })),
      archive,
      products: catalog,
      files: [],
    }).items;
    expect(item?.productCandidates[0]).toMatchObject({ name: "CAD加长白图，A1 + 1/4", reason: "同规格" });
  });
});

test("only the same goods are joined", () => {
  const { items } = itemsOf([
    "胶装 | | 2 本 | 5",
    "铁圈装订 | | 3 本 | 5",
    "胶装 | | 4 本 | 5",
    "胶装 | | 1 本 | 5.01",
  ]);
  const groups = mergeableGroups(items);
  expect(groups.map((group) => group.map(({ qty }) => qty))).toEqual([[2, 4]]);
  const ids = items.map(({ id }) => id);
  expect(mergeWorkItems(items, [ids[0]!, ids[2]!])).toMatchObject({
    merged: { qty: 6, amountCents: 3000 },
    reason: "",
  });
  expect(mergeWorkItems(items, [ids[0]!, ids[1]!]).reason).toMatch(/不能合并/);
});

test.each([
  [null, null, "整份"],
  [3, null, "第 3 页起"],
  [null, 5, "第 1-5 页"],
  [2, 5, "第 2-5 页"],
])("pages %s to %s are told as %s", (pageFrom, pageTo, text) => {
  expect(pageRangeText({ pageFrom, pageTo })).toBe(text);
});

test.each([
  [1, 5, 5, 8, 1],
  [1, 4, 5, 8, 0],
  [null, null, 7, 7, 1],
  [3, null, 1, 2, 0],
])("pages %s to %s and %s to %s of a file overlap %s times", (aFrom, aTo, bFrom, bTo, count) => {
  const use = (id: string, pageFrom: number | null, pageTo: number | null) => ({
    id,
    name: id,
    fileUses: [{ fileId: "f1", pageFrom, pageTo }],
  });
  expect(findPageOverlaps([use("a", aFrom, aTo), use("b", bFrom, bTo)], [fileOf("f1")])).toHaveLength(count);
});

describe("a file's fingerprint", () => {
  const MB = 1024 * 1024;
  test("tells its beginning, its end and its length", async () => {
    const bytes = new Uint8Array(3 * MB);
    const hashOf = (change: (copy: Uint8Array) => void, length = bytes.length) => {
      const copy = bytes.slice(0, length);
      change(copy);
      return fileFingerprintHash(new Blob([copy]));
    };
    const same = () => {};
    const hashes = await Promise.all([
      hashOf(same),
      hashOf((copy) => copy.fill(1, 0, 1)),
      hashOf((copy) => copy.fill(1, 3 * MB - 1)),
      hashOf(same, 3 * MB - 1),
    ]);
    expect(new Set(hashes).size).toBe(4);
    expect(await hashOf(same)).toBe(hashes[0]);
    vi.stubGlobal("crypto", undefined);
    expect(await hashOf(same)).toMatch(/^fnv[\da-f]{8}-200008$/);
    vi.unstubAllGlobals();
  });

  test("finds the order that was made of it for the same customer that day", () => {
    const made = {
      id: "1",
      fileHashes: ["h1", ""],
      customerHash: customerHash("晨光 设计院"),
      date: "2025-06-03",
      at: 1,
    };
    const find = (customerName: string, date: string, ...fileHashes: string[]) =>
      findDuplicateFingerprint([made], { customerName, date, fileHashes })?.id;
    expect([
      find("晨光设计院", "2025-06-03", "h2", "h1"),
      find("晨光设计院", "2025-06-03", ""),
      find("晨光", "2025-06-03", "h1"),
      find("晨光设计院", "2025-06-04", "h1"),
    ]).toEqual(["1", undefined, undefined, undefined]);
  });
});
