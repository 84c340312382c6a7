import { useSyncExternalStore } from "react";

// Below this the columns of an order line leave no room for what is sold.
const narrow = () => window.matchMedia("(max-width: 1099px)");

function follow(listener: () => void) {
  const query = narrow();
  query.addEventListener("change", listener);
  return () => query.removeEventListener("change", listener);
}

/** Whether the window is too narrow for everything that a line can show. */
export const useIsNarrow = () => useSyncExternalStore(follow, () => narrow().matches);
