/*
 * Lets the user register the invoice of one order: its status, number, day, title, tax number,
 * amount and rate. The form belongs to the RecordEditor passed in, and the rules come from
 * invoiceRegister. Doubts are worked out on each render and merely shown, while a refusal is
 * looked for on saving and stops it. After that, markInvoice gets the form together with the
 * stored order.
 */
import { useState } from "react";
import { invoiceDayOf, refundOfPrice } from "../../../core/orderMath";
import { type DayBounds, tellUnlisted } from "../../../core/periods";
import type { Order } from "../../../core/records/order";
import { INVOICE_STATUS_LABELS, INVOICE_TYPES } from "../../../core/vocabulary";
import { AmountList } from "../../../parts/AmountList";
import { WordOptions } from "../../../parts/choiceOptions";
import { SaveDialog } from "../../../parts/SaveDialog";
import { useDayBreak } from "../../../parts/useDayBreak";
import { type RecordEditor, useRecordSaving } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { DateField } from "../../../ui/DateField";
import { Notice } from "../../../ui/Notice";
import { NumberField } from "../../../ui/NumberField";
import { LabelOptions, SelectField } from "../../../ui/SelectField";
import { TextField } from "../../../ui/TextField";
import {
  chooseStatus,
  doubtInvoice,
  doubtReplacing,
  findSharedInvoice,
  invoiceOf,
  refuseInvoice,
} from "./invoiceRegister";

/** Notes on an order which invoice it got, or whether it waits for one. */
export function InvoiceDialog({ editor, bounds }: { editor: RecordEditor<Order>; bounds: DayBounds }) {
  const { markInvoice, orders } = useApp();
  const { form, stored, set } = editor;
  const { saving, saveRecord } = useRecordSaving(editor);
  // The condition holds while the stored order has no invoice day and the form has no number. Once
  // either is there, the day belongs to a real invoice and should stay as it is.
  useDayBreak(form.invoiceDate, !stored?.invoiceDate && !form.invoiceNo, (invoiceDate) => set({ invoiceDate }));

  const refunded = refundOfPrice(form);

  // Keeps the order as it was when the dialog was mounted; later values of stored do not change
  // this state. doubtReplacing gets both, so it can tell the order at opening from the present
  // one.
  const [opened] = useState(stored);
  // Doubts do not block saving. They appear as notices, and the save button then reads 仍要保存.
  const doubts = [...doubtReplacing(form, opened, stored), ...doubtInvoice(form, orders)];

  // An invoice that another order already has and that may cover this one too. Its button is shown
  // only for the issued status and copies the fields given by invoiceOf into the form.
  const shared = findSharedInvoice(form, orders);

  // An empty refusal lets the save go on. An issued invoice with a blank number is refused here,
  // before markInvoice is called. The message also gets the invoice day, so that it can tell when
  // the order will not be listed within the bounds of the page.
  const save = async () => {
    const refusal = refuseInvoice(form);
    if (refusal) return saving.refuse(refusal);
    await saveRecord(
      () => markInvoice(form, stored),
      `${form.code} 的开票信息已保存${tellUnlisted(bounds, invoiceDayOf(form))}`,
    );
  };

  // A change of status goes through chooseStatus rather than straight into the form, because the
  // amount may have to change with it: an order of 80 saved with amount 0 gets 80 when it becomes
  // issued. The invoice fields are mounted just for that status.
  return (
    <SaveDialog
      title={`开票登记 · ${form.code}`}
      onClose={editor.close}
      saveText={doubts.length > 0 ? "仍要保存" : "保存开票信息"}
      saving={saving}
      onSave={save}
    >
      <div className="stack">
        <AmountList
          amounts={[["单据应收", form.totalAmount], ...(refunded > 0 ? [["已退款", refunded] as const] : [])]}
        />
        {shared && form.invoiceStatus === "issued" && (
          <div className="row">
            <Button onClick={() => set(invoiceOf(shared))}>{`和 ${shared.code} 同一张发票 ${shared.invoiceNo}`}</Button>
          </div>
        )}
        <div className="editor">
          <SelectField
            className="w3"
            label="开票状态"
            value={form.invoiceStatus}
            onChange={(invoiceStatus) => set(chooseStatus(form, invoiceStatus))}
          >
            <LabelOptions labels={INVOICE_STATUS_LABELS} />
          </SelectField>
          {form.invoiceStatus === "issued" ? (
            <InvoiceFields form={form} set={set} />
          ) : (
            <p className="note whole">标记为「待开票」后，可以在这里筛出本月还没开票的单据，攒够一批一起开。</p>
          )}
        </div>
        {doubts.map((doubt) => (
          <Notice key={doubt} tone="warn">
            {doubt}
          </Notice>
        ))}
      </div>
    </SaveDialog>
  );
}

/**
 * Stands outside InvoiceDialog on purpose: a component defined inside it would be a new type on
 * each render, and its inputs would be mounted again and lose the focus. The day is optional, as
 * refuseInvoice lets an empty one pass.
 */
const InvoiceFields = ({ form, set }: { form: Order; set: (fields: Partial<Order>) => void }) => (
  <>
    <DateField
      className="w3"
      label="开票日期"
      optional
      value={form.invoiceDate}
      onChange={(invoiceDate) => set({ invoiceDate })}
    />
    <TextField
      className="w3"
      label="发票号码"
      digits
      placeholder="如 04412345"
      value={form.invoiceNo}
      onChange={(invoiceNo) => set({ invoiceNo })}
    />
    <SelectField
      className="w3"
      label="发票种类"
      value={form.invoiceType}
      onChange={(invoiceType) => set({ invoiceType })}
    >
      <WordOptions words={INVOICE_TYPES} value={form.invoiceType} />
    </SelectField>
    <TextField
      className="w3"
      label="发票抬头"
      hint="一般填客户单位全称，与税号一致"
      value={form.invoiceTitle}
      onChange={(invoiceTitle) => set({ invoiceTitle })}
    />
    <TextField
      className="w3"
      label="纳税人识别号"
      digits
      value={form.invoiceTaxNo}
      onChange={(invoiceTaxNo) => set({ invoiceTaxNo })}
    />
    <NumberField
      className="w3"
      label="开票金额"
      hint="客户只要求开一部分时可以少开"
      money
      value={form.invoiceAmount}
      onChange={(invoiceAmount) => set({ invoiceAmount })}
    />
    <NumberField
      className="w3"
      label="税率（%）"
      placeholder="0"
      value={form.taxRate}
      onChange={(taxRate) => set({ taxRate })}
    />
  </>
);
