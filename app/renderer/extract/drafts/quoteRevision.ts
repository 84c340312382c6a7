import { isA, type Piece } from "../../core/reading/pieces";
import { readSentence } from "../../core/reading/readSentence";
import { findBudget } from "./budget";
import { type DraftChange, lineMeant, saysAlso } from "./draftChange";
import { LONGEST_REVISION } from "./draftText";
import type { DraftPick } from "./matchProducts";
import { isSoldByArea, isSoldByLength } from "./quantities";
import type { QuoteDraft } from "./quoteDraft";
import { isQuoteIntent } from "./quoteText";

// "去掉覆膜，再加一个名片": what the next sentence changes in a quote draft.

const isChanging = (piece: Piece) =>
  saysAlso(piece) ||
  piece.kind === "limit" ||
  piece.kind === "rate" ||
  (piece.kind === "deed" && ["change", "remove", "raise", "lower"].includes(piece.deed)) ||
  (piece.kind === "link" && (piece.link === "more" || piece.link === "not"));

/** Whether the sentence changes the last draft, and is no new request. */
export function isQuoteDraftRevision(text: string, lastDraft: Pick<QuoteDraft, "items"> | null | undefined): boolean {
  if (!lastDraft?.items.length || isQuoteIntent(text)) return false;
  const goods = lastDraft.items.map(({ name, group }) => ({ name, category: group }));
  const { pieces } = readSentence(text, { products: goods });
  const length = pieces.reduce((sum, piece) => sum + (isA("blank", "link")(piece) ? 0 : piece.text.length), 0);
  if (length > LONGEST_REVISION || pieces.some(isA("code", "asks"))) return false;
  // Whoever tells what was bought notes it down.
  const isTold = pieces.some((piece) => piece.kind === "deed" && ["buy", "pay", "book"].includes(piece.deed));
  return !isTold && (pieces.some(isChanging) || findBudget(pieces) !== undefined);
}

/** The lines without those to remove and in the numbers that are told now; null when it is not clear which. */
export function changeQuoteLines(lines: QuoteDraft["items"], change: DraftChange): DraftPick[] | null {
  const named = lines.map((line) => ({ ...line, category: line.group }));
  const removed = change.removed.map((item) => lineMeant(item, named));
  const counted = change.changed.map((item) => {
    const { count, area, length } = item.figures;
    const line = item.unknown.length > 0 ? undefined : lineMeant(item, named);
    // Three boards are no three square metres.
    const figure = line && isSoldByArea(line) ? area : line && isSoldByLength(line) ? length : count;
    return { line, qty: figure && "value" in figure ? figure.value : 0 };
  });
  if (removed.includes(undefined) || counted.some(({ line, qty }) => !line || qty <= 0)) return null;
  return named
    .filter((line) => !removed.includes(line))
    .map((line) => ({ productId: line.productId, qty: counted.find((each) => each.line === line)?.qty ?? line.qty }));
}
