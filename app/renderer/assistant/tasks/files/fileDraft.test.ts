/*
 * Checks how the lines of files become the draft of an order, from one drawing to several merged
 * drafts. The helpers supply a drawing of three pages, a blueprint product at 4 a sheet and a
 * request for two sets, so a test states just what differs from that. An unchanged draft therefore
 * holds 3 × 2 = 6 sheets for 24, the figure many expectations below start from.
 */
import { expect, test } from "vitest";
import { buildCatalogProducts } from "../../../core/catalog";
import type { Product } from "../../../core/records/product";
import { customer } from "../../../core/records/samples/customer";
import { product } from "../../../core/records/samples/product";
import { type DesignFile, toConfirmed } from "../../../documents/read/designFiles";
import { draftItemsToOrderItems, readOrderDraft } from "../../../parts/handoff/orderDrafts";
import { buildFileRowsDraft, type FileDraftInput, mergeFileDrafts } from "./fileDraft";
import { describeMergedDraft } from "./fileTexts";

/**
 * The given fields are spread last and replace the defaults. The three pages become the row's
 * copies, which the draft then multiplies by the sets asked for.
 */
const drawing = (fields: Partial<DesignFile> = {}) =>
  toConfirmed({
    file: new File([], "平面图.pdf"),
    name: "平面图.pdf",
    format: "pdf",
    kind: "pdf",
    widthMm: 594,
    heightMm: 841,
    pages: 3,
    ...fields,
  });

const blueprint = (fields: Partial<Product>) =>
  product({ name: "CAD蓝图，A1", category: "工程图纸", spec: "CAD蓝图", price: 4, ...fields });

const draft = (fields: Partial<FileDraftInput> = {}) =>
  buildFileRowsDraft({
    file: { name: "平面图.pdf" },
    rows: [drawing()],
    products: [blueprint({})],
    customers: [],
    question: "晒图",
    copies: 2,
    ...fields,
  });

// By area, 0.594 × 0.841 × 6 is 2.9973 after rounding, and at 8 that makes 23.98. In the last case
// 6 × 3.455 is 20.73; a price rounded to 3.46 beforehand would give 20.76.
test.each([
  ["by the sheet", {}, { qtyExpr: "1", qty: 6, amount: 24 }],
  [
    "by area, whatever the shop calls it",
    { unit: "平米", price: 8 },
    { qtyExpr: "0.594*0.841", qty: 2.9973, amount: 23.98 },
  ],
  ["what the shop agreed, finer than a fen", { price: 3.455 }, { qty: 6, price: 3.455, amount: 20.73 }],
])("drawings are charged %s, in the draft as in the order", (_, fields, line) => {
  const products = [blueprint(fields)];
  const drafted = draft({ products });
  expect(drafted?.items).toMatchObject([{ copies: 6, ...line }]);
  expect(draftItemsToOrderItems(readOrderDraft(drafted)!, products)).toMatchObject([{ amount: line.amount }]);
});

// The catalog's white print costs 5, so six sheets make 30. The two questions about other prints
// keep the file's name and a price of 0, and no gap is opened, since that is done for blueprints
// alone. Where white and blue are both named, the blueprint's price of 4 applies.
test.each([
  ["白图打2套多少钱", "CAD白图，A1", 30],
  ["彩图2套", "平面图.pdf", 0],
  ["黑白打印，普通纸，2份", "平面图.pdf", 0],
  ["白图和蓝图哪个便宜", "CAD蓝图，A1", 24],
])("who asks “%s” is not told the price of another print", (question, name, total) => {
  const drafted = draft({ question, products: buildCatalogProducts() });
  expect(drafted).toMatchObject({ total, items: [{ name, qty: 6 }] });
  expect(drafted?.priceGaps).toBeUndefined();
});

// The agreed price is tied to the product by its id. Six sheets at 3 make 18 instead of 24.
test("a customer who is named pays their own price", () => {
  const customers = [customer({ name: "蓝天设计院", prices: [{ productId: "prd_1", price: 3 }] })];
  expect(draft({ customers, question: "蓝天设计院晒图" })).toMatchObject({ customerName: "蓝天设计院", total: 18 });
});

// The longer sheet is 841 × 1.25 ≈ 1051 mm, and the suggested 5 is likewise a quarter above 4. Its
// one page in two sets counts as 2 sheets, while the total of 24 holds the first line alone.
test("a sheet without a price waits for one, and brings what could serve", () => {
  const open = draft({ rows: [drawing(), drawing({ heightMm: 1051, pages: 1 })] });
  expect(open).toMatchObject({
    total: 24,
    missing: ["蓝图价目（A1+1/4）"],
    items: [{}, { gapKey: "price-gap-1", qty: 2, price: 0 }],
    priceGaps: [
      { itemIndex: 1, sizeText: "594×1051mm", pages: 2, suggestedPrice: 5, candidates: [{ reason: "同系列不同幅面" }] },
    ],
  });
});

// The third file has the name and size of the first, so its line is skipped. The open line was
// number 0 in its own draft and has to be numbered 1 after the merge, in its key as well as in its
// gap.
test("open prices keep to their lines when drafts are merged", () => {
  const [priced, open] = [draft(), draft({ products: [] })];
  const file = (size: number) => ({ name: "平面图.pdf", size });
  const drafts = [priced, open, priced].flatMap((each, index) =>
    each ? [{ file: file(index % 2), draft: each }] : [],
  );
  const merged = mergeFileDrafts(drafts, "晒图", 3);
  expect(merged && describeMergedDraft(merged)).toContain("已定价合计 ¥24.00，另有 1 行待定价。");
  expect(merged?.items.map(({ gapKey }) => gapKey)).toEqual([undefined, "price-gap-1"]);
  expect(merged?.priceGaps).toMatchObject([{ key: "price-gap-1", itemIndex: 1 }]);
  expect(merged?.note).toMatch(/^按 3 个文件合并成 2 行（跳过 1 行重复）；其中 1 行缺少精确规格价目/);
});

// A report counts its pages in each copy, 60 × 2 = 120, where a drawing has its pages in the
// copies.
test("pages that are no drawings are counted, and priced in order entry", () => {
  const report = drawing({ name: "标书.pdf", widthMm: 210, heightMm: 297, pages: 60 });
  expect(draft({ rows: [report] })?.items).toMatchObject([
    { name: "标书.pdf", qtyExpr: "60", copies: 2, qty: 120, price: 0 },
  ]);
  const notes = ["双面打印2份", "打印2份"].map((question) => draft({ rows: [report], question })?.note);
  expect(notes.map((note) => note?.includes("双面打印请减半"))).toEqual([true, false]);
  expect(draft({ question: "蓝图3套叠图，装订" })?.note).toContain("「叠图、装订」没有算在内");
  expect(draft({ question: "两套蓝图一套白图" })?.note).toContain("有几种份数");
});
