import { roundMoney, roundQty } from "../basics/numbers";
import { readNumeral, WRITTEN_NUMBER } from "../basics/numerals";
import { unitsOfSides } from "../sizes";
import type { Meaning, Recogniser } from "./pieces";

// Numbers with what they count or measure.

const METRES: Readonly<Record<string, number>> = {
  毫米: 0.001,
  mm: 0.001,
  厘米: 0.01,
  cm: 0.01,
  公分: 0.01,
  分米: 0.1,
  米: 1,
  m: 1,
};
/** What people count things by. 块 counts yuan as well: that depends on who reads it. */
export const UNITS = "张份本批块个条套盒面幅页包箱支台只件根卷桶瓶册枚把顶副对组片扇令袋位家单项笔";
/** What has a price each; everyday life is paid by the 人, 趟 or 天 as well. 100/双面 is none. */
const EACH = `(?:[${UNITS}人天趟次顿瓶桶斤杯碗桌车]|双(?!面))`;
/** 8块一米, 每平方米25 */
const PER = `(?:${EACH}|米|平(?:方米?|米)?)`;
/** 200支付宝 and 200包邮 tell amounts, and 手提袋500 台历20 counts no 台, nor 3.12 面包 a 面. */
const NO_UNIT = "(?!支付|包邮|台[式历签]|对[公联吧吗不]|条幅|单[页据]|册子|扇子|家谱|面[包粉馆食])";
/** Without a unit longer ones are centimetres. */
const MOST_METRES = 30;

export const NUMBER = `(${WRITTEN_NUMBER})`;
export const YUAN = "(?:元|块钱?|圆)";
/** 热烈庆祝 开业三周年: what is written on something may hold blanks, until a number, a day or how it is paid follows. */
export const LINE = String.raw`[^\s,，。;；](?:(?!\s+(?:\d|[今明后]天|[上下]午|微信|现金))[^,，。;；]){2,40}`;
const LENGTH_UNIT = "毫米|mm|厘米|cm|公分|分米|米|m(?![a-z²2])";
const DIGIT = "[一二三四五六七八九]";
/** 班长一起付 tells no length. */
const LAST_DIGIT = `(?!一[起会次直样共])${DIGIT}(?!\\s?[${UNITS}百千])`;
/** 八十乘一百二三块 are three of them. */
const SPOKEN_SIDE = `(?:[两一二三四五六七八九]百零?)?(?:${DIGIT}?十(?:${LAST_DIGIT})?|${LAST_DIGIT}|(?<=百)|两)`;
/** 1米2 is 1.2米 and 三米半 3.5米, as is 一米二 in 一米二6块, but 3米2条 are two of them, and 十二米七十公分 has two sides. */
const SIDE = String.raw`(\d+(?:\.\d+)?|${SPOKEN_SIDE})(?:\s?(${LENGTH_UNIT})((?<=米)(?:\d(?![\d.])|${DIGIT}|半(?!天))(?![十百千]|\s?[${UNITS}元米公厘毫]))?)?`;
/** What stands behind a number that is no money. */
export const COUNTED = String.raw`\s*${NO_UNIT}(?:[${UNITS.replace("块", "")}米平毛角半号日年天宽高]|月(?!底)|公分|厘|[cm]?m|[×x*乘]|\d|[多来几][${UNITS}])`;

/** Not a number where it can be read in two ways: 三四百. */
const numberOf = (written = "") => (written === "" ? 0 : (readNumeral(written) ?? Number.NaN));

function metres(figure = "", unit: string | undefined, tenths: string | undefined, usual: string): number {
  const part = tenths === "半" ? 5 : numberOf(tenths);
  return roundQty((numberOf(figure) + part / 10) * (METRES[unit ?? usual] ?? 1));
}

type Parts = readonly (string | undefined)[];
type Read = (parts: Parts, rest: string) => Meaning | undefined;

/** The 100 of 5×100张 counts. */
const IS_COUNTED = /^(?:\.?\d|\s?[张块个份本批页])/;

const FEWEST_CENTIMETRES = 5;

