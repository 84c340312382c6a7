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
