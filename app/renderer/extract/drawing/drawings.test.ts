import { describe, expect, test } from "vitest";
import { buildCatalogProducts } from "../../core/catalog";
import { orderTotals } from "../../core/orderMath";
import { product } from "../../core/records/samples/product";
import { draftItemsToOrderItems, readOrderDraft } from "../../parts/handoff/orderDrafts";
import { billDrawings, drawingOrderDraft, startDrawing } from "./drawingBill";
import { cleanDrawingTitle, drawingProjectName, projectNameFromLines } from "./drawingNames";
import { drawingColorIn, estimateDrawingPrice, findDrawingProduct } from "./drawingProducts";
import { drawingPreflight } from "./preflight";
import { classifySheet, groupSheets } from "./sheetGroups";
import { differentWishes, parseDrawingServices, tooManyCopies } from "./sheetPrices";
import { parseSheetSpec } from "./sheetSpec";
import type { DrawingBundle } from "./sheetTypes";

const catalog = buildCatalogProducts();

const bundleOf = (...sizes: [width: number, height: number, pages: number][]): DrawingBundle => {
  const sheets = groupSheets(sizes.map(([widthMm, heightMm, pages]) => ({ widthMm, heightMm, pages, firstPage: 0 })));
  const totalPages = sizes.reduce((sum, [, , pages]) => sum + pages, 0);
  return {
    fileName: "a.pdf",
    projectName: "厂房",
    totalPages,
    uncountedPages: 0,
    truncated: false,
    sheets,
    unread: [],
  };
};

const orderOf = (bundle: DrawingBundle, note: string, products = catalog) => {
  const choice = startDrawing(bundle, note);
  const bill = billDrawings(bundle, products, note, choice);
  const draft = drawingOrderDraft(bundle, bill, note, choice);
  const form = readOrderDraft(structuredClone(draft));
  return { bill, draft, lines: draftItemsToOrderItems(form ?? { items: [] }, products) };
};

test.each([
  [594, 846, "A1"],
  [594, 1051, "A1 + 1/4"],
  [594, 1053, "A1 + 1/2"],
  [420, 743, "A2 + 1/4"],
  [420, 1041.1, "A2 + 3/4"],
  [420, 1189, "A2 + 1"],
  [841, 2378, "A0 + 1"],
  [841, 2440, "841×2440"],
  [594, 1800, "594×1800"],
  [500, 700, "500×700"],
  [0, 700, "尺寸未知"],
])("a page of %s × %s mm is charged as %s", (short, long, label) => {
  expect(classifySheet(short, long).label).toBe(label);
});

test.each([
  ["A1加长四分之一", "A1+1/4"],
  ["A1 + 1/4", "A1+1/4"],
  ["1号加长0.25", "A1+1/4"],
  ["12号楼", undefined],
  ["A1加长一倍", "A1+1"],
  ["CAD加长蓝图，A0 + 1 CAD蓝图 工程图纸", "A0+1"],
  ["A0 + 1 张", "A0"],
  ["蓝图 594×841", "A1"],
  ["Ａ２ 蓝图", "A2"],
  ["A1加长1/3", undefined],
  ["A1加长", undefined],
  ["GA10", undefined],
])("“%s” names the sheet %s", (text, label) => {
  expect(parseSheetSpec(text)?.label).toBe(label);
});

describe("a set of drawings", () => {
  test("costs what the price list says for each sheet, and order entry comes to the same sum", () => {
    const bundle = bundleOf([841, 1189, 10], [1051, 594, 40], [420, 743, 50], [420, 1041, 60], [2378, 841, 140]);
    const { bill, draft, lines } = orderOf(bundle, "晒三套，折成A4");
    // Blueprints of 8, 5, 2.5, 3.5 and 16 yuan; folding of 2 yuan, and of 2, 1, 1 and 4 for the longer sheets.
    const prints = 10 * 8 + 40 * 5 + 50 * 2.5 + 60 * 3.5 + 140 * 16;
    const folding = 10 * 2 + 40 * 2 + 50 * 1 + 60 * 1 + 140 * 4;
    expect(bill.totalCents).toBe((prints + folding) * 3 * 100);
    expect([bill.openPrices, bill.sheetCount, draft.total]).toEqual([0, 300, (prints + folding) * 3]);
    expect(orderTotals(lines).totalAmount).toBe(draft.total);
    expect(draft.requirement).toContain("蓝图图纸 5 种图幅 / 300 张");
  });

  test("counts its copies once", () => {
    const { draft, lines } = orderOf(bundleOf([594, 841, 12]), "3份", [
      product({ id: "p", name: "蓝图 A1", unit: "张", price: 12 }),
    ]);
    expect(draft.items).toMatchObject([{ qtyExpr: "12", copies: 3, qty: 36, amount: 432 }]);
    expect(lines).toMatchObject([{ qty: 36, amount: 432 }]);
  });

  test("is billed as the white prints that the note wants", () => {
    const { bill, draft } = orderOf(bundleOf([594, 841, 12]), "白图 3份");
    expect([bill.totalCents, draft.total]).toEqual([18_000, 180]);
    expect(orderOf(bundleOf([594, 841, 12]), "两套蓝图一套白图").draft.total).toBe(96);
  });

  test("stays counted in sheets where the price is one per square metre", () => {
    const { lines } = orderOf(bundleOf([500, 700, 12]), "");
    expect(lines).toMatchObject([{ name: "CAD蓝图，平米", unit: "张", qty: 12, price: 2.8, amount: 33.6 }]);
  });

  test("leaves open what the price list lacks", () => {
    const { bill, draft, lines } = orderOf(bundleOf([841, 1189, 2]), "叠图", [
      product({ name: "彩色图纸 A0", unit: "张", price: 30 }),
      product({ id: "a1", name: "蓝图 A1", unit: "张", price: 4 }),
    ]);
    expect(bill).toMatchObject({ openPrices: 2, totalCents: 0 });
    expect(draft.missing).toEqual(["A0 待定价", "叠图 A0 待定价"]);
    expect(draft.priceGaps).toMatchObject([
      { key: "drawing-blue-A0", itemIndex: 0, candidates: [{ id: "a1", reason: "其他幅面" }] },
      { key: "fold-blue-A0", itemIndex: 1 },
    ]);
    expect(lines.map(({ name, price }) => [name, price])).toEqual([
      ["蓝图图纸 A0", 0],
      ["叠图，A0", 0],
    ]);
  });

  test("says how many of its pages were not counted", () => {
    const { draft } = orderOf({ ...bundleOf([594, 841, 300]), uncountedPages: 200, truncated: true }, "");
    expect(draft.requirement).toMatch(/只统计了 300 页，另有 200 页没有计入/);
    expect(draft.taskName).toBe("蓝图工程图纸 300 张");
  });
});

