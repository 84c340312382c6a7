/*
 * Leads several ways into the one product editor: a blank form, a draft called for by its id, a
 * draft handed over through the subscription, and an edit request for a stored product. Drafts
 * open without a stored record and so become new products; an edit request passes the stored one
 * along.
 */
import { useEffect, useEffectEvent, useRef } from "react";
import { getDraftPayload } from "../../../cloud/ai/draftRegistry";
import { keepHiddenFields } from "../../../core/figureRights";
import { createBlankProduct, nextProductSequence } from "../../../core/products";
import { type ProductDraft, subscribeProductDraft, takeProductDraft } from "../../../parts/handoff/handoffs";
import { productFormHasContent, productFromDraft, takeEditRequest } from "../../../parts/handoff/recordDrafts";
import { useActionTarget } from "../../../parts/handoff/useActionTarget";
import { useDraftEnd } from "../../../parts/handoff/useDraftEnd";
import { useEditHandoff } from "../../../parts/handoff/useEditHandoff";
import { useRecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";

/** The product that is being edited, whoever opened it: the user, or the assistant with values of its own. */
export function useProductEditor() {
  const { products, can } = useApp();
  const editing = useRecordEditor("products");
  const { editor, open } = editing;
  const lastDraft = useRef("");

  const openDraft = (draft: unknown) => {
    const form = productFromDraft(draft, products);
    // Nobody can check a value that is hidden from them.
    open(keepHiddenFields("product", form, createBlankProduct(0), can));
  };

  useActionTarget("products", {
    openDraft({ kind, draftId }) {
      // A form that already has content is left alone, so a draft can't overwrite what the user
      // has typed.
      if (kind !== "product" || productFormHasContent(editor?.form)) return false;
      const draft = getDraftPayload(draftId);
      if (!draft) return false;
      lastDraft.current = draftId;
      openDraft(draft);
      return true;
    },
    // Later values are accepted only for the draft opened last; the check for "" matters because
    // the ref starts as "" and would match an action without a draft.
    prefillForm: (action) => action.form === "product" && action.draftId !== "" && action.draftId === lastDraft.current,
  });
  useDraftEnd("product", !editor);
  useEditHandoff("product", false, ({ id, values }) => {
    // Without the right to manage products this is false, which refuses the request just as an
    // unknown id does.
    const stored = can("manageProducts") && products.find((product) => product.id === id);
    if (!stored) return false;
    open(takeEditRequest.product(stored, values, can), stored);
    return true;
  });

  const receive = useEffectEvent((draft: ProductDraft) => openDraft(draft));
  const takeWaiting = useEffectEvent(() => {
    const draft = takeProductDraft();
    if (!draft) return;
    openDraft(draft);
  });
  useEffect(() => {
    // A draft handed over before this page was mounted had no subscriber, so it is fetched once
    // here.
    takeWaiting();
    return subscribeProductDraft((draft) => receive(draft));
  }, []);

  const openNew = (category?: string) => {
    const blank = createBlankProduct(nextProductSequence(products));
    open({ ...blank, category: category ?? blank.category });
  };
  return { ...editing, openNew };
}
