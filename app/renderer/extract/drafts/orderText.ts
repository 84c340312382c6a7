import { formatDate } from "../../core/basics/dates";
import { findDateRange } from "../../core/reading/days";
import { leftOver } from "../../core/reading/leftOver";
import { payMethodFromText } from "../../core/reading/payMethodText";
import { isA, isDeed, type Piece, type PieceOf, textOf } from "../../core/reading/pieces";
import type { Sentence } from "../../core/reading/readSentence";
import { slipsLeft } from "../../core/reading/slips";
import { isCraft } from "../../core/reading/words";
import type { DateText, Money } from "../../core/records/common";
import { ON_ACCOUNT } from "../../core/vocabulary";
import { asOrder } from "./asOrder";
import { findBudget } from "./budget";
import { clausesOf, isFigure, isLink, withoutDeclined } from "./clauses";
import { type Delivery, parseDeliveryText, soonAt } from "./deliveryText";
import { isFee, type WantedItem } from "./phrases";
import { isWanted, readItems } from "./wantedItems";
import { settleYuan } from "./yuan";

// What a sentence says of an order: "做一张1.2米×2.4米KT板，覆膜，明天下午取". It becomes lines in these steps:
//
// 1. `asOrder` reads it with the words of orders (orderWords.ts), and settles what corrects other words.
// 2. `readItems` makes things of it, each with its own number, size and kind: phrases.ts parts its clauses into phrases,
//    groups.ts tells for how many, wantedItems.ts puts those together that tell of one thing, and paperWork.ts settles pages.
// 3. `findOffers` finds each in the price list (matchProducts.ts), and `draftLines` takes the likeliest.
// 4. `quantityOf` tells how much of it that is, and `buildOrderDraft` what is left open.

export interface OrderText {
  /** As it was said; empty for nobody. */
  customerName: string;
  /** Whom to ask for there, where the name tells it: 城建院小杜. */
  contact?: string;
  /** Somebody else whose order the sentence tells as well. It is not read. */
  otherCustomer: string;
  items: readonly WantedItem[];
  delivery: Delivery | null;
  booked?: BookedDay;
  /** 备注走顺丰 */
  remark: string;
  budget?: Money;
  /** What else it says of money. */
  money: readonly MoneyPiece[];
  /** How it was paid, or that it is put on account, where that is told; else empty. */
  payMethod: string;
  /** The sentence part by part, as marks and blanks part it. */
  parts: readonly (readonly Piece[])[];
  /** Numbers of pieces that may as well be sums: 亚克力门牌35块. */
  doubtful: readonly string[];
  /** What it says beside all that, and no line of a draft can tell. */
  unread: readonly string[];
  question: string;
}

/** A day that has been, as it was said; without a date where it may be that of something else. */
export interface BookedDay {
  text: string;
  date: DateText;
}

export type MoneyPiece = PieceOf<"money" | "rate">;

/** 一共200 is what all costs, and 收了200 was paid. */
function moneyOf(pieces: readonly Piece[]): MoneyPiece[] {
  let last: Piece | undefined;
  const hasSum = pieces.some((piece) => isA("money", "rate")(piece) && piece.value > 0);
  return pieces.flatMap((piece): MoneyPiece | [] => {
    // 便宜点 and 打折 leave open how much, unless that is agreed on.
    if (!hasSum && isDeed("lower")(piece) && /便宜|优惠|折|贵/.test(piece.text))
      return { kind: "money", role: "usual", value: 0, text: piece.text, at: piece.at };
    const before = last;
    if (!isA("blank", "filler")(piece)) last = piece;
    if (piece.kind !== "money" || piece.role !== "amount") return isA("money", "rate")(piece) ? piece : [];
    const isTotal = before?.kind === "link" && before.link === "total";
    const isPaid = before !== undefined && isDeed("pay", "receive")(before);
    // 加急加20块
    const isExtra = before?.kind === "link" && before.link === "more";
    const role = isTotal ? "total" : isPaid ? "paid" : isExtra ? "fee" : "amount";
    return { kind: "money", value: piece.value, role, text: piece.text, at: piece.at };
  });
}

const isPartLink = (piece: Piece) => piece.kind === "link" && piece.link === "part";
const isBinding = (piece: Piece) => piece.kind === "goods" && /[订装]/.test(piece.word) && isCraft(piece.word);

