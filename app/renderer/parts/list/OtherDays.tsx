import type { PeriodChoice } from "../../core/periods";
import { Button } from "../../ui/Button";

interface OtherDaysProps {
  /** How many records outside the chosen days the other filters would leave. */
  count: number;
  unit: string;
  filter: (change: Pick<PeriodChoice, "period">) => void;
}

/** Stands under an empty list: on the first of a month, all work so far lies in another one. */
export const OtherDays = ({ count, unit, filter }: OtherDaysProps) =>
  count > 0 && (
    <Button onClick={() => filter({ period: "all" })}>{`其他日期里有 ${count} ${unit}，显示全部日期`}</Button>
  );
