import { isA } from "../../../core/reading/pieces";
import { readSentence, type Sentence, type ShopWords } from "../../../core/reading/readSentence";
import { ASKS_THE_WAY, WANTS_THE_WAY } from "../help/spokenWays.data";
import type { QuerySpec } from "../querySpec";
import { isAbout } from "./besideWords";
import { QUERY_DEFAULT_LIMIT } from "./entities";
import { type Question, readQuestion } from "./question";
import { isOne, questionPieces } from "./questionPieces";
import { askedWords } from "./questionWords.data";
import { specOf } from "./spec";
import { TOPICS } from "./topics";

/** A question as a query. */
export interface ParsedQuestion {
  spec: QuerySpec;
  /** The query looks for words that may mean something else: when it finds nothing, that is no answer. */
  isGuess: boolean;
  /** All that belongs to the record that is found: 上次做了什么. */
  isWholeOrder: boolean;
  /** It points at one record, and may ask about anything that stands there. */
  isTicket: boolean;
  /** It wants to know how the one or three records stand, and not the one that stands so: 最大的一单付了没. */
  asksWhether: boolean;
}

const LONGEST_QUESTION = 120;

/** Whether a rule can use all that the question says. A figure must not answer another question. */
function isWhole({ days, names, figures, about }: Question): boolean {
  const isOrdered = (["most", "least", "latest", "earliest", "ranking", "first"] as const).some((how) =>
    about.has(how),
  );
  // 对公账上够不够付五万: whoever asks compares for themselves.
  const isCounted =
    figures.length === 0 ||
    about.has("enough") ||
    (figures.length === 1 && isOrdered && figures[0]?.kind !== "money") ||
    // 锦旗一面，再加易拉宝一个，一共多少 asks for what both come to.
    (figures.every(isOne) && !(figures.length > 1 && about.has("price")));
  return days.length < 2 && names.every(({ meant }) => meant.length === 1) && isCounted;
}

/** 王总的单据: a word that nobody knows can be looked for in a list, but what it adds up could not be checked. */
const isSearch = ({ unread: [word = "", other] }: Question, { entity, sum, group }: QuerySpec, typed: string) =>
  word.length > 1 && !other && (sum.length === 0 || entity === "quote") && !group && !ASKS_THE_WAY.test(typed);

const ASKS = /有没有|是不是|是.{1,6}还是|[吗么没伐吧]$|没有$|(?:给|发|告诉)我(?:一?下)?$/;
/** 给了没有呀 */
const END = /[?？。！!\s呀啊呢哦嘛噢]+$/;
const ASKING = askedWords(
  "much yuan price list who whichOne what when last most least first ranking latest earliest longest enough yet count times people payments " +
    "turnover expenses income profit balance flows commission phone contact address share",
);

const DEEDS = askedWords("sold made bought came ordered paid received spent restocked");

/** 启明小学的钱收到了 and 小陈支了五百块 tell something, and want it to be written down; 要打印 asks for nothing. */
export const isTold = ({ typed, pieces }: Sentence, { about, figures, limit }: Question) =>
  (/了[。!！\s]*$/.test(typed) ||
    figures.length > 0 ||
    limit?.op === "eq" ||
    [...about].every((word) => DEEDS.includes(word))) &&
  !ASKS.test(typed.replace(END, "")) &&
  // 金鼎物业那3440的单子
  !/那.+单子?$/.test(typed) &&
  !pieces.some(isA("asks")) &&
  !ASKING.some((word) => about.has(word));

/** 记到办公耗材里 asks for nothing. */
export const isAsking = ({ typed }: Sentence, { about }: Question) =>
  ASKING.some((word) => about.has(word)) || ASKS.test(typed.replace(END, ""));

/** Whether the sentence asks something that the records answer, with nothing left that could mean more. */
export function isAnswered(sentence: Sentence): boolean {
  const question = readQuestion(sentence);
  return isAsking(sentence, question) && question.unread.length === 0 && queryOf(question, sentence) !== null;
}

const OF_SOMEBODY = askedWords(
  "orders lines quotes restocked owed weOwe books prepaid credit creditDays discount commission wage " +
    "phone contact address remark taxNo invoiceTitle invoiced toInvoice",
);

