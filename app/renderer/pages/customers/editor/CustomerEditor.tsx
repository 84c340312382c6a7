import { useState } from "react";
import { newId } from "../../../core/basics/ids";
import { discountLabel } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { adviseNamesake } from "../../../core/customers";
import { rateDoubt } from "../../../core/discountRates";
import { restorePrepaidCustomers } from "../../../core/orderCustomers";
import type { Customer } from "../../../core/records/customer";
import { DEFAULT_CREDIT_DAYS } from "../../../core/statistics";
import { CUSTOMER_LEVEL_LABELS, CUSTOMER_LEVELS } from "../../../core/vocabulary";
import { SaveDialog } from "../../../parts/SaveDialog";
import { useEndWithRight } from "../../../parts/useEndWithRight";
import { type RecordEditor, useRecordSaving } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Field } from "../../../ui/Field";
import { NumberField } from "../../../ui/NumberField";
import { SelectField } from "../../../ui/SelectField";
import { SuggestInput } from "../../../ui/SuggestInput";
import { Switch } from "../../../ui/Switch";
import { TextField } from "../../../ui/TextField";
import { addTags, type CustomerForm, finishCustomer, readCreditDays } from "../customerForm";
import { groupsOf } from "../customerList";
import "../customers.css";
import { ContactsField } from "./ContactsField";
import { PricesField } from "./PricesField";
import { TagsField } from "./TagsField";

const USUAL_GROUPS = ["普通", "协议", "月结"];

type FormProps = Pick<RecordEditor<Customer, CustomerForm>, "form" | "set">;

/** A customer with its people, tags and prices. */
export function CustomerEditor({ editor }: { editor: RecordEditor<Customer, CustomerForm> }) {
  const { can, customers, prepays, orders, latest, saveCustomer, relinkOrdersToCustomer } = useApp();
  const { form, stored, set } = editor;
  useEndWithRight(can("manageCustomers"), editor.close);
  /** The dialog stayed open after a lost answer, and the next customer was typed over the one that had arrived. */
  const isNext = () => {
    const known = stored ? undefined : latest("customers", form.id);
    return known !== undefined && trimmed(known.name) !== trimmed(form.name);
  };
  const { saving, saveRecord } = useRecordSaving({ ...editor, reread: () => isNext() || editor.reread() });
  const [newTags, setNewTags] = useState("");
  const [opened] = useState(form);

  const save = async () => {
    // A tag that was typed is meant, also without Enter.
    const gone = stored ? [] : restorePrepaidCustomers(prepays, orders, customers);
    // Whoever was deleted with money on their balance comes back to it, and not beside it.
    const returning = gone.find(({ name }) => name === trimmed(form.name));
    // Another name may have been typed since a first try for one of them.
    const isOthers = isNext() || gone.some(({ id }) => id === form.id);
    const id = returning?.id ?? (isOthers ? newId("cus") : form.id);
    set({ id });
    const finished = finishCustomer({ ...form, id, tags: addTags(form.tags, newTags) }, stored);
    if ("refusal" in finished) return saving.refuse(finished.refusal);
    const { customer } = finished;
    const work = async () => {
      const saved = await saveCustomer(customer, stored);
      // Orders that were opened before for the typed name stay the customer's under another one, too.
      if (!stored) await relinkOrdersToCustomer([], customer.id);
      return saved;
    };
    const prepaid = returning ? "，删除以前的预存还在" : "";
    await saveRecord(work, `客户「${customer.name}」已保存${prepaid}${adviseNamesake(customer, customers)}`);
  };

  return (
    <SaveDialog
      title={stored ? "编辑客户" : "新增客户"}
      size="wide"
      hasWork={form.tags !== opened.tags}
      onClose={editor.close}
      saving={saving}
      onSave={save}
    >
      <div className="editor customer-editor">
        <WhoFields form={form} set={set} newTags={newTags} setNewTags={setNewTags} />
        <hr />
        {can("viewProfit") && (
          <>
            <CreditFields form={form} set={set} />
            <hr />
          </>
        )}
        <InvoiceFields form={form} set={set} />
      </div>
    </SaveDialog>
  );
}

interface WhoFieldsProps extends FormProps {
  newTags: string;
  setNewTags: (typed: string) => void;
}

