import { normalizeDiscountRate } from "../../core/basics/numbers";
import { priceForCustomer } from "../../core/orderMath";
import { isHeardAs } from "../../core/reading/learnt/roles";
import { isTelling, leftOutText } from "../../core/reading/leftOver";
import { endOf, isA, isDeed, type Piece, textOf } from "../../core/reading/pieces";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import { changeItems } from "./changeLines";
import { clausesOf, isLink, isSmall } from "./clauses";
import { changeCustomer, copyForOther } from "./customerChange";
import { SAYS } from "./draftChange";
import { asksSum, LONGEST_REVISION } from "./draftText";
import {
  type Change,
  changesNothing,
  type DraftShop,
  isOfBooks,
  isOfOther,
  isOther,
  type Later,
  readLater,
  type Step,
} from "./laterSentence";
import {
  asTyped,
  invoiceNote,
  isInstruction,
  leftOpen,
  namesOf,
  type OrderDraft,
  type OrderDraftItem,
  totalsOf,
  WHEN,
} from "./orderDraft";
import { isPayment, REMARK } from "./orderText";
import { readAsOrder } from "./orderWords";
import { openTexts, paymentsLeftOpen } from "./payments";
import { changePrices, settleWhole, takeAsSum } from "./priceChange";
import { addBringing, addNote, changeDelivery, changePayment, describeLines, noteOf } from "./termChange";

// "交期改成后天上午", "海报不要了，再加两个易拉宝", "按25算": what a later sentence changes in a drafted order. `readLater` reads it as it
// is meant behind the draft, each of the ways takes out of it what it understands, and what nobody has used is named.

/**
 * The corrected draft with what was done (已把…), maybe without any line, or another one for another customer; or what the
 * sentence leaves open.
 */
export type OrderRevision<Draft> = { draft: Draft; told: string; isAnother?: boolean } | { question: string };

/** What a later sentence can be. Of what two could understand the first has it. */
const WAYS: readonly ((said: Later, draft: OrderDraft) => Step)[] = [
  takeAsSum, // 25块是钱
  addNote, // 备注要圆角, 加急, 其中一盒要红色
  changeCustomer, // 给启明小学的
  copyForOther, // 给金鼎物业也做5盒
  changeDelivery, // 明天要
  changePrices, // 按25算; 桌牌按18，胸牌按4块5
  changeItems, // 改成6张, 再加海报2张, 名片不要了, 80×120的
  settleWhole, // 一共80, 打八折
  changePayment, // 微信付清了, 挂账
  describeLines, // 名片印红字
  addBringing, // 明天送货上门
];

/** What one reading of the sentence makes of the draft, and what of it nobody has used. */
interface Revised<Draft> {
  draft: Draft;
  noted: readonly string[];
  told: readonly string[];
  left: readonly string[];
}

/**
 * The draft as the sentence corrects it; null when it corrects nothing of it. Where the sentence as a whole leaves something
 * over, each clause is taken by itself: 改成5盒 给王建国 后天要. What nobody has used then is named.
 */
export function reviseOrderDraft<Draft extends OrderDraft>(
  draft: Draft | null | undefined,
  typed: Sentence,
  shop: DraftShop = {},
  now = new Date(),
): OrderRevision<Draft> | null {
  const isOfDraft =
    draft?.items.length &&
    typed.typed.length <= LONGEST_REVISION &&
    !isOfOther(typed, draft) &&
    !isOfBooks(typed.pieces, draft, typed.now);
  if (!isOfDraft) return null;
  const whole = reviseDraft(draft, typed, shop, now);
  const isWhole = whole !== null && "draft" in whole;
  const parted = isWhole && whole.left.length === 0 ? null : reviseByClause(draft, typed, shop, now);
  const revised = parted && !(isWhole && whole.left.length <= parted.left.length) ? parted : whole;
  return revised && "draft" in revised ? withNote(draft, revised) : revised;
}

/** The sentence as its marks and blanks part it. What is to be written on something may hold blanks. */
function partsOf(pieces: readonly Piece[]): Piece[][] {
  const parts: Piece[][] = [[]];
  for (const piece of pieces) {
    const isMark = /^[\s,.。;!]+$/.test(piece.text);
    if (!isMark) parts.at(-1)?.push(piece);
    if (isMark || /\s$/.test(piece.text)) parts.push([]);
  }
  return parts.filter(({ length }) => length > 0);
}

