import { useState } from "react";
import { Button } from "../../../ui/Button";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { onFirstPress } from "../../../ui/firstPress";
import { Verdict } from "../../slips/Verdict";

/** What is missing now, whatever the draft was short of when it was made. */
export const LackVerdict = ({ lacks }: { lacks: readonly string[] }) =>
  lacks.length > 0 && <Verdict tone="bad">还差：{lacks.join("、")}</Verdict>;

interface BookingFootProps {
  booking: { isRunning: boolean; isBooked: boolean };
  /** On the button before, while and after the draft is booked. */
  words: readonly [confirm: string, running: string, booked: string];
  disabled: boolean;
  /** That the same money was booked before, and on what: the press asks about it first. */
  twice?: string;
  onBook: () => void;
  onDismiss?: () => void;
}

/** The one press that books a draft. */
export function BookingFoot({
  booking: { isRunning, isBooked },
  words,
  disabled,
  twice,
  onBook,
  onDismiss,
}: BookingFootProps) {
  const [isAsking, setAsking] = useState(false);
  const answer = () => {
    setAsking(false);
    onBook();
  };
  return (
    <div className="slip-foot">
      <Button
        kind={isBooked ? undefined : "primary"}
        className={isBooked ? "done" : undefined}
        icon="check"
        disabled={disabled || isRunning || isBooked}
        onClick={onFirstPress(() => (twice ? setAsking(true) : onBook()))}
      >
        {words[isBooked ? 2 : isRunning ? 1 : 0]}
      </Button>
      <DismissButton onDismiss={onDismiss} disabled={isRunning} />
      {isAsking && twice && (
        <ConfirmDialog
          title="这笔钱记过了"
          message={`${twice}确实是另一笔钱，才再记一次。`}
          confirmText="再记一次"
          onConfirm={answer}
          onCancel={() => setAsking(false)}
        />
      )}
    </div>
  );
}

export const DismissButton = ({ onDismiss, disabled }: { onDismiss?: () => void; disabled?: boolean }) =>
  onDismiss && (
    <Button kind="ghost" disabled={disabled} onClick={onDismiss}>
      收起草稿
    </Button>
  );
