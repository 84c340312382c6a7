import { isA, type Piece } from "../../core/reading/pieces";
import { readSentence } from "../../core/reading/readSentence";
import { asksPrice, isOrderIntent, isQuoteIntent } from "../../extract/drafts/wishes";
import { firstAnswer } from "./answerHere";
import type { AssistantReply } from "./assistantReply";
import { type Clause, clausesOf, DOUBTS, isAsked, isLimit, type Part, partsOf } from "./clauses";
import { isHe, isState, isWhole, partsTold, rewordings, topicsOf } from "./followUps";
import { ASKS_THE_WAY } from "./help/spokenWays.data";
import { isSameAgain } from "./intents/draftOfOther";
import { isToldMoney } from "./intents/moneyWay";
import { inConversation } from "./openDrafts";
import { isAbout } from "./query/besideWords";
import { isAnswered, isAsking } from "./query/parseQuestion";
import { readQuestion } from "./query/question";
import { isPartOfDay, isUndated } from "./query/questionDays";
import { isName, isUnknown, isWord, questionPieces } from "./query/questionPieces";
import { askedWords } from "./query/questionWords.data";
import { SHAPE_WORDS } from "./query/shape";
import { tellLines } from "./queryReply";
import { isOfAllTimes } from "./sameQuery";
import { createSessionMemory, updateSessionMemory } from "./sessionMemory";
import type { ShopQuestion } from "./shopQuestion";

// A message is read like a short talk: its questions are answered one after the other, and what only tells why they are
// asked says at most of whom, of what and of which days they are.

type Answer = (question: ShopQuestion) => Promise<AssistantReply | null>;

export const textOf = (clauses: readonly Clause[]) => clauses.map(({ text }) => text).join("，");

/** 今天有空想出去要账 tells when somebody goes, and not of which days the debts are. */
const PLANS = /想|打算|准备|有空|[要得]去(?!年)/;

/** Whom, what and which days it speaks of. A colleague who is only mentioned is none of them. */
const spokenOf = (clauses: readonly Clause[], isOfHim: boolean) =>
  clauses
    .flatMap(({ sentence, text }) => questionPieces(sentence).map((piece) => ({ piece, isPlan: PLANS.test(text) })))
    .filter(
      ({ piece, isPlan }) =>
        isA("customer", "supplier", "category", "account", "goods", "trait")(piece) ||
        (isA("period", "day")(piece) && piece.range && !isPlan) ||
        (isA("colleague")(piece) && isOfHim),
    )
    .map(({ piece }) => piece.text)
    .join("");

/** How it is asked, and of whom the conversation speaks, limits nothing. */
const ASIDE: readonly string[] = [...SHAPE_WORDS, ...askedWords("colleague me he again left")];

/** 去年中秋: with a part that nobody knows, what is left of a time is a longer one, and its figure another. */
function isUnclearTime({ sentence }: Clause): boolean {
  const pieces = questionPieces(sentence);
  const isTime = isA("period", "day");
  const isLong = (piece: Piece) => isTime(piece) && !isPartOfDay(piece) && piece.range?.from !== piece.range?.to;
  return (
    pieces.some(isLong) &&
    pieces.some((piece) => isUnknown(piece) || isUndated(piece)) &&
    pieces.every((piece) => isTime(piece) || isA("filler", "unknown")(piece))
  );
}

/** 老王昨天拿的货，付了没: of all others the answer would be another one. */
export const isOfSomebody = ({ role, sentence }: Clause) =>
  role === "joins" && readQuestion(sentence).unknown.some((word) => CALLED.test(word));

/** 小张, 何姐 */
export const CALLED = /^[小老阿][\u4e00-\u9fa5]$|^[\u4e00-\u9fa5]{1,2}(?:姐|哥|姨|叔|总|师傅|经理|老师)$/;

