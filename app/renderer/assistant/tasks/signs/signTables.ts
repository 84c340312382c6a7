/*
 * Holds the fixed words and usual prices from which signs are asked about, named and estimated.
 * The labels and the two price tables are keyed by the same types as the reading, so a new member
 * of a type does not compile until each table has a row for it. Each price row joins a range with
 * search words: the words look for the shop's own product, and the range serves when there is
 * none. What a price is multiplied by is decided in the estimate, so a range must be changed with
 * its unit in mind.
 */
import type { Money } from "../../../core/records/common";
import type { LetterTechnique, Lighting, PanelMaterial, SignageAnalysis, SignType } from "../../answers/signRecords";

// The words and the usual prices of shop signs.

export const SIGN_QUESTIONS: SignageAnalysis["questions"] = [
  { id: "width", text: "门头总宽大约多少米？", options: ["3 米以下", "3~6 米", "6~10 米", "10 米以上"] },
  { id: "height", text: "门头高度大约多少米？", options: ["0.8 米以内", "0.8~1.2 米", "1.2~1.8 米", "1.8 米以上"] },
  { id: "letterHeight", text: "主字高度大约多少厘米？", options: ["30cm 以内", "30~50cm", "50~80cm", "80cm 以上"] },
  { id: "letterCount", text: "主招牌一共多少个字？", options: ["5 个以内", "6~10 个", "11~20 个", "20 个以上"] },
  { id: "lit", text: "字是发光的吗？", options: ["正面发光", "背发光", "不发光", "不确定"] },
  { id: "panel", text: "底板是什么做法？", options: ["铝塑板", "亚克力 / 灯箱", "石材 / 瓷砖", "不确定"] },
  {
    id: "installHeight",
    text: "门头离地多高？",
    options: ["3 米以下（地面可施工）", "3~6 米", "6 米以上", "不确定"],
  },
];

/**
 * Also names the quote, unless another panel was chosen; the unknown type is left out of that
 * title.
 */
export const SIGN_TYPE_LABELS: Readonly<Record<SignType, string>> = {
  aluminum_panel: "铝塑板门头",
  acrylic_lightbox: "亚克力灯箱",
  soft_film_lightbox: "软膜灯箱",
  printed_banner: "喷绘布门头",
  metal_panel: "金属板门头",
  stone_finish: "石材饰面门头",
  other: "其它门头",
  unknown: "门头形式待确认",
};

/**
 * The estimate adds 底板 to these for the name of a line, and the quote adds 门头 for its title.
 */
export const PANEL_LABELS: Readonly<Record<PanelMaterial, string>> = {
  aluminum_panel: "铝塑板",
  acrylic: "亚克力",
  soft_film: "软膜",
  printed_banner: "喷绘布",
  metal: "金属板",
  stone: "石材 / 瓷砖",
  wood: "木饰面",
  other: "其它",
  unknown: "待确认",
};

/**
 * The comparison of letters walks through these keys, leaving out other and unknown, so a new
 * technique joins it by itself. Equal prices keep the order of the keys.
 */
export const LETTER_TECHNIQUE_LABELS: Readonly<Record<LetterTechnique, string>> = {
  suction_lit: "吸塑发光字",
  flat_lit: "平面发光字",
  resin_lit: "树脂发光字",
  mini_lit: "迷你发光字",
  stainless: "不锈钢字",
  iron_painted: "铁皮烤漆字",
  perforated: "冲孔字",
  acrylic_unlit: "亚克力不发光字",
  crystal: "水晶字",
  neon: "霓虹字",
  other: "其它字",
  unknown: "待确认",
};

export const LIT_LABELS: Readonly<Record<Lighting, string>> = {
  front: "正面发光",
  back: "背发光",
  none: "不发光",
  unknown: "待确认",
};

/** What a unit of the work usually costs, and what that includes. */
export interface PriceRange {
  /**
   * The suggested price is the middle of low and high, so moving either end moves the total.
   */
  low: Money;
  high: Money;
  /**
   * Shown with a line at the usual price unless that line brings its own note.
   */
  note: string;
}

const range = (low: Money, high: Money, note: string): PriceRange => ({ low, high, note });

/** A part of the sign: its usual price, and the words by which the shop's own product for it is found. */
interface PricedPart {
  range: PriceRange;
  words: readonly string[];
}

/**
 * Everything after the note is a search word.
 */
const part = (low: Money, high: Money, note: string, ...words: string[]): PricedPart => ({
  range: range(low, high, note),
  words,
});

