import { askAiQuerySpec } from "../../cloud/ai/aiOperations";
import { getDeviceTag } from "../../cloud/session";
import { todayDate, todayWithWeekday } from "../../core/basics/dates";
import { formatFixed, roundMoney } from "../../core/basics/numbers";
import { PAGE_TITLES, type PageKey } from "../../core/pageTitles";
import { findNewcomers, withoutTalk } from "../../core/reading/learnt/roles";
import { surelyWants } from "../../core/reading/learnt/wants";
import { isTelling } from "../../core/reading/leftOver";
import { isA, isDeed, type Piece, textOf } from "../../core/reading/pieces";
import { readSentence, type Sentence, type ShopWords } from "../../core/reading/readSentence";
import type { User } from "../../core/records/user";
import { readOrder } from "../../extract/drafts/asOrder";
import { asksSum } from "../../extract/drafts/draftText";
import { isQuoteDraftRevision, reviseQuoteDraft } from "../../extract/drafts/quoteRevision";
import {
  asksPrice,
  declinesOrder,
  isOrderIntent,
  isQuoteIntent,
  isSurelyOrder,
  namesWork,
  soundsLikeOrder,
  wantsUnnamed,
} from "../../extract/drafts/wishes";
import { joinAssistantContext } from "../../parts/handoff/pageContext";
import { mayOpen } from "../../parts/navigation";
import { aiFailureNote, answerSource, replyWith } from "./aiAnswers";
import { askWhom, replyTo } from "./answerHere";
import { answerInTurn, CALLED, isDraft } from "./answerInTurn";
import { goOn, toldOrder } from "./askAgain";
import { answerMost, answerOneClause } from "./askInPart";
import type { AskOptions, KnowledgeReply, QueryData } from "./askOptions";
import type { AssistantReply } from "./assistantReply";
import { answerBehindTalk } from "./behindTalk";
import { withDoubt } from "./doubt";
import { answerFact } from "./facts/shopFacts";
import { askedOfMost, isOfSomebody, isOpen, partsTold, rewordings } from "./followUps";
import { asHeard } from "./heardWords";
import { answerKnownQuestion, localHelpAnswer } from "./help/localHelp";
import { isHelpQuestion } from "./help/ownQuestions";
import { askServiceHelp } from "./help/serviceHelp";
import { findWay, plainly } from "./help/spokenWays";
import { ASKS_THE_WAY } from "./help/spokenWays.data";
import { answerBookkeeping, isBookkeepingIntent } from "./intents/bookkeeping";
import { answerChange } from "./intents/changeDue";
import { answerDailyBrief, isDailyBriefRequest } from "./intents/dailyBrief";
import { answerLastTime, answerOtherKind, isSameAgain } from "./intents/draftOfOther";
import { answerDraftTalk, wantedInstead, YES } from "./intents/draftTalk";
import { answerEitherPrice } from "./intents/eitherPrice";
import { findMoneyWay, isToldMoney } from "./intents/moneyWay";
import { answerOrderRequest, answerOrderRevision } from "./intents/orderIntent";
import { answerOtherMoney } from "./intents/otherMoney";
import { answerPrice } from "./intents/priceIntent";
import { answerQuoteRequest, answerQuoteRevision } from "./intents/quoteIntent";
import { answerStatement } from "./intents/statement";
import { askKnowledgeBase, isNoMaterialAnswer } from "./knowledge/askKnowledge";
import { isIndustryQuestion, isKnowledgeQuestion, offlineIndustryReply } from "./knowledge/tradeQuestions";
import { inConversation, isCorrected, isWholeOrder } from "./openDrafts";
import { answerPaidWhen } from "./paidWhen";
import { runCheckedQuery } from "./query/checkedQuery";
import { answerFromRecords, findsOther, forgottenWords, unheardGoods } from "./query/localAnswer";
import { asksForFigure, asksForRecords, asksWhether, isAnswered, isTold } from "./query/parseQuestion";
import { buildQuerySchemaPrompt } from "./query/querySchema";
import { readQuestion } from "./query/question";
import { isWord, questionPieces } from "./query/questionPieces";
import { safetyGuardReply } from "./safetyGuard";
import { isAboutDebt, isOfAllTimes } from "./sameQuery";
import { buildSessionContext, querySpecCustomerName, type SessionMemory, saidBefore } from "./sessionMemory";
import type { Question, ShopQuestion } from "./shopQuestion";
import { shopWords } from "./shopWords";
import { workOut } from "./workedOut";

// Who answers a typed question. Every way that asks the service has one that does without it.

type Answer = AssistantReply | null | Promise<AssistantReply | null>;

/** What the trade knows. An answer names suppliers, with their telephone numbers, only to those who may see them. */
const askTheTrade = ({ text, request, data, asker }: ShopQuestion, reply?: KnowledgeReply) =>
  askKnowledgeBase(text, { suppliers: mayOpen("suppliers", asker.can) ? data.suppliers : [], reply }, request);

