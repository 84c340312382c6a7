import { useEffect, useRef, useState } from "react";
import { messageOf } from "../../../core/basics/texts";
import type { Quote } from "../../../core/records/quote";
import { RefusedChange } from "../../../state/refusedChange";
import { useApp } from "../../../state/useApp";
import { quoteLayoutMeta } from "../layouts/layouts";
import type { QuoteLayoutId } from "../layouts/lineTable";

const LAYOUT_SAVE_DELAY_MS = 450;

/** The layout in which the quote is shown. A pick shows at once and is stored a moment later, when no other follows. */
export function useQuoteLayout(quote: Quote | undefined) {
  const { saveQuote, latest, toast } = useApp();
  const [picked, setPicked] = useState<QuoteLayoutId>();
  const layout = quoteLayoutMeta(picked ?? quote?.layout);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const lastSave = useRef(Promise.resolve());
  useEffect(() => () => clearTimeout(timer.current), []);

  const store = async (id: string, pick: QuoteLayoutId) => {
    const stored = latest("quotes", id);
    if (!stored || stored.layout === pick) return;
    try {
      await saveQuote({ ...stored, layout: pick }, stored);
      toast(`已换成「${quoteLayoutMeta(pick).name}」版式`);
    } catch (error) {
      if (error instanceof RefusedChange) return;
      toast(`版式在本机已切换，但没能存到云端：${messageOf(error)}`, "error");
    }
  };

  const pickLayout = (pick: QuoteLayoutId) => {
    if (!quote || pick === layout.id) return;
    setPicked(pick);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => {
      // One after the other: each begins with what the one before has stored.
      lastSave.current = lastSave.current.then(() => store(quote.id, pick));
    }, LAYOUT_SAVE_DELAY_MS);
  };
  return { layout, pickLayout };
}
