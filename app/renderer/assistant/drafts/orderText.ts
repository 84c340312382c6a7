import { roundQty } from "../../core/numbers";
import { joinThousands, NUMERAL, readNumeral } from "../../core/numerals";
import { type Delivery, parseDeliveryText } from "./deliveryText";
import { extractCustomerName, findCustomerName, findServedCustomer } from "./draftCustomers";
import { asksPrice, containsAny, findDraftWords, HOW_TO_WORDS, normalizeDraftText, wordList } from "./draftText";

// What a sentence says of an order: "做一张1.2米×2.4米KT板，覆膜，明天下午取".

export interface DraftSize {
  /** As written. */
  text: string;
  /** Width times height in metres. */
  expr: string;
}

export interface ParsedOrderText {
  customerName: string;
  /** The first size, or nothing. */
  dims: DraftSize[];
  materials: string[];
  crafts: string[];
  copies: number | null;
  /** In square metres. */
  areaQty: number | null;
  delivery: Delivery | null;
  question: string;
}

export const ORDER_MATERIAL_WORDS = wordList(
  "KT板 雪弗板 雪浮板 亚克力 铝塑板 灯箱布 喷绘布 写真布 车贴 不干胶 背胶 反光膜 磁贴 无纺布 帆布 皮革 木板 照片 相纸 " +
    "铜版纸 彩喷纸 展板 展架 易拉宝 横幅 条幅 锦旗 名片 标签 画册 宣传册 折页 标书 信封 信纸 文件袋 手提袋 胸牌 奖牌 " +
    "水晶字 灯片 海报 蓝图 白图 晒图 图纸 彩色打印 黑白打印",
);

export const ORDER_CRAFT_WORDS = wordList(
  "覆膜 过塑 哑膜 亮膜 装裱 裱板 包边 锁边 缝边 打孔 打扣 裁切 裁边 切边 拼接 UV 烫金 压痕 模切 装订 胶装 骑马钉 铁圈",
);

const ORDER_INTENT_VERBS = wordList("开单 下单 制作 加工 做 印 彩打 出图 打样 切 雕 覆 裱 装订 胶装 晒 刻");

/** "黑白双面120份" and "30张彩色": who counts them means prints. */
const counted = (colour: string) =>
  String.raw`${colour}(?:\s*(?:[ab]\d|[单双]面))*\s*[\d一二两三四五六七八九十百千]+\s*[张份页]|\d[张份页]${colour}(?=$|[，,。；;、\s\d])`;
/** "打印200张，黑白": but 不要彩色 wants none, and 彩色封面 is paper. */
const printed = (colour: string) => `打印[^。；]{0,20}(?<!不[要用是]|用)${colour}(?!卡|封|纸)`;

/** 黑白双面打印 and "打印200张，黑白" name the same as 黑白打印. */
const PRINTS = [
  { word: "黑白打印", said: `黑白[^，。；]{0,6}[打复]印|${printed("黑白")}|${counted("黑白")}` },
  { word: "彩色打印", said: `彩色?[^，。；]{0,6}打印|${printed("彩色")}|彩打|彩印|${counted("彩色")}` },
].map(({ word, said }) => ({ word, said: new RegExp(said, "i") }));

/** Those of the materials and crafts that the text names. */
export function findThings(text: string, words: readonly string[], limit?: number): string[] {
  const prints = PRINTS.filter(({ word, said }) => words.includes(word) && said.test(text)).map(({ word }) => word);
  return [...new Set([...findDraftWords(text, words, limit), ...prints])];
}

/** Words of sentences that ask something and order nothing. */
const NO_ORDER_WORDS = [
  // about the books
  ...wordList(
    "多少 几笔 几单 几个 几张 几本 几项 哪些 哪个 谁 合计 总计 列出 列一下 有哪些 名单 余额 统计 查一下 查查 排行 排名",
  ),
  // for another paper
  ...wordList("报价 价格表 报个价 开票"),
  // for another price
  ...wordList("涨 降到 降价 改价 调价"),
  ...HOW_TO_WORDS,
  // for advice
  ...wordList("区别 差别 对比 哪个好 哪种好 优缺点 是什么 啥意思"),
  ...wordList("有必要 值得 需不需要 用不用 合适 多厚 多宽 多大 多长 多高 够不够 能不能 可以吗"),
];

const ORDER_PHRASE =
  /(?:开一?张|做一?张).{0,40}单|开一单|开个单|开单吧|帮我开单|给我开单|我要开单|想开单|下单|接个活|开个活|做一单|来一单/;

/** Whether the sentence wants something made. */
export function isOrderIntent(text: string): boolean {
  const normalized = normalizeDraftText(text);
  if (!normalized || asksPrice(text) || containsAny(normalized, NO_ORDER_WORDS)) return false;
  if (parseSizeText(text) || ORDER_PHRASE.test(normalized)) return true;
  const things = findThings(text, [...ORDER_MATERIAL_WORDS, ...ORDER_CRAFT_WORDS]);
  return things.length > 0 && (parseAreaQty(text) !== null || containsAny(normalized, ORDER_INTENT_VERBS));
}