/** For each square metre of the panel. */
export const PANEL_PRICES: Readonly<Record<PanelMaterial, PricedPart>> = {
  aluminum_panel: part(180, 320, "含折边、打胶收边与人工；不含钢架与字", "铝塑板"),
  acrylic: part(350, 600, "亚克力面板；厚度与品牌影响价格", "亚克力板", "亚克力"),
  soft_film: part(120, 220, "软膜 + 灯箱框；不含光源与安装", "软膜"),
  printed_banner: part(25, 60, "灯箱布喷绘含画面；打扣安装另计", "灯箱布", "喷绘", "写真"),
  metal: part(260, 450, "金属板折边；不含钢架与字", "金属板", "铝板", "不锈钢板"),
  stone: part(300, 600, "石材 / 瓷砖饰面；含龙骨与人工", "石材", "瓷砖", "微水泥"),
  wood: part(180, 320, "木饰面；户外需做防水处理", "木饰面", "木板"),
  other: part(200, 400, "按常规门头板材估算", "门头板", "底板"),
  unknown: part(200, 400, "底板未确认，按常规门头板材估算", "门头", "底板"),
};

/** For each square metre of the letters laid flat; of the small ones for each centimetre of each letter's height. */
export const LETTER_PRICES: Readonly<Record<LetterTechnique, PricedPart>> = {
  suction_lit: part(150, 320, "含字壳与 LED；模具费另计；不含底板与安装", "吸塑"),
  flat_lit: part(180, 350, "铝边平面发光字；不用开模", "平面发光", "铝边字"),
  resin_lit: part(500, 1000, "树脂浇注；高端工艺，维修需整字更换", "树脂字", "树脂发光"),
  mini_lit: part(12, 30, "按字高厘米计价；小字精致，适合室内形象墙", "迷你字", "迷你发光"),
  stainless: part(300, 600, "含焊字、打磨与表面处理；背发光另加", "不锈钢字", "金属字"),
  iron_painted: part(180, 350, "关键看防锈工艺", "铁皮烤漆", "烤漆字"),
  perforated: part(260, 500, "外露灯珠；大字更划算", "冲孔字", "冲孔"),
  acrylic_unlit: part(180, 400, "亚克力厚板雕刻；不含灯", "亚克力字", "水晶字"),
  crystal: part(180, 400, "按展开面积；含抛光", "水晶字"),
  neon: part(400, 800, "霓虹 / 柔性灯带；按字型长度与密度", "霓虹", "柔性灯带"),
  other: part(200, 400, "工艺未确认，按常规发光字估算", "广告字", "发光字"),
  unknown: part(200, 400, "工艺未确认，按常规发光字估算", "广告字", "发光字"),
};

/**
 * Comes on top of the letters' own price: 2.59 ㎡ of letters add 207.2 to 518.
 */
export const BACK_LIGHT_PRICE = part(80, 200, "含灯与垫柱，按字面积附加", "背发光");
/**
 * Multiplied by width × height of the sign, the same area as the panel.
 */
export const STRUCTURE_PRICE = part(150, 300, "40~50 方管含防锈；按投影面积；高空作业另加", "钢结构", "钢架", "方管");
/**
 * Needs an area of its own, which is not taken from the size of the sign.
 */
export const LIGHTBOX_PRICE = part(150, 400, "软膜 / 亚克力灯箱含框与画面；光源与安装另计", "灯箱", "软膜");
/**
 * For one day; the estimate counts two.
 */
export const LABOR_PRICE = part(350, 500, "广告安装师傅 1 个工日；高空带电另计", "安装人工", "安装");
/**
 * Keeps the search words of ordinary labor, so a shop's own product for installation applies at
 * any height. Only the range and its note differ.
 */
export const HIGH_LABOR_PRICE: PricedPart = { ...LABOR_PRICE, range: range(500, 700, "高空带电作业") };
/**
 * Charged for a single shift, and only when a crane is wanted.
 */
export const CRANE_PRICE = part(800, 1200, "8~12 吨台班，含司机与油费", "吊车", "高空车");
export const ACCESSORY_PRICE = part(150, 400, "电源 / 变压器 / 控制器 / 结构胶等辅材", "电源", "变压器", "辅材");
/**
 * One trip, counted whenever the sign has an area, as the accessories are.
 */
export const FREIGHT_PRICE = part(100, 300, "市区配送含装卸；大件另计", "运费", "配送");
