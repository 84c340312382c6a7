import { daysUntil, formatDate } from "../../../core/basics/dates";
import { readNumeral } from "../../../core/basics/numerals";
import { rememberEach } from "../../../core/basics/rememberEach";
import { namesOf } from "../../../core/reading/names";
import { isA, type NameKind, type Piece, type PieceOf } from "../../../core/reading/pieces";
import type { Sentence, ShopWords } from "../../../core/reading/readSentence";
import { isPrinting } from "../../../core/reading/words";
import { expenseCategory } from "../intents/spendingText";
import type { QueryCondition } from "../querySpec";
import { isAbout, meantTogether } from "./besideWords";
import { type Days, daysOf, isUndated, longAgo, timesOf } from "./questionDays";
import {
  type Figure,
  isFigure,
  isName,
  isOne,
  isUnknown,
  isWord,
  type Name,
  questionPieces,
  unknownWords,
} from "./questionPieces";
import { type Asked, askedWords, type ByWord, QUESTION_WORDS } from "./questionWords.data";

// What a question is about, by the pieces of its sentence: whom and which goods it names, which days, and what its other
// words ask for.

export interface Question {
  about: ReadonlySet<Asked>;
  names: readonly Name[];
  goods: readonly PieceOf<"goods" | "trait">[];
  /** The days that it speaks of. */
  days: Days;
  /** What an amount has to be: 超过5000 */
  limit?: Pick<QueryCondition, "op" | "value">;
  /** How many there were of the goods on the order that is meant. */
  quantity?: number;
  /** The number of an order, or a telephone number. */
  code?: string;
  /** Figures that set no limit: 最多的3家 */
  figures: readonly Figure[];
  /** What it says besides, and no rule knows. */
  unread: readonly string[];
  /** The same in whole words, to be told to people. */
  unknown: readonly string[];
}

const AT_LEAST = /^(?:大于|超过|高于|多于|不少于|不低于|以上|往上)$/;
const AT_MOST = /^(?:小于|低于|少于|不到|不足|不超过|不要超过|别超过|不高于|以内|之内|以下|往下)$/;

const amountOf = (figure: Piece): number | undefined => {
  if (figure.kind === "code") return /^[1-9]\d*$/.test(figure.text) ? Number(figure.text) : undefined;
  const isAmount = isA("number", "money")(figure) || (figure.kind === "count" && figure.unit === "块");
  return isAmount ? figure.value : undefined;
};

const isStock = (piece: Piece) => piece.kind === "asked" && /^(?:stock|left|scarce|products)$/.test(piece.what);

/** 超过5000, 2000以上, 1000到2000之间, 库存不到20个 */
export function findLimit(pieces: readonly Piece[]): { limit: Question["limit"]; words: readonly Piece[] } | undefined {
  for (const [place, piece] of pieces.entries()) {
    const [, low, high] = (piece.kind === "code" && /^(\d+)\s*[到至~-]\s*(\d+)$/.exec(piece.text)) || [];
    if (low && high) return { limit: { op: "between", value: [Number(low), Number(high)] }, words: [piece] };
    // 那单1475, 1475的那笔
    const beside = [pieces[place + 1], pieces[place - 1]].find((each) => each && amountOf(each) !== undefined);
    if (piece.kind === "asked" && piece.what === "orders" && /^那/.test(piece.text) && beside) {
      return { limit: sumOf(beside, pieces), words: [beside] };
    }
    if (piece.kind !== "limit") continue;
    const least = { 百: 100, 千: 1000, 万: 10_000 }[/^上([百千万])/.exec(piece.text)?.[1] ?? ""];
    if (least) return { limit: { op: "gte", value: least }, words: [piece] };
    const op = AT_LEAST.test(piece.text) ? "gte" : AT_MOST.test(piece.text) ? "lte" : undefined;
    if (op && beside) return { limit: { op, value: amountOf(beside) }, words: [piece, beside] };
    const count = [pieces[place + 1], pieces[place - 1]].find((each) => each?.kind === "count");
    if (op && count?.kind === "count" && pieces.some(isStock)) {
      return { limit: { op, value: count.value }, words: [piece, count] };
    }
  }
  return pointingAt(pieces);
}