const isColour = (piece: Piece) => piece.kind === "trait" && piece.trait === "colour";
/** 封面用彩色卡纸 and 彩色封面 tell of a cover, which no rule can price; 彩色封面装订2本 tells how it is bound. */
function coverOf(clause: readonly Piece[], told: readonly Piece[]): readonly Piece[] {
  const at = clause.findIndex(isPartLink);
  if (at < 0 || clause.some(isBinding)) return [];
  if (clause[at - 1]?.kind === "trait") return told.some(isBinding) ? [] : clause.slice(at - 1, at + 1);
  // 封面彩打一张 counts the cover.
  const isOfCover = (piece: Piece) => piece.kind === "count" && piece.value === 1 && piece.unit === "张";
  const isOfRest = (piece: Piece) => /^[内正]/.test(piece.text) || (isA("count", "pages")(piece) && !isOfCover(piece));
  const end = clause.findIndex((piece, place) => place > at && isOfRest(piece));
  const cover = clause.slice(at, end < 0 ? undefined : end);
  const rest = clause[end];
  // 封面彩打24张 prints as many.
  const isPrinted = rest?.kind === "count" && rest.unit === "张" && cover.some(isColour);
  return isPrinted ? [] : cover;
}

/** KT板两块，做展板用: what it is for is no thing of its own. */
const purposesIn = (clause: readonly Piece[]) =>
  clause.filter(({ kind }, place) => {
    const [next, last = { text: "的" }] = clause.slice(place + 1, place + 3);
    return kind === "goods" && next?.text === "用" && last.text === "的";
  });

const AS_BEFORE = /[跟照按和]?(?:去年|前年|以前|之前|原来)[^,，。;；\s]{0,6}(?:一样|那[款种样])[^,，。;；\s]{0,2}/g;

/** Whether one of the items, or what they add up to, holds the piece. */
function isTaken(piece: Piece, items: readonly WantedItem[]): boolean {
  if (isA("money", "rate", "customer")(piece)) return true;
  if (piece.kind === "groups") return items.some(({ groups }) => groups);
  return items.some(({ words, traits, figures, price, unknown, spent = [] }) => {
    if (piece.kind === "goods") return words.includes(piece.word);
    if (piece.kind === "trait") return traits[piece.trait] === piece.value;
    // 三百个，按三百开 and 一令，也就是500张 say it twice.
    const { count } = figures;
    const isSaidTwice = isA("number", "count")(piece) && count && "value" in count && count.value === piece.value;
    const isIn = [...Object.values(figures), ...spent, price].some((each) => each?.at === piece.at);
    return isSaidTwice || isIn || unknown.includes(piece.text);
  });
}

const isOfThing = isA("goods", "trait", "size", "area", "length", "pages", "count", "number", "wording", "money");
const CONDITION = /^(?:要|得)?[开带加配用贴刻写印送拷存切不别]/;

/** 我们参展, 他们公司年会 */
const SPEAKS_OF = /^(?:[我咱他她]们?|客[户人]|人家)/;
/** 单面 alone may be said of anything. */
const namesThing = (piece: Piece) => piece.kind === "goods" || (piece.kind === "trait" && piece.trait !== "sides");

/**
 * Who wants it, and why: 六一搞活动, 门口那个大姐说做两块KT板, 标书打印好了. What is asked for is none: 聘书要50本, and behind a
 * thing 要圆角, 带挂绳 or 蓝底的.
 */