/** 启明小学的单据 asks for what is filed of them, though no word says that it asks. */
export function asksOfSomebody(sentence: Sentence): boolean {
  const { about, names, figures, limit, unread } = readQuestion(sentence);
  const isWhole = figures.length === 0 && !limit && unread.length === 0;
  return isWhole && names.some(isA("customer", "supplier", "colleague")) && OF_SOMEBODY.some((word) => about.has(word));
}

/** The query that the sentence means; null when it asks for no records, or a part of it was not understood. */
export const findQuery = (sentence: Sentence) => queryOf(readQuestion(sentence), sentence);

const WHETHER = /(?:没有?|没得|不|吗|么|伐)$|(.)了?没\1/;

/** 付了没, 结清了吗 */
export const asksWhether = (sentence: Sentence) =>
  questionPieces(sentence).some(
    (piece) =>
      isA("asked")(piece) &&
      (piece.what === "yet" || (/^(?:paidYet|owed|toInvoice|overLimit)$/.test(piece.what) && WHETHER.test(piece.text))),
  );

function readingOf(question: Question, sentence: Sentence, found: (typeof TOPICS)[number]): ParsedQuestion | null {
  const { unread, goods, limit } = question;
  const spec = specOf(question, found, sentence.shop);
  if (!spec || (unread.length > 0 && !isSearch(question, spec, sentence.typed))) return null;
  // 上千块的客户: no column of a customer tells it.
  if (limit && ![...spec.conds, ...(spec.having ?? [])].some(({ value }) => value === limit.value)) return null;
  const [, , topic] = found;
  // What several words name together may be called otherwise in the records.
  return {
    spec,
    isGuess: topic.isGuess ?? (spec.text !== undefined || goods.length > 1 || isAbout(question.about, "supply|price")),
    isWholeOrder:
      spec.entity === "item" &&
      goods.length === 0 &&
      spec.limit === 1 &&
      isAbout(question.about, "last|earliest what|lines"),
    isTicket: topic.isTicket === true,
    asksWhether: spec.limit < QUERY_DEFAULT_LIMIT && spec.sort !== undefined && !spec.group && asksWhether(sentence),
  };
}

/** All that the sentence can mean, the likeliest first. */
export function* readingsOf(question: Question, sentence: Sentence): Generator<ParsedQuestion> {
  const isOther = isTold(sentence, question) || WANTS_THE_WAY.test(sentence.typed);
  if (sentence.typed.length > LONGEST_QUESTION || isOther || !isWhole(question)) return;
  for (const each of TOPICS) {
    const reading = readingOf(question, sentence, each);
    if (reading) yield reading;
  }
}

export const queryOf = (question: Question, sentence: Sentence): ParsedQuestion | null => {
  const { value } = readingsOf(question, sentence).next();
  return value ?? null;
};

export const parseDataQuestion = (question: string, shop: ShopWords = {}, now = new Date()): ParsedQuestion | null =>
  findQuery(readSentence(question.trim(), shop, now));

/** What a question can hold and ask for nothing. */
const NO_TOPIC = askedWords(
  "customer supplier colleague account goods period me much yuan list who whichOne what when left count people times",
);

/** Whether the sentence asks for records of the shop, understood or not. */
export function asksForData(sentence: Sentence): boolean {
  const { about, limit } = readQuestion(sentence);
  const hasTopic = [...about].some((each) => !NO_TOPIC.includes(each));
  return (
    !ASKS_THE_WAY.test(sentence.typed) && !about.has("export") && (limit !== undefined || about.size > 1) && hasTopic
  );
}

export const isDataQuestion = (question: string) => asksForData(readSentence(question));

export const asksForRecords = (sentence: Sentence) => asksForData(sentence) || findQuery(sentence) !== null;

/** Also one of what no record is called by: 本月卖了多少张名片. */
export const asksForFigure = (sentence: Sentence) =>
  asksForRecords(sentence) || (sentence.typed.includes("多少") && sentence.pieces.some(isA("period", "day")));
