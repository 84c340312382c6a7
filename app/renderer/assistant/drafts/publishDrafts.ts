import { createLocalAction, type UiAction } from "../client/assistantActions";
import { getDraftEnvelope, getDraftPayload, registerDraftPayload } from "../client/draftRegistry";
import { actionBus } from "../protocol/actionBus";
import type { OrderDraft } from "./orderDraft";
import type { QuoteDraft } from "./quoteDraft";
import { type QuoteDraftForm, readQuoteDraft } from "./readQuoteDraft";

// Drafts on their way to the page that opens them. A newer one takes the place of one that still waits.

function wrapDraft(kind: "order" | "quote", page: "new" | "quoteEdit", draft: unknown) {
  const draftId = `${kind[0]}draft-handoff-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 6)}`;
  registerDraftPayload(draftId, draft);
  return createLocalAction("openDraft", { page, draftId, kind, mode: "create" });
}

const publish = (page: "new" | "quoteEdit", action: UiAction) =>
  actionBus.publish(page, [action], { replaceType: "openDraft" });

/** `refused`: the page is open and holds an order that it will not give up. `waiting`: it gets the draft when it opens. */
export type HandoffOutcome = "taken" | "refused" | "waiting";

/**
 * Hands a draft to order entry and tells what became of it; the caller then opens the page. `replacesTyped`: the user has
 * agreed to lose what is typed there.
 */
export async function publishOrderDraftHandoff(
  draft: OrderDraft,
  { replacesTyped = false }: { replacesTyped?: boolean } = {},
): Promise<HandoffOutcome> {
  const action = wrapDraft("order", "new", replacesTyped ? { type: REPLACING_DRAFT, payload: draft } : draft);
  if (!actionBus.hasHandler("new", "openDraft")) {
    publish("new", action);
    return "waiting";
  }
  return (await actionBus.request("new", action)) === "done" ? "taken" : "refused";
}

const REPLACING_DRAFT = "replacing-draft";

/** The user has agreed that the draft takes the place of what is typed in order entry. */
export const replacesTypedOrder = (draftId: string) => getDraftEnvelope(draftId)?.type === REPLACING_DRAFT;

/** Hands a draft to the quote editor; the caller then opens the page. */
export const publishQuoteDraftHandoff = (draft: QuoteDraft) =>
  publish("quoteEdit", wrapDraft("quote", "quoteEdit", draft));

/** Takes the draft that waits for the quote editor, once; null when there is none any more. */
export function claimQuoteDraftHandoff(): QuoteDraftForm | null {
  const action = actionBus.claimNext("quoteEdit");
  return action?.type === "openDraft" ? readQuoteDraft(getDraftPayload(action.draftId)) : null;
}
