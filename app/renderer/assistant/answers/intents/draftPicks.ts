import { toNumber } from "../../../core/numbers";
import type { Customer } from "../../../core/records/customer";
import { asListOf, asObject, asText } from "../../../core/values";
import type { AiAnswer } from "../../client/aiOperations";
import type { DraftPick, QuoteCandidate } from "../../drafts/draftProducts";
import { findDraftCustomer } from "../../protocol/orderDrafts";
import { answerSource } from "../aiAnswers";

// What the drafts of orders and quotes share.

/** Whom a sentence names: the record that is meant, and the name as the shop writes it. */
export function draftedCustomer(said: string, customers: readonly Customer[]) {
  const customer = findDraftCustomer(said, customers);
  return { customer, customerName: customer?.name ?? said };
}

/** The candidates as the service gets them. */
export const offered = (candidates: readonly QuoteCandidate[]) =>
  candidates.map(({ id, name, category, spec, unit, price }) => ({ id, name, category, spec, unit, price }));

/** What the service picked of the candidates; null when it gave no answer, or none that can be used. */
export async function readPicks(answer: Promise<AiAnswer>, candidates: readonly QuoteCandidate[]) {
  try {
    const { picks: given, note, source } = await answer;
    const picks = asListOf(given, (each): DraftPick | null => {
      const { productId, qty } = asObject(each);
      const id = asText(productId);
      return candidates.some((candidate) => candidate.id === id) ? { productId: id, qty: toNumber(qty) } : null;
    });
    return picks.length > 0 ? { picks, source: answerSource({ source }), note: asText(note).trim() } : null;
  } catch {
    return null;
  }
}
