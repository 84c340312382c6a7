/*
 * Runs tables of written numerals, sentences and figures with commas through their readers, then
 * times a long run of digits.
 */
import { expect, test } from "vitest";
import { joinThousands, parseChineseAmount, readNumeral } from "./numerals";

test.each([
  ["十", 10],
  ["三十", 30],
  ["二十五", 25],
  ["叁拾", 30],
  ["一百零五", 105],
  ["三百五", 350],
  ["一万零五千", 15_000],
  ["一万零五", 10_005],
  ["二十万", 200_000],
  ["1.5万", 15_000],
  ["1万5", 15_000],
  ["三四百", undefined],
  ["千", undefined],
  ["", undefined],
])("the numeral %s counts %s", (written, value) => {
  expect(readNumeral(written)).toBe(value);
});

// A numeral without 百, 千 or 万 is passed over, hence null for 十五 and 8000; in 买五百张纸花了两千 the 张 marks
// 500 as a count, so 2000 is found.
test.each([
  ["两万五", 25_000],
  ["万五", 15_000],
  ["三万", 30_000],
  ["一万三千", 13_000],
  ["一 万 零 五 千", 15_000],
  ["万", 10_000],
  ["三千五百", 3500],
  ["三千五百二十", 3520],
  ["五百", 500],
  ["买五百张纸花了两千", 2000],
  ["万一不够呢", null],
  ["十五", null],
  ["8000", null],
])("the amount in %s is %s", (text, amount) => {
  expect(parseChineseAmount(text)).toBe(amount);
});

test.each([
  ["1,200张", "1200张"],
  ["1，234，567元", "1234567元"],
  ["A4，5000元", "A4，5000元"],
  ["A4，500元", "A4，500元"],
  ["收了两笔，500，300", "收了两笔，500，300"],
])("of the commas in %s only those between thousands go", (text, joined) => {
  expect(joinThousands(text)).toBe(joined);
});

test("a pasted run of digits is answered at once", () => {
  const start = performance.now();
  // No numeral may end before 点, so the pattern has to give up on all 20,000 digits.
  parseChineseAmount(`${"1234567890".repeat(2000)}点`);
  expect(performance.now() - start).toBeLessThan(500);
});
