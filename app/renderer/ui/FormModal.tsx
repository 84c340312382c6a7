import { useRef, useState } from "react";
import { GiveUpDialog } from "./GiveUpDialog";
import { Modal, type ModalProps } from "./Modal";

export interface FormModalProps extends ModalProps {
  /** Something was chosen that stands in no field. */
  hasWork?: boolean;
  /** Whether somebody filled it in, for a dialog that changes its own fields while it is open. */
  isFilledIn?: boolean;
}

/** What stands in the fields; what is only looked for is no work. */
const valuesIn = (panel: Element) =>
  Array.from(
    panel.querySelectorAll<HTMLInputElement>("input:not([type=search], [type=file]), select, textarea"),
    ({ type, checked, value }) => (type === "checkbox" || type === "radio" ? checked : value),
  ).join("\n");

/** A dialog with a form: one stray Escape, or a press beside it, does not throw away what was filled in. */
export function FormModal({ hasWork, isFilledIn, onClose, ...dialog }: FormModalProps) {
  const opened = useRef<{ panel: Element; values: string }>(undefined);
  const [isLeaving, setLeaving] = useState(false);
  const leave = () => {
    const isChanged = opened.current && valuesIn(opened.current.panel) !== opened.current.values;
    if (hasWork || (isFilledIn ?? isChanged)) setLeaving(true);
    else onClose();
  };
  return (
    <>
      <Modal
        {...dialog}
        onClose={leave}
        // The dialog takes the focus as soon as it is there.
        onFocus={({ currentTarget: panel }) => {
          opened.current ??= { panel, values: valuesIn(panel) };
        }}
      />
      {isLeaving && (
        <GiveUpDialog
          title="填的内容还没有保存"
          giveUpText="关闭，不保存"
          onGiveUp={onClose}
          onStay={() => setLeaving(false)}
        >
          现在关闭，刚才填的内容会丢失。
        </GiveUpDialog>
      )}
    </>
  );
}
