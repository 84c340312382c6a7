import { readNumeral } from "../../../core/basics/numerals";
import type { DayBounds } from "../../../core/periods";
import { findDateRange } from "../../../core/reading/days";
import { namesOf } from "../../../core/reading/names";
import { isA, type Meaning, type NameKind, type Piece, type PieceOf, readPieces } from "../../../core/reading/pieces";
import type { Sentence, ShopWords } from "../../../core/reading/readSentence";
import { ASKING_TAGS, SMALL_WORDS } from "../../../core/reading/smallWords.data";
import { expenseCategory } from "../intents/spendingText";
import type { QueryCondition } from "../querySpec";
import { type Asked, QUESTION_PATTERNS, QUESTION_WORDS } from "./questionWords.data";

// What a question is about, by the pieces of its sentence: whom and which goods it names, which days, and what its other
// words ask for.

export type Name = PieceOf<NameKind>;
type Figure = PieceOf<"count" | "number" | "money" | "code" | "area" | "length">;

export interface Question {
  about: ReadonlySet<Asked>;
  names: readonly Name[];
  goods: readonly PieceOf<"goods" | "trait">[];
  /** The days that it speaks of. */
  days: readonly (DayBounds & { words: string })[];
  /** What an amount has to be: 超过5000 */
  limit?: Pick<QueryCondition, "op" | "value">;
  /** The number of an order, or a telephone number. */
  code?: string;
  /** Figures that set no limit: 最多的3家 */
  figures: readonly Figure[];
  /** What it says besides, and no rule knows. */
  unread: readonly string[];
  /** The same in whole words, to be told to people. */
  unknown: readonly string[];
}

const asked = (what: string): Meaning => ({ kind: "asked", what });

const WORDS = new Map<string, Meaning>([
  ...[...SMALL_WORDS, ...ASKING_TAGS].map((word) => [word, { kind: "filler" }] as const),
  ...Object.entries(QUESTION_WORDS).flatMap(([what, words]) => words.map((word) => [word, asked(what)] as const)),
]);
const LONGEST = Math.max(...[...WORDS.keys()].map(({ length }) => length));
const PATTERNS = Object.entries(QUESTION_PATTERNS).map(
  ([what, pattern]) => [new RegExp(pattern, "y"), asked(what)] as const,
);
/** 卖得最好的三样东西 */
const SOME = /([一二两三四五六七八九十]|\d{1,2})[样种款]/y;

function questionWords(text: string, at: number) {
  for (const [pattern, meaning] of PATTERNS) {
    pattern.lastIndex = at;
    const [words] = pattern.exec(text) ?? [];
    if (words) return { length: words.length, meaning };
  }
  SOME.lastIndex = at;
  const [some, number] = SOME.exec(text) ?? [];
  if (some) return { length: some.length, meaning: { kind: "number", value: readNumeral(number ?? "") ?? 0 } as const };
  for (let length = Math.min(LONGEST, text.length - at); length > 0; length--) {
    const meaning = WORDS.get(text.slice(at, at + length));
    if (meaning) return { length, meaning };
  }
  return undefined;
}

export const isName = isA("customer", "supplier", "colleague", "account", "category");
const isFigure = isA("count", "number", "money", "code", "area", "length");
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

function piecesOf(pieces: readonly Piece[]): Piece[] {
  const found: Piece[] = [];
  const isAverage = pieces.some(({ text }) => text.includes("均"));
  let words = "";
  const readWords = () => {
    found.push(...readPieces(words, [questionWords]));
    words = "";
  };
  for (const piece of pieces) {
    // 最大的 is no size of an article, and 多少平米 names none.
    const isWord =
      /(?:最[后近新]?|上)$/.test(words) || /^平方?米?$/.test(piece.text) || (isAverage && A_DAY.test(piece.text));
    if (!isRead(piece) || isWord) words += piece.text;
    else {
      readWords();
      found.push(piece);
    }
  }
  readWords();
  return found;
}

/** The sentence with the words of questions in it. */
export const questionPieces = ({ pieces }: Sentence) => piecesOf(pieces);

const PARTICLE = /^[的地得了着过吗呢啊吧]$/;