/** What tells which records are meant. */
const limitsOf = (clauses: readonly Clause[]): string[] =>
  clauses.flatMap(({ sentence }) => {
    const { about, limit, figures } = readQuestion(sentence);
    const isLimited = limit || figures.some(isLimit) || isAbout(about, "except|only|including");
    return [...[...about].filter((word) => !ASIDE.includes(word)), ...(isLimited ? ["limit"] : [])];
  });

export const isLimited = (clauses: readonly Clause[]) => limitsOf(clauses).includes("limit");

/** Whether nothing is lost that limits the question. */
function isEnough(some: readonly Clause[], all: readonly Clause[]): boolean {
  const known = limitsOf(some);
  return known.length > 0 && limitsOf(all).every((what) => known.includes(what));
}

/** Whether it says of whom, of what or of which days, and no question that was answered does. Why somebody asks matters to none. */
export function limitsBeyond({ role, sentence, text }: Clause, asked: string): boolean {
  const isCondition = isA("customer", "supplier", "category", "account", "goods", "period", "day", "colleague");
  const isNew = (piece: Piece) =>
    (isCondition(piece) || isWord("wechat", "alipay", "cash", "bank")(piece)) && !asked.includes(piece.text);
  // 他的喷绘好了
  return role !== "tells" && !text.endsWith("了") && questionPieces(sentence).some(isNew);
}

export const isDraft = ({ orderDraft, quoteDraft, expenseDraft, agent }: AssistantReply) =>
  Boolean(orderDraft ?? quoteDraft ?? expenseDraft ?? agent);

const asksTheWay = ({ role, text, sentence }: Clause) =>
  role !== "idle" &&
  ASKS_THE_WAY.test(text) &&
  !DOUBTS.test(text) &&
  !isAnswered(sentence) &&
  !readQuestion(sentence).about.has("overLimit") &&
  (role !== "tells" || /怎|咋|如何|在哪里?[改记设填录登]/.test(text));

/** The questions of the message; none where it is no question about the shop, and to be taken as it is. */
function questionsIn(question: ShopQuestion, clauses: readonly Clause[]): Part[] {
  const { sentence, options } = question;
  const isCut = clauses.length > 1 || clauses[0]?.text !== sentence.typed.trim();
  // 晨光多转了120，给他们退回去了 tells of money.
  const isMoney = isToldMoney(sentence.pieces) && !clauses.some(isAsked);
  const isWish = isQuoteIntent(sentence) || isOrderIntent(sentence) || isSameAgain(sentence);
  const parts = isCut && !isMoney && !isWish ? partsOf(clauses) : [];
  const asksHere = (text: string) => {
    const own = readSentence(text, sentence.shop);
    // 小陈的也请查一下，我好做个对比
    const again =
      options.session?.task === "query"
        ? rewordings(own, options.session.lastQueryQuestion, options.session.lastNamed)
        : [];
    return firstAnswer(isAsking(own, readQuestion(own)) ? [text, ...again] : again, question) !== null;
  };
  const isDrafting = options.lastDraft ?? options.lastOrderDraft;
  const isQuestion = ({ asked }: Part) => asked.some(isAsked) || (!isDrafting && asksHere(textOf(asked)));
  return parts.every(isQuestion) && !clauses.some(asksTheWay) ? parts : [];
}

export const piecesOf = (clauses: readonly Clause[]) => clauses.flatMap(({ sentence }) => questionPieces(sentence));

/** 打印纸买了几回，花了多少钱: of all money it would be told where the first was not understood. */
function isLost(open: readonly Clause[], asked: string) {
  const names = piecesOf(open).filter(isA("customer", "supplier", "category", "goods"));
  return names.length > 0 && !names.some(({ text }) => asked.includes(text));
}

/** 这个月过了一半了，做了多少: a sum of all times answers no question that was asked of some days. */
export function isTimeless({ querySpec, result }: AssistantReply, said: readonly Clause[]) {
  const isOfDays = (piece: Piece) => isA("period", "day")(piece) && (piece.range !== undefined || !isPartOfDay(piece));
  return result && querySpec && isOfAllTimes(querySpec) && piecesOf(said).some(isOfDays);
}

