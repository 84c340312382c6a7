/*
 * Makes a draft out of something that is already there: an order from the last quote, a quote from
 * the last order draft, or a new order from one that the customer had before. A message is split
 * at its punctuation into the clauses that carry the wish and those said beside it. The wish picks
 * the source; for an order, withChanges then applies the other clauses one after the other and
 * keeps what it cannot apply in the note, and as an open payment where it tells of paying. Both
 * answer functions return null for a sentence that is not theirs.
 */
import { newId } from "../../../core/basics/ids";
import { compareTexts } from "../../../core/basics/texts";
import { customerNameNow } from "../../../core/customers";
import { isWithin } from "../../../core/periods";
import { draftedQuoteTitle, quoteTitle, titleForCustomer } from "../../../core/quoteLines";
import { leftOutText } from "../../../core/reading/leftOver";
import { payMethodFromText } from "../../../core/reading/payMethodText";
import { isA, isDeed } from "../../../core/reading/pieces";
import { readSentence, type Sentence } from "../../../core/reading/readSentence";
import type { Order } from "../../../core/records/order";
import { readOrder } from "../../../extract/drafts/asOrder";
import { parseDeliveryText } from "../../../extract/drafts/deliveryText";
import { draftOfOrder } from "../../../extract/drafts/orderAgain";
import {
  deliveryFields,
  moneyNotTaken,
  namesOf,
  type OrderDraft,
  totalsOf,
  whenWanted,
} from "../../../extract/drafts/orderDraft";
import { reviseOrderDraft } from "../../../extract/drafts/orderRevision";
import { isPayment, parseOrderText } from "../../../extract/drafts/orderText";
import { asOpen, paymentsLeftOpen } from "../../../extract/drafts/payments";
import { type QuoteDraft, quoteItemsOf, quoteOf } from "../../../extract/drafts/quoteDraft";
import { offerOf, orderOfQuote } from "../../../extract/drafts/quoteRevision";
import { replyWith } from "../aiAnswers";
import { toldOrder } from "../askAgain";
import type { AskOptions, QueryData } from "../askOptions";
import type { AssistantReply } from "../assistantReply";
import { isWholeOrder, ORDERS, wantsOrder } from "../openDrafts";
import { listedOrders } from "../query/checkedQuery";
import type { ShopQuestion } from "../shopQuestion";
import { draftedCustomer, sumText } from "./draftPicks";

// Drafts that are made of what is there: an order of the quote, a quote of the order, and what somebody had last time.

const LONGEST = 32;
const QUOTES = /报个?价|报价单/;
/**
 * Tested against the whole message when a draft is turned into the other kind, so 开单，多少钱 is no
 * wish for an order.
 */
const ASKS = /怎么|多少|哪|吗|什么|[?？]/;

/**
 * Customers and days are not among these kinds, so 给启明小学开单 still names nothing that is to be made.
 */
const SAYS = isA("goods", "count", "number", "size", "area", "length", "trait", "money", "rate");
/** Whether the sentence names nothing that is to be made; 再来一份 does not. */
const namesNothing = ({ typed, pieces }: Sentence) =>
  typed.length <= LONGEST &&
  !ASKS.test(typed) &&
  !pieces.some((piece) => SAYS(piece) && !(isA("count", "number")(piece) && piece.value === 1));
/** 又要名片，跟上回一样多 names only what of it is wanted. */
const namesGoods = ({ pieces, ...sentence }: Sentence) =>
  namesNothing({ ...sentence, pieces: pieces.filter((piece) => !isA("goods")(piece)) });

/**
 * The ASCII full stop is no separator, which keeps 3.5米 in one piece. Blank parts are dropped, so
 * 开单。 gives one clause and not two.
 */
const clausesOf = ({ typed }: Sentence) => typed.split(/[,，。;；]/).filter((clause) => clause.trim());

/** 挂账, 用预存扣, 微信转过来了 */
const tellsPayment = (clause: string, shop: Sentence["shop"]) =>
  readSentence(clause, shop).pieces.some((piece) => isDeed("pay", "receive", "owe")(piece) || isPayment(piece)) ||
  payMethodFromText(clause) !== "" ||
  /预存|余额|储值/.test(clause);

