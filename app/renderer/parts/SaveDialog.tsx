import { type ReactNode, useState } from "react";
import { useApp } from "../state/useApp";
import { Button } from "../ui/Button";
import { ConfirmDialog } from "../ui/ConfirmDialog";
import { goOnInDialog } from "../ui/enterKey";
import { onFirstPress } from "../ui/firstPress";
import { Modal, type ModalProps } from "../ui/Modal";
import type { Saving } from "./useSaving";

interface SaveDialogProps extends Omit<ModalProps, "footer"> {
  saving: Saving;
  saveText?: string;
  /** In place of `saveText` while it is being saved. */
  busyText?: string;
  kind?: "primary" | "danger";
  /** Something must be filled in first; `blockReason` says what. */
  isBlocked?: boolean;
  blockReason?: string;
  /** Id of the form that the main button ends: then Enter in one of its fields presses the button, else it leads to it. */
  form?: string;
  onSave: () => void;
  /** Much was typed here: one stray Escape must not throw it away. */
  hasWork?: boolean;
  /** At the left end of the buttons. */
  footNote?: ReactNode;
  /** Another way to end the dialog, before the main button. */
  otherWay?: ReactNode;
}

/** A dialog that saves something: it stays until that is done, and shows why the last try failed. */
export function SaveDialog({
  saving: { isSaving, failure },
  saveText = "保存",
  busyText = "保存中…",
  kind = "primary",
  isBlocked,
  blockReason,
  form,
  onSave,
  hasWork,
  footNote,
  otherWay,
  onClose,
  ...dialog
}: SaveDialogProps) {
  const { canWrite, writeBlockReason } = useApp();
  const [isLeaving, setLeaving] = useState(false);
  const leave = () => (hasWork ? setLeaving(true) : onClose());
  const footer = (
    <>
      {footNote && <div className="foot-note">{footNote}</div>}
      {failure && (
        <span className="save-failure" role="alert" title={failure}>
          {failure}
        </span>
      )}
      <Button disabled={isSaving} onClick={onClose}>
        取消
      </Button>
      {otherWay}
      <Button
        kind={kind}
        type={form ? "submit" : "button"}
        form={form}
        disabled={isSaving || !canWrite || isBlocked}
        title={writeBlockReason || (isBlocked && blockReason) || undefined}
        // After a refusal the second press would save over the change that the user is being told of.
        onClick={onFirstPress(onSave)}
      >
        {isSaving ? busyText : saveText}
      </Button>
    </>
  );
  return (
    <>
      <Modal
        {...dialog}
        onClose={isSaving ? () => {} : leave}
        footer={footer}
        onKeyDown={form ? undefined : goOnInDialog}
      />
      {isLeaving && (
        <ConfirmDialog
          danger
          title="填的内容还没有保存"
          message="现在关闭，刚才填的内容会丢失。"
          confirmText="关闭，不保存"
          onConfirm={onClose}
          onCancel={() => setLeaving(false)}
        />
      )}
    </>
  );
}
