/*
 * Turns the verdict on a file's size into one of three outcomes: nothing at all, a short line once
 * the user has agreed, or the full message with the ways out. It decides nothing itself; each
 * button only calls back to whoever holds the gate and `confirmed`.
 */
import { Button } from "../../ui/Button";
import { Icon } from "../../ui/icons/Icon";
import type { SizeGate } from "../sizeGate";

interface SizeGateNoticeProps {
  gate: SizeGate;
  /** The user lets the large file be read. */
  confirmed: boolean;
  /**
   * Locks replacing and continuing, but not the way to manual entry.
   */
  busy: boolean;
  onContinue: () => void;
  onReplace: () => void;
  onManual: () => void;
}

/** Asks about a file that is large, or tells why it is not read. */
export function SizeGateNotice({ gate, confirmed, busy, ...answers }: SizeGateNoticeProps) {
  const { message, alternatives, blocked, needsConfirm } = gate;
  // An empty message hides the notice whatever the other fields say.
  if (!message) return null;
  const ways = (
    <>
      <Button small disabled={busy} onClick={answers.onReplace}>
        换文件
      </Button>
      <Button small onClick={answers.onManual}>
        手工开单
      </Button>
    </>
  );
  // `confirmed` counts only where the gate asked for it, so a blocked file that needs no
  // confirmation still shows its message.
  if (needsConfirm && confirmed) {
    return (
      <div className="now row">
        <span>已确认按大文件模式快速识别</span>
        {ways}
      </div>
    );
  }
  return (
    <div className={blocked ? "ask bad" : "ask"}>
      {blocked ? <p>{message}</p> : <Icon name="warn" size={15} />}
      {!blocked && <b>{message}</b>}
      {alternatives.length > 0 && (
        <ul>
          {alternatives.map((way) => (
            <li key={way}>{way}</li>
          ))}
        </ul>
      )}
      {needsConfirm && (
        <Button small kind="primary" disabled={busy} onClick={answers.onContinue}>
          继续
        </Button>
      )}
      {(blocked || needsConfirm) && ways}
    </div>
  );
}
