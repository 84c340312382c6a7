import { isA, type Piece } from "../../core/reading/pieces";
import type { Sentence } from "../../core/reading/readSentence";
import { namesGoods } from "./orderText";

// What a sentence says of a quote.

/** Whether the sentence asks for a new quote, and does not merely speak of quotes. */
export function isQuoteIntent({ typed, pieces }: Sentence): boolean {
  // 给华兴报一下二十个U盘
  const isTold = /报一?下/.test(typed) && pieces.some(isA("count"));
  const isAsked = isTold || pieces.some((piece) => piece.kind === "deed" && piece.deed === "quote");
  const isMade = pieces.some((piece) => piece.kind === "deed" && piece.deed === "make");
  // 名片10盒多少钱，出个报价单, 门牌12块什么价，做个报价
  const isPrice = ({ text }: Piece) =>
    /^多少钱?$/.test(text) || (/^(?:什么|啥)$/.test(text) && typed.includes(`${text}价`));
  const isOther = (piece: Piece) => isA("asks", "tells")(piece) && !(isPrice(piece) && pieces.some(isA("count")));
  return isAsked && !pieces.some(isOther) && (isMade || typed.includes("报个价") || namesGoods(pieces));
}

/** Whether the total should come close to the budget, and not merely stay below it. */
export const wantsNearBudget = (text: string) => /接近|凑到|凑够|凑个|大约|大概|左右|差不多|尽量贴近/.test(text);
