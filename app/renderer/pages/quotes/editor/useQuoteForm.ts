import { useCallback, useEffect, useEffectEvent, useLayoutEffect, useMemo, useState } from "react";
import { datePart } from "../../../core/basics/dates";
import { matchedCustomer } from "../../../core/customers";
import { readsPhones, withoutPhones } from "../../../core/figureRights";
import { noteDraftedQuote, noteUnsavedQuote, quoteDraftOf } from "../../../extract/drafts/publishDrafts";
import { useActionTarget } from "../../../parts/handoff/useActionTarget";
import { useDraftEnd } from "../../../parts/handoff/useDraftEnd";
import type { PageRoute } from "../../../parts/navigation";
import { useUnsavedWork } from "../../../parts/useUnsavedWork";
import { useApp } from "../../../state/useApp";
import { useNow } from "../../../ui/useNow";
import { applyQuoteDraft } from "./quoteDraft";
import {
  blankForm,
  changeDate,
  figuresOf,
  formOfQuote,
  isUnsaved,
  isUntouched,
  keepRounded,
  overNewerQuote,
  type QuoteForm,
} from "./quoteForm";

export type ChangeForm = (change: (form: QuoteForm) => QuoteForm) => void;

/** The quote on the page with everything that follows from it and from the shop's records. */
export function useQuoteForm(route: PageRoute, onDirtyChange: (dirty: boolean) => void) {
  const { quotes, customers, products, settings, can, toast } = useApp();
  const { id: editId } = route;
  const [form, setForm] = useState(() => {
    const stored = editId && quotes.find(({ id }) => id === editId);
    return stored ? formOfQuote(stored) : blankForm(settings.quoteTerms);
  });
  const change: ChangeForm = useCallback((make) => setForm((current) => keepRounded(make(current))), []);

  // Somebody may ask for a new quote while this page is open: what it has stored is left alone then.
  const [openedBy, setOpenedBy] = useState(route);
  if (route !== openedBy) {
    setOpenedBy(route);
    if (!editId && form.stored) setForm(blankForm(settings.quoteTerms));
  }
  useActionTarget("quoteEdit", {
    openDraft(action) {
      const draft = editId ? null : quoteDraftOf(action);
      if (action.kind !== "quote" || !draft) return false;
      // What is stored already is left alone.
      const start = form.stored ? blankForm(settings.quoteTerms) : form;
      const handed = applyQuoteDraft(start, draft, {
        customers: readsPhones(can) ? customers : customers.map(withoutPhones),
        products,
      });
      setForm(handed.form);
      noteDraftedQuote(action, handed.form.quoteId);
      for (const { text, type } of handed.notices) toast(text, type);
      return true;
    },
  });

  const isDirty = useMemo(() => isUnsaved(form), [form]);
  useUnsavedWork(isDirty, onDirtyChange);
  useDraftEnd("quote", !isDirty);

  // Another computer may change the quote meanwhile: nobody should read out its old prices.
  const { quoteId } = form;
  useEffect(() => {
    noteUnsavedQuote(isDirty ? quoteId : "");
    return () => noteUnsavedQuote("");
  }, [isDirty, quoteId]);
  const newest = useMemo(() => quotes.find(({ id }) => id === quoteId), [quotes, quoteId]);
  useEffect(() => {
    if (newest) setForm((current) => (current.quoteId === newest.id ? overNewerQuote(current, newest) : current));
  }, [newest]);

  // The program may be left open overnight: a quote that is begun in the morning is not one of yesterday.
  const today = datePart(useNow());
  const beginDay = useEffectEvent(() => {
    if (isUntouched(form) && form.date < today) setForm(changeDate(form, today));
  });
  // Before the key that woke the program writes into the form.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once a day.
  useLayoutEffect(() => beginDay(), [today]);

  const { customerId, customerName } = form;
  const customer = useMemo(
    () => matchedCustomer(customers, { customerId, customerName }),
    [customers, customerId, customerName],
  );
  const figures = useMemo(() => figuresOf(form), [form]);
  return { form, change, customer, figures };
}

export type QuoteEditor = ReturnType<typeof useQuoteForm>;
