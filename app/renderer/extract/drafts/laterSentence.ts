import { formatDate } from "../../core/basics/dates";
import { isA, isDeed, type Piece, type PieceOf, textOf } from "../../core/reading/pieces";
import { plainText } from "../../core/reading/plainText";
import type { Goods } from "../../core/reading/priceList";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { findDraftCustomer } from "../../parts/handoff/orderDrafts";
import { OLD_DEBT, readOrder } from "./asOrder";
import { clausesOf, corrects, isLink, isSmall, moreFirst } from "./clauses";
import { partCorrections, SAYS } from "./draftChange";
import { asksSum } from "./draftText";
import { type OrderDraft, TO_DO } from "./orderDraft";
import { isPayment, type MoneyPiece, ON_CREDIT } from "./orderText";
import { readAsOrder } from "./orderWords";
import { namesGoods } from "./wishes";
import { settleYuan } from "./yuan";

// A sentence as it is meant behind a drafted order: 一半 is half of what is drafted, and 多少钱 asks for nothing new.

/** What the shop sells, and to whom. */
export interface DraftShop {
  products?: readonly Product[];
  customers?: readonly Customer[];
}

/** Whoever understands a part of the sentence takes its pieces out. */
export interface Later {
  pieces: readonly Piece[];
  /** What is said of money that has come. */
  payment: readonly Piece[];
  /** What is said of the sum of all, for the lines as they are in the end. */
  whole?: readonly [MoneyPiece, ...MoneyPiece[]];
  text: string;
  /** All of it, as it was read and as it is meant. */
  read: readonly Piece[];
  heard: readonly Piece[];
  products: readonly Product[];
  customers: readonly Customer[];
  /** Whose order it is by now. */
  customer: Customer | undefined;
  now: Date;
}

export interface Change {
  fields: Partial<OrderDraft>;
  /** For the draft's note, and for the answer. */
  noted: string;
  told: string;
  /** What the draft lacks no more. */
  settles: readonly string[];
}
export type Step = Change | { question: string } | undefined;

/** The sentence, read with what only this draft names: a document may sell what the price list lacks. */
function withGoods(sentence: Sentence, lines: readonly Goods[]): Sentence {
  const { typed, shop } = sentence;
  const { products = [] } = shop;
  const own = lines.filter(({ name }) => !products.some((product) => product.name === name));
  return own.length > 0 ? readSentence(typed, { ...shop, products: [...products, ...own] }) : sentence;
}

/** 挂启明中学, 记启明中学账上 and 给启明中学挂账 tell whose order it is, and that it is not paid yet. */
function withAccount(sentence: Sentence): Sentence {
  const { typed, shop, pieces } = sentence;
  const { text = "" } = pieces.find(isA("customer")) ?? {};
  // 写启明中学的 tells whose order it is, and no wording.
  if (text && typed.trim() === `写${text}的`) return readSentence(`是${text}的`, shop);
  const [before = "", after = ""] = text ? typed.split(text) : [];
  const [begin = ""] = /(?:[挂记][在到]?|给)$/.exec(before) ?? [];
  const [end = ""] = /^(?:的?(?:账上|头上|名下)|先?挂账)/.exec(after) ?? [];
  return begin && /挂|[上下]$/.test(begin + end)
    ? readSentence(
        typed.replace(begin + text + end, () => `${text}的,挂账`),
        shop,
      )
    : sentence;
}

/** 先印一半 and 减一半 of the one line that is drafted; but 少一半钱. */
function asHalf(piece: Piece, said: readonly Piece[], { items: [only, other] }: OrderDraft): Piece {
  const isFewer = (each: Piece) => isDeed("lower")(each) && /^[减少]/.test(each.text) && !/[钱价款]/.test(textOf(said));
  const isOfNumber = said.some((each) => isDeed("make", "change")(each) || isFewer(each));
  const isHalf = piece.text === "一半" && isOfNumber && only && !other && only.qty % 2 === 0;
  const { text, at } = piece;
  return isHalf ? { kind: "count", value: only.qty / 2, unit: only.unit, text, at } : piece;
}

/** 80块现金收了 tells what all costs, and that it was paid. */
const withPaymentApart = (pieces: readonly Piece[]): readonly Piece[] =>
  pieces.flatMap((piece, place): Piece[] => {
    const [before, next] = [pieces[place - 1], pieces[place + 1]];
    const isPaid = (each: Piece | undefined) => each !== undefined && isPayment(each) && each.value === 0;
    if (isPaid(piece) && isBareSum(before)) return [{ kind: "link", link: "next", text: "", at: piece.at }, piece];
    return isBareSum(piece) && isPaid(next) ? [{ ...piece, role: "total" }] : [piece];
  });
