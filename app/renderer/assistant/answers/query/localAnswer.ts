import type { Asker, QueryData } from "../askOptions";
import { type CheckedQuery, runCheckedQuery } from "./checkedQuery";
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