/** 昨天打证件照的客人付的是微信还是现金 and 名片纸还有没有 order nothing. */
function isOnlyAsked({ pieces, typed }: Sentence): boolean {
  // 昨天给小陈的500是干嘛的
  if (/是(?:干嘛|干什么|干啥|做什么|什么钱)/.test(typed)) return true;
  const isPast = pieces.some((piece) => isA("period", "day")(piece) && piece.range && piece.range.to < todayDate());
  const asks = /是.{1,6}还是|[谁哪]/.test(typed) ? isPast : /还有没有|是(?:几|多少)[盒张本份个套条]/.test(typed);
  return asks && (/是[谁哪]/.test(typed) || !pieces.some(isA("count", "number", "size", "money")));
}

/** Drafts of records, each of which the user checks and saves. */
function answerWithDraft(question: ShopQuestion): Answer {
  const { text, sentence, options, request, data } = question;
  const { lastDraft } = options;
  // 我想让小陈只能开单，不能看报表
  if (!sentence.pieces.some(isA("goods", "count", "number", "money")) && findWay(plainly(text))) return null;
  // 启明小学的钱结清没有 asks, and books nothing.
  const isMoney = isToldMoney(sentence.pieces) && !asksWhether(sentence);
  if (isOnlyAsked(sentence)) return null;
  if (isAnswered(sentence) && !isMoney && !isSurelyOrder(sentence)) return null;
  const isNew =
    lastDraft && isWholeOrder(sentence) && !isCorrected(reviseQuoteDraft(lastDraft, sentence, data), sentence);
  if (lastDraft && !isNew && isQuoteDraftRevision(sentence, lastDraft, data))
    return answerQuoteRevision(sentence, lastDraft, options, request);
  if (isQuoteIntent(sentence)) return answerQuoteRequest(sentence, options, request);
  // First: what was bought is told with its size as well, and is no order.
  // 花花幼儿园要桌牌3个，付了10: a name spends nothing.
  // 印章店代刻发票章两枚260 was paid, however much it has of an order.
  const isSpent = surelyWants(sentence.pieces, SURE) === "spent";
  if (isBookkeepingIntent(isWholeOrder(sentence) && !isSpent ? readOrder(sentence) : sentence))
    return answerBookkeeping(text, options, request);
  const otherMoney = answerOtherMoney(question);
  if (otherMoney) return otherMoney;
  if (isOrderIntent(sentence)) return answerOrderRequest(sentence, options, request);
  return wantsUnnamed(sentence)
    ? replyWith("要做什么？把东西和规格说上，比如「A4黑白打印5张」「海报5张」，我就拟开单草稿。")
    : null;
}

async function answerIndustryQuestion(question: ShopQuestion): Promise<AssistantReply | null> {
  // 这个月赚不赚钱 is asked of this shop.
  const { about, unread } = readQuestion(question.sentence);
  const isOwn = unread.length === 0 && (about.has("period") || about.has("goods"));
  if (isOwn || !isIndustryQuestion(question.text)) return null;
  const reply = await askTheTrade(question);
  if (!reply) return offlineIndustryReply("行业知识库暂时不可用，以下为本地整理的通用判断");
  const hasMore = reply.clarify ?? reply.kbPrices ?? reply.kbSuppliers;
  return hasMore || !isNoMaterialAnswer(reply.answer)
    ? reply
    : offlineIndustryReply("知识库暂时没有对应资料，以下为本地整理的通用判断");
}

/** What people want to know of those whom they name. */
const OFFERED: Partial<Record<Piece["kind"], readonly string[]>> = {
  customer: ["欠多少", "电话", "今年做了多少", "买过什么"],
  colleague: ["这个月做了多少", "提成多少", "工资多少"],
  supplier: ["还欠多少", "电话", "上次进货是什么时候"],
  goods: ["多少钱", "还有多少", "今年卖了多少"],
};

/** A name alone asks for nothing yet: what can be asked about it is offered. */
function askWhat({ sentence, data }: ShopQuestion): AssistantReply | null {
  const { about, names, goods, unread, figures } = readQuestion(sentence);
  // 恒丰那两家，卖纸的和卖配件的: what they sell tells only which are meant.
  const areSellers = names.length > 1 && names.every(isA("supplier")) && about.has("supply");
  const [kind, other] = areSellers ? ["supplier"] : about;
  const offered = OFFERED[kind as Piece["kind"]];
  if (!offered || other || (unread.length > 0 && !areSellers) || figures.length > 0) return null;
  const [open] = names.filter(({ meant }) => meant.length > 1);
  if (open)
    return replyWith(`「${open.text}」有 ${open.meant.length} 个，要看哪一个？`, { followups: [...open.meant] });
  const name =
    names.map(({ meant }) => meant.join()).join("、") || goods.map(({ text }) => text.toUpperCase()).join("");
  const unit = kind === "goods" && data.products.find((product) => product.name.toUpperCase().includes(name))?.unit;
  if (kind === "goods" && !unit) return null;
  const orders = unit ? `要开单就说做多少，比如「${name}2${unit}」。` : "";
  // 欠多少 is said next, and means the one who was named.
  return replyWith(`「${name}」要看什么？${orders}`, {
    followups: offered.map((what) => `${name}${what}`),
    asked: name,
  });
}

