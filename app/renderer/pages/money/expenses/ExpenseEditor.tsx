/*
 * Fills the common booking dialog with what only expenses have: payee, paying account, way to pay,
 * supplier, invoice number and whether the money has left yet. The fields write into the editor's
 * form, and the dialog calls `finish` on saving, which either refuses or yields the booking for
 * `saveExpense`. Doubts about the payee or the drawer are only shown and don't block the save.
 */
import {
  type BookingContext,
  chooseExpensePayment,
  finishExpense,
  PAID_FROM_ACCOUNT,
  withPayday,
} from "../../../core/bookings";
import { accountDoubt } from "../../../core/cashFlow";
import type { DayBounds } from "../../../core/periods";
import type { Expense } from "../../../core/records/money";
import { EXPENSE_CATEGORIES, PAY_METHODS } from "../../../core/vocabulary";
import { AccountOptions, WordOptions } from "../../../parts/choiceOptions";
import { SupplierChoice } from "../../../parts/SupplierChoice";
import { useDrawerDoubt } from "../../../parts/useDrawerDoubt";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Field } from "../../../ui/Field";
import { SelectField } from "../../../ui/SelectField";
import { Switch } from "../../../ui/Switch";
import { TextField } from "../../../ui/TextField";
import { BookingEditor } from "../bookings/BookingEditor";
import { doubtPayee } from "../bookings/bookingDoubts";

/**
 * The account itself stands first as a way to pay, before the named methods. A choice goes through
 * `chooseExpensePayment` with the whole current form and the accounts, so it isn't a plain change
 * of one field.
 */
const WAYS_TO_PAY = [PAID_FROM_ACCOUNT, ...PAY_METHODS];

/**
 * `booked` ends the message after a first save, as in 支出「房租 775.00」已记账; a booking that already has
 * a code is told as updated instead.
 */
const WORDS = {
  kind: "支出",
  add: "记一笔日常支出",
  category: "费用类别",
  booked: "已记账",
  amountHint: "支出总额，含税",
};

export function ExpenseEditor({ editor, bounds }: { editor: RecordEditor<Expense>; bounds: DayBounds }) {
  const { accounts, purchases, can, saveExpense } = useApp();
  const { form, stored, set, change } = editor;
  // What the stored version already took from this same account. It is 0 for a new expense, for
  // one that was still owed, and when another account is chosen, as that one has paid nothing yet.
  const paidBefore = stored?.settled && stored.accountId === form.accountId ? stored.amount : 0;
  // Only the additional money is checked: raising a paid expense from 300 to 500 on the same
  // account asks about 200, moving it to another account about the full 500. An unpaid one asks
  // about 0, because it takes nothing from any account. The answer shows only if `accountDoubt`
  // has nothing to say.
  const overdrawn = useDrawerDoubt(form.accountId, form.settled ? form.amount - paidBefore : 0, form.date);
  // The shared checks come first, and a refusal passes through untouched. Only a booking that
  // stands gets `withPayday`, which also needs the stored version to compare with.
  const finish = (typed: Expense, context: BookingContext) => {
    const finished = finishExpense(typed, context);
    return "refusal" in finished ? finished : { booking: withPayday(finished.booking, stored) };
  };
  return (
    <BookingEditor
      page="expenses"
      editor={editor}
      bounds={bounds}
      words={WORDS}
      categories={EXPENSE_CATEGORIES}
      finish={finish}
      doubt={(typed) => (can("viewPurchases") ? doubtPayee(typed, purchases) : [])}
      onSave={saveExpense}
    >
      <TextField
        className={form.settled ? "w3" : "whole"}
        label="收款方"
        hint="如：房东王先生、市供电公司"
        field="expenses-payee"
        value={form.payee}
        onChange={(payee) => set({ payee })}
      />
      {form.settled && (
        <SelectField
          className="w3"
          label="付款账户"
          hint="钱从哪个账户出去"
          doubt={accountDoubt(form, accounts) ?? overdrawn}
          value={form.accountId}
          onChange={(accountId) => set({ accountId })}
        >
          <AccountOptions value={form.accountId} />
        </SelectField>
      )}
      <SelectField
        label="结算方式"
        value={form.payMethod}
        onChange={(payMethod) => change((current) => chooseExpensePayment(current, payMethod, accounts))}
      >
        <WordOptions words={WAYS_TO_PAY} value={form.payMethod} />
      </SelectField>
      <Field label="关联供货商" hint="选填，便于按渠道统计">
        <SupplierChoice
          label="关联供货商"
          none="不关联"
          chosen={form.supplierId}
          onChange={(supplierId) => set({ supplierId })}
        />
      </Field>
      <TextField
        label="发票号"
        hint="选填，收到发票时登记"
        digits
        value={form.invoiceNo}
        onChange={(invoiceNo) => set({ invoiceNo })}
      />
      <TextField className="whole" label="备注" rows={2} value={form.remark} onChange={(remark) => set({ remark })} />
      <div className="whole">
        <Switch
          label="这笔钱已经付出去了"
          hint="关闭表示挂账未付（如先欠着月底结），此时不会扣减账户余额、也不算进资金流水"
          checked={form.settled}
          onChange={(settled) => set({ settled })}
        />
      </div>
    </BookingEditor>
  );
}
