import type { Sentence } from "../../../core/reading/readSentence";
import type { Asker, QueryData } from "../askOptions";
import type { AssistantReply } from "../assistantReply";
import { namesNow } from "../namesNow";
import { isAbout } from "../query/besideWords";
import { isClear, readQuestion } from "../query/question";
import { type Asked, askedWords } from "../query/questionWords.data";
import type { Tell } from "./fact";
import { affordable, boughtLast, costOf, earnedByOne, isEnough, priceFor, pricesOf, stockWorth } from "./goods";
import {
  absentSince,
  colleagueList,
  colleaguePhone,
  customersCalled,
  FIELDS,
  fieldOf,
  hiredOn,
  lateOrMuch,
  prepaidBy,
  quoteExpires,
  receiptsOn,
  supplierList,
  supplierPhone,
  toPay,
  worksFor,
} from "./people";

// What a page tells in one line: how many suppliers there are, somebody's address, what a customer has paid in advance.

/** What must be asked about, as in the table of topics, what may be said besides, and who tells it. */
const FACTS: readonly (readonly [needs: string, may: string, tell: Tell])[] = [
  ["suppliers", "phone", supplierList],
  ["supplier phone|contact", "", supplierPhone],
  ["colleague phone|contact", "", colleaguePhone],
  ["worth", "products by cost stock goods", stockWorth],
  ["cost", "goods price", costOf],
  ["customer goods price", "bought made", priceFor],
  ["goods price|yuan|dearest|cheapest", "price compared each made most least", pricesOf],
  ["customer who|whichOne", "", worksFor],
  ["goods affords", "affords made sold bought ordered enough customers called he most", affordable],
  ["supply left|stock|enough|scarce", "goods stock enough scarce products", boughtLast],
  ["goods enough|stock", "enough stock products customer customers sold bought", isEnough],
  ["quotes expires", "customer", quoteExpires],
  ["goods profit price", "he sold cost customers made paid", earnedByOne],
  ["staff", "", colleagueList],
  ["called customers|customer", "customers", customersCalled],
  ["payable|weOwe", "", toPay],
  ["payable|weOwe|owed supplier|suppliers", "payable weOwe owed suppliers supplier products", toPay],
  ["category restocked payable|weOwe|owed", "payable weOwe owed including", toPay],
  ["overLimit", "owed customer customers period", lateOrMuch(false)],
  ["overdue", "owed customer customers orders period received creditDays", lateOrMuch(true)],
  ["customer period received !much !yuan", "", receiptsOn],
  ["absent", "customer customers period latest longest came made bought products", absentSince],
  ["prepaid", "customer customers enough most least more", prepaidBy],
  ["customer prepaid enough owed", "", prepaidBy],
  [
    "prepaid when|last|much|yuan|why|times",
    "customer left least deducted refund paid received spent latest earliest",
    prepaidBy,
  ],
  ["colleague hired", "came last", hiredOn],
  ...(Object.keys(FIELDS) as Asked[]).map((word) => [`customer ${word}`, "", fieldOf(word)] as const),
];

/** Of these the answer looks itself for what else was said, such as a word that no rule knows: 有没有姓马的客户. */
const WITH_MORE = askedWords("called price cost enough stock expires absent affords why");

/** How it is asked tells nothing more. */
const HOW: readonly Asked[] = [
  "each",
  "much",
  "yuan",
  "people",
  "whichOne",
  "who",
  "what",
  "list",
  "left",
  "balance",
  "count",
  "when",
];

/** Asked before the service in every edition: it knows neither suppliers nor prepaid money, and can read no fact better. */
export function answerFact(sentence: Sentence, data: QueryData, asker: Asker): AssistantReply | null {
  // 海报进货价怎么改 asks for the way.
  if (/(?:怎么|如何|咋|哪里?|哪儿)[能可]?以?[改调设]/.test(sentence.typed)) return null;
  const question = readQuestion(sentence);
  const about = [...question.about].filter((each) => !HOW.includes(each));
  const isAsked = question.about.size > about.length || about.length > 1;
  // 设计院那边 may be any of them.
  const isOne = question.about.has("called") || question.names.every(({ meant }) => meant.length === 1);
  const isOpen = isOne && WITH_MORE.some((word) => question.about.has(word));
  if (!isAsked || !(isClear(question) || isOpen)) return null;
  const [, , answer] =
    FACTS.find(([needs, may]) => {
      const known = askedWords(`${needs} ${may}`);
      return isAbout(question.about, needs) && about.every((each) => known.includes(each));
    }) ?? [];
  const tellOf = (names: typeof question.names) =>
    answer?.({ question: { ...question, names }, sentence, data: namesNow(data), asker });
  const whole = tellOf(question.names);
  if (!whole) return null;
  // 蓝天广告跟海棠印务打折一样吗: what is told of the first one only answers half of it.
  const areTold = question.names.every(({ meant: [name = ""] }) => whole.answer.includes(name));
  const each = areTold ? [] : question.names.flatMap((name) => tellOf([name])?.answer ?? []);
  const lines = [...new Set(each)];
  // 那台历呢 asks the same of something else.
  return { asked: sentence.typed, ...whole, ...(lines.length > 1 && { answer: lines.join("\n") }) };
}