/** The question with whom or what it is asked of, where these were named before. */
function ofThose(asked: readonly Clause[], before: readonly Clause[], told: readonly Clause[]): string[] {
  const pieces = piecesOf(asked);
  // 海棠印务欠我多少，今年拿了多少钱的货
  const isOther = pieces.some((piece) => isName(piece) || /^[谁哪]/.test(piece.text));
  const buyer = pieces.some(isWord("bought")) && !isOther && piecesOf(before).filter(isA("customer")).at(-1);
  if (buyer) return [buyer.text + textOf(asked)];
  // 名片砍到25一盒，成本多少，还有得赚吗: at that price.
  const isPriced = (piece: Piece) => isA("goods")(piece) || (piece.kind === "money" && piece.role === "price");
  const offer = piecesOf([...before, ...told]).filter(isPriced);
  const asksProfit = pieces.some(isWord("profit", "netProfit")) && !pieces.some(isPriced);
  // 名片每盒成本多少，能赚多少: by selling one.
  const [goods, other] = offer;
  const isOfOne = before.some(({ sentence }) => isAbout(readQuestion(sentence).about, "goods cost|price !period"));
  if (asksProfit && isOfOne && goods && !other && !pieces.some(isA("period", "day")))
    return [`卖一个${goods.text}${textOf(asked)}`];
  const isOffer = asksProfit && offer.length === 2;
  return isOffer ? [offer.map(({ text }) => text).join("") + textOf(asked)] : [];
}

