import type { Sentence } from "../../../core/reading/readSentence";
import type { Asker, QueryData } from "../askOptions";
import type { QuerySpec } from "../querySpec";
import { type CheckedQuery, runCheckedQuery } from "./checkedQuery";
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

/** The names and categories of the question that a query made of it elsewhere says nothing of. */
export function forgottenNames(sentence: Sentence, { conds, text = "" }: QuerySpec): string[] {
  const said = [text, ...conds.flatMap(({ value }) => value)].filter((each) => typeof each === "string" && each !== "");
  const isSaid = (name: string) => said.some((each) => name.includes(String(each)) || String(each).includes(name));
  const { names } = readQuestion(sentence);
  return names.filter(({ meant }) => !meant.some(isSaid)).flatMap(({ meant: [name] }) => name ?? []);
}
