import { describe, expect, test } from "vitest";
import { buildCatalogProducts } from "../../core/catalog";
import { customer } from "../../core/records/samples/customer";
import { product } from "../../core/records/samples/product";
import { sampleExtract } from "../samples";
import { matchExtractCustomer } from "./customerMatch";
import { mapExtractToDraft } from "./extractDraft";
import { bigramOverlap } from "./matchText";
import { pickProjectName } from "./projectTitle";
import { countInUnit, parseSizeMm, pieceArea } from "./units";

const catalog = buildCatalogProducts();

describe("a document's customer", () => {
  const customers = [
    customer({ id: "long", name: "晨光广告装饰有限公司", invoiceTitle: "晨光文化" }),
    customer({ id: "walk", name: "散客-老李" }),
    customer({ id: "a", name: "蓝天设计院", code: "K01" }),
    customer({ id: "b", name: "蓝天设计事务所" }),
    customer({ id: "gone", name: "红叶印社", active: false }),
  ];
  test.each([
    ["晨光广告装饰", "matched", "long"],
    ["晨光文化", "matched", "long"],
    ["K01", "matched", "a"],
    ["红叶印社", "matched", "gone"],
    ["蓝天", "ambiguous", undefined],
    ["晨光装饰", "ambiguous", undefined],
    ["绿地物业", "missing", undefined],
    ["散客", "missing", undefined],
    ["", "missing", undefined],
  ])("“%s” is %s", (name, status, selectedId) => {
    const { match, customer: found } = matchExtractCustomer(name || null, customers);
    expect([match.status, match.selectedId, found?.id]).toEqual([status, selectedId, selectedId]);
  });

  test("is no more alike than equal", () => {
    expect(bigramOverlap("天天天天印", "天天印刷")).toBe(1);
    expect(bigramOverlap("a", "abc")).toBe(0);
  });
});

test.each([
  ["60×90", 600, 900],
  ["3×1", 3000, 1000],
  ["210mm*297", 210, 297],
  ["1.2 x 2.4米", 1200, 2400],
  ["0×5", undefined, undefined],
  ["A4", undefined, undefined],
])("the size %s is %s × %s mm", (text, widthMm, heightMm) => {
  expect(parseSizeMm(text)).toEqual(widthMm ? { widthMm, heightMm } : null);
});

test.each([
  [2, "张", "60×90cm", "平米", 1.08],
  [2, "块", "", "平米", null],
  [1.08, "㎡", "60×90cm", "平米", 1.08],
  [2, "", "60×90cm", "平米", 1.08],
  [0.54, "", "60×90cm", "平米", 0.54],
  [500, "张", "", "盒", null],
  [3, "份", "A4", "张", null],
  [3, "面", "", "条", 3],
  [1.08, "平方米", "60×90cm", "张", 2],
  [7, "个", "", "", 7],
  [3, "张", "2号图", "平米", 0.7485],
  [3, "张", "2号店门口", "平米", null],
])("%s %s of %s are, in %s, %s", (qty, unit, spec, priceUnit, counted) => {
  expect(countInUnit({ qty, unit, pieceSqm: pieceArea(spec) }, priceUnit)).toBe(counted);
});

