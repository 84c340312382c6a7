import { isA } from "../../core/reading/pieces";
import { plainText } from "../../core/reading/plainText";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import { TELLING_CHARACTERS } from "../../core/reading/smallWords.data";
import { replyWith } from "./aiAnswers";
import { firstAnswer } from "./answerHere";
import type { AssistantReply } from "./assistantReply";
import { rewordings } from "./followUps";
import { ASKS_THE_WAY } from "./help/spokenWays.data";
import { asksForFigure, isAnswered, isAsking } from "./query/parseQuestion";
import { readQuestion } from "./query/question";
import { questionPieces } from "./query/questionPieces";
import { askedWords } from "./query/questionWords.data";
import type { ShopQuestion } from "./shopQuestion";

// Sentences that hold more than one question, or more than the question.

/** The parts of a sentence, by its marks or else by its blanks. */
function clausesOf(text: string): string[] {
  const split = (mark: RegExp) => text.split(mark).filter((part) => part.trim().length > 1);
  const clauses = split(/[,，;；。？?！!]/);
  return clauses.length > 1 ? clauses : split(/\s+/);
}

const asksAmount = (text: string, { shop }: Sentence) =>
  questionPieces(readSentence(text, shop)).some((piece) => isA("asked")(piece) && /^(?:much|yuan)$/.test(piece.what));

const CORRECTED =
  /^(.{2,}?)[,，\s]+(?:哦|噢|啊|呃|诶|哎)?[,，\s]*(?:不对|错了|说错了)[,，\s]*(?:应该)?(?:是|我?问的是)?(.{2,})$/;

/** 王建国，哦不对，是王芳这个月做了多少: what was said first is taken back. */
export function answerCorrected(question: ShopQuestion): AssistantReply | null {
  const { text, sentence } = question;
  const [, first = "", second = ""] = CORRECTED.exec(text) ?? [];
  const next = readSentence(second, sentence.shop);
  if (isAnswered(next)) return firstAnswer([second], question);
  return isAnswered(readSentence(first, sentence.shop)) ? firstAnswer(rewordings(next, first), question) : null;
}

/** 去年做了多少，还欠多少: two questions in one sentence, the second perhaps about the same customer. */
export function answerEach(question: ShopQuestion): AssistantReply | null {
  const { text, sentence } = question;
  const [first = "", second = "", third] = clausesOf(text);
  if (third || !asksAmount(first, sentence) || !asksAmount(second, sentence)) return null;
  const next = readSentence(second, sentence.shop);
  const [one, other] = [firstAnswer([first], question), firstAnswer([...rewordings(next, first), second], question)];
  return one && other ? { ...other, answer: `${one.answer}\n${other.answer}` } : null;
}

/** 预存和欠款分别是多少: two things about one customer. */
export function answerBoth(question: ShopQuestion): AssistantReply | null {
  const { text, sentence } = question;
  const [first = "", second = "", third] = text.split(/[和跟]|还有/);
  const { names, about } = readQuestion(sentence);
  if (!second || third || names.length !== 1 || !about.has("each")) return null;
  const next = readSentence(second, sentence.shop);
  const [one, other] = [firstAnswer([`${first}多少`, first], question), firstAnswer(rewordings(next, first), question)];
  return one && other ? { ...other, answer: `${one.answer}\n${other.answer}` } : null;
}

/** What a part of a sentence tells that a question could be about. */
const tellsOf = ({ names, goods, days, limit, figures }: ReturnType<typeof readQuestion>) => ({
  whom: names.flatMap(({ meant }) => meant),
  isMore: goods.length > 0 || days.length > 0 || limit !== undefined || figures.length > 0,
});

/** Words that only lead to the question: 你帮我看一看, 麻烦你了. */
const IDLE = askedWords("list how he me again");

/** 不好意思，麻烦你看一下，何姐说早结清了，金鼎物业哪几单没给钱: only a part of it asks. */
export function answerPart(question: ShopQuestion): AssistantReply | null {
  const { text, sentence } = question;
  const clauses = clausesOf(text);
  if (clauses.length < 2) return null;
  const read = clauses.map((clause) => readSentence(clause, sentence.shop));
  const questions = read.map(readQuestion);
  const isIdle = (_: string, place: number) => {
    const part = questions[place];
    if (ASKS_THE_WAY.test(clauses[place] ?? "")) return false;
    return (
      !part ||
      (!tellsOf(part).isMore && part.names.length === 0 && [...part.about].every((word) => IDLE.includes(word)))
    );
  };
  const rest = clauses.filter((clause, place) => !isIdle(clause, place));
  const whole =
    rest.length < clauses.length ? firstAnswer([rest.join(""), ...(rest.length === 1 ? rest : [])], question) : null;
  // Of 麻烦你了 nobody has to be told.
  const isNoted = questions.some(({ unread }, place) => unread.length > 0 && isIdle("", place));
  if (whole) return isNoted ? { ...whole, ...onlyFor(rest.join("，")) } : whole;

  const [part, other] = read.filter((clause) => isAnswered(clause) && readQuestion(clause).names.length > 0);
  if (!part || other) return null;
  // Whom or what the others tell of must not be lost.
  const { whom } = tellsOf(readQuestion(part));
  const isSame = questions
    .map(tellsOf)
    .every((each, place) => read[place] === part || (!each.isMore && each.whom.every((name) => whom.includes(name))));
  const reply = isSame ? firstAnswer([part.typed], question) : null;
  return reply && { ...reply, ...onlyFor(part.typed.trim()) };
}

const onlyFor = (text: string) => ({ source: "own" as const, note: `只按「${text}」查的，其余的话没有用上。` });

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
