import { FIRST_DAY, formatDate } from "../../../core/basics/dates";
import { readNumeral } from "../../../core/basics/numerals";
import { rememberEach } from "../../../core/basics/rememberEach";
import { SURNAMES } from "../../../core/reading/customers";
import { findDateRange } from "../../../core/reading/days";
import { UNITS } from "../../../core/reading/figures";
import { isHeardAs } from "../../../core/reading/learnt/roles";
import { isCommonWord, namesOf } from "../../../core/reading/names";
import {
  endOf,
  isA,
  type Meaning,
  type NameKind,
  type Piece,
  type PieceOf,
  type Recogniser,
  readPieces,
  textOf,
} from "../../../core/reading/pieces";
import type { Sentence, ShopWords } from "../../../core/reading/readSentence";
import { ASKING_TAGS, SMALL_CHARACTERS, SMALL_WORDS } from "../../../core/reading/smallWords.data";
import { type Asked, QUESTION_PATTERNS, QUESTION_WORDS } from "./questionWords.data";

// The pieces of a sentence with the words of questions among them.

export type Name = PieceOf<NameKind>;
export type Figure = PieceOf<"count" | "number" | "money" | "code" | "area" | "length">;

const asked = (what: string): Meaning => ({ kind: "asked", what });

const WORDS = new Map<string, Meaning>([
  ...[...SMALL_WORDS, ...ASKING_TAGS].map((word) => [word, { kind: "filler" }] as const),
  ...Object.entries(QUESTION_WORDS).flatMap(([what, words]) =>
    words.flatMap((word) => [word, word.replace("怎么", "咋")].map((said) => [said, asked(what)] as const)),
  ),
]);
const LONGEST = Math.max(...[...WORDS.keys()].map(({ length }) => length));
const PATTERNS = Object.entries(QUESTION_PATTERNS).map(
  ([what, pattern]) => [new RegExp(pattern, "y"), asked(what)] as const,
);
/** 卖得最好的三样东西, 哪三家 */
const SOME = /([一二两三四五六七八九十]|\d{1,2})(?:[样种款]|(?<=哪\D|哪\d{1,2})(?:个月|[个家位单笔张天项]))/y;
const WHICH_SOME = /哪(?:[二两三四五六七八九十]|\d{1,2})(?=[样种款个家位单笔张天项])/y;

function questionWords(text: string, at: number): ReturnType<Recogniser> {
  // 二十几个 asks for no number.
  if (/[十百千万]几$/.test(text.slice(0, at + 1))) return { length: 1, meaning: { kind: "unknown" } as const };
  SOMEBODY.lastIndex = at;
  const [somebody] = /[\d一二两三四五六七八九十几多少最]$/.test(text.slice(0, at)) ? [] : (SOMEBODY.exec(text) ?? []);
  if (somebody) return { length: somebody.length, meaning: { kind: "unknown" } as const };
  CUSTOMER_WANTS.lastIndex = at;
  const [wish] = CUSTOMER_WANTS.exec(text) ?? [];
  if (wish) return { length: wish.length, meaning: { kind: "filler" } as const };
  // 哪三家 asks as 哪几家 does, and for so many.
  WHICH_SOME.lastIndex = at;
  const [which] = WHICH_SOME.exec(text) ?? [];
  const asks = which && questionWords(`哪几${text.slice(at + which.length)}`, 0);
  if (asks) return { ...asks, length: 1 };
  for (const [pattern, meaning] of PATTERNS) {
    pattern.lastIndex = at;
    const [words] = pattern.exec(text) ?? [];
    if (words) return { length: words.length, meaning };
  }
  SOME.lastIndex = at;
  const [some, number] = SOME.exec(text) ?? [];
  if (some) return { length: some.length, meaning: { kind: "number", value: readNumeral(number ?? "") ?? 0 } as const };
  for (let length = Math.min(LONGEST, text.length - at); length > 0; length--) {
    const word = text.slice(at, at + length);
    const meaning = WORDS.get(word);
    // 卖多少盒 asks for a number, and for no price.
    if (meaning && !(/^[卖收算按报要].*(?:多少|几)$/.test(word) && UNITS.includes(text[at + length] ?? " ")))
      return { length, meaning };
  }
  return undefined;
}

/** Whether a piece is one of these words of a question. */
export const isWord =
  (...words: readonly Asked[]) =>
  (piece: Piece) =>
    piece.kind === "asked" && words.includes(piece.what as Asked);

