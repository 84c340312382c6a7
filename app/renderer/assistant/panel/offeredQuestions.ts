/*
 * Decides by a chain of checks whether this user would get an answer, and the first check that
 * knows the question settles it. Bookkeeping comes before data questions.
 */
import { readSentence } from "../../core/reading/readSentence";
import type { Asker } from "../answers/askOptions";
import { mayDoWhatIsAsked } from "../answers/help/ownQuestions";
import { isBookkeepingIntent, mayBookExpense } from "../answers/intents/bookkeeping";
import { mayAskFor } from "../answers/query/checkedQuery";
import { parseDataQuestion } from "../answers/query/parseQuestion";
import { checkQuestionPermission } from "../tasks/writePlans/questionGate";

/** Whether a question that the panel offers gets an answer: nobody is led to a refusal. */
export function isWorthOffering(question: string, asker: Asker): boolean {
  const mayDo = mayDoWhatIsAsked(question, asker.can);
  // Only undefined passes the question on; a false is already a final no.
  if (mayDo !== undefined) return mayDo;
  if (isBookkeepingIntent(readSentence(question))) return mayBookExpense(asker);
  const query = parseDataQuestion(question)?.spec;
  // A null means no objection. A question that does not parse as a data query needs nothing more.
  return checkQuestionPermission(question, asker) === null && (!query || mayAskFor(query, asker));
}