function talkIn(
  clause: readonly Piece[],
  isBehindThing: boolean,
  isNamed: boolean,
  isAlone: boolean,
  isOpen: boolean,
): readonly Piece[] {
  // 横幅做短了，重做一条10米的: what it is was told there alone.
  if (clause.some(isA("tells")) && !clause.some((piece) => isFigure(piece) || piece.kind === "money"))
    return isAlone ? clause.filter((piece) => !namesThing(piece)) : clause;
  // 刻章多少钱？顺便打印两张
  if (clause.some(({ text }) => /^多少钱?$/.test(text))) return [];
  const first = clause.findIndex(isOfThing);
  const before = first < 0 ? clause : clause.slice(0, first);
  const wish = before.map(isDeed("make")).lastIndexOf(true);
  // 帆布袋做120个 单面印字; but 易拉宝怎么卖，我们参展要4个 tells why so many of them are wanted.
  if (first >= 0 && !clause.some(namesThing))
    return isOpen && SPEAKS_OF.test(textOf(before)) ? before.slice(0, wish).filter(isA("unknown")) : [];
  const isDescription = clause.every((piece) => piece.kind === "unknown" || piece.text === "的");
  // 顺便配把钥匙
  const condition = clause.findIndex(({ kind, text }) => kind === "unknown" && CONDITION.test(text));
  const isSaid = isDescription || condition >= 0;
  const isAsked = (place: number) =>
    // 要杯套，2000个: where nobody knows any other thing, that is the one.
    first >= 0 || (!isNamed && wish >= 0)
      ? place > wish
      : isBehindThing && (wish < 0 ? isSaid && place >= condition : place > wish);
  return clause.filter((piece, place) => piece.kind === "unknown" && !isAsked(place));
}

/** What is said of the first customer's order, and who comes next: 给启明小学做锦旗，给王建国做名片. */
function oneOrderOf(pieces: readonly Piece[], customerName: string, known: readonly string[] = []) {
  const whoseAt = (place: number | undefined) => {
    const piece = pieces[place ?? -1];
    return piece?.kind === "customer" ? String(piece.meant) : "";
  };
  // 送给启明小学 tells where it goes.
  const isBuyer = (piece: Piece, place: number) =>
    piece.kind === "customer" && !/^[送寄发]/.test(pieces[place - 1]?.text ?? "");
  const [first, ...others] = pieces.flatMap((piece, place) => (isBuyer(piece, place) ? [place] : []));
  // 后门那个牙科，赵医生，门牌十二块: a stranger's name behind that of the place, and 王姐，李哥，名片各两盒 are two.
  const isContact = (place: number) =>
    pieces.slice((first ?? 0) + 1, place).every((piece) => piece.kind === "blank" || piece.text === ",") &&
    !pieces.some((piece) => isLink(piece, "each", "per")) &&
    [first, place].every((each) => !known.includes(whoseAt(each)));
  const [second] = others;
  const isAtFirst = second !== undefined && whoseAt(first) !== whoseAt(second) && isContact(second);
  const contact = isAtFirst ? pieces[second]?.text : undefined;
  const next = others[contact ? 1 : 0];
  // 滨江社区黄书记 is one customer.
  if (first === undefined || next === undefined || whoseAt(first) === whoseAt(next))
    return { told: pieces, otherCustomer: "", contact };
  const isFirst = pieces[first]?.text === customerName;
  const other = pieces[isFirst ? next : first]?.text ?? "";
  // 都付现金了 holds for both.
  const all = pieces.findIndex(
    (piece, place) => place > next && isLink(piece, "next") && pieces[place + 1]?.text === "都",
  );
  const ofBoth =
    all < 0 || pieces.slice(all).some((piece) => isFigure(piece) || isA("goods", "trait", "customer")(piece))
      ? []
      : pieces.slice(all);
  return {
    told: isFirst ? [...pieces.slice(0, next), ...ofBoth] : pieces.slice(next),
    otherCustomer: other,
    contact: isFirst ? contact : undefined,
  };
}

/** 下周三前有效 and 备注走顺丰 have fields of their own. */
const partsOf = (told: readonly Piece[]) =>
  clausesOf(told.map((piece) => (piece.kind === "blank" ? { ...piece, kind: "link", link: "next" } : piece))).map(
    (part) => part.filter(({ text }) => !/^备注|有效/.test(text)),
  );

/** 付了50, 还差30, 定金付三成 and 先付一半: money that has come, or is still to come. */
export const isPayment = (piece: Piece): piece is MoneyPiece =>
  piece.kind === "money"
    ? piece.role === "paid"
    : piece.kind === "rate" && /^一半$|[付交给收].*成|[定订押]金/.test(piece.text);

/** 先挂账, 没给钱, 月底结, 取货时付: nothing has come in yet; but not 转账付了 and 差的微信付 */
export const ON_CREDIT =
  /[挂欠赊没未记]|差(?!额|多少|的)|(?<!转)[账帐]上|月[底结]|回头|下[次回]|改天|明天|过.天|(?:^|[的款])来?(?:货到|到了|[取拿提见]|[收送]货)/;

