import { roundMoney } from "../../core/basics/numbers";
import { isA, type Piece } from "../../core/reading/pieces";
import type { Money } from "../../core/records/common";

// "5000元以内", "预算两万五": how much somebody wants to spend.

/** 500 and 500元, but not 500张. */
function yuanOf(piece: Piece): Money {
  if (piece.kind === "number" || (piece.kind === "count" && piece.unit === "块")) return piece.value;
  return piece.kind === "money" && piece.role === "amount" ? piece.value : 0;
}

const LEAST_BARE_BUDGET = 100;
const isSmall = isA("blank", "filler", "link", "deed");

/** The figure beside a word for a limit, or all that is said. */
export function findBudget(pieces: readonly Piece[]): { piece: Piece; value: Money } | undefined {
  const said = pieces.filter((piece) => !isSmall(piece));
  const [only, more] = said;
  const isLimited = (place: number) => [said[place - 1], said[place + 1]].some((beside) => beside?.kind === "limit");
  // 便宜点，算260 is a price.
  const isPrice = pieces.some(
    (piece) => /^[算收]$/.test(piece.text) || (piece.kind === "deed" && piece.deed === "lower"),
  );
  const isAlone = only && !more && !isPrice && yuanOf(only) >= LEAST_BARE_BUDGET;
  const piece = isAlone ? only : said.find((each, place) => yuanOf(each) > 0 && isLimited(place));
  return piece && { piece, value: roundMoney(yuanOf(piece)) };
}

/** Whether the total should come close to the budget, and not merely stay below it. */
export const wantsNearBudget = (text: string) => /接近|凑到|凑够|凑个|大约|大概|左右|差不多|尽量贴近/.test(text);
