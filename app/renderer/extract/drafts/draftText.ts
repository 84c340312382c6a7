import { foldName } from "../../core/basics/texts";
import { fixTypos } from "../../core/names/typo";
import { UNITS } from "../../core/reading/figures";
import { isA, type Piece } from "../../core/reading/pieces";
import type { Sentence } from "../../core/reading/readSentence";

// What users type to the assistant is compared by its words alone.

/** The text without mistypes, capital letters, blanks and punctuation. */
export const normalizeDraftText = (text: string) => foldName(fixTypos(text));

/** The words of a list that is written with blanks between them. */
export const wordList = (words: string) => words.split(" ");

export const containsAny = (text: string, words: readonly string[]) => words.some((word) => text.includes(word));

const PRICE_QUESTION = new RegExp(
  "(?:多少|好多|几多|几)[块元]?钱|几[块元](?![\\d一-九])|几[毛角]|怎么(?:卖|收费|收钱|算钱|算价)|咋个?(?:卖|收|算)|[什啥]么?价|" +
    // 卖一百还是一百二
    "[\\d一二两三四五六七八九十百块毛]还是[\\d一二两三四五六七八九十百]+[块元毛]?[呢啊呀?？]*$|" +
    "(?<![老原旧照按同次])(?:单价|价格|价钱|价)(?:是?多少)?[呢吗啊呀是?？。]*$",
);
const ABOUT_BOOKS = /成本|进价|利润|营业|工资|余额|赚|最[高低贵]|最便宜/;
const OTHER_MONEY = ["buy", "pay", "earn", "receive", "owe", "change", "raise", "lower"];

/** 要50本台历得花多少, 名片两盒多少 */
const COST_OF_SO_MANY = new RegExp(
  `(?:[得要]花|报|得|需|要|收|算|算下来|[\\d一二两三四五六七八九十百千万][${UNITS}])多少钱?[呢吗啊呀?？。]*$`,
);

/** Whether the sentence asks what something costs the customer, and not what came in, went out or is to change. */
export function asksPrice({ typed, pieces }: Sentence): boolean {
  const isLimited = (piece: Piece) => isA("period", "tells", "limit")(piece) && !/^大[概约]$/.test(piece.text);
  const isOfSoMany = COST_OF_SO_MANY.test(typed) && pieces.some(isA("goods")) && pieces.some(isA("count"));
  if (isOfSoMany && !pieces.some((piece) => isLimited(piece) || piece.kind === "customer")) return true;
  if (!PRICE_QUESTION.test(typed) || ABOUT_BOOKS.test(typed)) return false;
  const isOther = (piece: Piece) => isLimited(piece) || (piece.kind === "deed" && OTHER_MONEY.includes(piece.deed));
  // 名片5盒和海报10张一共多少钱 asks for a price, too.
  const isTotal = pieces.some((piece) => piece.kind === "link" && piece.link === "total");
  return !pieces.some(isOther) && (!isTotal || pieces.some(isA("count", "area", "size")));
}

const SUM_ASKED =
  /(?:(?<!多少.*)多少钱?|[什啥]么?价钱?|怎么[收算]|(?:便宜|优惠|打折)[一点些]*[吗不么]|能不能.{0,3}(?:便宜|优惠|打折?)[一点些折]*)[呢啊呀吧?？]*$/;
const HAS_BEEN = /(?<!不)[做印打要订定买来收付][了过]/;

/** 换成双面的多少钱 behind a draft asks what it comes to then; 启明小学做了多少 asks for no draft. */
export const asksSum = (typed: string) => SUM_ASKED.test(typed) && !HAS_BEEN.test(typed);

/** A longer text tells something new; it corrects no draft. */
export const LONGEST_REVISION = 80;
