import { type ReactNode, useEffect, useState } from "react";
import { createPortal } from "react-dom";

/** Long enough to be read, short enough to be gone before the next field is done. */
const SHOWN_MS = 3000;

interface Refusal {
  text: string;
  left: number;
  top: number;
}

/** Says for a moment, right under a box, why it did not take something. Draw `refusal` beside the box. */
export function useRefusal(): { refuse: (box: Element, text: string) => void; refusal: ReactNode } {
  const [shown, setShown] = useState<Refusal>();

  useEffect(() => {
    if (!shown) return;
    const timer = setTimeout(() => setShown(undefined), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [shown]);

  return {
    refuse: (box, text) => {
      const { left, bottom } = box.getBoundingClientRect();
      setShown({ text, left, top: bottom + 4 });
    },
    refusal:
      shown &&
      createPortal(
        <p className="refusal" role="alert" style={{ left: shown.left, top: shown.top }}>
          {shown.text}
        </p>,
        document.body,
      ),
  };
}