/**
 * Has the service make a query of the question. What this computer understood whole stands in for it where the service
 * cannot be asked, makes nothing of the question or finds something else.
 */
async function answerFromShop(question: ShopQuestion): Promise<AssistantReply | null> {
  const { text, sentence, request, data, asker, options } = question;
  // Of 最多的是谁 behind another question that was not understood together with it, any figure would be a wrong one; so would
  // that of 上次什么时候进的, where of the goods that were told there is none.
  const { task, lastQueryQuestion = "", lastNamed } = options.session ?? {};
  const [meant = ""] = rewordings(sentence, lastQueryQuestion, lastNamed);
  const isOfLast =
    partsTold(sentence).length === 0 &&
    !questionPieces(sentence).some(isWord("together")) &&
    partsTold(readSentence(meant, sentence.shop)).some((part) => part === "goods" || part === "who");
  const isOfLost = lastQueryQuestion === "" && isOfSomebody(sentence);
  const isLost = task === "query" && (isOfLost || isOfLast || isOpen(readQuestion(sentence)));
  const found = isLost ? null : answerFromRecords(sentence, data, asker);
  // 一共花了多少 behind another question asks for no sum of all that was ever spent, and 吃了没 for none at all.
  const isOfAll = found && "result" in found && isOfAllTimes(found.spec) && partsTold(sentence).length === 0;
  const own = isOfAll && (task === "query" || asksWhether(sentence)) ? null : found;
  let failure = "";
  if (asksForRecords(sentence)) {
    try {
      const body = { ...request, question: text, schema: buildQuerySchemaPrompt(), today: todayWithWeekday() };
      const answer = await askAiQuerySpec(body);
      const found = runCheckedQuery(answer.spec, data, asker);
      const forgotten = found && "result" in found ? forgottenWords(sentence, found.spec) : [];
      const missed = forgotten.length > 0 && `「${forgotten.join("」「")}」`;
      // What it forgot is not to be found out from a figure.
      const isOwn = own && (missed || !found || findsOther(own, found));
      const misread = found ? "服务的理解和你的原话对不上，这是本机按原话查的。" : "";
      const reply = isOwn
        ? replyTo(sentence, own, "own", missed ? `服务漏看了${missed}，这是本机按你的原话查的。` : misread)
        : replyTo(sentence, found, answerSource(answer), missed ? `没有按${missed}筛选，查到的可能比你问的多。` : "");
      if (reply) return reply;
    } catch (error) {
      failure = aiFailureNote(error);
    }
  }
  const known = !isPriceOfWork(sentence) && isKnowledgeQuestion(text) ? await askTheTrade(question) : null;
  return known ?? (failure ? replyTo(sentence, own, "local", failure) : null);
}

/** 2个易拉宝多少钱 asks for the shop's own price, and not for what others take. */
const isPriceOfWork = (sentence: Sentence) => asksPrice(sentence) && namesWork(sentence);

/** The ways to answer from the shop's records, and what the trade knows. The first answer counts. */
const SHOP_ANSWERS: readonly ((question: ShopQuestion) => Answer)[] = [
  answerStatement,
  answerLastTime,
  goOn,
  ({ sentence, options }) => answerDraftTalk(sentence, options),
  ({ sentence, options }) => answerOrderRevision(sentence, options.lastOrderDraft, options),
  (question) => (question.options.kbReply ? askTheTrade(question, question.options.kbReply) : null),
  ({ sentence, data, asker }) => answerFact(sentence, data, asker),
  answerWithDraft,
  ({ text, options, request }) => (isDailyBriefRequest(text) ? answerDailyBrief(options, request) : null),
  answerIndustryQuestion,
  ({ sentence, data, asker }) => workOut(sentence, data, asker),
  ({ sentence, data, asker }) => askWhom(sentence, data, asker),
  answerPaidWhen,
  answerFromShop,
  ({ sentence, data }) => (isPriceOfWork(sentence) ? answerPrice(sentence, data) : null),
];

/** What is asked back or told instead where a part was not understood. */
const GUESSES: typeof SHOP_ANSWERS = [
  // What the price list alone does not tell: 60×90的KT板多少钱.
  ({ sentence, options, request }) =>
    isPriceOfWork(sentence) || soundsLikeOrder(sentence) ? answerOrderRequest(sentence, options, request) : null,
  answerOneClause,
  answerMost,
  askWhat,
];

