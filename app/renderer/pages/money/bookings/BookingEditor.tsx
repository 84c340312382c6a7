import type { ReactNode } from "react";
import { nowDateTime } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { formatMoney } from "../../../core/basics/numbers";
import { type Booking, type BookingContext, isNextBooking } from "../../../core/bookings";
import { type DayBounds, tellUnlisted } from "../../../core/periods";
import { WordOptions } from "../../../parts/choiceOptions";
import { SaveDialog } from "../../../parts/SaveDialog";
import { useCountedQuestion } from "../../../parts/useCountedQuestion";
import { useDayBreak } from "../../../parts/useDayBreak";
import { type RecordEditor, useRecordSaving } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { AmountField } from "../../../ui/AmountField";
import { DateField } from "../../../ui/DateField";
import { Notice } from "../../../ui/Notice";
import { SelectField } from "../../../ui/SelectField";
import { useAmountText } from "../useAmountText";
import { doubtTwice } from "./bookingDoubts";
import { useDocumentCode } from "./useDocumentCode";

const PREFIXES = { expenses: { id: "exp", code: "ZC" }, incomes: { id: "inc", code: "SR" } } as const;

interface BookingEditorProps<Item extends Booking> {
  editor: RecordEditor<Item>;
  /** The days that the page lists. */
  bounds: DayBounds;
  words: {
    /** "支出" or "收入". */
    kind: string;
    /** The title over a new one. */
    add: string;
    category: string;
    /** What has become of a new one. */
    booked: string;
    amountHint?: string;
  };
  page: keyof typeof PREFIXES;
  categories: readonly string[];
  finish: (form: Item, context: BookingContext) => { booking: Item } | { refusal: string };
  /** What makes a new one look like money that is booked elsewhere. */
  doubt: (form: Item) => string[];
  onSave: (booking: Item, stored: Item | null) => Promise<unknown>;
  /** The fields after the amount. */
  children: ReactNode;
}

/** The dialog of an expense or of another income. */
export function BookingEditor<Item extends Booking>(props: BookingEditorProps<Item>) {
  const { editor, bounds, words, page, categories, finish, doubt, onSave, children } = props;
  const app = useApp();
  const { accounts, currentUser, latest } = app;
  const { form, stored } = editor;
  const doubts = stored ? [] : [...doubtTwice(form, app[page]), ...doubt(form)];
  const set = (fields: Partial<Booking>) => editor.change((current) => ({ ...current, ...fields }));
  /** The dialog stayed open after a lost answer, and the next booking was typed over the one that had arrived. */
  const isNext = () => {
    const known = stored ? undefined : latest(page, form.id);
    return known !== undefined && isNextBooking(known, form);
  };
  const { saving, saveRecord } = useRecordSaving({ ...editor, reread: () => isNext() || editor.reread() });
  const { withCounted, countedQuestion } = useCountedQuestion();
  const withCode = useDocumentCode(PREFIXES[page].code);
  const amount = useAmountText(form.amount, (value) => set({ amount: value }));
  useDayBreak(form.date, !stored && form.amount === 0, (date) => set({ date }));

  const save = async () => {
    const finished = finish(form, { accounts, currentUser });
    if ("refusal" in finished) return saving.refuse(finished.refusal);
    const id = isNext() ? newId(PREFIXES[page].id) : form.id;
    set({ id });
    // The drawer may have been counted while the form was open.
    const booking = stored ? finished.booking : { ...finished.booking, id, createdAt: nowDateTime() };
    const done = booking.code
      ? `${words.kind}已更新`
      : `${words.kind}「${booking.category} ${formatMoney(booking.amount)}」${words.booked}`;
    await saveRecord(
      () => withCounted(stored, booking, async (record) => onSave(await withCode(record), stored)),
      done + tellUnlisted(bounds, booking.date),
    );
  };

  return (
    <SaveDialog
      title={form.code ? `编辑${words.kind} · ${form.code}` : words.add}
      saving={saving}
      saveText={doubts.length > 0 ? "仍要保存" : undefined}
      onSave={save}
      onClose={editor.close}
    >
      <div className="editor">
        <DateField label="日期" value={form.date} onChange={(date) => set({ date })} />
        <AmountField
          autoFocus
          label="金额"
          hint={words.amountHint}
          field={`${page}-amount`}
          allowNegative={false}
          value={amount.text}
          onChange={amount.setText}
        />
        {/* After the amount, where the cursor starts: or small change would pass as rent, which stands first. */}
        <SelectField label={words.category} value={form.category} onChange={(category) => set({ category })}>
          <WordOptions words={categories} value={form.category} />
        </SelectField>
        {children}
        {doubts.map((told) => (
          <div key={told} className="whole">
            <Notice tone="warn">{told}</Notice>
          </div>
        ))}
      </div>
      {countedQuestion}
    </SaveDialog>
  );
}