const CUSTOMERS = askedWords("who whichOne customers people");

/** 打八折的客户, 折扣低于九折的有哪些, 账期六十天的是谁: on which terms customers buy. */
function termsOf(pieces: readonly Piece[]): ReturnType<typeof findLimit> {
  if (!pieces.some(isWord(...CUSTOMERS)) || pieces.some((piece) => isA("goods")(piece) || isName(piece)))
    return undefined;
  const [limit] = pieces.filter(isA("limit"));
  const isDays = pieces.some(isWord("creditDays"));
  for (const piece of pieces) {
    const days = isDays && isA("period")(piece) ? readNumeral(/^(.+)天$/.exec(piece.text)?.[1] ?? "") : undefined;
    const value = isA("rate")(piece) && piece.text.endsWith("折") ? piece.value : days;
    if (value === undefined) continue;
    const isBelow = /^(?:低于|小于|少于|不到|不足)$/.test(limit?.text ?? "");
    const op = !limit ? "eq" : AT_LEAST.test(limit.text) ? "gte" : "lte";
    return { limit: { op, value: isBelow ? value - 0.1 : value }, words: limit ? [limit, piece] : [piece] };
  }
  return undefined;
}

const ASKS = askedWords("who whichOne what when yet list orders");

/** Of a telephone number nothing is paid. */
const [LEAST_TELLING, MOST_TELLING] = [10, 10_000_000];

/** The last place that is told: 两千多 is below three thousand. */
const placeOf = (value: number): number => (value % 10 === 0 ? 10 * placeOf(value / 10) : 1);

/** 3440, or some sum of that size: 三千四百多. */
function sumOf(piece: Piece, pieces: readonly Piece[]): Question["limit"] {
  const value = amountOf(piece) ?? 0;
  const place = pieces.indexOf(piece) + 1;
  const next = pieces[place];
  return next && isRough(next, place, pieces)
    ? { op: "between", value: [value, value + placeOf(value)] }
    : { op: "eq", value };
}

/** 有张3440的单子, 充的那一千, 欠到一万: a sum that stands alone tells which record it is. */
function pointingAt(pieces: readonly Piece[]): ReturnType<typeof findLimit> {
  const [piece, other] = pieces.filter((each) => amountOf(each) !== undefined);
  const value = piece && amountOf(piece);
  const next = piece && pieces[pieces.indexOf(piece) + 1];
  const isPrice = piece?.kind === "money" && piece.role !== "amount" && !/^一[单笔]/.test(piece.text);
  const isSum = value !== undefined && value >= LEAST_TELLING && value < MOST_TELLING;
  const isRanked = pieces.some(
    (each) => each !== next && each.kind === "asked" && /^(?:most|least|first|ranking)$/.test(each.what),
  );
  // 给小陈发工资3200 asks for nothing.
  // 快递点今天的十八元付了没有
  const isOfPayee = pieces.some(isA("payee", "category")) && pieces.some(isWord("owed", "paidYet"));
  const asks = isOfPayee || pieces.some((each) => each.kind === "asked" && ASKS.includes(each.what as Asked));
  if (!piece || !isSum || other || isPrice || isRanked || !asks || pieces.some(isA("goods"))) return undefined;
  if (/^[多来几]/.test(next?.text ?? "")) {
    // 欠我们两千多的是谁; but somebody's 七千多 is the sum of some orders.
    const isOne = pieces.some(({ text }) => /^[一那这](?:张?单|笔|张)/.test(text));
    const limit =
      pieces.some(isName) && !isOne ? undefined : { op: "between" as const, value: [value, value + placeOf(value)] };
    return { limit, words: [piece, next as Piece] };
  }
  if (isUnknown(next ?? piece)) return undefined;
  return { limit: { op: "eq", value }, words: [piece] };
}

const NAMES: Readonly<Record<NameKind, keyof Omit<ShopWords, "products" | "contacts" | "boughtNames">>> = {
  customer: "customerNames",
  supplier: "supplierNames",
  colleague: "colleagueNames",
  account: "accountNames",
  category: "expenseCategories",
  payee: "payeeNames",
};

