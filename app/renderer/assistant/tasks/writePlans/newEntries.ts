import { isA, type Piece } from "../../../core/reading/pieces";
import { moneyLeft } from "../../answers/intents/bookkeeping";
import { findMoneyWay } from "../../answers/intents/moneyWay";
import { findAmount } from "../../answers/intents/spendingText";
import { type Args, asNew, type Clause, isDeed, partsOf, tellFields } from "../../answers/records/readRecord";
import { findWriteTool } from "../../answers/records/writeTools";
import type { Wish } from "./readWish";

// Money that a sentence tells of and nobody has booked yet. It never changes what is booked: whoever means that says so.

const ENTRIES = { spent: "expense", earned: "income" } as const;

const isMatter = (piece: Piece) =>
  isA("unknown", "category", "goods", "colleague")(piece) || (isDeed(piece, "buy") && !/花/.test(piece.text));

/** 打车30，停车费10，都记上: one part for each sum. What is said behind the last one is about all of them. */
function partsBySum(pieces: readonly Piece[]): (readonly Piece[])[] {
  const sums: Piece[][] = [[]];
  for (const part of partsOf(pieces)) {
    if (findAmount(sums.at(-1) ?? []) !== null && findAmount(part) !== null) sums.push([]);
    sums.at(-1)?.push(...part);
  }
  const isOne = pieces.some((piece) => isDeed(piece, "owe") || (piece.kind === "link" && piece.link === "total"));
  return isOne || !sums.every((part) => part.some(isMatter)) ? [pieces] : sums;
}

export function newEntries(clause: Clause): Wish[] {
  const way = findMoneyWay(clause.pieces);
  if (way !== "spent" && way !== "earned") return [];
  const tool = findWriteTool(ENTRIES[way], "create");
  const said = asNew(clause);
  const tell = (pieces: readonly Piece[]) => tellFields({ ...said, pieces }, tool).args;
  const lastSum = said.pieces.map(isA("money", "number", "count")).lastIndexOf(true);
  const { category: sort = "其他" } = tell(said.pieces.slice(lastSum + 1));
  const parts = partsBySum(said.pieces);
  const { amount: _, category: _sort, payee: _payee, payer: _payer, ...common } = tell(said.pieces);
  return parts.map((pieces) => {
    const own = tell(pieces);
    const remark = parts.length > 1 && { remark: said.typed(pieces) };
    const args: Args = { ...common, ...remark, ...(own.amount !== undefined && { category: sort }), ...own };
    return { tool, args, left: moneyLeft(pieces, Number(own.amount ?? 0)) };
  });
}