/** What nobody knows, with the small words that belong to it: 请客吃饭 is more than 客吃饭. */
function unknownWords(pieces: readonly Piece[]): string[] {
  const isSmall = (piece: Piece) =>
    piece.text.length === 1 && isA("filler", "asked")(piece) && !PARTICLE.test(piece.text);
  const isPart = (piece: Piece, place: number) =>
    isUnknown(piece) ||
    (isSmall(piece) && [pieces[place - 1], pieces[place + 1]].some((next) => next !== undefined && isUnknown(next)));
  const words = pieces.map((piece, place) => (isPart(piece, place) ? piece.text.trim() : "\n")).join("");
  return [...new Set(words.split("\n").filter(Boolean))];
}

const isUnknown = (piece: Piece) => piece.kind === "unknown" && /[\p{L}\p{N}]/u.test(piece.text);

const AT_LEAST = /^(?:大于|超过|高于|多于|不少于|不低于|以上)$/;
const AT_MOST = /^(?:小于|低于|少于|不到|不足|不超过|不要超过|别超过|不高于|以内|之内|以下)$/;

const amountOf = (figure: Piece): number | undefined => {
  if (figure.kind === "code") return /^\d+$/.test(figure.text) ? Number(figure.text) : undefined;
  const isAmount = isA("number", "money")(figure) || (figure.kind === "count" && figure.unit === "块");
  return isAmount ? figure.value : undefined;
};

/** 超过5000, 2000以上, 1000到2000之间 */
function findLimit(pieces: readonly Piece[]): { limit: Question["limit"]; words: readonly Piece[] } | undefined {
  for (const [place, piece] of pieces.entries()) {
    const [, low, high] = (piece.kind === "code" && /^(\d+)\s*[到至~-]\s*(\d+)$/.exec(piece.text)) || [];
    if (low && high) return { limit: { op: "between", value: [Number(low), Number(high)] }, words: [piece] };
    if (piece.kind !== "limit") continue;
    const op = AT_LEAST.test(piece.text) ? "gte" : AT_MOST.test(piece.text) ? "lte" : undefined;
    const figure = [pieces[place + 1], pieces[place - 1]].find((each) => each && amountOf(each) !== undefined);
    if (op && figure) return { limit: { op, value: amountOf(figure) }, words: [piece, figure] };
  }
  return undefined;
}

const NAMES: Readonly<Record<NameKind, keyof Omit<ShopWords, "products" | "contacts">>> = {
  customer: "customerNames",
  supplier: "supplierNames",
  colleague: "colleagueNames",
  account: "accountNames",
  category: "expenseCategories",
};

/** The same words as the name of somebody else: a customer may be a supplier, too. */
function asKind(name: Name, kind: NameKind, shop: ShopWords): Name | undefined {
  const found = namesOf(shop[NAMES[kind]] ?? [], kind)(name.text, 0);
  return found?.length === name.text.length ? ({ ...name, ...found.meaning } as Name) : undefined;
}

const CODES: readonly (readonly [RegExp, Asked])[] = [
  [/^[a-z]{1,6}-?\d{6,}$/, "orderCode"],
  [/^1\d{10}$/, "phoneNumber"],
];

const ACCOUNTS: readonly Asked[] = ["cash", "wechat", "alipay", "bank"];
const SPENDING: readonly Asked[] = ["spent", "paid", "expenses"];
const BOUGHT_FROM: readonly Asked[] = ["weOwe", "payable", "restocked"];

/** 30天 and 2月30日 name no days, and of 今天下午 and 5号以前 no record tells. */
const isUndated = (piece: Piece) =>
  isA("period", "day")(piece) &&
  (!piece.range || /[上下中]午|[早晚]上|晚$|[点:前后]/.test(piece.text.replace(/前(?:[天年]|.{1,3}个月)/, "")));