const isBareSum = (piece: Piece | undefined): piece is PieceOf<"money"> =>
  piece?.kind === "money" && /^(?:amount|asked|total)$/.test(piece.role);

/** 再加海报2张，10块一张 tells what these cost, and nothing of the lines that are there. */
const withOwnPrice = (pieces: readonly Piece[]): readonly Piece[] =>
  pieces.filter((piece, place) => {
    const [added] = pieces
      .slice(0, place)
      .filter((each) => isLink(each, "next", "more"))
      .slice(-1);
    const [next = []] = clausesOf(pieces.slice(place));
    const isPrice = (each: Piece) => each.kind === "money" && each.role === "price";
    const isOwn = next.some(isPrice) && next.every((each) => isSmall(each) || isPrice(each));
    return !(isLink(piece, "next") && isLink(added, "more") && isOwn);
  });

/** 换成双面的多少钱 asks for the sum of what it changes, and 海报5张多少钱, or 一盒多少钱, for a price of its own. */
function withoutAsking(pieces: readonly Piece[]): readonly Piece[] {
  const isOfOne = (piece: Piece) => piece.kind === "count" && piece.value === 1;
  const isOwn = pieces.some((piece) => piece.kind === "goods" || isOfOne(piece)) && !pieces.some(corrects);
  const isAsking = (piece: Piece) =>
    piece.kind === "asks" || isDeed("make")(piece) || (piece.kind === "unknown" && piece.text.length === 1);
  return isOwn ? pieces : pieces.filter((piece) => !isAsking(piece));
}

/** 那开单吧，东方律所的 behind 易拉宝2个多少钱 tells whose order it is. */
function withoutOrder(pieces: readonly Piece[], { customerName }: OrderDraft): readonly Piece[] {
  const isOrder = isDeed("order");
  const isWhose =
    !customerName &&
    pieces.some(isA("customer")) &&
    pieces.every((piece) => isSmall(piece) || isA("customer")(piece) || isOrder(piece));
  return isWhose ? pieces.filter((piece) => !isOrder(piece)) : pieces;
}

/** 那还差多少 behind 付了50, which the answer tells anyway; 250给他，开单; 海报一张十二块，名片不变. */
export function changesNothing(clause: readonly Piece[]): boolean {
  const isOnly = (isIt: (piece: Piece) => boolean) =>
    clause.some(isIt) && clause.every((piece) => isSmall(piece) || isIt(piece));
  const isAsked = clause.some(isA("asks")) && isOnly((piece) => isA("asks")(piece) || isDeed("owe")(piece));
  return isAsked || isOnly(isDeed("order")) || (isOnly(isA("goods")) && /不[动变改]|照旧/.test(textOf(clause)));
}

/** 挂账, 已经付了 and 付了30现金 tell only what is paid, and how. */
export function tellsPayment(clause: readonly Piece[]): boolean {
  const isOfPayment = (piece: Piece) => isDeed("owe", "pay", "receive", "book")(piece) || isPayment(piece);
  const isQuiet = (piece: Piece) =>
    isSmall(piece) ||
    isDeed("change")(piece) ||
    isA("tells", "account")(piece) ||
    /^(?:下[次回]|回头|改天)$/.test(piece.text);
  return clause.some(isOfPayment) && clause.every((piece) => isOfPayment(piece) || isQuiet(piece));
}

/** 陈老师 30张A4黑白 and 启明小学再来两个易拉宝 behind the order of 张伟; 启明小学的，再加两个易拉宝 tells whose order it is. */
export function isOfOther(sentence: Sentence, { customerName }: Pick<OrderDraft, "customerName">): boolean {
  const { pieces, typed, shop } = readOrder(sentence);
  const other = pieces.find((piece) => piece.kind === "customer" && !piece.meant.includes(customerName));
  if (!other || pieces.some(isDeed("change")) || !pieces.some(isA("count")) || !namesGoods(pieces)) return false;
  const part = typed.split(/[,，。;；]/).find((each) => plainText(each).includes(other.text)) ?? "";
  const isWish = namesGoods(readSentence(part, shop).pieces);
  return customerName ? isWish || !/的$|客户|是/.test(part) : isWish && !part.includes("加");
}

const STORED = /^(?:元|块钱?)?的?[那这]?[张笔]?(?:订单|单子?(?![页张]))/;

/**
 * What is said of the books: 把启明中学那张40的单子删了 tells by its sum, or by its day, another order than the one that is drafted,
 * and 启明中学今天一共多少钱 asks what was done today.
 */
