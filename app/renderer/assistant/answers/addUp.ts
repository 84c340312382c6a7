import { formatFixed, roundMoney } from "../../core/basics/numbers";
import { isA } from "../../core/reading/pieces";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import { replyWith } from "./aiAnswers";
import { answerHere, replyTo } from "./answerHere";
import type { AssistantReply } from "./assistantReply";
import { askedInARow, topicsOf } from "./followUps";
import { runCheckedQuery } from "./query/checkedQuery";
import { QUERY_DEFAULT_LIMIT, QUERY_ENTITIES } from "./query/entities";
import { asksForFigure } from "./query/parseQuestion";
import { readQuestion } from "./query/question";
import { questionPieces } from "./query/questionPieces";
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
    sums: first.sums.map((sum) => ({ ...sum, value: formatFixed(add(valueIn(sum.key))) })),
    handoff: null,
    describe: results.map(({ describe }) => describe).join(" + "),
  };
}

/** 小李做了多少, 王芳呢, then 他俩加起来: what was asked one after the other. */
function ofQuestions(questions: readonly Sentence[], { data, asker }: ShopQuestion): AssistantReply | null {
  const replies = questions.map((asked) => answerHere(asked, data, asker, "context"));
  const [first, ...others] = replies.flatMap((reply) => reply?.result ?? []);
  const last = questions.at(-1);
  if (!first || !last || others.length + 1 < questions.length) return null;
  const result = sumOf([first, ...others]);
  const { querySpec } = replies.at(-1) ?? {};
  const text = `${result.describe}：共 ${result.total} 条。`;
  return tellInWords(last, replyWith(text, { result, querySpec, source: "context" }));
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
  return replyTo(sentence, runCheckedQuery(all, data, asker), "context");
}

export function addUp(question: ShopQuestion): AssistantReply | null {
  const { sentence, options } = question;
  const { session } = options;
  const pieces = questionPieces(sentence);
  const { about, names, goods, days } = readQuestion(sentence);
  const isTogether = pieces.some((piece) => isA("asked")(piece) && piece.what === "together");
  if (session?.task !== "query" || !isTogether || names.length + goods.length + days.length > 0) return null;
  const asked = session.queries.map((each) => readSentence(each, sentence.shop));
  const last = asked.at(-1);
  // 他们加起来做了多少 behind their debts asks for something else.
  if (!last || !topicsOf(about).every((topic) => readQuestion(last).about.has(topic))) return null;
  const number = pieces.find(isA("count", "number"))?.value ?? 0;
  const same = askedInARow(asked).slice(-number);
  const isEach = same.length > 1 && (number ? same.length === number : asksForFigure(last));
  return isEach ? ofQuestions(same, question) : ofLines(number, question);
}
