import { useCallback, useRef, useState } from "react";
import { getDraftPayload } from "../../../assistant/client/draftRegistry";
import { customerFormHasContent, mergeCustomerDraft, takeEditRequest } from "../../../assistant/protocol/recordDrafts";
import { useActionTarget } from "../../../assistant/protocol/useActionTarget";
import { newCustomer } from "../../../core/customers";
import { CUSTOMER_FIELD_RIGHTS, keepHiddenFields } from "../../../core/hiddenFields";
import type { Customer } from "../../../core/records/customer";
import { useEditHandoff } from "../../../parts/useEditHandoff";
import { useApp } from "../../../state/useApp";
import { type CustomerForm, openCustomer, rebaseForm } from "../customerForm";

export interface OpenEditor {
  /** Another one for each opening: a save may end after the assistant has opened another customer. */
  opening: number;
  form: CustomerForm;
  /** The record as it was when it was opened; none for a new customer. */
  stored: Customer | null;
}

/** The customer that is being edited, whoever opened it: the user, or the assistant with values of its own. */
export function useCustomerEditor() {
  const { customers, can, latest } = useApp();
  const [editor, setEditor] = useState<OpenEditor | null>(null);
  const openings = useRef(0);
  const lastDraft = useRef("");

  const open = useCallback((customer: Customer, stored: Customer | null) => {
    openings.current++;
    setEditor({ opening: openings.current, form: openCustomer(customer), stored });
  }, []);
  const update = (opening: number, next: (editor: OpenEditor) => OpenEditor | null) =>
    setEditor((current) => (current?.opening === opening ? next(current) : current));

  useActionTarget("customers", {
    openDraft({ kind, draftId }) {
      if (kind !== "customer" || !can("manageCustomers") || customerFormHasContent(editor?.form)) return false;
      const draft = getDraftPayload(draftId);
      if (!draft) return false;
      lastDraft.current = draftId;
      const fresh = newCustomer();
      // Nobody can check a value that is hidden from them.
      open(keepHiddenFields(mergeCustomerDraft(fresh, draft), fresh, CUSTOMER_FIELD_RIGHTS, can), null);
      return true;
    },
    prefillForm: (action) =>
      action.form === "customer" && action.draftId !== "" && action.draftId === lastDraft.current,
  });
  useEditHandoff("customer", false, ({ id, values }) => {
    const stored = can("manageCustomers") && customers.find((customer) => customer.id === id);
    if (!stored) return false;
    open(takeEditRequest.customer(stored, values, can), stored);
    return true;
  });

  return {
    editor,
    openNew: () => open(newCustomer(), null),
    /** Always the same function, as the rows of the list need it. */
    openStored: useCallback((customer: Customer) => open(customer, customer), [open]),
    change: (opening: number, fields: Partial<CustomerForm>) =>
      update(opening, (current) => ({ ...current, form: { ...current.form, ...fields } })),
    /** Takes over what others have changed in the record meanwhile. */
    reread: (opening: number) =>
      update(opening, (current) => {
        const { form, stored } = current;
        const now = latest("customers", form.id);
        if (!now || now === stored) return current;
        return { ...current, stored: now, form: stored ? rebaseForm(form, stored, now) : form };
      }),
    close: (opening: number) => update(opening, () => null),
  };
}
