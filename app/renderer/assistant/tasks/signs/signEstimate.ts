/*
 * Turns the sizes and choices of a sign into priced lines, a range and a suggested total. A
 * reading is first flattened into inputs, which a caller may change before the estimate. The
 * estimate then gathers the sign, its letters and the work as lines, each priced in one place,
 * where a matching shop product replaces the usual range. An unknown size never throws: it drops
 * the lines that depend on it and is named among what is missing. Nothing is kept between calls.
 */
import { roundMoney, sumMoney } from "../../../core/basics/numbers";
import type { Money } from "../../../core/records/common";
import type { Product } from "../../../core/records/product";
import type { LetterTechnique, Lighting, PanelMaterial, SignageAnalysis } from "../../answers/signRecords";
import { findShopProduct, type UnitKind } from "./shopProducts";
import { PRICE_SOURCE, type ShopRegion } from "./signRegion";
import {
  ACCESSORY_PRICE,
  BACK_LIGHT_PRICE,
  CRANE_PRICE,
  FREIGHT_PRICE,
  HIGH_LABOR_PRICE,
  LABOR_PRICE,
  LETTER_PRICES,
  LETTER_TECHNIQUE_LABELS,
  LIGHTBOX_PRICE,
  PANEL_LABELS,
  PANEL_PRICES,
  type PriceRange,
  STRUCTURE_PRICE,
} from "./signTables";

// What a shop sign costs: each part at the shop's own price, else at the usual one.

/** The numbers are positive, or not known yet. */
export interface SignEstimateInputs {
  widthM: number | null;
  heightM: number | null;
  letterCount: number | null;
  letterHeightCm: number | null;
  installHeightM: number | null;
  /**
   * Null or 0 leaves the light box line out.
   */
  lightboxAreaM2: number | null;
  technique: LetterTechnique;
  lit: Lighting;
  panel: PanelMaterial;
  needsCrane: boolean;
  needsStructure: boolean;
}

/**
 * The price is the middle of low and high; for a shop product all three are equal.
 */
export interface SignEstimateLine {
  key: string;
  name: string;
  spec: string;
  unit: string;
  qty: number;
  price: Money;
  low: Money;
  high: Money;
  amount: Money;
  amountLow: Money;
  amountHigh: Money;
  /** "market": the usual price, not the shop's. */
  source: "product" | "market";
  /**
   * Empty when the usual price is used.
   */
  productId: string;
  note: string;
}

export interface SignEstimate {
  lines: SignEstimateLine[];
  low: Money;
  high: Money;
  /**
   * The sum of the middle amounts, rounded to tens; low and high are not rounded to tens.
   */
  suggested: Money;
  areaM2: number;
  letterAreaM2: number;
  /** What has to be filled in before it is a quote. */
  missing: string[];
  notes: string[];
}

const ON_FRAMES = ["aluminum_panel", "metal_panel", "stone_finish"];

/**
 * A letter height among the measurements goes before the one read with the letters. The frame
 * follows the type of sign or a light box, not the panel material, and a crane is counted only
 * when the reading says so outright. The light box area starts as null even when a box was seen,
 * so its line waits for a size.
 */
export function estimateInputsFromAnalysis(analysis: SignageAnalysis): SignEstimateInputs {
  const { measurements, letters, installation, panel, lightbox, signType } = analysis;
  return {
    widthM: measurements.widthM,
    heightM: measurements.heightM,
    letterCount: letters.count,
    letterHeightCm: measurements.letterHeightCm ?? letters.heightCm,
    installHeightM: installation.heightM,
    lightboxAreaM2: null,
    technique: letters.technique,
    lit: letters.lit,
    panel: panel.material,
    needsCrane: installation.needsCrane === true,
    needsStructure: ON_FRAMES.includes(signType) || lightbox.present,
  };
}

/**
 * The range has to be given even with a product, whose price and own note then replace the
 * range's.
 */
interface LineSpec {
  key: string;
  name: string;
  spec: string;
  unit: string;
  qty: number;
  range: PriceRange;
  product?: Product;
  /** In place of the range's. */
  note?: string;
}

/**
 * Without a product, 7.2 ㎡ at 180 to 320 gives a price of 250 and an amount of 1800, between 1296
 * and 2304. With a product at 220 all three amounts are 1584.
 */
