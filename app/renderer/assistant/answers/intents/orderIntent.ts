/*
 * Turns a sentence that asks for work into an order draft with its sum, risks and open questions,
 * and corrects the last draft when a later sentence changes it. A new request is parsed, matched
 * with the products, refined by the AI's picks where there are candidates, and only then built
 * into a draft; a correction goes straight to reviseOrderDraft. Both drafts pass through checked
 * before anything is told of them, so missing words and risks are up to date in the reply. Nothing
 * is saved here: the draft travels in the reply, and the user saves it.
 */
import { askAiOrderPicks } from "../../../cloud/ai/aiOperations";
import { todayWithWeekday } from "../../../core/basics/dates";
import { formatFixed } from "../../../core/basics/numbers";
import { compareTexts } from "../../../core/basics/texts";
import type { Sentence } from "../../../core/reading/readSentence";
import { isCraft } from "../../../core/reading/words";
import { asOpenLine, type DraftLine, draftLines } from "../../../extract/drafts/draftLines";
import { atPriceFor, candidatesOf, findOffers } from "../../../extract/drafts/matchProducts";
import { buildOrderDraft, isUnsaid, type OrderDraft } from "../../../extract/drafts/orderDraft";
import { reviseOrderDraft } from "../../../extract/drafts/orderRevision";
import { parseOrderText } from "../../../extract/drafts/orderText";
import { needsCustomer, paymentText } from "../../../extract/drafts/payments";
import { shown } from "../../../extract/drafts/phrases";
import { declinesOrder } from "../../../extract/drafts/wishes";
import { type AiRequest, replyWith } from "../aiAnswers";
import type { AskOptions, QueryData } from "../askOptions";
import type { AssistantReply } from "../assistantReply";
import { isCorrected } from "../openDrafts";
import { askNearest, asSold, draftedCustomer, mostSoldFirst, noteOf, rateText, readPicks, sumText } from "./draftPicks";
import { orderDraftRisks, tellHaggled } from "./orderRisks";

// "给晨光做一张 1.2米×2.4米 KT板": an order draft, which the user opens in order entry and saves there.

const OPEN_ORDERS = "本月未结的单据";
/**
 * Shown as it is in the answer, but offered as a follow-up without its spaces.
 */
const EXAMPLE = "给小禾花店 做一张 1.2米×2.4米 KT板，覆膜，明天下午取";

/** With what is open before it is saved: a debt of nobody would be lost, and nobody has paid in advance. */
function checked(draft: OrderDraft, { data, asker }: AskOptions): OrderDraft {
  const { customerName, missing } = draft;
  // The risks replace those the draft came with, so a corrected draft keeps no stale warning. 客户
  // goes to the front of missing, and the Set keeps it from standing there twice.
  return {
    ...draft,
    ...(needsCustomer(draft) && !customerName && { missing: [...new Set(["客户", ...missing])] }),
    risks: orderDraftRisks(draft, data, asker),
  };
}

/** What it comes to, as far as that is certain. */
function openSumText(draft: OrderDraft): string {
  const { missing } = draft;
  // What is missing falls into two kinds: details still to be said, which make the sum
  // provisional, and words that could not be priced, which are quoted at the end.
  const unsaid = missing.filter(isUnsaid);
  const unknown = missing.filter((word) => !isUnsaid(word));
  // With something unsaid and a total above 0, 合计 turns into 暂算; with a total of 0 no sum is told
  // at all.
  const soFar = draft.total > 0 ? `，${sumText(draft).replace("合计", "暂算")}` : "";
  const sum = unsaid.length > 0 ? `还没说${unsaid.join("、")}${soFar}` : sumText(draft);
  return unknown.length > 0 ? `${sum}，「${unknown.join("、")}」还没算` : sum;
}

/** What it would cost, with what is to be looked at. */
function tellPrice(draft: OrderDraft): string {
  const lines = draft.items.map(
    ({ name, qty, unit, price }) => `${name}：${qty} ${unit}${price > 0 ? ` × ${formatFixed(price)} 元` : ""}`,
  );
  // The note marks in bold what needs a look. The match is lazy, so two bold passages stay apart,
  // and it gives null where there is none.
  const toCheck = draft.note.match(/\*\*.+?\*\*/g) ?? [];
  return [...lines, `${openSumText(draft)}。没有开单，要开就说「开单」。`, ...toCheck].join("\n");
}