function WhoFields({ form, set, newTags, setNewTags }: WhoFieldsProps) {
  const { customers } = useApp();
  return (
    <>
      <TextField
        tight
        className="w4"
        label="客户名称"
        hint="与单据上的客户单位保持一致，才能自动关联历史单据"
        field="customers-name"
        placeholder="如：江城市政工程设计有限公司"
        value={form.name}
        onChange={(name) => set({ name })}
      />
      <SelectField tight label="客户等级" value={form.level} onChange={(level) => set({ level })}>
        {CUSTOMER_LEVELS.map((level) => (
          <option key={level} value={level}>
            {CUSTOMER_LEVEL_LABELS[level]}
          </option>
        ))}
      </SelectField>
      <TextField
        tight
        className="w3"
        label="联系人"
        hint="主联系人：对账单与单据优先用它"
        value={form.contact}
        onChange={(contact) => set({ contact })}
      />
      <TextField
        className="w3"
        label="联系电话"
        tight
        type="tel"
        digits
        field="customers-phone"
        value={form.phone}
        onChange={(phone) => set({ phone })}
      />
      <ContactsField contacts={form.contacts} onChange={(contacts) => set({ contacts })} />
      <Field className="w3" label="分组" hint="单选；建议 普通 / 协议 / 月结，也可自填，列表可按分组筛">
        <SuggestInput
          label="分组"
          placeholder="如：月结"
          value={form.group}
          onChange={(group) => set({ group })}
          suggest={() => [...new Set([...USUAL_GROUPS, ...groupsOf(customers)])].map((name) => ({ name }))}
          shape={{ width: 180 }}
        />
      </Field>
      <TagsField tags={form.tags} onChange={(tags) => set({ tags })} typed={newTags} onType={setNewTags} />
    </>
  );
}

function CreditFields({ form, set }: FormProps) {
  // An emptied rate is the full price.
  const rate = form.discountRate || 100;
  const doubt = rateDoubt(rate);
  return (
    <>
      <NumberField
        tight
        label="协议折扣率（%）"
        hint={doubt ? undefined : `${discountLabel(rate)}，开单时自动带出`}
        error={doubt}
        placeholder="100"
        allowNegative={false}
        value={form.discountRate ?? 100}
        onChange={(typed) => set({ discountRate: Math.min(typed, 100) })}
      />
      <NumberField
        tight
        label="信用额度"
        hint="0 表示不限额度"
        allowNegative={false}
        value={form.creditLimit}
        onChange={(creditLimit) => set({ creditLimit })}
      />
      <NumberField
        tight
        label="账期（天）"
        hint="超过这个天数未结即视为逾期"
        decimals={0}
        allowNegative={false}
        value={form.creditDays ?? DEFAULT_CREDIT_DAYS}
        onChange={(typed) => set({ creditDays: readCreditDays(typed) })}
      />
      <Field
        tight
        className="whole"
        label="挂账客户"
        hint="打开后，开单时默认推荐「记账并保存」；不再靠「月结」分组或赊销标签去猜"
      >
        <Switch
          label={form.creditCustomer ? "是挂账客户" : "不是挂账客户"}
          checked={form.creditCustomer === true}
          onChange={(creditCustomer) => set({ creditCustomer })}
        />
      </Field>
      <PricesField prices={form.prices} discountRate={rate} onChange={(prices) => set({ prices })} />
    </>
  );
}

const InvoiceFields = ({ form, set }: FormProps) => (
  <>
    <TextField
      className="w3"
      label="开票抬头"
      value={form.invoiceTitle}
      onChange={(invoiceTitle) => set({ invoiceTitle })}
    />
    <TextField className="w3" label="纳税人识别号" digits value={form.taxNo} onChange={(taxNo) => set({ taxNo })} />
    <TextField className="w3" label="地址" value={form.address} onChange={(address) => set({ address })} />
    <TextField className="w3" label="备注" rows={1} value={form.remark} onChange={(remark) => set({ remark })} />
    <label className="check whole">
      <input type="checkbox" checked={form.active} onChange={(event) => set({ active: event.target.checked })} />
      启用（停用后开单时不再推荐该客户）
    </label>
  </>
);
