/*
 * Asks before a booking is deleted and tells what that does to the account's balance. On
 * confirmation the deletion runs through `withCounted`, which gets the booking as the old state
 * and undefined as the new one, because nothing takes its place.
 */
import { formatMoney } from "../../../core/basics/numbers";
import type { Booking } from "../../../core/bookings";
import { DeleteDialog } from "../../../parts/DeleteDialog";
import { isInCount, tellDeletion } from "../../../parts/tellDeletion";
import { useCountedQuestion } from "../../../parts/useCountedQuestion";
import { useApp } from "../../../state/useApp";

interface DeleteBookingDialogProps {
  /** "支出记录" or "收入记录". */
  what: string;
  booking: Booking;
  onDelete: (id: string) => Promise<void>;
  onClose: () => void;
}

export function DeleteBookingDialog({ what, booking, onDelete, onClose }: DeleteBookingDialogProps) {
  const { id, date, category, amount } = booking;
  const { withCounted } = useCountedQuestion();
  const app = useApp();
  // Only whether this is empty matters here: it decides if the text promises that the balance is
  // restored.
  const moved = tellDeletion(booking, app);
  return (
    <DeleteDialog
      what={what}
      onDelete={() => withCounted(booking, undefined, () => onDelete(id))}
      done={`${what}已删除`}
      onClose={onClose}
    >
      即将删除 <b>{date}</b> 的 {category} <b>{formatMoney(amount)}</b>。<br />
      删除后对应的资金流水会一并撤销{moved && "，该账户余额会自动恢复"}
      {isInCount(booking, app) && "，账户余额不变：这是填余额以前的账"}。
    </DeleteDialog>
  );
}
