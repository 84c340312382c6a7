/*
 * Turns a request for a quote into a draft, and a later sentence into a changed version of that
 * draft. Both ways match the words to products at the customer's price, let the AI service pick
 * among those candidates, and fall back on local reading when it gives nothing usable. Figures
 * told in the sentence go before the service's quantities, and a budget may refit what was left
 * open. The reply carries the draft along with notes on what could not be taken into it.
 */
import { askAiQuotePicks } from "../../../cloud/ai/aiOperations";
import { formatFixed } from "../../../core/basics/numbers";
import { isA, textOf } from "../../../core/reading/pieces";
import type { Sentence } from "../../../core/reading/readSentence";
import { readOrder } from "../../../extract/drafts/asOrder";
import { findBudget, wantsNearBudget } from "../../../extract/drafts/budget";
import { asOpenLine, type DraftLine, draftLines } from "../../../extract/drafts/draftLines";
import { atPriceFor, candidatesOf, type DraftPick, findOffers } from "../../../extract/drafts/matchProducts";
import {
  buildOrderDraft,
  draftItem,
  moneyNotTaken,
  pricesSaid,
  wordsNotTaken,
} from "../../../extract/drafts/orderDraft";
import { datesOfQuote, parseOrderText } from "../../../extract/drafts/orderText";
import { shown } from "../../../extract/drafts/phrases";
import { amountOf, quantityOf } from "../../../extract/drafts/quantities";
import {
  buildQuoteDraft,
  pickQuoteProducts,
  type QuoteDraft,
  quoteItemsOf,
  quoteOf,
  validityIn,
} from "../../../extract/drafts/quoteDraft";
import { reviseQuoteDraft } from "../../../extract/drafts/quoteRevision";
import { readItems } from "../../../extract/drafts/wantedItems";
import { type AiRequest, replyWith } from "../aiAnswers";
import type { AskOptions } from "../askOptions";
import type { AssistantReply } from "../assistantReply";
import { askNearest, asSold, draftedCustomer, mostSoldFirst, noteOf, rateText, readPicks, sumText } from "./draftPicks";
import { openLastDraft } from "./lastQuoteDraft";

// "列一份报价，5000 元以内，含彩色打印和装订": a quote draft, which the user opens in the quote editor and saves there.

const QUOTES_OF_MONTH = "本月报价单有哪些";
const FOLLOW_UPS = ["预算改成 8000 元以内", QUOTES_OF_MONTH];

/**
 * With words that matched nothing the reply sends the user to the product list; with no words at
 * all it asks for customer, budget and items instead.
 */
const cannotMatch = (wanted: readonly string[]) =>
  wanted.length > 0
    ? replyWith(
        `你说的「${wanted.join("、")}」在货品档案里没找到对应项目。先去「货品管理」把这些项目建好（名称里带上这些词，比如「彩色打印」「胶装」），我就能按需求给你配。`,
        { route: "products", followups: ["货品几十种怎么一次录进去", QUOTES_OF_MONTH] },
      )
    : replyWith(
        [
          "可以。告诉我三件事我就能出草稿：",
          "① 客户是谁",
          "② 预算多少",
          "③ 要含哪些项目（如彩色打印、骑马钉装订）",
          "也可以照这句说：「列一份报价，客户是 XX，5000 元以内，含彩色打印和装订」。",
        ].join("\n"),
        { followups: ["列一份 5000 元以内的报价，含彩色打印和装订", QUOTES_OF_MONTH] },
      );

const sentences = (...texts: (string | undefined)[]) => texts.filter(Boolean).join(" ");

const notInArchive = (words: readonly string[]) =>
  `「${words.join("、")}」在货品档案里没找到对应项目，先去「货品管理」建好。`;

