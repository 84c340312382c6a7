import { expect, test } from "vitest";
import { quote, quoteItem } from "../../../core/records/samples/quote";
import { buildQuoteLayoutModel, letterheadMetaLines } from "./layoutModel";
import { quoteLayoutMeta, resolveQuoteLayout } from "./layouts";
import { blankRowCount, columnsFor, LINE_TABLES, lineCellText, specUnderName } from "./lineTable";
import { pricesCaption, quoteQtyText, quoteTotalRows, quoteValidityText } from "./quoteTexts";

const SHOP = {
  storeName: "晨光图文",
  branchName: "旗舰店",
  address: "文三路 286 号",
  phone: "0571-5555",
  wechat: "cg",
};
const ISSUER = {
  subjectId: "sub_1",
  name: "",
  legalName: "杭州启明广告有限公司",
  creditCode: "",
  address: "",
  phone: "0571-8888",
  legalPerson: "",
  bankName: "工行文三路支行",
  bankAccount: "1202",
};

test("lines keep their numbers under the groups, in the order in which the groups appear", () => {
  const items = ["装订", "印刷", " 装订 ", ""].map((group) => quoteItem({ group }));
  const { groups, rows } = buildQuoteLayoutModel(quote({ items }), SHOP, {});
  expect(groups.map(({ name, rows }) => [name, ...rows.map(({ seq }) => seq)])).toEqual([
    ["装订", 1, 3],
    ["印刷", 2],
    ["其他", 4],
  ]);
  expect(rows).toHaveLength(4);
});

test("only pictures that are there count", () => {
  const items = ["img_1", "img_2", ""].map((imageId) => quoteItem({ imageId }));
  const model = buildQuoteLayoutModel(quote({ items }), SHOP, { img_1: { url: "data:," } });
  expect(model).toMatchObject({ billedCount: 3, shotCount: 1 });
  expect(model.rows[1]).not.toHaveProperty("shot");
});

test("a bidding entity quotes under its own name and takes from the shop what it lacks", () => {
  const own = buildQuoteLayoutModel(quote(), SHOP, {});
  expect(own).toMatchObject({ storeName: "晨光图文（旗舰店）", issuerBank: "" });
  expect(letterheadMetaLines(own, SHOP)).toEqual(["文三路 286 号", "电话 0571-5555", "微信 cg"]);

  const issued = buildQuoteLayoutModel(quote({ issuer: ISSUER }), SHOP, {});
  expect(issued).toMatchObject({ storeName: "杭州启明广告有限公司", issuerBank: "工行文三路支行 1202" });
  expect(letterheadMetaLines(issued, SHOP)).toEqual(["文三路 286 号", "电话 0571-8888"]);
});

test("an unknown layout is the classic one", () => {
  expect([undefined, "", "toString", "slate"].map(resolveQuoteLayout)).toEqual([
    "classic",
    "classic",
    "classic",
    "slate",
  ]);
});

test("the fixed table has the lines that its hint promises", () => {
  const { rows } = buildQuoteLayoutModel(quote({ items: [quoteItem()] }), SHOP, {});
  const lines = blankRowCount(LINE_TABLES.slate, rows) + rows.length;
  expect(quoteLayoutMeta("slate").hint).toContain(`固定 ${lines} 行`);
});

test("a line reads as its layout has it", () => {
  const row = { seq: 3, item: quoteItem({ name: "海报", spec: "A3", qty: 2.5 }) };
  const { classic, amber, mono } = LINE_TABLES;
  expect([classic, LINE_TABLES.slate].map((table) => lineCellText(table, "seq", row))).toEqual(["03", "3"]);
  expect([classic, amber, mono].map((table) => specUnderName(table, row))).toEqual(["A3", "备注：A3", ""]);
  // Many products of the catalogue have their specification in the name.
  for (const name of ["普通纸", "黑白打印，A4，单面，70g（普通纸）"]) {
    expect(specUnderName(classic, { seq: 1, item: quoteItem({ name, spec: "普通纸" }) })).toBe("");
  }
  expect([3, 2.5, 1.125].map(quoteQtyText)).toEqual(["3", "2.50", "1.125"]);
});

test.each([
  [{ name: "彩色打印，A3，双面，157g（铜版纸）", spec: "" }, [34, 22]],
  [{ name: "海报", spec: "157g 铜版纸，双面覆哑膜" }, [22, 34]],
])("the longer texts get the wider column: %j", (fields, widths) => {
  const columns = columnsFor(LINE_TABLES.mono, [{ seq: 1, item: quoteItem(fields) }]);
  expect(columns.slice(0, 2).map(({ width }) => width)).toEqual(widths);
});

test("a long figure takes room from the texts", () => {
  const widthsOf = (amount: number) =>
    columnsFor(LINE_TABLES.slate, [{ seq: 1, item: quoteItem({ amount }) }]).map(({ width }) => width);
  const [usual, large] = [widthsOf(1280), widthsOf(2577777.6)];
  expect(large.at(-1)).toBeGreaterThan(usual.at(-1) ?? 0);
  expect(large.reduce((sum, width) => sum + width)).toBeCloseTo(usual.reduce((sum, width) => sum + width));
});

test.each([
  ["no discount", { totalAmount: 200, discountAmount: 0.009 }, []],
  [
    "a rate and a fixed discount",
    { discountRate: 90, discountAmount: 10, totalAmount: 170 },
    ["折扣让利 -20.00", "优惠 -10.00"],
  ],
  ["a total rounded up", { discountAmount: -0.4, totalAmount: 200.4 }, ["调整 +0.40"]],
])("the printed figures add up with %s", (_, fields, between) => {
  const { steps } = quoteTotalRows(quote({ grossAmount: 200, ...fields }));
  expect(steps.map(({ label, amount }) => `${label} ${amount}`)).toEqual(["明细合计 200.00", ...between]);
});

test.each([
  ["报价（含税）", ""],
  ["报价（含税）", "1. 所列金额均为含税单价，不另收费。"],
  ["报价", "以上为不含税价格"],
  ["报价", "单价未税，需开票税点另加"],
])("over the prices stands %s where the terms say: %s", (caption, terms) => {
  expect(pricesCaption({ terms })).toBe(caption);
});

test("a quote without an end is valid from its date on", () => {
  const text = (validUntil: string) => quoteValidityText({ date: "2025-03-01", validUntil });
  expect(text("")).toBe("本报价自 2025-03-01 起 有效，逾期请与我们重新确认价格。");
  expect(text("2025-03-31")).toContain("起 至 2025-03-31 前有效，");
});
