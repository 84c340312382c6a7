import { plainText } from "../../core/reading/plainText";
import { TELLING_CHARACTERS } from "../../core/reading/smallWords.data";
import { replyWith } from "./aiAnswers";
import { firstAnswer } from "./answerHere";
import { textOf } from "./answerInTurn";
import type { AssistantReply } from "./assistantReply";
import { clausesOf } from "./clauses";
import { isWhole } from "./followUps";
import { ASKS_THE_WAY } from "./help/spokenWays.data";
import { isAbout } from "./query/besideWords";
import { asksForFigure, isAsking } from "./query/parseQuestion";
import { readQuestion } from "./query/question";
import type { ShopQuestion } from "./shopQuestion";

// Questions of which only a part is understood, or counts.

/** Where a single word is unknown, the question without it is offered. */
export function answerMost(question: ShopQuestion): AssistantReply | null {
  const { text, sentence } = question;
  const asked = readQuestion(sentence);
  const { unread, unknown, names, goods } = asked;
  const [word = "", other] = unread;
  const [said = word] = unknown;
  const isTelling = [...word].some((char) => TELLING_CHARACTERS.includes(char));
  const isFigure = !ASKS_THE_WAY.test(text) && isAsking(sentence, asked) && asksForFigure(sentence);
  if (!word || other || isTelling || !isFigure || names.length + goods.length === 0) return null;
  const rest = plainText(text).replace(plainText(text).includes(said) ? said : word, "");
  return firstAnswer([rest], question)
    ? replyWith(`「${said}」没看懂。是问「${rest}」吗？`, { followups: [rest], isLost: true })
    : null;
}

/** Of several clauses the only one that is a whole question: what else was said is named beside its answer. */
export function answerOneClause(question: ShopQuestion): AssistantReply | null {
  const clauses = clausesOf(question.sentence);
  const asked = clauses.filter(({ sentence }) => isWhole(sentence));
  const [clause, other] = asked;
  // 除了李姐面馆，谁欠得最多
  const isPart = clauses.some(({ sentence }) => isAbout(readQuestion(sentence).about, "except|only|including"));
  const reply = clause && !other && !isPart && clauses.length > 1 ? firstAnswer([clause.text], question) : null;
  const rest = textOf(clauses.filter((each) => each !== clause));
  return reply && { ...reply, note: `只按「${clause?.text}」查的，「${rest}」没有用上。` };
}