async function firstOf(answers: typeof SHOP_ANSWERS, question: ShopQuestion): Promise<AssistantReply | null> {
  for (const answer of answers) {
    const reply = await answer(question);
    if (reply) return reply;
  }
  return null;
}
const answerShop = (question: ShopQuestion) => firstOf(SHOP_ANSWERS, question);

/** Names what it was that nobody knows, where that is a word and no crumb of one. */
function halfUnderstood(sentence: Sentence, data?: QueryData): string {
  const question = readQuestion(sentence);
  const { unknown } = question;
  // 杀猪的老崔还差多少没给
  const strangers = findNewcomers(sentence).filter((name) => unknown.some((word) => name.includes(word)));
  if (data && strangers.length > 0 && !isTold(sentence, question))
    return `客户、供货商、员工和单据里都没有「${strangers.join("」「")}」，所以查不到。换成登记过的名字再问一次。`;
  const areWords = unknown.length > 0 && unknown.every(({ length }) => length > 1);
  const unheard = data ? unheardGoods(question, data) : [];
  const what = areWords
    ? `：不明白「${unknown.join("」「")}」指什么`
    : unheard.length > 0
      ? `：货品和单据里都没有「${unheard.join("」「")}」`
      : "";
  return isTold(sentence, question)
    ? `这句话我没有全听懂${what}，所以什么都没有记。要记一笔，把金额和对方说上，比如「房租付了3800」。`
    : `这个问题我没有全听懂${what}。怕给错数，所以没有替你查。把客户、日期和要看的数说全，再问一次就行。`;
}

/** Why somebody who wanted a figure gets none; nothing where the help has the very question. */
const whyNoFigure = ({ text, sentence, data }: Question & Partial<ShopQuestion>) =>
  sentence &&
  !ASKS_THE_WAY.test(plainly(text)) &&
  surelyWants(sentence.pieces, SURE) !== "how" &&
  asksForFigure(sentence) &&
  !answerKnownQuestion(text)
    ? halfUnderstood(sentence, data)
    : "";

/** The help's answer to a question that nobody else could be asked. */
async function answerWithHelp(question: Question & Partial<ShopQuestion>): Promise<AssistantReply> {
  const { openPage, request, sentence } = question;
  // 名片提成改12个点: what no sentence changes is told how to change.
  const way = `怎么${question.text}`;
  const isChange =
    sentence?.customerName === "" && surelyWants(sentence.pieces, LIKELY) === "change" && findWay(plainly(way));
  const text = isChange ? way : question.text;
  // 会计要这个月的账，怎么导出来: why somebody asks leads to another page.
  const { rest, talk } = sentence ? withoutTalk(sentence.pieces) : { rest: "", talk: [] };
  // 我不想让员工看到利润，在哪里设 needs all of it.
  const isWhole = findWay(plainly(text)) !== undefined;
  const asked = talk.length > 0 && rest && !isWhole ? localHelpAnswer(rest, openPage) : undefined;
  const help = asked && !asked.isLost ? asked : localHelpAnswer(text, openPage);
  const lack = isChange ? "" : whyNoFigure(question);
  try {
    const reply = await askServiceHelp(text, openPage, request);
    if (reply) return lack ? { ...reply, note: lack } : reply;
    return { ...help, note: "助手这次没给出可用的回答，以下先用本地帮助。" };
  } catch (error) {
    return { ...help, ...(lack && { answer: lack, asked: "", isLost: true }), note: aiFailureNote(error) };
  }
}

/** 他欠多少 as a question about the customer of whom the conversation speaks; 那家小馆 may be somebody's name. */
function withName(sentence: Sentence, options: Partial<AskOptions>): string {
  const { session, lastDraft, lastOrderDraft } = options;
  const { typed } = sentence;
  const { lastNamed = "", lastPayment } = session ?? {};
  if (lastPayment && STILL_OWED.test(typed)) return `${lastPayment.payerName}还欠多少`;
  const { about, names } = readQuestion(sentence);
  const all = questionPieces(sentence);
  const pieces = all.filter(isA("asked"));
  const he = pieces.find(({ what }) => what === "he");
  // 耗材那家呢 tells another one.
  if (he && /^[那这]家$/.test(he.text) && all[all.indexOf(he) - 1]?.kind === "category") return typed;
  // 他俩, 两家差多少 and 他们加起来 speak of several, and 欠得最多那家 may be another one.
  const areSeveral = all.some((piece) => isA("count")(piece) && piece.value > 1 && /[俩仨个家位]$/.test(piece.text));
  // 欠得最多的三家, then 他们一共欠多少
  const areListed = session?.lastQuerySpec?.group && /^[他她]们/.test(he?.text ?? "");
  const areAddedUp = areListed && pieces.some(({ what }) => what === "together");
  const areCompared = pieces.some(({ what }) => what === "differs") || /们.{0,2}[加合]/.test(typed);
  if (areSeveral || areAddedUp || areCompared || askedOfMost(sentence, session?.lastQueryQuestion)) return typed;
  // 有个客人说他要… and 那小李呢，他开了几张 speak of somebody else.
  const isOther =
    names.some((name) => isA("customer", "supplier")(name) || (isA("colleague")(name) && he && name.at < he.at)) ||
    about.has("people") ||
    about.has("customers");
  // 他们还想加三个易拉宝 and 每本便宜他一块钱 are said of the draft.
  const isOfDraft =
    (lastDraft ?? lastOrderDraft) &&
    ((sentence.pieces.some(isA("goods")) && sentence.pieces.some(isA("count"))) ||
      sentence.pieces.some(isDeed("lower", "raise")));
  if (!lastNamed || isOther || isOfDraft || isHelpQuestion(typed)) return typed;
  const isAboutHim = session?.lastQuerySpec && querySpecCustomerName(session.lastQuerySpec) === lastNamed;
  if (isAboutHim && PAID.test(typed)) return lastNamed + typed;
  if (isAboutHim && REST.test(typed) && findMoneyWay(sentence.pieces) === "received")
    return lastNamed + (toldOrder(options) ?? "") + typed;
  // 他那单 is one of his.
  return he ? typed.replace(he.text.replace(/(?<=.)那$/, ""), () => lastNamed) : typed;
}

