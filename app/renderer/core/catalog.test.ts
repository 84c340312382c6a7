/*
 * Pins the built-in price list to its positions. Rows are looked up by their place in what
 * buildCatalogProducts returns, since the id and code are numbered from that place. Two more tests
 * hold that no name occurs twice among the 337 rows, and that missingCatalogProducts compares ids
 * and nothing else.
 */
import { expect, test } from "vitest";
import { buildCatalogProducts, missingCatalogProducts } from "./catalog";

// The first and last row of every block: a row that moves would take over another one's id and price in every ledger.
test.each([
  [1, "黑白打印，A4，单面，70g（普通纸）", "张", 0.2],
  [12, "黑白打印，A3，双面，80g（普通纸）", "张", 1],
  [64, "黑白打印，A3，双面，230g（珠光纸）", "张", 4],
  [65, "彩色打印，A4，单面，70g（普通纸）", "张", 1],
  [88, "彩色打印，B4，双面，90g（彩色激光纸）", "张", 4.8],
  [148, "彩色打印，A3，双面，230g（珠光纸）", "张", 6],
  [149, "CAD白图，A4", "张", 1],
  [154, "CAD白图，平米", "平米", 10],
  [155, "CAD加长白图，A3 + 1/4", "张", 2.5],
  [156, "CAD加长白图，A3 + 1/2", "张", 3],
  [192, "CAD加长蓝图，A0 + 1", "张", 16],
  [200, "CAD彩图（色块），平米", "平米", 25],
  [201, "户内相纸", "平米", 45],
  [245, "15mm雪弗板+车贴", "平米", 150],
  [246, "封皮纸黑白装订，200张纸以内，A4竖版", "本", 5],
  [275, "封皮纸彩色装订，700张纸-1000张纸以内，A3横板", "本", 40],
  [287, "硬皮精装，A3横版", "本", 60],
  [288, "扫描，A4", "张", 1],
  [300, "叠图，A0加长", "张", 4],
  [301, "X展架（60cm*160cm不带内容）", "套", 20],
  [320, "旗帜（5号旗帜）", "面", 30],
  [337, "拉杆夹（大）", "个", 3],
])("row %i of the price list is %s", (position, name, unit, price) => {
  // Row 12 becomes "0012", so it must be syscat0012 and SP0012, and it lies at index 11.
  const digits = String(position).padStart(4, "0");
  expect(buildCatalogProducts()[position - 1]).toMatchObject({
    id: `syscat${digits}`,
    code: `SP${digits}`,
    name,
    unit,
    price,
    builtin: true,
  });
});

test("every name stands once in the price list", () => {
  const products = buildCatalogProducts();
  expect([products.length, new Set(products.map(({ name }) => name)).size]).toEqual([337, 337]);
});

test("only the id tells whether a ledger has a row", () => {
  // Row 337 is held under another id only, with the same name and price. It still counts as
  // missing, so syscat0337 is offered.
  const stored = buildCatalogProducts().slice(0, 336);
  const ownProduct = { ...buildCatalogProducts()[336], id: "prd_1" };
  expect(missingCatalogProducts([...stored, ownProduct].map((product) => product.id)).map(({ id }) => id)).toEqual([
    "syscat0337",
  ]);
});
