import { useCallback, useState } from "react";

interface Shown {
  openId: string;
  /** Still drawn while it slides shut. */
  closingId: string;
}

export interface Expansion extends Shown {
  toggle: (id: string) => void;
  open: (id: string) => void;
  endClosing: (id: string) => void;
}

const show = (shown: Shown, openId: string): Shown =>
  openId === shown.openId ? shown : { openId, closingId: shown.openId };

/** Which row of a list shows its details: one at most, and the one before it until it is shut. */
export function useExpansion(): Expansion {
  const [shown, setShown] = useState<Shown>({ openId: "", closingId: "" });
  const toggle = useCallback((id: string) => setShown((old) => show(old, old.openId === id ? "" : id)), []);
  const open = useCallback((id: string) => setShown((old) => show(old, id)), []);
  const endClosing = useCallback(
    (id: string) => setShown((old) => (old.closingId === id ? { ...old, closingId: "" } : old)),
    [],
  );
  return { ...shown, toggle, open, endClosing };
}