/** The draft as the clauses beside the wish change it: 周五要, 挂账, 名片改成5盒. What is not understood is named. */
function withChanges(
  drafted: OrderDraft,
  clauses: readonly string[],
  { shop }: Sentence,
  data: QueryData,
  isWish = (_: string) => false,
) {
  // Changes build on each other: each clause is applied to the draft as the clauses before it left
  // it, so their order matters.
  let orderDraft = drafted;
  let told = "";
  // This filter also does the work: an accepted clause replaces the draft, adds to what is told
  // and drops out. What remains is what could not be applied.
  const left = clauses.filter((clause) => {
    const revision = reviseOrderDraft(orderDraft, readSentence(clause, shop), data);
    // A revision that would have to ask something counts as not applied. The wish itself, such as
    // 开单, is dropped without a word, unless it also tells of a payment, which must reach the step
    // below.
    if (!revision || "question" in revision) return !isWish(clause) || tellsPayment(clause, shop);
    orderDraft = revision.draft;
    told += `，${revision.told}`;
    return false;
  });
  // Clauses about paying are added behind the payments that the draft already has, and stay in
  // left as well, so the note names them too.
  const open = left.filter((clause) => tellsPayment(clause, shop)).map(asOpen);
  return {
    orderDraft: {
      ...orderDraft,
      ...(open.length > 0 && { payments: [...(orderDraft.payments ?? []), ...open] }),
      note: leftOutText(left, "带入开单后") + drafted.note,
    },
    told,
    left,
  };
}

const isWish = (clause: string, { shop }: Sentence) => namesNothing(readSentence(clause, shop));

/** The order of what a quote offers, with what is said beside the wish: 给启明小学开单，周五要，挂账. */
export function orderOfOffer(quote: QuoteDraft, said: Sentence, data: QueryData, note: string) {
  // 给启明小学开单，周五要，挂账 is judged clause by clause; a clause that names goods, a size or an amount of
  // money is no wish.
  const wish = clausesOf(said).filter((clause) => isWish(clause, said));
  const named = readSentence(wish.join("，"), said.shop, said.now).customerName;
  // A customer named in the wish goes before the one the quote was made for.
  const customerName = named || quote.customerName;
  const customer = data.customers.find(({ name }) => name === customerName);
  // Later spreads win: the wishes kept with the quote override what orderOfQuote gives, and the
  // customer and the new id override both.
  const order = { ...orderOfQuote(quote, customer), ...quote.wishes, customerName, id: newId("odraft") };
  const title = titleForCustomer(quote);
  // Titles that can be derived from the quote or its customer say nothing new. Only a title that
  // differs from all of these becomes the project name.
  const madeUp = ["", quoteTitle({ ...quote, title: "" }), draftedQuoteTitle(quote.customerName)];
  const draft = { ...order, ...namesOf(order), ...(!madeUp.includes(title) && { projectName: title }) };
  const orderDraft: OrderDraft = { ...draft, ...totalsOf(draft, customer), note };
  // 开单挂账 tells how it is paid as well.
  const besides = said.typed.replace(ORDERS, "，").replace(named, "");
  // Where ORDERS matches 开单, 给启明小学开单挂账 becomes 给，挂账: the comma in place of the wish word makes 挂账
  // a clause of its own, and 给 passes as a wish and is dropped.
  const changed = withChanges(orderDraft, clausesOf({ ...said, typed: besides }), said, data, (clause) =>
    isWish(clause, said),
  );
  // Set after all changes, so that no revision can replace the link to the quote.
  return {
    told: changed.told,
    orderDraft: { ...changed.orderDraft, quoted: offerOf(quote), quoteId: quote.savedAs },
  };
}

