import { useSyncExternalStore } from "react";
import { currentUiScale } from "../../../ui/uiScale";

/** Below this many px, at interface scale 1, the columns of a line leave no room for what is sold. */
const ROOMY_PX = 1100;

function followWidth(listener: () => void) {
  window.addEventListener("resize", listener);
  return () => window.removeEventListener("resize", listener);
}

/** Whether the window is too narrow for everything that a line can show. */
export const useIsNarrow = () =>
  useSyncExternalStore(followWidth, () => window.innerWidth < ROOMY_PX * currentUiScale());
