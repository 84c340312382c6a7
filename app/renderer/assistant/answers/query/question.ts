import { addDays, formatDate, mondayOf } from "../../../core/basics/dates";
import { readNumeral, WRITTEN_NUMBER } from "../../../core/basics/numerals";
import { compareTexts } from "../../../core/basics/texts";
import type { DayBounds } from "../../../core/periods";
import { findDateRange } from "../../../core/reading/days";
import { namesOf } from "../../../core/reading/names";
import { isA, type Meaning, type NameKind, type Piece, type PieceOf, readPieces } from "../../../core/reading/pieces";
import type { Sentence, ShopWords } from "../../../core/reading/readSentence";
import { ASKING_TAGS, SMALL_WORDS } from "../../../core/reading/smallWords.data";
import { isPrinting } from "../../../core/reading/words";
import { parseDeliveryText } from "../../../extract/drafts/deliveryText";
import { expenseCategory } from "../intents/spendingText";
import type { QueryCondition } from "../querySpec";
import { type Asked, askedWords, QUESTION_PATTERNS, QUESTION_WORDS } from "./questionWords.data";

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
/** 一盒多少钱 speaks of one, and of no number of them. */
export const isOne = (figure: Figure) => "value" in figure && figure.value === 1;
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

function piecesOf(pieces: readonly Piece[]): Piece[] {
  const found: Piece[] = [];
  const isAverage = pieces.some(({ text }) => text.includes("均"));
  let words = "";
  const readWords = () => {
    found.push(...readPieces(words, [questionWords]));
    words = "";
  };
  for (const piece of pieces.flatMap(withoutWish)) {
    // 最大的 is no size of an article, and 多少平米 names none.
    const isWord =
      /(?:最[后近新]?|上|哪|每)$/.test(words) || /^平方?米?$/.test(piece.text) || (isAverage && A_DAY.test(piece.text));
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
export const questionPieces = ({ pieces, shop }: Sentence) =>
  piecesOf(pieces).map((piece) => calledOtherwise(piece, shop));

const TITLED = /^[小老阿]?([\u4e00-\u9fa5])(?:姐|哥|叔|姨|总|工|老板娘?|老师|师傅|经理|主任|书记|律师|医生)?$/;

/** 面馆 for 李姐面馆, 芳姐 for 王芳, 小林 for 林律师: what people call somebody whom the shop knows under another name. */
function calledOtherwise(piece: Piece, { customerNames = [], colleagueNames = [], contacts = [] }: ShopWords): Piece {
  const words = piece.text.trim();
  if (!isUnknown(piece) || words.length < 2) return piece;
  const [, name = ""] = TITLED.exec(words) ?? [];
  const isCalled = (other: string) => name !== "" && other.length < 4 && other.includes(name);
  const found = [
    ["customer", customerNames.filter((each) => each.includes(words))],
    ["colleague", colleagueNames.filter(isCalled)],
    ["customer", contacts.flatMap((each) => (each.kind === "customer" && isCalled(each.name) ? each.of : []))],
  ] as const;
  const [kind, meant = []] = found.find(([, names]) => names.length > 0) ?? [];
  return kind ? { kind, name: words, meant: [...new Set(meant)], text: piece.text, at: piece.at } : piece;
}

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

const CUSTOMERS = askedWords("who whichOne customers people");
const asksWho = (piece: Piece) => piece.kind === "asked" && CUSTOMERS.includes(piece.what as Asked);
const LISTED = askedWords("orders lines flows quotes customers");
const MONEY = askedWords("yuan sells charges");
const SPENDING: readonly Asked[] = ["spent", "paid", "expenses"];
const BOUGHT_FROM: readonly Asked[] = ["weOwe", "payable", "restocked"];

/** Of 今天下午 the records tell only the day. */
export const isPartOfDay = (piece: Piece) => isA("period", "day")(piece) && /[上下中]午|[早晚]上|晚$/.test(piece.text);

/** 30天 and 2月30日 name no days, and of 今天3点 and 5号以前 no record tells. */
const isUndated = (piece: Piece) =>
  isA("period", "day")(piece) && (!piece.range || /[点:前后]/.test(piece.text.replace(/前(?:[天年]|.{1,3}个月)/, "")));

/**
 * Whether all of these words are there. Of those with a stroke between them one is enough, and one behind a mark must not
 * be there.
 */
export const isAbout = (about: ReadonlySet<Asked>, words: string) =>
  words
    .split(" ")
    .filter(Boolean)
    .every((group) =>
      group.startsWith("!") ? !about.has(group.slice(1) as Asked) : askedWords(group).some((word) => about.has(word)),
    );

/** Words that mean something else beside others: then what stands last takes their place. */
const BESIDE: readonly (readonly [word: Asked, beside: string, instead: string])[] = [
  ["together", "", "much"],
  ["everybody", "", ""],
  ["only", "period|goods|customer|colleague|account|category", ""],
  // 黄书记问他们还欠多少
  ["he", "customer|supplier|colleague", ""],
  ["owesUs", "", "owesUs owed"],
  ["dearest", "", "dearest most"],
  ["cheapest", "", "cheapest least"],
  ["invoiced", "toInvoice", ""],
  // 对公账户进了多少 and 卖废纸进了多少 ask for money, and for no goods.
  ["restocked", "account|cash|wechat|alipay|bank|waste !spent", "received"],
  // 启明小学账上多少钱 asks what the school owes, 账上多少钱 what the shop has.
  ["books", "customer", "owed"],
  ["books", "", ""],
  ["onBooks", "customer|owed", "owed"],
  ["onBooks", "", "balance"],
  // 房租要交多少
  ["deliver", "category", "paid"],
  ["deliver", "price", ""],
  // 房租交了没 asks for the latest one, and 启明小学付了没 for what is left.
  ["paid", "yet customer", "owed"],
  ["received", "yet customer", "owed"],
  ["paidYet", "category", "paid last"],
  ["paidYet", "", "owed"],
  // 这个月卖多少钱 asks for no price.
  ["sells", "price", ""],
  ["sells", "goods !period !compared", "price"],
  ["sells", "", "sold yuan"],
  ["charges", "price", ""],
  ["charges", "goods !period", "price"],
  ["charges", "", "received yuan"],
  ["due", "period", "turnover"],
  ["due", "", "owed"],
  // 卖一盒名片赚多少
  ["sold", "profit price", ""],
  ["made", "profit price", ""],
  // 启明小学最近买了啥 is about the last time, 最近啥卖得好 about the last weeks.
  ["latest", "customer what", "last"],
  ["scarce", "", "stock least"],
  ["paidFor", "", "cost yuan"],
  // 报价成交了吗 wants to know what has become of it.
  ["accepted", "quotes yet", ""],
  ["rejected", "quotes yet", ""],
  ["credit", "customer left", "overLimit"],
];

function meantTogether(about: Set<Asked>): Set<Asked> {
  for (const [word, beside, instead] of BESIDE) {
    if (!about.has(word) || !isAbout(about, beside)) continue;
    about.delete(word);
    for (const other of askedWords(instead)) about.add(other);
  }
  return about;
}

/** 最近 of business is a month, and of records tells only their order. */
const LATELY = askedWords("sold made turnover results profit most least how spent expenses received paid came fresh");

/** When something is to be ready, which lies ahead as well: 明天, 下周. */
function dueDays({ text }: Piece, now: Date): DayBounds | undefined {
  const day = parseDeliveryText(`${text}要`, now)?.date;
  if (day) return { from: day, to: day };
  const monday = addDays(mondayOf(formatDate(now)), 7 * (text.split("下").length - 1));
  return /[周期拜]$/.test(text) ? { from: monday, to: addDays(monday, 6) } : undefined;
}

const DURATION = new RegExp(`^(?:${WRITTEN_NUMBER}|半)\\s*(?:天|个?(?:月|星期|礼拜)|周|年)$`);
export const EARLIEST = "2000-01-01";

/** 欠了半年以上 and 超过30天没给钱: all that lies before. */
function longAgo(
  pieces: readonly Piece[],
  now: Date,
): { time: PieceOf<"period">; words: readonly Piece[] } | undefined {
  const limit = pieces.find((piece) => piece.kind === "limit" && AT_LEAST.test(piece.text));
  const period = pieces.find((piece) => isA("period")(piece) && DURATION.test(piece.text));
  const since = limit && period && findDateRange(`最近${period.text}`, now);
  if (!since) return undefined;
  const range = { from: EARLIEST, to: addDays(since.from, -1) };
  return {
    time: { kind: "period", range, text: `${period.text}${limit.text}`, at: period.at },
    words: [limit, period],
  };
}

/** 昨天跟今天加起来 are two days in one. */
function daysOf(times: readonly PieceOf<"period" | "day">[], isOne: boolean): Question["days"] {
  const days = times.flatMap(({ range, text }) => (range ? { ...range, words: text } : []));
  const [first, second, third] = [...days].sort((a, b) => compareTexts(a.from, b.from));
  const isJoined = isOne && first && second && !third && addDays(first.to, 1) === second.from;
  return isJoined ? [{ from: first.from, to: second.to, words: `${first.words}和${second.words}` }] : days;
}

export function readQuestion(sentence: Sentence): Question {
  const { shop, now } = sentence;
  const all = questionPieces(sentence);
  // 给启明小学做了什么 tells for whom, and of nothing that was paid.
  const isFor = (piece: Piece, place: number) => piece.text === "给" && isName(all[place + 1] ?? piece);
  const said = all.filter(
    (piece, place) => isUnknown(piece) || !(isA("filler", "unknown")(piece) || isFor(piece, place)),
  );
  const { limit, words = [] } = findLimit(said) ?? {};
  const old = longAgo(said, now);
  const rest = [
    ...said.filter((piece) => !words.includes(piece) && !old?.words.includes(piece)),
    ...(old ? [old.time] : []),
  ];
  const about = new Set(rest.filter(isA("asked")).map(({ what }) => what as Asked));
  const isBefore = (one: (piece: Piece) => boolean, words: readonly Asked[]) =>
    rest.some((piece, place) => {
      const before = rest[place - 1];
      return one(piece) && before?.kind === "asked" && words.includes(before.what as Asked);
    });
  // 欠恒丰纸业多少: the one who is named behind the word is owed.
  if (isBefore(isA("customer", "supplier"), ["owed"])) about.add("weOwe");
  const isPurchase = BOUGHT_FROM.some((each) => about.has(each));
  const unknown = unknownWords(all);
  // 请客吃饭 is booked as 业务招待.
  const category =
    SPENDING.some((each) => about.has(each)) && unknown.length === 1 && expenseCategory(unknown[0] ?? "");
  const booked = category
    ? [{ kind: "category", name: category, meant: [category], text: unknown[0] ?? "", at: 0 } as const]
    : [];
  const named = [...rest, ...booked]
    .filter(isName)
    .map((name) => (isPurchase && asKind(name, "supplier", shop)) || name);
  // 东方律所小林 names one customer, and not two.
  const names = named.filter(
    (name, place) => !named.some((other, at) => at < place && other.meant.join() === name.meant.join()),
  );
  const goods = rest.filter(isA("goods", "trait"));
  const isDue = about.has("deliver");
  const told = rest
    .filter(isA("period", "day"))
    .map((piece) => (isDue ? { ...piece, range: dueDays(piece, now) ?? piece.range } : piece))
    .filter((piece) => piece.range !== undefined || !isPartOfDay(piece));
  // 小李提成多少 asks for this month's.
  const isThisMonth = (about.has("commission") && names.some(isA("colleague"))) || about.has("fresh");
  const isLately = about.has("latest") && !about.has("when") && LATELY.some((word) => about.has(word));
  const usual = isThisMonth ? "这个月" : isLately && !names.some(isA("customer")) ? "最近30天" : "";
  const month = findDateRange(usual, now);
  if (month && isLately && told.length === 0) about.delete("latest");
  const times =
    told.length === 0 && month ? [{ kind: "period", range: month, text: month.words, at: 0 } as const] : told;
  const days = daysOf(times, about.has("together"));
  for (const { kind } of names) about.add(kind);
  if (goods.length > 0) about.add("goods");
  if (times.length > 0) about.add("period");

  // 最大的一单, 最大的三单
  const orders = rest.find((piece) => piece.kind === "count" && /[单笔]/.test(piece.unit));
  if (orders?.kind === "count") about.add(orders.value === 1 ? "oneOrder" : "orders");
  const code = rest.find((piece) => piece.kind === "code" && CODES.some(([pattern]) => pattern.test(piece.text)));
  const coded = code && CODES.find(([pattern]) => pattern.test(code.text))?.[1];
  if (coded) about.add(coded);
  // 小李工资多少 asks for the latest one.
  const isPaidEachMonth = names.some(isA("category")) && names.some(isA("colleague"));
  if (times.length === 0 && names.some(isA("category")) && (about.has("yet") || isPaidEachMonth)) about.add("last");
  // 一盒多少钱, 彩打一张几块
  const isOfOne = rest.some((piece) => isA("count", "area")(piece) && piece.value === 1) && !about.has("oneOrder");
  const isMoney = rest.some(({ text }) => text === "几块") && about.delete("count");
  const asksMoney = isMoney || MONEY.some((word) => about.has(word)) || (goods.length > 0 && about.has("much"));
  if (isOfOne && asksMoney) about.add("price");
  // 今天谁付了钱 asks who paid the shop, 付给谁了 whom it has paid.
  // 谁收的钱 asks which colleague took it.
  if (about.has("received") && isBefore((piece) => piece.kind === "asked" && piece.what === "received", ["who"]))
    about.add("staff");
  if (about.has("paid") && CUSTOMERS.some((word) => about.has(word)) && !isBefore(asksWho, ["paid"])) {
    about.delete("paid");
    about.add("received");
  }
  // 打印本月单据 wants paper, and asks for no prints.
  const [first] = rest;
  const isPaper =
    first?.kind === "goods" && isPrinting(first.word) && goods.length === 1 && LISTED.some((word) => about.has(word));
  if (isPaper) about.add("export");
  meantTogether(about).delete("yet");
  // 那四十本台历还没给钱 and 是谁订的 tell which order it is.
  const isTelling = (figure: Piece) =>
    (about.has("owed") || about.has("who") || about.has("whichOne")) &&
    figure.kind === "count" &&
    goods.includes(rest[rest.indexOf(figure) + 1] as never);
  return {
    about,
    names,
    goods,
    days,
    ...(limit && { limit }),
    ...(code && { code: code.text }),
    figures: rest.filter(isFigure).filter((figure) => figure !== code && !isTelling(figure)),
    unread: category
      ? []
      : [...rest.filter(isA("unknown", "limit", "size", "rate", "pages")), ...times.filter(isUndated)].map(({ text }) =>
          text.trim(),
        ),
    unknown,
  };
}

/** Whether it says nothing that no rule knows, and names nobody whom it could mean as well as another one. */
export const isClear = ({ unread, names, days, figures }: Question) =>
  unread.length === 0 && names.every(({ meant }) => meant.length === 1) && days.length < 2 && figures.every(isOne);