/** 哪天生意最好, then 那天做了多少 */
function withDay(sentence: Sentence, { session }: Partial<AskOptions>): string {
  const day = questionPieces(sentence).find(isWord("thatDay"));
  const isOpen = readQuestion(sentence).about.has("thatDay");
  return day && isOpen && session?.lastDay ? sentence.typed.replace(day.text, session.lastDay) : sentence.typed;
}

/** 付了500 behind 王建国欠多少 is his money, and none that the shop has spent. */
const PAID =
  /^(?:刚刚?|刚才|已经|今天|又)*[付还给结转]了[\d一二两三四五六七八九十百千万]+(?:元|块钱?)?(?:过来)?[了吧。]*(?:$|[,，\s])/;
/** 剩下的刚微信给我了 behind 郭工今天那单多少钱 is what was left of that order. */
const REST = /^(?:[他她]们?)?(?:剩|余款|尾款|其余|余下)/;
/** Behind what somebody has paid */
const STILL_OWED = /^(?:那么?|现在|就|[他她]们?|一共|总共)*还[差欠剩]着?多少钱?(?:没[付给结])?[呢啊呀?？]*$/;

/** 来两盒 behind 名片多少钱 orders what was asked for. */
function withGoods(text: string, { session, lastOrderDraft }: Partial<AskOptions>, sentence: Sentence): string {
  const { pieces, shop } = sentence;
  const isHow = (piece: Piece) =>
    isA("count", "number", "length", "area", "size", "trait", "blank", "filler", "day", "customer")(piece) ||
    (piece.kind === "deed" && ["make", "order", "lower"].includes(piece.deed)) ||
    (piece.kind === "link" && piece.link !== "more" && piece.link !== "not") ||
    (piece.kind === "unknown" && piece.text.length === 1);
  // 三份，再加过塑两张
  const more = pieces.findIndex((piece) => piece.kind === "link" && piece.link === "more");
  // 那要十个，一共多少钱
  const said = (more > 0 ? pieces.slice(0, more) : pieces).filter(({ kind }) => kind !== "asks" || !asksSum(text));
  // 户外的呢 asks for another price.
  const isMeant = (piece: Piece) =>
    isA("count", "length", "area", "size")(piece) || (isA("trait")(piece) && !/呢[?？]?$/.test(text));
  const isWish = said.some(isMeant) && (said.every(isHow) || wantsUnnamed(sentence));
  const before = saidBefore(session);
  const isAgreed =
    said.some(isDeed("make", "order", "book")) && said.every((piece) => isHow(piece) || isDeed("book")(piece));
  // What is drafted is corrected.
  if (!before || lastOrderDraft) return text;
  const asked = readSentence(before, shop);
  // A4黑白双面 tells what 要打50张 left open, and 名片3盒 what 给启明小学开单 did.
  const isOther = [asked.pieces, pieces].every((said) => said.some(isA("count")));
  if (wantsUnnamed(asked) && pieces.some(isA("goods", "trait")) && !isOther && !pieces.some(isA("asks")))
    return `${before}，${text}`;
  const isAbout = asked.pieces.some(isA("asks")) || asksPrice(asked) || declinesOrder(asked);
  // 易拉宝三个多少钱, then 那就给启明中学开上
  if (isAbout && isAgreed && !said.some(isMeant) && asked.pieces.some(isA("goods", "trait"))) {
    const [buyer] = [...pieces, ...asked.pieces].filter(isA("customer"));
    const wanted = asked.pieces.filter(isA("goods", "trait", "size", "area", "length", "count"));
    return `${buyer ? `${buyer.text}要` : "做"}${textOf(wanted)}`;
  }
  if (!isWish || !isAbout || asked.pieces.some(isA("customer", "supplier", "colleague", "period"))) return text;
  const goods = asked.pieces.some(isA("goods")) ? asked.pieces.filter(isA("goods", "trait", "size")) : [];
  return goods.map((piece) => piece.text).join("") + text;
}

