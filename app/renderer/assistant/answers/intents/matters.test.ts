/*
 * Checks where mattersOf splits a message into several and where it leaves it whole.
 */
import { expect, test } from "vitest";
import { readSentence } from "../../../core/reading/readSentence";
import { product } from "../../../core/records/samples/product";
import { mattersOf } from "./matters";

const SHOP = {
  customerNames: ["滨江社区", "蓝天广告"],
  products: ["名片", "海报"].map((name) => product({ id: name, name })),
};

// The expected texts must stand alone: a customer named only in the first matter is put in front
// of the second, and a listed sum is rewritten as a payment with its day.
test.each([
  ["今天收了滨江社区200，又付了快递18", ["今天收了滨江社区200", "又付了快递18"]],
  ["滨江社区付了500，蓝天广告付了300", ["滨江社区付了500", "蓝天广告付了300"]],
  ["给滨江社区做3盒名片，再记一笔电费300", ["给滨江社区做3盒名片", "再记一笔电费300"]],
  ["滨江社区付了500，微信收的，再做5张海报", ["滨江社区付了500，微信收的", "滨江社区再做5张海报"]],
  ["昨天收了两笔，滨江社区500，蓝天广告300", ["昨天滨江社区付了500元", "昨天蓝天广告付了300元"]],
  ["滨江社区做3盒名片，先开单，再看看他们还欠多少", ["滨江社区做3盒名片，先开单", "滨江社区还欠多少"]],
  ["滨江社区的账结了没，再印海报5张给他们", ["滨江社区的账结了没", "滨江社区再印海报5张给他们"]],
  ["滨江社区海报5张，蓝天广告名片3盒", ["滨江社区海报5张", "蓝天广告名片3盒"]],
  ["滨江社区拿5盒名片，顺便把以前欠的一起结了", ["滨江社区拿5盒名片", "滨江社区顺便把以前欠的一起结了"]],
])("%s tells of two matters", (typed, matters) => {
  expect(mattersOf(readSentence(typed, SHOP))).toEqual(matters);
});

test.each([
  ...["名片3盒，快递费15", "名片3盒，先收了200定金", "滨江社区做3盒名片，滨江社区先付了50"],
  ...["名片3盒，收了二十定金，剩下七十拿货的时候给", "滨江社区转来350，其中50是上次的运费"],
  ...["滨江社区付了500，名片3盒的钱", "打车30，停车费10", "买名片纸花了100，这个月一共花了多少"],
])("%s tells of one", (typed) => {
  // An undivided message comes back exactly as it was typed.
  expect(mattersOf(readSentence(typed, SHOP))).toEqual([typed]);
});
