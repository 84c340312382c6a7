/*
 * Lets a read expense be corrected in a form and booked once. The draft stays untouched as the
 * baseline: each change merges into the form, and correctedExpense lays the form over the draft,
 * both for keeping what was typed and for booking. What is missing, doubtful or already booked is
 * worked out anew at each render from form, draft and the app's records. While a booking runs and
 * after it succeeded, the fields are locked.
 */
import { useState } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { readAmount } from "../../../core/basics/typedAmount";
import { EXPENSE_CATEGORIES } from "../../../core/vocabulary";
import { WordOptions } from "../../../parts/choiceOptions";
import { type AskCounted, useCountedQuestion } from "../../../parts/useCountedQuestion";
import { useApp } from "../../../state/useApp";
import { AmountField } from "../../../ui/AmountField";
import { DateField } from "../../../ui/DateField";
import { Field } from "../../../ui/Field";
import { SelectField } from "../../../ui/SelectField";
import { TextField } from "../../../ui/TextField";
import type { ExpenseDraft, ReceiptField } from "../../answers/assistantReply";
import { BoldText } from "../../slips/BoldText";
import { Slip } from "../../slips/Slip";
import { Verdict } from "../../slips/Verdict";
import { findBookedBill } from "../../tasks/receipts/bookedBefore";
import { BookingFoot, LackVerdict } from "./BookingFoot";
import { correctedExpense, type ExpenseForm, expenseForm, expenseLacks } from "./expenseForm";
import { fieldMark } from "./fieldMark";
import { keepTyped, useDraftBooking } from "./useDraftBooking";

interface ExpenseDraftCardProps {
  draft: ExpenseDraft;
  /** Checks and books it; answers with nothing when it was refused, having told why. */
  onConfirm: (draft: ExpenseDraft, askCounted: AskCounted) => Promise<string | undefined>;
  /**
   * Without it the foot shows no button to put the draft away.
   */
  onDismiss?: () => void;
}

/**
 * BookingFoot picks by place: 0 before, 1 while running, 2 once booked.
 */
const WORDS = ["确认记账", "正在记账…", "已记账"] as const;

/** An expense that was read from a sentence or a bill, to be corrected and booked. */
export function ExpenseDraftCard({ draft, onConfirm, onDismiss }: ExpenseDraftCardProps) {
  const { accounts, expenses } = useApp();
  const { askCounted, countedQuestion } = useCountedQuestion();
  // The question function is handed on with each booking, so onConfirm can ask; countedQuestion
  // has to stay in the rendered slip for that.
  const booking = useDraftBooking(draft, (corrected) => onConfirm(corrected, askCounted));
  // Read only when the card mounts; a draft passed in later does not reset the form. What was
  // already sent goes before the draft, so that the card shows the corrected values.
  const [form, setForm] = useState(() => expenseForm(booking.sent ?? draft));
  // The merged form is built once and used twice, because form still holds the old values until
  // the next render; keepTyped(correctedExpense(draft, form)) would lose the latest change.
  const change = (part: Partial<ExpenseForm>) => {
    const changed = { ...form, ...part };
    setForm(changed);
    keepTyped(correctedExpense(draft, changed));
  };
  const { isRunning, isBooked } = booking;
  // A booked expense lacks nothing any more, so the marks and the verdict go.
  const lacks = isBooked ? [] : expenseLacks(form, draft.accountId, accounts);
  // Not looked up once booking has begun, or the expense just booked could be found as its own
  // predecessor. The search goes by the draft as read, so corrections in the form do not change
  // its result.
  const bill = isBooked || isRunning ? undefined : findBookedBill(expenses, draft);
  // Used twice: as a warning in the slip, and in front of 确实是另一笔钱 in the dialog of BookingFoot, so
  // it has to end as a full sentence. Without a payee the category stands in.
  const twice =
    bill &&
    `这张票据 ${bill.date} 记过账了：${bill.payee || bill.category} ${formatMoney(bill.amount)} 元（${bill.code}）。${bill.settled ? "" : "那笔还没付：付了钱，到「日常支出」改那一笔。"}`;
  // Taken from the draft and not from booking.sent, as doubts concern the values that were read.
  const first = expenseForm(draft);
  // The label must match the wording of expenseLacks exactly, or the field is never marked as
  // lacking. A doubt lasts while the field holds the value that was read: it goes when the user
  // changes it and comes back when the old value is typed again.
  const mark = (label: string, read: ReceiptField, field: keyof ExpenseForm) =>
    fieldMark(lacks.includes(label), !isBooked && draft.unsure?.includes(read) && form[field] === first[field]);

  // Only an unreadable amount disables the press. Other gaps are named by LackVerdict but leave it
  // working, so onConfirm has to check and explain. The foot lies outside the fieldset and is
  // locked by booking itself.
  return (
    <Slip icon="money" title="支出" detail="店里付出去的钱" state={isBooked ? "over" : undefined}>
      <fieldset className="cells" disabled={isRunning || isBooked}>
        <DateField
          label="日期"
          {...mark("日期", "date", "date")}
          value={form.date}
          onChange={(date) => change({ date })}
        />
        <AmountField
          label="金额（元）"
          {...mark("金额", "amount", "amount")}
          allowNegative={false}
          value={form.amount}
          onChange={(amount) => change({ amount })}
        />
        <SelectField
          label="类别"
          {...mark("类别", "category", "category")}
          value={form.category}
          onChange={(category) => change({ category })}
        >
          <WordOptions words={EXPENSE_CATEGORIES} value={form.category} />
        </SelectField>
        <TextField
          label="收款方"
          {...mark("收款方", "party", "payee")}
          value={form.payee}
          onChange={(payee) => change({ payee })}
        />
        <TextField
          label="发票号"
          placeholder="选填"
          value={form.invoiceNo}
          onChange={(invoiceNo) => change({ invoiceNo })}
        />
        <SelectField
          label="付款状态"
          {...mark("付款状态", "settled", "settled")}
          value={form.settled ? "settled" : "open"}
          onChange={(settled) => change({ settled: settled === "settled" })}
        >
          <option value="settled">已付款</option>
          <option value="open">挂账未付</option>
        </SelectField>
        <TextField
          label="备注"
          className="whole"
          rows={1}
          value={form.remark}
          onChange={(remark) => change({ remark })}
        />
        {form.settled && (
          <Field label="账户" className={lacks.includes("账户") ? "whole lack" : "whole"}>
            <output>{accounts.find(({ id }) => id === draft.accountId)?.name ?? "未指定账户"}</output>
          </Field>
        )}
      </fieldset>
      <LackVerdict lacks={lacks} />
      {draft.note && !isBooked && (
        <p className="slip-note">
          <BoldText text={draft.note} />
        </p>
      )}
      {twice && <Verdict tone="warn">{twice}</Verdict>}
      <BookingFoot
        twice={twice}
        booking={booking}
        words={WORDS}
        disabled={readAmount(form.amount).state === "wrong"}
        onBook={() => void booking.book(correctedExpense(draft, form))}
        onDismiss={onDismiss}
      />
      {countedQuestion}
    </Slip>
  );
}
