/*
 * Pins down the arithmetic of quotes: quantity and amount of a line, totals, margins and the last
 * valid day.
 */
import { expect, test } from "vitest";
import { computeQuoteItem, itemMarginRate, marginLevel, quoteTotals, quoteValidUntil } from "./quoteMath";
import type { QuoteItem } from "./records/quote";

/**
 * Has no copies, quantity per copy or expression, so a case that adds none of them is computed as
 * an older line.
 */
const line = (fields: Partial<QuoteItem>): QuoteItem => ({
  id: "qi_1",
  productId: "",
  group: "常用",
  name: "展板",
  spec: "",
  unit: "块",
  qty: 0,
  cost: 0,
  price: 10,
  amount: 0,
  imageId: "",
  imageQuery: "",
  remark: "",
  ...fields,
});

// Traced at the price of 10: 2.5 × 10 = 25, 2 copies × 12 = 24, and 2 × 5 = 10 where the stored 5
// beats the 12.
test.each([
  ["an older line knows only its quantity", { qty: 2.5 }, { copies: 1, qtyPerCopy: 2.5, amount: 25 }],
  ["an expression counts for each copy", { copies: 2, qtyExpr: "3*4" }, { qty: 24 }],
  ["a stored quantity wins over the expression", { copies: 2, qtyExpr: "3*4", qtyPerCopy: 5 }, { qty: 10 }],
  ["an unreadable expression counts nothing", { copies: 2, qtyExpr: "3*" }, { qty: 0, amount: 0 }],
])("%s", (_, fields, result) => {
  expect(computeQuoteItem(line(fields))).toMatchObject(result);
});

test("totals with a rate, a discount and the margin", () => {
  // The rate 90 takes 20 off 200 and the discount another 10, leaving 170. Cost is 12 × 10 = 120,
  // so the profit is 50, and 50 / 170 gives 29.4 %.
  const totals = quoteTotals([line({ amount: 200, qty: 12, cost: 10 })], 10, 90);
  expect(totals).toMatchObject({ rateAmount: 20, totalAmount: 170, profitAmount: 50, marginRate: 29.4 });
  // A total below 0 stays negative, but its margin is given as 0.
  expect(quoteTotals([line({ amount: 5 })], 10)).toMatchObject({ totalAmount: -5, marginRate: 0 });
});

test("a line's margin", () => {
  expect([itemMarginRate({ price: 10, cost: 12 }), itemMarginRate({ price: 0, cost: 1 })]).toEqual([-20, 0]);
});

test("a margin is good from 30 % and poor below 15 %", () => {
  expect([30, 29.9, 15, 14.9].map(marginLevel)).toEqual(["good", "thin", "thin", "poor"]);
});

test("a quote is good for 30 days", () => {
  expect(quoteValidUntil("2025-01-15")).toBe("2025-02-14");
});