const WITHOUT_SERVICE = "没连上 AI，只按你的字面改动处理了这一版（能识别的增删），其余保持上一版。";
const NOTHING_LEFT = "按你的要求改完一项都不剩了。要不要重新拟一份？直接说「列一份报价，客户是…，预算…，含…」。";
const NOT_UNDERSTOOD =
  "这句我没看懂要改哪一项，报价草稿没有动。可以说「去掉装订」「加上覆膜」「彩色打印改成 200 张」；单价和折扣带入报价单后再改。";

/**
 * A line counts as told when the item, or the item it is put on, carries at least one figure. Only
 * then does its quantity come from the sentence.
 */
const isTold = ({ item }: Pick<DraftLine, "item">) => Object.keys({ ...item.figures, ...item.on?.figures }).length > 0;

/** How much of each product: as the sentence tells, else as the service took, else what the budget buys. */
function picksOf(lines: readonly DraftLine[], budget: number | undefined): DraftPick[] {
  // Lines without a product fall out here, before places are counted: bought is read by the same
  // place as drafted, so both must keep one order.
  const drafted = lines.flatMap((line) => (line.product ? { ...line, product: line.product } : []));
  const bought = pickQuoteProducts(
    drafted.map(({ product }) => product),
    budget,
  );
  // Lines of the same product are added up into one pick: 100 told on one line and 50 on another
  // give a single pick of 150.
  const picks = new Map<string, number>();
  for (const [place, { item, product, qty }] of drafted.entries()) {
    // The service's qty is used only for an untold line, then the budget's share, then 1. A qty of
    // 0 would stand, since only a missing one falls through.
    const amount = isTold({ item }) ? amountOf(quantityOf(product, item)) : (qty ?? bought[place]?.qty ?? 1);
    picks.set(product.id, (picks.get(product.id) ?? 0) + amount);
  }
  return [...picks].map(([productId, qty]) => ({ productId, qty }));
}

/**
 * Drafts a quote from one sentence. It ends early with a question or a hint when no product can be
 * matched, either before the service is asked or after its picks are read.
 */
