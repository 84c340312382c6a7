import type { Asker, QueryData } from "../askOptions";
import type { QuerySpec } from "../querySpec";
import { type CheckedQuery, runCheckedQuery } from "./checkedQuery";
import { parseContext, parseDataQuestion } from "./parseQuestion";
import { readQuestion } from "./question";

/** Below this a question may as well ask for something else. */
export const LOCAL_PARSE_MIN_SCORE = 0.45;

/**
 * The answer to a question without the service. Null when a part of it was not understood: a figure that answers another
 * question is worse than none.
 */
export function answerFromRecords(
  question: string,
  data: QueryData,
  asker: Asker,
  now = new Date(),
): CheckedQuery | null {
  const parsed = parseDataQuestion(question, parseContext(data), now);
  if (!parsed?.isWhole || parsed.score < LOCAL_PARSE_MIN_SCORE) return null;
  const answer = runCheckedQuery(parsed.spec, data, asker);
  const isEmpty = answer && "result" in answer && answer.result.total === 0;
  return parsed.isGuess && isEmpty ? null : answer;
}

/** The names and categories of the question that a query made of it elsewhere says nothing of. */
export function forgottenNames(question: string, { conds, text = "" }: QuerySpec, data: QueryData): string[] {
  const context = parseContext(data);
  const said = [text, ...conds.flatMap(({ value }) => value)].filter((each) => typeof each === "string" && each !== "");
  const isSaid = (name: string) => said.some((each) => name.includes(String(each)) || String(each).includes(name));
  const categories = (parseDataQuestion(question, context)?.spec.conds ?? [])
    .filter(({ field, value }) => field === "category" && typeof value === "string")
    .map(({ value }) => [String(value)]);
  // One name may be that of a customer and of a supplier.
  const named = readQuestion(question, context, new Date()).mentions.map((mention) => Object.values(mention));
  return [...named, ...categories].filter((names) => !names.some(isSaid)).flatMap(([name]) => name ?? []);
}