/** 还差30, 剩下四十, 尾款40 */
export const IS_REST = /[欠差剩余尾]|还有/;

/** How the money came that the sentence tells of: 收了4块现金; 收定金30，支付宝. On account where none has come yet. */
function payMethodOf(clauses: readonly (readonly Piece[])[], money: readonly MoneyPiece[]): string {
  const told = money.filter(isPayment);
  const paid = told.filter(({ text, value }) => (value > 0 && IS_REST.test(text)) || !ON_CREDIT.test(text));
  // 先欠着，下次给现金
  if (paid.length < told.length && !paid.some(({ value }) => value > 0)) return ON_ACCOUNT;
  const own = clauses.find((clause) => clause.some(({ at }) => at === paid[0]?.at)) ?? [];
  const tellsPayment = ({ kind }: Piece) => kind !== "goods";
  return payMethodFromText(textOf(paid)) || payMethodFromText(textOf(own.filter(tellsPayment)));
}

/** 今天下班前发给林律师 and 明天给他报个价 tell until when the quote itself is wanted. */
export const datesOfQuote = (parts: readonly (readonly Piece[])[]) =>
  parts.filter(
    (part) =>
      parts.flat().some(isDeed("quote")) &&
      part.some(({ kind, text }) => kind === "day" && !/[要取交拿用]/.test(text)) &&
      (part.some(isDeed("quote")) || /[发传](?!货)/.test(textOf(part))),
  );

const ANSWER =
  /^(?:我们?|[再就先得要会能前]|给(?:[他她]们?|客[户人]|人家|对方)?|个)*(?:回(?![来去家学老])|答复|告诉|联系|准信)/;
/** 明天回他, 周五前给答复: when somebody is to be answered, which is no day of the delivery. */
const answersIn = (parts: readonly (readonly Piece[])[]) =>
  parts.flatMap((part) => {
    const at = part.findIndex(({ kind }, place) => kind === "day" && ANSWER.test(textOf(part.slice(place + 1))));
    const answer = at < 0 ? [] : part.slice(at);
    return answer.length === 0 || answer.some(isOfThing) || /[取拿送用]/.test(textOf(answer)) ? [] : [answer];
  });

const IS_TIME = /^(?:[上下]午|[中晌]午|早[上晨]|傍晚|晚上|下班|.{1,3}点)/;
/** 名片3盒 王建国 下午: a time of day behind the order, of which nothing else is said. */
function bareTimeIn(part: readonly Piece[]): string | [] {
  const isOfOrder = isA("day", "filler", "customer", "goods", "trait", "count");
  const last = part.at(-1);
  return last?.kind === "day" && IS_TIME.test(last.text) && part.every(isOfOrder) ? last.text : [];
}

/** 早上送来的稿子, 今天入职11个人, 中午来电话: when something came is no day of the order or its delivery. */
const CAME =
  /[送拿发寄塞带捎传交]过?来(?![\s,，。;]|$|[吧取拿就给])|[新来到走]了|新来|入职|来(?:电话|消息|信息|微信)|(?:微信|信息|消息)过?来|打.{0,3}电话/;
/** 今天忙死了, 今天生意不错: what a day is like says nothing of the order; 今天忙完来拿 does. */
const IS_LIKE =
  /^[^取拿交送完]*(?:[忙累热冷困烦]死|(?:[好太真很都蛮挺]|有点|特别)[忙累热冷困烦闷]|[忙累热冷]得|生意|天气|下[大暴]?[雨雪]|人.{0,3}多)/;
function withoutStory(pieces: readonly Piece[]): readonly Piece[] {
  const isTime = (piece: Piece) => isA("day", "period")(piece) || /[清大]早$/.test(piece.text);
  return pieces.filter((piece, place) => {
    if (!isTime(piece)) return true;
    const end = pieces.findIndex((each, at) => at > place && (isTime(each) || isLink(each, "next")));
    const said = textOf(pieces.slice(place, end < 0 ? undefined : end));
    return !CAME.test(said) && !IS_LIKE.test(said);
  });
}

/** 晚上要，下午四点过来拿; but 晚上要看得清 tells what it is like. */
const DUE_HOUR = /(?:[点午晚早]|下班).*(?:[用取交送拿]|要(?=$|[\s的吧啊呢好急到出给弄做印打挂贴]))(?![走了])/;