/** Whether the text names something that is made here, or its size. */
export const namesWork = (text: string) =>
  parseSizeText(text) !== undefined || findThings(text, [...ORDER_MATERIAL_WORDS, ...ORDER_CRAFT_WORDS]).length > 0;

/** Tells of what has been done, went wrong or is to change. */
const TOLD = /[了错坏退没改换加减]/;

/** 两面打印 counts no pieces, 两面锦旗 and 锦旗两面 do. */
export const OTHER_PIECES = new RegExp(
  String.raw`${NUMERAL}\s*(?:[条幅套盒]|面(?=[^，,\s]{0,3}旗)|面(?<=旗[^，,]{0,6})(?![打印]))`,
  "i",
);

/** Whether the text does no more than name things with their number: 易拉宝一个. */
export const namesPieces = (text: string) =>
  !TOLD.test(text) &&
  !containsAny(normalizeDraftText(text), NO_ORDER_WORDS) &&
  namesWork(text) &&
  (countsIn(text).length > 0 || OTHER_PIECES.test(text));

const METRES: Record<string, number> = { 毫米: 0.001, mm: 0.001, 厘米: 0.01, cm: 0.01, 公分: 0.01, 米: 1, m: 1 };

const SIDE = String.raw`(\d+(?:\.\d+)?)\s?`;
const UNIT = `(${Object.keys(METRES).join("|")})`;
/** The 4 of "A4×100" is no side, and what is counted is none either. */
const SIZE = new RegExp(
  String.raw`(?<![\d.]|\b[ab])${SIDE}${UNIT}?\s?[×x✕✖*乘]\s?${SIDE}(?:${UNIT}|(?!\d|\.\d|\s?[张块个份本批]))`,
  "i",
);
const SIZES = new RegExp(SIZE.source, "gi");
/** In "60×90两块" only the two counts. */
export const withoutSizes = (text: string) => text.replace(SIZES, " ");

/** Larger numbers without a unit are centimetres. */
const MOST_METRES = 30;

/** The first size in the text. */
export function parseSizeText(text: string): DraftSize | undefined {
  const [said = "", width = "", widthUnit, height = "", heightUnit] = SIZE.exec(text) ?? [];
  const usual = Math.max(Number(width), Number(height)) > MOST_METRES ? "cm" : "m";
  const inMetres = (side: string, unit = usual) => roundQty(Number(side) * (METRES[unit.toLowerCase()] ?? 1));
  // One unit serves both sides: 60×90cm.
  const sides = [inMetres(width, widthUnit ?? heightUnit), inMetres(height, heightUnit ?? widthUnit)];
  return sides.every((side) => side > 0) ? { text: said.trim(), expr: sides.join("*") } : undefined;
}

const SQUARE_METRES = "(?:平(?![面装板])|㎡|m[2²])";
const DURATION = "(?:月|星期|礼拜|小时|工作日)";

/** "12个平方" and "3个工作日" count no pieces, "50块钱" neither. */
const COPIES = new RegExp(
  String.raw`${NUMERAL}\s*(?:[张份本批]|块(?!钱)|个(?!\s*(?:${SQUARE_METRES}|${DURATION})))`,
  "gi",
);

/** The numerals in the text that count pieces. */
export const countsIn = (text: string): string[] =>
  [...joinThousands(withoutSizes(text)).matchAll(COPIES)].map(([, numeral = ""]) => numeral);

/** The largest count of pieces in the text. */
export function parseCopies(text: string): number | null {
  const counts = countsIn(text).map((numeral) =>
    /^(?:\d+|[一二两三四五六七八九])$/.test(numeral) ? (readNumeral(numeral) ?? 0) : 0,
  );
  return Math.max(0, ...counts) || null;
}

const AREA = new RegExp(String.raw`${NUMERAL}\s*个?\s*${SQUARE_METRES}`, "i");

/** The square metres that the text names. */
export const parseAreaQty = (text: string): number | null =>
  readNumeral(AREA.exec(joinThousands(text))?.[1] ?? "") || null;

const TENTHS = /(?<![\d.])(\d+|[一二两三四五六七八九])米([\d一二三四五六七八九])(?![\d.米个块张条份])/g;

/** "1米2" as "1.2米". */
const withDecimalMetres = (text: string) =>
  text.replace(TENTHS, (_, metres: string, tenths: string) => `${readNumeral(metres)}.${readNumeral(tenths)}米`);

/** Reads what is to be made, for whom and until when; `customerNames` are those that the shop knows. */
export function parseOrderText(
  typed: string,
  { customerNames = [] }: { customerNames?: readonly string[] } = {},
): ParsedOrderText {
  const text = withDecimalMetres(typed);
  const customerName = findCustomerName(text, customerNames) || extractCustomerName(text) || findServedCustomer(text);
  // 蓝图广告 is a customer and orders no blueprint.
  const order = text.replace(customerName, " ");
  const size = parseSizeText(text);
  return {
    customerName,
    dims: size ? [size] : [],
    materials: findThings(order, ORDER_MATERIAL_WORDS),
    crafts: findThings(order, ORDER_CRAFT_WORDS),
    copies: parseCopies(text),
    areaQty: parseAreaQty(text),
    delivery: parseDeliveryText(text),
    question: text.trim(),
  };
}
