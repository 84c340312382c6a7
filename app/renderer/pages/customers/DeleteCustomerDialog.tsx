import { formatMoney, sumMoney } from "../../core/basics/numbers";
import { matchedCustomer } from "../../core/customers";
import { shownSums } from "../../core/figureRights";
import { isUnpaid } from "../../core/orderMath";
import type { Customer } from "../../core/records/customer";
import { MONEY_EPSILON } from "../../core/vocabulary";
import { DeleteDialog } from "../../parts/DeleteDialog";
import { useApp } from "../../state/useApp";

/** Asks before a customer goes. One with prepaid money stays: the reason is told. */
export function DeleteCustomerDialog({ customer, onClose }: { customer: Customer; onClose: () => void }) {
  const { deleteCustomer, customers, orders, can } = useApp();
  const { id, name } = customer;
  const owed = sumMoney(
    orders.filter((order) => isUnpaid(order) && matchedCustomer(customers, order)?.id === id),
    ({ unpaidAmount }) => unpaidAmount,
  );
  return (
    <DeleteDialog
      what="客户档案"
      closesOnRefusal
      onDelete={() => deleteCustomer(id)}
      done={`客户「${name}」已删除`}
      onClose={onClose}
    >
      即将删除客户 <b>{name}</b>。<br />
      {owed > MONEY_EPSILON && shownSums(can).unpaid && (
        <>
          <b>{`还欠 ${formatMoney(owed)} 元`}</b>：删除后仍列在「应收账款」里。
          <br />
        </>
      )}
      历史单据会保留，但该客户不再出现在档案里。
    </DeleteDialog>
  );
}
