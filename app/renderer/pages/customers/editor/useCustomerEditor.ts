import { useRef } from "react";
import { getDraftPayload } from "../../../cloud/ai/draftRegistry";
import { isApprovedDraft } from "../../../cloud/ai/keptDrafts";
import { newCustomer } from "../../../core/customers";
import { keepHiddenFields } from "../../../core/figureRights";
import { customerFormHasContent, mergeCustomerDraft, takeEditRequest } from "../../../parts/handoff/recordDrafts";
import { useActionTarget } from "../../../parts/handoff/useActionTarget";
import { useDraftEnd } from "../../../parts/handoff/useDraftEnd";
import { useEditHandoff } from "../../../parts/handoff/useEditHandoff";
import { useRecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { openCustomer } from "../customerForm";

/** The customer that is being edited, whoever opened it: the user, or the assistant with values of its own. */
export function useCustomerEditor() {
  const { customers, can } = useApp();
  const { editor, open } = useRecordEditor("customers", openCustomer);
  const lastDraft = useRef("");

  useActionTarget("customers", {
    openDraft({ kind, draftId }) {
      if (kind !== "customer" || !can("manageCustomers") || customerFormHasContent(editor?.form)) return false;
      const draft = getDraftPayload(draftId);
      if (!draft) return false;
      lastDraft.current = draftId;
      const fresh = newCustomer();
      const filled = mergeCustomerDraft(fresh, draft);
      // Nobody can check a value that is hidden from them. What the owner has approved is saved as it is.
      open(isApprovedDraft(draftId) ? filled : keepHiddenFields("customer", filled, fresh, can));
      return true;
    },
    prefillForm: (action) =>
      action.form === "customer" && action.draftId !== "" && action.draftId === lastDraft.current,
  });
  useDraftEnd("customer", !editor);
  useEditHandoff("customer", false, ({ id, values }) => {
    const stored = can("manageCustomers") && customers.find((customer) => customer.id === id);
    if (!stored) return false;
    open(takeEditRequest.customer(stored, values, can), stored);
    return true;
  });

  return { editor, open, openNew: () => open(newCustomer()) };
}
