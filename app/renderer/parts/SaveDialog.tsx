import type { ReactNode } from "react";
import { useApp } from "../state/useApp";
import { Button } from "../ui/Button";
import { goOnInDialog } from "../ui/enterKey";
import { FormModal, type FormModalProps } from "../ui/FormModal";
import { onFirstPress } from "../ui/firstPress";
import type { Saving } from "./useSaving";

interface SaveDialogProps extends Omit<FormModalProps, "footer"> {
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
  footNote,
  otherWay,
  onClose,
  ...dialog
}: SaveDialogProps) {
  const { canWrite, writeBlockReason } = useApp();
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
    <FormModal
      onKeyDown={form ? undefined : goOnInDialog}
      {...dialog}
      onClose={isSaving ? () => {} : onClose}
      footer={footer}
    />
  );
}
