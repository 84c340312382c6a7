import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Verdict } from "../../slips/Verdict";

interface LackVerdictProps {
  /** What the draft was short of when it was made; it stays named, but is no longer marked once it is there. */
  missing: readonly string[];
  /** What is missing now. */
  lacks: readonly string[];
}

export function LackVerdict({ missing, lacks }: LackVerdictProps) {
  const named = [...new Set([...missing, ...lacks])];
  return named.length > 0 && <Verdict tone={lacks.length > 0 ? "bad" : undefined}>还差：{named.join("、")}</Verdict>;
}

interface BookingFootProps {
  booking: { isRunning: boolean; isBooked: boolean };
  /** On the button before, while and after the draft is booked. */
  words: readonly [confirm: string, running: string, booked: string];
  disabled: boolean;
  onBook: () => void;
  onDismiss?: () => void;
}

/** The one press that books a draft. */
export function BookingFoot({
  booking: { isRunning, isBooked },
  words,
  disabled,
  onBook,
  onDismiss,
}: BookingFootProps) {
  return (
    <div className="slip-foot">
      <Button
        kind={isBooked ? undefined : "primary"}
        className={isBooked ? "done" : undefined}
        icon="check"
        disabled={disabled || isRunning || isBooked}
        onClick={onFirstPress(onBook)}
      >
        {words[isBooked ? 2 : isRunning ? 1 : 0]}
      </Button>
      <DismissButton onDismiss={onDismiss} disabled={isRunning} />
    </div>
  );
}

export const DismissButton = ({ onDismiss, disabled }: { onDismiss?: () => void; disabled?: boolean }) =>
  onDismiss && (
    <Button kind="ghost" disabled={disabled} onClick={onDismiss}>
      收起草稿
    </Button>
  );
