/*
 * Checks the rounding of chart axes and their labels at the edges.
 */
import { expect, test } from "vitest";
import { formatAxisTick, niceAxisMax } from "./chartAxis";

test.each([
  [-5, 1],
  [0, 1],
  [0.5, 0.5],
  [9, 9],
  [11, 20],
  [100, 100],
  [1234, 2000],
  [9_999_999, 10_000_000],
])("an axis for %d ends at %d", (value, top) => {
  expect(niceAxisMax(value)).toBe(top);
});

// 9960 is 9.96 thousands, which rounds to 10 and so shows no decimal.
test.each([
  [666.7, "667"],
  [999.6, "1000"],
  [1000, "1k"],
  [1333.3, "1.3k"],
  [9960, "10k"],
  [12_345, "12k"],
])("the tick at %d reads %s", (value, text) => {
  expect(formatAxisTick(value)).toBe(text);
});
