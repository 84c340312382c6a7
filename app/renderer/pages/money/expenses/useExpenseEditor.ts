/*
 * Joins the general record editor with the ways the assistant can open an expense: a draft of a
 * new one, or an edit of a stored one. All of them end in the same open call, and hasContent keeps
 * a handoff from replacing what was already entered.
 */
import { useRef } from "react";
import { getDraftPayload } from "../../../cloud/ai/draftRegistry";
import { firstAccountId } from "../../../core/accounts";
import { buildExpense } from "../../../core/bookings";
import { expenseFormHasContent, mergeExpenseDraft, takeEditRequest } from "../../../parts/handoff/recordDrafts";
import { useActionTarget } from "../../../parts/handoff/useActionTarget";
import { useDraftEnd } from "../../../parts/handoff/useDraftEnd";
import { useEditHandoff } from "../../../parts/handoff/useEditHandoff";
import { useRecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";

/** The expense that is being edited, whoever opened it: the user, or the assistant with values of its own. */
export function useExpenseEditor() {
  const { accounts, currentUser, expenses, can } = useApp();
  const editing = useRecordEditor("expenses");
  const { editor, open } = editing;
  const hasContent = expenseFormHasContent(editor?.form);
  // Remembers which draft was opened last, across renders and without causing one.
  const lastDraft = useRef("");

  const newExpense = () => buildExpense(firstAccountId(accounts), currentUser?.id ?? "", currentUser?.name ?? "");

  useActionTarget("expenses", {
    openDraft({ kind, draftId }) {
      // Returning false declines the draft, here because it is of another kind or the form already
      // has content.
      if (kind !== "expense" || hasContent) return false;
      const draft = getDraftPayload(draftId);
      if (!draft) return false;
      lastDraft.current = draftId;
      open(mergeExpenseDraft(newExpense(), draft));
      return true;
    },
    // Opens nothing itself; it accepts just the draft that openDraft took last.
    prefillForm: (action) => action.form === "expense" && action.draftId !== "" && action.draftId === lastDraft.current,
  });
  useDraftEnd("expense", !editor);
  useEditHandoff("expense", hasContent, ({ id, values }) => {
    // Gives false without the right to view expenses and undefined for an unknown id; both decline
    // the edit.
    const stored = can("viewExpenses") && expenses.find((expense) => expense.id === id);
    if (!stored) return false;
    open(takeEditRequest.expense(stored, values), stored);
    return true;
  });

  return { ...editing, hasContent, openNew: () => open(newExpense()) };
}
