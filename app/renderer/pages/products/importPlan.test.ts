/*
 * Checks the import plan and the helpers for category and unit names. Some tests build rows by
 * hand; others send real file contents through the parser, because only a parsed file tells which
 * columns are absent. One goes full circle, from export through the parser back to the plan. The
 * plan is compared by its counts and by the records to save.
 */
import { expect, test, vi } from "vitest";
import { buildCatalogProducts } from "../../core/catalog";
import { DEFAULT_SETTINGS } from "../../core/defaultSettings";
import { shownSums } from "../../core/figureRights";
import { product } from "../../core/records/samples/product";
import { exportProductsExcel } from "../../documents/exports/archives";
import { type ProductRow, parseProductImport } from "../../documents/imports/productSheet";
import { mapProductImport } from "./importPlan";
import { addName, findSynonymUnit, listCategories, listUnits, moveItem, removeName, replaceName } from "./nameLists";

/**
 * `vi.mock` is moved above the imports, so the mock it uses must be created by `vi.hoisted`. Only
 * the function that hands over the file is replaced; it catches the export for the round trip.
 */
const { save } = vi.hoisted(() => ({ save: vi.fn<(contents: Blob, fileName: string) => Promise<boolean>>() }));
vi.mock("../../local/files", async (original) => ({ ...(await original<object>()), saveOrShareFile: save }));

const row = (fields: Partial<ProductRow>): ProductRow => ({
  line: 2,
  name: "名片",
  code: "",
  category: "其他服务",
  spec: "",
  unit: "个",
  cost: 0,
  price: 0,
  perfType: "none",
  perfValue: 0,
  stock: 0,
  remark: "",
  ...fields,
});
/**
 * No `absent` is given, so every column counts as present, and a default such as cost 0 overwrites
 * the stored value.
 */
const sheet = (...rows: Partial<ProductRow>[]) => ({
  rows: rows.map(row),
  errors: [],
  total: rows.length,
  sheetName: "货品",
});

test("a list of new prices leaves alone what it has no column for", async () => {
  const paper = product({ code: "A1", name: "名片", unit: "盒", cost: 12, price: 30, stock: 7, spec: "铜版纸" });
  const prices = await parseProductImport(new File(["货品编号,货品名称,显示价格\nA1,名片,35"], "prices.csv"));
  // The plan stamps `updatedAt` with the current time, so it is left out. Unit, cost, stock and
  // specification must survive, as the file has no column for them.
  const { updatedAt: _, ...changed } = { ...paper, price: 35 };
  expect(mapProductImport(prices, [paper]).toSave).toMatchObject([changed]);
});

test.each([
  ["everything", true],
  ["neither cost nor commission", false],
])("a price list with %s comes in again unchanged", async (_, canSeeAll) => {
  const shop = [
    ...buildCatalogProducts(),
    product({ id: "a", code: "00123", cost: 0.035, price: 1234.5, perfType: "rate", perfValue: 5, active: false }),
    product({ id: "b", code: "", perfType: "fixed", perfValue: 0.05, stock: 2.5, spec: " A4 " }),
  ];
  await exportProductsExcel(
    shop,
    DEFAULT_SETTINGS,
    shownSums(() => canSeeAll),
  );
  const [contents, name] = save.mock.lastCall!;
  // The same right governs export and import, so what the file leaves out for lack of it must stay
  // as stored and not count as a change.
  const plan = mapProductImport(await parseProductImport(new File([contents], name)), shop, () => canSeeAll);
  expect(plan).toMatchObject({ toSave: [], added: 0, updated: 0, unchanged: shop.length, errors: [] });
});

test("a line changes the product of its code, a catalogue row but for its name and category", () => {
  const [black = product()] = buildCatalogProducts();
  const stored = product({ id: "a", code: "A1", cost: 3, stock: 5, active: false });
  // Codes match regardless of case and surrounding blanks: "sp0001" finds SP0001 and " a1 " finds
  // A1, and the stored spelling is kept. The second product takes cost 0 and stock 0 from the line
  // but stays inactive, as a line says nothing about that.
  const plan = mapProductImport(sheet({ code: "sp0001", price: 9 }, { code: " a1 ", price: 8 }), [black, stored]);
  expect([plan.added, plan.updated]).toEqual([0, 2]);
  expect(plan.toSave).toMatchObject([
    { id: black.id, code: "SP0001", name: black.name, category: black.category, price: 9, unit: "个" },
    { id: "a", code: "A1", name: "名片", category: "其他服务", price: 8, cost: 0, stock: 0, active: false },
  ]);
});

