import { nowDateTime } from "../../../core/basics/dates";
import type { AppStore } from "../../../state/appStore";

// The drafts that a page has taken or that the user has given up: nothing of them is lost with the conversation. A draft
// that is changed afterwards is another one.

const settledAt = new WeakMap<object, string>();

/** The first time counts: what was booked then is still booked when the draft was taken again. */
export function settleDraft(draft: object): void {
  if (!settledAt.has(draft)) settledAt.set(draft, nowDateTime());
}

export const isDraftSettled = (draft: object) => settledAt.has(draft);

/** Whether something was booked since a page took the draft: it may be this. */
export function isPerhapsBooked(draft: object, { orders, expenses }: Pick<AppStore, "orders" | "expenses">): boolean {
  const takenAt = settledAt.get(draft);
  return takenAt !== undefined && [orders, expenses].some((list) => list.some(({ createdAt }) => createdAt >= takenAt));
}