/** 客户同意了，开单 and 开单，先付100 behind a quote, and 先报个价 behind an order. */
export function answerOtherKind(
  said: Sentence,
  { lastDraft, lastOrderDraft, isQuoteUnsaved, data }: Omit<AskOptions, "asker">,
): AssistantReply | null {
  if (!lastDraft && !lastOrderDraft) return null;
  const more = clausesOf(said).filter((clause) => !isWish(clause, said));
  const wish = clausesOf(said).filter((clause) => isWish(clause, said));
  // Only the wish is read again, so the limit on length applies to it and not to everything said
  // beside it.
  const sentence = readSentence(wish.join("，"), said.shop, said.now);
  const { typed } = sentence;
  if (ASKS.test(said.typed) || !namesNothing(sentence) || said.pieces.some(isA("goods"))) return null;
  const customerOf = (name: string) => data.customers.find((customer) => customer.name === name);
  const isOrder = wantsOrder(sentence);
  if (lastDraft && isOrder) {
    // No order is drafted from a quote with unsaved changes; the reply asks to save first and then
    // say it again.
    if (isQuoteUnsaved) return replyWith("报价单还没保存。先点「保存报价单」，再说一遍，我就照保存的拟开单草稿。");
    const { orderDraft, told } = orderOfOffer(lastDraft, said, data, "照上一份报价拟的，单价是报给客户的价。");
    return replyWith(`照报价拟了开单草稿${told}：${orderDraft.items.length} 项，${sumText(orderDraft)}。`, {
      orderDraft,
    });
  }
  // Nothing may be said beside this wish, because no further clauses are applied to a quote.
  if (lastOrderDraft && !isOrder && more.length === 0 && QUOTES.test(typed)) {
    const whose = readOrder(said).customerName;
    const isSame = (name: string) => name === lastOrderDraft.customerName;
    // 李姐 is 李姐面馆.
    const isOther =
      whose !== "" &&
      !isSame(whose) &&
      !said.pieces.some((piece) => piece.kind === "customer" && piece.meant.some(isSame));
    // 给王总做报价单 behind the print of somebody's file is about other things.
    if (isOther && (lastOrderDraft.customerName || lastOrderDraft.preview)) return null;
    // Only an order draft without a customer gets here with another name. The name is put in
    // through the same revision as a typed 客户改成…; if that yields no draft, the order stays as it
    // was.
    const named = isOther && reviseOrderDraft(lastOrderDraft, readSentence(`客户改成${whose}`, said.shop), data);
    const order = named && "draft" in named ? named.draft : lastOrderDraft;
    const customer = customerOf(order.customerName);
    const quoteDraft = quoteOf(quoteItemsOf(order.items), { ...order, customer });
    return replyWith(`照开单草稿拟了报价：${quoteDraft.items.length} 项，${sumText(quoteDraft, "报")}。`, {
      quoteDraft,
    });
  }
  return null;
}

const LAST_TIME = /(?:上次|上回|上一[次单回]|上张单|之前|以前|老样子|照旧|原样)/;
/**
 * 老样子 is in both patterns, and 照旧 matches both as well, so either satisfies the two tests of
 * isSameAgain by itself.
 */
const SAME = /一样|照|再[来做要开]|老样子/;

/** 照上次那单再做一份，条幅改成20米，周五要: what is wanted again, and what is said of it behind. */
function wantedAgain(sentence: Sentence): { again: Sentence; more: readonly string[] } {
  const clauses = clausesOf(sentence);
  // The wish reaches to the last clause that matches either pattern. For 照上次那单再做一份，条幅改成20米，周五要
  // that is the first, so end is 1 and two clauses are left as changes. Without a match end is 0
  // and the wish is empty.
  const end = clauses.map((clause) => SAME.test(clause) || LAST_TIME.test(clause)).lastIndexOf(true) + 1;
  return {
    again: readSentence(clauses.slice(0, end).join("，"), sentence.shop, sentence.now),
    more: clauses.slice(end),
  };
}

/** 李姐面馆上次的单子，照原样再开1份, 启明小学跟上次一样: an order that is stored, whatever is drafted. */
export function isSameAgain(sentence: Sentence): boolean {
  const { again } = wantedAgain(sentence);
  // 老样子 alone is not enough: it takes a 再 or a customer to make it an order.
  const isOrder = /再/.test(again.typed) || again.customerName !== "";
  return SAME.test(again.typed) && LAST_TIME.test(again.typed) && isOrder && namesGoods(again);
}

