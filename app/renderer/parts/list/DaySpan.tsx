import type { DayBounds } from "../../core/periods";
import { DateInput } from "../../ui/DateInput";

interface DaySpanProps {
  days: DayBounds;
  onChange: (change: Partial<DayBounds>) => void;
}

/** The boxes of `useDaySpan`. */
export const DaySpan = ({ days: { from, to }, onChange }: DaySpanProps) => (
  <span className="span">
    <DateInput label="开始日期" optional value={from} onChange={(day) => onChange({ from: day })} />
    <i>至</i>
    <DateInput label="结束日期" optional value={to} onChange={(day) => onChange({ to: day })} />
  </span>
);
