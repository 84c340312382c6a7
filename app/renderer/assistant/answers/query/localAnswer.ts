import type { Asker, QueryData } from "../askOptions";
import type { QuerySpec } from "../querySpec";
import { type CheckedQuery, runCheckedQuery } from "./checkedQuery";
import { queryField } from "./entities";
import { parseContext, parseDataQuestion } from "./parseQuestion";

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
  const asked = parseDataQuestion(question, parseContext(data))?.spec;
  const said = [text, ...conds.flatMap(({ value }) => value)].filter((each) => typeof each === "string" && each !== "");
  const isSaid = (name: string) => said.some((each) => name.includes(String(each)) || String(each).includes(name));
  return (asked?.conds ?? []).flatMap(({ field, value }) => {
    const isName = asked && queryField(asked.entity, field)?.type === "text" && typeof value === "string";
    return isName && value && !isSaid(value) ? [value] : [];
  });
}
