/*
 * Lets the user tick which pages or tables of one file become task groups. The options come from
 * the file and the mode, and the only state is the set of values that were unticked. The chosen
 * values are worked out anew on each render and go to onSplit when the main button is pressed.
 */
import { useState } from "react";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import type { SessionFile } from "../../answers/fileRecords";
import { type SplitMode, splitPickerOptions } from "./fileParts";

interface SplitPickerProps {
  item: SessionFile;
  mode: SplitMode;
  busy: boolean;
  onSplit: (values: readonly number[]) => void;
  onCancel: () => void;
}

/** Which pages or tables of a file are jobs of their own. */
export function SplitPicker({ item, mode, busy, onSplit, onCancel }: SplitPickerProps) {
  const options = splitPickerOptions(item, mode);
  // Holds what is left out, not what is taken, so an empty set means that everything is ticked. 全选
  // therefore only has to empty it.
  const [left, setLeft] = useState<ReadonlySet<number>>(new Set());
  // Keeps the order of the options, not of the clicks: with 1, 2 and 3 on offer and 2 unticked,
  // this is [1, 3].
  const chosen = options.map(({ value }) => value).filter((value) => !left.has(value));
  // Builds a new set each time, because React skips the update when state is set to the same
  // object.
  const toggle = (value: number) =>
    setLeft(new Set(left.has(value) ? [...left].filter((each) => each !== value) : [...left, value]));

  return (
    <div className="ask plain">
      <b>
        {mode === "pages" ? "选页拆成任务组" : "选表拆成任务组"} · {item.name}
      </b>
      <small>
        已选 {chosen.length} / {options.length}
      </small>
      <div className="parts">
        {options.map(({ value, label, detail }) => (
          <label key={value} className="check">
            <input type="checkbox" checked={!left.has(value)} disabled={busy} onChange={() => toggle(value)} />
            <span>
              {label} {detail && <small className="muted">{detail}</small>}
            </span>
          </label>
        ))}
      </div>
      <Button small disabled={busy} onClick={() => setLeft(new Set())}>
        全选
      </Button>
      <Button small disabled={busy} onClick={() => setLeft(new Set(options.map(({ value }) => value)))}>
        全不选
      </Button>
      <Button small kind="primary" disabled={busy || chosen.length < 2} onClick={onFirstPress(() => onSplit(chosen))}>
        拆成 {chosen.length} 个任务组
      </Button>
      <Button small kind="ghost" onClick={onCancel}>
        取消
      </Button>
      <p className="slip-note">至少选 2 项；助手不自动猜哪几页 / 哪几张表是一单。</p>
    </div>
  );
}
