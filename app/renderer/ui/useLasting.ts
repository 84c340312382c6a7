import { useEffect, useState } from "react";

/** Longer than anybody takes from a button to the next field or key. */
const MOMENT_MS = 200;

/**
 * Whether work goes on for more than a moment. Until then a page need not be made `inert`: the browser works out the style of
 * everything in it anew for that, and once more when it ends.
 */
export function useLasting(isBusy: boolean): boolean {
  const [isLasting, setLasting] = useState(false);
  useEffect(() => {
    if (!isBusy) return;
    const timer = setTimeout(() => setLasting(true), MOMENT_MS);
    return () => {
      clearTimeout(timer);
      setLasting(false);
    };
  }, [isBusy]);
  return isBusy && isLasting;
}
