import { useEffect, useEffectEvent } from "react";

/** Closes what the user had open when the right to it is taken away. */
export function useEndWithRight(isAllowed: boolean, onEnd: () => void): void {
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    if (!isAllowed) end();
  }, [isAllowed]);
}
