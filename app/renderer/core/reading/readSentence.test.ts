/*
 * Checks with tables of Chinese shop sentences how text is taken apart. Sentences go through
 * `readSentence`, which makes them plain, drops what was taken back and cuts the rest into pieces;
 * these are boiled down to short strings that a row can state. `withMarks` is tested by itself,
 * and a last test holds the small words against the characters that carry meaning.
 */
import { expect, test } from "vitest";
import { buildCatalogProducts } from "../catalog";
import type { Piece } from "./pieces";
import { withMarks } from "./plainText";
import { readSentence } from "./readSentence";
import { SMALL_WORDS, TELLING_CHARACTERS } from "./smallWords.data";

/**
 * Recognisers are kept by the shop object, so sharing this one builds them once, and names changed
 * after the first reading would go unseen. 蓝图广告 also holds 蓝图, yet 晒蓝图20张 must name no customer.
 */
const SHOP = {
  products: buildCatalogProducts(),
  customerNames: ["启明小学", "蓝图广告"],
  contacts: [{ name: "老徐", kind: "customer" as const, of: "蓝图广告" }],
  supplierNames: ["恒丰纸业"],
};

/** What a piece says, in short; nothing for what only joins others. */
function brief(piece: Piece): string | [] {
  switch (piece.kind) {
    case "size":
      return piece.sides.join("*");
    case "count":
      return `${piece.value}${piece.unit}`;
    case "trait":
    case "wording":
      return piece.value;
    case "goods":
      return piece.word;
    case "customer":
    case "supplier":
      return `${piece.kind} ${piece.name}`;
    case "deed":
      return piece.deed;
    case "unknown":
      return `? ${piece.text}`;
    case "money":
      return `${piece.role} ${piece.value}`;
    case "filler":
    case "blank":
    case "link":
      // An empty list vanishes in `flatMap`, where an empty string would leave a stray comma.
      return [];
    default:
      return "value" in piece ? `${piece.kind} ${piece.value}` : piece.kind;
  }
}

/**
 * Reads by today's clock, so a day or period is shown by its kind alone and no date gets into a
 * row.
 */
const read = (text: string) => readSentence(text, SHOP).pieces.flatMap(brief).join(", ");

// Sums in words are worked out first: 叁佰贰拾元零伍分整 is 320 + 0/10 + 5/100 = 320.05.
test.each([
  // sizes: larger numbers without a unit are centimetres
  ["1.2米×2.4米", "1.2*2.4"],
  ["120×60", "1.2*0.6"],
  ["20×30", "20*30"],
  ["1200mm×600mm", "1.2*0.6"],
  ["60×90cm", "0.6*0.9"],
  ["120公分 乘 2米", "1.2*2"],
  ["1米2乘2米4两块", "1.2*2.4, 2块"],
  ["60×90 2块", "0.6*0.9, 2块"],
  ["5×100张", "number 5, 100张"],
  ["70公分宽 8米", "length 0.7, length 8"],
  // what is counted, however it is written
  ["A4 5 千张", "A4, 5000张"],
  ["Ａ４ ５００张", "A4, 500张"],
  ["A4二十张", "A4, 20张"],
  ["1,200张", "1200张"],
  ["326一共3个", "number 326, 3个"],
  ["三四百张名片", "? 三四百张, 名片"],
  ["12个平方", "area 12"],
  ["3个工作日", "period"],
  ["四个钟头", "period"],
  ["3.12 面包车加油300", "period, ? 包车, buy, number 300"],
  ["每本200页", "pages 200"],
  ["每本两百多张", "? 两百多张"],
  // money
  ["已付200", "paid 200"],
  ["200元定金", "paid 200"],
  ["付过了300", "paid 300"],
  ["15块一本", "price 15"],
  ["两毛5一张", "price 0.25"],
  ["一张五毛", "price 0.5"],
  ["每个说好十二元", "price 12"],
  ["每盒三十五元五角", "price 35.5"],
  ["每个伍元贰角", "price 5.2"],
  ["叁佰贰拾元零伍分整", "amount 320.05"],
  ["协议价是三块五", "price 3.5"],
  ["两打", "24个"],
  ["32元1盒", "price 32"],
  ["一共收80", "total 80"],
  ["60/㎡", "price 60"],
  ["水晶字 打印社三个字", "水晶字, 打印社"],
  ["水晶字做一共六个字", "水晶字, make, 6个, ? 字"],
  ["12块5", "amount 12.5"],
  ["八五折", "rate 85"],
  // names, the longest first
  ["老徐要2盒", "customer 蓝图广告, make, 2盒"],
  ["给启明小学做户外KT板", "customer 启明小学, make, 户外, kt板"],
  ["晒蓝图20张", "make, 蓝图, 20张"],
  ["恒丰纸业的5mm雪弗板", "supplier 恒丰纸业, 5, 雪弗板"],
  ["木底奖牌", "木底, 奖牌"],
  ["A4铜版纸彩打", "A4, 铜版纸, 彩色"],
  ["聘书50本", "? 聘书, 50本"],
  ["急三火四的，2份", "? 急三火四, 2份"],
  ["名片3盒还是4盒来着，哦，4盒", "名片, 4盒"],
  ["库存够就开单", "? 库存够就, order"],
  ["买HP803墨盒", "buy, code, ? 墨"],
])("%s is read as %s", (text, pieces) => {
  expect(read(text)).toBe(pieces);
});