/** The same words as the name of somebody else: a customer may be a supplier, too. */
function asKind(name: Name, kind: NameKind, shop: ShopWords): Name | undefined {
  const found = namesOf(shop[NAMES[kind]] ?? [], kind)(name.text, 0);
  return found?.length === name.text.length ? ({ ...name, ...found.meaning } as Name) : undefined;
}

const CODES: readonly (readonly [RegExp, Asked])[] = [
  [/^[a-z]{1,6}-?\d{6,}$/, "orderCode"],
  // 尾号0012
  [/^1\d{10}$|^0\d{3}$/, "phoneNumber"],
];

const SO_LONG = /^一(?:整?[天周年]|整?个(?:月|星期|礼拜))$/;
const DAYS: Readonly<Record<string, number>> = { 天: 1, 月: 31, 年: 366 };
const PURSES = ["cash", "wechat", "alipay", "bank"] as const;
const LISTED = askedWords("orders lines flows quotes customers");
const MONEY = askedWords("yuan sells charges");
const SPENDING = askedWords("spent paid expenses deducted");
const BOUGHT_FROM = askedWords("weOwe payable restocked");

const isAllOf = (piece: Piece): piece is PieceOf<"count" | "number"> =>
  piece.kind === "number" || (piece.kind === "count" && /[个家位项笔]/.test(piece.unit));

/** What is told by what was done, and booked as a kind of expense. */
const BOOKED_AS: ByWord<string> = { repaired: "设备维修", posted: "运费快递", wage: "员工工资" };

/** 华兴那个装饰公司: each word may mean several, and both only one. 他们设计院 is the one that 郭工 works for. */
function onlyOneMeant(names: readonly Name[]): Name[] {
  const open = names.filter(({ meant }) => meant.length > 1);
  const known = names.filter(({ kind, meant }) => kind === "customer" && meant.length === 1);
  return names.map((name) => {
    if (!open.includes(name)) return name;
    const isMeant = (one: string) =>
      known.some(({ meant }) => meant.includes(one)) ||
      (open.length > 1 && open.every(({ meant }) => meant.includes(one)));
    const [only, other] = name.meant.filter(isMeant);
    return only && !other ? { ...name, name: only, meant: [only] } : name;
  });
}

/** Whom it names; 恒丰 is a supplier where something was bought, and 请客吃饭 is booked as 业务招待. */
function namesOfQuestion(
  pieces: readonly Piece[],
  about: ReadonlySet<Asked>,
  unknown: readonly string[],
  shop: ShopWords,
) {
  const isPurchase = BOUGHT_FROM.some((each) => about.has(each));
  const isSpending = SPENDING.some((each) => about.has(each));
  const [word = "", other] = unknown;
  // 发工资在哪里记 asks for the way.
  const category =
    (!other && !/[哪怎咋]/.test(word) && (isSpending || pieces.some(isA("colleague"))) && expenseCategory(word)) || "";
  const names = onlyOneMeant(
    pieces.filter(isName).map((name) => (isPurchase && asKind(name, "supplier", shop)) || name),
  );
  if (category) names.push({ kind: "category", name: category, meant: [category], text: word, at: 0 });
  for (const piece of pieces.filter(isA("asked"))) {
    const name = BOOKED_AS[piece.what as Asked];
    if (name) names.push({ kind: "category", name, meant: [name], text: piece.text, at: piece.at });
  }
  // 东方律所小林 names one customer, and not two.
  const isAgain = (name: Name, place: number, all: readonly Name[]) =>
    all.slice(0, place).some((each) => each.meant.join() === name.meant.join());
  // 蓝天两家 are all whom the name can mean.
  const isAll = ({ meant }: Name) =>
    meant.length > 1 && pieces.some((piece) => isAllOf(piece) && piece.value === meant.length);
  const each = names.flatMap((name) => (isAll(name) ? name.meant.map((one) => ({ ...name, meant: [one] })) : name));
  return { names: each.filter((...name) => !isAgain(...name)), isBooked: category !== "" };
}

const ASKS_WHETHER = /是不是|还是|对不对|没错吧?$|[吧吗么伐不][?？]*$|[?？]$/;
const PRICED = askedWords("sold made received price yet sells charges");

