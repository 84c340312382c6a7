import { expect, test } from "vitest";
import { buildCatalogProducts } from "../core/catalog";
import { listLine } from "./matching/listLines";
import { readWantedList, wantedLines } from "./wantedList";

const HEADS = ["序号", "物料名称", "规格/尺寸", "材质", "数量", "单位", "单价", "金额"];
const products = buildCatalogProducts();

const linesOf = (table: string[][]) =>
  readWantedList(table)?.rows.map((row) => listLine(row, { words: { products }, products }));
/** The goods with their number and price. */
const read = (table: string[][]) =>
  linesOf(table)?.map(({ item: { name, qty, unit, price } }) => [name, qty, unit, price]);

test("a customer's table tells each thing with its number and price, and no sum", () => {
  const rows = [
    ["恒润地产物料询价清单"],
    HEADS,
    ["1", "宣传册", "A4", "铜版纸", "1,200", "本", "¥3.68", "4416"],
    ["2", "工作证", "", "PVC", "80个", "", "4.8元/个", "384"],
    ["", "合计", "", "", "1,280", "", "", "4800"],
    // 20盒/200张 are not 20200.
    ["3", "名片", "", "", "20盒/200张", "盒", "5", ""],
  ];
  expect(read(rows)).toEqual([
    ["宣传册", 1200, "本", 3.68],
    ["工作证", 80, "个", 4.8],
    ["名片", 0, "盒", 5],
  ]);
  expect(linesOf(rows)?.map(({ lacks }) => lacks)).toEqual(["", "", "数量"]);
  expect(linesOf(rows)?.[0]?.item.spec).toBe("A4 铜版纸");
  expect(
    read([
      ["姓名", "电话"],
      ["周敏", "13800001111"],
    ]),
  ).toBeUndefined();
  // A price of a thousand is none of one, and 约300 is none at all.
  expect(
    read([
      ["名称", "数量", "单价（元/千张）"],
      ["传单", "2000", "680"],
    ]),
  ).toEqual([["传单", 2000, "", 0]]);
  expect(
    read([
      ["名称", "数量", "单价"],
      ["传单", "2000", "约300"],
    ]),
  ).toEqual([["传单", 2000, "", 0]]);
});

test.each([
  // What the shop sells by its size is counted so, wherever the size stands.
  ["名称 规格 数量", "户外KT板 120×90 4", "户外KT板", 4.32, 345.6],
  ["名称 规格 颜色 数量", "打印 A4 彩色 100", "彩色打印，A4，单面，70g（普通纸）", 100, 100],
  ["名称 规格 颜色 单双面 数量", "打印 A4 黑白 双面 100", "黑白打印，A4，双面，70g（普通纸）", 100, 40],
  ["名称 规格 颜色 数量", "效果图 A3 彩色 50", "彩色打印，A3，单面，70g（普通纸）", 50, 100],
  ["名称 要求 数量", "户外KT板 120*90cm 4块", "户外KT板", 4.32, 345.6],
  ["名称 数量", "户外KT板120*90cm 4", "户外KT板", 4.32, 345.6],
  ["名称 要求 数量", "背胶写真 2.4米x1.2米 3张", "户内背胶", 8.64, 388.8],
  ["品名 宽(cm) 高(cm) 数量", "户外KT板 300 100 1", "户外KT板", 3, 240],
  ["名称 尺寸 数量 单位", "条幅（60cm宽） 8米 5 条", "条幅（60cm宽）", 40, 240],
  ["名称 尺寸 数量 单位 单价", "喷绘布 5×3米 2 块 25/平米", "喷绘布", 30, 750],
  // A price without a unit is one of each piece or of the square metre, whichever the sum or the shop's own price tells.
  ["名称 尺寸 数量 单位 单价", "户外写真布 3m×2m 2 块 180", "户外写真布", 2, 360],
  ["名称 尺寸 数量 单位 单价", "户外背胶 2.4×1.2米 3 张 45", "户外背胶", 8.64, 388.8],
  ["名称 尺寸 数量 单价 金额", "户外背胶 2.4×1.2米 3 45 135", "户外背胶", 3, 135],
  // Numbers as people write them.
  ["名称 数量 单位 单价", "宣传单 3万张 - 0.08", "宣传单", 30000, 2400],
  ["名称 数量 单位 单价", "贴纸 1.5万 个 0.05", "贴纸", 15000, 750],
  ["名称 数量 单位 单价", "信纸 5百 张 0.2", "信纸", 500, 100],
  ["名称 数量 总价", "画册 50 1250", "画册", 50, 1250],
  // Pages and copies; a price is one of a page or of a copy, as the sum or the shop's own unit tells.
  ["名称 页数 份数 单价 金额", "标书彩印 64 5 0.8 256", "彩色打印，A4，单面，70g（普通纸）", 320, 256],
  ["名称 页数 份数 单价 金额", "画册 32 100 12 1200", "画册", 100, 1200],
  ["名称 页数 数量 单价", "培训手册 32 100本 12", "培训手册", 100, 1200],
  ["名称 页数 份数 备注", "彩色打印 30 2 A4单面", "彩色打印，A4，单面，70g（普通纸）", 60, 60],
  ["名称 规格 数量 每本页数", "黑白打印 A4单面 20本 86", "黑白打印，A4，单面，70g（普通纸）", 1720, 344],
  ["名称 张数 份数 备注", "彩色打印 30 2 A4单面", "彩色打印，A4，单面，70g（普通纸）", 60, 60],
  // What the price is for, in a column of its own or told by the sum alone.
  ["名称 尺寸 数量 单价 计价方式", "灯带 5米 4 12 每米", "灯带", 20, 240],
  ["名称 规格 数量 单价 金额", "地贴 50×50cm 8 60 120", "地贴", 2, 120],
  ["名称 规格 数量 单价 折扣 金额", "海报 A2 10 30 9折 270", "海报", 10, 270],
  ["名称 数量 单价(角) 金额(元)", "扫描 12 5 6", "扫描", 12, 6],
  // Other heads above the price.
  ["名称 尺寸 数量 含税单价", "易拉宝 80×200cm 2 130", "易拉宝（80cm*200cm）", 2, 260],
  ["名称 数量 原价 优惠价", "海报 10 30 24", "海报", 10, 240],
  ["名称 尺寸 数量 每平方单价", "户外写真布 2×1.5m 2 36", "户外写真布", 6, 216],
  // What holds many.
  ["名称 数量 单价", "小旗 10打 1.2元/面", "小旗", 120, 144],
  ["名称 数量 单价", "宣传册 2箱（每箱100本） 4.5元/本", "宣传册", 200, 900],
  ["名称 数量 单位 单价 金额", "宣传单 3 千张 0.09 270", "宣传单", 3000, 270],
  ["名称 数量 单位 单价 金额", "红包 2 万个 350 700", "红包", 2, 700],
  // Charges have no number.
  ["名称 数量 单价 金额", "送货费 - - 30", "送货费", 1, 30],
  ["名称 数量 单价", "运费 - 35", "运费", 1, 35],
  ["名称 数量 金额", "优惠券印刷 - 300", "优惠券印刷", 1, 300],
])("%s / %s", (heads, cells, name, qty, amount) => {
  const table = [heads, cells].map((line) => line.split(" ").map((cell) => cell.replace(/^-$/, "")));
  expect(linesOf(table)?.map(({ item, lacks }) => [item.name, item.qty, item.amount, lacks])).toEqual([
    [name, qty, amount, ""],
  ]);
});