export const isName = isA("customer", "supplier", "colleague", "account", "category", "payee");
/** 一盒多少钱 speaks of one, and of no number of them. */
export const isOne = (figure: Figure) => "value" in figure && figure.value === 1 && figure.kind !== "money";
export const isFigure = isA("count", "number", "money", "code", "area", "length");
/** What the sentence has read already. The words between are those of the question. */
const isRead = (piece: Piece) =>
  // An account may be called 支付宝 as its kind is: 微信和支付宝 are two kinds.
  (isName(piece) && !(piece.kind === "account" && WORDS.has(piece.text))) ||
  isFigure(piece) ||
  // 每天大概做多少钱
  (piece.kind === "limit" && !WORDS.has(piece.text)) ||
  isA("goods", "trait", "size", "rate", "pages")(piece) ||
  isA("period", "day")(piece);

/** 平均一天 and 平均一个月 speak of no days. */
const A_DAY = /^[一1](?:天|个月|单)$/;

/** 今天要交 tells a day, and that something is to be ready. */
function withoutWish(piece: Piece): Piece[] {
  const [wish = ""] = (piece.kind === "day" && /(?:就?[要取交送拿来]货?)+$/.exec(piece.text)) || [];
  if (!wish) return [piece];
  const day = piece.text.slice(0, -wish.length);
  return [
    { ...piece, text: day },
    { kind: "unknown", text: wish, at: piece.at + day.length },
  ];
}

/** 小李一个月拿多少, 去年房租一个月多少, 上个月一天能做多少 */
const WAGE = /一个?月[开拿领]多少钱?(?![单张笔])|年.{0,8}一个月能?[做花]?多少|[年月].{0,6}一天能?[做花收]多少/;

/** 张总 and 刘经理 are somebody, whom the shop may not know. */
const SOMEBODY = new RegExp(`[${SURNAMES}](?:总(?![共计数额量])|[姐哥]|经理|老师|师傅|主任|老板)`, "y");

/** 客人急着要桌牌，现货够不够 asks for no customer. */
const CUSTOMER_WANTS = /(?<=^|[,，。\s])(?:有个|这个|那个)?(?:客[人户]|顾客)(?:[急等赶]着要?|想要?|问)/y;

const COMPANY = /^(?:有限|责任|公司|限公|中心)/;

/** 律所 for 东方律所, 面馆 for 李姐面馆: what kind of firm it is, where the shop has one or two of them. */
const kindsOf = rememberEach((names: readonly string[]): Recogniser => {
  const ends = new Map<string, string[]>();
  for (const name of names) {
    for (let from = 1; from < name.length - 1; from++) {
      const end = name.slice(from);
      if (!isCommonWord(end) && !WORDS.has(end) && !COMPANY.test(end)) ends.set(end, [...(ends.get(end) ?? []), name]);
    }
  }
  const longest = Math.max(0, ...[...ends.keys()].map(({ length }) => length));
  return (text, at) => {
    for (let length = Math.min(longest, text.length - at); length > 1; length--) {
      const name = text.slice(at, at + length);
      const meant = ends.get(name);
      if (meant) return { length, meaning: { kind: "customer", name, meant } };
    }
    return undefined;
  };
});

const MARK = /^[\s,;。?!]+$/;

/** 设计院 and 老周维修 are names, though 设计 and 维修 are words as well. */
function withNames(pieces: readonly Piece[], names: readonly Recogniser[]): Piece[] {
  const text = pieces.map((piece) => piece.text).join("");
  const isCut = (at: number) => pieces.some((piece) => piece.at < at && at < endOf(piece) && piece.kind !== "unknown");
  const found: Piece[] = [];
  let done = 0;
  for (const piece of pieces) {
    const end = endOf(piece);
    const mayBegin = isA("goods", "category", "unknown")(piece);
    for (let at = Math.max(done, piece.at); mayBegin && at < end && !isCut(at); at++) {
      const [name] = names.flatMap((recognise) => recognise(text, at) ?? []);
      const to = at + (name?.length ?? 0);
      if (!name || to <= end || isCut(to)) continue;
      if (at > done) found.push({ ...piece, text: text.slice(done, at), at: done });
      found.push({ ...name.meaning, text: text.slice(at, to), at });
      done = to;
    }
    if (done < end) found.push({ ...piece, text: text.slice(done, end), at: done });
    done = Math.max(done, end);
  }
  return found;
}