/** 画面他自己带, 做好了打电话给周老师, 备注红底白字; 他又来电话了 wishes for nothing. */
const isRemark = (clause: readonly Piece[]) =>
  (isInstruction(clause) &&
    clause.some((piece) => isLink(piece, "part") || !(isSmall(piece) || piece.kind === "tells"))) ||
  REMARK.test(textOf(clause));

const isMeant = isA("customer", "supplier", "money", "rate", "day", "period");
/** 便宜点, and words that nobody knows and that may change a sum or what the thing is like. */
const isOpen = (piece: Piece) =>
  (isDeed("lower")(piece) && /便宜|优惠|折/.test(piece.text)) ||
  (piece.kind === "unknown" && piece.text.length > 1 && isTelling(piece.text));
/** Whether somebody has to use the clause: it is no talk, and no reason for what is wanted. */
const saysMore = (clause: readonly Piece[]) =>
  isRemark(clause) ||
  WHEN.test(textOf(clause)) ||
  clause.some((piece) => SAYS(piece) || isMeant(piece) || isOpen(piece));

/** 不做了; 客户反悔了，别做了 */
function givesUp(pieces: readonly Piece[]): boolean {
  const isRemoval = (clause: readonly Piece[]) =>
    clause.some(isDeed("remove")) &&
    clause.every((piece) => isSmall(piece) || isDeed("remove")(piece) || piece.text === "了");
  return clausesOf(pieces).some(isRemoval) && !pieces.some((piece) => SAYS(piece) || isMeant(piece));
}

/** Prices that were agreed on stay without the customer's rate; a price for the whole ends with the lines that it was for. */
function pricesOf(
  { items, priceOverride, hasAgreedPrices }: OrderDraft,
  before: OrderDraft,
  { products, customer }: Later,
) {
  if (items === before.items) return { priceOverride, hasAgreedPrices };
  const isAgreed = ({ productId, price, productQty }: OrderDraftItem) => {
    const product = products.find(({ id }) => id === productId);
    return product !== undefined && productQty === undefined && price !== priceForCustomer(product, customer);
  };
  const isRated = normalizeDiscountRate(customer?.discountRate) !== 100;
  const agreed = items.filter(isAgreed);
  const isNew = priceOverride?.target === "total" && priceOverride !== before.priceOverride;
  const total = isNew || priceOverride?.target === "rate" ? priceOverride : undefined;
  const [only, other] = items;
  if (agreed.length === 0) return { priceOverride: total, hasAgreedPrices };
  if (only && !other)
    return { priceOverride: total ?? { target: "item" as const, value: only.price }, hasAgreedPrices };
  return { priceOverride: total, hasAgreedPrices: !isRated || agreed.length === items.length || hasAgreedPrices };
}

/** With the lines, the prices and the sum as they are by now. */
function withChange<Draft extends OrderDraft>(draft: Draft, { fields }: Change, said: Later): Draft {
  const next = { ...draft, ...fields };
  const priced = { ...next, ...pricesOf(next, draft, said) };
  return { ...priced, ...totalsOf(priced, said.customer) };
}

/** What nobody has used: whole clauses, and open words in others. */
const leftOf = ({ read, pieces }: Later, used: readonly Piece[], isTalk: (piece: Piece) => boolean): string[] =>
  partsOf(read).flatMap((part) => {
    const isIn = (piece: Piece) => part.some((each) => piece.at < endOf(each) && endOf(piece) > each.at);
    if (!used.some(isIn)) return part.every(isTalk) || !saysMore(part) ? [] : textOf(part);
    return pieces.filter((piece) => isIn(piece) && (isOpen(piece) || isPayment(piece))).map(({ text }) => text.trim());
  });

