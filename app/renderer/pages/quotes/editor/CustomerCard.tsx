import { useEffect, useMemo, useRef } from "react";
import { readsPhones, unseenPhone } from "../../../core/figureRights";
import { customersFor } from "../../../core/latestVisitors";
import { matchCustomer } from "../../../core/names/searchText";
import { QUOTE_STATUS_LABELS } from "../../../core/vocabulary";
import { CustomerPhoneField } from "../../../parts/CustomerPhoneField";
import { useTypedName } from "../../../parts/useTypedName";
import { useApp } from "../../../state/useApp";
import { Card } from "../../../ui/Card";
import { DateField } from "../../../ui/DateField";
import { Field } from "../../../ui/Field";
import { LabelOptions, SelectField } from "../../../ui/SelectField";
import { SuggestInput } from "../../../ui/SuggestInput";
import { TextField } from "../../../ui/TextField";
import { LayoutPicker } from "../layouts/LayoutPicker";
import { enterCustomerName } from "./customers";
import type { QuoteForm } from "./quoteForm";
import type { QuoteEditor } from "./useQuoteForm";

const SUGGESTIONS = 12;

interface CustomerCardProps {
  editor: QuoteEditor;
  /** One of the offered customers was chosen, or taken by Enter as the one that the list marks. */
  onPicked: (customerId: string | undefined, isAssumed: boolean) => void;
  onNameLeft: () => void;
}

/** Whom the quote is for, how it looks, and how it is followed up. */
export function CustomerCard({ editor: { form, change }, onPicked, onNameLeft }: CustomerCardProps) {
  const { customers, orders, products, can } = useApp();
  const hidesPhones = !readsPhones(can);
  const active = useMemo(() => customers.filter(({ active, name }) => active && name.trim()), [customers]);
  const set = (fields: Partial<QuoteForm>) => change((current) => ({ ...current, ...fields }));

  const fields = useRef<HTMLDivElement>(null);
  const newQuoteId = form.stored ? undefined : form.quoteId;
  // A new quote is typed from its title on.
  useEffect(() => {
    if (newQuoteId) fields.current?.querySelector("input")?.focus();
  }, [newQuoteId]);

  const typeName = useTypedName(form, change);
  const enterName = (name: string, chosen?: string) => {
    typeName((before) => enterCustomerName(before, name, { customers, products, hidesPhones }, chosen));
  };
  const suggest = () =>
    customersFor(form.customerName, active, orders)
      .filter((customer) => matchCustomer(form.customerName, customer))
      .slice(0, SUGGESTIONS)
      .map(({ id, name, phone, contact }) => ({
        id,
        name: name.trim(),
        detail: [contact, !hidesPhones && phone].filter(Boolean).join(" · "),
      }));

  return (
    <Card title="客户与项目">
      <div className="quote-fields" ref={fields}>
        <TextField
          tight
          label="报价标题"
          hint="显示在报价单最上方，客户一眼知道报的是什么"
          placeholder="如：XX 医院 70 周年纪念册设计印刷"
          value={form.title}
          onChange={(title) => set({ title })}
        />
        <Field tight label="客户单位 / 姓名">
          <SuggestInput
            label="客户单位 / 姓名"
            toggleLabel="选择客户单位"
            placeholder="如：XX 医院"
            emptyText="没有匹配的客户单位；可以直接输入新名字"
            value={form.customerName}
            onChange={(name) => enterName(name)}
            suggest={suggest}
            onPick={({ name, id }, isAssumed) => {
              onPicked(id, isAssumed);
              enterName(name, id);
            }}
            onLeave={onNameLeft}
          />
        </Field>
        <TextField tight label="联系人" value={form.contact} onChange={(contact) => set({ contact })} />
        <CustomerPhoneField
          value={form.phone}
          unseen={unseenPhone(form.stored, form.customerId)}
          onChange={(phone) => set({ phone })}
        />
        <TextField tight label="客户地址" value={form.address} onChange={(address) => set({ address })} />
        <SelectField tight label="报价状态" value={form.status} onChange={(status) => set({ status })}>
          <LabelOptions labels={QUOTE_STATUS_LABELS} />
        </SelectField>
        <DateField
          tight
          optional
          label="下次跟进日期"
          hint="到点后会在报价列表与首页提醒"
          value={form.nextFollowUpAt}
          onChange={(nextFollowUpAt) => set({ nextFollowUpAt })}
        />
        <TextField
          tight
          label="跟进备注"
          placeholder="如：客户说下周答复"
          value={form.followUpNote}
          onChange={(followUpNote) => set({ followUpNote })}
        />
      </div>
      <LayoutPicker value={form.layout} onChange={(layout) => set({ layout })} />
    </Card>
  );
}
