/*
 * Closes a turn with its usage line and the buttons for going on. Which of them appear is decided
 * by `waysOn` from the turn, while `busy` only disables them, so the row does not jump while
 * another task runs.
 */
import { Button } from "../../../ui/Button";
import type { HarnessTurn } from "../../tasks/turn";
import { usageText, waysOn } from "./waysOn";

export interface TurnEndHandlers {
  /**
   * Resuming needs the whole turn, whereas the other two start afresh from the question's text.
   */
  onResume: (turn: HarnessTurn) => void;
  onRegenerate: (question: string) => void;
  onEditResend: (question: string) => void;
}

interface TurnEndProps extends TurnEndHandlers {
  turn: HarnessTurn;
  busy: boolean;
}

/** What the task took, and how to go on from here. */
export function TurnEnd({ turn, busy, onResume, onRegenerate, onEditResend }: TurnEndProps) {
  const usage = usageText(turn);
  // `askAgain` is both the condition for its button and the label on it.
  const { isOver, canResume, askAgain } = waysOn(turn);
  const { question } = turn;
  return (
    <>
      {usage && <p className="slip-note">{usage}</p>}
      {isOver && (
        <div className="row">
          {canResume && (
            <Button small kind="quick" disabled={busy} onClick={() => onResume(turn)}>
              继续
            </Button>
          )}
          {askAgain && (
            <Button small disabled={busy} onClick={() => onRegenerate(question)}>
              {askAgain}
            </Button>
          )}
          <Button small disabled={busy} onClick={() => onEditResend(question)}>
            编辑后重发
          </Button>
        </div>
      )}
      {canResume && <p className="slip-note">接着做完未完成的步骤；同一会话内 30 分钟内有效</p>}
    </>
  );
}