export function readQuestion({ pieces, shop }: Sentence): Question {
  const all = piecesOf(pieces);
  const said = all.filter((piece) => isUnknown(piece) || !isA("filler", "unknown")(piece));
  const { limit, words = [] } = findLimit(said) ?? {};
  const rest = said.filter((piece) => !words.includes(piece));
  const about = new Set(rest.filter(isA("asked")).map(({ what }) => what as Asked));
  // 欠恒丰纸业多少: the one who is named behind the word is owed.
  const isOwed = rest.some((piece, place) => {
    const before = rest[place - 1];
    return isA("customer", "supplier")(piece) && before?.kind === "asked" && before.what === "owed";
  });
  if (isOwed) about.add("weOwe");
  if (about.has("owesUs")) about.add("owed");
  const isIntoAccount = rest.some(isA("account")) || ACCOUNTS.some((kind) => about.has(kind));
  // 对公账户进了多少 asks for money, and for no goods.
  if (isIntoAccount && !about.has("spent") && about.delete("restocked")) about.add("received");
  const isPurchase = BOUGHT_FROM.some((each) => about.has(each));
  const unknown = unknownWords(all);
  // 请客吃饭 is booked as 业务招待.
  const category =
    SPENDING.some((each) => about.has(each)) && unknown.length === 1 && expenseCategory(unknown[0] ?? "");
  const booked = category
    ? [{ kind: "category", name: category, meant: [category], text: unknown[0] ?? "", at: 0 } as const]
    : [];
  const names = [...rest, ...booked]
    .filter(isName)
    .map((name) => (isPurchase && asKind(name, "supplier", shop)) || name);
  const goods = rest.filter(isA("goods", "trait"));
  // 小李提成多少 asks for this month's.
  const month = about.has("commission") && names.some(isA("colleague")) ? findDateRange("这个月") : null;
  const told = rest.filter(isA("period", "day"));
  const times =
    told.length === 0 && month ? [{ kind: "period", range: month, text: month.words, at: 0 } as const] : told;
  // 最大的一单, 最大的三单
  const orders = rest.find((piece) => piece.kind === "count" && /[单笔]/.test(piece.unit));
  if (orders?.kind === "count") about.add(orders.value === 1 ? "oneOrder" : "orders");
  if (about.has("toInvoice")) about.delete("invoiced");
  if (about.has("dearest")) about.add("most");
  if (about.has("cheapest")) about.add("least");
  const code = rest.find((piece) => piece.kind === "code" && CODES.some(([pattern]) => pattern.test(piece.text)));
  const coded = code && CODES.find(([pattern]) => pattern.test(code.text))?.[1];
  if (coded) about.add(coded);
  // 这个月卖多少钱 asks for no price.
  const isSale = !rest.some(isFigure) && rest.some(({ kind, text }) => kind === "asked" && text.startsWith("卖多少"));
  if (isSale && (goods.length === 0 || about.has("compared")) && about.delete("price")) about.add("sold").add("yuan");
  // 启明小学账上多少钱 asks what the school owes, 账上多少钱 what the shop has.
  if (about.delete("books")) {
    if (names.some(isA("customer"))) about.add("owed");
    else if (rest.some(({ text }) => text === "账上")) about.add("balance");
  }
  // 房租交了没 and 小李工资多少 ask for the latest one.
  const isPaidEachMonth = names.some(isA("category")) && names.some(isA("colleague"));
  if (times.length === 0 && names.some(isA("category")) && (about.has("yet") || isPaidEachMonth)) about.add("last");
  about.delete("yet");
  // 一盒多少钱, 彩打一张几块
  const isOfOne = rest.some((piece) => piece.kind === "count" && piece.value === 1) && !about.has("oneOrder");
  const isMoney = rest.some(({ text }) => text === "几块") && about.delete("count");
  if (isOfOne && (isMoney || about.has("yuan") || (goods.length > 0 && about.has("much")))) about.add("price");
  if (about.delete("due")) about.add(times.length > 0 ? "turnover" : "owed");
  for (const { kind } of names) about.add(kind);
  if (goods.length > 0) about.add("goods");
  if (times.length > 0) about.add("period");
  return {
    about,
    names,
    goods,
    days: times.flatMap(({ range, text }) => (range ? { ...range, words: text } : [])),
    ...(limit && { limit }),
    ...(code && { code: code.text }),
    figures: rest.filter(isFigure).filter((figure) => figure !== code),
    unread: category
      ? []
      : rest
          .filter((piece) => isA("unknown", "limit", "size", "rate", "pages")(piece) || isUndated(piece))
          .map(({ text }) => text.trim()),
    unknown,
  };
}

/** Whether it says nothing that no rule knows, and names nobody whom it could mean as well as another one. */
export const isClear = ({ unread, names, days, figures }: Question) =>
  unread.length === 0 && names.every(({ meant }) => meant.length === 1) && days.length < 2 && figures.length === 0;
