import { type PeriodChoice, type PeriodKey, periodOptions } from "../../core/periods";
import { SegmentedControl } from "../../ui/SegmentedControl";
import { DaySpan } from "./DaySpan";

interface PeriodPickerProps {
  periods: readonly PeriodKey[];
  choice: PeriodChoice;
  onChange: (change: Partial<PeriodChoice>) => void;
}

/** The period that a list shows, with boxes for the days of a custom one. */
export function PeriodPicker({ periods, choice, onChange }: PeriodPickerProps) {
  return (
    <>
      <SegmentedControl
        value={choice.period}
        options={periodOptions(...periods)}
        onChange={(period) => onChange({ period })}
      />
      {choice.period === "custom" && <DaySpan optional days={choice} onChange={onChange} />}
    </>
  );
}
