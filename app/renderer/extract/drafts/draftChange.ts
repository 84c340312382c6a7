import type { Piece } from "../../core/reading/pieces";
import type { Goods } from "../../core/reading/priceList";
import { findOffers } from "./matchProducts";
import { clausesOf, readItems, type WantedItem } from "./wantedItems";

// What the next sentence changes in a draft: "海报不要了，再加两个易拉宝", "改成6张".

export interface DraftChange {
  removed: WantedItem[];
  added: WantedItem[];
  /** Another number or size of what is drafted. */
  changed: WantedItem[];
}

type Way = keyof DraftChange;

const isLink = (piece: Piece, link: "not" | "more") => piece.kind === "link" && piece.link === link;

/** 台历也要10本 */
export const saysAlso = (piece: Piece) => piece.text === "也";

function wayOf(clause: readonly Piece[], before: Piece | undefined): Way | undefined {
  if (clause.some((piece) => (piece.kind === "deed" && piece.deed === "remove") || isLink(piece, "not")))
    return "removed";
  if ((before && isLink(before, "more")) || clause.some(saysAlso)) return "added";
  // 名片要5盒 tells of what is drafted, 要5盒名片 of something new.
  const isWanted = clause.some((piece, place) => piece.text === "要" && clause[place - 1]?.kind === "goods");
  return isWanted || clause.some((piece) => piece.kind === "deed" && piece.deed === "change") ? "changed" : undefined;
}

/** Null where the sentence speaks of no change. */
export function readDraftChange(pieces: readonly Piece[], products: readonly Goods[]): DraftChange | null {
  const change: DraftChange = { removed: [], added: [], changed: [] };
  let way: Way | undefined;
  for (const clause of clausesOf(pieces)) {
    const [first] = clause;
    const before = first && pieces[pieces.indexOf(first) - 1];
    way = wayOf(clause, before) ?? way;
    const told = clause.filter((piece) => !isLink(piece, "not"));
    const items = readItems(told, products);
    const isBare = items.every(({ words, unknown }) => words.length + unknown.length === 0);
    // 80*120的 alone tells more of what is drafted.
    if (way || isBare) change[way ?? "changed"].push(...items);
  }
  const isSaid = ({ words, figures, unknown }: WantedItem) =>
    words.length + unknown.length + Object.keys(figures).length > 0;
  for (const each of Object.keys(change) as Way[]) change[each] = change[each].filter(isSaid);
  return Object.values(change).some(({ length }) => length > 0) ? change : null;
}

type Line = Goods & { unit: string };

/** The one line that is meant; nothing when it may be several. */
export function lineMeant<L extends Line>(item: WantedItem, lines: readonly L[]): L | undefined {
  const { count } = item.figures;
  const unit = count?.kind === "count" ? count.unit : "";
  const [offer] = item.words.length > 0 ? findOffers([item], lines) : [];
  const meant = offer ? offer.products : lines.length === 1 ? lines : lines.filter((line) => line.unit === unit);
  return meant.length === 1 ? meant[0] : undefined;
}
