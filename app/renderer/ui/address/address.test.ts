import { expect, test } from "vitest";
import {
  type AddressValue,
  EMPTY_ADDRESS_VALUE,
  onlyCity,
  PROVINCES,
  regionChildren,
  validateAddress,
} from "./address";
import table from "./divisions.data.json";

/** Finds the codes of an address by its names. */
function addressOf(province: string, city: string, district: string, detail: string): AddressValue {
  const codeOf = (parent: string, name: string) =>
    regionChildren(table, parent).find((division) => division.name === name)?.code ?? "";
  const provinceCode = codeOf(PROVINCES, province);
  const cityCode = codeOf(provinceCode, city);
  return { provinceCode, cityCode, districtCode: codeOf(cityCode, district), detail };
}

test.each<[names: [string, string, string, string], text: string]>([
  [["江苏省", "苏州市", "姑苏区", " 人民路 88 号 "], "江苏省苏州市姑苏区人民路 88 号"],
  [["北京市", "市辖区", "朝阳区", "人民路 88 号"], "北京市朝阳区人民路 88 号"],
  [["重庆市", "市辖区", "城口县", "人民路 88 号"], "重庆市城口县人民路 88 号"],
  [["湖北省", "省直辖县级行政区划", "仙桃市", "人民路 88 号"], "湖北省仙桃市人民路 88 号"],
  [["广东省", "东莞市", "", "莞城"], "广东省东莞市莞城"],
])("%j reads %s", (names, text) => {
  expect(validateAddress(addressOf(...names), table, false)).toMatchObject({ text, valid: true, error: "" });
});

const suzhou = addressOf("江苏省", "苏州市", "姑苏区", "人民路 88 号");
const longest = "路".repeat(200 - "江苏省苏州市姑苏区".length);

test.each([
  [EMPTY_ADDRESS_VALUE, "请选择省份"],
  [{ ...suzhou, cityCode: "" }, "请选择城市"],
  [{ ...suzhou, districtCode: "" }, "请选择区 / 县"],
  [{ ...suzhou, detail: "路  " }, "请填写详细地址（街道与门牌号）"],
  [{ ...suzhou, detail: longest }, ""],
  [{ ...suzhou, detail: `${longest}路` }, "门店地址太长了，请精简到 200 字以内"],
])("%j is told: %s", (value, error) => {
  expect(validateAddress(value, table, false)).toMatchObject({ error, valid: error === "" });
});

test.each([
  ["路 8 ", "请填写门店地址，建议写到省 / 市 / 区与门牌号"],
  ["人民路8", ""],
  ["路".repeat(201), "门店地址太长了，请精简到 200 字以内"],
])("without the table %s is told: %s", (detail, error) => {
  const check = validateAddress({ ...EMPTY_ADDRESS_VALUE, detail }, undefined, true);
  expect(check).toMatchObject({ error, valid: error === "", text: detail.trim(), failed: true });
});

test("a municipality has no city to choose, a province has", () => {
  const { provinceCode: shanghai, cityCode } = addressOf("上海市", "市辖区", "", "");
  expect(onlyCity(table, shanghai)).toBe(cityCode);
  expect(onlyCity(table, suzhou.provinceCode)).toBe("");
});

test("every province leads down to a place", () => {
  const provinces = regionChildren(table, PROVINCES);
  expect(provinces).toHaveLength(34);
  for (const province of provinces) expect(regionChildren(table, province.code), province.name).not.toHaveLength(0);
});