/** 启明小学跟上次一样, 照启明小学2月23号那单再做一份, and 照样再来一单 behind an order that was told: what the customer had, at the prices of that order. */
export function answerLastTime(question: ShopQuestion): AssistantReply | null {
  const { data, asker, options } = question;
  const { again: sentence, more } = wantedAgain(question.sentence);
  const { typed } = sentence;
  // The customer of the order draft at hand stands in only for a complete wish, as in 照样再来一单, and
  // only when the sentence names nobody.
  const ofDraft = (isSameAgain(question.sentence) && options.lastOrderDraft?.customerName) || "";
  const named = question.sentence.customerName || ofDraft;
  if (!SAME.test(typed) || !namesGoods(sentence)) return null;
  const goods = sentence.pieces.filter(isA("goods"));
  // Without goods in the wish every item counts. Otherwise an item counts when its name contains
  // one of the words, in whatever case.
  const isMeant = ({ name }: { name: string }) =>
    goods.length === 0 || goods.some(({ word }) => name.toLowerCase().includes(word.toLowerCase()));
  const code = options.session?.task === "query" ? toldOrder(options) : undefined;
  const listed = listedOrders(asker, data.orders);
  // A code typed in the wish goes first, in lower case too. Orders with an empty code are passed
  // over, since every text contains the empty string.
  const told =
    listed.find((order) => order.code && typed.toUpperCase().includes(order.code)) ??
    listed.find((order) => order.code === code && order.customerName.includes(named));
  // A day picks the old order only next to words like 那单; in 照上次再来一单，礼拜五要 it tells when the new
  // one is wanted.
  const day = /[那这]一?[单张笔次回]/.test(typed) ? sentence.pieces.filter(isA("day", "period"))[0]?.range : undefined;
  if (!told && !day && !LAST_TIME.test(typed)) return null;
  const { customer, customerName, whichOne } = draftedCustomer(told?.customerName ?? named, data.customers);
  if (whichOne) return replyWith(whichOne.replace("带入后请选客户。", "说全名，我就照上次的拟一张。"));
  if (!customerName) return replyWith("是哪位客户？比如说「启明小学跟上次一样」，我就照他上次的单拟一张。");
  const isOfDay = ({ businessDate }: Order) => !day || isWithin(day, businessDate);
  // Used twice: on the orders the asker may see, to find the source, and on all orders, to tell a
  // hidden order from none at all.
  const hadBefore = (order: Order) =>
    customerNameNow(data.customers, order) === customerName && isOfDay(order) && order.items.some(isMeant);
  // Newest first. The filter makes a new array, so sorting leaves listed as it is.
  const [last] = told ? [told] : listed.filter(hadBefore).sort((a, b) => compareTexts(b.businessDate, a.businessDate));
  if (!last) {
    const what = goods.length > 0 ? `「${goods.map(({ text }) => text).join("、")}」的单` : "单";
    const none = day ? `那时候没有开过${what}` : `还没有开过${what}，没有上次可以照`;
    const why = data.orders.some(hadBefore) ? "上次的单已经审核，员工账号看不到" : none;
    return replyWith(`「${customerName}」${why}。说说要做什么，我来拟。`);
  }
  const said = parseOrderText(sentence);
  // 照上次再来一单，礼拜五要
  const isWanted = sentence.pieces.some(({ kind, text }) => kind === "day" && /[要取交送拿用前]/.test(text));
  // Items are picked before the draft is made, and the totals are then worked out from those that
  // remain.
  const same = draftOfOrder({ ...last, items: last.items.filter(isMeant) }, data.customers);
  const drafted: OrderDraft = {
    ...same,
    ...totalsOf(same, customer),
    requirement: [last.requirement, whenWanted(said)].filter(Boolean).join("，"),
    ...deliveryFields(isWanted ? parseDeliveryText(typed) : null),
    payments: paymentsLeftOpen(said.money),
    note: moneyNotTaken(said, () => false, "开单") + same.note,
  };
  // 条幅改成20米 and the like are applied last, on top of the finished copy.
  const { orderDraft, told: changed, left } = withChanges(drafted, more, sentence, data);
  // 老样子，20个胸牌 orders these.
  if (left.some((clause) => isWholeOrder(readSentence(clause, sentence.shop)))) return null;
  return replyWith(
    `照「${customerName}」${day ? last.businessDate.slice(0, 10) : "上次"}的单拟了草稿${changed}：${orderDraft.items.length} 项，${sumText(orderDraft)}。`,
    { orderDraft },
  );
}
