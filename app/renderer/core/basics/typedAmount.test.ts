/*
 * Two tables drive readAmount: texts that must give a number, and texts that must count as 0.
 */
import { expect, test } from "vitest";
import { readAmount } from "./typedAmount";

// toEqual tells 0 from −0, so the "-0" row needs the added 0.
test.each([
  ["12。5", 12.5, "12.5"],
  ["１２．５０", 12.5, "12.50"],
  ["¥1,280.00", 1280, "1280.00"],
  [" ￥ -1，234，567.8元\n", -1234567.8, "-1234567.8"],
  ["-¥5", -5, "-5"],
  ["−5", -5, "-5"],
  ["12.", 12, "12."],
  [".5", 0.5, ".5"],
  ["-0", 0, "-0"],
])("%j is the amount %d, plainly written %s", (typed, value, text) => {
  expect(readAmount(typed)).toEqual({ state: "number", value, text });
});

// Four hundred nines match the pattern but overflow to Infinity.
test.each([
  ["", "empty"],
  [" ¥ ", "empty"],
  ["-", "unfinished"],
  ["。", "unfinished"],
  ["-.", "unfinished"],
  ["1.2.3", "wrong"],
  ["50-00", "wrong"],
  ["12,5", "wrong"],
  ["1,2000", "wrong"],
  ["12 5", "wrong"],
  ["1e5", "wrong"],
  ["９".repeat(400), "wrong"],
  ["十二", "wrong"],
])("%j is %s and no amount", (typed, state) => {
  expect(readAmount(typed)).toMatchObject({ state, value: 0 });
});