/** When it is wanted: 明天开业，今天能弄完吗 is for today, and 今天先付100 tells of money. */
function deliveryIn(parts: readonly (readonly Piece[])[], now: Date, hasBeen = false): Delivery | null {
  // 今晚发走
  const isOfMoney = (piece: Piece) =>
    (isDeed("pay", "receive", "owe")(piece) && !piece.text.startsWith("发")) || isPayment(piece);
  const ofQuote = datesOfQuote(parts);
  const answers = answersIn(parts).flat();
  const told = parts
    // 明天来付钱拿走
    .filter((part) => (!part.some(isOfMoney) || /来.*[拿取]走?$/.test(textOf(part))) && !ofQuote.includes(part))
    .map((part) => part.filter((piece) => !answers.includes(piece)));
  const texts = told.map(textOf);
  const days = texts.filter((part) => parseDeliveryText(part, now));
  const isDue = (part: string) => /[要取交送拿挂]|(?:[完好]|出来)[吗吧不]?$/.test(part);
  // 周五要交的标书，明天得装好
  const due = days.find((part) => isDue(part) && !/[要交用取]的/.test(part)) ?? days.find(isDue);
  const delivery = parseDeliveryText((days.length > 1 && due) || texts.join("，"), now);
  // 下午四点过来拿; but 上午拿走3盒 has been.
  const hour =
    texts.find((text) => !days.includes(text) && DUE_HOUR.test(text)) ??
    (hasBeen || days.length > 0 ? undefined : told.flatMap(bareTimeIn)[0]);
  // 周四三点开会，两点前送到
  return hour && !due ? soonAt(hour, delivery?.date ?? "", now) : delivery;
}

/** 备注走顺丰 */
export const REMARK = /备注(?:一下|上|写上?|里写|是)?[:：\s]*([^\s,，。;；]+)/;

/** Behind a day: what was done on it, or is booked later, as in 补一单昨天的 and 今天的单. */
const HAS_BEEN = /[做印打拿取订要买领搬弄晒]走?[了的]|的[单活账帐]/;
/** 周五做了给我，急着要 is one to come. */
const IS_DUE = /[要取交送]|来拿/;
const IS_LATE = /补[^,，。;]{0,3}[单记开录上]|[漏忘没][^,，。;]{0,3}[记开录]/;
/** 昨天说要, 昨天付了100, 昨天的名片再来3盒: nothing that tells of this order's own day. */
const IS_ASIDE = /^(?:晚上|[上下]午|就|已经?|都|先)*(?:说|约|谈|来?问|打?.?电话|发|给|[付收转交])|^的.*再/;

/** The day that has been: 昨天老李做了3个. 周五 and 12月30号 are so only where something was done on them. */
function pastDay(pieces: readonly Piece[], now: Date): (BookedDay & { at: number; isSure: boolean }) | undefined {
  const today = formatDate(now);
  for (const [place, piece] of pieces.entries()) {
    const text = piece.text.trim();
    const range = isA("day", "period")(piece) && piece.range ? findDateRange(text, now) : null;
    if (!range || /[要交送好用取拿前](?!天)/.test(text)) continue;
    const [before, behind] = [textOf(pieces.slice(0, place)), textOf(pieces.slice(place + 1))];
    // 上周拿走的，补一张: on one of its days.
    if (range.from !== range.to) {
      if (range.to < today && IS_LATE.test(before + behind)) return { at: piece.at, text, date: "", isSure: true };
      continue;
    }
    const isPast = /昨|前天|^上/.test(text);
    const isDone = IS_LATE.test(before + behind) || (HAS_BEEN.test(behind) && (isPast || !IS_DUE.test(behind)));
    if (range.from > today || (range.from === today && !isDone)) continue;
    // 跟昨天那个一样, 目录里1到18号
    if (!isDone && (/[跟和照按像是到]$/.test(before) || /^的?那/.test(behind))) continue;
    const isSure = isDone || isPast;
    const own = clausesOf(pieces.slice(place))[0] ?? [];
    const isOwn = isSure && (isDone || (own.some(isOfThing) && !IS_ASIDE.test(behind)));
    return { at: piece.at, text, date: isOwn ? range.from : "", isSure };
  }
  return undefined;
}