export function estimateLine({ key, name, spec, unit, qty: wanted, range, product, note }: LineSpec): SignEstimateLine {
  // Rounded before it is multiplied, so that the amounts agree with the quantity shown. A negative
  // quantity becomes 0.
  const qty = Math.max(0, roundMoney(wanted));
  const { low, high } = product ? { low: product.price, high: product.price } : range;
  const price = (low + high) / 2;
  return {
    ...{ key, name, spec, unit, qty, price, low, high },
    amount: roundMoney(qty * price),
    amountLow: roundMoney(qty * low),
    amountHigh: roundMoney(qty * high),
    source: product ? "product" : "market",
    productId: product?.id ?? "",
    note: product ? "本店货品档案价" : (note ?? range.note),
  };
}

/** Letters are as wide as they are high, and fill four fifths of their square. */
const LETTER_FILL = 0.8;
/**
 * Exactly 3 m still counts as ordinary work.
 */
const HIGH_ABOVE_M = 3;
const SMALL_JOB = 800;

/**
 * Taken from the table, because signTables does not export its own type for it.
 */
type PricedPart = (typeof PANEL_PRICES)[PanelMaterial];

/**
 * Lines come out in a fixed order: panel, frame, light box, letters, then work. Letters need only
 * their own count and height, so they can be priced without the size of the sign; everything else
 * waits for its area.
 */
export function estimateSignPrice(
  inputs: SignEstimateInputs,
  products: readonly Product[] = [],
  region: ShopRegion | null = null,
): SignEstimate {
  const { widthM, heightM, letterCount, letterHeightCm, technique, panel, lightboxAreaM2 } = inputs;
  const areaM2 = roundMoney((widthM ?? 0) * (heightM ?? 0));
  // Nine letters of 60 cm: 9 × 0.6² × 0.8 = 2.592, rounded to 2.59 ㎡.
  const letterAreaM2 = roundMoney((letterCount ?? 0) * ((letterHeightCm ?? 0) / 100) ** 2 * LETTER_FILL);

  // The kind has to agree with the unit of the line, since the product's price is multiplied by
  // the quantity as it stands.
  const lineOf = (part: PricedPart, kind: UnitKind, line: Omit<LineSpec, "range">) =>
    estimateLine({ ...line, range: part.range, product: findShopProduct(products, part.words, kind) });

  // Parts that are not wanted stay in the list as false, null or 0 until the filter below. The
  // sizes in the text cannot read "null", because these lines are used only when the area is above
  // 0.
  const sign = [
    lineOf(PANEL_PRICES[panel], "area", {
      key: "panel",
      name: `${PANEL_LABELS[panel]}底板`,
      spec: `${widthM} × ${heightM} m`,
      unit: "㎡",
      qty: areaM2,
    }),
    inputs.needsStructure &&
      lineOf(STRUCTURE_PRICE, "area", {
        key: "structure",
        name: "门头钢结构",
        spec: "40~50 方管 · 含防锈",
        unit: "㎡",
        qty: areaM2,
      }),
    lightboxAreaM2 &&
      lineOf(LIGHTBOX_PRICE, "area", {
        key: "lightbox",
        name: "灯箱（软膜 / 亚克力）",
        spec: `${lightboxAreaM2}㎡`,
        unit: "㎡",
        qty: lightboxAreaM2,
      }),
  ];

  // An unknown height counts as low. At 3.5 m the work grows from 2 days at 350 to 500 to 3 days
  // at 500 to 700.
  const isHigh = (inputs.installHeightM ?? 0) > HIGH_ABOVE_M;
  const days = isHigh ? 3 : 2;
  const work = [
    lineOf(isHigh ? HIGH_LABOR_PRICE : LABOR_PRICE, "day", {
      key: "labor",
      name: "安装人工",
      spec: `${days} 个工日 · ${isHigh ? "高空带电" : "普通安装"}`,
      unit: "工日",
      qty: days,
    }),
    inputs.needsCrane &&
      lineOf(CRANE_PRICE, "shift", {
        key: "crane",
        name: "吊车 / 高空作业",
        spec: "按 1 个台班",
        unit: "台班",
        qty: 1,
      }),
    lineOf(ACCESSORY_PRICE, "item", {
      key: "accessory",
      name: "电源与辅材",
      spec: "变压器 / 控制器 / 结构胶",
      unit: "项",
      qty: 1,
    }),
    lineOf(FREIGHT_PRICE, "trip", { key: "freight", name: "市区配送", spec: "含装卸", unit: "趟", qty: 1 }),
  ];

  // Null has to be excluded by name, as its typeof is "object" too.
  const lines = [
    ...(areaM2 > 0 ? sign : []),
    ...letterLines(inputs, letterAreaM2, products),
    ...(areaM2 > 0 ? work : []),
  ].filter((line) => typeof line === "object" && line !== null);
  const sum = (member: "amount" | "amountLow" | "amountHigh") => sumMoney(lines, (line) => line[member]);
  // For example 5910.5 becomes 5910.
  const suggested = Math.round(sum("amount") / 10) * 10;

  // While the technique is unknown, only the technique is asked for and not the height or number
  // of letters. Lines may still be there, since letters of an unknown technique have a usual
  // price.
  return {
    lines,
    low: sum("amountLow"),
    high: sum("amountHigh"),
    suggested,
    areaM2,
    letterAreaM2,
    missing: [
      !areaM2 && "门头宽 × 高",
      technique === "unknown" && "字的工艺",
      technique !== "unknown" && !letterHeightCm && "字高",
      technique !== "unknown" && !letterCount && "字数",
    ].filter((text) => typeof text === "string"),
    notes: notesOn(lines, suggested, region),
  };
}