/** 彩打是一块钱一张吧, 易拉宝卖一百还是一百二: whoever names a price and asks wants to know the right one. */
function namedPrices(pieces: readonly Piece[], typed: string): readonly Piece[] {
  const isOther = (piece: Piece) =>
    isA("period", "day", "size")(piece) || (piece.kind === "asked" && !PRICED.includes(piece.what as Asked));
  if (!ASKS_WHETHER.test(typed.trim()) || !pieces.some(isA("goods", "trait")) || pieces.some(isOther)) return [];
  const prices = pieces.filter(
    (piece, place) =>
      (piece.kind === "money" && piece.role === "price") ||
      (amountOf(piece) !== undefined && /[是卖收算说]$/.test(pieces[place - 1]?.text ?? "")),
  );
  // 海报五张，还是十五: as it always was.
  const isAsBefore = prices.length === 1 && /还是[^吗么吧?？]+$/.test(typed) && !pieces.some(isA("asked"));
  return isAsBefore ? [] : prices;
}

const PURSE_HOLDS = /[里上][头面]?(?:现在)?(?:还|一共|总共)?[有剩]|该[有是剩]/;
/** 今天现金还剩多少 asks for what is there now. */
const isHeldNow = (pieces: readonly Piece[], typed: string) =>
  pieces.some((piece) => isA("account")(piece) || isWord(...PURSES)(piece)) &&
  (PURSE_HOLDS.test(typed) || pieces.some(isWord("left", "balance")));
const isBudget = (piece: Piece) =>
  /[元块]/.test(piece.text) && amountOf(piece) !== undefined && !(piece.kind === "money" && piece.role === "price");
const isBudgetOrPrice = (piece: Piece) => isA("money", "number")(piece) && piece.value > 0;
const LETS_OWE = /(?:能|可以)(?:再|继续)?(?:[给让][^,，]{1,8}[挂赊欠]|[挂赊欠]给)/;
const HAS_SO_MANY = /有(?:没有)?[\d一二两三四五六七八九十百千]+[^，,]{0,2}[吗么没伐][?？]?$/;