/**
 * 名片5盒收120，宣传单1000张收400, and 宣传单打九折 behind several things, tell the price of one of them. A sum at the end may be
 * that of all.
 */
function withOwnSums(
  items: readonly WantedItem[],
  clauses: readonly (readonly Piece[])[],
  money: readonly MoneyPiece[],
): readonly WantedItem[] {
  const isIn = (clause: readonly Piece[]) => (said: { at: number } | undefined) =>
    clause.some(({ at }) => at === said?.at);
  const namedIn = (clause: readonly Piece[]) => {
    const names = (word: string) => clause.some((piece) => piece.kind === "goods" && piece.word === word);
    return items.filter(({ words, figures }) => words.some(names) || Object.values(figures).some(isIn(clause)));
  };
  const hasSum = (clause: readonly Piece[]) =>
    money.some((piece) => piece.kind === "money" && piece.role === "amount" && isIn(clause)(piece));
  /** 名片2盒，50块，海报5张，20块: a sum between things is that of the one before it, and so are those that follow. */
  function namedBefore(place: number): WantedItem[] {
    const start = clauses.slice(0, place).map(hasSum).lastIndexOf(true) + 1;
    const isBetween = clauses.slice(place + 1).some((later) => namedIn(later).some((item) => !isFee(item)));
    const isNext = start > 0 && namedIn(clauses[start - 1] ?? []).length === 0;
    const isSum = hasSum(clauses[place] ?? []) && (isBetween || isNext);
    return isSum ? [...new Set(clauses.slice(start, place).flatMap(namedIn))] : [];
  }
  const told = clauses.flatMap((clause, place) => {
    const own = namedIn(clause);
    const named = own.length > 0 ? own : namedBefore(place);
    const sums = money.filter(
      (piece) => (piece.kind === "rate" || /^(?:asked|amount)$/.test(piece.role)) && isIn(clause)(piece),
    );
    const [[item, other], [price, more]] = [named, sums];
    const isAtEnd = clause.some(isFigure) && place === clauses.length - 1 && price?.value !== 0;
    return item && price && !other && !more ? [{ item, price, isAtEnd }] : [];
  });
  const isOwn = items.length > 1 && (told.length > 1 || told.some(({ isAtEnd }) => !isAtEnd));
  return items.map((item) => {
    const { price } = (isOwn && !item.price && told.find((each) => each.item === item)) || item;
    return price ? { ...item, price } : item;
  });
}

