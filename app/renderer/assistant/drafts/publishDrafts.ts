import { createLocalAction } from "../client/assistantActions";
import { getDraftPayload, registerDraftPayload } from "../client/draftRegistry";
import { actionBus } from "../protocol/actionBus";
import type { OrderDraft } from "./orderDraft";
import type { QuoteDraft } from "./quoteDraft";
import { type QuoteDraftForm, readQuoteDraft } from "./readQuoteDraft";

// Drafts on their way to the page that opens them. A newer one takes the place of one that still waits.

function publish(kind: "order" | "quote", page: "new" | "quoteEdit", draft: unknown): void {
  const draftId = `${kind[0]}draft-handoff-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 6)}`;
  registerDraftPayload(draftId, draft);
  const action = createLocalAction("openDraft", { page, draftId, kind, mode: "create" });
  actionBus.publish(page, [action], { replaceType: "openDraft" });
}

/** Hands a draft to order entry; the caller then opens the page. */
export const publishOrderDraftHandoff = (draft: OrderDraft) => publish("order", "new", draft);

/** Hands a draft to the quote editor; the caller then opens the page. */
export const publishQuoteDraftHandoff = (draft: QuoteDraft) => publish("quote", "quoteEdit", draft);

/** Takes the draft that waits for the quote editor, once; null when there is none any more. */
export function claimQuoteDraftHandoff(): QuoteDraftForm | null {
  const action = actionBus.claimNext("quoteEdit");
  return action?.type === "openDraft" ? readQuoteDraft(getDraftPayload(action.draftId)) : null;
}
