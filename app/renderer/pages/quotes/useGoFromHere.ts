import { useCallback, useEffect, useRef } from "react";
import type { Go } from "../../parts/navigation";

/** Leads on from this page. Once the user has left it by themselves, a late answer takes them nowhere. */
export function useGoFromHere(go: Go): Go {
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return useCallback(
    (...to) => {
      if (isShown.current) go(...to);
    },
    [go],
  );
}
