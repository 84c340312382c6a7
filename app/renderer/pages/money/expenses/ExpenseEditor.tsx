import { finishExpense, PAID_FROM_ACCOUNT } from "../../../core/bookings";
import { formatMoney } from "../../../core/numbers";
import type { Expense } from "../../../core/records/money";
import { EXPENSE_CATEGORIES, PAY_METHODS } from "../../../core/vocabulary";
import { AccountOptions, WordOptions } from "../../../parts/choiceOptions";
import { SaveFooter } from "../../../parts/SaveFooter";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { AmountInput } from "../../../ui/AmountInput";
import { DateInput } from "../../../ui/DateInput";
import { Field } from "../../../ui/Field";
import { Modal } from "../../../ui/Modal";
import { Switch } from "../../../ui/Switch";
import { useDocumentCode } from "../bookings/useDocumentCode";
import { useAmountText } from "../useAmountText";

const WAYS_TO_PAY = [PAID_FROM_ACCOUNT, ...PAY_METHODS];

interface ExpenseEditorProps {
  form: Expense;
  stored: Expense | null;
  editing: RecordEditor<"expenses">;
}

export function ExpenseEditor({ form, stored, editing }: ExpenseEditorProps) {
  const { accounts, currentUser, saveExpense, toast } = useApp();
  const { change, reread, close } = editing;
  const saving = useSaving();
  const withCode = useDocumentCode("ZC");
  const set = (fields: Partial<Expense>) => change((current) => ({ ...current, ...fields }));
  const amount = useAmountText(form.amount, (value) => set({ amount: value }));

  const save = async () => {
    const finished = finishExpense(form, { accounts, currentUser });
    if ("refusal" in finished) return toast(finished.refusal, "error");
    const { booking } = finished;
    if (!(await saving.save(async () => saveExpense(await withCode(booking), stored)))) return reread();
    toast(booking.code ? "支出已更新" : `支出「${booking.category} ${formatMoney(booking.amount)}」已记账`);
    close();
  };

  return (
    <Modal
      title={form.code ? `编辑支出 · ${form.code}` : "记一笔日常支出"}
      onClose={saving.isSaving ? () => {} : close}
      footer={<SaveFooter text="保存" saving={saving} onSave={save} onClose={close} />}
    >
      <div className="editor">
        <Field tight label="日期">
          <DateInput label="日期" value={form.date} onChange={(date) => set({ date })} />
        </Field>
        <Field tight label="费用类别">
          <select className="input" value={form.category} onChange={(event) => set({ category: event.target.value })}>
            <WordOptions words={EXPENSE_CATEGORIES} value={form.category} />
          </select>
        </Field>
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
        <Field tight className="w3" label="收款方" hint="如：房东王先生、市供电公司">
          <input
            type="text"
            className="input"
            data-ai-field="expenses-payee"
            value={form.payee}
            onChange={(event) => set({ payee: event.target.value })}
          />
        </Field>
        <Field tight className="w3" label="付款账户" hint="钱从哪个账户出去">
          <select className="input" value={form.accountId} onChange={(event) => set({ accountId: event.target.value })}>
            <AccountOptions value={form.accountId} />
          </select>
        </Field>
        <Field tight label="结算方式">
          <select className="input" value={form.payMethod} onChange={(event) => set({ payMethod: event.target.value })}>
            <WordOptions words={WAYS_TO_PAY} value={form.payMethod} />
          </select>
        </Field>
        <Field tight label="关联供货商" hint="选填，便于按渠道统计">
          <select
            className="input"
            value={form.supplierId}
            onChange={(event) => set({ supplierId: event.target.value })}
          >
            <SupplierOptions value={form.supplierId} />
          </select>
        </Field>
        <Field tight label="发票号" hint="选填，收到发票时登记">
          <input
            type="text"
            className="input num"
            value={form.invoiceNo}
            onChange={(event) => set({ invoiceNo: event.target.value })}
          />
        </Field>
        <Field tight className="whole" label="备注">
          <textarea
            className="input"
            rows={2}
            value={form.remark}
            onChange={(event) => set({ remark: event.target.value })}
          />
        </Field>
        <div className="whole">
          <Switch
            label="这笔钱已经付出去了"
            hint="关闭表示挂账未付（如先欠着月底结），此时不会扣减账户余额、也不算进资金流水"
            checked={form.settled}
            onChange={(settled) => set({ settled })}
          />
        </div>
      </div>
    </Modal>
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