/** One unit serves both sides, as in 60×90cm; but 1米2乘80 is no strip of 80 metres, and 1.5乘80公分 is none of 1.5 cm. */
function sharedUnit(unit: string | undefined, figure = "", other = ""): string | undefined {
  const [own, others] = [numberOf(figure), numberOf(other)];
  if (METRES[unit ?? ""] === 1 && own >= MOST_METRES) return "cm";
  return METRES[unit ?? ""] === 0.01 && own < FEWEST_CENTIMETRES && others >= MOST_METRES ? "m" : unit;
}

function readSize(parts: Parts, rest: string): Meaning | undefined {
  const [, width, widthUnit, widthTenths, height, heightUnit, heightTenths] = parts;
  if (!heightUnit && IS_COUNTED.test(rest)) return undefined;
  const numbers = [numberOf(width), numberOf(height)] as const;
  const [usual] = unitsOfSides(...numbers);
  const sides = [
    metres(width, widthUnit ?? sharedUnit(heightUnit, width, height), widthTenths, usual),
    metres(height, heightUnit ?? sharedUnit(widthUnit, height, width), heightTenths, usual),
  ] as const;
  if (!sides.every((side) => side > 0)) return undefined;
  return { kind: "size", sides, ...(!widthUnit && !heightUnit && { bare: numbers }) };
}

/** What is round is cut out of a square. */
const readSquare: Read = ([, ...side]) => readSize(["", ...side, ...side], "");

function readLength([, before, figure, unit, tenths, behind]: Parts): Meaning | undefined {
  const label = before || behind;
  if (!unit && !label) return undefined;
  const value = metres(figure, unit, tenths, numberOf(figure) > MOST_METRES ? "cm" : "m");
  if (!(value > 0)) return undefined;
  return { kind: "length", value, isWidth: label === "宽", ...(!unit && { bare: numberOf(figure) }) };
}

/** 九折, 95折, 八五折 */
function readRate([, figure = ""]: Parts): Meaning | undefined {
  const digits = figure.replace(/[一二三四五六七八九]/g, (digit) => String(numberOf(digit)));
  const value = Number(digits) < 10 ? Number(digits) * 10 : Number(digits);
  return value > 0 && value <= 100 ? { kind: "rate", value } : undefined;
}

/** 一块5块 are five for one. */
const TENTH = "([\\d一二两三四五六七八九](?!块))";
/** The 5 of 23块5给我 is half a yuan, but 2块5米 is a length, and 20块一起 a sum of yuan. */
const PRICE_END = String.raw`(?=\s|(?!${COUNTED}|[十百千万点折寸层楼手金]|(?<=一)[^\s\d,，。;；、一每吧了])|$)`;
/** 1块2, 1块2毛5 */
const YUAN_AND_CENTS = `${NUMBER}块${TENTH}(?:[毛角]${TENTH}?分?钱?)?${PRICE_END}`;

const readYuan = ([, yuan, tenths, hundredths]: Parts) => ({
  kind: "money" as const,
  role: "amount" as const,
  value: roundMoney(numberOf(yuan) + numberOf(tenths) / 10 + numberOf(hundredths) / 100),
});
const readPrice = (parts: Parts): Meaning => ({ ...readYuan(parts), role: "price" });

/** 每个说好十二元, 一张收五毛 */
const COMES_TO = "\\s*(?:[说讲谈]好了?|[按是算收])*\\s*";

/** 单价三块五, 他们的协议价是三块五 */
const UNIT_PRICE = "(?:[单售]|协议|合同|约定)价";

const DEPOSIT = "定金|订金|押金";
/** 300现金定金, 300块微信的定金 */
const OF_DEPOSIT = `的?(?:现金|微信|支付宝|转账)?的?(?:${DEPOSIT})`;
const PAID = `(?:已经?付了?|[先预]付了?|先?[付交收押](?:过?了|过)|[已预]收|(?:${DEPOSIT})(?:已经)?(?:[付交收给]过?了?)?)(?:${DEPOSIT})?(?!一(?:部分|[半点些]))`;
const money =
  (role: Extract<Meaning, { kind: "money" }>["role"]) =>
  (parts: Parts): Meaning => ({
    kind: "money",
    role,
    value: numberOf(parts[1]),
  });

