/*
 * Builds the built-in price list as one flat array of rows, out of compact price tables. Small
 * helpers turn a table of prices into rows, and each row's display name is put together from the
 * same parts that pick its price. The list is a single array literal that spreads the helpers'
 * results one after another, so the order of the calls and the order inside each table together
 * fix a row's index. The module holds no state and does its work once, when it is first loaded.
 */
import type { PRODUCT_CATEGORIES } from "./vocabulary";

/** A service that every shop starts with. */
export interface CatalogRow {
  /**
   * One of the entries of `PRODUCT_CATEGORIES`, so a category missing from that vocabulary fails
   * type checking.
   */
  category: (typeof PRODUCT_CATEGORIES)[number];
  name: string;
  /**
   * Rows of one material or article kind may share this: both sides and all sizes of a paper carry
   * the paper's name. It is not a key.
   */
  spec: string;
  unit: string;
  /**
   * For one `unit`, as a decimal such as 0.25 and not as whole cents.
   */
  price: number;
}

/**
 * Taken from the row type, so the helpers follow when the vocabulary changes.
 */
type Category = CatalogRow["category"];
/**
 * Maps a size, variant or full name to its price. The keys end up in row names, so changing a key
 * renames a row.
 */
type Prices = Record<string, number>;

/** Sheets of one paper: B5 costs what A4 costs, A3 and B4 twice that, and a second side as much again. */
function sheets(category: Category, weight: string, paper: string, a4Price: number, sizes = ["A4", "A3"]) {
  // Sizes come in the order given, with two rows for each: four sizes make eight rows, the default
  // two make four.
  return sizes.flatMap((size) => {
    // Sizes other than A3 and B4 fall through to the A4 price, so a new larger size needs its own
    // case here.
    const price = size === "A3" || size === "B4" ? a4Price * 2 : a4Price;
    // The inner `price` hides the outer one on purpose of the call: it is the amount for the sides
    // named, already doubled where needed.
    const row = (sides: string, price: number): CatalogRow => ({
      category,
      name: `${category}，${size}，${sides}，${weight}（${paper}）`,
      spec: paper,
      unit: "张",
      price,
    });
    // Single-sided comes before double-sided. With an A4 price of 0.25, A3 gives 0.25 × 2 = 0.5
    // for one side and 0.5 × 2 = 1 for both.
    return [row("单面", price), row("双面", price * 2)];
  });
}

/**
 * The order counts, and so does the length: another size here would add two rows to every paper
 * that uses this list and shift all the rows after them.
 */
const ALL_SIZES = ["A4", "A3", "B5", "B4"];

/**
 * The size 平米 is sold by area and gets that as its unit; the other sizes are sold by the sheet.
 */
function drawings(kind: string, prices: Prices): CatalogRow[] {
  // Entries come in the order they are written, because the keys are not whole numbers. JavaScript
  // would move a key such as "3" to the front, and the row with it.
  return Object.entries(prices).map(([size, price]) => ({
    category: "工程图纸",
    name: `${kind}，${size}`,
    spec: kind,
    unit: size === "平米" ? "平米" : "张",
    price,
  }));
}

/**
 * Matched by position with the price lists of `lengthenedDrawings`. A fifth price there would find
 * no step and put "undefined" into the name.
 */
const LENGTH_STEPS = ["1/4", "1/2", "3/4", "1"];

/** Sheets lengthened by a part of their size. Drawing prices read size and step back out of these names. */
function lengthenedDrawings(kind: string, spec: string, prices: Record<string, number[]>): CatalogRow[] {
  // For A3 with [2.5, 3, 3.5, 4] the first row ends in "A3 + 1/4" and costs 2.5, the last ends in
  // "A3 + 1" and costs 4. `spec` is passed apart from `kind`, so lengthened sheets share the spec
  // of the plain drawing.
  return Object.entries(prices).flatMap(([size, steps]) =>
    steps.map((price, index) => ({
      category: "工程图纸",
      name: `${kind}，${size} + ${LENGTH_STEPS[index]}`,
      spec,
      unit: "张",
      price,
    })),
  );
}

/**
 * The key serves as both name and spec. Keys have to differ within one call, since an object keeps
 * one price for a repeated key.
 */
const named = (category: Category, unit: string, prices: Prices): CatalogRow[] =>
  Object.entries(prices).map(([name, price]) => ({ category, name, spec: name, unit, price }));

/**
 * Matched by position with the prices given to `bindings`. A shorter price list uses the first
 * ranges and makes no rows for the rest, as with three prices for three ranges.
 */
const SHEET_RANGES = ["200张纸以内", "300张纸以内", "400张纸以内", "500张纸-700张纸以内", "700张纸-1000张纸以内"];

