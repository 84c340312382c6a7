/*
 * Checks what a later sentence does to a sign: sizes are read from it, carried into the next
 * estimate, or answered with a comparison of letters. The sentences go in as plain text, with no
 * card or model between.
 */
import { expect, test } from "vitest";
import { product } from "../../../core/records/samples/product";
import { emptySignAnalysis } from "./signAnalysis";
import { estimateInputsFromAnalysis } from "./signEstimate";
import { followUpSign, readSignSizes } from "./signFollowUp";

test.each([
  ["门头宽 6 米、高 1.2 米，字高 60 厘米，共 9 个字", { widthM: 6, heightM: 1.2, letterHeightCm: 60, letterCount: 9 }],
  ["总宽大约850厘米 高1.5m 离地4米", { widthM: 8.5, heightM: 1.5, installHeightM: 4 }],
  ["字高0.6米，八个字，多少钱？", { letterHeightCm: 60, letterCount: 8 }],
  ["做 3 张海报，宽 60 厘米，高 90 厘米", null],
  ["今天收了多少钱", null],
])("%s", (sentence, sizes) => {
  // Millimetre-free units are converted, as 850厘米 to 8.5 m. The poster gives null because words
  // other than sizes are left over.
  expect(readSignSizes(sentence)).toEqual(sizes);
});

test("sizes go into the next estimate and leave what was known", () => {
  const first = followUpSign("宽 6 米，高 1.2 米", emptySignAnalysis(), [])?.signage;
  // The second width replaces the first, while the height of 1.2 stays.
  const second = first && followUpSign("9 个字，宽 8 米", first, [])?.signage;
  expect(second && estimateInputsFromAnalysis(second)).toMatchObject({ widthM: 8, heightM: 1.2, letterCount: 9 });
});

test("letters are compared at the shop's price, the cheapest first", () => {
  // Nine letters of 60 cm cover 2.59 ㎡, so a price of 10 makes 25.90 and puts neon first, though
  // its usual price is among the higher ones.
  const neon = product({ name: "霓虹字", unit: "㎡", price: 10 });
  const lines = followUpSign("这个门头用什么字更便宜", emptySignAnalysis(), [neon])?.answer.split("\n");
  expect(lines?.slice(0, 3)).toEqual([
    "按 9 个字、字高 60 厘米，只算字（不含底板与安装），从便宜到贵：",
    "· 霓虹字：¥25.90（本店价）",
    "· 吸塑发光字：¥389 ~ ¥829（行情参考）",
  ]);
});
