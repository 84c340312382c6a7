import { fixTypos } from "../../core/names/typo";
import { foldName } from "../../core/texts";

// What users type to the assistant is compared by its words alone.

/** The text without mistypes, capital letters, blanks and punctuation. */
export const normalizeDraftText = (text: string) => foldName(fixTypos(text));

/** The words of a list that is written with blanks between them. */
export const wordList = (words: string) => words.split(" ");

export const containsAny = (text: string, words: readonly string[]) => words.some((word) => text.includes(word));

/** The first words of the list that the text holds. Part of a longer one that it holds counts as no word. */
export function findDraftWords(text: string, words: readonly string[], limit = 4): string[] {
  const normalized = normalizeDraftText(text);
  const found = words.filter((word) => normalized.includes(normalizeDraftText(word)));
  return found.filter((word) => !found.some((other) => other !== word && other.includes(word))).slice(0, limit);
}

const PRICE_QUESTION = new RegExp(
  "(?:多少|好多|几多|几)[块元]?钱|几[块元](?![\\d一-九])|怎么(?:卖|收费|收钱|算钱|算价)|咋个?(?:卖|收|算)|[什啥]么?价|" +
    "(?<![老原旧照按同次])(?:单价|价格|价钱|价)(?:是?多少)?[呢吗啊呀是?？。]*$",
);
/** Words of money that came in or went out, of days, and of prices that are to change. */
const NO_PRICE_QUESTION =
  /[昨前]天|[本上这]个?[月周]|星期|[今去]年|[卖做]了|进的|改|涨|[调设]|欠|收了|付了|花|赚|成本|进价|进货|利润|营业|工资|合计|一共|余额|最[高低贵]|最便宜/;

/** Whether the text asks what something costs the customer. */
export const asksPrice = (text: string) => PRICE_QUESTION.test(text) && !NO_PRICE_QUESTION.test(text);

/** Words of somebody who asks how the program is used. */
export const HOW_TO_WORDS = wordList("怎么 如何 在哪 哪里 怎样 步骤 流程 教我");
/** A longer text tells something new; it corrects no draft. */
export const LONGEST_REVISION = 80;

/** Whoever says a number such as GD2612310009 speaks of what is stored under it, and corrects no draft. */
export const namesDocument = (text: string) => /[a-z]{1,4}\d{10}/i.test(text);
