import type { ReactNode } from "react";
import { useApp } from "../state/useApp";
import { Button } from "../ui/Button";
import type { Saving } from "./useSaving";

interface SaveFooterProps {
  text: string;
  /** In place of `text` while it is being saved. */
  busyText?: string;
  kind?: "primary" | "danger";
  saving: Saving;
  /** Something must be filled in first; `blockReason` says what. */
  isBlocked?: boolean;
  blockReason?: string;
  /** Id of the form that the main button ends: then Enter in one of its fields presses the button. */
  form?: string;
  onSave: () => void;
  onClose: () => void;
  /** Another way to end the dialog, before the main button. */
  children?: ReactNode;
}

/** The buttons of a dialog that saves something, with the reason of the last refusal beside them. */
export function SaveFooter({
  text,
  busyText = "保存中…",
  kind = "primary",
  saving,
  isBlocked,
  blockReason,
  form,
  onSave,
  onClose,
  children,
}: SaveFooterProps) {
  const { canWrite, writeBlockReason } = useApp();
  const { isSaving, failure } = saving;
  return (
    <>
      {failure && (
        <span className="save-failure" role="alert" title={failure}>
          {failure}
        </span>
      )}
      <Button disabled={isSaving} onClick={onClose}>
        取消
      </Button>
      {children}
      <Button
        kind={kind}
        type={form ? "submit" : "button"}
        form={form}
        disabled={isSaving || !canWrite || isBlocked}
        title={writeBlockReason || (isBlocked && blockReason) || undefined}
        onClick={onSave}
      >
        {isSaving ? busyText : text}
      </Button>
    </>
  );
}