function piecesOf(said: readonly Piece[], { customerNames = [], payeeNames = [] }: ShopWords): Piece[] {
  const kinds = kindsOf(customerNames);
  const pieces = withNames(said, [kinds, namesOf(payeeNames, "payee")]);
  const found: Piece[] = [];
  const isAverage = pieces.some(({ text }) => text.includes("均")) || WAGE.test(textOf(pieces));
  let [words, from] = ["", 0];
  const readWords = (isEnd: boolean) => {
    // 付了没 asks, and 不装订 denies.
    const isDenial = (piece: Piece) =>
      isA("asked")(piece) && piece.what === "yet" && !isEnd && piece.at + piece.text.length === words.length;
    for (const piece of readPieces(words, [questionWords, kinds])) {
      found.push({ ...(isDenial(piece) ? ({ ...piece, kind: "unknown" } as Piece) : piece), at: from + piece.at });
    }
    words = "";
  };
  for (const piece of pieces.flatMap(withoutWish)) {
    // 最大的 is no size of an article, and 多少平米 names none.
    // 最近一单 is the last one, and 最近三单 are three.
    const areSome = piece.kind === "count" && piece.value > 1 && /最[后近新]$/.test(words);
    const isWord =
      (/(?:最[后近新]?[那这]?|(?<!加)上|哪|每)$/.test(words) && !areSome) ||
      (piece.text === "仨" && /他们?$/.test(words)) ||
      // 哪家做的金额大
      (piece.text === "大" && /[额得的量单子意]$/.test(words)) ||
      // 上个月同一个时候
      (words.endsWith("同") && /^一个?$/.test(piece.text)) ||
      // 对一对
      (/^一.$/.test(piece.text) && words.endsWith(piece.text.slice(1))) ||
      // 退过一回, 头一单
      (/(?:退[过了]|头|第)$/.test(words) && /^[一两](?:$|[单笔张])/.test(piece.text)) ||
      // 几个账户加一块
      (words.endsWith("加") && piece.text.startsWith("一块")) ||
      /^平方?米?$/.test(piece.text) ||
      (isAverage && A_DAY.test(piece.text));
    const isMark = MARK.test(piece.text);
    if (!isMark && (!isRead(piece) || isWord)) {
      if (words === "") from = piece.at;
      words += piece.text;
    } else {
      readWords(isMark);
      found.push(isMark ? { kind: "unknown", text: piece.text, at: piece.at } : piece);
    }
  }
  readWords(true);
  return found;
}

/** The sentence with the words of questions in it. */
export const questionPieces = rememberEach(({ pieces, shop, now }: Sentence): readonly Piece[] =>
  ofOneYear(withoutTalk(piecesOf(pieces, shop), pieces), now).map((piece, place, all): Piece => {
    if (isA("period", "day")(piece) && UNTIL.test(all[place - 1]?.text ?? "")) {
      return beginsAt(all.slice(0, place - 1), piece, all) ? piece : untilThen(piece, formatDate(now));
    }
    // 到上个月底
    if (piece.text === "底" && UNTIL.test(all[place - 2]?.text ?? "")) return { ...piece, kind: "filler" };
    const [before, next] = [all[place - 1], all[place + 1]];
    // 还有小陈呢, 还有上个月卖了多少; but 还有名片吗 asks what is left.
    const isMore = next !== undefined && (isA("period", "day")(next) || isName(next) || all.at(-1)?.text === "呢");
    if (piece.text === "还有" && (!before || MARK.test(before.text)) && isMore) return { ...piece, kind: "filler" };
    // 小李他们几个, but 小李、王芳他们俩
    if (isA("colleague")(piece) && all.filter(isA("colleague")).length === 1 && /^[他她]们/.test(next?.text ?? ""))
      return { ...piece, ...asked("staff") };
    // 营业额超过2月没有
    if (piece.kind === "limit" && next && isA("period", "day")(next) && /^(?:[上去昨前]|[^个]+月)/.test(next.text))
      return { ...piece, ...asked("compared") };
    // 哪几家一分钱都没付
    if (/^一[分毛块]钱?$/.test(piece.text) && /^[都也]/.test(next?.text ?? ""))
      return { ...piece, ...asked("nothing") } as Piece;
    if (/^拿了?$/.test(piece.text) && all.some(isA("colleague")) && all.every(isOfPay))
      return { ...piece, ...asked("wage") } as Piece;
    // 快递点的人
    const [owner, of] = all.slice(Math.max(place - 2, 0), place);
    if (piece.text === "人" && of?.text === "的" && owner && isName(owner)) return { ...piece, kind: "filler" };
    // 水晶字一个字多少钱
    if (before?.kind === "count" && all[place - 2]?.kind === "goods" && all[place - 2]?.text.endsWith(piece.text))
      return { ...piece, kind: "filler" };
    return calledOtherwise(piece, shop, before);
  }),
);