export async function answerQuoteRequest(
  sentence: Sentence,
  options: AskOptions,
  request: AiRequest,
): Promise<AssistantReply> {
  const { data } = options;
  const products = mostSoldFirst(data);
  const said = parseOrderText(sentence);
  const { customer, customerName, whichOne } = draftedCustomer(said.customerName, data.customers);
  const { budget } = said;
  const offers = findOffers(said.items, products);
  const sold = asSold(sentence, offers, products);
  // The reworded sentence runs through the whole function again, and what was reworded is added to
  // its answer. This ends only because asSold at last returns nothing for a sentence it has
  // already reworded.
  if (sold) {
    const reply = await answerQuoteRequest(sold.sentence, options, request);
    return { ...reply, answer: `${reply.answer} ${sold.told}` };
  }
  const candidates = candidatesOf(offers, products).map(atPriceFor(customer));
  const cannotMatchAny = () => {
    const wanted = said.items.map(shown);
    return askNearest(said.question, wanted, products) ?? cannotMatch(wanted);
  };
  if (candidates.length === 0) return cannotMatchAny();

  const body = { ...request, question: said.question, budget, candidates };
  const answer = await readPicks(askAiQuotePicks(body), candidates);
  const known = draftLines(offers, products, customer, answer?.picks);
  const lines = budget === undefined ? known.map(asOpenLine) : known;
  const source: QuoteDraft["source"] = answer?.source ?? "local";
  const found = known.flatMap(({ product }) => product ?? []);
  if (found.length === 0) return cannotMatchAny();
  // An untold line loses qtyExpr and copies, so the quote does not show a reckoning that nobody
  // gave. Lines without a product add no item here.
  const told = lines.flatMap((line) => {
    const items = line.product ? quoteItemsOf([draftItem(line, line.product)]) : [];
    return isTold(line) ? items : items.map(({ qtyExpr: _, copies: _copies, ...item }) => item);
  });
  const { prices, isTaken } = pricesSaid(said.money, lines, told, customer);
  const quoted = { customer, customerName, budget, source };
  const asTold = quoteOf(told, { ...quoted, ...prices });
  // A budget buys what nobody has told the number of, or less than was told.
  const isFree = budget !== undefined && (asTold.overBudget || lines.some((line) => !isTold(line)));
  // With a budget of 5000, 彩色打印 200 张 and a bare 装订, the second line is untold, so quantities are
  // worked out again. Had both been told and stayed within 5000, the draft would stay as told.
  // Without a budget it always does.
  const draft = isFree ? buildQuoteDraft(quoted, found, picksOf(lines, budget)) : asTold;
  if (draft.items.length === 0) return replyWith("这段需求我配不出可报的项目，换个说法再试试。", { route: "quotes" });
  // Items with neither a product nor a price are named in the note, so that the user fills the
  // price in. One whose price was told in the sentence is not listed.
  const open = told.filter(({ productId, price }) => !productId && price === 0).map(({ name }) => name);
  const order = buildOrderDraft(said, lines, source, customer);
  const { contact, deliveryAt, deliveryText, remark, requirement } = order;
  const wishes = [contact, deliveryText, requirement].filter(Boolean).join("，");
  const validUntil = validityIn(said.question);
  // Counts products the user named but the service gave no quantity for. Without an answer from
  // the service there is nothing to have been completed, so it is 0.
  const added = answer ? lines.filter(({ product, qty }) => product && qty === undefined).length : 0;
  const missing = lines.filter(({ product }) => !product).map(({ item }) => shown(item));
  // Entries that do not apply are false, empty or undefined, and are filtered out when the note is
  // joined below.
  const note = [
    added > 0 && `你点名的项目已补齐（补了 ${added} 项）。`,
    open.length > 0 && `**货品档案里没有「${open.join("、")}」，带入报价单后请填上单价。**`,
    missing.length > 0 && notInArchive(missing),
    moneyNotTaken(said, isTaken, "报价单"),
    wordsNotTaken(said, lines, "报价单"),
    wishes && `「${wishes}」报价单上没有，说「就按这个开单」会带到单上。`,
    ...datesOfQuote(said.parts).map((part) => `「${textOf(part)}」说的是报价，没有当交期。`),
    remark && `内部备注：${remark}。`,
    said.question.includes("有效") &&
      (validUntil ? `有效期到 ${validUntil}。` : "**有效期没有算进去，带入报价单后请填上。**"),
    draft.note,
  ];
  return replyWith(
    sentences(
      `${draft.customerName ? draft.title : "报价草稿"}：${draft.items.length} 项，${sumText(draft, "报")}。`,
      rateText(draft, customer, "报价单"),
      whichOne,
      noteOf(answer, draft.items),
    ),
    {
      followups: FOLLOW_UPS,
      source,
      quoteDraft: {
        ...draft,
        note: note.filter(Boolean).join(""),
        ...((wishes || remark) && { wishes: { contact, deliveryAt, deliveryText, requirement, remark } }),
        ...(remark && { remark }),
        ...(validUntil && { validUntil }),
      },
    },
  );
}

/**
 * Changes the last draft as the sentence asks. A new budget refits quantities; otherwise the
 * service's picks are used if they differ from the last version, and the local reading of the
 * words if they do not.
 */
