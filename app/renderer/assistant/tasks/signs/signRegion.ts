// Where the shop stands, for what the climate there means for a sign.

type ClimateZone =
  "north" | "northeast" | "northwest" | "east" | "central" | "south" | "southwest" | "plateau" | "unknown";

/**
 * Province or city may be empty, but not both: an address that names neither gives null instead of
 * a region.
 */
export interface ShopRegion {
  /** The full name, or empty; the same with the city. */
  province: string;
  city: string;
  /**
   * Province and city together, with a municipality named only once.
   */
  label: string;
  climate: ClimateZone;
  climateText: string;
  notes: string[];
}

/**
 * Names are parted by exactly one space. A second one would give an empty name, with which every
 * address begins.
 */
const PROVINCES_BY_ZONE: Partial<Record<ClimateZone, string>> = {
  north: "北京市 天津市 河北省 山西省 内蒙古自治区",
  northeast: "辽宁省 吉林省 黑龙江省",
  east: "上海市 江苏省 浙江省 安徽省 福建省 江西省 山东省",
  central: "河南省 湖北省 湖南省",
  south: "广东省 广西壮族自治区 海南省 香港特别行政区 澳门特别行政区 台湾省",
  southwest: "重庆市 四川省 贵州省 云南省",
  plateau: "西藏自治区",
  northwest: "陕西省 甘肃省 青海省 宁夏回族自治区 新疆维吾尔自治区",
};

/**
 * Turns 广西壮族自治区 into 广西 and 香港特别行政区 into 香港, since addresses often leave the ending out.
 */
const shortName = (province: string) => province.replace(/(?:壮族|回族|维吾尔)?自治区$|特别行政区$|[省市]$/, "");

/**
 * No short name is the beginning of another, so the order does not decide which province is found.
 */
const PROVINCES = Object.entries(PROVINCES_BY_ZONE).flatMap(([zone, names]) =>
  names.split(" ").map((name) => ({ name, short: shortName(name), zone: zone as ClimateZone })),
);

/**
 * Here the province is the city as well, so no city is looked for in the rest of the address.
 */
const MUNICIPALITIES = ["北京市", "天津市", "上海市", "重庆市"];
/**
 * Tested against the province, not the city.
 */
const COASTAL = /辽宁|天津|河北|山东|江苏|上海|浙江|福建|广东|广西|海南|台湾|香港|澳门/;

/** For addresses that begin with the city. */
const CITY_CLIMATES: Readonly<Record<string, ClimateZone>> = {
  石家庄市: "north",
  太原市: "north",
  北京市: "north",
  天津市: "north",
  上海市: "east",
  广州市: "south",
  深圳市: "south",
  成都市: "southwest",
  重庆市: "southwest",
  西安市: "northwest",
  乌鲁木齐市: "northwest",
  哈尔滨市: "northeast",
  沈阳市: "northeast",
};

/**
 * Every zone needs a text, but the note may be absent, as it is for the unknown zone.
 */
const CLIMATES: Readonly<Record<ClimateZone, { text: string; note?: string }>> = {
  north: {
    text: "北方：春季风沙、冬季低温冻融、昼夜温差大",
    note: "户外固定优先「机械固定 + 结构胶辅助」，别只靠胶粘；冬季低温时密封胶固化慢，改用低温型胶或避开低温施工。",
  },
  northeast: {
    text: "东北：冬季长且冷、冻融明显、室外施工窗口短",
    note: "冬季长、冻融明显：钢架与紧固件做好防锈，户外打胶尽量安排在入冬前或气温回升后。",
  },
  northwest: {
    text: "西北：风沙大、空气干燥、紫外线强、温差大",
    note: "风沙大、干燥、紫外线强：户外板材选耐候等级高的，钢架与螺丝优先不锈钢，注意防风固定。",
  },
  east: {
    text: "华东：梅雨潮湿、夏季高温，沿海注意盐雾",
    note: "梅雨与潮湿季节长：灯箱、发光字做好防水与排水，金属件做防锈处理。",
  },
  central: {
    text: "华中：夏季高温高湿、梅雨、冬季湿冷",
    note: "夏季高温高湿、冬季湿冷：灯箱留散热与排水，户外胶体按季节选型。",
  },
  south: {
    text: "华南：高温高湿、台风暴雨、沿海盐雾",
    note: "高温高湿、台风暴雨：户外招牌按风荷载加固，灯箱做防水排水，LED 留散热空间。",
  },
  southwest: {
    text: "西南：湿度大、多雨，高原地区紫外线强",
    note: "湿度大、多雨：户外打胶与防水要做足，山地运输与高空作业预留时间。",
  },
  plateau: {
    text: "高原：紫外线强、昼夜温差大、运输与施工条件特殊",
    note: "紫外线强、温差大：板材与胶体选耐候型，运输与高空作业按当地条件预留余量。",
  },
  unknown: { text: "未识别到具体气候区，以当地实际条件为准" },
};

/** Begins the note that tells where prices come from. */
export const PRICE_SOURCE = "价格口径";

/**
 * The order matters to the estimate, which shows the first two notes that do not begin with
 * PRICE_SOURCE: first the climate, then the salt air. An empty province adds no line on salt.
 */
export function regionalSignNotes(province: string, zone: ClimateZone): string[] {
  const { note } = CLIMATES[zone];
  const salt = COASTAL.test(province) && "沿海盐雾重：金属件优先 304/316 不锈钢，焊点与紧固件做防腐。";
  const source = `${PRICE_SOURCE}：本店货品档案价优先；档案没有的用全国参考区间，不冒充当地市场均价。`;
  return [note, salt, source].filter((text) => typeof text === "string");
}

/** Of 吉林市 the province has taken the name already. */
const leadingCity = (text: string) => /^(?!市).{2,20}?(?:市|盟|自治州|地区)/.exec(text)?.[0] ?? "";

/** The region of an address; null when it names none at its beginning. */
export function parseShopRegion(address: string): ShopRegion | null {
  // Spaces go first, so that 浙江 义乌 is read like 浙江义乌.
  const text = address.replace(/\s/g, "");
  const found = PROVINCES.find(({ short }) => text.startsWith(short));
  const province = found?.name ?? "";
  // Takes off the full name if it is there, otherwise the short one: 吉林市船营区 leaves 市船营区, in which
  // no city is found. Without a province nothing is taken off.
  const rest = text.slice(text.startsWith(province) ? province.length : (found?.short.length ?? 0));
  const known = leadingCity(text);
  // After a province any city name is accepted, because the province settles the climate. Without
  // one the city has to be in CITY_CLIMATES, or there would be no zone for it.
  const city = MUNICIPALITIES.includes(province)
    ? province
    : found
      ? leadingCity(rest)
      : Object.hasOwn(CITY_CLIMATES, known)
        ? known
        : "";
  // An address such as 大学路18号 ends here.
  if (!province && !city) return null;
  const climate = found?.zone ?? CITY_CLIMATES[city] ?? "unknown";
  return {
    province,
    city,
    label: province === city ? city : province + city,
    climate,
    climateText: CLIMATES[climate].text,
    notes: regionalSignNotes(province, climate),
  };
}
