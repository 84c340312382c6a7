import { finishIncome } from "../../../core/bookings";
import { formatMoney } from "../../../core/numbers";
import type { Income } from "../../../core/records/money";
import { INCOME_CATEGORIES } from "../../../core/vocabulary";
import { AccountOptions, WordOptions } from "../../../parts/choiceOptions";
import { SaveDialog } from "../../../parts/SaveDialog";
import { type RecordEditor, useRecordSaving } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { AmountInput } from "../../../ui/AmountInput";
import { DateInput } from "../../../ui/DateInput";
import { Field } from "../../../ui/Field";
import { SelectField } from "../../../ui/SelectField";
import { TextField } from "../../../ui/TextField";
import { useDocumentCode } from "../bookings/useDocumentCode";
import { useAmountText } from "../useAmountText";

export function IncomeEditor({ editor }: { editor: RecordEditor<Income> }) {
  const { accounts, currentUser, saveIncome, toast } = useApp();
  const { form, stored, set } = editor;
  const { saving, saveRecord } = useRecordSaving(editor);
  const withCode = useDocumentCode("SR");
  const amount = useAmountText(form.amount, (value) => set({ amount: value }));

  const save = async () => {
    const finished = finishIncome(form, { accounts, currentUser });
    if ("refusal" in finished) return toast(finished.refusal, "error");
    const { booking } = finished;
    await saveRecord(
      async () => saveIncome(await withCode(booking), stored),
      booking.code ? "收入已更新" : `收入「${booking.category} ${formatMoney(booking.amount)}」已入账`,
    );
  };

  return (
    <SaveDialog
      title={form.code ? `编辑收入 · ${form.code}` : "记一笔其他收入"}
      onClose={editor.close}
      saving={saving}
      onSave={save}
    >
      <div className="editor">
        <Field tight label="日期">
          <DateInput label="日期" value={form.date} onChange={(date) => set({ date })} />
        </Field>
        <SelectField tight label="收入类别" value={form.category} onChange={(category) => set({ category })}>
          <WordOptions words={INCOME_CATEGORIES} value={form.category} />
        </SelectField>
        <Field tight label="金额">
          <AmountInput
            label="金额"
            className="money"
            allowNegative={false}
            value={amount.text}
            onChange={amount.setText}
          />
        </Field>
        <TextField
          tight
          className="w3"
          label="来源 / 付款方"
          hint="如：废品回收站李师傅"
          value={form.payer}
          onChange={(payer) => set({ payer })}
        />
        <SelectField
          tight
          className="w3"
          label="收款账户"
          hint="钱进到哪个账户，账户余额随之增加"
          value={form.accountId}
          onChange={(accountId) => set({ accountId })}
        >
          <AccountOptions value={form.accountId} />
        </SelectField>
        <TextField
          tight
          className="whole"
          label="备注"
          rows={2}
          value={form.remark}
          onChange={(remark) => set({ remark })}
        />
      </div>
    </SaveDialog>
  );
}
