import type { ActionReceipt } from "../../cloud/ai/actionReceipts";
import { currentSession } from "../../cloud/session";
import type { PageKey } from "../../core/pageTitles";
import { CONTEXT_CAPS } from "./contextParts";
import { type PageContextPartial, sanitizePageContextPartial } from "./pageContext";
import { buildPageSnapshot, type PageSnapshot, type RecentAction, type SnapshotInput } from "./pageSnapshot";

// What the open page tells of itself. The last page to publish is the one that counts.

const RECENT_ACTIONS_MAX = 3;

let context: { owner: PageKey; partial: PageContextPartial } | null = null;
/** Described when the assistant asks: the page publishes anew with every key. */
let published: { page: PageKey; input: SnapshotInput } | null = null;
/** The dialog in which something is typed; a dialog keeps its text to itself. */
let typedDialog = "";
let recent: { session: number; actions: readonly RecentAction[] } = { session: 0, actions: [] };
const contextListeners = new Set<() => void>();

/** What the assistant did for the user who is signed in. */
const recentActions = () => (recent.session === currentSession() ? recent.actions : []);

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
  published = { page, input };
}

export function withdrawPageSnapshot(page: PageKey): void {
  if (published?.page === page) published = null;
}

/** The snapshot of the open page, or of that page only. */
export function getPageSnapshot(page?: PageKey): PageSnapshot | null {
  if (!published || (page !== undefined && published.page !== page)) return null;
  const snapshot = buildPageSnapshot(published.page, published.input, recentActions());
  const { openModal } = snapshot;
  return openModal?.kind === typedDialog ? { ...snapshot, openModal: { ...openModal, dirty: true } } : snapshot;
}

export function noteTypedDialog(kind: string): void {
  typedDialog = kind;
}

/** Notes what became of an action, so that the next request tells the assistant. */
export function recordRecentAction({ type, status, page }: Pick<ActionReceipt, "type" | "status" | "page">): void {
  const actions = [{ id: type, status, page, at: Date.now() }, ...recentActions()].slice(0, RECENT_ACTIONS_MAX);
  recent = { session: currentSession(), actions };
}
