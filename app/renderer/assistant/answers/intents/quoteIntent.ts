import { formatFixed } from "../../../core/numbers";
import { askAiQuotePicks } from "../../client/aiOperations";
import {
  addSynonymPicks,
  type DraftPick,
  findNamedProducts,
  matchesWord,
  nameOfPrint,
  type QuoteCandidate,
  rankQuoteProducts,
} from "../../drafts/draftProducts";
import { moneyNotTaken } from "../../drafts/orderDraft";
import { toldQuantity } from "../../drafts/orderMeasures";
import { type ParsedOrderText, parseOrderText } from "../../drafts/orderText";
import { buildQuoteDraft, pickQuoteProducts, type QuoteDraft } from "../../drafts/quoteDraft";
import { addWantedPicks, applyQuoteRevision, parseQuoteRevision, reviseQuantity } from "../../drafts/quoteRevision";
import { parseQuoteText, wantsNearBudget } from "../../drafts/quoteText";
import { type AiRequest, replyWith } from "../aiAnswers";
import type { AskOptions } from "../askOptions";
import type { AssistantReply } from "../assistantReply";
import { draftedCustomer, offered, readPicks } from "./draftPicks";
import { openLastDraft } from "./lastQuoteDraft";

// "列一份报价，5000 元以内，含彩色打印和装订": a quote draft, which the user opens in the quote editor and saves there.

const QUOTES_OF_MONTH = "本月报价单有哪些";
const FOLLOW_UPS = ["预算改成 8000 元以内", QUOTES_OF_MONTH];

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

const NOT_UNDERSTOOD =
  "这句我没看懂要改哪一项，报价草稿没有动。可以说「去掉装订」「加上覆膜」「彩色打印改成 200 张」；单价和折扣带入报价单后再改。";

/** "一份报价" counts no goods. */
const THE_QUOTE = /[一1]?[份个版][^，。；]{0,8}报价/;

/** The quantities that were told, else what the budget buys. */
const pickLocally = (products: readonly QuoteCandidate[], budget: number | undefined, measured: ParsedOrderText) =>
  pickQuoteProducts(products, budget).map(({ productId, qty }) => {
    const product = products.find(({ id }) => id === productId);
    return { productId, qty: (product && toldQuantity(product, measured)) ?? qty };
  });

export async function answerQuoteRequest(
  text: string,
  options: AskOptions,
  request: AiRequest,
): Promise<AssistantReply> {
  const { customers = [], products = [] } = options.data ?? {};
  const said = parseQuoteText(text, { customerNames: customers.map(({ name }) => name) });
  const { customer, customerName } = draftedCustomer(said.customerName, customers);
  const { budget } = said;
  const order = text.replace(said.customerName, " ");
  const measured = parseOrderText(order.replace(THE_QUOTE, ""));
  const wanted = [
    ...new Set([...said.wanted, ...measured.materials].map((word) => nameOfPrint(word, products))),
  ].filter((word, _index, all) => !all.some((other) => other !== word && other.includes(word)));
  const candidates = rankQuoteProducts(products, customer, order, wanted);
  if (candidates.length === 0) return cannotMatch(wanted);

  const body = { ...request, question: text, budget, candidates: offered(candidates) };
  const answer = await readPicks(askAiQuotePicks(body), candidates);
  const picks = answer?.picks ?? pickLocally(findNamedProducts(candidates, order, wanted), budget, measured);
  const source = answer?.source ?? "local";
  const complete = addSynonymPicks(picks, candidates, wanted);
  const added = complete.length - picks.length;
  const draft = buildQuoteDraft({ customerName, budget }, candidates, complete, source);
  if (draft.items.length === 0) return replyWith("这段需求我配不出可报的项目，换个说法再试试。", { route: "quotes" });
  const missing = wanted.filter((word) => !candidates.some((each) => matchesWord(word, each)));
  const note = [
    added > 0 && `你点名的项目已补齐（补了 ${added} 项）。`,
    missing.length > 0 && notInArchive(missing),
    moneyNotTaken(order, "报价单"),
    draft.note,
  ];
  return replyWith(
    sentences(`${draft.title}：${draft.items.length} 项，合计 ${formatFixed(draft.total)} 元。`, answer?.note),
    { followups: FOLLOW_UPS, source, quoteDraft: { ...draft, note: note.filter(Boolean).join("") } },
  );
}

