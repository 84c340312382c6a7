import { useState } from "react";
import { addDays, isSoundDay, LAST_DAY, todayDate, wrongDayText } from "../../../core/basics/dates";
import type { Quote } from "../../../core/records/quote";
import { SaveDialog } from "../../../parts/SaveDialog";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Field } from "../../../ui/Field";
import { TextField } from "../../../ui/TextField";

const DAYS = [3, 7, 15, 30];
const USUAL_DAYS = 7;

/** Notes that the customer was asked, and when to ask again. */
export function FollowUpDialog({ quote, onClose }: { quote: Quote; onClose: () => void }) {
  const { markQuoteFollowUp, canWrite, writeBlockReason, toast } = useApp();
  const saving = useSaving();
  const [next, setNext] = useState(() => addDays(todayDate(), USUAL_DAYS));
  const [note, setNote] = useState("");
  // A box with half a date in it has no value either, and reminders must not end by a slip.
  const [isHalfTyped, setHalfTyped] = useState(false);
  const today = todayDate();
  const isWrong = isHalfTyped || (next !== "" && !isSoundDay(next));
  const fault = isWrong ? wrongDayText("下次跟进日期") : next !== "" && next < today && "下次跟进日期不能早于今天";
  const { customerName, contact, title, followUpNote } = quote;

  const record = async (date: string) => {
    const isRecorded = await saving.save(() => markQuoteFollowUp(quote.id, date, note));
    if (!isRecorded) return;
    toast(date ? `已记录跟进，下次提醒 ${date}` : "已记录跟进，不再提醒");
    onClose();
  };
  const choose = (date: string) => {
    setNext(date);
    setHalfTyped(false);
  };

  return (
    <SaveDialog
      title={`完成跟进 · ${quote.code}`}
      size="narrow"
      saveText="保存跟进"
      saving={saving}
      isBlocked={Boolean(fault)}
      blockReason={fault || undefined}
      otherWay={
        <Button
          disabled={saving.isSaving || !canWrite}
          title={writeBlockReason || undefined}
          onClick={() => record("")}
        >
          不再跟进
        </Button>
      }
      onSave={() => record(next)}
      onClose={onClose}
    >
      <div className="stack quote-follow-up">
        <dl>
          <dt>客户</dt>
          <dd>{[customerName || "未填客户", contact].filter(Boolean).join(" · ")}</dd>
          <dt>报价标题</dt>
          <dd>{title || "-"}</dd>
          {followUpNote && (
            <>
              <dt>上次跟进备注</dt>
              <dd>{followUpNote}</dd>
            </>
          )}
        </dl>
        <Field label="下次跟进日期" hint="留空或点「不再跟进」即取消提醒" error={fault || undefined}>
          <input
            type="date"
            className="input"
            min={today}
            max={LAST_DAY}
            value={next}
            onChange={({ target }) => setNext(target.value)}
            onInput={({ currentTarget }) => setHalfTyped(currentTarget.validity.badInput)}
            onBlur={({ target }) => setHalfTyped(target.validity.badInput)}
          />
        </Field>
        <div className="choices">
          {DAYS.map((days) => {
            const date = addDays(today, days);
            return (
              <button
                key={days}
                type="button"
                className={date === next ? "choice active" : "choice"}
                aria-pressed={date === next}
                onClick={() => choose(date)}
              >
                {days} 天后
              </button>
            );
          })}
        </div>
        <TextField
          label="本次跟进备注"
          rows={3}
          placeholder="如：已电话联系，客户说下周给答复"
          value={note}
          onChange={setNote}
        />
      </div>
    </SaveDialog>
  );
}
