/*
 * Asks the user for what a task still needs and sends the answers back. Typed values and skipped
 * slots are kept here by slot key, while each field only reports its changes upward. Sending swaps
 * the form for a status line without unmounting the component, so a refused or failed send can
 * show the form again with its contents. A coarse clock drives the minutes left and locks the form
 * once the request has expired.
 */
import { useEffect, useState } from "react";
import type { ClarifyAnswer, ClarifyRequest } from "../../../cloud/ai/harnessAnswers";
import { Button } from "../../../ui/Button";
import { Icon } from "../../../ui/icons/Icon";
import { Slip } from "../../slips/Slip";
import { renderBlockTitle } from "../blocks/BlockTitle";
import { ClarifySlotField } from "./ClarifySlotField";
import { buildClarifyAnswer, clarifyMinutesLeft, isClarifyExpired, isSlotSettled, startValues } from "./clarifyAnswer";

interface ClarifyFormProps {
  request: ClarifyRequest;
  disabled: boolean;
  /** Answering "refill" says that the service did not take it: the form comes back with all that was filled in. */
  onSubmit: (answer: ClarifyAnswer) => unknown;
}

const LOOK_EVERY_MS = 30_000;

/** The present moment, looked up now and then until the given one has come. */
function useMoment(last?: number): number {
  const [now, setNow] = useState(Date.now);
  // Turns false at the first tick at or after `last`; the effect then cleans up its timer. Without
  // a `last`, no timer is started at all.
  const isRunning = last !== undefined && now < last;
  useEffect(() => {
    if (!isRunning) return;
    const timer = setInterval(() => setNow(Date.now()), LOOK_EVERY_MS);
    return () => clearInterval(timer);
  }, [isRunning]);
  return now;
}

/** What a task has to know before it can go on. */
export function ClarifyForm({ request, disabled, onSubmit }: ClarifyFormProps) {
  const { title, intro, slots, allowSkipAll, submitLabel, skipLabel, expiresAt } = request;
  const [values, setValues] = useState(() => startValues(request));
  // Kept apart from `values`, so unticking a skipped slot brings back what was typed in it.
  const [skipped, setSkipped] = useState<ReadonlySet<string>>(new Set());
  const [isSent, setSent] = useState(false);
  const [isAnswered, setAnswered] = useState(false);
  const now = useMoment(isSent ? undefined : expiresAt);
  const isExpired = isClarifyExpired(request, now);

  if (isSent) {
    return (
      <Slip>
        {renderBlockTitle(title)}
        <p role="status">{isAnswered ? "已提交" : "已提交，正在继续…"}</p>
      </Slip>
    );
  }

  const send = async (action: ClarifyAnswer["action"]) => {
    setSent(true);
    const answer = buildClarifyAnswer(request, values, skipped, action);
    // Starting from a resolved promise puts a plain return, a promise and a thrown error from
    // `onSubmit` on one path. A failure counts as "refill", so the form returns instead of staying
    // on its status line.
    const outcome = await Promise.resolve(answer)
      .then(onSubmit)
      .catch(() => "refill");
    if (outcome === "refill") setSent(false);
    else setAnswered(true);
  };

  const isLocked = disabled || isExpired;
  // Holds back submitting only: skipping everything sends no answers, so it needs no settled
  // slots.
  const isComplete = slots.every((slot) => isSlotSettled(slot, values, skipped));
  // Minutes are rounded up: 61 seconds left reads as 2 minutes.
  const timeLeft = expiresAt !== undefined && `还剩 ${clarifyMinutesLeft(expiresAt, now)} 分钟`;
  return (
    <Slip>
      {renderBlockTitle(title, isExpired ? "已过期" : timeLeft || undefined)}
      {intro && <p className="slip-note">{intro}</p>}
      {slots.map((slot, index) => (
        <ClarifySlotField
          key={index}
          slot={slot}
          value={values[slot.key]}
          disabled={isLocked}
          isSkipped={skipped.has(slot.key)}
          isSettled={isSlotSettled(slot, values, skipped)}
          onChange={(value) => setValues((old) => ({ ...old, [slot.key]: value }))}
          onSkip={(isSkipped) =>
            setSkipped((old) => new Set([...old, slot.key].filter((key) => isSkipped || key !== slot.key)))
          }
        />
      ))}
      {isExpired && (
        <p className="verdict warn">
          <Icon name="clock" size={14} />
          <span>澄清已过期，请重新提问。</span>
        </p>
      )}
      <div className="slip-foot">
        <Button kind="primary" disabled={isLocked || !isComplete} onClick={() => send("submit")}>
          {submitLabel ?? "提交并继续"}
        </Button>
        {allowSkipAll && (
          <Button kind="ghost" disabled={isLocked} onClick={() => send("skip_all")}>
            {skipLabel ?? "跳过"}
          </Button>
        )}
      </div>
    </Slip>
  );
}