test.each([
  ["名称 规格 数量 单价 金额", "海报 A2 10 30 320", 300, 320],
  ["名称 数量 单价 金额", "海报 10 30 300", 300, undefined],
  ["名称 数量 单价 金额", "信封 3 3.33 9.99", 9.99, undefined],
])("the row's own sum is told where it is another one: %s / %s", (heads, cells, amount, theirs) => {
  const lines = linesOf([heads.split(" "), cells.split(" ")]);
  expect(lines?.map((line) => [line.item.amount, line.theirs])).toEqual([[amount, theirs]]);
});

test.each([
  ["名称 数量 单价 折扣", "海报 10 30 9折", "", "「海报」的折扣9折没有算进去，请核对"],
  ["名称 尺寸 数量 单价", "户外写真布 2×1.5m 2 90元/千张", "", "「户外写真布」的单价90元/千张没有算进去，请核对"],
  ["名称 数量 单价", "红领巾 5打 3", "", "「红领巾」的单价按一打算，请核对"],
  ["名称 数量 单位 单价", "宣传单 3 千张 0.09", "数量", ""],
])("what can be read in two ways is told or left open: %s / %s", (heads, cells, lacks, told) => {
  const [line] = linesOf([heads.split(" "), cells.split(" ")]) ?? [];
  expect([line?.lacks, line?.assumed]).toEqual([lacks, expect.stringContaining(told)]);
});

test("a row that has no certain price is left open", () => {
  const rows = [
    ["名称", "规格", "数量", "单位"],
    ["户外KT板", "", "4", "块"],
    // Two square metres are no piece of six.
    ["户外写真布", "3m×2m", "2", "平米"],
    // It comes in three widths at three prices.
    ["条幅", "10米/条", "2", "条"],
    ["户外KT板", "双面彩虹 120*90cm", "一些", "块"],
  ];
  const lines = linesOf(rows);
  expect(lines?.map(({ item, lacks }) => [item.amount, lacks])).toEqual([
    [0, "尺寸"],
    [0, "数量"],
    [0, "单价"],
    [0, "数量"],
  ]);
});

test("a list tells what it comes to, what is taken off, and for whom it is", () => {
  const list = readWantedList([
    ["客户：蜂鸟会展  电话 13811112222", "要货日期：2027-1-8"],
    ["名称", "数量", "单价", "金额"],
    ["宣传册", "200", "8.5", "1700"],
    ["小计", "", "", "1700"],
    ["抹零", "", "", "-0.5"],
    ["合计（大写）：壹仟陆佰玖拾玖元伍角", "", "", "1699.5"],
    ["已付定金", "", "", "500"],
  ]);
  expect(list).toMatchObject({
    ...{ less: 0.5, sum: { label: "合计", value: 1699.5 } },
    ...{ customerName: "蜂鸟会展", wantedOn: "2027-01-08" },
  });
  expect(list?.rows).toHaveLength(1);
});

test("of an order form only what has a number is wanted", () => {
  const list = readWantedList([
    ["名称", "规格", "数量", "单价", "金额"],
    ["一、印刷", "", "", "", ""],
    ["名片", "双面", "5", "25", "125"],
    ["海报", "A2", "", "10", "0"],
    ["展架", "", "", "90", ""],
    ["横幅", "6米", "", "", ""],
    ["奖状", "A4", "0", "2", "0"],
    ["优惠", "", "", "", "5"],
    ["注：以上价格不含税", "", "", "", ""],
  ]);
  expect(list).toMatchObject({ rows: [{ name: "名片" }], uncounted: ["海报", "展架", "横幅"], less: 5 });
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
