import type { Booking } from "../../../core/bookings";
import { formatMoney } from "../../../core/numbers";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";

interface DeleteBookingDialogProps {
  /** "支出记录" or "收入记录". */
  what: string;
  booking: Booking;
  onDelete: (id: string) => Promise<void>;
  onClose: () => void;
}

export function DeleteBookingDialog({ what, booking, onDelete, onClose }: DeleteBookingDialogProps) {
  const { canWrite, toast } = useApp();
  const { save } = useSaving();
  const { id, date, category, amount } = booking;
  const remove = async () => {
    if (!(await save(() => onDelete(id)))) return;
    toast(`${what}已删除`);
    onClose();
  };
  return (
    <ConfirmDialog
      danger
      title={`删除${what}`}
      message={
        <>
          即将删除 <b>{date}</b> 的 {category} <b>{formatMoney(amount)}</b>。<br />
          删除后对应的资金流水会一并撤销，该账户余额会自动恢复。
        </>
      }
      confirmText="确认删除"
      disabled={!canWrite}
      onConfirm={remove}
      onCancel={onClose}
    />
  );
}