const SUM_OF_LIST = `(?:${WRITTEN_NUMBER}块${TENTH.replace("(", "(?:")}?|${WRITTEN_NUMBER}元?)`;
/** 快递三笔，12，8块5，15 are 35.50 in all. */
function readSums([list = "", times]: Parts): Meaning | undefined {
  const sums = list.split(/[,、和\s]+/).map((sum) => {
    const [, yuan, tenths] = /^(.+?)(?:块(.?)|元)?$/.exec(sum) ?? [];
    return numberOf(yuan) + numberOf(tenths) / 10;
  });
  const value = roundMoney(sums.reduce((total, sum) => total + sum, 0));
  return sums.length === numberOf(times) ? { kind: "money", role: "amount", value } : undefined;
}

/** 打印社三个字: so many characters stand before their number. 水晶字做一共六个字 only counts them. */
function readCharacters([, value = "", count]: Parts): Meaning | undefined {
  return value.length === numberOf(count) && !/字|共/.test(value) ? { kind: "wording", value } : undefined;
}

/** Of figures of the same length the first rule counts. */
const RULES: readonly (readonly [pattern: string, read: Read])[] = [
  [String.raw`${SIDE}\s?[×x✕✖*乘]\s?${SIDE}`, readSize],
  // 3米 20米的, but 条幅 8米 6米各一条 are two.
  [String.raw`${SIDE}(?<=米\S?)\s+${SIDE}(?<=米\S?)(?=的|\s*${WRITTEN_NUMBER}[块张幅面])(?<![条横]幅.*)`, readSize],
  [String.raw`${SIDE}\s?(?:见方|的?正方形?)`, readSquare],
  [`直径${SIDE}`, readSquare],
  [
    // 25一平 and 十二一平 are prices.
    String.raw`(?!(?:\d+(?:\.\d+)?|[一二两三四五六七八九十百]*[二两三四五六七八九])一)${NUMBER}\s*(?:个(半)?)?\s*(?:平方米?|平米|㎡|m[2²]|平(?![面装板安台方]))(半)?`,
    ([, figure, before, half = before]) => ({ kind: "area", value: numberOf(figure) + (half ? 0.5 : 0) }),
  ],
  ["半个?(?:平方米?|平米|平(?![面装板安台方]))", () => ({ kind: "area", value: 0.5 })],
  // 长8米高1米2 and 8米长1米2高
  [String.raw`(?!高一[些点])([长宽高])(?:度[要得改换成到]*)?(?:[都是为有]|大?约)*\s?${SIDE}`, readLength],
  [String.raw`()${SIDE}(?:\s?([长宽高]))?`, readLength],
  [String.raw`(?:(?:打|按|给)\s*)?(\d+(?:\.\d+)?|[一二三四五六七八九]{1,2})\s*折(?![页叠扣])`, readRate],
  // Somebody's deposit, or what one piece is to cost.
  [`${PAID}\\s*${YUAN_AND_CENTS}`, (parts) => ({ ...readYuan(parts), role: "paid" }) as Meaning],
  [String.raw`${PAID}\s*${NUMBER}(?!${COUNTED}|[样种]|成(?!交))\s*${YUAN}?(?:${OF_DEPOSIT})?`, money("paid")],
  [String.raw`${NUMBER}\s*${YUAN}?${OF_DEPOSIT}`, money("paid")],
  [String.raw`(?:${UNIT_PRICE}|[一每]${PER})${COMES_TO}${YUAN_AND_CENTS}`, readPrice],
  // 一张五毛
  [String.raw`(?:${UNIT_PRICE}|[一每]${PER})${COMES_TO}()${TENTH}[毛角](?:${TENTH}分?)?钱?`, readPrice],
  // 1块2一张, 5毛一张
  [
    String.raw`(?:按\s*)?${NUMBER}块${TENTH}(?:[毛角]${TENTH}?分?钱?)?\s*(?:[一每]|/)${PER}(?!\d|${DIGIT}?\s?[乘×x*])`,
    readPrice,
  ],
  // 按四毛五算
  [`按()${TENTH}[毛角](?:${TENTH}分?)?(?=[算收])`, readPrice],
  [`按${NUMBER}块${TENTH}${PRICE_END}`, readPrice],
  [
    String.raw`${NUMBER}分钱?\s*(?:[一每]|/)[${UNITS}](?!\d)|[一每][${UNITS}]\s*${NUMBER}分(?:钱|(?=[\s,。]|$))`,
    ([, cents, behind]) => readPrice(["", "", "", cents ?? behind]),
  ],
  [String.raw`(?:按\s*)?()${TENTH}[毛角](?:${TENTH}分?)?钱?\s*(?:[一每]|/)${PER}(?!\d)`, readPrice],
  // 每条一样长 tells no price.
  [String.raw`(?:${UNIT_PRICE}|每${PER})${COMES_TO}(?!一[样起共直])${NUMBER}(?!${COUNTED})\s*${YUAN}?`, money("price")],
  // 一块八 is 1.80, but 一块35 costs 35 each.
  [
    // 一个80的 is that wide, and 一张60 80的 as large.
    `一(?!笔|块${TENTH.replace("(", "(?:")}${PRICE_END})(?:个?人[发给补]了?|${PER}(?:[说讲谈]好了?|[按算收])?)${NUMBER}(?:${YUAN}|${PRICE_END}(?!\\s?\\d*的))`,
    money("price"),
  ],
  [
    String.raw`(?:总价(?:[压降]到|改[成为])?|一口价|打包价?|(?:一共|总共|一起|整单)[就只]?[收给算按])\s*[按是算]?\s*(?!一[下起共块])${NUMBER}(?!${COUNTED})\s*${YUAN}?`,
    money("total"),
  ],
  // 水电12 结构9 一套 tells no price.
  [
    // 二十块，每块十八 and 两套 每套九十 tell the price behind it.
    String.raw`(?:按\s*)?${NUMBER}(?:\s*${YUAN}\s*|\s*(?=/)|)(?:[一每]|/|(?<=[元钱圆]\s*)1)\s*${PER}(?!\d|${DIGIT}?\s?[乘×x*])(?<!每${PER}(?=${COMES_TO}${NUMBER}(?!${COUNTED})))`,
    money("price"),
  ],
  // 十八一本 is no number of books, as 二十一本 is; but 按二十一本 tells a price.
  [`([一二两三四五六七八九十百]*[二两三四五六七八九])一${PER}`, money("price")],
  [`[按算]([一二两三四五六七八九十百]+)一(?:[${UNITS}米]|平(?:方米?|米)?)`, money("price")],
  [String.raw`按\s*${NUMBER}\s*(?:${YUAN}|(?=[算收]))`, money("price")],
  [
    String.raw`[¥￥]\s*${NUMBER}|${NUMBER}\s*(?:元|块钱|圆)`,
    ([, sign, figure]) => ({ kind: "money", role: "amount", value: numberOf(sign ?? figure) }),
  ],
  [
    `(?=[\\d一二三四五六七八九十])(?<=${NUMBER}[笔趟次回][^\\s,。;\\d]{0,5}[\\s,:是]*)${SUM_OF_LIST}(?:[\\s,、和]+${SUM_OF_LIST})+(?![\\d${UNITS}])`,
    readSums,
  ],
  [YUAN_AND_CENTS, readYuan],
  // 193块28, but 20块15个 and 一块35 are others.
  [String.raw`(\d{3,}|\d{2}(?=块\d\d(?:元|$|[\s,，。]|给|付|转)))块(\d)(\d)(?!\d|${COUNTED})`, readYuan],
  // 两毛5
  [`()${TENTH}[毛角](?:${TENTH}分?)?`, readYuan],
  // 降5分, but 5分钟 and 三分之一
  [`()()${TENTH}分钱?(?![钟之])`, readYuan],
  [
    String.raw`[每一1](?:[份本套册沓摞]|个(?=\s*\d+页))(?:各?[是有共约就才只都]|大[概约]|各)*\s*${NUMBER}\s*([页张面]|p(?![a-z]))`,
    ([, figure, unit]) => ({ kind: "pages", value: numberOf(figure), areSheets: unit === "张" }),
  ],
  [`${NUMBER}${NO_UNIT}[对双](?![面黑彩])`, ([, pairs]) => ({ kind: "count", value: numberOf(pairs) * 2, unit: "个" })],
  [`${NUMBER}打(?=$|[\\s,。!])`, ([, dozens]) => ({ kind: "count", value: numberOf(dozens) * 12, unit: "个" })],
  // 25张一套，共3套
  [
    String.raw`${NUMBER}\s*([页张面])纸?一[份本套册]`,
    ([, figure, unit]) => ({ kind: "pages", value: numberOf(figure), areSheets: unit === "张" }),
  ],
  ["[仨俩](?![人口])", ([said]) => ({ kind: "count", value: said === "仨" ? 3 : 2, unit: "个" })],
  ["不[要收]钱|免费|白送", () => ({ kind: "rate", value: 0 })],
  [
    String.raw`(?:一式)?${NUMBER}\s*${NO_UNIT}([${UNITS}]|p(?![a-z]))(半(?=[\s,。;]|$))?`,
    ([, figure, unit = "", half]) => ({
      kind: "count",
      value: numberOf(figure) + (half ? 0.5 : 0),
      unit: unit === "p" ? "页" : unit,
    }),
  ],
  [`一式${NUMBER}联`, ([, figure]) => ({ kind: "count", value: numberOf(figure), unit: "份" })],
  // 2k张, 1w张
  [
    `(\\d+(?:\\.\\d+)?)([kw])\\s*([${UNITS}])`,
    ([, figure, thousands, unit = ""]) => ({
      kind: "count",
      value: roundQty(numberOf(figure) * (thousands === "k" ? 1000 : 10_000)),
      unit,
    }),
  ],
  [
    "(\\d+(?:\\.\\d+)?)([kw])(?![a-z\\d])",
    ([, figure, thousands]) => ({ kind: "number", value: numberOf(figure) * (thousands === "k" ? 1000 : 10_000) }),
  ],
  [
    String.raw`${NUMBER}\s*(?:个?(?:月(?![底初末])|(?:星期|礼拜)(?![一二三四五六日天])|小时|工作日)|天|周?年|分钟)`,
    () => ({ kind: "period" }),
  ],
  // 三正两副, 正本1本、副本4本, 正1副4: the copies of a tender.
  [
    `(?:${NUMBER}[本份套册]?正本?|正本?${NUMBER}[本份套册]?)[\\s,、]*(?:${NUMBER}[本份套册]?副本?|副本?${NUMBER}[本份套册]?)`,
    ([, ...copies]) => ({ kind: "count", value: copies.reduce((sum, each) => sum + numberOf(each), 0), unit: "本" }),
  ],
  // 打好以后装订成一本
  ["[好完]了?[以之]后|(?<=[好完]了?)[以之]后", () => ({ kind: "filler" })],
  // 过塑以后3块一张 changes a price; 三天以后 is a day.
  ["(?<![天周月点号日时])(?:以后|今后|往后)", () => ({ kind: "deed", deed: "change" })],
  [
    String.raw`(?<=(?:[字写印幅旗牌匾板布]|内容)\s*(?:[做是为上:]|内容)?\s*)["“「『]([^"”」』]{1,40})["”」』](?:\s*${NUMBER}个?大?字)?`,
    ([, value = ""]) => ({ kind: "wording", value }),
  ],
  [String.raw`["“「『]?([\u4e00-\u9fa5]{2,16})["”」』]?\s*${NUMBER}个?大?字`, readCharacters],
  [
    `第${NUMBER}[大多高]?(?:[${UNITS}行样名]|(?=[是的呢]|$))`,
    ([, figure]) => ({ kind: "place", value: numberOf(figure) }),
  ],
  // 多两盒, 再添一盒, 少一盒
  [String.raw`[多添][印打做要来拿取订]?(?=[俩仨]|${NUMBER}\s*[${UNITS}])`, () => ({ kind: "link", link: "more" })],
  // +信封200个 and 再+两盒 behind a draft
  [String.raw`(?<=^\s*(?:再|还要?|另外)?\s*)\+`, () => ({ kind: "link", link: "more" })],
  [String.raw`少[印打做要来拿取订]?(?=${NUMBER}\s*[${UNITS}])`, () => ({ kind: "deed", deed: "lower" })],
  // 写 热烈庆祝开业三周年
  [
    `(?<=(?:写上?|印上|内容是?)[\\s:]+)(?!\\S*\\d[个张盒本套面条块](?:[、,，。;；]|$))${LINE}`,
    ([value = ""]) => ({ kind: "wording", value }),
  ],
  // 算了，不做了; but 工资算了吗
  ["(?<![打计核结])算了(?=吧?(?:[\\s,，。!]|不[要做印]|$))", () => ({ kind: "deed", deed: "remove" })],
  // 什么纸都行, 用什么布还没有定, 材料你们看着办: what is left open asks for nothing.
  [
    "(?:[用要做选是]?(?:什么|啥|哪种)[^\\s,。;?]{0,4}?|材[料质]|颜色|字体|[版样款]式|内容|尺寸|大小|(?<=^|[\\s,。;])[纸布字])" +
      "(?:都(?:[行成]|可以)|随便|(?:还|都|也|暂时)*没有?(?:定|选|想|确定|说)(?:下来?|好|出来)?(?=[\\s,。;]|$)|[让由]?(?:[你您我]们?|咱们?|店里)(?:来|看着)?[定办选挑])",
    () => ({ kind: "unknown" }),
  ],
  // 结清了没 asks.
  [
    "(?<=[了过])没有?(?=[啊呀哦呢嘛噢\\s?？。!！]*$)|(?<=满[^,，。;]{1,6})没有?(?=[\\s,，。?？]|$)",
    () => ({ kind: "asks" }),
  ],
  ["还(?=[是按要做用])", () => ({ kind: "filler" })],
  // 开在一张单子上, and behind a draft 和名片放同一张单里
  [
    String.raw`(?:(?<=^|[\s,。;])[和跟与][^\s,。;\d一二两三四五六七八九十]{1,6})?[开写记放算]?[在到]?同?一[张个]?单子?[上里]`,
    () => ({ kind: "filler" }),
  ],
  // 再开一张单子, 下了个单; 做单面的 orders none.
  [
    "(?:再|另|想|刚刚?)?(?:[开下接记拟补来做]了?(?:一下?|新的?|张|个)*(?:单子?|活儿?)|新的?一单|另一单|再[开下来做]一?[张单个]新的)(?![页双面价据号独])",
    () => ({ kind: "deed", deed: "order" }),
  ],
  // 名片快发完了，再印十盒: why it is ordered.
  [
    "(?:快要?|已经|都|就)*(?:[用发送派领](?:完|光)|没)了(?=[,。][^,。]{0,8}[再又][^,。]{0,3}[印做打来要拿])",
    () => ({ kind: "filler" }),
  ],
  ["一半", () => ({ kind: "rate", value: 50 })],
  [`每[${UNITS}]|${NUMBER}(?:遍|次|趟|回(?![来去家收程]))`, () => ({ kind: "filler" })],
  // Orders, telephones, machines such as HP803, and rooms from 301到310; but ppt30页 has pages.
  [
    String.raw`1\d{10}(?!\d)|\d+\s*[到至]\s*\d+(?!${COUNTED})|(?!kt\d|[a-z]{2,}\d+[页张份本])[a-z]+-?\d[\da-z]*|\d+[a-z][\da-z]*`,
    () => ({ kind: "code" }),
  ],
  // 十来个 and 二十多张 are no numbers to work with, and 157的 tells what something is.
  [`${NUMBER}[来多几][${UNITS}]`, () => ({ kind: "unknown" })],
  ["(?<![付结还清给交]了)\\d{2,}(?=的(?!.{0,4}[费款钱租税金]))", () => ({ kind: "code" })],
  // How many designs there are only the customer knows, and 两寸 is no number of photographs.
  [`(?!一样)${NUMBER}[种款寸期样]`, () => ({ kind: "unknown" })],
  // 万能胶 and 百货 are names, and 零头 is no figure.
  [`(?![百千万]|零[头钱用售散碎食件])${NUMBER}`, ([, figure]) => ({ kind: "number", value: numberOf(figure) })],
  // 3号机 and 五号电池
  [`${NUMBER}号`, () => ({ kind: "code" })],
];

/** What a pattern finds at exactly this place. */
export const pattern = (source: string, read: Read): Recogniser => {
  const sticky = new RegExp(source, "y");
  return (text, at) => {
    sticky.lastIndex = at;
    const parts = sticky.exec(text);
    if (!parts) return undefined;
    const { length } = parts[0];
    const meaning = read(parts, text.slice(at + length));
    const isUnclear = meaning && "value" in meaning && Number.isNaN(meaning.value);
    return meaning && { length, meaning: isUnclear ? { kind: "unknown" } : meaning };
  };
};

export const figures: readonly Recogniser[] = RULES.map(([source, read]) => pattern(source, read));
/** Sizes and lengths, which stand in the names of products as well. */
export const measures: readonly Recogniser[] = RULES.filter(([, read]) => read === readSize || read === readLength).map(
  ([source, read]) => pattern(source, read),
);