/** 好，那微信里面呢; 客人说行，来两盒; 行那就给王建国开上 */
const AGREES = new RegExp(
  `^(?:(?:客[人户]|他|她|对方|人家)?(?:说|讲|觉得)?(?:${YES}|哦|呃)[了的啊吧]*(?:[,，。\\s]+|(?=那?就|那?给)))+(?=.)`,
);

/** 我上个月提成有多少呀，我小李: what whoever speaks asks of himself is asked by his name. 我想看 only asks. */
function withSpeaker(text: string, { colleagueNames = [] }: ShopWords): string {
  const [said = "", name = ""] = INTRODUCTION.exec(text) ?? [];
  if (!colleagueNames.includes(name)) return text;
  const rest = text.replace(said, said.startsWith("我") ? "" : "，").replace(/，$/, "");
  return HIMSELF.test(rest) ? rest.replace(HIMSELF, name) : `我是${name}，${rest}`;
}

/**
 * 我自己这个月卖了多少 asks for what whoever is signed in has sold. An owner who only says 我 means the shop, except where the
 * commission is asked for.
 */
function ofSpeaker(text: string, shop: ShopWords, user: User | null = null): { text: string; shop: ShopWords } {
  const { about } = readQuestion(readSentence(text, shop));
  const isAlone = ALONE.test(text) && !isHelpQuestion(text);
  if (!user || !(isAlone || (about.has("me") && HIMSELF.test(text)))) return { text, shop };
  const isOfShop = user.role === "owner" && !isAlone && !about.has("commission");
  const { colleagueNames = [] } = shop;
  const isKnown = isOfShop || colleagueNames.includes(user.name);
  return {
    text: text.replace(isAlone ? ALONE : HIMSELF, isOfShop ? "" : user.name),
    shop: isKnown ? shop : { ...shop, colleagueNames: [...colleagueNames, user.name] },
  };
}
const ALONE =
  /^那?我(?=呢)|(?:我(?:自己|个人)|我?本人|我(?=[^,，]*(?:经手|名下)|的?(?:[上这本]个?月|今年|去年|[\d一二三四五六七八九十]+月份?)?的?(?:工资|奖金)))(?!的?[钱卡微支])(?=[^,，]*(?:多少|哪些|几[单张笔个]))/;
const INTRODUCTION = /(?:^|[,，。\s]+)我[是叫]?([\u4e00-\u9fa5]{2,4}?)(?:[啊呀哈]?[,，。\s]+|[啊呀哈]?$)/;
const HIMSELF = /我(?![们想要就看查问帮来是叫只觉记怕先再刚])/;

/** 小李你帮我看下, 芳姐麻烦你查一查: whoever is spoken to has no part in what is asked. 小李帮我垫了50 tells who paid. */
function withoutAddress(text: string, shop: ShopWords): string {
  const { colleagueNames = [] } = shop;
  // 小李，金鼎物业欠多少 asks about one of them only.
  const [called = "", first = "", oh] = CALL.exec(text) ?? [];
  const rest = text.slice(called.length);
  const isNamed = () => readQuestion(readSentence(rest, shop)).names.some(isA("customer", "supplier", "account"));
  if (colleagueNames.includes(first) && (oh || TELLS_TO.test(rest) || isNamed())) return rest;
  const [words, name = "", asks = ""] = ADDRESS.exec(text) ?? [];
  // 周老师，麻烦帮我看下我们还有多少没付 was copied from her message.
  const isSomebody = asks !== "帮" && CALLED.test(name) && readSentence(name, shop).customerName === "";
  return words && (colleagueNames.includes(name) || isSomebody) ? text.slice(words.length) : text;
}
const ADDRESS =
  /^([\u4e00-\u9fa5]{1,4}?)[啊呀哎,，\s]*(?:(?=(麻烦)[你您帮]|(帮)(?:[我个]|忙(?=[看查算找翻记问]))(?!.{1,2}了))|([你您])(?=[再先快给帮替看查算说赶抓去]))/;
const CALL = /^([\u4e00-\u9fa5]{2,4}?)([啊呀哎诶])*[,，]\s*/;
const TELLS_TO = /^(?:[你您把帮查看给算找翻去]|麻烦)/;

/**
 * 他们电话多少我打一个, 成本多少他在跟我砍价: somebody begins to tell something else, and few type a comma before it. 一盒我能落多少 is one
 * question.
 */
