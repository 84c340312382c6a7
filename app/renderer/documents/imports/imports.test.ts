import { read, utils, write } from "@e965/xlsx";
import { expect, test, vi } from "vitest";
import { readLegacyCustomerArchive } from "./customerArchive";
import { parseCustomerImport } from "./customerSheet";
import { parseProductImport } from "./productSheet";
import { downloadCustomerImportTemplate, downloadProductImportTemplate } from "./templates";

const { save } = vi.hoisted(() => ({ save: vi.fn<(contents: Blob, fileName: string) => Promise<boolean>>() }));
vi.mock("../../local/files", async (original) => ({ ...(await original<object>()), saveOrShareFile: save }));

const sheetFile = (...rows: unknown[][]) =>
  new File([write(utils.book_new(utils.aoa_to_sheet(rows), "价目"), { type: "array" })], "a.xlsx");

const csv = (text: string) => new File([text], "a.csv");

/** The file that was offered for saving last. */
function savedFile(): File {
  const [contents, name] = save.mock.lastCall!;
  return new File([contents], name);
}

test("a price list with wrong cells says which line is wrong and why, and keeps the others", async () => {
  const read = await parseProductImport(
    sheetFile(
      ["品名", "编号", "零售价", "进价", "绩效方式", "绩效值", "单位"],
      ["名片", { t: "n", v: 123, z: "00000" }, "¥1,200", 0.5, "按金额比例提成", { t: "n", v: 0.05, z: "0%" }, "盒"],
      [],
      ["", "A1", 3],
      ["海报", " 00123 ", 3],
      ["画册", "A2", "面议"],
      ["展架", "A3", 8, { t: "e", v: 23 }],
      ["横幅", "A4", "", "-"],
      ["易拉宝", "A5", { t: "n", v: 46315, z: "m-d" }],
      ["合计", "", 1211],
      ["立牌", "A6", -5],
    ),
  );
  expect(read).toMatchObject({
    total: 9,
    sheetName: "价目",
    errors: [
      "第 4 行：没有「货品名称」，已跳过",
      "第 5 行：编号「00123」在文件内重复，已跳过",
      "第 6 行：「零售价」的内容「面议」无法识别，已跳过",
      "第 7 行：「进价」的内容「#REF!」无法识别，已跳过",
      "第 9 行：「零售价」的内容「2026-10-20」无法识别，已跳过",
      "第 10 行：「合计」是合计行，已跳过",
      "第 11 行：「立牌」的价格小于 0，已跳过",
    ],
    rows: [
      { line: 2, name: "名片", code: "00123", price: 1200, cost: 0.5, perfType: "rate", perfValue: 5, unit: "盒" },
      { line: 8, name: "横幅", price: 0, cost: 0, category: "其他服务", unit: "个", perfType: "none" },
    ],
  });
});

test("heads that tell the unit are known by their names, but for the price of a thousand", async () => {
  const read = (...rows: unknown[][]) => parseProductImport(sheetFile(...rows));
  const { rows, errors } = await read(
    ["*品名", "编号", "单价（元）", "进价/元", "规格/材质"],
    ["名片", "A1", "面议", 5],
    ["名片", "A1", 15, 5, "铜版纸"],
    ["共 2 种", "", "", ""],
  );
  expect(rows).toMatchObject([{ line: 3, name: "名片", price: 15, cost: 5, spec: "铜版纸" }]);
  // The first of the two was none: the second is no repetition.
  expect(errors).toEqual(["第 2 行：「单价」的内容「面议」无法识别，已跳过", "第 4 行：「共 2 种」是合计行，已跳过"]);
  for (const head of ["单价（元/千张）", "单价/千张"]) {
    expect(await read(["品名", "单位", head], ["宣传单", "张", 680])).toMatchObject({ rows: [{ price: 0 }] });
  }
});