/**
 * The area is that of the letters, not of the sign. Small lit letters are priced by centimetres of
 * height and can do without it; for the others an area that rounds to 0 gives no line.
 */
function letterLines(inputs: SignEstimateInputs, area: number, products: readonly Product[]): SignEstimateLine[] {
  const { letterCount: count, letterHeightCm: height, technique, lit } = inputs;
  const isMini = technique === "mini_lit";
  if (!count || !height || !(area || isMini)) return [];
  const { range, words } = LETTER_PRICES[technique];
  // A product sold by size goes before one sold by the letter, which is looked for only when the
  // first is not found.
  const bySize = findShopProduct(products, words, isMini ? "cm" : "area");
  const byLetter = bySize ? undefined : findShopProduct(products, words, "char");
  const spec = `${count} 个字 · 字高 ${height}cm`;
  const line = {
    key: "letters",
    name: LETTER_TECHNIQUE_LABELS[technique],
    spec: isMini ? spec : `${spec} · 展开约 ${area}㎡`,
    range,
  };
  // By the letter the quantity is the count. Nine small letters of 10 cm make 90 centimetres, and
  // other letters use their area.
  const letters = byLetter
    ? estimateLine({ ...line, unit: byLetter.unit, qty: count, product: byLetter })
    : isMini
      ? estimateLine({
          ...line,
          unit: "厘米",
          qty: count * height,
          product: bySize,
          note: "按「字数 × 字高（厘米）」计价",
        })
      : estimateLine({
          ...line,
          unit: "㎡",
          qty: area,
          product: bySize,
          note: "字面积 = 字数 × 字高² × 0.8，按展开面积估算",
        });
  // The back light is a line of its own, charged by area even when the letters are priced by the
  // piece.
  if (isMini || lit !== "back") return [letters];
  const backLight = estimateLine({
    key: "letters-back",
    name: "金属字背发光",
    spec: "LED + 垫柱",
    unit: "㎡",
    qty: area,
    range: BACK_LIGHT_PRICE.range,
    product: findShopProduct(products, BACK_LIGHT_PRICE.words, "area"),
  });
  return [letters, backLight];
}

function notesOn(lines: readonly SignEstimateLine[], suggested: Money, region: ShopRegion | null): string[] {
  // The note on price sources is left out before two are taken, so it cannot use up a place.
  const advice = region?.notes.filter((note) => !note.startsWith(PRICE_SOURCE)).slice(0, 2);
  return [
    lines.some(({ source }) => source === "market") &&
      "带「行情参考」的项用的是全国参考区间（2026，北方城市采集基准），不是本店报价；可在「货品管理」建对应项目后自动套用本店价。",
    region && [`店铺所在地：${region.label}（${region.climateText}）。`, ...(advice ?? [])].join(" "),
    suggested > 0 && suggested < SMALL_JOB && "小活通常有最低起做价（约 800~1500 元），实际以现场报价为准。",
    "不含审批、物业押金、电费、旧门头拆除与夜间施工；最终以现场测量与选材为准。",
  ].filter((text) => typeof text === "string");
}
