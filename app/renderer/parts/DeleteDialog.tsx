import type { ReactNode } from "react";
import { useApp } from "../state/useApp";
import { ConfirmDialog } from "../ui/ConfirmDialog";
import { useEndWithRight } from "./useEndWithRight";
import { useSaving } from "./useSaving";

interface DeleteDialogProps {
  /** As the user calls a record of this kind. */
  what: string;
  /** What is about to go, and what follows from it. */
  children: ReactNode;
  onDelete: () => Promise<unknown>;
  /** What the user is told afterwards. */
  done: string;
  confirmText?: string;
  /** A refusal asks for something else than a second try. */
  closesOnRefusal?: boolean;
  onClose: () => void;
}

/** Asks before a record goes. */
export function DeleteDialog(props: DeleteDialogProps) {
  const { what, children, onDelete, done, confirmText = "确认删除", closesOnRefusal, onClose } = props;
  const { can, canWrite, toast } = useApp();
  useEndWithRight(can("deleteRecords"), onClose);
  const { save } = useSaving();
  const remove = async () => {
    const isDeleted = await save(onDelete);
    if (isDeleted) toast(done);
    if (isDeleted || closesOnRefusal) onClose();
  };
  return (
    <ConfirmDialog
      danger
      title={`删除${what}`}
      message={children}
      confirmText={confirmText}
      disabled={!canWrite}
      onConfirm={remove}
      onCancel={onClose}
    />
  );
}
