/*
 * Turns an expense draft into the editable form of its card, tells what the form still lacks, and
 * merges it back into a draft. The amount is text while it is edited and is parsed again in both
 * later steps.
 */
import { isDeletedAccount } from "../../../core/accounts";
import { isSoundDay } from "../../../core/basics/dates";
import { readAmount } from "../../../core/basics/typedAmount";
import type { Account } from "../../../core/records/money";
import type { ExpenseDraft } from "../../answers/assistantReply";

/** What the card of an expense lets the user correct. */
export interface ExpenseForm
  extends Pick<ExpenseDraft, "date" | "category" | "payee" | "remark" | "invoiceNo" | "settled"> {
  /** As typed. */
  amount: string;
}

export const expenseForm = (draft: ExpenseDraft): ExpenseForm => {
  const { date, category, payee, remark, invoiceNo, settled } = draft;
  // An amount of 0 becomes an empty field, so the user does not have to delete a zero first.
  return { amount: draft.amount ? String(draft.amount) : "", date, category, payee, remark, invoiceNo, settled };
};

/** What the expense cannot be booked without, in the words of the card. */
export function expenseLacks(
  { amount, date, payee, settled }: ExpenseForm,
  accountId: string,
  accounts: readonly Pick<Account, "id">[],
): string[] {
  const hasAccount = accountId !== "" && !isDeletedAccount(accountId, accounts);
  // Written as not above zero, so that NaN counts as lacking too; a test for zero or less would
  // let it pass.
  return [
    !(readAmount(amount).value > 0) && "金额",
    !isSoundDay(date) && "日期",
    !payee.trim() && "收款方",
    settled && !hasAccount && "账户",
  ].filter((lack) => lack !== false);
}

/**
 * The form must be spread before the parsed and trimmed fields, or its amount would stay text.
 * Whatever the form does not hold, such as id and account, comes from the draft.
 */
export const correctedExpense = (draft: ExpenseDraft, form: ExpenseForm): ExpenseDraft => ({
  ...draft,
  ...form,
  amount: readAmount(form.amount).value,
  payee: form.payee.trim(),
  remark: form.remark.trim(),
  invoiceNo: form.invoiceNo.trim(),
});
