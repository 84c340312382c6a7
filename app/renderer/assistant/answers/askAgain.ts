import { addDays, FIRST_DAY } from "../../core/basics/dates";
import { isA, textOf } from "../../core/reading/pieces";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import { addUp } from "./addUp";
import { answerHere, askWhom, firstAnswer, replyTo } from "./answerHere";
import type { Asker, AskOptions, QueryData } from "./askOptions";
import type { AssistantReply } from "./assistantReply";
import { askedOfMost, isOpen, isOpenToBoth, partsTold, rewordings, type ToldFirst, takenAlong } from "./followUps";
import { findMoneyWay, isToldMoney } from "./intents/moneyWay";
import { isAbout } from "./query/besideWords";
import { runCheckedQuery } from "./query/checkedQuery";
import { answerTo } from "./query/localAnswer";
import { asksWhether, findQuery } from "./query/parseQuestion";
import { readQuestion } from "./query/question";
import { isWord, questionPieces } from "./query/questionPieces";
import { tellPlace } from "./queryReply";
import { daysAsked, LOCAL, rewriteFollowUp } from "./sameQuery";
import { createSessionMemory, type SessionMemory, updateSessionMemory } from "./sessionMemory";
import type { ShopQuestion } from "./shopQuestion";
import { type Figure, tellShare } from "./workedOut";

// A few words that go on from the last answer.

/** What they can be. The first that finds an answer has them; `repeatQuery` asks the last question again in the words of now. */
const WAYS_ON: readonly ((question: ShopQuestion) => AssistantReply | null)[] = [
  answerPlace, // 第二家呢
  timeBefore, // 再上一次呢
  ofToldOrder, // 这单付清了没有
  addUp, // 加起来呢
  phonesOfAll, // 电话都给我
  ofTheMost, // 欠得最多那家电话多少
  shareOfTold, // 昨天那单占多少
  repeatQuery, // 上个月呢, 王芳呢, 没付的呢
];
export function goOn(question: ShopQuestion): AssistantReply | null {
  for (const way of WAYS_ON) {
    const reply = way(question);
    if (reply) return reply;
  }
  return null;
}

const TIME_BEFORE = /^(?:那|呃)?[，,]?(?:再|在|更)?(?:往?前|上)+面?的?那?一?[次回](?:呢|是什么时候|做了什么)?[?？]?$/;

/** 上次做了什么, then 再上一次呢: what was before the one that was told. */
function timeBefore({ sentence, options: { session }, data, asker }: ShopQuestion): AssistantReply | null {
  const { lastQuerySpec: spec, lastCustomer = "" } = session ?? {};
  if (!spec || !lastCustomer || !TIME_BEFORE.test(sentence.typed)) return null;
  const last = runCheckedQuery({ ...spec, limit: 1 }, data, asker);
  const [row] = last && "result" in last ? last.result.rows : [];
  const day = row && (row.businessDate ?? row.date ?? daysAsked(spec)[0]);
  if (!day) return null;
  const question = `${lastCustomer}${FIRST_DAY}到${addDays(day, -1)}最后一次做了什么`;
  return answerHere(readSentence(question, sentence.shop), data, asker, "context", `${day} 以前的一次。`);
}

/** The number of the one order that the last answer told. */
export function toldOrder({ session, data, asker }: Partial<AskOptions>): string | undefined {
  const spec = session?.lastQuerySpec;
  const told = spec?.conds.find(({ field, op }) => field === "code" && op === "eq")?.value;
  if (told) return String(told);
  if (!spec || !data || !asker || !/^(?:order|item)$/.test(spec.entity) || spec.group) return undefined;
  const last = runCheckedQuery(spec, data, asker);
  const [only, other] = new Set(last && "result" in last ? last.result.rows.map(({ code }) => code) : []);
  return other ? undefined : only;
}

const THE_ORDER = /^[那这]一?[单笔张](?:单子?)?|^是?(?=(?:谁|哪个|哪位)(?:给他)?[接开]的[呢呀啊?？]*$)/;

