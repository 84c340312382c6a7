/*
 * Checks the way from a question to a priced print job: first the reading of copies, sides and
 * paper, then the choice of a product, the count of sheets, and finally whole quotes with their
 * notes and order drafts. The later tests go through `quote`, which supplies a 60-page PDF and the
 * catalog's products unless a test replaces them. Many expected sums therefore rest on the
 * catalog's prices of 1 for a colour sheet and 0.2 for a black one.
 */
import { expect, test } from "vitest";
import { buildCatalogProducts } from "../../../core/catalog";
import type { Product } from "../../../core/records/product";
import { customer } from "../../../core/records/samples/customer";
import { product } from "../../../core/records/samples/product";
import { MIXED_SIZES_NOTE, type PdfReport } from "../../../documents/read/pdfInspect";
import { copiesFromText, parsePrintJob } from "./printJob";
import { paperFromText, pickPrintProduct, printProductTraits } from "./printProducts";
import { buildPrintQuote, countPrintSheets, describePrintQuote, type PrintQuoteInput } from "./printQuote";

// A 份 without a numeral before it, as in 这份文件, is no count, and zero copies fall back to 1. The
// full-width ９ is made half-width before it is read.
test.each([
  ["A4 10份", 10],
  ["打印一百二十份", 120],
  ["两十份", 20],
  ["十二本", 12],
  ["1,200 份", 1200],
  ["这份文件多少钱", 1],
  ["0份", 1],
  ["９份", 9],
])("%s is %i copies", (text, copies) => {
  // No row names exactly one copy, so a result of 1 here means that nothing was said.
  expect(copiesFromText(text)).toEqual({ copies, explicit: copies > 1 });
});

// Too many, too vague, or not whole: each keeps the user's own words in `unclear`, so that they
// can be quoted back.
test.each(["12000份", "三四百份", "1.5份"])("%s is asked for again", (text) => {
  expect(copiesFromText(text)).toEqual({ copies: 1, explicit: false, unclear: text });
});

test("a question tells sides, copies and whether it asks for a price", () => {
  expect(parsePrintJob("双 面 A4 10份 多少钱")).toEqual({
    copies: 10,
    copiesSpecified: true,
    sided: "double",
    wantsPrice: true,
  });
});

// A3 wins over A4 by its place in the list of printed papers, not by its place in the text. A4 is
// found right behind 70g, but A40 is not read as A4.
test.each([
  ["彩色打印 70g A4", "A4"],
  ["彩色打印70gA4", "A4"],
  ["A4 或 A3", "A3"],
  ["黑白打印，B4，单面", "B4"],
  ["A40 型", undefined],
  ["210×300mm", undefined],
])("the paper of '%s' is %s", (text, paper) => expect(paperFromText(text)).toBe(paper));

const traitsOf = (fields: Partial<Product>) => printProductTraits(product({ category: "", spec: "", ...fields }));

// The coloured laser paper in the second row must not turn a black print into a colour one, so
// such paper names are removed before the colour is looked for.
test.each([
  ["彩色打印 A4 单面", { color: "color", side: "single", paper: "A4" }],
  ["黑白打印，A3，双面，90g（彩色激光纸）", { color: "bw", side: "double", paper: "A3" }],
  ["打印", {}],
])("%s prices what its name says", (name, traits) => {
  // `toEqual` ignores keys that are undefined, so the row with `{}` also proves that colour, side
  // and paper were left open.
  expect(traitsOf({ name })).toEqual({ product: expect.anything(), ...traits });
});

test("a product that prints nothing prices no pages", () => expect(traitsOf({ name: "胶装 A4" })).toBeUndefined());

