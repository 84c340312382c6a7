import { expect, test } from "vitest";
import { nextRuleId, type PriceBook, type PriceRule, priceBookWorkingCopy } from "./priceBook";
import { bpToPercentText, centsToYuanText } from "./priceTexts";
import { priceBook, process, rule } from "./samples";
import { validatePriceBook } from "./validatePriceBook";

const tiered = (...rows: [number, number][]): PriceBook =>
  priceBook({
    rules: [rule({ mode: "tiered", tiers: rows.map(([minQty, maxQty]) => ({ minQty, maxQty, unitPriceCents: 10 })) })],
  });

test.each<[string, unknown, string[]]>([
  ["no book", null, ["价目表数据不存在"]],
  ["a sound book", priceBook(), []],
  [
    "no policies, while the rest is still checked",
    { ...priceBook({ rules: [rule({ name: " " })] }), policies: undefined },
    ["缺少价目表策略", "规则名称不能为空"],
  ],
  ["rules without an id, told once", priceBook({ rules: [rule({ id: "" }), rule({ id: "" })] }), ["规则缺少 id"]],
  [
    "two processes of one id",
    priceBook({ processes: [process(), process({ name: "覆膜" })] }),
    ["工艺 id「process-1」重复"],
  ],
  ["tiers out of order", tiered([11, 20], [1, 10]), []],
  ["tiers that overlap", tiered([1, 10], [10, 20]), ["规则「新规则」阶梯价区间重叠"]],
  [
    "a price in parts of a cent",
    priceBook({ rules: [rule({ basePriceCents: 0.5 })] }),
    ["规则「新规则」基础价必须大于 0"],
  ],
  [
    "a process that is gone",
    priceBook({ rules: [rule({ processIds: ["film"] })] }),
    ["规则「新规则」引用了不存在的工艺「film」"],
  ],
  [
    "a rush level that costs nothing",
    priceBook({ policies: { rushFactors: [{ id: "now", name: "加急", factor: 0 }] } }),
    ["加急档位「加急」系数不合法"],
  ],
])("publishing checks %s", (_, book, faults) => {
  expect(validatePriceBook(book)).toEqual(faults);
});

test("at most 20 faults are told", () => {
  const rules = Array.from(
    { length: 30 },
    (_, index): PriceRule => rule({ id: `r${index}`, name: `${index}`, basePriceCents: 0 }),
  );
  expect(validatePriceBook(priceBook({ rules }))).toHaveLength(20);
});

test("the working copy is a book of its own without a number", () => {
  const book = priceBook({ version: 3 });
  const copy = priceBookWorkingCopy(book);
  expect(copy).toEqual(priceBook());
  expect(copy.rules[0]).not.toBe(book.rules[0]);
});

test.each([
  [["rule-1", "rule-3"], "rule-4"],
  [["rule-1", "rule-2"], "rule-3"],
])("after %s comes %s", (ids, next) => {
  expect(nextRuleId({ rules: ids.map((id) => rule({ id })) })).toBe(next);
});

test("cents and basis points are read out without trailing zeros", () => {
  expect([1250, 1200, 35, undefined].map(centsToYuanText)).toEqual(["12.5", "12", "0.35", ""]);
  expect(bpToPercentText(350)).toBe("3.5");
});
