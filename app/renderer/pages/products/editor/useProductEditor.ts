import { useEffect, useEffectEvent, useRef } from "react";
import { getDraftPayload } from "../../../assistant/client/draftRegistry";
import { type ProductDraft, subscribeProductDraft, takeProductDraft } from "../../../assistant/protocol/handoffs";
import { productFormHasContent, productFromDraft, takeEditRequest } from "../../../assistant/protocol/recordDrafts";
import { useActionTarget } from "../../../assistant/protocol/useActionTarget";
import { keepHiddenFields, PRODUCT_FIELD_RIGHTS } from "../../../core/hiddenFields";
import { createBlankProduct, nextProductSequence } from "../../../core/products";
import { useEditHandoff } from "../../../parts/useEditHandoff";
import { useRecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";

/** The product that is being edited, whoever opened it: the user, or the assistant with values of its own. */
export function useProductEditor() {
  const { products, can, toast } = useApp();
  const editing = useRecordEditor("products");
  const { editor, open } = editing;
  const lastDraft = useRef("");

  const openDraft = (draft: unknown) => {
    const form = productFromDraft(draft, products);
    // Nobody can check a value that is hidden from them.
    open(keepHiddenFields(form, createBlankProduct(0), PRODUCT_FIELD_RIGHTS, can));
  };

  useActionTarget("products", {
    openDraft({ kind, draftId }) {
      if (kind !== "product" || productFormHasContent(editor?.form)) return false;
      const draft = getDraftPayload(draftId);
      if (!draft) return false;
      lastDraft.current = draftId;
      openDraft(draft);
      return true;
    },
    prefillForm: (action) => action.form === "product" && action.draftId !== "" && action.draftId === lastDraft.current,
  });
  useEditHandoff("product", false, ({ id, values }) => {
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
    toast("已带入货品草稿，请核对后保存（助手没有直接写库）", "info");
  });
  useEffect(() => {
    takeWaiting();
    return subscribeProductDraft((draft) => receive(draft));
  }, []);

  return { ...editing, openNew: () => open(createBlankProduct(nextProductSequence(products))) };
}