/** 小陈上个月一共拿了多少钱 names no goods that he would have taken. */
const isOfPay = (piece: Piece) =>
  isA("colleague", "period", "day", "filler", "blank")(piece) ||
  isWord("yuan", "much", "together", "bought")(piece) ||
  MARK.test(piece.text);

/** 微信的不算 is no talk, however it sounds. 算上微信的 limits nothing. */
const LIMITS = isWord("except", "only", "cash", "wechat", "alipay", "bank");

/**
 * 海棠印务的人在问，他们拿货几折: who asks, and why, tells nothing of what is asked. Nor does the day in 欠五千以上的有谁，我今天去要, but
 * that in 去年中秋忙得很，做了多少 may.
 */
function withoutTalk(pieces: readonly Piece[], said: readonly Piece[]): readonly Piece[] {
  const isTalk = isHeardAs("talk", said);
  const isWhole = pieces.some(isWord("including"));
  const asks = pieces.findIndex((piece) => isA("asked")(piece) && !isTalk(piece));
  // 还有啥钱没给人家？进货的，水电的
  const isListed = ({ kind, text }: Piece, place: number) =>
    kind === "asked" &&
    text.endsWith("的") &&
    MARK.test(pieces[place - 1]?.text ?? "") &&
    MARK.test(pieces[place + 1]?.text ?? ",");
  const isQuiet = (piece: Piece, place: number) =>
    isA("day", "period")(piece)
      ? place > asks
      : isA("unknown", "asked")(piece) &&
        !MARK.test(piece.text) &&
        !isListed(piece, place) &&
        (isWhole || !LIMITS(piece));
  // 老徐的手机号念给我听听: where nothing else is asked, that is no talk.
  if (asks < 0 && !pieces.every((piece) => isA("filler")(piece) || MARK.test(piece.text) || isTalk(piece)))
    return pieces;
  return pieces.map((piece, place) =>
    isTalk(piece) && isQuiet(piece, place) ? { kind: "filler", text: piece.text, at: piece.at } : piece,
  );
}

/** 一月十五号接的店，到今天做了多少 begins then, and 二月开的单，到今天还欠多少 is about the orders of February. */
function beginsAt(before: readonly Piece[], end: PieceOf<"period" | "day">, all: readonly Piece[]): boolean {
  const begin = before.filter(isA("period", "day")).at(-1);
  const isOwed = all.some((piece) => piece.kind === "asked" && piece.what === "owed");
  const isBeside = begin === before.filter(({ kind }) => kind !== "filler").at(-1);
  // 这个月做到今天 is still that month.
  const isWithin = (begin?.range?.to ?? "") > (end.range?.to ?? "");
  return begin !== undefined && !isWithin && begin.range?.from !== FIRST_DAY && (isBeside || !isOwed);
}

/** 上半年和下半年哪个好，去年的: the year of both. */
function ofOneYear(pieces: readonly Piece[], now: Date): readonly Piece[] {
  const [mark, year, end] = pieces.slice(-3);
  if (!mark || !year || !MARK.test(mark.text) || !/^\S+年$/.test(year.text) || end?.text !== "的") return pieces;
  const others = pieces.filter((piece) => piece !== year && isA("period", "day")(piece));
  const rangeOf = ({ text }: Piece) => findDateRange(year.text + text, now);
  // 营业额多少，今年的 tells no other days, and of 今天 there is none in another year.
  if (others.length === 0 || others.some((piece) => rangeOf(piece)?.words !== year.text + piece.text)) return pieces;
  return pieces.map((piece) => {
    if (piece === year) return { ...piece, kind: "filler" };
    const range = others.includes(piece) && rangeOf(piece);
    return range ? ({ ...piece, range, text: range.words } as Piece) : piece;
  });
}

const UNTIL = /^(?:到|截[止至]到?)$/;

