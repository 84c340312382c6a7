import { expect, test } from "vitest";
import { buildCatalogProducts } from "../../core/catalog";
import { groupProducts } from "./productGroups";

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
