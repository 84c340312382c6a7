import type { Sentence } from "../../../core/reading/readSentence";
import { draftedQuoteId, isQuoteUnsaved } from "../../../extract/drafts/publishDrafts";
import { draftAsSaved } from "../../../extract/drafts/quoteDraft";
import { openDrafts } from "../../answers/openDrafts";
import type { Panel } from "../panel";

/** The drafts that the sentence may be about. What the user has changed on a quote's page is what the customer was told. */
export function draftsMeant({ app, conversation }: Panel, sentence: Sentence) {
  const { quotes, customers } = app();
  return openDrafts(conversation.memory.current, sentence, (draft) => {
    const id = draftedQuoteId(draft);
    const saved = id && quotes.find((quote) => quote.id === id);
    return {
      lastDraft: saved ? draftAsSaved(draft, saved, customers) : draft,
      isQuoteUnsaved: id !== undefined && isQuoteUnsaved(id),
    };
  });
}