/** 最近一单多少钱, then 这单付清了没有 or 谁接的: of the one order that was told, and not of all that its customer has. */
function ofToldOrder(question: ShopQuestion): AssistantReply | null {
  const { sentence, data, asker, options } = question;
  // 他那单 behind 昨天小李开了几单 is the one that was told, though 他 is read as 小李 by now.
  const { lastNamed = "" } = options.session ?? {};
  const said = sentence.typed.startsWith(lastNamed) ? sentence.typed.slice(lastNamed.length) : sentence.typed;
  const [words] = THE_ORDER.exec(said) ?? [];
  const code = words !== undefined && toldOrder(options);
  if (!code) return null;
  const asked = `这单${said.slice(words.length).replace(/^[他她它]们?/, "")}`;
  const query = findQuery(readSentence(asked, sentence.shop));
  if (!query || !/^(?:order|item)$/.test(query.spec.entity)) return null;
  const conds = [...query.spec.conds, { field: "code", op: "eq" as const, value: code }];
  const label = `${query.spec.label ?? "账目单据"} · ${code}`;
  return replyTo(sentence, answerTo({ ...query, spec: { ...query.spec, conds, label } }, data, asker), "context");
}

/** 欠得最多那家电话多少: first who that is. */
function ofTheMost(question: ShopQuestion): AssistantReply | null {
  const { sentence, options } = question;
  const asked = askedOfMost(sentence, options.session?.lastQueryQuestion);
  if (!asked) return null;
  const who = readSentence(asked.who, sentence.shop);
  // 最多的那家, 买得最多的那家 of what was asked before
  const questions = rewordings(who, options.session?.lastQueryQuestion ?? "");
  const told = firstAnswer(isOpen(readQuestion(who)) ? questions : [...questions, asked.who], question);
  const memory = createSessionMemory("dashboard");
  if (told) updateSessionMemory(memory, told);
  // 上个月做得最多的员工拿了多少提成: in that month.
  const rest = memory.lastNamed + asked.rest;
  return memory.lastNamed
    ? firstAnswer([...rewordings(readSentence(rest, sentence.shop), told?.asked ?? asked.who), rest], question)
    : null;
}

/** 欠钱最多的三家，电话, and 电话都给我 behind it: those of all who are told. */
function phonesOfAll({ sentence, options: { session }, data, asker }: ShopQuestion): AssistantReply | null {
  const pieces = questionPieces(sentence);
  const place = pieces.findIndex(isWord("phone"));
  if (place < 0) return null;
  const [before, isAll] = [pieces.slice(0, place), /都|他们|[几两三四五]家/.test(sentence.typed)];
  const asked = before.some((piece) => isA("asked")(piece) && piece.what !== "he");
  const spec = asked
    ? findQuery(readSentence(textOf(before).replace(/[的,，\s]+$/, ""), sentence.shop))?.spec
    : session?.lastQuerySpec;
  if (!isAll || spec?.group?.by.join() !== "customerName") return null;
  const told = runCheckedQuery(spec, data, asker);
  if (!told || "refusal" in told) return replyTo(sentence, told, "own");
  const value = told.result.rows.map(({ g0 = "" }) => g0);
  const conds = [{ field: "name", op: "in" as const, value }];
  const phones = {
    entity: "customer" as const,
    conds,
    limit: value.length,
    sum: [],
    label: `${spec.label ?? ""} · 电话`,
  };
  const found = runCheckedQuery(phones, data, asker);
  if (found && "result" in found)
    found.result.rows.sort((a, b) => value.indexOf(a.name ?? "") - value.indexOf(b.name ?? ""));
  return replyTo(sentence, found, "own");
}