const SPEAKER =
  /(?<=^[^\s,，。;；]{3,}[^\s,，。;；给帮替让叫跟对和把欠问借找差向付还])(?=(?:我|感觉|觉得|(?<=多少(?:钱(?:一.)?)?|吧)(?:[他她]们?|人家|客[人户]))(?!.*(?:多少|什么|[几谁哪怎吗呢])))/;

const EXCEPT = /[就只](?:带|有|肯)|不[算含包]|除[外了去开]|刨|[去扣减]掉|减去/;

/**
 * Answers what the user has typed. Never fails: without the service the answer comes from this computer and says so. Without
 * records only the help can be asked.
 */
export const askAssistant = (typed: string, openPage: PageKey | "", conversation: Partial<AskOptions> = {}) =>
  askHeard(typed, openPage, conversation, MOST_MISTYPED);

/** Two words that sound alike would be heard as each other for ever. */
const MOST_MISTYPED = 3;
async function askHeard(
  typed: string,
  openPage: PageKey | "",
  conversation: Partial<AskOptions>,
  mistyped: number,
): Promise<AssistantReply> {
  const reply = await answerTyped(typed, openPage, conversation);
  if (!conversation.data) return reply;
  const countGoods = ({ pieces }: Sentence) => pieces.filter(isA("goods")).length;
  if (!reply.isLost) {
    // 名片两盒，海抱三张: of several things one is mistyped.
    const said = reply.orderDraft && !conversation.lastOrderDraft && readSentence(typed, shopWords(conversation.data));
    const meant = said && mistyped > 0 ? asHeard(said) : undefined;
    return said && meant && countGoods(readSentence(meant, said.shop)) > countGoods(said)
      ? { asked: meant, ...(await askHeard(meant, openPage, conversation, mistyped - 1)) }
      : reply;
  }
  const parted = typed.replace(SPEAKER, "，");
  const apart = parted === typed ? reply : await answerTyped(parted, openPage, conversation);
  if (!apart.isLost) return apart;
  const sentence = readSentence(typed, shopWords(conversation.data));
  // 海抱卖了几张, 发漂在哪里开: the same with the word that was meant.
  const heard = mistyped > 0 ? asHeard(sentence) : undefined;
  const meant = heard ? await askHeard(heard, openPage, conversation, mistyped - 1) : reply;
  // 背景布换了新的 75块 orders nothing, whatever it sounds like; 海抱两张 does.
  const isGoods = heard && countGoods(readSentence(heard, sentence.shop)) > countGoods(sentence);
  if (!meant.isLost && (isGoods || !isDraft(meant))) return { asked: heard, ...meant };
  // 下雨天没什么人，刚进来个小伙子找工作，要证件照两份: the talk around it was what nobody understood.
  const { rest, talk } = withoutTalk(sentence.pieces);
  const again = talk.length > 0 && rest ? await answerTyped(rest, openPage, conversation) : reply;
  // 微信的不算 makes it another sum.
  if (again.isLost || (again.result && talk.some((part) => EXCEPT.test(part)))) return reply;
  const unused = talk.filter(isTelling);
  const left = unused.length > 0 ? `\n**「${unused.join("」「")}」没有用上，请看一下。**` : "";
  return { asked: rest, ...again, answer: again.answer + left };
}

async function answerTyped(
  typed: string,
  openPage: PageKey | "",
  conversation: Partial<AskOptions>,
): Promise<AssistantReply> {
  const { data, asker, lastOrderDraft } = conversation;
  const words = data ? shopWords(data) : {};
  const other = lastOrderDraft && wantedInstead(typed.trim());
  const { customerName = "" } = lastOrderDraft ?? {};
  const customer = other && !readSentence(other, words).customerName ? customerName : "";
  const instead = customer ? `${customer}，${other}` : other;
  if (lastOrderDraft && instead && readSentence(instead, words).pieces.some(isA("goods"))) {
    const reply = await answerTyped(instead, openPage, { ...conversation, lastOrderDraft: null });
    const { orderDraft } = reply;
    return orderDraft ? { ...reply, orderDraft: { ...orderDraft, id: lastOrderDraft.id } } : reply;
  }
  const said = withSpeaker(withoutAddress(typed.trim().replace(AGREES, "").replace(ASIDE, ""), words), words);
  const { text: heard, shop } = ofSpeaker(said, words, asker?.user);
  const question = questionOf(asksHowAgain(heard, conversation.session) ?? heard, openPage, conversation, shop);
  const { text } = question;
  if (!text) return localHelpAnswer(text, openPage);
  const refusal = safetyGuardReply(text);
  if (refusal) return refusal;
  if (!isOfShop(question)) return answerWithHelp(question);
  const answerAlone = async (asked: string) => {
    const own = questionOf(asked, openPage, conversation, shop);
    const reply = isOfShop(own) ? await answerWhole(own) : null;
    return reply && { asked: own.text, ...reply };
  };
  const reply =
    (await answerBehindTalk(readSentence(heard, shop), conversation, answerAlone)) ?? (await answerWhole(question));
  if (!reply) return answerWithHelp(question);
  const asked = reply.asked || text;
  // 改成四个 sounds like nothing by itself, and of several questions each has a list of its own.
  const isOpen = lastOrderDraft || conversation.lastDraft || reply.source === "context";
  const isPart = reply.result && asked !== text;
  const told = withOpenPayment(reply, conversation);
  const sure = isOpen || isPart ? told : withDoubt(readSentence(asked, shop), told);
  // What follows goes on from the whole question, and not from 他电话多少.
  return reply.result && text !== typed.trim() ? { asked: text, ...sure } : sure;
}

