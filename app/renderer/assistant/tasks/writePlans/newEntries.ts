import { isA, type Piece } from "../../../core/reading/pieces";
import { moneyLeft } from "../../answers/intents/bookkeeping";
import { findMoneyWay } from "../../answers/intents/moneyWay";
import { findAmount } from "../../answers/intents/spendingText";
import { type Clause, partsOf, tellFields } from "../../answers/records/readRecord";
import { findWriteTool } from "../../answers/records/writeTools";
import type { Wish } from "./readWish";

// Money that a sentence tells of and nobody has booked yet. It never changes what is booked: whoever means that says so.

const ENTRIES = { spent: "expense", earned: "income" } as const;

const isOwed = (piece: Piece) => piece.kind === "deed" && piece.deed === "owe";

/** 打车30，停车费10，都记上: the parts by the sums that they tell. What is said behind the last one is about all. */
function partsBySum(pieces: readonly Piece[]): Piece[][] {
  const parts = partsOf(pieces);
  const sums = parts.filter((part) => findAmount(part) !== null);
  const isOne =
    sums.length < 2 ||
    pieces.some((piece) => (piece.kind === "link" && piece.link === "total") || isOwed(piece)) ||
    !sums.every((part) => part.some(isA("unknown", "category", "goods")));
  if (isOne) return [[...pieces]];
  const last = parts.lastIndexOf(sums.at(-1) ?? []);
  const common = parts.slice(last + 1).flat();
  let before: Piece[] = [];
  return parts.slice(0, last + 1).flatMap((part) => {
    before = [...before, ...part];
    if (!sums.includes(part)) return [];
    const told = [...before, ...common];
    before = [];
    return [told];
  });
}

export function newEntries(clause: Clause): Wish[] {
  const way = findMoneyWay(clause.pieces);
  if (way !== "spent" && way !== "earned") return [];
  const tool = findWriteTool(ENTRIES[way], "create");
  let first = {};
  return partsBySum(clause.pieces).map((pieces) => {
    const { args } = tellFields({ ...clause, pieces }, tool);
    const { date, account } = args;
    const told = { ...first, ...(args.amount !== undefined && { category: "其他" }), ...args };
    first = { ...first, ...(date !== undefined && { date }), ...(account !== undefined && { account }) };
    return { tool, args: told, left: moneyLeft(pieces, Number(args.amount ?? 0)) };
  });
}
