import { DAY_MS, momentOf } from "../../core/basics/dates";
import { deviceStore } from "../../core/basics/deviceStore";
import { readStoredJson, storeJson } from "../../core/basics/storedJson";
import { asListOf, asObject, asText } from "../../core/basics/values";
import { getDraftEnvelope } from "./draftRegistry";
import { type DraftApproval, type HarnessDraft, readDraft } from "./harnessAnswers";
import type { UndoScope } from "./undoQueue";

// A draft that needs the owner's decision outlives the window: the owner may decide hours later, and the service keeps
// none of its values. It stays until it is saved or given up, or the user was told that nothing comes of it.

const KEEP_MS = 7 * DAY_MS;
const MOST_KEPT = 10;

/** A draft that the owner decides about. */
export type DecidedDraft = HarnessDraft & { approval: DraftApproval };

export type KeptDraft = {
  traceId: string;
  at: number;
  draft: DecidedDraft;
};

export const needsOwner = (draft: HarnessDraft): draft is DecidedDraft =>
  Boolean(draft.approval?.id) && !draft.approval?.shadow;

/** Whether the owner has agreed to the draft that waits for its page under this id. */
export function isApprovedDraft(draftId: string): boolean {
  const draft = getDraftEnvelope(draftId) as Partial<HarnessDraft> | null;
  return draft?.approval?.status === "approved" && !draft.approval.shadow;
}

const storageKey = ({ shopId, userId }: UndoScope) => `wrenna.drafts.v1:${shopId || "-"}:${userId || "-"}`;

/** The owner's decision, or the time for it, has run out. */
export const isExpired = ({ status, expiresAt }: Pick<DraftApproval, "status" | "expiresAt">, now = Date.now()) =>
  (status === "pending" || status === "approved") && !!expiresAt && momentOf(expiresAt) <= now;

/** The user's drafts in this shop, the newest first. */
export const listKeptDrafts = (scope: UndoScope, now = Date.now()): KeptDraft[] =>
  asListOf(readStoredJson(storageKey(scope)), (value): KeptDraft | null => {
    const item = asObject(value);
    const [draft, at] = [readDraft(item.draft), Number(item.at)];
    if (!draft || !needsOwner(draft) || !(now - at <= KEEP_MS)) return null;
    return { traceId: asText(item.traceId), at, draft };
  });

function write(scope: UndoScope, kept: readonly KeptDraft[]) {
  // What was turned down makes room first.
  const isOver = ({ draft }: KeptDraft) => Number(draft.approval.status === "rejected");
  const byNeed = [...kept].sort((one, other) => isOver(one) - isOver(other));
  if (kept.length > 0) storeJson(storageKey(scope), byNeed.slice(0, MOST_KEPT));
  else deviceStore.remove(storageKey(scope));
}

const without = (kept: readonly KeptDraft[], approvalId: string) =>
  kept.filter(({ draft }) => draft.approval.id !== approvalId);

export function keepDraft(scope: UndoScope, traceId: string, draft: DecidedDraft): void {
  const kept = without(listKeptDrafts(scope), draft.approval.id);
  write(scope, [{ traceId, at: Date.now(), draft }, ...kept]);
}

export function dropKeptDraft(scope: UndoScope, approvalId: string): void {
  const kept = listKeptDrafts(scope);
  const rest = without(kept, approvalId);
  if (rest.length < kept.length) write(scope, rest);
}

export const findKeptDraft = (scope: UndoScope, approvalId: string): DecidedDraft | undefined =>
  listKeptDrafts(scope).find(({ draft }) => draft.approval.id === approvalId)?.draft;
