import type { Order } from "../../../core/records/order";
import { INVOICE_STATUS_LABELS, INVOICE_TYPES, type InvoiceStatus } from "../../../core/vocabulary";
import { AmountList } from "../../../parts/AmountList";
import { WordOptions } from "../../../parts/choiceOptions";
import { SaveFooter } from "../../../parts/SaveFooter";
import type { RecordEditor } from "../../../parts/useRecordEditor";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { DateInput } from "../../../ui/DateInput";
import { Field } from "../../../ui/Field";
import { Modal } from "../../../ui/Modal";
import { NumberInput } from "../../../ui/NumberInput";
import { refuseInvoice } from "./invoiceRegister";

interface InvoiceDialogProps {
  form: Order;
  stored: Order | null;
  editing: RecordEditor<"orders">;
}

/** Notes on an order which invoice it got, or whether it waits for one. */
export function InvoiceDialog({ form, stored, editing }: InvoiceDialogProps) {
  const { markInvoice, toast } = useApp();
  const { change, reread, close } = editing;
  const saving = useSaving();
  const set = (fields: Partial<Order>) => change((current) => ({ ...current, ...fields }));

  const save = async () => {
    const refusal = refuseInvoice(form);
    if (refusal) return toast(refusal, "error");
    if (!(await saving.save(() => markInvoice(form, stored)))) return reread();
    toast(`${form.code} 的开票信息已保存`);
    close();
  };

  return (
    <Modal
      title={`开票登记 · ${form.code}`}
      onClose={saving.isSaving ? () => {} : close}
      footer={<SaveFooter text="保存开票信息" saving={saving} onSave={save} onClose={close} />}
    >
      <div className="stack">
        <AmountList amounts={[["单据应收", form.totalAmount]]} />
        <div className="editor">
          <Field tight className="w3" label="开票状态">
            <select
              className="input"
              value={form.invoiceStatus}
              onChange={(event) => set({ invoiceStatus: event.target.value as InvoiceStatus })}
            >
              {Object.entries(INVOICE_STATUS_LABELS).map(([status, label]) => (
                <option key={status} value={status}>
                  {label}
                </option>
              ))}
            </select>
          </Field>
          {form.invoiceStatus === "issued" ? (
            <InvoiceFields form={form} set={set} />
          ) : (
            <p className="note whole">标记为「待开票」后，可以在这里筛出本月还没开票的单据，攒够一批一起开。</p>
          )}
        </div>
      </div>
    </Modal>
  );
}

const InvoiceFields = ({ form, set }: { form: Order; set: (fields: Partial<Order>) => void }) => (
  <>
    <Field tight className="w3" label="开票日期">
      <DateInput label="开票日期" optional value={form.invoiceDate} onChange={(invoiceDate) => set({ invoiceDate })} />
    </Field>
    <Field tight className="w3" label="发票号码">
      <input
        type="text"
        className="input num"
        placeholder="如 04412345"
        value={form.invoiceNo}
        onChange={(event) => set({ invoiceNo: event.target.value })}
      />
    </Field>
    <Field tight className="w3" label="发票种类">
      <select className="input" value={form.invoiceType} onChange={(event) => set({ invoiceType: event.target.value })}>
        <WordOptions words={INVOICE_TYPES} value={form.invoiceType} />
      </select>
    </Field>
    <Field tight className="w3" label="发票抬头" hint="一般填客户单位全称，与税号一致">
      <input
        type="text"
        className="input"
        value={form.invoiceTitle}
        onChange={(event) => set({ invoiceTitle: event.target.value })}
      />
    </Field>
    <Field tight className="w3" label="纳税人识别号">
      <input
        type="text"
        className="input num"
        value={form.invoiceTaxNo}
        onChange={(event) => set({ invoiceTaxNo: event.target.value })}
      />
    </Field>
    <Field tight className="w3" label="开票金额" hint="客户只要求开一部分时可以少开">
      <NumberInput
        label="开票金额"
        className="money"
        value={form.invoiceAmount}
        onChange={(invoiceAmount) => set({ invoiceAmount })}
      />
    </Field>
    <Field tight className="w3" label="税率（%）">
      <NumberInput label="税率（%）" placeholder="0" value={form.taxRate} onChange={(taxRate) => set({ taxRate })} />
    </Field>
  </>
);