test("a price list below a title names its goods once for several specifications, and a group of them by its first", async () => {
  const { rows, errors } = await parseProductImport(
    sheetFile(
      ["晨光图文价目表"],
      ["品名", "规格", "单价", "类别", "编号"],
      ["名片", "铜版", 15, "印刷"],
      ["", "珠光", 25],
      ["", "", 9],
      ["胶装", "", 5, "", "A1"],
    ),
  );
  expect(rows).toMatchObject([
    { name: "名片", spec: "铜版", category: "印刷" },
    { name: "名片", spec: "珠光", category: "印刷", price: 25, line: 4 },
    // Who numbers their goods leaves out only what there is not.
    { name: "胶装", category: "其他服务" },
  ]);
  expect(errors).toEqual(["第 5 行：没有「货品名称」，已跳过"]);
});

test("a head of two rows, a column without one and a row of sums bring no customers and no fields", async () => {
  const { rows, errors, unread } = await parseCustomerImport(
    sheetFile(
      ["序号", "单位名称", "联系", "", "折扣", ""],
      ["", "", "联系人", "联系电话", "", ""],
      [1, "育才中学", "王老师 13800001111", "", "九折", "老客户"],
      [2, "实验小学", "", "0571-88123456（李主任）", "", ""],
      [3, "一中", "", "13800002222 微信同号", "", ""],
      ["合计", "3户"],
    ),
  );
  expect(rows).toMatchObject([
    { name: "育才中学", contact: "王老师", phone: "13800001111", discountRate: 90, taxNo: "", remark: "" },
    { name: "实验小学", contact: "李主任", phone: "0571-88123456" },
    { name: "一中", contact: "", phone: "13800002222 微信同号" },
  ]);
  expect(errors).toEqual(["第 6 行：「合计」是合计行，已跳过"]);
  expect(unread).toBe("没有导入的列：序号");
});

test("a customer list keeps long numbers, reads every form of a rate, and names what is repeated", async () => {
  const read = await parseCustomerImport(
    sheetFile(
      ["客户名称", "客户编号", "折扣", "税号", "额度", "启用", "账期"],
      ["蓝天", "0012", { t: "n", v: 0.9, z: "0%" }, { t: "n", v: 913301087654321, z: "@" }, 5000, false, "30 天"],
      [" 蓝天 ", "7"],
      ["晨光", "0012"],
      ["东方", "", "VIP价"],
      ["三联", "", ""],
      ["新华", "", "", "", "", "", "现结"],
      ["一中", "", "", "", "", "", "月结 45 天"],
      ["散客"],
    ),
  );
  expect(read.errors).toEqual([
    "第 3 行：客户名称「蓝天」在文件内重复，已跳过",
    "第 4 行：客户编号「0012」在文件内重复，已跳过",
    "第 5 行：「折扣」的内容「VIP价」无法识别，已跳过",
    "第 9 行：散客不用建档，已跳过",
  ]);
  expect(read.rows).toMatchObject([
    { code: "0012", discountRate: 90, taxNo: "913301087654321", creditLimit: 5000, creditDays: 30, active: false },
    { name: "三联", code: "", discountRate: 100, level: "normal", active: true },
    { name: "新华", creditDays: 0 },
    { name: "一中", creditDays: 45 },
  ]);
  expect(read.rows[1]).not.toHaveProperty("creditDays");
});

test("a number that a csv has shortened does not replace that of a customer", async () => {
  const { rows, errors } = await parseCustomerImport(csv("客户名称,联系电话\n蓝天,1.36E+10\n晨光,13800000001"));
  expect(rows.map(({ name }) => name)).toEqual(["晨光"]);
  expect(errors).toEqual(["第 2 行：「联系电话」的号码已被表格软件缩写成 1.36E+10，已跳过"]);
});

test("a price list and an archive name the sheets that are not read", async () => {
  const book = utils.book_new(
    utils.aoa_to_sheet([
      ["品名", "售价"],
      ["名片", 20],
    ]),
    "名片",
  );
  utils.book_append_sheet(
    book,
    utils.aoa_to_sheet([
      ["品名", "售价"],
      ["海报", 9],
    ]),
    "海报",
  );
  utils.book_append_sheet(book, utils.aoa_to_sheet([]), "Sheet3");
  const unread = "只读了工作表「名片」，还有没有读的：海报";
  const prices = await parseProductImport(new File([write(book, { type: "array" })], "a.xlsx"));
  expect(prices).toMatchObject({ rows: [{}], errors: [], unread });
  utils.sheet_add_aoa(book.Sheets.名片!, [["名称", "分组"]]);
  const archive = await readLegacyCustomerArchive(new File([write(book, { type: "array" })], "a.xlsx"));
  expect(archive).toMatchObject({ records: [{}], errors: [unread] });
});

