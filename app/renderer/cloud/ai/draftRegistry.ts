import { isPlainObject } from "../../core/basics/values";
import { currentSession } from "../session";

// Drafts on their way to a page wait here under their id. They end with the window, and with the sign-in: the next
// user must not find them.

const DRAFT_REGISTRY_TTL_MS = 30 * 60_000;

/** A draft as the assistant hands it over; any other value may wait here too. */
export type DraftEnvelope = { type: string; payload: unknown; [member: string]: unknown };

const entries = new Map<string, { value: unknown; at: number; session: number }>();

function dropOld(now: number) {
  for (const [id, { at, session }] of entries) {
    if (now - at > DRAFT_REGISTRY_TTL_MS || session !== currentSession()) entries.delete(id);
  }
}

export const registerDraft = (draft: { id: string }, now = Date.now()) => registerDraftPayload(draft.id, draft, now);

export function registerDraftPayload(draftId: string, value: unknown, now = Date.now()): void {
  dropOld(now);
  entries.set(draftId, { value, at: now, session: currentSession() });
}

/** What the page fills its form with: the payload of an envelope, else the value itself; null when it is gone. */
export function getDraftPayload(draftId: string, now = Date.now()): unknown {
  const envelope = getDraftEnvelope(draftId, now);
  return envelope ? envelope.payload : (entries.get(draftId)?.value ?? null);
}

export function getDraftEnvelope(draftId: string, now = Date.now()): DraftEnvelope | null {
  dropOld(now);
  const value = entries.get(draftId)?.value;
  return isEnvelope(value) ? value : null;
}

const isEnvelope = (value: unknown): value is DraftEnvelope =>
  isPlainObject(value) && typeof value.type === "string" && "payload" in value;
