import { expect, test } from "vitest";
import { columnKeys, hashColumnSignature } from "./columnMemory";
import { distributeWidths, minColumnWidth } from "./columnWidths";

test("each set of columns has a key of its own, the same on every run", () => {
  expect(columnKeys(["数量", "col", "金额", "col", "金额", "col"])).toEqual([
    "数量",
    "col",
    "金额",
    "col#2",
    "金额#2",
    "col#3",
  ]);
  expect(hashColumnSignature("abc")).toBe("7aigaz");
  expect(hashColumnSignature("数量|单价")).not.toBe(hashColumnSignature("单价|数量"));
});

test.each([
  ["a hidden column", 0, 3, 0],
  ["a column that is narrower than any minimum", 3, 9, 3],
  ["a short header over narrow cells", 6, 3, 4.5],
  ["a header that needs more", 7, 5.8, 5.8],
  ["a wide column with a long header", 40, 12, 8],
])("the minimum of %s", (_, width, headerWidth, minimum) => {
  expect(minColumnWidth(width, headerWidth)).toBe(minimum);
});

test.each([
  ["in proportion", [10, 30], [5, 5], 80, [20, 60]],
  ["after the minimum of narrow columns", [1, 10, 10], [5, 5, 5], 45, [5, 20, 20]],
  ["again when that leaves others too narrow", [1, 8, 40], [10, 12, 5], 60, [10, 12, 38]],
  ["squeezed when the minimums don't fit", [10, 10], [8, 8], 8, [4, 4]],
  ["down to a floor, then wider than the table", [5, 5, 5], [5, 5, 5], 3, [1.8, 1.8, 1.8]],
  ["also to columns without a width", [0, 0], [0, 0], 10, [5, 5]],
])("columns share the table %s", (_, wanted, minimums, available, widths) => {
  const columns = wanted.map((width, index) => ({ wanted: width, minimum: minimums[index] ?? 0 }));
  const shared = distributeWidths(columns, available);
  expect(shared.map((width) => Number(width.toFixed(6)))).toEqual(widths);
});
