import { clearDraftHandoffs } from "../../cloud/draftHandoffs";
import { clearDrafts } from "../../cloud/draftRegistry";
import type { UndoScope } from "../../cloud/undoQueue";
import { actionBus } from "./actionBus";
import { clearHandoffs } from "./handoffs";
import { clearRecentActions } from "./pageStores";

/**
 * Forgets what the assistant has prepared for this user in this shop. To be called at every sign-out and before every
 * shop switch: the next user must find none of it.
 */
export function forgetAssistantWork(scope: UndoScope): void {
  actionBus.clear();
  clearHandoffs();
  clearDrafts();
  clearDraftHandoffs(scope);
  clearRecentActions();
}
