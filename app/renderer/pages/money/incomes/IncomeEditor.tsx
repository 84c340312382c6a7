/*
 * Fills the shared BookingEditor with what is special to incomes: the categories, the finishing
 * step, the check of the payer and the fields for payer, account and remark. Values live in the
 * form of the RecordEditor that the page passes in, and each field writes back its own part
 * through set.
 */
import { finishIncome } from "../../../core/bookings";
import type { DayBounds } from "../../../core/periods";
import type { Income } from "../../../core/records/money";
import { INCOME_CATEGORIES } from "../../../core/vocabulary";
import { AccountOptions } from "../../../parts/choiceOptions";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { SelectField } from "../../../ui/SelectField";
import { TextField } from "../../../ui/TextField";
import { BookingEditor } from "../bookings/BookingEditor";
import { doubtPayer } from "../bookings/bookingDoubts";

const WORDS = { kind: "收入", add: "记一笔其他收入", category: "收入类别", booked: "已入账" };

export function IncomeEditor({ editor, bounds }: { editor: RecordEditor<Income>; bounds: DayBounds }) {
  // Orders and customers are read here just for the doubt about the payer.
  const { orders, customers, can, saveIncome } = useApp();
  const { form, set } = editor;
  // doubtPayer also gets the viewReceivables right, so what it tells can depend on what this user
  // may see. saveIncome is handed on as it is; calling it is left to BookingEditor.
  return (
    <BookingEditor
      page="incomes"
      editor={editor}
      bounds={bounds}
      words={WORDS}
      categories={INCOME_CATEGORIES}
      finish={finishIncome}
      doubt={(typed) => doubtPayer(typed, orders, customers, can("viewReceivables"))}
      onSave={saveIncome}
    >
      <TextField
        className="w3"
        label="来源 / 付款方"
        hint="如：废品回收站李师傅"
        value={form.payer}
        onChange={(payer) => set({ payer })}
      />
      <SelectField
        className="w3"
        label="收款账户"
        hint="钱进到哪个账户，账户余额随之增加"
        value={form.accountId}
        onChange={(accountId) => set({ accountId })}
      >
        <AccountOptions value={form.accountId} />
      </SelectField>
      <TextField className="whole" label="备注" rows={2} value={form.remark} onChange={(remark) => set({ remark })} />
    </BookingEditor>
  );
}