/** 砍到2800，能做吗 */
const ASKS_WHETHER = /能做[吗不]|[行可][不吗]|可以吗|做得[了下]|划[不得]*[来算]|亏|赚/;

/** 电话改成138…，再来2盒名片 wants a change of the customer's record as well. */
const RECORD_CHANGE =
  /(?:^|[,，。;；])([^,，。;；上]*(?:电话|手机|号码|地址|抬头|税号|联系人|账期|额度|折扣)[^,，。;；]{0,3}(?:[改换变][成为到了]|搬到)[^,，。;；]+)/;

/** 上次那种宣传单再印2000张: where they cost as much as the last ones, nothing of it is left open. */
function asLastTime(line: DraftLine, customerName: string, { orders }: Pick<QueryData, "orders">): DraftLine {
  const { item, product } = line;
  const isLast = (word: string) => /^上[次回]$/.test(word);
  // Only a matched product can be compared with an earlier order; without one 上次 stays an open
  // word.
  if (!product || !item.unknown.some(isLast)) return line;
  // The customer's latest order with this product. filter makes a new array, so the sort leaves
  // the order of data.orders alone.
  const [last] = orders
    .filter(
      (order) => order.customerName === customerName && order.items.some(({ productId }) => productId === product.id),
    )
    .sort((one, other) => compareTexts(other.businessDate, one.businessDate));
  // Each line of that order with the same product must have today's price: with 0.5 and 0.6 there
  // and 0.5 now, 上次 stays open. Without an earlier order this is undefined and the line stays as
  // it was.
  const isSame = last?.items.every(({ productId, price }) => productId !== product.id || price === product.price);
  return isSame ? { ...line, item: { ...item, unknown: item.unknown.filter((word) => !isLast(word)) } } : line;
}

/**
 * With words that matched nothing the user is sent to the products page; with none there was
 * nothing to look for, so an example is given instead.
 */
const cannotMatch = (wanted: readonly string[]) =>
  wanted.length > 0
    ? replyWith(
        `你说的「${wanted.join("、")}」在货品档案里没找到对应项目。先去「货品管理」把这些项目建好（名称里带上这些词，比如「KT板」「覆膜」），我就能按需求给你出开单草稿。`,
        { route: "products", followups: ["货品几十种怎么一次录进去", OPEN_ORDERS], isLost: true },
      )
    : replyWith(
        [
          "可以开单，告诉我要做什么就行，比如：",
          `「${EXAMPLE}」`,
          "客户、尺寸、工艺、交期能说的都说上，我照着填好草稿，你确认后自己点保存。",
        ].join("\n"),
        { followups: [EXAMPLE.replaceAll(" ", ""), OPEN_ORDERS], isLost: true },
      );

