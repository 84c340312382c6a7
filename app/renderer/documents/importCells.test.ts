import { expect, test } from "vitest";
import {
  parseCustomerLevel,
  parseFlag,
  parsePerfType,
  parseSheetNumber,
  pickCellByAlias,
  readCredit,
  readDiscountRate,
  readSheetNumber,
  readSheetPercent,
  withoutUnit,
} from "./importCells";

test.each([
  ["¥1,000.50", 1000.5],
  ["￥ 12", 12],
  ["１，２８０．５", 1280.5],
  ["1.1万", 11_000],
  ["一万", 10_000],
  ["两千五", 2500],
  [7, 7],
  ["面议", 0],
  ["", 0],
  [Number.POSITIVE_INFINITY, 0],
])("the cell %s counts %s", (cell, number) => {
  expect(parseSheetNumber(cell)).toBe(number);
});

test("whoever pays at once is no customer on credit", () => {
  const cells = ["月结", "季结", "√", "挂账", "现结", "现金", "否", "无", "不挂账", "×", ""];
  expect(cells.filter(readCredit)).toEqual(["月结", "季结", "√", "挂账"]);
});

test("a text that is no number is told from a blank cell", () => {
  expect(["", " - ", "无", "面议", "1.2.3万", "#REF!", "12元", "1e308"].map(readSheetNumber)).toEqual([
    0,
    0,
    0,
    undefined,
    undefined,
    undefined,
    undefined,
    undefined,
  ]);
});

test.each([
  ["1,280.00元", 1280],
  ["￥35 元", 35],
  ["0.35元/张", 0.35],
  ["680元/千张", "680元/千张"],
  ["-12元整", -12],
  ["3.5m²", 3.5],
  ["30元/m2", 30],
  ["30天", 30],
  ["￥０.３５／张", 0.35],
  ["300块钱", 300],
  ["15元5角", 15.5],
  ["1角5分", 0.15],
  ["2毛/张", 0.2],
  ["￥3块5", 3.5],
  ["5角星", "5角星"],
  ["680元/千张", "680元/千张"],
  ["85元/50个", "85元/50个"],
  ["1.2万元", 12_000],
  ["五千元", 5000],
  ["5-8元", "5-8元"],
  ["2个月", "2个月"],
  ["9折", "9折"],
  ["元", "元"],
  [true, true],
])("a cell with the text %s holds %s", (cell, value) => {
  expect(withoutUnit(cell)).toBe(value);
});

test.each([
  [0.9, 90],
  [1, 100],
  [9.5, 95],
  [9, 90],
  [90, 90],
  [95.6, 96],
  [150, 100],
  [0, 100],
  ["", 100],
  ["90%", 90],
  ["8.5 折", 85],
  ["九五折", 95],
  ["八折", 80],
  ["0.5 折", 5],
  ["不打折", 100],
  [0.001, 1],
  ["面议", undefined],
  [-5, undefined],
])("the rate %s lets the customer pay %s percent", (cell, rate) => {
  expect(readDiscountRate(cell)).toBe(rate);
});

test.each([
  ["5%", undefined, 5],
  [0.055, "6%", 5.5],
  [0.5, "0.5", 0.5],
  ["多劳多得", undefined, undefined],
])("a commission of %s, shown as %s, is %s percent", (value, text, percent) => {
  expect(readSheetPercent(value, text)).toBe(percent);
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
  const answers = ["停用", "关闭 ", "No", "已停用过一次", "是"].map((text) => parseFlag(text, true));
  expect(answers).toEqual([false, false, false, true, true]);
  expect(parseFlag("", false)).toBe(false);
});

test("a blank cell gives way to the next name of its column", () => {
  expect(pickCellByAlias({ 名称: " ", 品名: "名片" }, "货品名称", "名称", "品名")).toBe("名片");
  expect(pickCellByAlias({}, "constructor")).toBe("");
});
