import type { ActionReceipt } from "../../cloud/actionReceipts";
import type { PageKey } from "../../core/pageTitles";
import { CONTEXT_CAPS } from "./contextParts";
import { type PageContextPartial, sanitizePageContextPartial } from "./pageContext";
import {
  buildPageSnapshot,
  type PageSnapshot,
  type RecentAction,
  type SnapshotInput,
  withRecentActions,
} from "./pageSnapshot";

// What the open page tells of itself. The last page to publish is the one that counts.

const RECENT_ACTIONS_MAX = 3;

let context: { owner: PageKey; partial: PageContextPartial } | null = null;
let snapshot: PageSnapshot | null = null;
let recentActions: readonly RecentAction[] = [];
const contextListeners = new Set<() => void>();

function setContext(next: typeof context) {
  context = next;
  for (const listener of contextListeners) listener();
}

export const publishPageContext = (owner: PageKey, partial: PageContextPartial) =>
  setContext({ owner, partial: sanitizePageContextPartial(partial, CONTEXT_CAPS) });

/** Takes back what the page has published, unless another page has taken its place. */
export function withdrawPageContext(owner: PageKey): void {
  if (context?.owner === owner) setContext(null);
}

export const getPageContext = (owner: PageKey) => (context?.owner === owner ? context.partial : null);

export function subscribePageContext(listener: () => void): () => void {
  contextListeners.add(listener);
  return () => {
    contextListeners.delete(listener);
  };
}

export function publishPageSnapshot(page: PageKey, input: SnapshotInput): void {
  snapshot = buildPageSnapshot(page, input, recentActions);
}

export function withdrawPageSnapshot(page: PageKey): void {
  if (snapshot?.route === page) snapshot = null;
}

/** The snapshot of the open page, or of that page only. */
export const getPageSnapshot = (page?: PageKey): PageSnapshot | null =>
  page === undefined || snapshot?.route === page ? snapshot : null;

/** Notes what became of an action, so that the next request tells the assistant. */
export function recordRecentAction({ type, status, page }: Pick<ActionReceipt, "type" | "status" | "page">): void {
  recentActions = [{ id: type, status, page, at: Date.now() }, ...recentActions].slice(0, RECENT_ACTIONS_MAX);
  snapshot = snapshot && withRecentActions(snapshot, recentActions);
}

/** Forgets what the assistant did for the user before. */
export function clearRecentActions(): void {
  recentActions = [];
  snapshot = snapshot && withRecentActions(snapshot, recentActions);
}
