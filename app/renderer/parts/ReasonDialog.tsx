import { type ReactNode, useState } from "react";
import { TextField } from "../ui/TextField";
import { useAssistantDialog } from "./handoff/useAssistantDialog";
import { SaveDialog } from "./SaveDialog";
import type { Saving } from "./useSaving";

interface ReasonDialogProps {
  /** The name by which the assistant knows the dialog. */
  kind: string;
  title: string;
  message: ReactNode;
  label: string;
  placeholder: string;
  confirmText: string;
  saving: Saving;
  /** Gets the reason without blanks around it, also when none is left. */
  onConfirm: (reason: string) => void;
  onClose: () => void;
}

/** Asks why, before something is undone or deleted. */
export function ReasonDialog(props: ReasonDialogProps) {
  const { kind, title, message, label, placeholder, onClose } = props;
  const [reason, setReason] = useState("");
  useAssistantDialog(kind, reason.trim() !== "");
  return (
    <SaveDialog
      title={title}
      size="narrow"
      onClose={onClose}
      saveText={props.confirmText}
      kind="danger"
      saving={props.saving}
      onSave={() => props.onConfirm(reason.trim())}
    >
      <div className="stack">
        <p className="modal-message">{message}</p>
        <TextField label={label} rows={2} placeholder={placeholder} value={reason} onChange={setReason} />
      </div>
    </SaveDialog>
  );
}
