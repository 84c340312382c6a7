import { useCallback, useEffect, useRef } from "react";
import { todayDate } from "../../../core/basics/dates";
import type { Quote } from "../../../core/records/quote";
import type { Go } from "../../../parts/navigation";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { useGoFromHere } from "../useGoFromHere";
import { copyOfQuote } from "./copyQuote";

/** Copies a quote and opens the copy; the same function every time. */
export function useCopyQuote(leave: Go): (source: Quote) => void {
  const go = useGoFromHere(leave);
  const { settings, generateCode, saveQuote, toast } = useApp();
  const { save } = useSaving();
  // Its answer may be lost: the next press stores the same copy and no second one.
  const unsure = useRef<{ source: Quote; copy: Quote }>(undefined);

  const copyQuote = (source: Quote) =>
    save(async () => {
      if (unsure.current?.source !== source) {
        const code = await generateCode(settings.quotePrefix, todayDate());
        unsure.current = { source, copy: copyOfQuote(source, code) };
      }
      const { copy } = unsure.current;
      await saveQuote(copy, null);
      toast(`已复制为 ${copy.code}`);
      go("quoteEdit", { id: copy.id, from: "quotes" });
    });
  const latest = useRef(copyQuote);
  useEffect(() => {
    latest.current = copyQuote;
  });
  return useCallback((source) => latest.current(source), []);
}