// In the first row the full match scores 17, 彩色打印 10 and plain 打印 3, leaving aside the point for
// the unit, which is the same for all three. In the other rows a trait that contradicts the wish
// rules a product out, however well the rest fits.
test.each([
  ["the closest fit", "A4", ["打印", "彩色打印 A4 单面", "彩色打印"], "彩色打印 A4 单面"],
  ["no other paper", "A5", ["彩色打印 A4", "彩色打印 B4", "彩色打印 A6"], undefined],
  ["no named paper for an odd size", undefined, ["彩色打印 B4", "彩色打印"], "彩色打印"],
  ["no other side or colour", "A4", ["彩色打印 A4 双面", "黑白打印 A4"], undefined],
])("a colour page is priced by %s", (_, paper, names, expected) => {
  const traits = names.flatMap((name) => traitsOf({ id: name, name }) ?? []);
  expect(pickPrintProduct(traits, { kind: "color", sided: "single", paper })?.product.name).toBe(expected);
});

const pages = (colors: string) => [...colors].map((page) => page === "c");

// Printed double, cbbcb falls into the sheets cb, bc and b, which makes two in colour and one
// black. With no page colours the counts of 3 and 3 are halved separately and rounded up to 2 and
// 2.
test.each([
  ["cbbcb", "single", { color: 2, bw: 3 }],
  ["cbbcb", "double", { color: 2, bw: 1 }],
  ["", "double", { color: 2, bw: 2 }],
] as const)("the pages '%s' printed %s are the sheets %o", (colors, sided, sheets) => {
  expect(countPrintSheets(pages(colors), sided, { colorPages: 3, bwPages: 3 })).toEqual(sheets);
});

/**
 * `rest` is spread last, so a test can replace the report, the products or the customers built
 * here.
 */
function quote(question: string, rest: Partial<PrintQuoteInput> = {}, paperSize = "A4") {
  // Two colour pages followed by 58 black ones.
  const pageColors = rest.pageColors ?? pages(`cc${"b".repeat(58)}`);
  const colorPages = pageColors.filter(Boolean).length;
  const report: PdfReport = {
    kind: "pdf",
    name: "标书.pdf",
    sizeBytes: 1,
    pages: pageColors.length,
    colorPages,
    bwPages: pageColors.length - colorPages,
    paperSize,
    notes: [],
  };
  const job = parsePrintJob(question);
  return buildPrintQuote({
    report,
    pageColors,
    job,
    products: buildCatalogProducts(),
    customers: [],
    question,
    ...rest,
  });
}

// Ten copies make 2 × 10 = 20 colour sheets at 1 and 58 × 10 = 580 black ones at 0.2, so 20 + 116
// = 136.
test("60 pages cost what the shop's list says, and become an order of that sum", () => {
  const { lines, total, orderDraft } = quote("打印 10 份多少钱");
  expect(lines.map(({ kind, qty, price, amount }) => [kind, qty, price, amount])).toEqual([
    ["color", 20, 1, 20],
    ["bw", 580, 0.2, 116],
  ]);
  expect(total).toBe(136);
  expect(orderDraft).toMatchObject({
    total: 136,
    items: [
      { copies: 10, qtyPerCopy: 2 },
      { copies: 10, qtyPerCopy: 58 },
    ],
  });
});

// All 60 pages in 3 copies are 180 sheets, and 180 × 0.2 = 36. The last question also says 黑白, but
// its 彩 keeps the two kinds apart.
test("pages in colour are charged as black ones where all is to be printed so", () => {
  const { lines, notes } = quote("全部黑白打印3份");
  expect(lines.map(({ kind, qty, amount }) => [kind, qty, amount])).toEqual([["bw", 180, 36]]);
  expect(notes.join("")).toContain("2 页彩色的也按黑白打印算");
  expect(quote("黑白打印，彩页彩打，3份").lines).toHaveLength(2);
});

// The customer's part of the sentence goes into the name and is taken out of the requirement.
test("somebody who is not filed yet is named in the order", () => {
  const { orderDraft } = quote("打印2份，A4双面，客户石榴大学周同学");
  expect(orderDraft).toMatchObject({ customerName: "石榴大学周同学", requirement: "打印2份，A4双面" });
});