/** 到昨天为止 is all that lies before, and 到今天 everything. */
function untilThen(piece: PieceOf<"period" | "day">, today: string): Piece {
  if (!piece.range) return piece;
  return piece.range.to >= today
    ? { ...piece, kind: "filler" }
    : { ...piece, range: { from: FIRST_DAY, to: piece.range.to } };
}

const TITLED = /^[小老阿]?([\u4e00-\u9fa5])(姐|哥|叔|姨|总|工|老板娘?|老师|师傅|经理|主任|书记|律师|医生)?$/;
/** Longer names are no person's. */
const LONGEST_PERSON = 3;

/** 黑墨水 is booked as 黑色墨水. */
const isShortFor = (words: string) => (name: string) =>
  [...words].reduce((at, char) => (at < 0 ? at : name.indexOf(char, at) + 1 || -1), 0) > 0;

/** 面馆 for 李姐面馆, 芳姐 for 王芳, 小林 for 林律师: what people call somebody whom the shop knows under another name. */
function calledOtherwise(piece: Piece, shop: ShopWords, before?: Piece): Piece {
  const { customerNames = [], colleagueNames = [], contacts = [], payeeNames = [], boughtNames = [] } = shop;
  const words = piece.text.trim();
  if (!isUnknown(piece) || (words.length < 2 && !/^[纸墨]$/.test(words))) return piece;
  // 华兴俩公司
  if (words === "公司") return { ...piece, kind: "filler" };
  const called = (kind: "customer" | "colleague" | "payee", meant: readonly string[]): Piece => ({
    ...{ kind, name: words, meant: [...new Set(meant)], text: piece.text, at: piece.at },
  });
  // 蓝天学校 is none of the schools that the shop knows.
  const isOther = before && isName(before) && !before.meant.some((name) => IS_SCHOOL.test(name));
  // 两家装饰公司, 学校那两家
  const part = words.replace(/(?<=..)公司$/, "");
  const parts = customerNames.filter(
    (name) => name.includes(part) || (words === "学校" && !isOther && IS_SCHOOL.test(name)),
  );
  if (parts.length > 0) return called("customer", parts);
  // 房东老赵 is paid the rent, and 硒鼓 is only bought.
  const payees = payeeNames.filter((name) => name.includes(words) || words.includes(name));
  if (payees.length > 0) return called("payee", payees);
  const bought = boughtNames.find((name) => name.includes(words)) ? words : boughtNames.find(isShortFor(words));
  if (bought) return { kind: "goods", word: bought.toLowerCase(), isBought: true, text: piece.text, at: piece.at };
  const [, name = "", title = ""] = TITLED.exec(words) ?? [];
  const isCalled = (other: string) =>
    name !== "" &&
    other.length <= LONGEST_PERSON &&
    (other.startsWith(name) || (/^[姐哥]$/.test(title) && other.endsWith(name)));
  const people = [
    ...colleagueNames.filter(isCalled).map((each) => ["colleague", each] as const),
    ...customerNames.filter(isCalled).map((each) => ["customer", each] as const),
    ...contacts.flatMap((each) =>
      each.kind === "customer" && isCalled(each.name) ? [["customer", each.of] as const] : [],
    ),
  ];
  const [person, other] = people;
  // 老王 may be anybody of that name.
  return person && !other ? called(person[0], [person[1]]) : piece;
}

const IS_SCHOOL = /[小中大]学$|学院$/;

const ONLY_SMALL = new RegExp(`^[${SMALL_CHARACTERS}\\s\\p{P}]{2,}$`, "u");

const PARTICLE = /^[的地得了着过吗呢啊吧]$/;

/** What nobody knows, with the small words that belong to it: 请客吃饭 is more than 客吃饭. */
export function unknownWords(pieces: readonly Piece[]): string[] {
  const isSmall = (piece: Piece) => piece.text.length === 1 && piece.kind === "filler" && !PARTICLE.test(piece.text);
  const isPart = (piece: Piece, place: number) =>
    isUnknown(piece) ||
    (isSmall(piece) && [pieces[place - 1], pieces[place + 1]].some((next) => next !== undefined && isUnknown(next)));
  const words = pieces.map((piece, place) => (isPart(piece, place) ? piece.text.trim() : "\n")).join("");
  return [...new Set(words.split("\n").filter(Boolean))];
}

export const isUnknown = (piece: Piece) =>
  piece.kind === "unknown" && /[\p{L}\p{N}]/u.test(piece.text) && !ONLY_SMALL.test(piece.text);
