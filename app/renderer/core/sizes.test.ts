import { expect, test } from "vitest";
import { findSizeDoubts, isAreaDoubtful, sizesInMetres } from "./sizes";

const brief = (sizes: ReturnType<typeof sizesInMetres>) =>
  sizes.map(({ unit, qtyExpr }) => [unit, qtyExpr].filter(Boolean).join(" ")).join("，");

test.each([
  ["平米", "60*90", "厘米 0.6*0.9"],
  ["㎡", "60×90*2", "厘米 0.6*0.9*2"],
  ["平方", "60cm*90cm", "0.6*0.9"],
  ["平米", "122*244厘米", "1.22*2.44"],
  ["平米", "1.2米*2.4米", "1.2*2.4"],
  ["平米", "1220mm*2440mm", "1.22*2.44"],
  ["平米", "1米2×2米4", "1.2*2.4"],
  ["平米", "122*244", "厘米 1.22*2.44"],
  ["平米", "20*30", "厘米 0.2*0.3"],
  ["平米", "1200*2400", "毫米 1.2*2.4"],
  ["平米", "300*400", "厘米 3*4，毫米 0.3*0.4"],
  ["平米", "600*900", "毫米 0.6*0.9，厘米 6*9"],
  ["平米", "1000*70", "厘米 10*0.7，毫米 1*0.07"],
  ["米", "600", "厘米 6"],
  ["米", "80cm", "0.8"],
  ["米", "8*100", ""],
  ["米", "50", ""],
  ["平米", "3*25", ""],
  ["平米", "50*0.7", ""],
  ["平米", "0.6*0.9", ""],
  ["平米", "120", ""],
  ["张", "60*90", ""],
])("sold by the %s, %s can be in metres: %s", (unit, qtyExpr, sizes) => {
  expect(brief(sizesInMetres({ unit, qtyExpr }))).toBe(sizes);
});

test.each([
  ["15*20", "厘米 0.15*0.2"],
  ["300*400", "毫米 0.3*0.4"],
  ["120*240", "厘米 1.2*2.4"],
  ["1.2*8", ""],
])("no board is made so large that %s are in another unit", (qtyExpr, sizes) => {
  expect(brief(sizesInMetres({ name: "户内KT板", unit: "平米", qtyExpr }))).toBe(sizes);
});

test("a size that was put right is asked about no more", () => {
  const sides = [60, 90, 122, 244, 300, 400, 600, 900, 999, 1200, 2400, 3000, 8000];
  const typed = sides.flatMap((width) => sides.map((height) => `${width}*${height}`));
  const again = (name: string) =>
    typed.flatMap((qtyExpr) =>
      sizesInMetres({ name, unit: "平米", qtyExpr }).filter(
        (size) => sizesInMetres({ name, unit: "平米", qtyExpr: size.qtyExpr }).length > 0,
      ),
    );
  expect([...again("背胶"), ...again("KT板")]).toEqual([]);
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
  const asked = { sizes: [{ unit: "厘米", qtyExpr: "0.6*0.9" }], unit: "平米" };
  expect(findSizeDoubts(lines, [line("40*60")])).toEqual([
    { index: 1, ...asked },
    { index: 5, ...asked },
  ]);
});

test.each([
  ["60*90+80*120", true],
  ["(60*90)*2", true],
  ["60*90-10", true],
  ["0.6*900", true],
  ["0.6*0.9*500", false],
  ["1.2*2.4+3*5", false],
  ["(1.2+0.1)*2.4", false],
  ["200", false],
])("whether %s square metres are asked about, though nobody can tell what was meant: %s", (qtyExpr, isAsked) => {
  expect(isAreaDoubtful({ unit: "平米", qtyExpr })).toBe(isAsked);
  const line = { name: "户外写真布", unit: "平米", qtyExpr, qty: 1, price: 30 };
  expect(findSizeDoubts([line]).length > 0).toBe(isAsked);
});