/** `answer` answers a single question. */
export async function answerInTurn(question: ShopQuestion, answer: Answer): Promise<AssistantReply | null> {
  const { options } = question;
  const { shop } = question.sentence;
  const clauses = clausesOf(question.sentence);
  const parts = questionsIn(question, clauses);
  const [first, second] = parts;
  if (!first) return answer(question);
  const session = { ...(options.session ?? createSessionMemory("dashboard")) };
  const left = clauses.filter(({ role }) => role === "tells");
  const lead = first.asked.slice(0, first.asked.findIndex(isAsked));

  /** What is asked as it follows from what was said before. */
  const inContext = (asks: readonly Clause[], before: readonly Clause[]) => {
    // Of what was limited somebody else may be asked only with that limit.
    const isOfHim = asks.some(({ sentence }) => questionPieces(sentence).some(isHe));
    // 我要发提成，三个人上个月各多少: what is asked for was told before.
    const hasTopic = (clauses: readonly Clause[]) =>
      topicsOf(readQuestion(readSentence(textOf(clauses), shop)).about).length > 0;
    // 恒丰那两家，卖纸的和卖配件的: half of what tells whom it is asked of would ask of somebody else.
    const areSeveral = before.some(({ sentence }) => readQuestion(sentence).names.length > 1);
    const isHalfRead = ({ role, sentence }: Clause) =>
      areSeveral && role === "joins" && readQuestion(sentence).unread.length > 0;
    if (isLimited(before) || before.some(isUnclearTime) || before.some(isOfSomebody) || before.some(isHalfRead))
      return null;
    // 水电费有一笔还没付，是多少: not of all that was paid.
    const isOfSome = piecesOf(before).some(isState);
    const isKept = (asked: string) => !isOfSome || questionPieces(readSentence(asked, shop)).some(isState);
    const contexts = [!hasTopic(asks) && hasTopic(before) ? textOf(before) : "", spokenOf(before, isOfHim)];
    const own = readSentence(textOf(asks), shop);
    return firstAnswer(
      contexts.filter(Boolean).flatMap((context) => rewordings(own, context).filter(isKept)),
      question,
    );
  };
  const answerPart = async ({ asked, told }: Part, before: readonly Clause[]) => {
    if (isLimited(told)) return null;
    // 滨江社区上周五那张单，是谁开的，还有多少没收: what leads to the first question leads to the others, too.
    const isLed = asked !== first.asked && !limitsOf(lead).some((what) => limitsOf(asked).includes(what));
    const said = isLed ? [...lead, ...asked] : asked;
    const sentence = readSentence(textOf(said), shop);
    const own = {
      ...question,
      text: sentence.typed,
      sentence,
      options: inConversation({ ...options, session, isSameMessage: asked !== first.asked }, sentence),
    };
    const reply =
      firstAnswer(ofThose(asked, before, told), question) ??
      inContext(asked, told) ??
      (await answer(!second && textOf(clauses) === sentence.typed && clauses.length > 1 ? question : own));
    const asks = said.filter(isAsked);
    // 这个月的票开了多少，没开的还有多少
    const isOfThen = reply && partsTold(sentence).length === 0 && isTimeless(reply, before);
    if (reply || asksPrice(sentence))
      return (isOfThen && firstAnswer([spokenOf(before, false) + textOf(asks)], question)) || reply;
    const others = said.filter((clause) => !isAsked(clause));
    left.push(...others);
    const clear = said.filter((clause) => isAsked(clause) || readQuestion(clause.sentence).unread.length === 0);
    return (
      inContext(asks, others) ??
      inContext(asks, [...before, ...others]) ??
      firstAnswer([clear, asks].filter((some) => isEnough(some, said)).map(textOf), question)
    );
  };

  const replies: AssistantReply[] = [];
  const open: Clause[] = [];
  const reasons: Clause[] = [];
  const done: Clause[] = [];
  const waiting = [...parts];
  for (let part = waiting.shift(); part; part = waiting.shift()) {
    const { asked, told } = part;
    const text = textOf(asked);
    reasons.push(...told);
    const found = await answerPart({ asked, told: [...open, ...told] }, done);
    const isOther =
      found &&
      (isTimeless(found, [...open, ...reasons, ...asked]) ||
        (isLost(open, (found.asked ?? text) + found.answer) && !isWhole(readSentence(text, shop))) ||
        // 老刘上回几号来的，给了几个钱: of all that was ever spent it was not asked.
        (open.length > 0 &&
          found.querySpec &&
          isOfAllTimes(found.querySpec) &&
          partsTold(readSentence(text, shop)).length === 0));
    const reply = isOther ? null : found;
    done.push(...asked);
    const isWish = reply ? isDraft(reply) : asksPrice(readSentence(text, shop));
    if (isWish && second) return answer(question);
    const end = asked.map(isAsked).lastIndexOf(true);
    if (!reply && asked.slice(0, end).some(isAsked)) {
      // What seemed to ask for the same may ask for something else.
      waiting.unshift({ asked: asked.slice(0, end), told }, { asked: asked.slice(end), told: [] });
    } else if (reply) {
      updateSessionMemory(session, reply, text);
      const own = waiting.length > 0 ? tellLines(readSentence(text, shop), reply) : reply.answer;
      replies.push({ asked: text, ...reply, answer: own });
    } else open.push(...asked);
  }
  // 我给有些客户定了额度，现在哪几家超过了
  const isClear = readQuestion(question.sentence).unread.length === 0;
  if (replies.length === 0) return second || isClear ? answer(question) : null;
  const asked = replies.map((reply) => reply.asked);
  const unused = left.filter((clause) => limitsBeyond(clause, asked.join()));
  const answers = replies.map((reply) => reply.answer);
  const told = answers.filter((one, place) => !answers.slice(place + 1).some((other) => other.includes(one)));
  if (open.length > 0) told.push(`「${textOf(open)}」没看懂，没有算进去。`);
  return {
    ...(Object.assign({}, ...replies) as AssistantReply),
    answer: told.join("\n"),
    ...(left.length > 0 && {
      source: "own",
      note: unused.length > 0 ? `只按「${asked.join("」「")}」查的，「${textOf(unused)}」没有用上。` : undefined,
    }),
  };
}
