import type { ActionReceipt } from "../../../cloud/ai/actionReceipts";

export const IDEMPOTENCY_TTL_MS = 300_000;

type Status = ActionReceipt["status"];

export type IdempotencyCache = ReturnType<typeof createIdempotencyCache>;

/** Remembers for a while what became of an action, so that it is not done twice. Times are in milliseconds. */
export function createIdempotencyCache(ttlMs = IDEMPOTENCY_TTL_MS) {
  const entries = new Map<string, { status: Status; at: number }>();
  const dropOld = (now: number) => {
    for (const [id, { at }] of entries) if (now - at > ttlMs) entries.delete(id);
  };
  return {
    get(actionId: string, now: number): Status | undefined {
      dropOld(now);
      return entries.get(actionId)?.status;
    },
    set(actionId: string, status: Status, now: number): void {
      entries.set(actionId, { status, at: now });
      dropOld(now);
    },
    clear: () => entries.clear(),
  };
}
