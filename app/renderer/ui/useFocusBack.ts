import { useLayoutEffect, useRef } from "react";

/**
 * While work runs, its button is disabled or the whole page takes no input, and the focus is lost. Afterwards the button
 * gets it back, so that Enter tries again and Tab goes on from there. The answer is to be called before the work begins.
 */
export function useFocusBack(isBusy: boolean): () => void {
  const pressed = useRef<Element>(null);
  useLayoutEffect(() => {
    if (isBusy || document.activeElement !== document.body) return;
    if (pressed.current instanceof HTMLElement) pressed.current.focus({ preventScroll: true });
  }, [isBusy]);
  return () => {
    pressed.current = document.activeElement;
  };
}
