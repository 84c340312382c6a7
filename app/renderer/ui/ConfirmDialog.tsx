import { type ReactNode, useState } from "react";
import { Button } from "./Button";
import { onFirstPress } from "./firstPress";
import { Modal } from "./Modal";
import { useFocusBack } from "./useFocusBack";

interface ConfirmDialogProps {
  title: string;
  message: ReactNode;
  confirmText?: string;
  /** In place of `confirmText` while the work runs. */
  busyText?: string;
  /** The answer loses something. */
  danger?: boolean;
  /** Something is still missing for a yes. */
  disabled?: boolean;
  /** While the promise that it may return is open, the dialog stays and takes no second answer. */
  onConfirm: () => unknown;
  onCancel: () => void;
}

/** Asks one question before something is done. */
export function ConfirmDialog(props: ConfirmDialogProps) {
  const { title, message, confirmText = "确定", busyText = confirmText, danger, disabled, onConfirm, onCancel } = props;
  const [isBusy, setBusy] = useState(false);
  const rememberFocus = useFocusBack(isBusy);

  const confirm = async () => {
    rememberFocus();
    const work = onConfirm();
    if (!(work instanceof Promise)) return;
    setBusy(true);
    try {
      await work;
    } finally {
      setBusy(false);
    }
  };

  const footer = (
    <>
      {/* One more Enter after the one that asked says no, and Tab leads to the yes. */}
      <Button data-focus-first disabled={isBusy} onClick={onCancel}>
        取消
      </Button>
      <Button kind={danger ? "danger" : "primary"} disabled={disabled || isBusy} onClick={onFirstPress(confirm)}>
        {isBusy ? busyText : confirmText}
      </Button>
    </>
  );
  return (
    <Modal title={title} size="narrow" onClose={isBusy ? () => {} : onCancel} footer={footer}>
      <div className="modal-message">{message}</div>
    </Modal>
  );
}