/** 华兴装饰欠多少, then 昨天那单占多少: of what was told, and not of what all others owe. */
function shareOfTold(question: ShopQuestion): AssistantReply | null {
  const { sentence, options, data, asker } = question;
  const { lastQuerySpec, lastQueryQuestion = "" } = options.session ?? {};
  const pieces = questionPieces(sentence);
  if (!lastQuerySpec || !pieces.some(isWord("share")) || partsTold(sentence).length === 0) return null;
  const some = textOf(pieces.filter((piece) => !isWord("share", "much", "orders")(piece)));
  const part = firstAnswer(rewordings(readSentence(`${some}有多少`, sentence.shop), lastQueryQuestion), question);
  const [one, all] = [part?.querySpec, lastQuerySpec].flatMap((spec): Figure[] => {
    const found = spec ? runCheckedQuery(spec, data, asker) : null;
    return found && "result" in found && found.result.asked !== undefined
      ? [{ value: found.result.asked, unit: "元", spec: found.spec }]
      : [];
  });
  return one && all && one.value <= all.value && one.spec.entity === all.spec.entity ? tellShare(one, all) : null;
}

/** What a list that is grouped by the field tells in its first column. */
function partOf(field: string, entity?: string): ToldFirst["part"] | undefined {
  if (field === "category" && entity === "expense") return "category";
  if (field === "name" || (entity === "product" && !field)) return "goods";
  if (/Name$/.test(field)) return "who";
  return /^month$|date$/i.test(field) ? "days" : undefined;
}

