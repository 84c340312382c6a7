import type { Customer } from "../../core/records/customer";
import { DeleteDialog } from "../../parts/DeleteDialog";
import { useApp } from "../../state/useApp";

/** Asks before a customer goes. One with prepaid money stays: the reason is told. */
export function DeleteCustomerDialog({ customer, onClose }: { customer: Customer; onClose: () => void }) {
  const { deleteCustomer } = useApp();
  const { id, name } = customer;
  return (
    <DeleteDialog
      what="客户档案"
      closesOnRefusal
      onDelete={() => deleteCustomer(id)}
      done={`客户「${name}」已删除`}
      onClose={onClose}
    >
      即将删除客户 <b>{name}</b>。<br />
      历史单据会保留，但该客户不再出现在档案里。
    </DeleteDialog>
  );
}
