import { useMemo, useRef } from "react";
import { FIRST_DAY, LAST_DAY } from "../../../core/dates";
import { matchCustomer } from "../../../core/names/searchText";
import { QUOTE_STATUS_LABELS } from "../../../core/vocabulary";
import { useApp } from "../../../state/useApp";
import { Card } from "../../../ui/Card";
import { Field } from "../../../ui/Field";
import { LabelOptions, SelectField } from "../../../ui/SelectField";
import { SuggestInput } from "../../../ui/SuggestInput";
import { LayoutPicker } from "../layouts/LayoutPicker";
import { enterCustomerName } from "./customers";
import type { QuoteForm } from "./quoteForm";
import type { QuoteEditor } from "./useQuoteForm";

const SUGGESTIONS = 12;

type TextField = "title" | "contact" | "phone" | "address" | "followUpNote";

interface CustomerCardProps {
  editor: QuoteEditor;
  /** Tells the user that a price for this quote alone has ended. */
  onPriceEnded: () => void;
}

/** Whom the quote is for, how it looks, and how it is followed up. */
export function CustomerCard({ editor: { form, change }, onPriceEnded }: CustomerCardProps) {
  const { customers } = useApp();
  const active = useMemo(() => customers.filter(({ active, name }) => active && name.trim()), [customers]);
  const set = (fields: Partial<QuoteForm>) => change((current) => ({ ...current, ...fields }));

  // A name in the making passes through other customers: each key works on the form as it was before the first one.
  const typing = useRef({ before: form, after: form });
  const enterName = (name: string) => {
    if (form.hasTemporaryTotal) onPriceEnded();
    const before = form === typing.current.after ? typing.current.before : form;
    const after = enterCustomerName(before, name, customers);
    typing.current = { before, after };
    change(() => after);
  };
  const suggest = () =>
    active
      .filter((customer) => matchCustomer(form.customerName, customer))
      .slice(0, SUGGESTIONS)
      .map(({ name, phone, contact }) => ({ name: name.trim(), detail: [contact, phone].filter(Boolean).join(" · ") }));

  const textInput = (field: TextField, placeholder?: string, type = "text") => (
    <input
      type={type}
      className="input"
      placeholder={placeholder}
      value={form[field]}
      onChange={({ target }) => set({ [field]: target.value })}
    />
  );

  return (
    <Card title="客户与项目">
      <div className="quote-fields">
        <Field tight label="报价标题" hint="显示在报价单最上方，客户一眼知道报的是什么">
          {textInput("title", "如：XX 医院 70 周年纪念册设计印刷")}
        </Field>
        <Field tight label="客户单位 / 姓名">
          <SuggestInput
            label="客户单位 / 姓名"
            toggleLabel="选择客户单位"
            placeholder="如：XX 医院"
            emptyText="没有匹配的客户单位；可以直接输入新名字"
            value={form.customerName}
            onChange={enterName}
            suggest={suggest}
            onPick={({ name }) => enterName(name)}
          />
        </Field>
        <Field tight label="联系人">
          {textInput("contact")}
        </Field>
        <Field tight label="联系电话">
          {textInput("phone", undefined, "tel")}
        </Field>
        <Field tight label="客户地址">
          {textInput("address")}
        </Field>
        <SelectField tight label="报价状态" value={form.status} onChange={(status) => set({ status })}>
          <LabelOptions labels={QUOTE_STATUS_LABELS} />
        </SelectField>
        <Field tight label="下次跟进日期" hint="到点后会在报价列表与首页提醒">
          <input
            type="date"
            className="input"
            min={FIRST_DAY}
            max={LAST_DAY}
            value={form.nextFollowUpAt}
            onChange={({ target }) => set({ nextFollowUpAt: target.value })}
          />
        </Field>
        <Field tight label="跟进备注">
          {textInput("followUpNote", "如：客户说下周答复")}
        </Field>
      </div>
      <LayoutPicker value={form.layout} onChange={(layout) => set({ layout })} />
    </Card>
  );
}
