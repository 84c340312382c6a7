import { expect, test } from "vitest";
import { nextProductSequence, productCode } from "../../core/products";
import { product } from "../../core/records/samples/product";
import { averageMarginRate, finishProduct, performancePreview, performanceText } from "./productForm";
import {
  baseProducts,
  compareProducts,
  filterColumns,
  filterOptions,
  nextSort,
  type ProductSort,
  readProductView,
  visibleColumns,
} from "./productList";

const SHOP = [
  product({ id: "a", code: "SP0010", name: "黑白打印", category: "打印", spec: "A4", price: 5 }),
  product({ id: "b", code: "SP0009", name: "彩色打印", category: "打印", spec: " ", price: 5, active: false }),
  product({ id: "c", code: "25350001", name: "名片", category: "名片", spec: "A4 ", unit: "盒", price: 9 }),
];

test.each<[ProductSort | null, string]>([
  [null, "cba"],
  [{ key: "price", dir: "asc" }, "bac"],
  [{ key: "price", dir: "desc" }, "cba"],
  [{ key: "code", dir: "desc" }, "abc"],
])("sorted by %j, equal products stand by code", (sort, ids) => {
  const sorted = [...SHOP].sort((a, b) => compareProducts(a, b, sort));
  expect(sorted.map(({ id }) => id).join("")).toBe(ids);
});

test("a third press on a column's head gives up its order", () => {
  const up = nextSort(null, "price");
  const down = nextSort(up, "price");
  expect([up?.dir, down?.dir, nextSort(down, "price"), nextSort(down, "name")?.dir]).toEqual([
    "asc",
    "desc",
    null,
    "asc",
  ]);
});

test("the filters above the table and in its heads apply together", () => {
  const base = { category: "全部", onlyActive: false, search: "" };
  expect(baseProducts(SHOP, { ...base, search: " hb " })).toEqual([SHOP[0]]);
  expect(baseProducts(SHOP, { ...base, search: "打印 黑白" })).toEqual([SHOP[0]]);
  expect(baseProducts(SHOP, { category: "打印", onlyActive: true, search: "" })).toEqual([SHOP[0]]);
  expect(filterColumns(SHOP, { spec: [""], status: ["停用"] })).toEqual([SHOP[1]]);
  expect(filterColumns(SHOP, { spec: ["A3"], unit: [] })).toEqual([]);
});

test("a column offers the values that the other columns leave, the empty one last", () => {
  const filters = { spec: ["A3"], category: ["打印", "名片"] };
  expect(filterOptions(SHOP, filters, "spec")).toEqual([
    { value: "A4", count: 2 },
    { value: "", count: 1 },
  ]);
});

test("what one user may not see stays ticked for the next", () => {
  const prefs = readProductView({ columns: { cost: true, spec: false, x: true }, sort: { key: "cost" }, filters: [1] });
  expect(prefs).toEqual({
    columns: { cost: true, spec: false },
    filters: {},
    category: "全部",
    onlyActive: false,
    sort: null,
  });
  const shown = (can: boolean) => visibleColumns(prefs, () => can).map(({ key }) => key);
  expect([shown(false).includes("cost"), shown(true).includes("cost"), shown(true).includes("spec")]).toEqual([
    false,
    true,
    false,
  ]);
  expect(readProductView(null).columns).toEqual({});
});

test("a product is saved with a name and a code of its own", () => {
  expect(finishProduct(product({ name: " " }), [])).toEqual({ refusal: "请填写货品名称" });
  expect(finishProduct(product({ id: "new", code: " sp0010" }), SHOP)).toEqual({
    refusal: "编号  sp0010 已被「黑白打印」占用，请换一个编号",
  });
  const nameless = { code: "", name: "新" };
  // A colleague was proposed the same one, and has saved first.
  expect(finishProduct(product({ id: "new", code: "SP0010" }), SHOP, "SP0010")).toMatchObject({
    product: { code: productCode(nextProductSequence(SHOP)) },
  });
  expect(finishProduct(product({ id: "new", ...nameless }), [product(nameless)])).toHaveProperty("product");
  const builtin = product({ builtin: true, name: "扫描", category: "扫描" });
  expect(finishProduct({ ...builtin, name: "改名", price: 3 }, [builtin])).toEqual({
    product: { ...builtin, price: 3 },
  });
  expect(finishProduct(product({ category: "写真  喷绘 ", unit: "张 " }), [])).toMatchObject({
    product: { category: "写真 喷绘", unit: "张" },
  });
});

test.each([
  ["rate", 5, "金额 5%", "单笔 100 元绩效 5.00 元"],
  ["fixed", 0.05, "0.05 元/张", "卖出 10 张 绩效 0.50 元"],
] as const)("a commission of %s %s is told in words", (perfType, perfValue, text, preview) => {
  const card = product({ perfType, perfValue });
  expect([performanceText(card), performancePreview(card)]).toEqual([text, preview]);
});

test("the average margin leaves out what has no price", () => {
  const priced = [product({ price: 10, cost: 5 }), product({ price: 10, cost: 0 }), product({ price: 0, cost: 9 })];
  expect([averageMarginRate(priced), averageMarginRate([])]).toEqual([75, 0]);
});
