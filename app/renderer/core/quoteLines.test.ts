/*
 * Pins down how quote lines are made from stored data and products, which lines count, and how a
 * quote is headed.
 */
import { expect, test } from "vitest";
import { isFilledQuoteItem, normalizeStoredQuoteItem, quoteItemFromProduct, quoteTitle } from "./quoteLines";
import { product } from "./records/samples/product";
import { quoteItem } from "./records/samples/quote";

test("a stored line without an expression gets one for its quantity, others stay", () => {
  // The amount is computed as 0.32 × 50 = 16.
  expect(normalizeStoredQuoteItem(quoteItem({ qty: 0.32, price: 50 }))).toMatchObject({
    ...{ copies: 1, qtyPerCopy: 0.32, qtyExpr: "0.32", qty: 0.32, amount: 16 },
  });
  const typed = quoteItem({ qtyExpr: "0.4*0.4", qty: 0.16, amount: 9 });
  // `toBe` asks for the very same object: a line with an expression is not recomputed, so its
  // amount of 9 stays.
  expect(normalizeStoredQuoteItem(typed)).toBe(typed);
});

test("a product brings its price and category unless others are given", () => {
  const board = product({ category: "写真喷绘", price: 30 });
  expect(quoteItemFromProduct(board)).toMatchObject({ group: "写真喷绘", price: 30, amount: 30 });
  // A price of 0 is a given price and must not fall back to the product's 30.
  expect(quoteItemFromProduct(board, "常用", 0)).toMatchObject({ group: "常用", price: 0 });
});

test("a line belongs to the quote once it has a name and a quantity", () => {
  // The first line keeps the sample's own name and quantity, the others spoil one of them.
  const lines = [{}, { name: " " }, { qty: 0 }].map((fields) => quoteItem(fields));
  expect(lines.map(isFilledQuoteItem)).toEqual([true, false, false]);
});

test.each([
  [" 画册 ", "蓝天", "画册"],
  ["", " 蓝天 ", "蓝天报价单"],
  [" ", "", "报价单"],
])("a quote titled “%s” for “%s” is headed “%s”", (title, customerName, heading) => {
  expect(quoteTitle({ title, customerName })).toBe(heading);
});