/** Who, what or when the last answer has told first. */
function toldFirst({ options: { session }, data, asker }: ShopQuestion): ToldFirst | undefined {
  const spec = session?.lastQuerySpec;
  const [field = ""] = spec?.group?.by ?? [];
  const found = spec?.sort && spec.sort.field !== field ? runCheckedQuery(spec, data, asker) : null;
  const [row] = found && "result" in found ? found.result.rows : [];
  // 哪种货库存最多 is told one by one.
  const isProduct = spec?.entity === "product" && !field;
  const text = isProduct ? row?.name : row?.g0;
  const part = partOf(field, spec?.entity);
  return text && part
    ? { part, text: text.replace(/^(\d{4})-(\d\d)$/, "$1年$2月").replace(/[（(，].*/, "") }
    : undefined;
}

/** The last question about the records, asked again for other days, another state or somebody else. */
function repeatQuery(question: ShopQuestion): AssistantReply | null {
  const { sentence, options, data, asker } = question;
  const { session } = options;
  // 王建国付了500 behind 王建国欠多少 is money that came in.
  const isPayment =
    sentence.pieces.some(isA("customer")) &&
    (isToldMoney(sentence.pieces) || findMoneyWay(sentence.pieces) === "received") &&
    !asksWhether(sentence);
  if (session?.task !== "query" || isPayment) return null;
  // 今天谁来过, then 都买了什么: all of them, and not the one who was told first.
  const told = sentence.typed.startsWith("都") ? "客户" : session.lastNamed;
  const asked = questionPieces(sentence).filter(isA("asked"));
  const isSum = asked.length > 0 && asked.every(({ what }) => what === "together");
  const isRanked = isAbout(readQuestion(sentence).about, "most|least");
  // 最差的呢 behind 卖得最好的是什么 and 卖了多少 is asked of all that the first spoke of.
  const before = isRanked && isOpen(readQuestion(sentence)) ? session.queries.slice(-3, -1).reverse() : [];
  const questions = [
    ...rewordings(sentence, session.lastQueryQuestion, told, toldFirst(question)),
    ...before
      .filter((each) => isAbout(readQuestion(readSentence(each, sentence.shop)).about, "most|least"))
      .flatMap((each) => rewordings(sentence, each)),
  ].map((asked) => ({ asked, again: readSentence(asked, sentence.shop) }));
  for (const { asked, again } of questions) {
    const note = `接着上一问，问的是「${asked}」。${LOCAL}`;
    const reply = answerHere(again, data, asker, "context", note);
    // 微信呢, 支付宝呢, 加起来呢: a single one is no sum of them.
    if (isSum && reply?.result?.total === 1) return null;
    // 哪天最多 behind 昨天做了多少: of one alone nothing is the most.
    const isOne = reply?.result?.total === 1 && !/Name$/.test(reply.querySpec?.group?.by[0] ?? "Name");
    if (isOne && isRanked && isOpen(readQuestion(sentence))) continue;
    if (reply) return withOtherReading({ ...reply, asked, note }, again, question);
  }
  return (
    repeatSpec(sentence, session, data, asker) ??
    questions.reduce<AssistantReply | null>((reply, { again }) => reply ?? askWhom(again, data, asker), null)
  );
}

/**
 * Where the sentence could be meant without the last question, its answer tells first whom, what or which days it takes from
 * there, and offers the other reading. Null where the other reading is the likelier one.
 */
function withOtherReading(reply: AssistantReply, again: Sentence, question: ShopQuestion): AssistantReply | null {
  const { sentence, options, data, asker } = question;
  const { lastQuerySpec, lastQueryQuestion = "" } = options.session ?? {};
  const asked = readQuestion(sentence);
  // 2月份的不算 takes something away from what was told.
  const isOfTold = options.isSameMessage || isOpen(asked, true) || asked.about.has("except");
  const isEither = !isOfTold && isOpenToBoth(sentence) && !asksWhether(sentence);
  const own = isEither ? answerHere(sentence, data, asker, "own") : null;
  const tells = ({ answer, result }: AssistantReply) => result?.describe ?? answer;
  if (!own || tells(own) === tells(reply)) return reply;
  const taken = takenAlong(sentence, again);
  const told = partsTold(sentence);
  const before = partsTold(readSentence(lastQueryQuestion, sentence.shop));
  // 一共还有多少没收 behind somebody's debts would get the same answer once more: nobody asks twice.
  const isOfAll = questionPieces(sentence).some(isWord("together"));
  const isAskedTwice = isOfAll && JSON.stringify(reply.querySpec) === JSON.stringify(lastQuerySpec);
  // 昨天做了多少钱 behind a supplier's bill
  // and behind 哪个客户做得最多: the one who was told there did nothing then.
  const isNew = told.some((part) => !before.includes(part)) || taken.some((text) => !lastQueryQuestion.includes(text));
  const isEmpty = reply.result?.total === 0 && own.result?.total !== 0 && isNew;
  if (isAskedTwice || isEmpty || (taken.length === 0 && told.length > 0)) return null;
  const about = taken.length > 0 ? `「${taken.join("、")}」：` : "";
  return { ...reply, answer: about + reply.answer, followups: [`换个问题：${sentence.typed}`, ...reply.followups] };
}

function repeatSpec(sentence: Sentence, session: SessionMemory, data: QueryData, asker: Asker): AssistantReply | null {
  const followUp = rewriteFollowUp(sentence, session);
  if (!followUp) return null;
  const reply = replyTo(sentence, runCheckedQuery(followUp.spec, data, asker), "context", followUp.note);
  const { customer } = followUp;
  if (!reply?.result || !customer) return reply;
  // "写真布多少" may be no name at all: only of somebody who is known can there be nothing.
  const isKnown = [...data.customers, ...data.suppliers].some(({ name }) => name.includes(customer));
  if (reply.result.total === 0 && !isKnown) return null;
  Object.assign(session, { lastCustomer: customer, lastNamed: customer });
  return reply;
}

/** 第二呢: another line of the last answer. */
function answerPlace(question: ShopQuestion): AssistantReply | null {
  const { sentence, options, data, asker } = question;
  const { session } = options;
  const [place, other] = sentence.pieces.filter(isA("place"));
  const spec = session?.lastQuerySpec;
  if (!place || other || session?.task !== "query" || !spec?.sort) return null;
  const found = runCheckedQuery({ ...spec, limit: Math.max(spec.limit, place.value) }, data, asker);
  if (!found || "refusal" in found) return null;
  // 他电话多少 asks about the one who was told now.
  const { g0, customerName } = found.result.rows[place.value - 1] ?? {};
  const isPerson = /^(?:customer|supplier|operator)Name$/.test(spec.group?.by[0] ?? "");
  const named = isPerson ? g0 : customerName;
  // 第二家电话多少
  if (!isOpen(readQuestion(sentence), true))
    return named ? firstAnswer([sentence.typed.replace(place.text, () => named)], question) : null;
  if (named) session.lastNamed = named;
  return tellPlace(found, place.value, session.lastQueryQuestion);
}
