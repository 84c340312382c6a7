import { finishExpense, PAID_FROM_ACCOUNT } from "../../../core/bookings";
import { formatMoney } from "../../../core/numbers";
import type { Expense } from "../../../core/records/money";
import { EXPENSE_CATEGORIES, PAY_METHODS } from "../../../core/vocabulary";
import { AccountOptions, WordOptions } from "../../../parts/choiceOptions";
import { SaveDialog } from "../../../parts/SaveDialog";
import { type RecordEditor, useRecordSaving } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { AmountInput } from "../../../ui/AmountInput";
import { DateInput } from "../../../ui/DateInput";
import { Field } from "../../../ui/Field";
import { SelectField } from "../../../ui/SelectField";
import { Switch } from "../../../ui/Switch";
import { TextField } from "../../../ui/TextField";
import { useDocumentCode } from "../bookings/useDocumentCode";
import { useAmountText } from "../useAmountText";

const WAYS_TO_PAY = [PAID_FROM_ACCOUNT, ...PAY_METHODS];

export function ExpenseEditor({ editor }: { editor: RecordEditor<Expense> }) {
  const { accounts, currentUser, saveExpense, toast } = useApp();
  const { form, stored, set } = editor;
  const { saving, saveRecord } = useRecordSaving(editor);
  const withCode = useDocumentCode("ZC");
  const amount = useAmountText(form.amount, (value) => set({ amount: value }));

  const save = async () => {
    const finished = finishExpense(form, { accounts, currentUser });
    if ("refusal" in finished) return toast(finished.refusal, "error");
    const { booking } = finished;
    await saveRecord(
      async () => saveExpense(await withCode(booking), stored),
      booking.code ? "支出已更新" : `支出「${booking.category} ${formatMoney(booking.amount)}」已记账`,
    );
  };

  return (
    <SaveDialog
      title={form.code ? `编辑支出 · ${form.code}` : "记一笔日常支出"}
      onClose={editor.close}
      saving={saving}
      onSave={save}
    >
      <div className="editor">
        <Field tight label="日期">
          <DateInput label="日期" value={form.date} onChange={(date) => set({ date })} />
        </Field>
        <SelectField tight label="费用类别" value={form.category} onChange={(category) => set({ category })}>
          <WordOptions words={EXPENSE_CATEGORIES} value={form.category} />
        </SelectField>
        <Field tight label="金额" hint="支出总额，含税">
          <AmountInput
            label="金额"
            className="money"
            field="expenses-amount"
            allowNegative={false}
            value={amount.text}
            onChange={amount.setText}
          />
        </Field>
        <TextField
          tight
          className="w3"
          label="收款方"
          hint="如：房东王先生、市供电公司"
          field="expenses-payee"
          value={form.payee}
          onChange={(payee) => set({ payee })}
        />
        <SelectField
          tight
          className="w3"
          label="付款账户"
          hint="钱从哪个账户出去"
          value={form.accountId}
          onChange={(accountId) => set({ accountId })}
        >
          <AccountOptions value={form.accountId} />
        </SelectField>
        <SelectField tight label="结算方式" value={form.payMethod} onChange={(payMethod) => set({ payMethod })}>
          <WordOptions words={WAYS_TO_PAY} value={form.payMethod} />
        </SelectField>
        <SelectField
          tight
          label="关联供货商"
          hint="选填，便于按渠道统计"
          value={form.supplierId}
          onChange={(supplierId) => set({ supplierId })}
        >
          <SupplierOptions value={form.supplierId} />
        </SelectField>
        <TextField
          tight
          label="发票号"
          hint="选填，收到发票时登记"
          digits
          value={form.invoiceNo}
          onChange={(invoiceNo) => set({ invoiceNo })}
        />
        <TextField
          tight
          className="whole"
          label="备注"
          rows={2}
          value={form.remark}
          onChange={(remark) => set({ remark })}
        />
        <div className="whole">
          <Switch
            label="这笔钱已经付出去了"
            hint="关闭表示挂账未付（如先欠着月底结），此时不会扣减账户余额、也不算进资金流水"
            checked={form.settled}
            onChange={(settled) => set({ settled })}
          />
        </div>
      </div>
    </SaveDialog>
  );
}

function SupplierOptions({ value }: { value: string }) {
  const { suppliers } = useApp();
  return (
    <>
      <option value="">不关联</option>
      {suppliers.map(({ id, name }) => (
        <option key={id} value={id}>
          {name}
        </option>
      ))}
      {value !== "" && suppliers.every(({ id }) => id !== value) && <option value={value}>已删除供货商</option>}
    </>
  );
}
