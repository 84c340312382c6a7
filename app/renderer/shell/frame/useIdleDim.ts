import { useCallback, useEffect, useState } from "react";

const INPUTS = ["pointerdown", "pointermove", "keydown", "wheel", "touchstart"];

/** Tells when nobody has touched the window for that many seconds; 0 never. */
export function useIdleDim(seconds: number | undefined) {
  const [dimmed, setDimmed] = useState(false);
  const wake = useCallback(() => setDimmed(false), []);

  useEffect(() => {
    if (!seconds || seconds <= 0) return;
    let timer: ReturnType<typeof setTimeout>;
    const startAgain = () => {
      setDimmed(false);
      clearTimeout(timer);
      timer = setTimeout(() => setDimmed(true), seconds * 1000);
    };
    startAgain();
    for (const input of INPUTS) window.addEventListener(input, startAgain, { passive: true });
    return () => {
      setDimmed(false);
      clearTimeout(timer);
      for (const input of INPUTS) window.removeEventListener(input, startAgain);
    };
  }, [seconds]);

  return { dimmed, wake };
}
