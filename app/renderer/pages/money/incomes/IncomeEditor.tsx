import { finishIncome } from "../../../core/bookings";
import { formatMoney } from "../../../core/numbers";
import type { Income } from "../../../core/records/money";
import { INCOME_CATEGORIES } from "../../../core/vocabulary";
import { AccountOptions, WordOptions } from "../../../parts/choiceOptions";
import { SaveFooter } from "../../../parts/SaveFooter";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { AmountInput } from "../../../ui/AmountInput";
import { DateInput } from "../../../ui/DateInput";
import { Field } from "../../../ui/Field";
import { Modal } from "../../../ui/Modal";
import { useDocumentCode } from "../bookings/useDocumentCode";
import { useAmountText } from "../useAmountText";

interface IncomeEditorProps {
  form: Income;
  stored: Income | null;
  editing: RecordEditor<"incomes">;
}

export function IncomeEditor({ form, stored, editing }: IncomeEditorProps) {
  const { accounts, currentUser, saveIncome, toast } = useApp();
  const { change, reread, close } = editing;
  const saving = useSaving();
  const withCode = useDocumentCode("SR");
  const set = (fields: Partial<Income>) => change((current) => ({ ...current, ...fields }));
  const amount = useAmountText(form.amount, (value) => set({ amount: value }));

  const save = async () => {
    const finished = finishIncome(form, { accounts, currentUser });
    if ("refusal" in finished) return toast(finished.refusal, "error");
    const { booking } = finished;
    if (!(await saving.save(async () => saveIncome(await withCode(booking), stored)))) return reread();
    toast(booking.code ? "收入已更新" : `收入「${booking.category} ${formatMoney(booking.amount)}」已入账`);
    close();
  };

  return (
    <Modal
      title={form.code ? `编辑收入 · ${form.code}` : "记一笔其他收入"}
      onClose={saving.isSaving ? () => {} : close}
      footer={<SaveFooter text="保存" saving={saving} onSave={save} onClose={close} />}
    >
      <div className="editor">
        <Field tight label="日期">
          <DateInput label="日期" value={form.date} onChange={(date) => set({ date })} />
        </Field>
        <Field tight label="收入类别">
          <select className="input" value={form.category} onChange={(event) => set({ category: event.target.value })}>
            <WordOptions words={INCOME_CATEGORIES} value={form.category} />
          </select>
        </Field>
        <Field tight label="金额">
          <AmountInput
            label="金额"
            className="money"
            allowNegative={false}
            value={amount.text}
            onChange={amount.setText}
          />
        </Field>
        <Field tight className="w3" label="来源 / 付款方" hint="如：废品回收站李师傅">
          <input
            type="text"
            className="input"
            value={form.payer}
            onChange={(event) => set({ payer: event.target.value })}
          />
        </Field>
        <Field tight className="w3" label="收款账户" hint="钱进到哪个账户，账户余额随之增加">
          <select className="input" value={form.accountId} onChange={(event) => set({ accountId: event.target.value })}>
            <AccountOptions value={form.accountId} />
          </select>
        </Field>
        <Field tight className="whole" label="备注">
          <textarea
            className="input"
            rows={2}
            value={form.remark}
            onChange={(event) => set({ remark: event.target.value })}
          />
        </Field>
      </div>
    </Modal>
  );
}
