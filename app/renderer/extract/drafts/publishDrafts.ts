import { createLocalAction, type UiAction } from "../../cloud/ai/assistantActions";
import { getDraftEnvelope, getDraftPayload, registerDraftPayload } from "../../cloud/ai/draftRegistry";
import { isPlainObject } from "../../core/basics/values";
import { DRAFT_FORM_PAGES } from "../../core/pageTitles";
import { type ActionOutcome, actionBus } from "../../parts/handoff/actionBus";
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

/** What the quote editor is handed with such an action; null when it is gone. */
export const quoteDraftOf = ({ draftId }: Pick<UiAction<"openDraft">, "draftId">): QuoteDraftForm | null =>
  readQuoteDraft(getDraftPayload(draftId));

const quoteIds = new WeakMap<object, string>();

/** The quote editor has made this quote of the draft. */
export function noteDraftedQuote({ draftId }: Pick<UiAction<"openDraft">, "draftId">, quoteId: string): void {
  const draft = getDraftPayload(draftId);
  if (isPlainObject(draft)) quoteIds.set(draft, quoteId);
}

/** The quote that the editor has made of the draft, saved or not. */
export const draftedQuoteId = (draft: QuoteDraft): string | undefined => quoteIds.get(draft);

let unsavedQuoteId = "";

/** The open quote has changes that are not saved; an empty id for none. */
export function noteUnsavedQuote(quoteId: string): void {
  unsavedQuoteId = quoteId;
}
export const isQuoteUnsaved = (quoteId: string) => quoteId === unsavedQuoteId;

const OPENING_MS = 5000;

/**
 * Hands a draft to a page that is open by now or about to be, and tells whether the page took it. `payload` may come from
 * the service: the page reads it member by member.
 */
export async function offerDraft(
  kind: "order" | "quote",
  payload: unknown,
  { replacesTyped = false }: { replacesTyped?: boolean } = {},
): Promise<ActionOutcome> {
  const page = DRAFT_FORM_PAGES[kind];
  const draft = replacesTyped ? { type: REPLACING_DRAFT, payload } : payload;
  return actionBus.request(page, wrapDraft(kind, page, draft), OPENING_MS);
}
