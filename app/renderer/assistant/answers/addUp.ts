import { formatFixed, roundMoney } from "../../core/basics/numbers";
import { readNumeral } from "../../core/basics/numerals";
import { findDateRange } from "../../core/reading/days";
import { isA, type Piece, textOf } from "../../core/reading/pieces";
import { readSentence } from "../../core/reading/readSentence";
import { replyWith } from "./aiAnswers";
import { answerHere, replyTo } from "./answerHere";
import type { AssistantReply } from "./assistantReply";
import { askedInARow, isHe, rewordings, topicsOf } from "./followUps";
import { isAbout } from "./query/besideWords";
import { refuseTogether, runCheckedQuery } from "./query/checkedQuery";
import { QUERY_DEFAULT_LIMIT, QUERY_ENTITIES } from "./query/entities";
import { asksForFigure } from "./query/parseQuestion";
import { readQuestion } from "./query/question";
import { isWord, questionPieces } from "./query/questionPieces";
import { askedWords } from "./query/questionWords.data";
import { tellInWords } from "./queryReply";
import type { QueryResult } from "./querySpec";
import type { ShopQuestion } from "./shopQuestion";

// 加起来呢: what the conversation has told one by one, in all.

function sumOf(results: readonly [QueryResult, ...QueryResult[]]): QueryResult {
  const add = (read: (result: QueryResult) => number) =>
    roundMoney(results.reduce((sum, result) => sum + read(result), 0));
  const valueIn = (key: string) => (result: QueryResult) =>
    Number(result.sums.find((sum) => sum.key === key)?.value ?? 0);
  const [first] = results;
  return {
    ...first,
    rows: results.flatMap(({ rows }) => rows),
    total: add(({ total }) => total),
    shown: add(({ shown }) => shown),
    truncated: results.some(({ truncated }) => truncated),
    ...(first.asked !== undefined && { asked: add(({ asked = 0 }) => asked) }),
    sums: first.sums.map((sum) => ({ ...sum, value: formatFixed(add(valueIn(sum.key))) })),
    handoff: null,
    describe: results.map(({ describe }) => describe).join(" + "),
  };
}

/** 小李做了多少, 王芳呢, then 他俩加起来, or 差多少 and 谁多: what was asked one after the other. */
function ofQuestions(asked: ReturnType<typeof askedInARow>, isCompared: boolean, { data, asker }: ShopQuestion) {
  const replies = asked.map(({ sentence }) => answerHere(sentence, data, asker, "context"));
  const [first, ...others] = replies.flatMap((reply) => reply?.result ?? []);
  const last = asked.at(-1);
  if (!first || !last || others.length + 1 < asked.length) return null;
  if (isCompared) {
    const told = [first, ...others].flatMap(({ asked: sum }, place) =>
      sum === undefined ? [] : { sum, of: asked[place]?.of },
    );
    const [most, next] = [...told].sort((a, b) => b.sum - a.sum);
    if (!most || !next || told.length < asked.length) return null;
    const more = roundMoney(most.sum - next.sum);
    const all = told.map(({ of, sum }) => `${of} ${formatFixed(sum)} 元`).join("，");
    const answer = `${more ? `${most.of}多 ${formatFixed(more)} 元` : "一样多"}：${all}。`;
    return replyWith(`${answer}\n${first.describe} + …`);
  }
  const { querySpec } = replies.at(-1) ?? {};
  // Each of them may have been told of a single order.
  const hidden = querySpec && refuseTogether(querySpec, asker);
  if (hidden) return replyWith(hidden.refusal);
  const result = sumOf([first, ...others]);
  const text = `${result.describe}：共 ${result.total} 条。`;
  return tellInWords(last.sentence, replyWith(text, { result, querySpec, source: "context" }));
}

