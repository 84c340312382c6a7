import { useEffect, useRef } from "react";

/**
 * The work that runs for what is shown. `begin` ends the work before it, and closing the view ends the last one: a late
 * answer would stand beside something else.
 */
export function useRun() {
  const running = useRef(new AbortController());
  useEffect(() => () => running.current.abort(), []);
  return {
    signal: () => running.current.signal,
    begin: () => {
      running.current.abort();
      running.current = new AbortController();
      return running.current.signal;
    },
  };
}