test.each([
  ["晒三套", 3, false, "none"],
  ["打十二份，折成A4", 12, true, "a4"],
  ["要2000份", 1, false, "none"],
  ["不叠图", 1, false, "none"],
  ["打两份，不需要折叠", 2, false, "none"],
  ["手风琴折叠", 1, true, "accordion"],
  ["晒5套，叠好", 5, true, "plain"],
])("the note “%s” asks for %s copies, folded: %s (%s)", (note, copies, fold, foldMode) => {
  expect(parseDrawingServices(note)).toMatchObject({ copies, fold, foldMode });
});

test("more copies than the card counts are not billed as one without a word", () => {
  expect(["99份", "图号2000，打3份", "打 120 份", "要2000份"].map(tooManyCopies)).toEqual([
    "",
    "",
    expect.stringContaining("说明写了 120 份"),
    expect.stringContaining("说明写了 2000 份"),
  ]);
});

test("a note with several numbers of copies or kinds of prints is told from one that repeats its own", () => {
  const notes = ["A1的2份，A2的3份", "蓝图、白图各一套", "打2份，两份都叠图", "不要蓝图，出白图"];
  expect(notes.map((note) => differentWishes(note) !== "")).toEqual([true, true, false, false]);
});

test.each([
  ["晒两套", "blue"],
  ["不要蓝图，出白图两套", "white"],
  ["两份蓝图，封皮彩打", "blue"],
  ["彩色出图", undefined],
])("the note “%s” wants %s prints", (note, color) => {
  expect(drawingColorIn(note)).toBe(color);
});

test("a named sheet finds its own price, or is reckoned from another length", () => {
  expect(findDrawingProduct("A0+1", catalog)).toMatchObject({ name: "CAD加长蓝图，A0 + 1", price: 16 });
  const blueprint = product({ name: "蓝图 A1", unit: "张", price: 12 });
  expect(findDrawingProduct("A1+1/2", [blueprint])).toBeNull();
  expect(estimateDrawingPrice("A1+1/2", [blueprint])?.price).toBe(18);
  expect(estimateDrawingPrice("A1+3/8", catalog)?.basedOn.name).toBe("CAD加长蓝图，A1 + 1/4");
});

describe("dropped PDFs", () => {
  const pages = (large: number, small: number, fileName = "a.pdf") =>
    drawingPreflight({
      fileName,
      groups: [
        { widthMm: 841, heightMm: 594, pages: large, firstPage: 1 },
        { widthMm: 210, heightMm: 297, pages: small, firstPage: large + 1 },
      ].filter((group) => group.pages > 0),
    });

  test.each([
    [25, 5, "a.pdf", "drawing", "medium"],
    [26, 4, "a.pdf", "drawing", "high"],
    [4, 10, "a.pdf", "mixed", "medium"],
    [2, 10, "a.pdf", "document", "medium"],
    [0, 10, "a.pdf", "document", "high"],
    [0, 10, "一期施工图.pdf", "drawing", "medium"],
    [0, 10, "机电施工合同.pdf", "document", "high"],
    [0, 0, "a.pdf", "unknown", "low"],
  ])("with %s large and %s small pages, named %s, are judged %s (%s)", (large, small, name, kind, confidence) => {
    expect(pages(large, small, name)).toMatchObject({ kind, confidence });
  });

  test("say what the judgement rests on", () => {
    expect(pages(4, 10).detail).toBe(
      "共 14 页 · 大图幅 4 页（29%） · A4 及更小 10 页（71%） · A1 4 张 · A4 10 张 · 两类都成规模，像两份东西",
    );
  });
});

test.each([
  [["图号：J-01", "工程名称：城南小学 综合楼 比例 1:100"], "", "城南小学 综合楼"],
  [["图名: ——"], "厂房-最终版.pdf", "厂房"],
  [[], "厂房 (1).pdf", "厂房"],
  [[], ".pdf", "工程图纸"],
])("with the title block %j and the file “%s” the project is “%s”", (lines, fileName, name) => {
  expect(drawingProjectName(fileName, projectNameFromLines(lines))).toBe(name);
});

test("a title without a letter is none", () => {
  expect(cleanDrawingTitle("： 2024-05")).toBe("");
});
