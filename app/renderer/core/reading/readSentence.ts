import { mainCustomer, NUMBERED } from "./customers";
import { pastDays, WEEK } from "./days";
import { figures, pattern, UNITS } from "./figures";
import { type Contact, contactsOf, namesOf } from "./names";
import { type NameKind, type Piece, type Recogniser, readPieces } from "./pieces";
import { plainText } from "./plainText";
import { type Goods, goodsOf } from "./priceList";
import { withoutSlips } from "./slips";
import { traits } from "./traits";
import { knownWords } from "./words";

// The one place where a sentence is taken apart. Numerals, mistypes and marks are settled here.

export interface Sentence {
  typed: string;
  pieces: readonly Piece[];
  /** As it was said; empty for nobody. */
  customerName: string;
  shop: ShopWords;
  /** When it was said. */
  now: Date;
}

/** What the shop knows by name. */
export interface ShopWords {
  products?: readonly Goods[];
  customerNames?: readonly string[];
  contacts?: readonly Contact[];
  supplierNames?: readonly string[];
  colleagueNames?: readonly string[];
  accountNames?: readonly string[];
  expenseCategories?: readonly string[];
  /** Who was paid for something else than goods. */
  payeeNames?: readonly string[];
  /** What the shop has bought, by the names on its purchases. */
  boughtNames?: readonly string[];
}

/** Of one name the first counts. */
const NAMES: readonly (readonly [
  kind: NameKind,
  names: keyof Omit<ShopWords, "products" | "contacts" | "boughtNames">,
])[] = [
  ["customer", "customerNames"],
  ["supplier", "supplierNames"],
  ["colleague", "colleagueNames"],
  ["account", "accountNames"],
  ["category", "expenseCategories"],
];

const NUMBER = "(?:\\d{1,2}|[一二三四五六七八九十]{1,3})";
const DAY = `大后天|明[天日早晚]|后天|今[天日晚]|下*[本这]?个?${WEEK}[一二三四五六日天]|(?<![路街巷弄道\\d一二三四五六七八九十])(?:下个?月|[本当这]个?月|${NUMBER}\\s*月)?\\s*${NUMBER}\\s*[号日](?!字|电池|机|旗)|(?:下?个?|[本这当]个?|${NUMBER})月[底末](?=前[要取交送拿用给]|[要取送拿用])(?!前?要来?[交付结给还])|\\d{4}-\\d{1,2}-\\d{1,2}`;
/** 生意好一点 tells no hour. */
const HOUR =
  "[上下]午|中午|晌午|早上|早晨|傍晚|晚上|下班|(?!(?<=[好多少大小高低贵快慢忙旺亮暗深浅厚薄轻重粗细长短宽窄软硬])一点(?!半|钟))(?:\\d{1,2}|[一二两三四五六七八九十]{1,3})\\s*[点:](?:半|\\d\\d)?";
/** When it is to be ready; 今天来了 and 5号交房租 tell what has been. `parseDeliveryText` tells the date. */
const readyDays: Recogniser = pattern(
  `(?:${DAY}|${HOUR})(?:\\s*(?:${HOUR}|[之以]?前(?!台)|(?:[就才]?(?:[要取交送拿](?:货|到)?|来)|[做弄印]好|挂(?:出去|上|起来)|用(?=[\\s,。]|$))(?![了掉完清]|过(?![来去])|.{0,3}[费租税])))*`,
  () => ({ kind: "day" }),
);
const PERIOD = "下+个?(?:月|周|星期|礼拜)|明年";
const periods: Recogniser = pattern(PERIOD, () => ({ kind: "period" }));
const blanks: Recogniser = pattern("\\s+", () => ({ kind: "blank" }));

/** 周五 is a day on which something can be ready as well as one that has been: then it tells both. */
function daysAt(now: Date): Recogniser {
  const past = pastDays(now);
  return (text, at) => {
    const [ready, been] = [readyDays(text, at), past(text, at)];
    if (!ready || !been) return ready ?? been;
    if (ready.length < been.length) return been;
    return { ...ready, meaning: { ...been.meaning, kind: "day" } as typeof ready.meaning };
  };
}

