/*
 * Draws the card of an order that holds the customer, the contact and the job to be made. It keeps
 * no form state of its own: values come from `entry.form`, and edits go back through `change`.
 * Plain fields are merged in as typed, while the customer name and the contact pass through
 * functions that work on the whole form with the known records. The card's head has one place for
 * a note, which goes first to a word about another owner and otherwise to the customer's credit.
 */
import { useMemo } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { readsPhones, unseenPhone, withoutPhones } from "../../../core/figureRights";
import { CustomerPhoneField } from "../../../parts/CustomerPhoneField";
import { type CreditRights, readsCredit } from "../../../parts/ownFigures";
import { useTypedName } from "../../../parts/useTypedName";
import { useApp } from "../../../state/useApp";
import { Card } from "../../../ui/Card";
import { Field } from "../../../ui/Field";
import { SuggestInput } from "../../../ui/SuggestInput";
import { TextField } from "../../../ui/TextField";
import {
  type CreditState,
  chooseContact,
  contactsOf,
  enterContact,
  enterCustomerName,
  suggestContacts,
  suggestCustomers,
  tellOtherOwner,
} from "./customers";
import type { OrderForm } from "./orderForm";
import type { OrderEntry } from "./useOrderEntry";

/**
 * With five contacts the hint names four and ends in "…"; with exactly four it names them all and
 * adds nothing.
 */
const NAMED_CONTACTS = 4;

interface CustomerCardProps {
  entry: OrderEntry;
  /** One of the offered customers was chosen, or taken by Enter as the one that the list marks. */
  onPicked: (customerId: string | undefined, isAssumed: boolean) => void;
  /**
   * Runs when the box of the customer's name is left; the card itself changes nothing then.
   */
  onNameLeft: () => void;
}

/** Who orders, and what is to be made. */
export function CustomerCard({ entry, onPicked, onNameLeft }: CustomerCardProps) {
  const { customers, orders, products, prepays, can } = useApp();
  const { form, change, customer, figures, creditAfter } = entry;
  const hidesPhones = !readsPhones(can);
  // One bundle for suggesting customers, entering a name and entering a contact, so that all three
  // work from the same records and the same right to phones.
  const known = { customers, orders, products, prepays, hidesPhones };
  const { customerName, stored } = form;

  // Phones are taken out of the customer's record before the contacts are made from it, so whoever
  // may not read them gets none from there. Without a matching customer the name and the orders
  // have to do.
  const contacts = useMemo(
    () => contactsOf(customerName, customer && hidesPhones ? withoutPhones(customer) : customer, orders),
    [customerName, customer, hidesPhones, orders],
  );
  const credit = creditAfter(figures.unpaidAmount);
  // Lays the fields over the form that `change` hands in, not over the `form` of this render;
  // otherwise a change made in between would be undone.
  const set = (fields: Partial<OrderForm>) => change((current) => ({ ...current, ...fields }));

  // Typing passes the name alone. Picking from the list adds the customer's id as `chosen`, so the
  // choice does not rest on the name.
  const typeName = useTypedName(form, change);
  const enterName = (name: string, chosen?: string) =>
    typeName((before) => enterCustomerName(before, name, known, chosen));

  return (
    <Card
      title="客户与制作信息"
      note={tellOtherOwner(form, customers) || (credit && <CreditNote {...credit} tells={readsCredit({ can })} />)}
    >
      <div className="order-fields">
        <Field tight label="客户单位" hint={customer?.group && `客户分组：${customer.group}`}>
          <SuggestInput
            label="客户单位"
            toggleLabel="选择客户单位"
            placeholder="留空为散客，可输拼音首字母"
            maxLength={200}
            emptyText="没有匹配的客户单位；可以直接输入新名字"
            focusKey={stored ? undefined : form.orderId}
            value={customerName}
            onChange={(name) => enterName(name)}
            suggest={() => suggestCustomers(customerName, known)}
            onPick={({ name, id }, isAssumed) => {
              // The parent hears of the pick first, before the name is entered here. An assumed
              // pick is entered just like a clicked one; only the parent is told the difference.
              onPicked(id, isAssumed);
              enterName(name, id);
            }}
            onLeave={onNameLeft}
          />
        </Field>
        <CustomerPhoneField
          value={form.customerPhone}
          unseen={unseenPhone(stored, form.customerId)}
          onChange={(customerPhone) => set({ customerPhone })}
        />
        <Field tight label="本单联络" hint={contacts.length > 0 ? `这个单位来过：${nameSome(contacts)}` : undefined}>
          <SuggestInput
            label="本单联络"
            toggleLabel="选择联络人"
            placeholder="谁来的写谁（会记进该单位名单）"
            emptyText={
              contacts.length > 0 ? "没有匹配的联络人" : "这个单位还没有联络人记录：直接输入名字，保存后就记进名单"
            }
            value={form.contact}
            onChange={(contact) => set({ contact })}
            suggest={() => suggestContacts(form.contact, contacts)}
            onPick={(contact) => change((current) => chooseContact(current, contact, customer))}
            onLeave={() => change((current) => enterContact(current, contacts, known))}
          />
        </Field>
        <TextField
          tight
          label="项目名称"
          placeholder="可以写全一点，如：XX 公司 2026 年度画册设计与印刷"
          value={form.projectName}
          onChange={(projectName) => set({ projectName })}
        />
        <TextField
          tight
          label="制作任务"
          field="new-taskName"
          value={form.taskName}
          onChange={(taskName) => set({ taskName })}
        />
        <TextField tight label="交付时间" value={form.deliveryAt} onChange={(deliveryAt) => set({ deliveryAt })} />
        <TextField
          tight
          label="制作要求"
          rows={1}
          placeholder="如：双面彩印、覆膜、骑马钉、按样张颜色"
          value={form.requirement}
          onChange={(requirement) => set({ requirement })}
        />
      </div>
    </Card>
  );
}

const nameSome = (contacts: readonly { name: string }[]) => {
  // Takes them from the front, so the order of `contactsOf` decides who is named.
  const names = contacts.slice(0, NAMED_CONTACTS).map(({ name }) => name);
  return names.join("、") + (contacts.length > NAMED_CONTACTS ? "…" : "");
};

/** In the card's head, so that nothing moves when it appears. */
function CreditNote({ owes, unpaid, total, limit, days, isOver, tells }: CreditState & { tells: CreditRights }) {
  // Without the right to see debts nothing shows until the limit is exceeded; then the bare
  // warning appears, with no figures.
  if (!tells.debt && !isOver) return null;
  const sum = `原有未结 ${formatMoney(owes)} + 本单未结 ${formatMoney(unpaid)} = ${formatMoney(total)}`;
  // The limit needs a right of its own, and shows only as part of the figures, so the right to
  // debts is needed as well.
  const allowed = tells.limit ? `，额度 ${formatMoney(limit)} 元（账期 ${days} 天）` : "";
  const figures = tells.debt ? `：${sum}${allowed}` : "";
  // The second wording is reached only with the right to debts, so it has its figures. It speaks
  // of a credit limit only to those who may see that limit.
  const text = isOver
    ? `该客户已超出信用额度${figures}。记为欠款时会再确认一次。`
    : `${tells.limit ? "信用额度" : "客户未结"}${figures}。`;
  return (
    <span className={isOver ? "warn" : undefined} title={text}>
      {text}
    </span>
  );
}
