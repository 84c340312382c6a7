import { foldName } from "../../core/basics/texts";
import { fixTypos } from "../../core/names/typo";
import { plainText } from "../../core/reading/plainText";

// What users type to the assistant is compared by its words alone.

/** The text without mistypes, capital letters, blanks and punctuation. */
export const normalizeDraftText = (text: string) => foldName(fixTypos(text));

/** The words of a list that is written with blanks between them. */
export const wordList = (words: string) => words.split(" ");

export const containsAny = (text: string, words: readonly string[]) => words.some((word) => text.includes(word));

const SUM_ASKED =
  /(?:(?<!多少.*)多少钱?|[什啥]么?价钱?|怎么[收算]|算.{0,3}价[格钱]|(?:便宜|优惠|打折)[一点些]*[吗不么]|能不能.{0,3}(?:便宜|优惠|打折?)[一点些折]*)[呢啊呀吧?？。]*$/;
const HAS_BEEN = /(?<!不)[做印打要订定买来收付][了过]/;

/** 换成双面的多少钱 behind a draft asks what it comes to then; 启明小学做了多少 asks for no draft. */
export const asksSum = (typed: string) => SUM_ASKED.test(plainText(typed)) && !HAS_BEEN.test(typed);

/** A longer text tells something new; it corrects no draft. */
export const LONGEST_REVISION = 80;
