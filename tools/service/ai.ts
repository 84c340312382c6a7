import { answerHelp, answerKnowledge, answerQuery } from "./assistantAnswers";
import type { ShopCall } from "./backend";
import { pickForOrder, pickForQuote, readExpense, wordBrief } from "./draftAnswers";
import { describeFile, describePicture } from "./fileAnswers";
import { extractImportRows, mapImportColumns } from "./importAnswers";
import { extractNote, extractOrder } from "./orderExtract";
import { planPages, planWrites } from "./planAnswers";
import { readDocument, readSign } from "./receiptAnswers";
import { Refusal } from "./refusal";

/**
 * What each question to the AI is answered with, by the last part of its path: `ask: ({ body }) => ({ answer: "…" })`.
 * A question without an entry is answered as by a service whose AI is switched off, and the program then works
 * with the rules that it brings itself.
 */
const ANSWERS: Record<string, (call: ShopCall) => unknown> = {
  ask: answerHelp,
  query: answerQuery,
  kb: answerKnowledge,
  "order-extract": extractOrder,
  "note-extract": extractNote,
  "import-map": mapImportColumns,
  "import-extract": extractImportRows,
  agent: planWrites,
  plan: planPages,
  file: describeFile,
  image: describePicture,
  document: readDocument,
  signage: readSign,
  quote: pickForQuote,
  order: pickForOrder,
  record: readExpense,
  brief: wordBrief,
};

export function answerQuestion(call: ShopCall) {
  const task = call.params.task ?? "";
  const { aiAnswers } = call.backend.plan;
  const planned = call.params.id ? `${task}/entry` : task;
  if (aiAnswers.has(planned)) return aiAnswers.get(planned);
  const answer = Object.hasOwn(ANSWERS, task) ? ANSWERS[task] : undefined;
  if (!answer) throw new Refusal(503, "ai_disabled", "智能服务未开启");
  return answer(call);
}
