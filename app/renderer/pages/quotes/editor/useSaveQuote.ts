import { useState } from "react";
import { nowDateTime } from "../../../core/basics/dates";
import { messageOf } from "../../../core/basics/texts";
import { findUnpriced } from "../../../core/gifts";
import type { Quote } from "../../../core/records/quote";
import { useSaving } from "../../../parts/useSaving";
import { isOvertaken, RefusedChange } from "../../../state/refusedChange";
import { useApp } from "../../../state/useApp";
import { buildQuote, findMistake } from "./buildQuote";
import { asNewQuote, figuresOf, formOfQuote, joinQuote, type QuoteForm, tellReplaced } from "./quoteForm";
import type { QuoteEditor } from "./useQuoteForm";

interface SaveSteps {
  /** Nothing can be saved before this line is mended. */
  onFaultyLine: (line: number) => void;
  /** Initials may have been typed for a name: whether the quote is saved under them. */
  isCustomerClear: () => Promise<boolean>;
  /** Centimetres may have been typed as metres: whether the lines are saved as they are. */
  areSizesRight: (lines: QuoteForm["items"], stored?: QuoteForm["items"]) => Promise<boolean>;
  /** Prices may have been forgotten: whether the quote is saved without them. */
  areGiftsMeant: (lines: readonly number[], isWhole: boolean) => Promise<boolean>;
}

/** Takes numbers for the quote on the page and stores it, one at a time. */
export function useSaveQuote(
  { form, change }: QuoteEditor,
  { onFaultyLine, isCustomerClear, areSizesRight, areGiftsMeant }: SaveSteps,
) {
  const { currentUser, settings, generateCode, saveQuote, latest, toast } = useApp();
  const { isSaving, save: run } = useSaving();
  const [codeError, setCodeError] = useState("");
  const [isNumbering, setNumbering] = useState(false);
  const [isOutdated, setOutdated] = useState(false);

  const changeThis = (make: (form: QuoteForm) => QuoteForm) =>
    change((current) => (current.quoteId === form.quoteId ? make(current) : current));

  /** The quote's number, of the quote's own day; empty when there was none to be had. */
  const takeCode = async (): Promise<string> => {
    setCodeError("");
    setNumbering(true);
    try {
      const code = await generateCode(settings.quotePrefix, form.date);
      changeThis((current) => ({ ...current, code }));
      return code;
    } catch (error) {
      const reason = messageOf(error) || "取号失败";
      setCodeError(reason);
      toast(`报价单号生成失败：${reason}`, "error");
      return "";
    } finally {
      setNumbering(false);
    }
  };

  const store = async (base: Quote | null, typed: QuoteForm): Promise<Quote | undefined> => {
    const code = typed.code || (await takeCode());
    if (!code) return undefined;
    const quote = buildQuote({ ...typed, code }, currentUser, nowDateTime());
    try {
      await saveQuote(quote, base);
    } catch (error) {
      if (isOvertaken(error)) setOutdated(true);
      if (error instanceof RefusedChange && error.reason === "deleted") changeThis(asNewQuote);
      throw error;
    }
    setOutdated(false);
    const stored = latest("quotes", quote.id) ?? quote;
    changeThis((current) => ({ ...current, code, stored, title: stored.title }));
    return stored;
  };

  /** Gives the stored quote, or nothing when it could not be stored; the user knows why then. */
  const save = async (base: Quote | null = form.stored ?? null, typed = form): Promise<Quote | undefined> => {
    const mistake = findMistake(typed);
    if (mistake) {
      toast(mistake.message, "error");
      if (mistake.line !== undefined) onFaultyLine(mistake.line);
      return undefined;
    }
    if (!(await areGiftsMeant(findUnpriced(typed), figuresOf(typed).grossAmount === 0))) return undefined;
    if (!(await isCustomerClear())) return undefined;
    if (!(await areSizesRight(typed.items, form.stored?.items))) return undefined;
    let stored: Quote | undefined;
    await run(
      async () => {
        stored = await store(base, typed);
      },
      (message) => `保存失败：${message}`,
    );
    return stored;
  };

  const newest = () => latest("quotes", form.quoteId);
  return {
    save,
    isSaving,
    retryCode: () => run(takeCode),
    codeError,
    isNumbering,
    /** Somebody else has changed the quote since it was opened here: the user says which one counts. */
    isOutdated: isOutdated && form.stored !== newest(),
    /** What they have put where something else was typed here. */
    replaced: isOutdated ? tellReplaced(form, newest() ?? (form.stored as Quote)) : "",
    loadNewest: () => {
      const stored = newest();
      setOutdated(false);
      if (stored) change(() => formOfQuote(stored));
    },
    saveOverNewest: () => {
      const known = newest();
      const joined = known ? joinQuote(form, known) : form;
      changeThis(() => joined);
      return save(known ?? null, joined);
    },
    /** For another quote on the page. */
    reset: () => {
      setCodeError("");
      setOutdated(false);
    },
  };
}

export type QuoteSaving = ReturnType<typeof useSaveQuote>;