export function isOfBooks(pieces: readonly Piece[], { total, due }: OrderDraft, now: Date): boolean {
  const isPast = (piece: Piece) => isA("period", "day")(piece) && piece.range && piece.range.to < formatDate(now);
  const isOtherSum = (piece: Piece, place: number) =>
    isA("code", "number", "money")(piece) &&
    STORED.test(textOf(pieces.slice(place + 1))) &&
    ![total, due].includes(Number.parseFloat(piece.text));
  const isAskedOfDay = (clause: readonly Piece[]) =>
    clause.some(isA("asks")) &&
    clause.some((piece) => piece.kind === "day" && !/[要取交送拿来用]/.test(piece.text)) &&
    !clause.some((piece) => SAYS(piece) || /^[改换]/.test(piece.text));
  return (
    (pieces.some(isDeed("remove")) && pieces.some((piece, place) => isPast(piece) || isOtherSum(piece, place))) ||
    clausesOf(pieces).some((clause) => isAskedOfDay(clause) && asksSum(textOf(clause)))
  );
}

/** 备注一下：要圆角, 加急, 带挂绳, 送货到学校; 分两次取，周三先取20本 changes no number. */
export const NOTE =
  /^(?=.*(?:分[两二三四五几\d][次批趟回]|先[取拿送交]走?[\d一二两三四五六七八九十百千]))(.+)$|^\s*(?:(?:再|加个?|帮我)?备注(?:[里写]*(?:一下|上|个)?)[:：,，\s]*(?=.)|(?=(?:要|得)?(?:加急|急用|带[^\d,，]{2,6}|(?:做好|直接|帮我?)*送货?[到去上][^\d,，]{2,8}|送货.*地址.+)$))(.+)$/;

/** Whoever names a stored order, asks something or tells what was paid speaks of no draft. */
export const isOther = (piece: Piece) =>
  piece.kind === "asks" ||
  (piece.kind === "code" && !/^\d{2,3}$/.test(piece.text)) ||
  isDeed("buy", "pay", "earn", "receive", "owe", "top up", "give back", "book", "quote", "order")(piece);

/** 启明小学付了500 and 把以前欠的一起结了 pay other orders; 启明小学的，付了500 and 给启明小学挂账 tell whose order it is. */
function paysDebt(
  clauses: readonly (readonly Piece[])[],
  text: string,
  { customerName, payments }: OrderDraft,
): boolean {
  const isPaid = (piece: Piece) => piece.kind === "money" && piece.role === "paid";
  const isOfOther = (piece: Piece) => piece.kind === "customer" && !piece.meant.includes(customerName);
  const isOld = /以前|之前|前面|上[次回个]|[老旧]账/.test(text) || (!payments && OLD_DEBT.test(text));
  return (
    (isOld && clauses.some(tellsPayment)) ||
    clauses.some((clause) => clause.some(isPaid) && clause.some(isOfOther) && !ON_CREDIT.test(textOf(clause)))
  );
}

/** Null where it speaks of something else than the draft. */
export function readLater(
  typed: Sentence,
  draft: OrderDraft,
  { products = [], customers = [] }: DraftShop,
  now: Date,
): Later | null {
  const { pieces: read, typed: text } = readAsOrder(readOrder(withGoods(withAccount(typed), draft.items)), draft.items);
  const said = withPaymentApart(settleYuan(read, products, draft).pieces);
  const halved = said.map((piece) => asHalf(piece, said, draft));
  const kept = clausesOf(halved).filter(changesNothing).flat();
  // 启明小学付了50 behind their own draft
  const isPayer = (piece: Piece) =>
    piece.kind === "customer" &&
    piece.meant.join() === draft.customerName &&
    halved.some((each) => isPayment(each) && each.value > 0);
  const told = halved.filter((piece) => !isPayer(piece) && !kept.includes(piece));
  const pieces = withoutOrder(
    partCorrections(withOwnPrice(moreFirst(asksSum(text) ? withoutAsking(told) : told))),
    draft,
  );
  const clauses = clausesOf(pieces);
  const isRemark = NOTE.test(text) || TO_DO.test(text);
  if (!isRemark && clauses.some((clause) => clause.some(isOther) && !tellsPayment(clause))) return null;
  if (paysDebt(clauses, text, draft)) return null;
  const payment = clauses.filter(tellsPayment).flat();
  const others = pieces.filter((piece) => !payment.includes(piece));
  return {
    ...{ pieces: others, payment, read, heard: [...kept, ...pieces], products, customers, now },
    text: payment.length > 0 ? textOf(others).replace(/^[,\s]+|[,\s]+$/g, "") : text,
    customer: findDraftCustomer(draft.customerName, customers),
  };
}