test("no two new products get one code", () => {
  // The first line must not take 25350338, which the second line claims further down, so it gets
  // 25350339. The fourth skips 25350340 for the same reason. Codes are trimmed for the comparison
  // because the plan keeps the blank that the third line carries.
  const lines = [{}, { code: "25350338" }, { code: "25350340 " }, {}, {}];
  const { toSave, added } = mapProductImport(sheet(...lines), buildCatalogProducts());
  expect(added).toBe(5);
  expect(toSave.map(({ code }) => code.trim())).toEqual(["25350339", "25350338", "25350340", "25350341", "25350342"]);
});

test("new products without a code that look like stored ones are counted: the file may have come in before", () => {
  const lines = [{ name: "名片" }, { name: "海报" }, { name: "名片", spec: "铜版纸" }];
  // The stored poster has a specification and the line has none, yet it counts, since a product is
  // also known by its name alone.
  const first = mapProductImport(sheet(...lines), [product({ name: "海报", spec: "A1" })]);
  // All three lines now meet their own earlier import. The fourth has a code that the shop lacks,
  // so it is added but not counted as doubled: 4 added, 3 doubled.
  const again = mapProductImport(sheet(...lines, { name: "名片", code: "A9" }), first.toSave);
  expect([first.doubled, again.doubled, again.added]).toEqual([1, 3, 4]);
});

test("names alone tell that a price list without specifications makes products a second time", async () => {
  const prices = await parseProductImport(new File(["品名,单价\n名片,30\n条幅,12"], "prices.csv"));
  expect(mapProductImport(prices, [product({ name: "名片", spec: "铜版纸" })])).toMatchObject({ added: 2, doubled: 1 });
});

test("lists of names follow the shop's order and leave out hidden ones that no product carries", () => {
  const products = [product({ category: "扫描", unit: "平米" }), product({ category: "刻字", unit: "" })];
  const settings = {
    productCategoryOrder: ["刻字", "叠图"],
    hiddenCategories: ["扫描", "彩色打印"],
    productUnitOrder: ["张"],
    hiddenUnits: ["批"],
  };
  // "扫描" is hidden but a product carries it, so it stays; "彩色打印" is hidden and unused, so it goes.
  // "叠图" appears through the shop's order although no product has it.
  expect(listCategories(products, settings)).toEqual([
    "刻字",
    "叠图",
    "黑白打印",
    "工程图纸",
    "写真喷绘",
    "文本装订",
    "扫描",
    "广告制作",
  ]);
  expect(listUnits(products, settings)).toEqual("张 个 份 本 套 米 平方米 块 盒 面 条 平米".split(" "));
});

test("a name that enters its column is no longer hidden, a built-in one that leaves it is", () => {
  const column = { names: ["平米", "平方米", "盒"], hidden: ["张", "平方米"] };
  // The new name is already in the column, so the two merge into one entry instead of standing
  // there twice.
  expect(replaceName(column, "平米", "平方米")).toEqual({ names: ["平方米", "盒"], hidden: ["张"] });
  expect(addName(column, "张")).toEqual({ names: [...column.names, "张"], hidden: ["平方米"] });
  expect(removeName(column, "盒", "unit")).toEqual({ names: ["平米", "平方米"], hidden: ["张", "平方米", "盒"] });
  // "平米" isn't built in, so taking it out of the names is enough and the hidden list stays the
  // same.
  expect(removeName(column, "平米", "unit").hidden).toEqual(column.hidden);
});

test("a unit with a better name is found, built-in or in the list", () => {
  expect(findSynonymUnit(["张", "平米", "册"])).toEqual({ from: "平米", to: "平方米" });
  expect(findSynonymUnit(["册"], [])).toBeUndefined();
  // Plain objects inherit a property of this name, so a bare lookup in a table of synonyms would
  // find something that is no unit.
  expect(findSynonymUnit(["constructor"])).toBeUndefined();
});

// The target is the position after the item has been taken out: "a" leaves "bc" and goes in at 2.
// A target past the end means the end, while NaN or a missing source item changes nothing.
test.each([
  [0, 2, "bca"],
  [2, 0, "cab"],
  [1, 99, "acb"],
  [1, Number.NaN, "abc"],
  [5, 0, "abc"],
])("moving item %s to %s gives %s", (from, to, moved) => {
  expect(moveItem(["a", "b", "c"], from, to).join("")).toBe(moved);
});