test("names tell whom they can mean, and days when it was", () => {
  const shop = {
    customerNames: ["启明小学", "启明中学", "蓝天设计院"],
    colleagueNames: ["小李"],
    accountNames: ["现金抽屉"],
    expenseCategories: ["水电费", "员工工资"],
  };
  // Months count from 0, so this is Sunday, 5 January 2025: 上个月 reaches into the year before, and
  // 周五 is the Friday two days earlier.
  const told = (text: string) =>
    readSentence(text, shop, new Date(2025, 0, 5)).pieces.flatMap((piece) =>
      "meant" in piece ? `${piece.kind} ${piece.meant.join("|")}` : "range" in piece ? Object.values(piece.range!) : [],
    );
  expect(told("启明上个月")).toEqual(["customer 启明小学|启明中学", "2024-12-01", "2024-12-31"]);
  expect(told("周五启明小学")).toEqual(["2025-01-03", "2025-01-03", "customer 启明小学"]);
  expect(told("兰天设计院和小李的工资")).toEqual(["customer 蓝天设计院", "colleague 小李", "category 员工工资"]);
  // There is no 30 February, so that piece has no `range` and adds nothing.
  expect(told("水电从现金抽屉付，2月30日")).toEqual(["category 水电费", "account 现金抽屉"]);
});

test.each([
  ["张伟打印", "customer 张伟"],
  ["张伟峰打印", ""],
  ["一中的李主任打印", "customer 第一中学"],
  ["二小的李主任打印", ""],
  ["海棠书店的李主任打印", ""],
  ["开培训班的李主任打印", "customer 第一中学"],
  ["小张打5张", ""],
  ["老张打5张", "customer 老张"],
  ["海棠打印", "customer 海棠"],
  ["海棠超市打印", ""],
])("%s names nobody else than %s", (text, named) => {
  const contacts = [{ name: "李主任", kind: "customer", of: "第一中学" }] as const;
  const { pieces } = readSentence(text, { customerNames: ["张伟", "第一中学", "老张", "海棠印务"], contacts });
  // A shortened name stays as it was said, 海棠 for 海棠印务, while a contact gives the customer behind
  // him. A second customer would show after a comma.
  expect(pieces.flatMap((piece) => (piece.kind === "customer" ? `customer ${piece.name}` : [])).join()).toBe(named);
});

// Blanks become commas only if one part has 8 characters or the whole averages 5 a part. 启明小学 海报5张
// 明天要 has parts of 4, 4 and 3, and 13 characters are fewer than 3 × 5, so it stays.
test.each([
  ["老板娘，嗯那个，海报5张哈", "海报5张"],
  ["昨天租车用了四百五 保险另外交了六十", "昨天租车用了四百五，保险另外交了六十"],
  ["启明小学 海报5张 明天要", "启明小学 海报5张 明天要"],
  ["给滨江社区做KT板60×90 2块 明天要", "给滨江社区做KT板60×90 2块，明天要"],
  ["老徐问 背胶90 200的一张多少钱", "老徐问，背胶90 200的一张多少钱"],
  ["帮我看哈，谢谢啦", "帮我看哈"],
  ["算了 要10张", "算了，要10张"],
  ["高园长 9:42\n小林早上好呀 做胸牌80个", "高园长\n 做胸牌80个"],
  ["郭工：小陈在吗 海报5张", "郭工 海报5张"],
  ["小李在吗", "小李在吗"],
  ["谢谢", "谢谢"],
  ["画册五十本，星期五来拿，请问可以开了吗", "画册五十本，星期五来拿"],
  ["名片以后卖三十五了，请问怎么改", "名片以后卖三十五了，请问怎么改"],
])("%s is taken as %s", (typed, said) => {
  expect(withMarks(typed)).toBe(said);
});

test("no small word changes what is meant", () => {
  const isTelling = (word: string) => [...word].some((character) => TELLING_CHARACTERS.includes(character));
  // Comparing with an empty list, and not a count, makes a failure show the offending words.
  expect(SMALL_WORDS.filter(isTelling)).toEqual([]);
});
