import { fixTypos } from "../../../core/names/typo";
import { parseDateRange } from "../../../core/reading/days";
import { asksPrice } from "../../../extract/drafts/draftText";
import type { QueryEntity, QuerySpec } from "../querySpec";
import { detectQueryEntity, readEntityQuestion } from "./entityQuestion";
import { withoutFiller } from "./filler";
import type { ParseContext } from "./parseContext";
import { findPattern } from "./patterns";
import { type Question, readQuestion } from "./question";
import { DATA_QUESTION_WORDS, HOW_TO_WORDS } from "./words";

export { type ParseContext, parseContext } from "./parseContext";

/** A question as a query. */
export interface ParsedQuestion {
  spec: QuerySpec;
  /** How surely the question asks for records, up to 1. */
  score: number;
  /** Every word of the question has its place in the query. If not, the figure would answer another question. */
  isWhole: boolean;
  /** The query looks for a word that may be no name: when it finds nothing, that is no answer. */
  isGuess: boolean;
}

const LONGEST_QUESTION = 120;
const PATTERN_SCORE = 0.85;

const SPENDING = "支出|开销|花销|费用|钱";
const WHERE_SPENT = "花[在到哪]|用在哪|都花";
const ABOUT_SPENDING = new RegExp(`(?:${SPENDING}).*(?:${WHERE_SPENT})|(?:${WHERE_SPENT}).*(?:${SPENDING})`);

const isHowToQuestion = (text: string) =>
  !ABOUT_SPENDING.test(text) && !asksPrice(text) && HOW_TO_WORDS.test(text) && !DATA_QUESTION_WORDS.test(text);

/** Of whose orders "我" speaks only the one who asks can tell. */
const PERSONAL: readonly QueryEntity[] = ["order", "item"];

/** A single character may turn a question into another one: 不, 净, 率, 新. */
function isUnderstood({ rest }: Question, { entity }: QuerySpec): boolean {
  const left = withoutFiller(rest()).replace(/[^\p{L}\p{N}]/gu, "");
  return left === "" || (left === "我" && !PERSONAL.includes(entity));
}

/** The query that the question means, as far as its words tell; null when it asks for no records. */
export function parseDataQuestion(
  question: string,
  context: Partial<ParseContext> = {},
  now = new Date(),
): ParsedQuestion | null {
  const typed = question.trim().toLowerCase();
  if (!typed || typed.length > LONGEST_QUESTION || isHowToQuestion(typed)) return null;
  const read = readQuestion(typed, context, now);
  const pattern = findPattern(read);
  const found = pattern ? { isGuess: false, ...pattern, score: PATTERN_SCORE } : readEntityQuestion(read);
  if (!found) return null;
  const { spec, score, isNamed } = found;
  const isGuess = found.isGuess || read.isUnknownName;
  // What a guessed word finds can be looked at; what it adds up cannot be checked.
  const isSure = !isGuess || spec.sum.length === 0;
  return { spec, score, isWhole: isNamed && isSure && isUnderstood(read, spec), isGuess };
}

const ASKING = /多少|几[笔个单]|哪些|列出|查|找|看看|显示|[合总]计|名[单录]|余额|流水|统计|情况|业绩|排行|排名|汇总/;
const RANKING = /最[近新早高低贵大小]|最便宜/;
const STATE = /未结|已结|结清|欠|挂账|[大小]于|超过|低于|以[上下]/;

/** Whether the text asks for records of the shop. */
export function isDataQuestion(question: string): boolean {
  const text = fixTypos(question.trim().toLowerCase());
  if (!text || isHowToQuestion(text) || !detectQueryEntity(text)) return false;
  return [ASKING, RANKING, STATE].some((words) => words.test(text)) || parseDateRange(text) !== null;
}
