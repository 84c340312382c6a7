import { expect, test } from "vitest";
import { sidesInMetres } from "./sizes";

test.each([
  ["平米", "60*90", "0.6*0.9"],
  ["㎡", "60×90*2", "0.6*0.9*2"],
  ["平方", "60cm*90cm", "0.6*0.9"],
  ["平米", "122*244厘米", "1.22*2.44"],
  ["平米", "3*25", ""],
  ["平米", "0.6*0.9", ""],
  ["平米", "120", ""],
  ["张", "60*90", ""],
])("sold by the %s, %s are in metres: %s", (unit, qtyExpr, metres) => {
  expect(sidesInMetres({ unit, qtyExpr })).toBe(metres);
});
