import { useEffect, useEffectEvent, useRef, useState } from "react";
import { getDraftPayload } from "../../../cloud/ai/draftRegistry";
import { addLocalImage } from "../../../cloud/imageLibrary";
import { getPrepayBalance } from "../../../core/cashFlow";
import { readsPhones, withoutPhones } from "../../../core/figureRights";
import { replacesTypedOrder } from "../../../extract/drafts/publishDrafts";
import {
  type OrderEditHandoff,
  subscribeOrderUpdateHandoff,
  takeOrderUpdateHandoff,
} from "../../../parts/handoff/handoffs";
import type { DraftPreview } from "../../../parts/handoff/orderDrafts";
import {
  canTakeOrderDraft,
  describeOrderEdit,
  pickOrderEditFields,
  readOrderDraft,
} from "../../../parts/handoff/orderDrafts";
import { useActionTarget } from "../../../parts/handoff/useActionTarget";
import { useDraftEnd } from "../../../parts/handoff/useDraftEnd";
import { useApp } from "../../../state/useApp";
import { formOfOrder } from "./orderForm";
import { applyOrderDraft, clearFormFor } from "./orderHandoffs";
import { dropUnsavedOrder, findOrderOfDraft, findUnsavedOrder, type UnsavedOrder } from "./unsavedOrder";
import type { OrderEntry } from "./useOrderEntry";
import { useUnsavedOwner } from "./useUnsavedOrder";

/** Takes what others prepared for the page, and else offers what the user left behind here. */
export function useOrderHandoffs({ form, change, isDirty, isLocked }: OrderEntry, editId: string | undefined) {
  const app = useApp();
  const { accounts, customers, products, orders, prepays, can, toast } = app;
  const owner = useUnsavedOwner();
  const storedId = form.stored?.id ?? "";
  const lastDraft = useRef("");
  const [unsaved, setUnsaved] = useState<UnsavedOrder>();
  const [held, setHeld] = useState<Pick<OrderEditHandoff, "orderId" | "fields">>();

  // An action that waits for the page is handed over before the effects below run.
  useActionTarget("new", {
    openDraft({ kind, draftId }) {
      // Read here, or the page would be drawn anew at the beginning and the end of every save.
      const isReplacing = replacesTypedOrder(draftId) && !app.isSavingOrder;
      const isWelcome = isReplacing || canTakeOrderDraft({ editId: storedId, dirty: isDirty });
      const handed = readOrderDraft(getDraftPayload(draftId));
      if (kind !== "order" || !isWelcome || !handed) return false;
      const draft = { ...handed, id: handed.id || draftId };
      lastDraft.current = draftId;
      setUnsaved(undefined);
      const start = { ...(isReplacing ? clearFormFor(draft, form, accounts) : form), ...findOrderOfDraft(draft.id) };
      // The user was told that it is lost.
      if (isReplacing) dropUnsavedOrder(form.orderId);
      const filled = applyOrderDraft(start, draft, {
        customers: readsPhones(can) ? customers : customers.map(withoutPhones),
        products,
        accounts,
        prepaidBy: (id) => (id ? Math.max(0, getPrepayBalance(id, prepays, orders)) : 0),
      });
      change(() => filled.form);
      for (const { text, type } of filled.notices) toast(text, type);
      if (draft.preview) void takePreview(draftId, draft.preview);
      return true;
    },
    prefillForm: (action) => action.form === "order" && action.draftId !== "" && action.draftId === lastDraft.current,
  });
  useDraftEnd("order", !isDirty);

  /** Until now the picture of the customer's file was the assistant's alone. The order does without it when it cannot be kept. */
  const takePreview = async (draftId: string, { keyword, ...picture }: DraftPreview) => {
    const image = await addLocalImage(picture, keyword).catch(() => undefined);
    if (!image || lastDraft.current !== draftId) return;
    change((current) => ({ ...current, previewImageId: current.previewImageId || image.id }));
  };

  const lookForUnsaved = useEffectEvent(() => {
    if (!storedId && !lastDraft.current) setUnsaved(findUnsavedOrder(owner, orders));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: an order that was corrected makes room for a new one.
  useEffect(() => lookForUnsaved(), [storedId === ""]);

  /** Null: the user has not decided, and is asked again the next time. */
  const answerUnsaved = (isWanted: boolean | null) => {
    if (isWanted === false) dropUnsavedOrder(unsaved?.orderId);
    // There may be another one, left after it.
    setUnsaved(isWanted === false ? findUnsavedOrder(owner, orders) : undefined);
    if (!isWanted || !unsaved) return;
    change(unsaved.restore);
    unsaved.resumeDraft();
    toast("已恢复上次未保存的开单草稿", "info");
  };

  const takeEdit = useEffectEvent((handoff: OrderEditHandoff): boolean => {
    const picked = pickOrderEditFields(storedId, handoff, form);
    if (!picked) return false;
    if (isLocked) {
      toast("这张单已审核，当前账号只能对照；请让店长反审后再改", "error");
      return true;
    }
    const { next, labels } = picked;
    change((current) => ({ ...current, ...next }));
    setHeld(Object.keys(picked.held).length > 0 ? { orderId: storedId, fields: picked.held } : undefined);
    if (labels.length > 0) toast(`已带入改单：${labels.join("、")}；金额 / 收款不变，请核对后保存`, "info");
    else toast("这张单后来又改过，草稿没有带入，请看页面上方", "info");
    return true;
  });
  const answerHeld = (isWanted: boolean) => {
    if (held && isWanted) change((current) => ({ ...current, ...held.fields }));
    setHeld(undefined);
  };
  /** An order that was saved here a moment ago is still the one that this page was opened for: it comes back. */
  const reopen = useEffectEvent(({ orderId }: OrderEditHandoff) => {
    const saved = !storedId && !isDirty && orderId === editId && orders.find(({ id }) => id === orderId);
    if (saved) change(() => formOfOrder(saved));
  });
  useEffect(
    () =>
      subscribeOrderUpdateHandoff((handoff) => {
        reopen(handoff);
        return takeEdit(handoff);
      }),
    [],
  );
  useEffect(() => {
    const waiting = storedId && takeOrderUpdateHandoff(storedId);
    if (waiting) takeEdit(waiting);
  }, [storedId]);

  return {
    unsaved,
    answerUnsaved,
    /** What a change by the assistant would have replaced, though it was written later. */
    heldEdit: held && held.orderId === storedId ? describeOrderEdit(held.fields) : "",
    answerHeld,
  };
}