/** 做得最多的前三家, then 他们加起来: the lines of the last answer. */
function ofLines(number: number, { sentence, options: { session }, data, asker }: ShopQuestion): AssistantReply | null {
  const { lastQuerySpec: spec } = session ?? {};
  const [field, other] = spec?.group?.by ?? [];
  const told = spec && field && !other ? runCheckedQuery(spec, data, asker) : null;
  if (!spec || !field || !told || "refusal" in told) return null;
  const value = told.result.rows.map(({ g0 = "" }) => g0);
  if (number && number !== value.length) return null;
  const conds = [...spec.conds, { field, op: "in" as const, value }];
  const label = `${spec.label || QUERY_ENTITIES[spec.entity].label} · 这 ${value.length} 个`;
  const all = { ...spec, conds, having: [], limit: QUERY_DEFAULT_LIMIT, sort: undefined, label };
  const reply = replyTo(sentence, runCheckedQuery(all, data, asker), "context");
  // 最多的是谁 behind it goes on from the question that told the lines.
  return reply && { ...reply, asked: session?.lastQueryQuestion };
}

/** 差多少 of two debts is no other question, and 哪个赚得多 behind what was sold is one. */
const COMPARES = askedWords("compared better differs dearer owed");
const HOW = askedWords("together most least when month what whichOne who much yuan");

const THESE_MONTHS = /^[这那]?([两二三四五六2-6])个月$/;

export function addUp(question: ShopQuestion): AssistantReply | null {
  const { sentence, options } = question;
  const { session } = options;
  const pieces = questionPieces(sentence);
  const { about, names, goods, days } = readQuestion(sentence);
  // 谁多, but 谁最多 asks of all.
  const isWhen = pieces.some(isWord("when", "month"));
  const isMore = pieces.some((piece) => isWord("most")(piece) && (isWhen || !piece.text.startsWith("最")));
  const isCompared = isMore || pieces.some(isWord("differs")) || /^[多少]了?多少/.test(sentence.typed);
  const isAsked = isCompared || pieces.some(isWord("together"));
  // 这两个月加起来 behind 一月份做了多少 and 二月份呢
  const [, months] = days.length === 1 ? (THESE_MONTHS.exec(days[0]?.words ?? "") ?? []) : [];
  const isOfOther = names.length + goods.length > 0 || (days.length > 0 && !months);
  if (session?.task !== "query" || !isAsked || isOfOther) return null;
  const queries = session.queries.map((each) => readSentence(each, sentence.shop));
  const last = queries.at(-1);
  const number = readNumeral(months ?? "") ?? pieces.find(isA("count", "number"))?.value ?? 0;
  const same = askedInARow(queries).slice(-number);
  const isEach = same.length > 1 && (number ? same.length === number : last && asksForFigure(last));
  const isSame =
    last && topicsOf(about).every((topic) => COMPARES.includes(topic) || readQuestion(last).about.has(topic));
  // 哪个月最差, then 差多少: no debt.
  const isRanked = last && isAbout(readQuestion(last).about, "most|least !owed");
  if (!isEach && isRanked && pieces.some(isWord("differs")))
    return replyWith("跟哪一个比？把两边都说上，比如「二月比一月差多少」。");
  if (months && !same.every(({ of }) => findDateRange(of))) return null;
  if (!isEach) return isSame && !isCompared && !months ? ofLines(number, question) : null;
  // 两家一共做了多少 behind their debts asks something else of each.
  const isOfAll = (piece: Piece) => isWord(...HOW)(piece) || isHe(piece) || isA("count", "number", "period")(piece);
  const rest = readSentence(`${textOf(pieces.filter((piece) => !isOfAll(piece)))}多少`, sentence.shop);
  const askAgain = ({ of, sentence: { typed } }: (typeof same)[number]) => {
    const [asked] = rewordings(rest, typed);
    return asked ? { of, sentence: readSentence(asked, sentence.shop) } : [];
  };
  const asked = isSame ? same : same.flatMap(askAgain);
  return asked.length === same.length ? ofQuestions(asked, isCompared, question) : null;
}
