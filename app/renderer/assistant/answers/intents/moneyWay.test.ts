import { expect, test } from "vitest";
import { readSentence } from "../../../core/reading/readSentence";
import { findMoneyWay, MONEY_WAYS } from "./moneyWay";

const shop = {
  customerNames: ["晨光", "启明中学"],
  supplierNames: ["恒丰"],
  colleagueNames: ["小李"],
  products: [{ name: "名片", category: "" }],
};

test("no way stands in the way of a later one: each row answers its own example", () => {
  const answered = MONEY_WAYS.map(([, , example]) => [
    findMoneyWay(readSentence(example, shop).pieces) ?? "none",
    example,
  ]);
  expect(answered).toEqual(MONEY_WAYS.map(([way, , example]) => [way, example]));
});

test.each([
  ["隔壁放货在我们店，给了三百", "earned"],
  ["启明中学先放2000，印东西从里面抵", "topped up"],
  ["打印机卡纸退了他5块", "given back"],
  ["客户开业，送花篮160", "spent"],
  ["晨光把台历的钱给了，880", "received"],
])("%s: %s", (text, way) => {
  expect(findMoneyWay(readSentence(text, shop).pieces)).toBe(way);
});
