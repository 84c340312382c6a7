import { expect, test } from "vitest";
import { buildCatalogProducts } from "../../core/catalog";
import { findMeantProducts, groupProducts } from "./productGroups";

const [sample] = buildCatalogProducts();
const product = (code: string, category: string, active = true) => ({ ...sample!, id: code, code, category, active });

test("groups follow the shop's order, products their codes; what is not on sale counts nowhere", () => {
  const products = [
    product("B10", "写真"),
    product("B2", "写真"),
    product("A1", "打印"),
    product("C1", "扫描"),
    product("D1", "停用的分组", false),
    product("A0", "打印", false),
  ];
  const groups = groupProducts(products, ["扫描", "没有货品的分组"]);
  expect(groups.map(({ name, products }) => [name, ...products.map(({ code }) => code)])).toEqual([
    ["全部", "A1", "B2", "B10", "C1"],
    ["扫描", "C1"],
    ["写真", "B2", "B10"],
    ["打印", "A1"],
  ]);
});

test.each([
  ["A4黑白", "黑白打印，A4，单面，70g（普通纸）"],
  ["彩打A3双面", "彩色打印，A3，双面，70g（普通纸）"],
  ["kt板", "户内KT板"],
  ["黑白打印，A3，双", "黑白打印，A3，双面，70g（普通纸）"],
  ["门头拆旧", undefined],
  ["，", undefined],
])("%s first offers %s of the usual price list", (typed, name) => {
  expect(findMeantProducts(buildCatalogProducts(), typed)[0]?.name).toBe(name);
});

test("the shop's own goods are offered first", () => {
  const own = { ...product("B1", "打印"), name: "加急A4黑白打印", builtin: false };
  expect(findMeantProducts([...buildCatalogProducts(), own], "黑白打印")[0]).toBe(own);
});
