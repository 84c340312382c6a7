import { expect, test } from "vitest";
import { parseActiveFlag, parseCustomerLevel, parsePerfType, parseSheetNumber, pickCellByAlias } from "./importCells";

test.each([
  ["¥1,000.50", 1000.5],
  ["￥ 12", 12],
  [7, 7],
  ["面议", 0],
  ["", 0],
  [Number.POSITIVE_INFINITY, 0],
])("the cell %s counts %s", (cell, number) => {
  expect(parseSheetNumber(cell)).toBe(number);
});

test.each([
  ["按数量固定金额", "fixed"],
  ["按金额比例提成", "rate"],
  ["5%", "rate"],
  ["不计绩效", "none"],
  [" ", "none"],
])("the commission %s is %s", (text, type) => {
  expect(parsePerfType(text)).toBe(type);
});

test.each([
  ["VIP 客户", "vip"],
  ["同行客户", "trade"],
  ["普通客户", "normal"],
])("the level %s is %s", (text, level) => {
  expect(parseCustomerLevel(text)).toBe(level);
});

test("only a whole answer of no switches a record off", () => {
  expect(["停用", "No", "已停用过一次", "是"].map((text) => parseActiveFlag(text))).toEqual([false, false, true, true]);
  expect(parseActiveFlag("", false)).toBe(false);
});

test("a blank cell gives way to the next name of its column", () => {
  expect(pickCellByAlias({ 名称: " ", 品名: "名片" }, "货品名称", "名称", "品名")).toBe("名片");
  expect(pickCellByAlias({}, "constructor")).toBe("");
});
