import { currentSession } from "../../../cloud/session";
import type { PageKey } from "../../../core/pageTitles";
import { onNavigationDecision } from "../../../parts/navigationBroker";

/** Waits for the user's answer about unsaved work; true when they gave it up to go to that page. */
export function userLeavesFor(page: PageKey): Promise<boolean> {
  const session = currentSession();
  return new Promise((resolve) => {
    const stop = onNavigationDecision(({ kind, target }) => {
      stop();
      // Another user's answer is about something else.
      resolve(kind === "confirm" && target?.name === page && session === currentSession());
    });
  });
}