/** What the figures, the order of the words and what is not said add to them. */
function impliedBy(pieces: readonly Piece[], asked: ReadonlySet<Asked>, typed: string): Asked[] {
  const about = new Set(asked);
  const isOnly = (words: string) => [...about].every((word) => askedWords(words).includes(word));
  const hasAny = (words: readonly Asked[]) => words.some((word) => about.has(word));
  // 给谁开了单 asks for no colleague, and 花钱的客户 are not whom the shop paid.
  const isBefore = (one: (piece: Piece) => boolean, words: readonly Asked[]) =>
    pieces.some((piece, place) => {
      const before = pieces[place - 1];
      return (
        one(piece) && before?.kind === "asked" && words.includes(before.what as Asked) && !/^给|的$/.test(before.text)
      );
    });
  const [first] = pieces;
  const orders = pieces.find((piece) => piece.kind === "count" && /[单笔]/.test(piece.unit));
  const isOfOne =
    pieces.some((piece) => isA("count", "area", "length")(piece) && piece.value === 1 && piece !== orders) ||
    /[做卖印打]个(?!月)/.test(typed);
  const asksMoney =
    hasAny(MONEY) || pieces.some(({ text }) => text === "几块") || (about.has("goods") && about.has("much"));
  const isRanked = hasAny(askedWords("most least dearest cheapest last earliest"));
  const isOwedToWhom = pieces.some((piece) => isWord("weOwe")(piece) && /[谁哪]/.test(piece.text));
  const isLimited = pieces.some((piece) => piece.kind === "limit" && AT_LEAST.test(piece.text));
  const isInShop = /(?:店|柜台|库)里?(?:现在|一共|还)*有(?:多少(?!钱)|几|没有)/.test(typed);
  const isPaidTo =
    isBefore(isWord(...CUSTOMERS), ["paid", "spent"]) ||
    pieces.some((piece) => isWord(...CUSTOMERS)(piece) && piece.text.startsWith("给"));
  const rules: readonly (readonly [isSo: boolean, word: Asked])[] = [
    // 最大的一单, 最大的三单
    [orders?.kind === "count", orders?.kind === "count" && orders.value === 1 && isRanked ? "oneOrder" : "orders"],
    // 昨天的单子，最大的是谁的
    [about.has("orders") && !orders && pieces.some(({ text }) => /^最[大高]$/.test(text)), "oneOrder"],
    // 小李工资多少 asks for the latest one, as 房租交了没 does.
    [
      about.has("category") &&
        (about.has("period") ? about.has("yet") && about.has("payee") : hasAny(["yet", "colleague", "when"])),
      "last",
    ],
    // 一盒多少钱, 彩打一张几块, 名片多少
    [(isOfOne && asksMoney) || (hasAny(["goods"]) && hasAny(["much"]) && isOnly("goods much") && !isInShop), "price"],
    // 店里有多少无纺布袋
    [hasAny(["goods"]) && isInShop, "stock"],
    // 今天怎么样, 这个月多少钱了
    [hasAny(["period"]) && hasAny(["yuan", "daily"]) && isOnly("period yuan together daily much"), "turnover"],
    [hasAny(["period"]) && hasAny(["how", "grouped"]) && isOnly("period how list grouped books"), "turnover"],
    // 今天几个客人了
    [about.has("people") && about.has("period") && isOnly("period people"), "came"],
    // 微信里有多少钱 asks for what is there, and not for what has come in.
    [hasAny([...PURSES, "account"]) && PURSE_HOLDS.test(typed), "balance"],
    // 我还欠谁的钱, 欠哪家最多
    [isOwedToWhom, "whichOne"],
    [isOwedToWhom && isRanked, "suppliers"],
    // 定制U盘有20个吗
    [about.has("goods") && pieces.some(isA("count")) && HAS_SO_MANY.test(typed), "enough"],
    // 600元能做几张不干胶标签
    [isAbout(about, "goods count") && pieces.some(isBudget) && /能|可以|够|[最顶]多/.test(typed), "affords"],
    // 这个月微信比上个月多多少
    [
      hasAny(PURSES) &&
        about.has("compared") &&
        isOnly("wechat cash alipay bank compared period most least much yuan better"),
      "received",
    ],
    // 超过额度
    [about.has("credit") && isLimited, "overLimit"],
    // 谁收的钱 asks which colleague took it, and 今天谁付了钱 who paid the shop; 付给谁了 asks whom it has paid.
    [
      isBefore(({ text }) => /^(?:[开接收]|经手)/.test(text), ["who"]) || /最(?:能干|卖力|勤快|辛苦)/.test(typed),
      "staff",
    ],
    [hasAny(["paid", "spent"]) && hasAny(CUSTOMERS) && !isPaidTo, "paidBy"],
    // 名片25一盒卖给他，还赚钱吗: at that price.
    [
      hasAny(["goods"]) && hasAny(["profit", "netProfit"]) && !hasAny(["period"]) && pieces.some(isBudgetOrPrice),
      "price",
    ],
    // 去年买名片最多的三家
    [isRanked && pieces.some((piece) => isA("count")(piece) && /[家位]/.test(piece.unit)), "customers"],
    // 宣传单跟三折页一共印了多少张: no article is both.
    [asked.has("together") && pieces.filter(isA("goods")).length > 1 && !about.has("price"), "each"],
    // 还能给马经理挂账吗
    [hasAny(["customer", "he"]) && LETS_OWE.test(typed), "overLimit"],
    // 打印本月单据 wants paper, and asks for no prints.
    [
      first?.kind === "goods" &&
        isPrinting(first.word) &&
        pieces.filter(isA("goods", "trait")).length === 1 &&
        hasAny(LISTED),
      "export",
    ],
  ];
  return rules.flatMap(([isSo, word]) => (isSo ? word : []));
}

/** What the question says besides its small words. */
function saidOf(all: readonly Piece[]): Piece[] {
  return all.filter((piece) => isUnknown(piece) || !isA("filler", "unknown")(piece));
}

/** 欠的那七千多 asks for no most. */
const isRough = (piece: Piece, place: number, said: readonly Piece[]) =>
  /^[多来几]$/.test(piece.text) &&
  said.slice(Math.max(0, place - 1), place).some((each) => amountOf(each) !== undefined);

/** 欠恒丰纸业多少: the one who is named behind the word is owed. */
const isOwed = (piece: Piece, place: number, said: readonly Piece[]) => {
  const before = said[place - 1];
  return isA("customer", "supplier")(piece) && before?.kind === "asked" && before.what === "owed";
};