export async function answerQuoteRevision(
  sentence: Sentence,
  lastDraft: QuoteDraft,
  { data }: AskOptions,
  request: AiRequest,
): Promise<AssistantReply> {
  const products = mostSoldFirst(data);
  const { pieces, customerName: said, typed } = readOrder(sentence);
  // A sentence that names no customer leaves the name empty, and the last draft's customer stays.
  const { customer, customerName } = draftedCustomer(said || lastDraft.customerName, data.customers);
  const told = findBudget(pieces)?.value;
  const isBudget = told !== undefined;
  const budget = told ?? lastDraft.budget;
  // A new budget is not a change of items, so the local revision is skipped and fitToBudget does
  // the work further down.
  const own = isBudget ? null : reviseQuoteDraft(lastDraft, sentence, { ...data, products });
  const last = openLastDraft(lastDraft, products, customer);
  const offers = findOffers(readItems(pieces, products), products);
  const others = candidatesOf(offers, products).map(atPriceFor(customer));
  // For a product in both lists the later entry wins, so the last draft's candidate replaces the
  // one just matched from the words.
  const candidates = [...new Map([...others, ...last.candidates].map((each) => [each.id, each])).values()];

  const previous = last.lines.map(({ productId, qty }) => ({ productId, qty }));
  const body = { ...request, question: typed, budget, candidates, previous };
  // What the service picks has no price of its own.
  const isAboutMoney = !isBudget && pieces.some(isA("money", "rate"));
  const reached = candidates.length > 0 && !isAboutMoney ? await readPicks(askAiQuotePicks(body), candidates) : null;
  // The order of picks does not matter: A 2, B 1 equals B 1, A 2. A different length or one
  // changed quantity makes it a new version.
  const isPrevious = (picks: readonly DraftPick[]) =>
    picks.length === previous.length &&
    previous.every(({ productId, qty }) => picks.some((pick) => pick.productId === productId && pick.qty === qty));
  // Where the service has changed nothing, the words may still say what to change.
  const answer = reached && !isPrevious(reached.picks) ? reached : null;
  const was = `这是在你上一版基础上改的（原 ${lastDraft.items.length} 项 / ${formatFixed(lastDraft.total)} 元）。`;
  // An empty draft is answered in words only, with no draft to open. Otherwise validity and remark
  // are carried over from the last draft, and stand before the spread so that the new draft's own
  // fields win.
  const answerWith = (draft: QuoteDraft, note: string, more = "") =>
    draft.items.length === 0
      ? replyWith(NOTHING_LEFT, { source: draft.source })
      : replyWith(
          sentences(
            `已按你的要求改${draft.customerName && ` ${draft.customerName} 的报价`}：${draft.items.length} 项，${sumText(draft, "报")}。`,
            note,
          ),
          {
            followups: FOLLOW_UPS,
            source: draft.source,
            quoteDraft: {
              validUntil: lastDraft.validUntil,
              remark: lastDraft.remark,
              ...draft,
              note: `${was}${draft.note}${more}`,
            },
          },
        );

  // Past this block there is either an answer from the service or a new budget, which the code
  // below relies on.
  if (!answer && !isBudget) {
    if (!own) return replyWith(NOT_UNDERSTOOD, { followups: FOLLOW_UPS });
    if ("question" in own) return replyWith(own.question, { followups: FOLLOW_UPS });
    // When the service replied but changed nothing, its note is still shown. For a sentence about
    // money it was never asked, so nothing is said of a missing connection.
    const note = reached ? reached.note : isAboutMoney ? "" : WITHOUT_SERVICE;
    return answerWith({ ...own.draft, source: "local" }, note, `这次把${own.told}。`);
  }
  // With a new budget and no usable answer, the last version's quantities are the starting point
  // for the fitting.
  const picks = answer?.picks ?? previous;
  const fitted = isBudget ? last.fitToBudget(picks, candidates, told, { tight: wantsNearBudget(typed) }) : picks;
  const isScaled = fitted.some(({ qty }, index) => qty !== picks[index]?.qty);
  const draft = last.restoreFixed(
    buildQuoteDraft({ customer, customerName, budget, source: answer?.source ?? "local" }, candidates, fitted),
  );
  const scaled = isScaled ? " 数量已按你给的预算放大到贴近上限。" : "";
  // Once the fitting has changed quantities, the service's note is left out, as it was written for
  // the picks before that.
  return answerWith(draft, isScaled ? "" : (answer?.note ?? WITHOUT_SERVICE), scaled);
}
