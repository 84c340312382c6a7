import { isA } from "../../core/reading/pieces";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import { corrects, endsWithMore } from "../../extract/drafts/clauses";
import { TO_DO } from "../../extract/drafts/orderDraft";
import type { QuoteDraft } from "../../extract/drafts/quoteDraft";
import { offerOf } from "../../extract/drafts/quoteRevision";
import { isOrderIntent, namesGoods, wantsUnnamed } from "../../extract/drafts/wishes";
import type { AskOptions } from "./askOptions";
import { isWhole } from "./followUps";
import { findMoneyWay, type MoneyWay } from "./intents/moneyWay";
import { expenseCategory } from "./intents/spendingText";
import { type SessionMemory, saidBefore } from "./sessionMemory";

// What of the conversation a sentence can be about.

const OTHER_MONEY: readonly (MoneyWay | undefined)[] = ["spent", "stocked up"];

/** 快递费25: what the shop has spent, and on what. */
const isExpense = ({ pieces, typed }: Sentence) =>
  OTHER_MONEY.includes(findMoneyWay(pieces)) && expenseCategory(typed) !== null && !pieces.some(corrects);

/** 名片四盒, 彩打20张，黑白再打10张: what is to be made, and how much of it. */
export const isWholeOrder = (sentence: Sentence): boolean => {
  if (endsWithMore(sentence.pieces)) return false;
  const more = sentence.pieces.findIndex(corrects);
  const pieces = more < 0 ? sentence.pieces : sentence.pieces.slice(0, more);
  return namesGoods(pieces) && pieces.some(isA("count", "area", "length", "size")) && isOrderIntent(sentence);
};

/** 刚才来了个老师, 散客: whoever comes in has an order of his own. */
const COMES_IN = /^(?:刚才?|刚刚|门口|外面|又|,|，)*(?:来了?[个位]|有[个位]|散客)/;

/** Whether a draft is what the sentence corrects: an order that fits none of its lines, or is somebody else's, is a new one. */
export const isCorrected = <Revision extends object>(
  revision: Revision | null,
  sentence: Sentence,
): revision is Revision =>
  revision !== null && !(isWholeOrder(sentence) && ("question" in revision || COMES_IN.test(sentence.typed)));

/** 孙工说再多晒一套，下午一起拿 */
const wantsMore = ({ pieces }: Sentence) =>
  pieces.some((piece) => piece.kind === "link" && piece.link === "more") &&
  pieces.some(isA("count")) &&
  !pieces.some(isA("asks"));

/** 把报价单 BJ2701020001 转成订单 asks for no order that is there. */
const isOfQuote = (sentence: Sentence) => wantsOrder(sentence) && sentence.typed.includes("报价");

/** Whether it says all by itself, and means the same in a new conversation. */
export const standsAlone = (sentence: Sentence, last?: Sentence): boolean =>
  (isWhole(sentence, last) && !TO_DO.test(sentence.typed) && !wantsMore(sentence) && !isOfQuote(sentence)) ||
  isExpense(sentence);

/** What of the conversation the answer to a sentence may draw on. */
export function inConversation<Options extends Partial<AskOptions>>(options: Options, sentence: Sentence): Options {
  const { session, lastDraft, lastOrderDraft } = options;
  const last = readSentence(session?.lastQueryQuestion ?? "", sentence.shop);
  // 名片3盒 behind 给启明小学开单 is what was asked for.
  const isAnswer = isWholeOrder(sentence) && wantsUnnamed(readSentence(saidBefore(session) ?? "", sentence.shop));
  const isOwn = standsAlone(sentence, last) || (!lastDraft && !lastOrderDraft && isWholeOrder(sentence));
  return isOwn && !isAnswer ? { ...options, session: undefined, lastDraft: null, lastOrderDraft: null } : options;
}

/** 最便宜的一单多少钱 */
const BEST_ORDER = /最[^,，]{1,4}[单笔]|哪一?[单笔]最/;

export const ORDERS = /[开下转]成?订?单|开一?[个张份笔]?单(?!页)|成订?单/;
/** 就按这个开单, 按这张表开一单, 把报价单开成单; but 把开单草稿转成报价单 wants a quote. */
export const wantsOrder = ({ typed }: Sentence) => ORDERS.test(typed) && !/[开订]单.*报个?价/.test(typed);

/** The drafts that a sentence may be about. */
export type OpenDrafts = Pick<AskOptions, "lastDraft" | "lastOrderDraft" | "isQuoteUnsaved">;

/**
 * The draft that a sentence may correct: with a question in between, only where it says that it corrects something.
 * `quoteNow` tells what has become of a quote on its page.
 */
export function openDrafts(
  { task, lastQuoteDraft, lastOrderDraft }: SessionMemory,
  sentence: Sentence,
  quoteNow = (lastDraft: QuoteDraft): OpenDrafts & { lastDraft: QuoteDraft } => ({ lastDraft }),
): OpenDrafts {
  if (standsAlone(sentence) || BEST_ORDER.test(sentence.typed)) return {};
  const quote = lastQuoteDraft && quoteNow(lastQuoteDraft);
  if (quote && wantsOrder(sentence) && (task !== "query" || isOfQuote(sentence))) {
    // Its order may be drafted already, but the customer has haggled since.
    if (quote.isQuoteUnsaved || lastOrderDraft?.quoted !== offerOf(quote.lastDraft)) return quote;
  }
  const isOpen =
    task === "order" || (task === "query" && sentence.pieces.some((piece) => corrects(piece) || piece.text === "记"));
  return {
    lastDraft: task === "quote" && quote ? quote.lastDraft : null,
    lastOrderDraft: isOpen ? lastOrderDraft : null,
  };
}