/** 二月份的单子，谁欠得最多 asks for the greatest debt, and 谁没结的单子最多 for the most orders. */
function isOfOrders(pieces: readonly Piece[], asked: ReadonlySet<Asked>) {
  const what = (piece?: Piece) => (piece?.kind === "asked" ? piece.what : "");
  const isCounted = pieces.some((piece, place) => what(piece) === "most" && what(pieces[place - 1]) === "orders");
  return !isCounted && isAbout(asked, "owed most who|whichOne|customers|people");
}

/** 微信零钱跟支付宝: beside other kinds of purses an account is one of its kind. */
function purseOf(piece: Piece, asked: ReadonlySet<Asked>): Asked | undefined {
  if (!isA("account")(piece) || !PURSES.some((word) => asked.has(word))) return undefined;
  const start = (word: Asked) => piece.text.slice(0, word === "alipay" ? 3 : 2);
  return PURSES.find((word) => (QUESTION_WORDS[word] as readonly string[]).includes(start(word)));
}

/** 昨天今天两天 tells two days, and not three times. */
function timesTold(told: ReturnType<typeof timesOf>) {
  const both = told.length === 3 ? told.find(({ text }) => /^[这那]?两/.test(text)) : undefined;
  return { times: told.filter((time) => time !== both), areBoth: both !== undefined };
}

/** 前天到昨天 is one period. */
const isUntil = ({ text }: Piece, place: number, all: readonly Piece[]) =>
  /^[到至]$/.test(text) && all.slice(place + 1, place + 2).some(isA("period", "day"));

/** 那四十本台历还没给钱 and 台历40本那单是谁的 tell which order it is. */
function isOfGoods(figure: Figure, all: readonly Piece[], { about }: Pick<Question, "about">) {
  const place = all.indexOf(figure);
  const next = all.slice(place + 1).find((piece) => !isA("filler")(piece));
  const isBeside = [all[place - 1], next].some((piece) => piece?.kind === "goods");
  return figure.kind === "count" && !isOne(figure) && isBeside && isAbout(about, "owed|who|whichOne");
}

const REACHES = /(?:有没有|[有过够]|[到上])了?$/;

/** Whether a figure only tells what is spoken of, and asks for no number of it. */
function isTelling(figure: Figure, all: readonly Piece[], { about, names }: Pick<Question, "about" | "names">) {
  const before = all.slice(0, all.indexOf(figure)).filter((piece) => !isA("filler")(piece));
  return (
    // 那五笔没结的账, but 那180本 tells which order it is.
    ((isAbout(about, "most|least|first|orders") ? /[那这]$/ : /[那这哪]$/).test(
      all[all.indexOf(figure) - 1]?.text ?? "",
    ) &&
      (isAllOf(figure) || /[单张]/.test(figure.text))) ||
    // 昨天四单里头，哪几家没给钱
    (/[单张笔]/.test(figure.text) && /^(?:里|中|当中)/.test(all[all.indexOf(figure) + 1]?.text ?? "")) ||
    (isAllOf(figure) && figure.value > 1 && [names.length, all.filter(isA("goods")).length].includes(figure.value)) ||
    isOfGoods(figure, all, { about }) ||
    // 他额度是两千吧，超了没有
    (about.has("overLimit") && /额度$/.test(before.at(-1)?.text ?? "")) ||
    // 今年营业额有没有十万: whoever asks compares for themselves.
    (REACHES.test(
      all
        .slice(0, all.indexOf(figure))
        .map(({ text }) => text)
        .join(""),
    ) &&
      isAbout(about, "period turnover|made|sold|received|profit !goods !orders !who !whichOne !customers"))
  );
}

