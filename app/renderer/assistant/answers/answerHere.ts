import { plainText } from "../../core/reading/plainText";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import { replyWith } from "./aiAnswers";
import type { Asker, QueryData } from "./askOptions";
import type { AssistantReply } from "./assistantReply";
import { answerFact } from "./facts/shopFacts";
import { answerPaidWhen } from "./paidWhen";
import { type CheckedQuery, runCheckedQuery } from "./query/checkedQuery";
import { answerFromRecords } from "./query/localAnswer";
import { findQuery } from "./query/parseQuestion";
import { readQuestion } from "./query/question";
import { buildQueryReply, tellInWords } from "./queryReply";
import type { ShopQuestion } from "./shopQuestion";
import { workOut } from "./workedOut";

// What this computer answers by itself from the shop's records.

export const replyTo = (
  sentence: Sentence,
  found: CheckedQuery | null,
  source: AssistantReply["source"],
  note?: string,
): AssistantReply | null => {
  if (!found) return null;
  return "refusal" in found
    ? replyWith(found.refusal)
    : tellInWords(sentence, buildQueryReply(found, source, note, found.note), found.none);
};

/** What this computer answers by itself. */
export const answerHere = (
  sentence: Sentence,
  data: QueryData,
  asker: Asker,
  source: AssistantReply["source"],
  note = "",
) =>
  answerFact(sentence, data, asker) ??
  workOut(sentence, data, asker) ??
  answerPaidWhen({ sentence, data, asker }) ??
  replyTo(sentence, answerFromRecords(sentence, data, asker), source, note);

/** The first question of these that this computer can answer, and which one it was. */
export function firstAnswer(
  questions: readonly string[],
  { sentence, data, asker }: ShopQuestion,
): AssistantReply | null {
  for (const asked of questions) {
    const reply = answerHere(readSentence(asked, sentence.shop), data, asker, "own");
    if (reply) return { asked, ...reply };
  }
  return null;
}

/** 华兴 may be several customers: then the question is which one, and each answer to it a whole question. */
export function askWhom(sentence: Sentence, data: QueryData, asker: Asker): AssistantReply | null {
  const [name, other] = readQuestion(sentence).names.filter(({ meant }) => meant.length > 1);
  if (!name || other) return null;
  const questions = name.meant.map((each) => plainText(sentence.typed).replace(name.text, () => each));
  const [first] = questions.flatMap((each) => findQuery(readSentence(each, sentence.shop)) ?? []);
  if (!first) return null;
  // Nobody is asked who would then be refused.
  const found = runCheckedQuery(first.spec, data, asker);
  if (found && "refusal" in found) return replyWith(found.refusal);
  const answer = `「${name.text}」有 ${name.meant.length} 个：${name.meant.join("、")}。要看哪一个？`;
  return replyWith(answer, { followups: questions.slice(0, 4), asked: sentence.typed });
}
