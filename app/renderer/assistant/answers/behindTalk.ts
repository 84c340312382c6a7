import { isA, type Piece } from "../../core/reading/pieces";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import { isDraft, isLimited, isOfSomebody, isTimeless, limitsBeyond, piecesOf, textOf } from "./answerInTurn";
import type { AskOptions } from "./askOptions";
import type { AssistantReply } from "./assistantReply";
import { type Clause, clausesOf, isAsked } from "./clauses";
import { isHe, isOpen, rewordings, topicsOf } from "./followUps";
import { readQuestion } from "./query/question";
import { isPartOfDay, isUndated } from "./query/questionDays";
import { isName, isWord, questionPieces } from "./query/questionPieces";
import { isOfAllTimes } from "./sameQuery";

// People lead to a question with some talk, of which no program understands every word.

/** 月初那几天冷清得很 says something, and 学校的那些 tells which are meant. */
const SAYS = /[了着过很太不没老想说都也就越嫌怕]|这么|好像/;
const TELLS_WHICH = /(?:(?<!(?:是|挺|蛮|好像).{1,6})的|里|[那这][些批几].{0,2}|时候|期间|以[来后前])$/;
/** 是有点差，上个月呢: what somebody thinks of the last answer. */
const COMMENTS = /^(?:[是还真也就才都]|有[点些]|这么|[挺太蛮好])*(?:[差少多低高好贵]|不错|可以|便宜)[了的啊呀吧嘛]*$/;

const isPurse = isWord("cash", "wechat", "alipay", "bank");
/** A colleague who is only mentioned is not asked about. */
const isTheme = (piece: Piece) =>
  (isName(piece) && piece.kind !== "colleague") || isA("goods", "category", "account")(piece) || isPurse(piece);

/** What a clause speaks of first: 快递费一笔一笔看着不起眼. */
function themeOf({ sentence }: Clause): Piece | undefined {
  const first = questionPieces(sentence).find((piece) => !isA("filler", "period", "day")(piece));
  return first && isTheme(first) ? first : undefined;
}

const tellsOfWhat = ({ sentence }: Pick<Clause, "sentence">) =>
  questionPieces(sentence).some((piece) => isTheme(piece) || /^谁|^哪(?!天|个?月|年)/.test(piece.text));

/**
 * The question at the end of some talk that was not understood and need not be: 快递费看着不起眼，今年花了多少. It keeps what the
 * talk is about where it names nothing itself.
 */
function askedBehind(sentence: Sentence, clauses: readonly Clause[]) {
  const [last, ...talk] = [...clauses].reverse();
  if (!last || talk.length === 0 || !isAsked(last)) return undefined;
  const { about: asked } = readQuestion(last.sentence);
  // 提成的事，他这个月提成有多少
  const isSaidAgain = (clause: Clause) =>
    !isAsked(clause) &&
    piecesOf([clause]).every((piece) => isA("filler", "asked")(piece)) &&
    [...readQuestion(clause.sentence).about].every((word) => asked.has(word));
  const isTalk = (clause: Clause) =>
    clause.role === "tells" ||
    COMMENTS.test(clause.text) ||
    isSaidAgain(clause) ||
    (readQuestion(clause.sentence).unread.length > 0 && SAYS.test(clause.text) && !TELLS_WHICH.test(clause.text));
  if (!talk.every(isTalk) || talk.some((clause) => isOfSomebody(clause) && !themeOf(clause)) || isLimited(talk))
    return undefined;
  const question = readQuestion(last.sentence);
  const pieces = questionPieces(last.sentence);
  const he = pieces.find(isHe);
  // 没开票的老催，一共有几家 asks of those.
  const isOfTalk =
    !he && isOpen(question) && talk.some((clause) => topicsOf(readQuestion(clause.sentence).about).length > 0);
  if (question.unread.length > 0 || isOfTalk) return undefined;
  const [name, rival] = new Set(questionPieces(sentence).flatMap((piece) => (isName(piece) ? piece.text : [])));
  if (he && rival) return undefined;
  const [theme = ""] = talk.flatMap((clause) => themeOf(clause)?.text ?? []);
  const named = new Set(piecesOf(talk).flatMap((piece) => (isTheme(piece) ? piece.text : [])));
  // 客人想做块KT板，我该收他多少; 蓝天广告跟华兴我老弄混，两家一共欠多少
  if (!he && !tellsOfWhat(last) && named.size > Number(theme !== "")) return undefined;
  const ownText = he ? last.text.replace(he.text, (said) => name ?? said) : last.text;
  const about = he || tellsOfWhat(last) ? ownText : theme + ownText;
  const isTime = (piece: Piece) => isA("period", "day")(piece) && piece.range !== undefined;
  const isDated = pieces.some(isTime);
  // 去年中秋忙得要死，做了多少
  if (!isDated && piecesOf(talk).some((piece) => isUndated(piece) && !isPartOfDay(piece))) return undefined;
  const said = piecesOf(talk);
  const [day, other] = isDated ? [] : said.filter(isTime);
  if (!day || other) return about;
  // 今天那单付了一部分，还差多少 asks for what is open of that order, and not today.
  const [order = ""] =
    /^的?那?[张个]?[单笔批]/.exec(
      said
        .slice(said.indexOf(day) + 1)
        .map(({ text }) => text)
        .join(""),
    ) ?? [];
  return order ? day.text + order + about : (rewordings(readSentence(about, sentence.shop), day.text)[0] ?? about);
}

/** The answer to the question behind the talk, which names what of the talk would have told of whom or of which days it is. */
export async function answerBehindTalk(
  sentence: Sentence,
  { lastDraft, lastOrderDraft }: Partial<AskOptions>,
  answer: (asked: string) => Promise<AssistantReply | null>,
): Promise<AssistantReply | null> {
  const clauses = clausesOf(sentence);
  // 太贵了，便宜点多少 is said of the draft.
  const asked = lastDraft || lastOrderDraft ? undefined : askedBehind(sentence, clauses);
  const reply = asked === undefined ? null : await answer(asked);
  // 陈晓有阵子没来了，上回来是哪天 is not asked of everybody.
  const isOfAll =
    reply?.querySpec &&
    isOfAllTimes(reply.querySpec) &&
    !tellsOfWhat({ sentence: readSentence(asked ?? "", sentence.shop) });
  const last = clauses.at(-1);
  if (!asked || !reply || isDraft(reply) || isOfAll || isTimeless(reply, last && tellsOfWhat(last) ? [last] : clauses))
    return null;
  const unused = clauses.slice(0, -1).filter((clause) => limitsBeyond(clause, asked));
  const ownNote = reply.source === "context" ? reply.note : undefined;
  const note = unused.length > 0 ? `只按「${asked}」查的，「${textOf(unused)}」没有用上。` : ownNote;
  return { asked, ...reply, source: reply.source === "context" ? "context" : "own", note };
}