/** 上礼拜转过一笔，到底还欠多少, 昨天来的那个刘工欠多少: when somebody paid or came limits no debt. */
function withoutVisit(all: readonly Piece[]): readonly Piece[] {
  const asksDebt = (piece: Piece, place: number) =>
    isWord("owed", "owesUs")(piece) &&
    (piece.text.includes("没") || all.slice(place + 1, place + 2).some(isWord("much", "yuan")));
  const told = all.slice(0, Math.max(all.findIndex(asksDebt), 0));
  const isOfWhom = (piece: Piece, place: number) =>
    isWord("came")(piece) &&
    told
      .slice(place + 1)
      .filter((each) => !isA("filler")(each))
      .slice(0, 1)
      .some(isName);
  const isPaid = (piece: Piece) =>
    (isWord("paid", "received", "settled")(piece) && /[过了]/.test(piece.text)) ||
    (piece.kind === "money" && piece.role === "paid");
  const isDeed = (piece: Piece, place: number) => isPaid(piece) || isOfWhom(piece, place);
  const isSmall = (piece: Piece, place: number) =>
    // 上个月的付了 tells of which days the orders are.
    (isA("filler", "period", "day", "number", "count", "money")(piece) &&
      !(piece.text === "的" && isA("period")(all[place - 1] ?? piece))) ||
    isWord("he", "together", "owed")(piece) ||
    /^[\s,，]$/.test(piece.text);
  return told.some(isDeed) &&
    told.every((piece, place) => isDeed(piece, place) || isSmall(piece, place) || isName(piece))
    ? all.filter((piece) => !told.includes(piece) || isName(piece))
    : all;
}

/** 他们总共就欠3080，是吗: whoever tells a sum and asks wants to know the right one. */
const CLAIMS_DEBT = /^(?!.*[单笔]).*(?:[一总]共|合计|就|只)[^,，]{0,2}(?:[欠差]|没[付给结])[^,，\d]{0,3}\d+/;

const OURS = /^(?:(?:[我他]们)?店里|[我他]们|咱们?)$/;

