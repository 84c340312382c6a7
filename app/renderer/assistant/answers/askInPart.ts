import { plainText } from "../../core/reading/plainText";
import { readSentence } from "../../core/reading/readSentence";
import { TELLING_CHARACTERS } from "../../core/reading/smallWords.data";
import { replyWith } from "./aiAnswers";
import { firstAnswer } from "./answerHere";
import type { AssistantReply } from "./assistantReply";
import { rewordings } from "./followUps";
import { ASKS_THE_WAY } from "./help/spokenWays.data";
import { asksForFigure, isAnswered, isAsking } from "./query/parseQuestion";
import { readQuestion } from "./query/question";
import type { ShopQuestion } from "./shopQuestion";

// Questions of which only a part is understood, or counts.

const CORRECTED =
  /^(.{2,}?)(?:[,，\s]+|(?=[哦噢啊呃诶哎]))[哦噢啊呃诶哎]?[,，\s]*(?:不对|错了|说错了)[,，\s]*(?:应该)?(?:是|我?问的是)?(.{2,})$/;

/** 王建国，哦不对，是王芳这个月做了多少: what was said first is taken back. */
export function answerCorrected(question: ShopQuestion): AssistantReply | null {
  const { text, sentence } = question;
  const [, first = "", second = ""] = CORRECTED.exec(text) ?? [];
  const next = readSentence(second, sentence.shop);
  if (isAnswered(next)) return firstAnswer([second], question);
  return isAnswered(readSentence(first, sentence.shop)) ? firstAnswer(rewordings(next, first), question) : null;
}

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
  const rest = plainText(text).replace(word, "");
  return firstAnswer([rest], question)
    ? replyWith(`「${said}」没看懂。是问「${rest}」吗？`, { followups: [rest] })
    : null;
}