/** Accounts have names of the shop's own, but these words tell one as well. */
const payWords: Recogniser = pattern("微信|支付宝|现金|刷卡|转账|对公", ([name = ""]) => ({
  kind: "account",
  name,
  meant: [],
}));

const SAYINGS =
  "[急丢颠挑说推]三[火落倒拣道阻]四|三番[五两]次|三天两头|三心二意|三言两语|[乱杂]七八糟|七[上嘴]八[下舌]|五花八门|十万火急|一五一十";
/** 小张打5张, 王五打5张, 三好学生用 and 急三火四的 count none, but 老王五张 does. */
const called: Recogniser = pattern(
  `[小老]张(?![的纸])|三好学生|${SAYINGS}|(?<![每老小阿])${NUMBERED}(?![${UNITS}毛元角分折联十百千万点月号天年米平])`,
  () => ({ kind: "unknown" }),
);

/** 库存够就直接开单 asks for no stock. */
const conditions: Recogniser = pattern("(?:库存|仓库|现货)[^,。\\d]{0,3}[购够足有][^,。\\d]{0,3}就", () => ({
  kind: "unknown",
}));

const LATIN = /[a-z][a-z\d]*/gi;
/** The words keep the capital letters in which they were typed. */
const asTyped = (plain: string, typed: string) =>
  plain.replace(LATIN, (word) => typed.match(LATIN)?.find((each) => each.toLowerCase() === word) ?? word);

/** Each clause is read anew, and the names of a shop are many. */
const known = new WeakMap<ShopWords, readonly Recogniser[]>();
function namesIn(shop: ShopWords): readonly Recogniser[] {
  const before = known.get(shop);
  if (before) return before;
  const names = NAMES.map(([kind, key]) => namesOf(shop[key] ?? [], kind));
  const words = [...names, contactsOf(shop.contacts ?? []), goodsOf(shop.products ?? [])];
  known.set(shop, words);
  return words;
}

/** All that the shop knows words for. */
const wordsOf = (shop: ShopWords, now: Date): Recogniser[] => [
  ...[blanks, daysAt(now), periods, ...traits, ...figures, knownWords],
  ...[...namesIn(shop), called, conditions],
];

/** A plain text in pieces, with what was taken back in it. */
export const readWords = (plain: string, shop: ShopWords, now = new Date()) => readPieces(plain, wordsOf(shop, now));

/** What was read within a minute, by the words of the shop: whoever answers reads each clause many times. */
const lately = new WeakMap<ShopWords, { minute: number; read: Map<string, Sentence> }>();
function readLately(shop: ShopWords, now: Date): Map<string, Sentence> {
  const minute = Math.floor(now.getTime() / 60_000);
  const last = lately.get(shop);
  if (last?.minute === minute) return last.read;
  const read = new Map<string, Sentence>();
  lately.set(shop, { minute, read });
  return read;
}

/** `ownWords` are those that only some sentences hold. What somebody took back while saying it is no part of the sentence. */
export function readSentence(
  said: string,
  shop: ShopWords = {},
  now = new Date(),
  ownWords: readonly Recogniser[] = [],
): Sentence {
  const before = readLately(shop, now);
  const known = ownWords.length === 0 ? before.get(said) : undefined;
  if (known) return known;
  const sentence = readAnew(said, shop, now, ownWords);
  if (ownWords.length === 0) before.set(said, sentence);
  return sentence;
}

function readAnew(said: string, shop: ShopWords, now: Date, ownWords: readonly Recogniser[]): Sentence {
  const recognisers = wordsOf(shop, now);
  const plain = plainText(said);
  const meant = withoutSlips(plain, (part) => readPieces(part, [payWords, ...recognisers]));
  const typed = meant === plain ? said : asTyped(meant, said);
  const pieces = readPieces(meant, [...ownWords, ...recognisers]);
  return { typed, pieces, customerName: mainCustomer(pieces), shop, now };
}

/**
 * What was said before with what corrects it now: 启明小学还了800 and then 说错了，是启明中学. Null where nothing of it is said
 * anew.
 */
export function saidAnew(before: string, said: string, shop: ShopWords): string | null {
  const whole = `${before}，${said}`;
  const { typed } = readSentence(whole, shop);
  return typed === whole || typed.toLowerCase().startsWith(plainText(before)) ? null : typed;
}
