import { type PeriodChoice, type PeriodKey, periodOptions } from "../../core/periods";
import { DateInput } from "../../ui/DateInput";
import { SegmentedControl } from "../../ui/SegmentedControl";

interface PeriodPickerProps {
  periods: readonly PeriodKey[];
  choice: PeriodChoice;
  onChange: (change: Partial<PeriodChoice>) => void;
}

/** The period that a list shows, with boxes for the days of a custom one. */
export function PeriodPicker({ periods, choice, onChange }: PeriodPickerProps) {
  const dayBox = (label: string, end: "from" | "to") => (
    <DateInput optional label={label} value={choice[end]} onChange={(day) => onChange({ [end]: day })} />
  );
  return (
    <>
      <SegmentedControl
        value={choice.period}
        options={periodOptions(...periods)}
        onChange={(period) => onChange({ period })}
      />
      {choice.period === "custom" && (
        <>
          {dayBox("开始日期", "from")}至{dayBox("结束日期", "to")}
        </>
      )}
    </>
  );
}
