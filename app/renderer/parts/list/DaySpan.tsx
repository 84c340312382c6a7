import { todayDate } from "../../core/basics/dates";
import { type DayBounds, lastMonth } from "../../core/periods";
import { Button } from "../../ui/Button";
import { DateInput } from "../../ui/DateInput";

interface DaySpanProps {
  days: DayBounds;
  onChange: (change: Partial<DayBounds>) => void;
  /** What the days are for, where a page has several such choices: only screen readers say it. */
  of?: string;
  /** An emptied day leaves its side open. */
  optional?: boolean;
}

/** A first and a last day to choose, or those of last month at once. */
export const DaySpan = ({ days: { from, to }, onChange, of = "", optional }: DaySpanProps) => (
  <span className="span">
    <DateInput label={`${of}开始日期`} optional={optional} value={from} onChange={(day) => onChange({ from: day })} />
    <i>至</i>
    <DateInput label={`${of}结束日期`} optional={optional} value={to} onChange={(day) => onChange({ to: day })} />
    <Button kind="link" aria-label={`${of}上月`} onClick={() => onChange(lastMonth(todayDate()))}>
      上月
    </Button>
  </span>
);
