import type { Customer } from "../../core/records/customer";
import { useSaving } from "../../parts/useSaving";
import { useApp } from "../../state/useApp";
import { ConfirmDialog } from "../../ui/ConfirmDialog";

/** Asks before a customer goes. One with prepaid money stays: the reason is told. */
export function DeleteCustomerDialog({ customer, onClose }: { customer: Customer; onClose: () => void }) {
  const { deleteCustomer, toast } = useApp();
  const { save } = useSaving();
  const { id, name } = customer;
  const remove = async () => {
    if (await save(() => deleteCustomer(id))) toast(`客户「${name}」已删除`);
    onClose();
  };
  return (
    <ConfirmDialog
      danger
      title="删除客户档案"
      message={
        <>
          即将删除客户 <b>{name}</b>。<br />
          历史单据会保留，但该客户不再出现在档案与应收账款里。
        </>
      }
      confirmText="确认删除"
      onConfirm={remove}
      onCancel={onClose}
    />
  );
}
