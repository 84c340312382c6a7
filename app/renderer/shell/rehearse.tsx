import { Activity, type ComponentType, Suspense } from "react";
import { createRoot } from "react-dom/client";
import type { PageKey } from "../core/pageTitles";
import type { PageProps } from "../parts/navigation";
import type { AppStoreHandle } from "../state/appStore";
import { AppContext } from "../state/useApp";

const nothing = () => {};

/** How often to look whether the page is drawn; one that never is leaves the others their turn. */
const LOOKS = 50;

/**
 * Draws a page once outside the window, in the pauses of the program, and drops it again. Then the sums over the ledger are
 * known and the code is warm, so that its first opening is as quick as the later ones. None of its effects run.
 */
export async function rehearse(
  name: PageKey,
  Page: ComponentType<PageProps>,
  store: AppStoreHandle,
  idle: () => Promise<unknown>,
): Promise<void> {
  const stage = document.createElement("div");
  // What fails here tells of itself when the page is opened.
  const root = createRoot(stage, { onUncaughtError: nothing, onCaughtError: nothing });
  root.render(
    <AppContext value={store}>
      <Activity mode="hidden">
        <Suspense>
          <Page route={{ name }} go={nothing} onDirtyChange={nothing} />
        </Suspense>
      </Activity>
    </AppContext>,
  );
  for (let look = 0; look < LOOKS && !stage.firstChild; look++) await idle();
  root.unmount();
}