/** Whoever may answer asks for it anew. */
export const readQuestion = rememberEach((sentence: Sentence): Question => {
  const { shop, now, typed } = sentence;
  const all = withoutVisit(questionPieces(sentence));
  const said = saidOf(all);
  const { limit: told, words = [] } = termsOf(said) ?? findLimit(said) ?? {};
  const limit = ASKS_WHETHER.test(typed.trim()) && CLAIMS_DEBT.test(typed) ? undefined : told;
  const old = longAgo(said, now);
  const prices = namedPrices(all, typed);
  const isToday = (piece: Piece) => isA("day", "period")(piece) && piece.range?.from === formatDate(now);
  const today = isHeldNow(said, typed) ? said.filter(isToday) : [];
  const used = [...words, ...(old?.words ?? []), ...prices, ...today];
  const rest = said.filter((piece, place) => !used.includes(piece) && !isRough(piece, place, said));
  if (old) rest.push(old.time);

  const asked = new Set(rest.filter(isA("asked")).map(({ what }) => what as Asked));
  if (rest.some(isOwed)) asked.add("weOwe");
  if (words.some(isA("rate"))) asked.add("discount");
  if (isOfOrders(rest, asked)) asked.delete("orders");
  // 上个月的单子有哪些 asks for orders, and 那单有什么 for what is on it.
  if (isAbout(asked, "orders !products") && rest.some(({ text }) => /^有?哪些$/.test(text))) {
    asked.delete("what");
    asked.add("list");
  }
  if (prices.length > 0) asked.add("price");
  // 哪些货不到20个
  if (limit && words.some((piece) => piece.kind === "count" && piece.unit !== "块")) asked.add("stock");
  const purses = new Map(rest.map((piece) => [piece, purseOf(piece, asked)]));
  for (const purse of purses.values()) if (purse) asked.add(purse);
  const unknown = unknownWords(all);
  const named = rest.filter((piece) => !purses.get(piece));
  const { names, isBooked } = namesOfQuestion(named, asked, unknown, shop);
  for (const word of Object.keys(BOOKED_AS)) asked.delete(word as Asked);

  const goods: PieceOf<"goods" | "trait">[] = rest.filter(isA("goods", "trait"));
  // 昨天印了几张A4: binding has such sheets as well.
  if (goods.length > 0 && goods.every(({ kind }) => kind === "trait") && /(?<!彩)[印打].{0,3}(?:多少|几)张/.test(typed))
    goods.push({ kind: "goods", word: "打印", text: "打印", at: typed.length });
  const { times, areBoth } = timesTold(timesOf(rest, asked, names, now));
  const code = rest.find(
    (piece) => isA("code", "number")(piece) && CODES.some(([pattern]) => pattern.test(piece.text)),
  );
  const coded = code && CODES.find(([pattern]) => pattern.test(code.text))?.[1];
  // 三个人的工资, 店里几个人; but 前三个 are the first ones of any.
  const isEverybody = (piece: Piece) =>
    (isA("count")(piece) &&
      /[个位名]/.test(piece.unit) &&
      !asked.has("first") &&
      piece.value === (shop.colleagueNames ?? []).length) ||
    (/^几[个位]人?$/.test(piece.text) && OURS.test(all[all.indexOf(piece) - 1]?.text ?? ""));
  // 店里三个人，谁做的生意最多; 小李、王芳、小陈哪个营业额高
  const isOfStaff = rest.some(isEverybody)
    ? isAbout(asked, "who|whichOne|each !bought !came !owed") || /[个位名]人?(?:里|当中|中间)/.test(typed)
    : names.filter(isA("colleague")).length > 1 && rest.some(({ text }) => text === "哪个");
  if (isOfStaff) asked.delete("people");
  const kinds: Asked[] = [
    ...(isOfStaff ? ["staff" as const] : []),
    ...names.map(({ kind }) => kind),
    ...(goods.length > 0 ? ["goods" as const] : []),
    ...(goods.some((piece) => piece.kind === "goods" && piece.isBought) ? ["supply" as const] : []),
    ...(times.length > 0 ? ["period" as const] : []),
    ...(coded ? [coded] : []),
  ];
  const known = new Set([...asked, ...kinds]);
  const about = meantTogether(new Set([...known, ...impliedBy(rest, known, typed)]));

  const isCompared = isAbout(about, "compared|sameDays|share|better|each|except");
  const isTogether = asked.has("together") || areBoth;
  const how = all.some(isUntil) ? "until" : isCompared ? "compared" : isTogether ? "together" : undefined;
  // 去年水电费一年交了多少 and 昨天一天 tell the same time twice, 上个月一天做多少 asks for a part of it.
  const isToldTwice = ({ text }: Piece) => {
    const [length] = SO_LONG.exec(text) ?? [];
    return times.some(
      ({ range }) => range && length && (daysUntil(range.from, range.to) ?? 0) < (DAYS[length.slice(-1)] ?? 7),
    );
  };
  // 周末生意好还是平时好: of one side alone nothing is the better one.
  const sides = Math.max(names.length, times.length, goods.length, PURSES.filter((word) => about.has(word)).length);
  const isHalf = isAbout(asked, "most|better") && sides < 2;
  const unread = [
    ...all.filter(({ text }) => isHalf && text === "还是"),
    ...rest.filter(
      (piece) => isA("unknown", "size", "rate", "pages")(piece) || (piece.kind === "limit" && !about.has("overLimit")),
    ),
    ...times.filter((time) => isUndated(time) && !isToldTwice(time)),
  ];
  // 欠得最多的前三家是哪三家
  const isRepeated = (figure: Figure, place: number, figures: readonly Figure[]) =>
    isAllOf(figure) && figures.slice(0, place).some(({ text }) => text === figure.text);
  const figures = rest.filter(isFigure).filter((...figure) => !isRepeated(...figure));
  const quantity = figures.filter(isA("count")).find((figure) => isOfGoods(figure, all, { about }))?.value;
  return {
    about,
    names,
    goods,
    ...(quantity && { quantity }),
    days: daysOf(times, how),
    ...(limit && { limit }),
    ...(code && { code: code.text }),
    figures: figures.filter(
      (figure) =>
        figure !== code &&
        !(isEverybody(figure) && (isOfStaff || !isAbout(asked, "who|whichOne"))) &&
        !isTelling(figure, all, { about, names }),
    ),
    unread: isBooked ? [] : unread.map(({ text }) => text.trim()),
    unknown,
  };
});

/** Whether it says nothing that no rule knows, and names nobody whom it could mean as well as another one. */
export const isClear = ({ unread, names, days, figures }: Question) =>
  unread.length === 0 && names.every(({ meant }) => meant.length === 1) && days.length < 2 && figures.every(isOne);