// Only the 58 black sheets have a price: 58 × 0.2 = 11.6. The two colour sheets are reported as
// missing instead of being charged as black.
test("a shop without colour prints sells none at the price of black ones on coloured paper", () => {
  const products = buildCatalogProducts().filter(({ category }) => category !== "彩色打印");
  const priced = quote("多少钱", { products });
  expect(priced).toMatchObject({ total: 11.6, missing: ["彩色打印（A4）"] });
  // The order is not short of the pages that have no price yet.
  expect(priced.orderDraft?.items[1]).toMatchObject({ name: "彩色打印（A4）", qty: 2, gapKey: expect.any(String) });
  expect(describePrintQuote(priced)).toContain("已定价合计 ¥11.60");
});

// The first product fails for its price of 0, the second because it is off sale, so both kinds are
// missing and no draft is made.
test("products without a price or off sale give no quote", () => {
  const products = [product({ price: 0 }), product({ id: "2", price: 9, active: false })];
  const { orderDraft, ...unpriced } = quote("多少钱", { products });
  expect(orderDraft).toBeUndefined();
  expect(describePrintQuote(unpriced)).toBe(
    "按本店货品档案没有匹配到可用的打印单价（缺：彩色打印（A4）、黑白打印（A4）），先在「货品管理」建好对应项目才能算价。",
  );
});

// The same product is picked for both kinds, so 2 + 58 sheets become one line: 60 × 0.5 = 30.
test("one product for both kinds makes one line", () => {
  const products = [product({ name: "打印", category: "", price: 0.5 })];
  expect(quote("多少钱", { products })).toMatchObject({ lines: [{ kind: "plain", qty: 60 }], total: 30 });
});

// One black page costs 0.4 for the school and 1 at the list price. A customer without a name, or
// one whose name shares only 黑白 with the question, must not match. A second name with 启明 makes the
// choice unclear, and then nobody is chosen.
test("only a customer who is surely meant gets their own price", () => {
  const products = [product({ price: 1 })];
  const prices = [{ productId: "prd_1", price: 0.4 }];
  const school = customer({ name: "启明小学", prices });
  const others = [customer({ id: "2", name: "", prices }), customer({ id: "3", name: "黑白影像", prices })];
  const ask = (customers: typeof others) => quote("启明打印黑白多少钱", { products, customers, pageColors: [false] });
  expect(ask([...others, school])).toMatchObject({ customerName: "启明小学", total: 0.4 });
  expect(ask([...others, school, customer({ id: "4", name: "启明书店" })])).toMatchObject({
    customerName: "",
    total: 1,
  });
});

// The whole list is compared, so the order of the notes counts too. An unclear number of copies
// replaces the note that none were said.
test("what was guessed is said", () => {
  expect(quote("双面 12000份", {}, "210×300mm").notes).toEqual([
    "双面按整张计价：任一面有彩色就按彩色双面算。",
    "PDF 尺寸是 210×300mm，不是标准 A4/A3，未套用带纸张字样的单价。",
    "「12000份」没法直接算，先按 1 份估算；请说明具体份数（最多 9999 份）。",
  ]);
});

// Two black pages at 0.2 make 0.40. The warning has to follow the sum directly, and double-sided
// printing adds the advice to halve the sheets.
test("a sum for pages of several sizes says that it takes them all for the first", () => {
  const report: PdfReport = {
    ...{ kind: "pdf", name: "标书.pdf", sizeBytes: 1, pages: 2, colorPages: 0, bwPages: 2, paperSize: "A4" },
    notes: [MIXED_SIZES_NOTE],
  };
  expect(describePrintQuote(quote("1份多少钱", { report, pageColors: [false, false] }))).toMatch(
    /合计 ¥0\.40。 这不是最终价：.*第一页的 A4 算/,
  );
  expect(quote("双面打印10份", { report }).notes.join("")).toContain("草稿里的张数按页数计，双面打印请减半");
});

// Copies are given and the print is single-sided, so the note about binding is the only one left.
test("work that is not printing is told to be left out", () => {
  expect(quote("打印 10 份，胶装，多少钱").notes).toEqual(["这里只算了打印，「胶装」没有算在内，请在开单页另加。"]);
});
