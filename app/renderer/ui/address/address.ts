/** Codes and names of the divisions below a code; the provinces stand under "86". */
export type RegionTable = Readonly<Record<string, Readonly<Record<string, string>>>>;

export interface AddressValue {
  provinceCode: string;
  cityCode: string;
  districtCode: string;
  /** Street and number as typed. */
  detail: string;
}

export interface AddressCheck {
  /** The joined address, which is all that is kept of it. */
  text: string;
  valid: boolean;
  /** What is still wrong, for the user; empty when valid. */
  error: string;
  /** False while the divisions are loading. */
  ready: boolean;
  /** The divisions could not be loaded: the address is one free line. */
  failed: boolean;
  /** The chosen city has districts to choose from. */
  hasDistricts: boolean;
}

export const EMPTY_ADDRESS_VALUE: AddressValue = { provinceCode: "", cityCode: "", districtCode: "", detail: "" };

export const INITIAL_ADDRESS_CHECK: AddressCheck = {
  text: "",
  valid: false,
  error: "请选择门店地址的省 / 市 / 区",
  ready: false,
  failed: false,
  hasDistricts: false,
};

export const PROVINCES = "86";
/** City-level names that stand for no real city. */
const OMITTED_CITY_NAMES = ["市辖区", "省直辖县级行政区划", "自治区直辖县级行政区划"];
const MAX_ADDRESS_LENGTH = 200;

export const regionChildren = (table: RegionTable, code: string) =>
  Object.entries(table[code] ?? {}).map(([childCode, name]) => ({ code: childCode, name }));

export function joinAddressText(province: string, city: string, district: string, detail: string): string {
  return [province, OMITTED_CITY_NAMES.includes(city) ? "" : city, district, detail].join("").trim();
}

/** The address as one text, and the first thing that is wrong with it. */
export function validateAddress(value: AddressValue, table: RegionTable | undefined, failed: boolean): AddressCheck {
  if (failed) return checkFreeText(value.detail.trim());
  if (!table) return { ...INITIAL_ADDRESS_CHECK, error: "地址数据加载中…" };

  const { provinceCode, cityCode, districtCode } = value;
  const detail = value.detail.trim();
  const province = table[PROVINCES]?.[provinceCode] ?? "";
  const city = table[provinceCode]?.[cityCode] ?? "";
  const district = table[cityCode]?.[districtCode] ?? "";
  const hasDistricts = city !== "" && regionChildren(table, cityCode).length > 0;
  const text = joinAddressText(province, city, district, detail);

  const findError = () => {
    if (!province) return "请选择省份";
    if (!city) return "请选择城市";
    if (hasDistricts && !district) return "请选择区 / 县";
    if (detail.length < 2) return "请填写详细地址（街道与门牌号）";
    return tooLong(text);
  };
  const error = findError();
  return { text, valid: !error, error, ready: true, failed: false, hasDistricts };
}

function checkFreeText(text: string): AddressCheck {
  const error = text.length < 4 ? "请填写门店地址，建议写到省 / 市 / 区与门牌号" : tooLong(text);
  return { text, valid: !error, error, ready: true, failed: true, hasDistricts: false };
}

const tooLong = (text: string) => (text.length > MAX_ADDRESS_LENGTH ? "门店地址太长了，请精简到 200 字以内" : "");

/** The code of a province's city where there is no choice, as in a municipality. */
export function onlyCity(table: RegionTable, provinceCode: string): string {
  const [city, ...others] = regionChildren(table, provinceCode);
  return city && others.length === 0 ? city.code : "";
}
