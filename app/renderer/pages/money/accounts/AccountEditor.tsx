import type { Account } from "../../../core/records/money";
import { ACCOUNT_KINDS, type AccountKind } from "../../../core/vocabulary";
import { SaveFooter } from "../../../parts/SaveFooter";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { AmountInput } from "../../../ui/AmountInput";
import { DateInput } from "../../../ui/DateInput";
import { Field } from "../../../ui/Field";
import { Modal } from "../../../ui/Modal";
import { Switch } from "../../../ui/Switch";
import { useAmountText } from "../useAmountText";
import { finishAccount } from "./accountForm";

interface AccountEditorProps {
  form: Account;
  stored: Account | null;
  editing: RecordEditor<"accounts">;
}

export function AccountEditor({ form, stored, editing }: AccountEditorProps) {
  const { accounts, saveAccount, toast } = useApp();
  const { change, reread, close } = editing;
  const saving = useSaving();
  const set = (fields: Partial<Account>) => change((current) => ({ ...current, ...fields }));
  const balance = useAmountText(form.openingBalance, (openingBalance) => set({ openingBalance }), "0");

  const save = async () => {
    const finished = finishAccount(form, accounts, balance.isWrong);
    if ("refusal" in finished) return toast(finished.refusal, "error");
    const { account } = finished;
    if (!(await saving.save(() => saveAccount(account, stored)))) return reread();
    toast(`账户「${account.name}」已保存`);
    close();
  };

  return (
    <Modal
      title={stored ? "编辑资金账户" : "新增资金账户"}
      onClose={saving.isSaving ? () => {} : close}
      footer={<SaveFooter text="保存" saving={saving} onSave={save} onClose={close} />}
    >
      <div className="editor">
        <Field tight className="w4" label="账户名称" hint="如：微信零钱、对公账户、老板私账">
          <input
            type="text"
            className="input"
            value={form.name}
            onChange={(event) => set({ name: event.target.value })}
          />
        </Field>
        <Field tight label="账户类型">
          <select
            className="input"
            value={form.kind}
            onChange={(event) => set({ kind: event.target.value as AccountKind })}
          >
            {Object.entries(ACCOUNT_KINDS).map(([kind, label]) => (
              <option key={kind} value={kind}>
                {label}
              </option>
            ))}
          </select>
        </Field>
        <Field tight className="w3" label="期初余额" hint="开户时的实际余额，没有就填 0">
          <AmountInput label="期初余额" className="money" value={balance.text} onChange={balance.setText} />
        </Field>
        <Field tight className="w3" label="期初日期" hint="流水统计的起点">
          <DateInput
            label="期初日期"
            optional
            value={form.openingDate}
            onChange={(openingDate) => set({ openingDate })}
          />
        </Field>
        <Field tight className="whole" label="备注">
          <input
            type="text"
            className="input"
            value={form.remark}
            onChange={(event) => set({ remark: event.target.value })}
          />
        </Field>
        <div className="whole">
          <Switch
            label="启用该账户"
            hint="停用后不再出现在收款 / 付款的选择列表里，已有流水与余额不受影响"
            checked={form.active}
            onChange={(active) => set({ active })}
          />
        </div>
        {stored && <p className="note whole">当前余额按「期初 + 流水」实时汇总，修改期初余额会直接改变账户余额。</p>}
      </div>
    </Modal>
  );
}