export async function answerOrderRequest(
  sentence: Sentence,
  options: AskOptions,
  request: AiRequest,
): Promise<AssistantReply> {
  const { data } = options;
  const products = mostSoldFirst(data);
  const said = parseOrderText(sentence);
  const { customer, customerName, whichOne } = draftedCustomer(said.customerName, data.customers);
  const offers = findOffers(said.items, products);
  // Where asSold returns another sentence, the whole request is answered again from that one, and
  // what was told of the exchange is put behind its answer.
  const sold = asSold(sentence, offers, products);
  if (sold) {
    const reply = await answerOrderRequest(sold.sentence, options, request);
    return { ...reply, answer: `${reply.answer} ${sold.told}` };
  }
  const candidates = candidatesOf(offers, products);
  const body = {
    ...request,
    question: said.question,
    today: todayWithWeekday(),
    products: candidates.map(atPriceFor(customer)),
  };
  // The AI is asked only when there are candidates to pick from. Otherwise answer is null, the
  // lines rest on the local matches, and the draft's source becomes "local".
  const answer = candidates.length > 0 ? await readPicks(askAiOrderPicks(body), candidates) : null;
  const known = draftLines(offers, products, customer, answer?.picks);
  const isKnown = known.some(({ product }) => product);
  // Behind a draft 放到8米 is likelier said of that one.
  const lines = (isKnown || !options.lastOrderDraft ? known.map(asOpenLine) : known).map((line) =>
    asLastTime(line, customerName, data),
  );
  const wanted = said.items.map(shown).filter(Boolean);
  // 烫金 is done to something, and no mistyped 钛金.
  const words = [...wanted, ...said.items.flatMap((item) => [...item.words, ...item.unknown])].filter(
    (word) => !isCraft(word),
  );
  // The nearest products are proposed only when no line has matched one, so a part that did match
  // is drafted without asking.
  const nearest = isKnown ? null : askNearest(said.question, words, products);
  if (nearest || !lines.some(({ product }) => product)) return nearest ?? cannotMatch(wanted);
  const drafted = buildOrderDraft({ ...said, customerName }, lines, answer?.source ?? "local", customer);
  const draft = checked(drafted, options);
  if (draft.items.length === 0) {
    return replyWith("这段需求我配不出可开单的项目，换个说法再试试。", { followups: [OPEN_ORDERS] });
  }
  // Asked only once the draft is built and checked, because the price needs all of it. The reply
  // carries no orderDraft, so there is nothing to open or save.
  if (declinesOrder(sentence)) return replyWith(tellPrice(draft));
  // Entries whose condition fails are false, empty or undefined and are filtered out before
  // joining, so the order here is the order in which the user reads them.
  const sentences = [
    `开单草稿：${draft.items.length} 项，${openSumText(draft)}。`,
    rateText(draft, customer, "开单页"),
    ASKS_WHETHER.test(sentence.typed) && tellHaggled(draft, data, options.asker),
    whichOne,
    // 三本封皮纸装订 behind 标书打3本 may have been meant for that one.
    options.lastOrderDraft && "这是另拟的一张，上一张草稿没有动。",
    said.otherCustomer && `一次只拟一家的单，「${said.otherCustomer}」的请另外再说一遍。`,
    RECORD_CHANGE.test(sentence.typed) && `「${RECORD_CHANGE.exec(sentence.typed)?.[1]}」还没有改，请另外说一遍。`,
    noteOf(answer, draft.items),
    draft.deliveryText && `交期 ${draft.deliveryText}。`,
    paymentText(draft) && `收款：${paymentText(draft)}。`,
  ];
  return replyWith(sentences.filter(Boolean).join(" "), {
    followups: ["做一张1.2米×2.4米KT板", OPEN_ORDERS],
    source: draft.source,
    orderDraft: draft,
  });
}

/**
 * Told when a correction has taken out the last item. That reply has no draft either.
 */
const GIVEN_UP = "好，这张草稿就不用管了：不点「带入开单」，什么都没有存。";

/** Corrects the last order draft; null when the sentence corrects nothing of it. */
export function answerOrderRevision(
  sentence: Sentence,
  lastDraft: OrderDraft | null | undefined,
  options: AskOptions,
): AssistantReply | null {
  const { data } = options;
  const revision = reviseOrderDraft(lastDraft, sentence, { ...data, products: mostSoldFirst(data) });
  // This comes before all other answers: null hands the sentence back to the caller as no
  // correction, even where the revision holds a question.
  if (!isCorrected(revision, sentence)) return null;
  if ("question" in revision) return replyWith(revision.question);
  if (revision.draft.items.length === 0) return replyWith(GIVEN_UP);
  const { told, isAnother } = revision;
  const draft = checked(revision.draft, options);
  // isAnother means a like draft for someone else, with the former one left as it was; otherwise
  // the same draft was changed, and what is still open in it is told again.
  const done = isAnother
    ? `给「${draft.customerName}」照样另拟了一张：${draft.items.length} 项，${sumText(draft)}。上一张没有动。`
    : `已把${told}。${openSumText(draft)}。还是上一张开单草稿，确认后你自己点保存。`;
  return replyWith(done, {
    followups: ["交期改成后天上午", OPEN_ORDERS],
    orderDraft: draft,
  });
}