describe("the draft of a document", () => {
  const regular = customer({ id: "c", name: "晨光设计院", prices: [{ productId: "kt", price: 60 }] });
  const products = [
    product({ id: "kt", name: "KT板", spec: "", unit: "平米", price: 70, cost: 20 }),
    product({ id: "card", name: "名片", spec: "", unit: "盒", price: 25 }),
  ];
  const draftOf = (lines: string[], more: object = {}, fileName = "a.pdf") =>
    mapExtractToDraft({ extract: sampleExtract(lines, more), customers: [regular], products, fileName });

  test("charges pieces by their area, at the customer's own price", () => {
    const { draft } = draftOf(["KT板 | 60×90cm | 2 张"], { customer: { name: "晨光设计院" } });
    expect(draft.items).toMatchObject([{ qty: 1.08, unit: "平米", price: 60, amount: 64.8 }]);
    expect(draftOf(["KT板 | 60×90cm | 2 张"]).draft.total).toBe(75.6);
    expect(draftOf(["KT板 | 3×1 |"]).draft.items).toMatchObject([{ qty: 3, amount: 210 }]);
  });

  test("asks for a missing quantity in the unit of the shop's price", () => {
    expect(draftOf(["KT板 | | x 张"]).draft.items).toMatchObject([{ qty: 0, unit: "平米", price: 70 }]);
    expect(draftOf(["KT板 | | x 张 | 45"]).draft.items).toMatchObject([{ qty: 0, unit: "张", price: 45 }]);
  });

  test("leaves a document's own price with the unit that it is for", () => {
    const { items } = draftOf(["KT板 | 60×90cm | 2 张 | 45"]).draft;
    expect(items).toMatchObject([{ qty: 2, unit: "张", price: 45, amount: 90, productQty: 0.54 }]);
    const differs = (unit: string) =>
      draftOf([`KT板 | 60×90cm | 2 ${unit} | 45`]).warnings.some((each) => each.includes("单价 45 与档案价 70 不一致"));
    expect([differs("张"), differs("平方米")]).toEqual([false, true]);
  });

  test("warns of a number that no price fits", () => {
    expect(draftOf(["名片 | | 500 张"]).warnings).toContain(
      "第 1 行数量与单价的单位不同：数量按「张」写，单价按「盒」算，请核对数量",
    );
  });

  test.each([
    ["海报 | A4 | 4 张 | | 100", 25, undefined],
    ["海报 | A4 | 4 张 | 20 | 100", 20, "文件 100 元，按单价算 80 元"],
    ["单页 | A4 | 10000 张 | | 680", 0.07, "文件 680 元，按单价算 700 元"],
  ])("tells when %s does not add up", (line, price, warning) => {
    const { draft, warnings } = draftOf([line]);
    expect(draft.items[0]?.price).toBe(price);
    expect(warnings.find((each) => each.includes("金额"))?.match(/（(.*)）/)?.[1]).toBe(warning);
  });

  test("knows what is missing, and when the work is due", () => {
    const { draft } = draftOf(["KT板 | 60×90cm | 2 张"], {
      customer: { name: "晨光设计院" },
      order: { deliveryAt: "2025-06-03" },
    });
    expect(draft).toMatchObject({ deliveryAt: "2025-06-03 18:00", missing: [], canConfirm: true });
    expect(draft.note).toContain("交期时间默认 18:00");
    const vague = draftOf(["传单"], { customer: { name: "晨光" }, order: { deliveryAt: "2025-06-03 09:30" } });
    expect(vague.draft.missing).toEqual(["货品", "规格", "数量", "单价"]);
    expect(draftOf([]).draft.missing).toEqual(["客户", "交期"]);
  });
});

test("a size that the shop does not sell is asked about, and not charged as another", () => {
  const products = [product({ id: "a2", name: "海报", spec: "A2", price: 18 })];
  const { archive } = mapExtractToDraft({ extract: sampleExtract(["海报 | A3 | 4 张"]), customers: [], products });
  expect(archive.items.map((item) => [item.status, item.selectedProductId])).toEqual([["ambiguous", undefined]]);
});

test("no line of the built-in price list is priced as another", () => {
  const named = catalog.filter(({ name }) => !name.includes("平米"));
  for (let start = 0; start < named.length; start += 20) {
    const some = named.slice(start, start + 20);
    const extract = sampleExtract(some.map(({ name, unit }) => `${name} | | 1 ${unit}`));
    const { archive } = mapExtractToDraft({ extract, customers: [], products: catalog });
    for (const [index, { selectedProductId }] of archive.items.entries()) {
      expect([some[index]?.id, undefined]).toContain(selectedProductId);
    }
  }
});

test.each([
  [["报价单", "综合楼标书"], "a.pdf", "综合楼标书"],
  [["2024-05"], "城南小学.pdf", "城南小学"],
  [[""], "微信图片_2024.jpg", ""],
  [[], "3 个文件", ""],
])("with the titles %j and the file %s an order is called “%s”", (titles, fileName, name) => {
  expect(pickProjectName(titles, fileName)).toBe(name);
});
