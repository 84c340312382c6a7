/*
 * Decides whether a follow-up sentence edits the last quote draft, and applies the edit. The quote
 * is recast as an order draft, handed to reviseOrderDraft, and its result is built into a quote
 * again with quoteOf, so quotes and orders share one set of correction rules. The yes-or-no test
 * runs that whole round trip first and judges the sentence by its pieces only when nothing came of
 * it.
 */
import { normalizeDiscountRate, roundQty } from "../../core/basics/numbers";
import { evaluateQtyExpr } from "../../core/orderMath";
import { isA, type Piece } from "../../core/reading/pieces";
import type { Sentence } from "../../core/reading/readSentence";
import type { Customer } from "../../core/records/customer";
import { isSoldByArea, isSoldByLength } from "../../core/sizes";
import { findDraftCustomer } from "../../parts/handoff/orderDrafts";
import { findBudget } from "./budget";
import { LONGEST_REVISION } from "./draftText";
import { type DraftShop, isOfOther } from "./laterSentence";
import type { OrderDraft } from "./orderDraft";
import { type OrderRevision, reviseOrderDraft } from "./orderRevision";
import { type QuoteDraft, quoteItemsOf, quoteOf } from "./quoteDraft";
import { isQuoteIntent } from "./wishes";

// "去掉覆膜，再加一个名片": what the next sentence changes in a quote draft.

const isChanging = (piece: Piece) =>
  piece.text === "也" ||
  piece.kind === "limit" ||
  piece.kind === "rate" ||
  (piece.kind === "deed" && ["change", "remove", "raise", "lower"].includes(piece.deed)) ||
  (piece.kind === "link" && (piece.link === "more" || piece.link === "not"));

/** Whether the sentence changes the last draft, and is no new request. */
export function isQuoteDraftRevision(
  sentence: Sentence,
  lastDraft: QuoteDraft | null | undefined,
  shop: DraftShop = {},
): boolean {
  if (!lastDraft?.items.length || isQuoteIntent(sentence) || isOfOther(sentence, lastDraft)) return false;
  // A revision that merely asks something back counts as well, since any result but null is
  // truthy. The checks below see only sentences that could not be applied.
  if (reviseQuoteDraft(lastDraft, sentence, shop)) return true;
  const { pieces } = sentence;
  // Blanks and link words cost nothing, and a sentence of exactly LONGEST_REVISION still passes.
  const length = pieces.reduce((sum, piece) => sum + (isA("blank", "link")(piece) ? 0 : piece.text.length), 0);
  if (length > LONGEST_REVISION || pieces.some(isA("code", "asks", "colleague", "supplier", "category"))) return false;
  // Whoever tells what was bought notes it down.
  const isTold = pieces.some((piece) => piece.kind === "deed" && ["buy", "pay", "book"].includes(piece.deed));
  // True here means that the sentence is about the draft although reviseQuoteDraft gave null, so a
  // caller must still expect null from it.
  return !isTold && (pieces.some(isChanging) || findBudget(pieces) !== undefined);
}

/** What a quote offers, to be compared: an order that was made of it before holds other prices. */
export const offerOf = ({ items, total, due = total }: QuoteDraft): string =>
  JSON.stringify([...items.map(({ name, spec, qty, price }) => [name, spec, qty, price]), due]);

/** The quote as an order for this customer. */
export const orderOfQuote = (
  { items, customerName, total, due, discountRate = 100, priceOverride, source }: QuoteDraft,
  customer: Customer | undefined,
): OrderDraft => ({
  ...{ id: "", taskName: "", projectName: "", requirement: "", deliveryAt: "", deliveryText: "" },
  ...{ missing: [], note: "", customerName, total, due, priceOverride, source },
  ...(priceOverride?.target !== "rate" &&
    discountRate !== normalizeDiscountRate(customer?.discountRate) && { hasAgreedPrices: true }),
  items: items.map(({ group, qtyExpr = "", copies = 1, ...line }) => {
    const { qty } = line;
    const each = evaluateQtyExpr(qtyExpr) ?? 0;
    const isPieces = !isSoldByArea(line) && !isSoldByLength(line);
    // The told figures stay only if they multiply to the quantity: "10" in 3 copies fits 30. If
    // the quantity is 12 instead, pieces become 12 copies of "1", while goods sold by area or
    // length become one copy of "12".
    const figures =
      roundQty(each * copies) === qty
        ? { qtyExpr, qtyPerCopy: each, copies }
        : isPieces
          ? { qtyExpr: "1", qtyPerCopy: 1, copies: qty }
          : { qtyExpr: String(qty), qtyPerCopy: qty, copies: 1 };
    return { ...line, ...figures, category: group, remark: "" };
  }),
});

/** The quote as the sentence corrects it: in the same ways as an order. */
export function reviseQuoteDraft(
  draft: QuoteDraft,
  sentence: Sentence,
  shop: DraftShop,
): OrderRevision<QuoteDraft> | null {
  // The wishes are spread last so that they replace the blank delivery and requirement fields that
  // orderOfQuote fills in.
  const before = {
    ...orderOfQuote(draft, findDraftCustomer(draft.customerName, shop.customers ?? [])),
    ...draft.wishes,
  };
  const revision = reviseOrderDraft(before, sentence, shop);
  if (!revision || "question" in revision) return revision;
  const { items, contact, deliveryAt, deliveryText, requirement, remark, payments, ...revised } = revision.draft;
  const wishes = { contact, deliveryAt, deliveryText, requirement, remark, payments };
  // Lines are matched by object identity. One that comes back as the same object regains its
  // original quote item; for a changed or added one indexOf gives -1, the lookup is undefined, and
  // quoteItemsOf builds it anew. Copying the lines on the way would lose the originals.
  const lines = items.flatMap((line) => draft.items[before.items.indexOf(line)] ?? quoteItemsOf([line]));
  // Looked up a second time because the sentence may have changed the customer's name.
  const customer = findDraftCustomer(revised.customerName, shop.customers ?? []);
  const next = quoteOf(lines, { ...revised, customer, budget: draft.budget });
  const { title } = next.customerName === draft.customerName ? draft : next;
  return { ...revision, draft: { ...next, title, ...(Object.values(wishes).some(Boolean) && { wishes }) } };
}