test("a sheet without data says how its first line must look", async () => {
  expect(await parseProductImport(csv("货品名称,分类\n"))).toMatchObject({
    rows: [],
    total: 0,
    errors: ["没有读到数据行。请确认第一行是表头（货品名称、分类、计量单位、成本单价、显示价格…）"],
  });
  expect((await parseCustomerImport(csv(""))).rows).toEqual([]);
});

/** The template with the names of the shop's own records. */
async function filledTemplate(...names: string[]): Promise<File> {
  const book = read(await savedFile().arrayBuffer());
  utils.sheet_add_aoa(
    book.Sheets[book.SheetNames[0]!]!,
    names.map((name) => [name]),
    { origin: "B2" },
  );
  return new File([write(book, { type: "array" })], "a.xlsx");
}

test("the templates read as they tell their users to fill them, without the examples that were left in", async () => {
  await downloadProductImportTemplate(["彩色打印"], ["张"]);
  expect(savedFile().name).toBe("货品导入模板.xlsx");
  expect(await parseProductImport(savedFile())).toMatchObject({
    errors: ["第 2 行：「黑白复印 A4 单面」是模板自带的示例，已跳过", expect.stringContaining("户外写真喷绘")],
    rows: [],
  });
  expect(await parseProductImport(await filledTemplate("复印", "写真"))).toMatchObject({
    sheetName: "货品导入",
    errors: [],
    rows: [
      { code: "", category: "彩色打印", unit: "张", price: 0.3, perfType: "fixed", perfValue: 0.05 },
      { category: "彩色打印", unit: "平方米", price: 28, perfType: "rate", perfValue: 5 },
    ],
  });
  await downloadCustomerImportTemplate();
  const { rows: examples, errors: reasons } = await parseCustomerImport(savedFile());
  expect([examples, reasons]).toEqual([[], [expect.stringContaining("示例"), expect.stringContaining("示例")]]);
  const { rows, errors } = await parseCustomerImport(await filledTemplate("蓝天", "晨光"));
  expect(errors).toEqual([]);
  expect(rows).toMatchObject([
    { level: "vip", discountRate: 90, creditLimit: 5000, creditDays: 30, active: true },
    { level: "trade", discountRate: 100, creditLimit: 0, creditDays: 0 },
  ]);
});

const ARCHIVE = [
  ["名 称", "分组", "编号", "说明简介"],
  ["滨江大学-财务处", "滨江大学", { t: "n", v: 7, z: "000" }, " 急 "],
  ["", "滨江大学"],
  ["合计", "", 1],
];

test.each([
  ["below a title", 3, { total: 1, errors: [] }],
  ["too far down", 6, { total: 0, errors: [] }],
])("the header of another program's archive is found %s or not", async (_, titles, result) => {
  const rows = [...Array.from({ length: titles }, () => ["客户档案"]), ...ARCHIVE];
  const read = await readLegacyCustomerArchive(sheetFile(...rows));
  expect(read).toMatchObject(result);
  expect(read.records).toEqual(
    result.total ? [{ name: "滨江大学-财务处", group: "滨江大学", code: "007", remark: "急" }] : [],
  );
});

test("an archive without customers says so; the shop's own template is no archive", async () => {
  const empty = await readLegacyCustomerArchive(csv("名称,类型\n,月结\n"));
  expect(empty).toMatchObject({ records: [], errors: ["没有读到客户数据行，请确认表头与「名称」列"] });
  expect(await readLegacyCustomerArchive(csv("客户名称,客户等级\n蓝天,VIP\n"))).toMatchObject({ errors: [] });
});
