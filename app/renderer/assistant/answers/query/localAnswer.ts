import type { Sentence } from "../../../core/reading/readSentence";
import type { Asker, QueryData } from "../askOptions";
import type { QuerySpec } from "../querySpec";
import { type CheckedQuery, runCheckedQuery } from "./checkedQuery";
import { queryField } from "./entities";
import { findQuery } from "./parseQuestion";
import { readQuestion } from "./question";

/**
 * The answer to a question without the service. Null when a part of it was not understood: a figure that answers another
 * question is worse than none.
 */
export function answerFromRecords(sentence: Sentence, data: QueryData, asker: Asker): CheckedQuery | null {
  const parsed = findQuery(sentence);
  if (!parsed) return null;
  const answer = runCheckedQuery(parsed.spec, data, asker);
  const isEmpty = answer && "result" in answer && answer.result.total === 0;
  return parsed.isGuess && isEmpty ? null : answer;
}

/** What the question says, word for word, and a query made of it elsewhere does not: a name, goods, days or a limit. */
export function forgottenWords(
  sentence: Sentence,
  { entity, conds, text = "", having = [], limit }: QuerySpec,
): string[] {
  const said = [text, ...conds.flatMap(({ value }) => value)].filter((each) => typeof each === "string" && each !== "");
  const isSaid = (name: string) => said.some((each) => name.includes(String(each)) || String(each).includes(name));
  const { names, days, limit: wanted } = readQuestion(sentence);
  const hasDays = conds.some(({ field }) => queryField(entity, field)?.type === "date");
  const figures = [...conds, ...having].flatMap(({ value }) => value);
  const isLimited = !wanted || [wanted.value].flat().some((each) => figures.includes(each) || each === limit);
  return [
    ...names.filter(({ meant }) => !meant.some(isSaid)).flatMap(({ meant: [name] }) => name ?? []),
    ...(hasDays ? [] : days.map(({ words }) => words)),
    ...(isLimited ? [] : [[wanted.value].flat().join("~")]),
  ];
}
