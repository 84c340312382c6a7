import { ordersOfQuotes } from "../../../core/quotedOrders";
import type { Sentence } from "../../../core/reading/readSentence";
import type { Quote } from "../../../core/records/quote";
import { draftedQuoteId, isQuoteUnsaved } from "../../../extract/drafts/publishDrafts";
import { draftAsSaved } from "../../../extract/drafts/quoteDraft";
import { offerOf } from "../../../extract/drafts/quoteRevision";
import { getPageSnapshot } from "../../../parts/handoff/pageStores";
import { type OpenDrafts, openDrafts, wantsOrder } from "../../answers/openDrafts";
import type { Panel } from "../panel";

/** The quote whose order is wanted: 把报价单 BJ2701020001 转成订单, or 按这个报价开单 on its page. */
function quoteToOrder({ app, page }: Panel, sentence: Sentence): Quote | undefined {
  if (!wantsOrder(sentence)) return undefined;
  const { quotes } = app();
  const shown = sentence.typed.includes("报价") ? getPageSnapshot(page())?.selection.items[0] : undefined;
  return (
    quotes.find(({ code }) => code !== "" && sentence.typed.toUpperCase().includes(code)) ??
    (shown?.kind === "quote" ? quotes.find(({ id }) => id === shown.id) : undefined)
  );
}

/** The drafts that the sentence may be about. What the user has changed on a quote's page is what the customer was told. */
export function draftsMeant(panel: Panel, sentence: Sentence): OpenDrafts {
  const { quotes, customers, orders } = panel.app();
  const { current } = panel.conversation.memory;
  // Once the order of a quote is saved, whoever wants its order means another one.
  const isMade = wantsOrder(sentence) && ordersOfQuotes(orders).has(current.lastOrderDraft?.quoteId ?? "");
  const memory = isMade ? { ...current, lastOrderDraft: null } : current;
  const quote = quoteToOrder(panel, sentence);
  if (quote && (!memory.lastQuoteDraft || draftedQuoteId(memory.lastQuoteDraft) !== quote.id)) {
    const lastDraft = draftAsSaved({ items: [], source: "local" }, quote, customers);
    const isUnsaved = isQuoteUnsaved(quote.id);
    // A copy for another customer offers the same.
    const { quoteId, quoted } = memory.lastOrderDraft ?? {};
    const isDrafted = quoteId === quote.id && quoted === offerOf(lastDraft);
    if (isUnsaved || !isDrafted) return { lastDraft, isQuoteUnsaved: isUnsaved };
  }
  return openDrafts(memory, sentence, (draft) => {
    const id = draftedQuoteId(draft);
    const saved = id && quotes.find((quote) => quote.id === id);
    return {
      lastDraft: saved ? draftAsSaved(draft, saved, customers) : draft,
      isQuoteUnsaved: id !== undefined && isQuoteUnsaved(id),
    };
  });
}
