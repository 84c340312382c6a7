import { useContext, useSyncExternalStore } from "react";
import type { AppStoreHandle } from "../../state/appStore";
import { AppContext } from "../../state/useApp";
import { createExtractSession, type ExtractSession } from "../session/extractSession";

let latest: { session: ExtractSession; owner: string } | undefined;

/**
 * One for all places that open the dialog. The next user, and the next shop, must not find these files; whoever has to
 * sign in again over the open dialog goes on with them.
 */
function sessionOf(store: AppStoreHandle): ExtractSession {
  const { shopId, currentUser } = store.getSnapshot();
  const owner = `${shopId}/${currentUser?.id}`;
  // The dialog closes the former one as it lets go of it.
  if (latest?.owner !== owner) latest = { owner, session: createExtractSession(store.getSnapshot) };
  return latest.session;
}

/** The reading of the customer's files, and its state as it is now. */
export function useExtractSession() {
  const store = useContext(AppContext);
  if (!store) throw new Error("useExtractSession 必须在 AppProvider 内使用");
  const session = sessionOf(store);
  return { session, state: useSyncExternalStore(session.subscribe, session.getState) };
}
