import { currentSession } from "../../../cloud/session";
import type { PageKey } from "../../../core/pageTitles";
import { onNavigationDecision, requestNavigation } from "../../../parts/navigationBroker";
import type { Panel } from "../panel";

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

/** Opens the page on a press of the user; false when they stay with what is not saved yet. */
export async function openPage(panel: Panel, page: PageKey): Promise<boolean> {
  if (page === panel.page()) return true;
  const way = await requestNavigation(page);
  return way.ok || (way.reason === "blocked-by-dirty" && userLeavesFor(page));
}
