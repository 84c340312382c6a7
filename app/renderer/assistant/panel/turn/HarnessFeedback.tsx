/*
 * Offers two verdicts on a finished answer and replaces them with a note once one is pressed. The
 * choice lives in this component alone, so a remount asks again.
 */
import { useState } from "react";
import { sendHarnessFeedback } from "../../../cloud/ai/harness";
import { Button } from "../../../ui/Button";
import type { HarnessTurn } from "../../tasks/turn";

const VERDICTS = [
  { action: "like", label: "有用" },
  { action: "down", label: "不够好" },
];

/** Asks once what the user thinks of the answer. */
export function HarnessFeedback({ turn: { live, traceId: streamedId, result } }: { turn: HarnessTurn }) {
  const [given, setGiven] = useState("");
  // The id from the stream wins over the one in the result; without either, there is nothing to
  // attach a verdict to.
  const traceId = streamedId || result?.traceId;
  if (live || !traceId) return null;
  if (given) return <p className="slip-note">已记录：{given}</p>;

  const give = ({ action, label }: (typeof VERDICTS)[number]) => {
    // Set before sending, so the buttons vanish at once. A failed send is swallowed and the note
    // stays.
    setGiven(label);
    const personaVersion = result?.personaVersion;
    sendHarnessFeedback({ traceId, action, ...(personaVersion && { personaVersion }) }).catch(() => {});
  };
  return (
    <p className="slip-note row">
      这次回答有用吗？
      {VERDICTS.map((verdict) => (
        <Button key={verdict.action} small kind="ghost" onClick={() => give(verdict)}>
          {verdict.label}
        </Button>
      ))}
    </p>
  );
}
