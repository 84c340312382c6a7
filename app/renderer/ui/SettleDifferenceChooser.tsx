import { formatMoney } from "../core/basics/numbers";
import { DIFF_KIND_OPTIONS, type DiffKind, MONEY_EPSILON } from "../core/vocabulary";
import { Button } from "./Button";
import { bringIntoSight } from "./bringIntoSight";
import { Icon } from "./icons/Icon";

interface SettleDifferenceChooserProps {
  /** Yuan that the money taken falls short of the amount due. */
  diff: number;
  kind: DiffKind;
  onKind: (kind: DiffKind) => void;
  onWipe: () => void;
  onKeep: () => void;
  onUndo: () => void;
  active: "wipe" | "keep" | null;
  wipeAllowed?: boolean;
  wipeBlockedHint?: string;
  reason?: string;
  onReason?: (reason: string) => void;
  reasonRequired?: boolean;
}

/** Asks whether a difference at settlement is forgiven or stays a debt. Without a difference it draws nothing. */
export function SettleDifferenceChooser({
  diff,
  kind,
  onKind,
  onWipe,
  onKeep,
  onUndo,
  active,
  wipeAllowed = true,
  wipeBlockedHint,
  reason = "",
  onReason,
  reasonRequired = false,
}: SettleDifferenceChooserProps) {
  if (!(diff > MONEY_EPSILON)) return null;
  const amount = formatMoney(diff);
  const highlight = (choice: "wipe" | "keep") => (active === choice ? "primary" : undefined);

  return (
    <div ref={bringIntoSight} className="settle-difference">
      <p className="warn">
        <Icon name="warn" size={15} />
        还差 ¥{amount} 没对上，这笔差额怎么算？
      </p>
      <div className="row">
        <Button
          small
          kind={highlight("wipe")}
          aria-pressed={active === "wipe"}
          disabled={!wipeAllowed}
          title={wipeAllowed ? undefined : wipeBlockedHint}
          onClick={onWipe}
        >
          {`这 ${amount} 算抹零`}
        </Button>
        <Button small kind={highlight("keep")} aria-pressed={active === "keep"} onClick={onKeep}>
          {`这 ${amount} 算欠款`}
        </Button>
      </div>
      <div className="row">
        <span className="muted small-text">欠款性质</span>
        <select
          className="input small"
          aria-label="欠款性质"
          value={kind}
          disabled={active === "wipe"}
          onChange={(event) => onKind(event.target.value as DiffKind)}
        >
          {DIFF_KIND_OPTIONS.map((option) => (
            <option key={option.value} value={option.value}>
              {option.label}
            </option>
          ))}
        </select>
        <Button small disabled={active === null} onClick={onUndo}>
          撤销
        </Button>
      </div>
      {!wipeAllowed && wipeBlockedHint && <small className="muted">{wipeBlockedHint}</small>}
      {reasonRequired && active === "wipe" && onReason && (
        <div ref={bringIntoSight} className="field">
          <input
            className="input"
            aria-label="抹零原因"
            placeholder="抹零超过 1 元，请填写原因（必填）"
            value={reason}
            onChange={(event) => onReason(event.target.value)}
          />
        </div>
      )}
    </div>
  );
}