/**
 * The prices run from the thinnest range upwards. [5, 8, 10, 15, 20] gives 5 to the range up to
 * 200 sheets and 20 to the last one; a sixth price would have no range to name it.
 */
const bindings = (binding: string, format: string, prices: number[]) =>
  named(
    "文本装订",
    "本",
    Object.fromEntries(prices.map((price, index) => [`${binding}，${SHEET_RANGES[index]}，${format}`, price])),
  );

/** One advertising article in its sizes or kinds. */
const articles = (article: string, unit: string, prices: Prices) =>
  named(
    "广告制作",
    unit,
    Object.fromEntries(Object.entries(prices).map(([variant, price]) => [`${article}（${variant}）`, price])),
  );

/**
 * The built-in price list. A row's place is its identity in every shop's ledger: rows are never moved or
 * removed, and new ones go to the end.
 */
export const PRICE_CATALOG: readonly CatalogRow[] = [
  ...sheets("黑白打印", "70g", "普通纸", 0.2, ALL_SIZES),
  ...sheets("黑白打印", "80g", "普通纸", 0.25, ALL_SIZES),
  ...sheets("黑白打印", "90g", "彩色激光纸", 0.5, ALL_SIZES),
  ...sheets("黑白打印", "100g", "彩色激光纸", 0.5, ALL_SIZES),
  ...sheets("黑白打印", "120g", "彩色激光纸", 0.75, ALL_SIZES),
  ...sheets("黑白打印", "160g", "彩色激光纸", 1, ALL_SIZES),
  ...sheets("黑白打印", "160g", "彩色卡纸", 1),
  ...sheets("黑白打印", "160g", "彩色封皮纸", 1),
  ...sheets("黑白打印", "80g", "彩色隔页纸", 0.3),
  ...sheets("黑白打印", "230g", "珠光纸", 1),

  ...sheets("彩色打印", "70g", "普通纸", 1, ALL_SIZES),
  ...sheets("彩色打印", "80g", "普通纸", 1, ALL_SIZES),
  ...sheets("彩色打印", "90g", "彩色激光纸", 1.2, ALL_SIZES),
  ...sheets("彩色打印", "100g", "彩色激光纸", 1.2, ALL_SIZES),
  ...sheets("彩色打印", "120g", "彩色激光纸", 1.5, ALL_SIZES),
  ...sheets("彩色打印", "160g", "彩色激光纸", 1.5, ALL_SIZES),
  ...sheets("彩色打印", "105g", "铜版纸", 1.2),
  ...sheets("彩色打印", "128g", "铜版纸", 1.5),
  ...sheets("彩色打印", "157g", "铜版纸", 1.5),
  ...sheets("彩色打印", "200g", "铜版纸", 1.5),
  ...sheets("彩色打印", "250g", "铜版纸", 1.5),
  ...sheets("彩色打印", "160g", "彩色卡纸", 1.5),
  ...sheets("彩色打印", "160g", "彩色封皮纸", 1.5),
  ...sheets("彩色打印", "80g", "彩色隔页纸", 1),
  ...sheets("彩色打印", "230g", "珠光纸", 1.5),

  ...drawings("CAD白图", { A4: 1, A3: 2, A2: 3, A1: 5, A0: 10, 平米: 10 }),
  ...lengthenedDrawings("CAD加长白图", "CAD白图", {
    A3: [2.5, 3, 3.5, 4],
    A2: [3, 4, 5, 6],
    A1: [6.25, 7.5, 8.75, 10],
    A0: [12.5, 15, 17.5, 20],
  }),
  ...drawings("CAD蓝图", { A4: 1, A3: 1.5, A2: 2, A1: 4, A0: 8, 平米: 8 }),
  ...lengthenedDrawings("CAD加长蓝图", "CAD蓝图", {
    A3: [2, 2.5, 2.5, 3],
    A2: [2.5, 3, 3.5, 4],
    A1: [5, 6, 7, 8],
    A0: [10, 12, 14, 16],
  }),
  ...drawings("CAD彩图（线条）", { A2: 4, A1: 8, A0: 16, 平米: 15 }),
  ...drawings("CAD彩图（色块）", { A2: 7, A1: 14, A0: 28, 平米: 25 }),

  ...named("写真喷绘", "平米", {
    户内相纸: 45,
    户外相纸: 50,
    户内背胶: 45,
    户外背胶: 50,
    白胶车贴: 35,
    灰胶车贴: 40,
    黑胶车贴: 40,
    户内KT板: 70,
    户外KT板: 80,
    "户内KT板，异形雕刻": 90,
    "户外KT板，异形雕刻": 100,
    "户内KT板，双面": 90,
    "户外KT板，双面": 100,
    "户内KT板，异形雕刻，双面": 110,
    "户外KT板，异形雕刻，双面": 120,
    户内写真布: 25,
    户外写真布: 30,
    "户内写真布，双面": 50,
    "户外写真布，双面": 60,
    灯箱片: 40,
    灯箱软膜: 50,
    "普通2A布（喷绘）": 25,
    "普通2A布（UV）": 40,
    "黑底2A布（喷绘）": 35,
    "黑底2A布（UV）": 60,
    "油画布（喷绘）": 40,
    "油画布（UV）": 60,
    "刀刮布（喷绘）": 30,
    "刀刮布（UV）": 50,
    "彩白彩（UV）": 60,
    "磨砂贴（喷绘）": 30,
    "磨砂贴（UV）": 60,
    "磨砂贴（空白）": 15,
    "5mm雪弗板+户内背胶": 100,
    "8mm雪弗板+户内背胶": 110,
    "10mm雪弗板+户内背胶": 120,
    "15mm雪弗板+户内背胶": 130,
    "5mm雪弗板+户外背胶": 110,
    "8mm雪弗板+户外背胶": 120,
    "10mm雪弗板+户外背胶": 130,
    "15mm雪弗板+户外背胶": 140,
    "5mm雪弗板+车贴": 120,
    "8mm雪弗板+车贴": 130,
    "10mm雪弗板+车贴": 140,
    "15mm雪弗板+车贴": 150,
  }),

  ...bindings("封皮纸黑白装订", "A4竖版", [5, 8, 10, 15, 20]),
  ...bindings("封皮纸黑白装订", "A4横版", [8, 10, 12, 15, 20]),
  ...bindings("封皮纸黑白装订", "A3横板", [12, 15, 20, 25, 30]),
  ...bindings("封皮纸彩色装订", "A4竖版", [10, 12, 15, 20, 25]),
  ...bindings("封皮纸彩色装订", "A4横版", [10, 12, 15, 20, 25]),
  ...bindings("封皮纸彩色装订", "A3横板", [20, 25, 30, 35, 40]),
  ...bindings("铜版纸装订", "A4竖版", [8, 10, 15]),
  ...bindings("铜版纸装订", "A4横版", [15, 20, 25]),
  ...bindings("铜版纸装订", "A3横板", [20, 25, 30]),
  ...named("文本装订", "本", { "硬皮精装，A4竖版": 35, "硬皮精装，A4横版": 50, "硬皮精装，A3横版": 60 }),

  ...named("扫描", "张", { "扫描，A4": 1, "扫描，A3": 2, "扫描，A2": 4, "扫描，A1": 8, "扫描，A0": 16 }),

  ...named("叠图", "张", {
    "叠图，A3": 0.3,
    "叠图，A2": 0.5,
    "叠图，A1": 1,
    "叠图，A0": 2,
    "叠图，A3加长": 0.5,
    "叠图，A2加长": 1,
    "叠图，A1加长": 2,
    "叠图，A0加长": 4,
  }),

  ...articles("X展架", "套", {
    "60cm*160cm不带内容": 20,
    "60cm*160cm带内容": 65,
    "80cm*180cm不带内容": 25,
    "80cm*180cm带内容": 90,
  }),
  ...articles("门型展架", "套", { "80cm*180cm不带内容": 50, "80cm*180cm带内容": 120 }),
  ...articles("易拉宝", "套", { "80cm*200cm": 100, "120cm*200cm": 140 }),
  ...articles("钛金/不锈钢铜牌", "块", { "40cm*60cm": 200, "50cm*70cm": 280, "60cm*80cm": 370 }),
  ...articles("木底板奖牌", "块", { "25cm*35cm": 70, "30cm*40cm": 80, "35cm*50cm": 90, "40cm*60cm": 100 }),
  ...articles("旗帜", "面", { "1号旗帜": 190, "2号旗帜": 120, "3号旗帜": 90, "4号旗帜": 60, "5号旗帜": 30 }),
  ...articles("刻盘", "张", { CD: 5, DVD: 8 }),
  ...articles("锦旗", "条", { "60cm*90cm": 70, "70cm*110cm": 80, "80cm*120cm": 90 }),
  ...articles("条幅", "米", { "60cm宽": 6, "70cm宽": 7, "80cm宽": 8 }),
  ...articles("牛皮纸档案袋", "个", { 小: 1, 中: 2, 大: 4 }),
  ...articles("牛皮纸档案盒", "个", { 小: 4, 中: 8, 大: 12 }),
  ...articles("拉杆夹", "个", { 小: 1, 中: 2, 大: 3 }),
];
