import { useCallback, useEffect, useState } from "react";

/** Longer than a row slides: its end is never reported when the row is scrolled or filtered away meanwhile. */
const LATEST_END_MS = 420;

interface Shown {
  openId: string;
  /** Still drawn while it slides shut. */
  closingId: string;
  /** A row was opened or shut just now. */
  isSliding: boolean;
}

export interface Expansion extends Shown {
  toggle: (id: string) => void;
  open: (id: string) => void;
  endClosing: (id: string) => void;
}

const show = (shown: Shown, openId: string): Shown =>
  openId === shown.openId ? shown : { openId, closingId: shown.openId, isSliding: true };

/** Which row of a list shows its details: one at most, and the one before it until it is shut. */
export function useExpansion(): Expansion {
  const [shown, setShown] = useState<Shown>({ openId: "", closingId: "", isSliding: false });
  const { openId, isSliding } = shown;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening has its own time.
  useEffect(() => {
    if (!isSliding) return;
    const timer = setTimeout(() => setShown((old) => ({ ...old, closingId: "", isSliding: false })), LATEST_END_MS);
    return () => clearTimeout(timer);
  }, [openId, isSliding]);

  const toggle = useCallback((id: string) => setShown((old) => show(old, old.openId === id ? "" : id)), []);
  const open = useCallback((id: string) => setShown((old) => show(old, id)), []);
  const endClosing = useCallback(
    (id: string) => setShown((old) => (old.closingId === id ? { ...old, closingId: "" } : old)),
    [],
  );
  return { ...shown, toggle, open, endClosing };
}
