import { plainText } from "../../core/reading/plainText";
import { TELLING_CHARACTERS } from "../../core/reading/smallWords.data";
import { replyWith } from "./aiAnswers";
import { firstAnswer } from "./answerHere";
import type { AssistantReply } from "./assistantReply";
import { ASKS_THE_WAY } from "./help/spokenWays.data";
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
    ? replyWith(`「${said}」没看懂。是问「${rest}」吗？`, { followups: [rest] })
    : null;
}
