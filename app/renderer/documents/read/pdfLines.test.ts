import { expect, test } from "vitest";
import { isScanStamp, linesOf, piecesOf, type TextItem, withoutLetterNumbers } from "./pdfLines";
import { inferTextTables } from "./textTables";

const at = (x: number, y: number, str: string, width = 10 * str.length): TextItem => ({
  str,
  transform: [10, 0, 0, 10, x, y],
  width,
});
const read = (...items: TextItem[]) => linesOf(piecesOf(items));

test.each([
  ["a gap of 8 points is a blank", [at(0, 0, "Qty"), at(38, 0, "12")], ["Qty 12"]],
  ["a wider one parts columns", [at(0, 0, "Qty"), at(38.5, 0, "12")], ["Qty\t12"]],
  ["characters set one by one make words", [at(0, 0, "宏"), at(10, 0, "图"), at(20, 0, "：")], ["宏图："]],
  ["letters beside them stand apart", [at(0, 0, "共"), at(10, 0, "3"), at(20, 0, "张")], ["共 3 张"]],
  ["a blank between characters stays", [at(0, 0, "张"), at(13, 0, "伟")], ["张 伟"]],
  ["a line keeps the height of its first piece", [at(0, 9, "a"), at(9, 6.1, "b"), at(0, 5.9, "c")], ["a b", "c"]],
  ["radicals become the characters they look like", [at(0, 0, "⽤⼾⻚⻓㬵")], ["用户页长胶"]],
  ["what is no letter is dropped", [at(0, 9, "\u0000\u0012\uf06c"), at(0, 0, "a\u0000b")], ["ab"]],
])("%s", (_, items, lines) => {
  expect(read(...items)).toEqual(lines);
});

test("what a font gives that only numbers its letters is no text, on whatever page", () => {
  const numbered = { fontName: "f1", transform: [], width: 0 };
  const sound = { ...numbered, fontName: "f2", str: "Total\u0003\0" };
  const pages = [[{ ...numbered, str: "\u0001\u0002\u0003\u0004\u0005!" }, sound], [{ ...numbered, str: "CD @.B3" }]];
  expect(withoutLetterNumbers(pages)).toEqual([[sound], []]);
});

test.each([
  [["由扫描大师创建"], true],
  [["Scanned with a phone"], true],
  [["扫描 A4 彩色 200 页", "胶装 2 本，封面 250g 铜版纸覆哑膜，周五下午四点前送到滨江区第一实验中学"], false],
  [["报价单"], false],
])("a page that only says %j is a scan: %s", (lines, isScan) => {
  expect(isScanStamp(lines)).toBe(isScan);
});

test.each([
  ["upright", [1, 0]],
  ["turned to the left", [0, 1]],
  ["upside down", [-1, 0]],
  ["turned to the right", [0, -1]],
])("a page that is %s reads row by row", (_, [cos = 1, sin = 0]) => {
  const table = [at(0, 40, "Item"), at(99, 40, "Price"), at(0, 20, "Poster"), at(99, 20, "120.00")];
  const turned = table.map(({ transform: [, , , , x = 0, y = 0], ...item }) => ({
    ...item,
    transform: [10 * cos, 10 * sin, -10 * sin, 10 * cos, x * cos - y * sin, x * sin + y * cos],
  }));
  expect(read(...turned)).toEqual(["Item\tPrice", "Poster\t120.00"]);
});

test("an empty cell of a table keeps its place, and a cell in two parts moves none", () => {
  const row = (y: number, ...cells: [number, string][]) => cells.map(([x, text]) => at(x, y, text));
  const lines = read(
    ...row(50, [0, "品名"], [100, "规格"], [200, "数量"], [300, "单位"], [420, "金额"]),
    ...row(40, [0, "海报"], [80, "A3 250g"], [200, "60"], [300, "张"], [400, "750.00"]),
    ...row(30, [0, "台卡"], [80, "10"], [120, "15cm"], [200, "45"], [300, "个"], [400, "396.00"]),
    ...row(20, [0, "安装费"], [200, "1"], [300, "次"], [400, "150.00"]),
    ...row(10, [300, "合计"], [390, "1296.00"]),
  );
  expect(lines).toEqual([
    "品名\t规格\t数量\t单位\t金额",
    "海报\tA3 250g\t60\t张\t750.00",
    "台卡\t10\t15cm\t45\t个\t396.00",
    "安装费\t\t1\t次\t150.00",
    "\t\t\t合计\t1296.00",
  ]);
  const next = { columns: [] };
  const pages = [
    [
      [0, "品名"],
      [100, "数量"],
      [200, "金额"],
    ],
    [
      [0, "运费"],
      [200, "30.00"],
    ],
  ] as [number, string][][];
  expect(pages.map((cells) => linesOf(piecesOf(row(0, ...cells)), next))[1]).toEqual(["运费\t\t30.00"]);
  expect(inferTextTables(lines.join("\n"))[0]?.rows[3]).toEqual(["安装费", "", "1", "次", "150.00"]);
});

test.each([
  [
    "项目  数量  金额\n海报  2  ¥120\n合计",
    [
      [
        ["项目", "数量", "金额"],
        ["海报", "2", "¥120"],
      ],
    ],
  ],
  ["项目  数量  金额\n海报  两张  面议", []],
  [
    "名片\t| 10\t| 120.00 |\n海报\t| 2\t| 60.00 |",
    [
      [
        ["名片", "10", "120.00"],
        ["海报", "2", "60.00"],
      ],
    ],
  ],
  ["只有一行  3张", []],
])("the tables in %j", (text, tables) => {
  expect(inferTextTables(text).map(({ rows }) => rows)).toEqual(tables);
});

test.each([150, 101])("a list of %i rows loses none where one table ends and the next begins", (length) => {
  const list = Array.from({ length }, (_, row) => `名片\t${row + 1}`).join("\n");
  const tables = inferTextTables(`${list}\n合计`, 2);
  expect(tables.map(({ page, rows }) => [page, rows.length, rows[0]?.[1]])).toEqual([
    [2, 100, "1"],
    [2, length - 100, "101"],
  ]);
});
