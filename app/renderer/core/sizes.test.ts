import { expect, test } from "vitest";
import { findSizeDoubts, sidesInMetres } from "./sizes";

test.each([
  ["平米", "60*90", "0.6*0.9"],
  ["㎡", "60×90*2", "0.6*0.9*2"],
  ["平方", "60cm*90cm", "0.6*0.9"],
  ["平米", "122*244厘米", "1.22*2.44"],
  ["平米", "1.2米*2.4米", "1.2*2.4"],
  ["平米", "1220mm*2440mm", "1.22*2.44"],
  ["平米", "20*30", "0.2*0.3"],
  ["米", "600", "6"],
  ["米", "80cm", "0.8"],
  ["米", "8*100", ""],
  ["米", "50", ""],
  ["平米", "3*25", ""],
  ["平米", "50*0.7", ""],
  ["平米", "0.6*0.9", ""],
  ["平米", "120", ""],
  ["张", "60*90", ""],
])("sold by the %s, %s are in metres: %s", (unit, qtyExpr, metres) => {
  expect(sidesInMetres({ unit, qtyExpr })).toBe(metres);
});

test("lines that are to be saved with centimetres as metres or pieces are asked about, but for those that were stored so", () => {
  const line = (qtyExpr: string, fields = {}) => ({
    name: "喷绘",
    unit: "平米",
    qtyExpr,
    qty: 1,
    price: 35,
    ...fields,
  });
  const lines = [
    line("0.6*0.9"),
    line("60*90"),
    line("40*60"),
    line("70*90", { name: "" }),
    line("60cm*1", { qty: 0 }),
    line("60*90", { unit: "张" }),
    line("60*90", { unit: "张", price: 0.2 }),
    line("5*20", { unit: "本" }),
  ];
  const inMetres = { qtyExpr: "0.6*0.9", unit: "平米" };
  expect(findSizeDoubts(lines, [line("40*60")])).toEqual([
    { index: 1, inMetres },
    { index: 5, inMetres },
  ]);
});
