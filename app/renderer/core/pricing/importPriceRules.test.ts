import { expect, test } from "vitest";
import { guessImportMapping, priceImportRows } from "./importColumns";
import { importPriceRules, percentTextToBp, yuanTextToCents } from "./importPriceRules";
import { priceBook, process, rule } from "./samples";

const HEADERS = ["规则名称", "单位", "计价模式", "基础价", "起步价", "开机费", "损耗率", "默认工艺", "启用"];
const BOOK = priceBook({
  rules: [
    rule({ name: "名片", category: "印刷", tiers: [{ minQty: 1, maxQty: 5, unitPriceCents: 9 }], productId: "prd_1" }),
  ],
  processes: [process({ id: "film", name: "覆膜" }), process({ id: "cut", name: "裁切" })],
});

function readSheet(...lines: string[]) {
  const texts = [HEADERS, ...lines.map((line) => line.split("|"))];
  const { headers, rows } = priceImportRows({ texts, values: texts });
  return importPriceRules(rows, guessImportMapping(headers), BOOK);
}

test("a sheet becomes rules with what the book knows of the same names", () => {
  const { rules, errors } = readSheet(
    "海报||面积|¥35|15||3%|覆膜、裁切，film|",
    "||||||||",
    "名片|盒|阶梯价|25|||||停用",
    "复印||单价 × 数量|0.3|||默认|-|",
  );
  expect(errors).toEqual([]);
  expect(rules).toMatchObject([
    { id: "import-2", unit: "sqm", basePriceCents: 3500, minChargeCents: 1500, lossRateBp: 300, category: "导入" },
    { id: "import-4", unit: "box", tiers: [{ maxQty: 5 }], category: "印刷", active: false },
    { id: "import-5", unit: "page", mode: "unit", basePriceCents: 30, active: true },
  ]);
  expect(rules[0]?.processIds).toEqual(["film", "cut"]);
  expect(rules[1]).not.toHaveProperty("productId");
  expect(rules[2]).not.toHaveProperty("lossRateBp");
});

test.each([
  ["海报|||abc|||||", "基础价必须大于 0"],
  ["海报|||1|-2||||", "起步价 / 开机费不能为负"],
  ["海报||公式|1|||||", "计价模式「公式」不支持"],
  ["海报|斤||1|||||", "单位「斤」不支持"],
  ["海报|页|面积|1|||||", "按面积计价的单位必须是平方米"],
  ["海报|||1|||三||", "损耗率不是数字"],
  ["海报|||1|||101||", "损耗率必须在 0~100% 之间"],
  ["海报|||1||||烫金|", "工艺「烫金」不存在"],
])("the row %s is refused", (line, fault) => {
  expect(readSheet("复印|||1|||||", line).errors).toEqual([`第 3 行「海报」：${fault}`]);
});

test("a price with its unit behind it is one for that unit", () => {
  expect(readSheet("喷绘|||35元/㎡|20元/单||||", "单页|||680元/千张|||||")).toMatchObject({
    rules: [{ unit: "sqm", basePriceCents: 3500, minChargeCents: 2000 }],
    errors: ["第 3 行「单页」：基础价必须大于 0"],
  });
});

test("a sheet without names or without a column for the price holds no rules", () => {
  expect(readSheet("|||1|||||").errors).toEqual(["没有读到有效的规则行"]);
  expect(importPriceRules([], guessImportMapping(["名称"]), BOOK).errors).toEqual([
    "至少要映射「规则名称」和「基础价」两列",
  ]);
});

test("headers are recognised by the words in them, each once", () => {
  expect(guessImportMapping(["名 称", "单价（元）", "单位"])).toMatchObject({
    name: "名 称",
    basePrice: "单价（元）",
    unit: "单位",
    processes: "",
  });
});

test("a share is read as shown, a price as stored, and two columns of one name stay apart", () => {
  const texts = [
    ["价", "价", "", "损耗"],
    ["¥1", "2", "x", "3%"],
  ];
  const values = [
    ["价", "价", "", "损耗"],
    [1.25, 2, "x", 0.03],
  ];
  expect(priceImportRows({ texts, values })).toEqual({
    headers: ["价", "价_1", "损耗"],
    rows: [{ 价: "1.25", 价_1: "2", 损耗: "3%" }],
  });
});

test("amounts and shares are read with their signs", () => {
  expect(["¥1,200.50", "12元", "0.29", "", "1.2.3"].map(yuanTextToCents)).toEqual([120_050, 1200, 29, null, null]);
  expect(["3", "2.5%", "三"].map(percentTextToBp)).toEqual([300, 250, null]);
});