/** Reads what is to be made, for whom and until when. */
export function parseOrderText(sentence: Sentence, now = new Date()): OrderText {
  const { typed, pieces: said, customerName, shop } = asOrder(sentence);
  const { pieces, doubtful } = settleYuan(said, shop.products);
  const { told, otherCustomer, contact } = oneOrderOf(pieces, customerName, sentence.shop.customerNames);
  const budget = findBudget(told);
  const clauses = clausesOf(told);
  const covers = clauses.map((clause) => coverOf(clause, told));
  const talk = clauses.flatMap((clause, place) => {
    const before = clauses.slice(0, place).flat();
    return talkIn(
      clause,
      before.some(isA("goods", "trait")),
      told.some(namesThing),
      !clauses.some((other) => other !== clause && other.some(namesThing)),
      before.some(namesThing) && !before.some(isFigure),
    );
  });
  const purposes = clauses.flatMap(purposesIn);
  const beside = [...covers.flat(), ...talk, ...purposes];
  const ordered = told.filter((piece) => !beside.includes(piece));
  const all = readItems(
    ordered.filter((piece) => piece !== budget?.piece),
    shop.products,
  );
  const wanted = all.filter(isWanted);
  const others = all.filter((item) => !isWanted(item)).flatMap(({ unknown }) => unknown);
  // 其中一套打八折 holds for no other one.
  const isOfSome = ({ at }: Piece) =>
    clauses.some((clause) => clause.some(({ text }) => text === "其中") && clause.some((piece) => piece.at === at));
  // 易拉宝2个，一共200块，运费15块，总共215: the goods cost what is said before the fee, unless that is 含运费.
  const fee = wanted.find(isFee)?.price;
  const isOfGoods = (piece: MoneyPiece) =>
    fee && piece.kind === "money" && piece.role === "total" && piece.at < fee.at && !/[含包]|其中|在内/.test(typed);
  const money = moneyOf(told)
    .filter(({ at }) => at !== budget?.piece.at)
    .map((piece): MoneyPiece => {
      const { value, text, at }: MoneyPiece = piece;
      if (isOfGoods(piece)) return { kind: "money", role: "amount", value, text, at };
      return isOfSome(piece) && !isPayment(piece) ? { kind: "money", role: "fee", value, text, at } : piece;
    });
  // 名片3盒算25, 海报10张12块，现金付了: of one thing it may be what each costs.
  const [only, another] = wanted.filter((item) => !isFee(item));
  const [sum, more] = money.filter((piece): boolean => (!fee || piece.at < fee.at) && !isPayment(piece));
  const isBare =
    sum?.kind === "money" && !more && (fee ? /^(?:asked|amount)$/ : /^(?:asked|amount|total)$/).test(sum.role);
  // 一块KT板，收了40: a little above the price list that is what it costs.
  const [got, rest] = money.filter((piece) => isPayment(piece) && piece.value > 0);
  const isWhole = !fee && !sum && !rest && got !== undefined && /^[^定订押先]*收了[^定订押]*$/.test(got.text);
  const price = isBare ? sum : isWhole ? got : undefined;
  const items =
    only && !another && !only.price && price
      ? wanted.map((item) => (item === only ? { ...item, price } : item))
      : withOwnSums(wanted, clauses, money);
  const isMoney = ({ at }: Piece) => at === budget?.piece.at || money.some((each) => each.at === at);
  const missed = clausesOf(ordered).flatMap((clause) =>
    leftOver(withoutDeclined(clause), (piece) => isMoney(piece) || isTaken(piece, wanted)),
  );
  // 一张图打五张，一共四张图: a sum that nothing comes to.
  const counts = wanted.flatMap(({ figures }) =>
    Object.values(figures).flatMap((each) => ("value" in each ? each.value : [])),
  );
  const comesTo = (value: number) =>
    counts.includes(value) ||
    counts.reduce((sum, each) => sum + each, 0) === value ||
    counts.reduce((product, each) => product * each, 1) === value;
  const sums = told.filter(
    (piece, place) => piece.kind === "count" && isLink(told[place - 1], "total") && !comesTo(piece.value),
  );
  const past = pastDay(withoutStory(sentence.pieces), now);
  const parts = partsOf(past?.isSure ? told.filter(({ at }) => at !== past.at) : told);
  const delivery = deliveryIn(parts.map(withoutStory), now, past?.isSure);
  // 海报两张，30号开业: a date of which nobody knows what is on it.
  const other =
    delivery || past ? undefined : withoutStory(told).find(({ kind, text }) => kind === "day" && /[号日]/.test(text));
  const payMethod = payMethodOf(clauses, money);
  const isMethod = ({ text }: Piece) => payMethod !== "" && payMethodFromText(text) === payMethod;
  return {
    customerName,
    ...(contact && { contact }),
    otherCustomer,
    items,
    delivery,
    remark: REMARK.exec(typed)?.[1] ?? "",
    // 周五 is a day to come where nothing tells of another one.
    ...(past &&
      past.date !== formatDate(now) &&
      (past.isSure || !delivery) && { booked: { text: past.text, date: past.date } }),
    ...(other && { booked: { text: other.text.trim(), date: "" } }),
    ...(budget && { budget: budget.value }),
    money,
    payMethod,
    parts,
    doubtful: doubtful.map(({ text }) => text.trim()),
    unread: [
      ...covers.map(textOf),
      ...others,
      ...missed,
      ...sums.map(({ text }) => text),
      ...purposes.map(({ text }) => text),
      ...answersIn(parts).map(textOf),
      ...(typed.match(AS_BEFORE) ?? []),
      ...slipsLeft(textOf(told)),
      // 七十来页
      ...told.filter((piece) => piece.kind === "count" && /.[来多几].$/.test(piece.text)).map(({ text }) => text),
      // 海报只改第3张
      ...told.filter((piece) => piece.kind === "place" && /[页张幅面]$/.test(piece.text)).map(({ text }) => text),
      ...told.filter((piece) => isA("account", "colleague")(piece) && !isMethod(piece)).map(({ text }) => text),
    ],
    question: typed.trim(),
  };
}
