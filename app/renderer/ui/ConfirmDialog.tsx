import type { ReactNode } from "react";
import { Button } from "./Button";
import { Modal } from "./Modal";

interface ConfirmDialogProps {
  title: string;
  message: ReactNode;
  confirmText?: string;
  /** The answer loses something. */
  danger?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

/** Asks one question before something is done. */
export function ConfirmDialog({
  title,
  message,
  confirmText = "确定",
  danger,
  onConfirm,
  onCancel,
}: ConfirmDialogProps) {
  const footer = (
    <>
      <Button onClick={onCancel}>取消</Button>
      <Button kind={danger ? "danger" : "primary"} onClick={onConfirm}>
        {confirmText}
      </Button>
    </>
  );
  return (
    <Modal title={title} size="narrow" onClose={onCancel} footer={footer}>
      <div className="modal-message">{message}</div>
    </Modal>
  );
}
