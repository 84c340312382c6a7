import { expect, test } from "vitest";
import { extractWantedList, wantedLines } from "./wantedList";

const HEADS = ["序号", "物料名称", "规格/尺寸", "材质", "数量", "单位", "单价", "金额"];

/** The goods with their number and price in yuan. */
const read = (...tables: string[][][]) =>
  extractWantedList(tables, "")?.items.map(({ name, qty, unit, unitPriceCents }) => [
    name,
    qty,
    unit,
    unitPriceCents === null ? null : unitPriceCents / 100,
  ]);

test("a customer's table tells each thing with its number and price, and no sum", () => {
  const rows = [
    ["恒润地产物料询价清单"],
    HEADS,
    ["1", "宣传册", "A4", "铜版纸", "1,200", "本", "¥3.68", "4416"],
    ["2", "工作证", "", "PVC", "80个", "", "4.8元/个", "384"],
    ["", "合计", "", "", "1,280", "", "", "4800"],
    // 20盒/200张 are not 20200.
    ["3", "名片", "", "", "20盒/200张", "盒", "约300", ""],
  ];
  expect(read(rows)).toEqual([
    ["宣传册", 1200, "本", 3.68],
    ["工作证", 80, "个", 4.8],
    ["名片", null, "盒", null],
  ]);
  expect(extractWantedList([rows], "")?.items[0]?.processes).toEqual(["铜版纸"]);
  const many = [HEADS, ...Array.from({ length: 45 }, (_, place) => ["", `海报${place}`, "", "", "1", "张"])];
  expect(read(many)).toHaveLength(45);
  expect(
    read([
      ["姓名", "电话"],
      ["周敏", "13800001111"],
    ]),
  ).toBeUndefined();
  expect(
    read([
      ["名称", "数量", "单价（元/千张）"],
      ["传单", "2000", "680"],
    ]),
  ).toEqual([["传单", 2000, "", null]]);
});

test("the lines of a PDF are parted only where that is certain", () => {
  const text = "印刷需求表\n名称 规格 数量 单位 单价\n律师名片 90x54mm 300g 20 盒 25.00\n信封 5号 2000 个 0.33";
  expect(read(wantedLines(`${text}\n合计：1160.00元`))).toEqual([
    ["律师名片", 20, "盒", 25],
    ["信封", 2000, "个", 0.33],
  ]);
  // Without its price, the last row would be 200 of something.
  expect(wantedLines(`${text}\n封面 A3 200g 500 张`)).toEqual([]);
});