/** One reading of the sentence; null where it changes nothing of the draft, or only half of it was understood. */
function reviseDraft<Draft extends OrderDraft>(
  draft: Draft,
  typed: Sentence,
  shop: DraftShop,
  now: Date,
): Revised<Draft> | { question: string } | null {
  const said = readLater(typed, draft, shop, now);
  if (!said) return null;
  if (givesUp(said.pieces)) return { draft: { ...draft, items: [] }, noted: [], told: [], left: [] };
  const done: Change[] = [];
  let next = draft;
  for (const way of WAYS) {
    const change = way(said, next);
    if (change && "question" in change) return change;
    if (!change) continue;
    done.push(change);
    next = withChange(next, change, said);
  }
  // 给王建国做5张海报 orders something new.
  if (done.length === 0 || said.pieces.some((piece) => SAYS(piece) || isA("customer")(piece))) return null;
  // 滨江社区的，改成8张 names the customer again, and 他电话多少 behind their draft asks for no sum.
  const news = done.filter(({ told }) => told !== `客户改成 ${draft.customerName}`);
  if (news.length === 0 && asksSum(said.text)) return null;
  const changes = news.length > 0 ? news : done;
  const settles = done.flatMap((change) => change.settles);
  const missing = next.missing.filter((word) => !settles.includes(word));
  const unpaid = paymentsLeftOpen(said.pieces.filter(isA("money")));
  const [named, names] = [namesOf(draft), namesOf({ ...next, missing })];
  const used = said.heard.filter((piece) => !said.pieces.includes(piece));
  return {
    draft: {
      ...next,
      ...(unpaid.length > 0 && { payments: unpaid }),
      ...(draft.taskName === named.taskName && { taskName: names.taskName }),
      ...(draft.projectName === named.projectName && { projectName: names.projectName }),
      missing,
      ...(draft.canConfirm !== undefined && { canConfirm: missing.length === 0 }),
    },
    noted: changes.map((change) => change.noted),
    told: changes.map((change) => change.told),
    left: leftOf(said, used, isHeardAs("talk", typed.pieces)),
  };
}

/** Null where a clause is neither understood nor a remark. */
function reviseByClause<Draft extends OrderDraft>(
  draft: Draft,
  sentence: Sentence,
  shop: DraftShop,
  now: Date,
): Revised<Draft> | null {
  const parts = partsOf(sentence.pieces);
  const isTalk = isHeardAs("talk", sentence.pieces);
  let next = draft;
  const done: Revised<Draft>[] = [];
  const wishes: string[] = [];
  for (const part of parts.length > 1 ? parts : []) {
    const said = readSentence(asTyped(textOf(part), sentence.typed), sentence.shop);
    const revised = reviseDraft(next, said, shop, now);
    if (revised) {
      if ("question" in revised || revised.draft.items.length === 0 || revised.draft.id !== draft.id) return null;
      next = revised.draft;
      done.push(revised);
      continue;
    }
    const { pieces } = readAsOrder(said, draft.items);
    if (changesNothing(pieces)) continue;
    if (pieces.some(isOther)) return null;
    if (part.every(isTalk) || !saysMore(pieces)) continue;
    if (!isRemark(pieces)) return null;
    wishes.push(said.typed);
  }
  if (done.length === 0) return null;
  const wish = wishes.length > 0 ? [noteOf(wishes.join("，"), next)] : [];
  return {
    draft: { ...next, ...wish[0]?.fields },
    noted: [...done, ...wish].flatMap(({ noted }) => noted),
    told: [...done, ...wish].flatMap(({ told }) => told),
    left: done.flatMap(({ left }) => left),
  };
}

/** The note tells what was done, and what nobody has used. */
function withNote<Draft extends OrderDraft>(
  before: Draft,
  { draft, noted, told, left }: Revised<Draft>,
): OrderRevision<Draft> {
  const isAnother = draft.id !== before.id;
  const isPriceGone = before.priceOverride?.target === "total" && !draft.priceOverride;
  const unpaid = openTexts(draft).filter((text) => !left.includes(text));
  const note = [
    `${isAnother ? "这是照你上一张开单草稿另拟的" : "这是在你上一张开单草稿上改的"}：${noted.join("，")}。`,
    isPriceGone && "**原来说好的整单价不再算数，请重新说。**",
    leftOutText(left, "带入开单后"),
    invoiceNote(draft),
    leftOpen(unpaid, "开单"),
  ];
  return { draft: { ...draft, note: note.filter(Boolean).join("") }, told: told.join("，"), isAnother };
}