export async function answerQuoteRevision(
  text: string,
  lastDraft: QuoteDraft,
  options: AskOptions,
  request: AiRequest,
): Promise<AssistantReply> {
  const { customers = [], products = [] } = options.data ?? {};
  const said = parseQuoteText(text, { customerNames: customers.map(({ name }) => name) });
  const { customer, customerName } = draftedCustomer(said.customerName || lastDraft.customerName, customers);
  const names = lastDraft.items.map(({ name }) => name).join(" ");
  const measured = parseOrderText(text);
  const wanted = [...new Set([...said.wanted, ...measured.materials])];
  const ranked = rankQuoteProducts(products, customer, `${text} ${names}`, wanted);
  const last = openLastDraft(lastDraft, products, customer);
  const keptOf = (each: QuoteCandidate) => last.candidates.find(({ id }) => id === each.id) ?? each;
  const candidates = [...new Set([...ranked.map(keptOf), ...last.candidates])];

  const revision = parseQuoteRevision(text);
  const budget = revision.budget ?? lastDraft.budget;
  const previous = last.lines.map(({ productId, qty }) => ({ productId, qty }));
  const body = { ...request, question: text, budget, candidates: offered(candidates), previous };
  const reached = candidates.length > 0 ? await readPicks(askAiQuotePicks(body), candidates) : null;
  const isPrevious = (picks: readonly DraftPick[]) =>
    picks.length === previous.length &&
    previous.every(({ productId, qty }) => picks.some((pick) => pick.productId === productId && pick.qty === qty));
  // Where the service has changed nothing, the words may still say what to change.
  const answer = reached && !isPrevious(reached.picks) ? reached : null;
  const source = answer?.source ?? "local";
  let note = reached ? reached.note : "没连上 AI，只按你的字面改动处理了这一版（能识别的增删），其余保持上一版。";

  const isForLines = revision.add.length + revision.remove.length === 0 && revision.budget === undefined;
  const recounted = isForLines && !answer ? reviseQuantity(text, last.lines) : null;
  const picked = answer?.picks ?? recounted ?? applyQuoteRevision({ items: last.lines }, revision, candidates);
  // What the service has just added may answer to the word already.
  const isNew = ({ id }: QuoteCandidate) =>
    picked.some(({ productId }) => productId === id) && !previous.some(({ productId }) => productId === id);
  const toAdd = revision.add.filter((word) => !candidates.some((each) => isNew(each) && matchesWord(word, each)));
  const { picks: withAdded, missing } = addWantedPicks(picked, toAdd, candidates);
  const complete = withAdded.map((pick) => {
    const added = answer ? undefined : candidates.find((each) => each.id === pick.productId && isNew(each));
    return { ...pick, qty: (added && toldQuantity(added, measured)) ?? pick.qty };
  });
  if (isPrevious(complete) && revision.budget === undefined && customerName === lastDraft.customerName) {
    return replyWith(missing.length > 0 ? `${notInArchive(missing)}报价草稿没有动。` : NOT_UNDERSTOOD, {
      followups: FOLLOW_UPS,
    });
  }
  if (missing.length > 0) {
    note = `「${missing.join("、")}」在货品档案里没找到对应项目，先去「货品管理」建好；其余已按你说的改。`;
  }
  const picks =
    revision.budget === undefined
      ? complete
      : last.fitToBudget(complete, candidates, revision.budget, { tight: wantsNearBudget(text) });
  const isScaled = picks.some(({ qty }, index) => qty !== complete[index]?.qty);

  const draft = last.restoreFixed(buildQuoteDraft({ customerName, budget }, candidates, picks, source));
  if (draft.items.length === 0) {
    return replyWith("按你的要求改完一项都不剩了。要不要重新拟一份？直接说「列一份报价，客户是…，预算…，含…」。", {
      source,
    });
  }
  const was = `这是在你上一版基础上改的（原 ${lastDraft.items.length} 项 / ${formatFixed(lastDraft.total)} 元）。`;
  const scaled = isScaled ? " 数量已按你给的预算放大到贴近上限。" : "";
  const changed = `已按你的要求改：${draft.items.length} 项，合计 ${formatFixed(draft.total)} 元。`;
  return replyWith(sentences(changed, isScaled ? "" : note), {
    followups: FOLLOW_UPS,
    source,
    quoteDraft: { ...draft, note: `${was}${draft.note}${scaled}` },
  });
}