/** A payment that was told counts only once it is confirmed: until then the debt is told with it. */
function withOpenPayment(reply: AssistantReply, { session, data }: Partial<AskOptions>): AssistantReply {
  const { payerName = "", amount = 0, mark } = session?.lastPayment ?? {};
  const { querySpec: spec, result } = reply;
  const isWhole = spec && isAboutDebt(spec) && !spec.sort && querySpecCustomerName(spec) === payerName;
  const isBooked = data?.orders.some(({ payments = [] }) => payments.some(({ id }) => id === mark?.id));
  if (!isWhole || !result?.asked || !amount || isBooked) return reply;
  const left = formatFixed(roundMoney(Math.max(0, result.asked - amount)));
  const open = `卡上的 ${formatFixed(amount)} 元还没确认收款，没有算进去。确认后还欠 ${left} 元。`;
  return { ...reply, answer: `${open}\n${reply.answer}` };
}

const AGAIN = /^(?:那么?|还有|要是)?([^,，]{2,8}?)呢[?？]?$/;

/** 怎么给客人退款, then 那充值呢: how that is done, and no record of it. */
function asksHowAgain(text: string, session?: SessionMemory): string | undefined {
  const [, what] = AGAIN.exec(text) ?? [];
  const before = session?.turns.filter((turn) => turn.role === "user" && !AGAIN.test(turn.text)).at(-1);
  const isHowTo = before && before.text !== session?.lastQueryQuestion && findWay(plainly(before.text));
  return what && isHowTo && findWay(`怎么${what}`) ? `怎么${what}` : undefined;
}

/**
 * 他说他昨天转了钱，今天那单还差多少: when somebody says he paid is no day of the order. 我怎么看那单还挂着 wonders, and asks for no
 * way.
 */
const ASIDE =
  /(?<=[说讲](?:[他她]们?)?)[昨前]天(?=(?:就|已经|都)*[转打汇付给][^,，]*[,，].*(?:[今昨前]天|周[一二三四五六日]|\d号).*[差欠](?:多少|着))|我怎么看[到见]?(?=[^,，]*[那这昨今][^,，]*还[挂欠没差])/g;

const isOfShop = (question: Question & Partial<ShopQuestion>): question is ShopQuestion => question.data !== undefined;

/** What was typed, with what the conversation adds to it. */
function questionOf(
  heard: string,
  openPage: PageKey | "",
  conversation: Partial<AskOptions>,
  shop: ShopWords,
): Question & Partial<ShopQuestion> {
  const { data, asker, pageContext } = conversation;
  const options = inConversation(conversation, readSentence(heard, shop));
  const { session } = options;
  const said = withDay(readSentence(heard, shop), options);
  const named = withName(readSentence(said, shop), options);
  const text = withGoods(named, options, readSentence(named, shop));
  const context = joinAssistantContext(session && buildSessionContext(session), pageContext);
  const request = { page: openPage && PAGE_TITLES[openPage], deviceTag: getDeviceTag(), ...(context && { context }) };
  const question = { text, openPage, request };
  return data && asker
    ? { ...question, sentence: readSentence(text, shop), data, asker, options: { ...options, data, asker } }
    : question;
}

/** 一个客户欠了好几张单，他一把给我结清，怎么一次收进去 asks for no record, whatever stands in it. */
const asksTheWay = ({ text, sentence }: ShopQuestion) =>
  surelyWants(sentence.pieces, SURE) === "how" && findWay(plainly(text)) !== undefined;
const SURE = 0.8;
const LIKELY = 0.5;

async function answerWhole(question: ShopQuestion): Promise<AssistantReply | null> {
  const either = await answerEitherPrice(question);
  if (either || asksTheWay(question)) return either;
  return (
    (await answerChange(question)) ??
    (isSameAgain(question.sentence) ? answerLastTime(question) : null) ??
    // 她说先付一半，那是多少 is no short talk.
    answerOrderRevision(question.sentence, question.options.lastOrderDraft, question.options) ??
    // 按这个报价开单 asks for no quotes, whatever was asked before.
    answerOtherKind(question.sentence, question.options) ??
    (await answerInTurn(question, answerShop)) ??
    (await firstOf(GUESSES, question))
  );
}
