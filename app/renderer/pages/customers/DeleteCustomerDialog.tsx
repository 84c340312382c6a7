import { formatMoney, sumMoney } from "../../core/basics/numbers";
import { trimmed } from "../../core/basics/texts";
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
  const { id, name, phone } = customer;
  const open = orders.filter((order) => isUnpaid(order) && matchedCustomer(customers, order)?.id === id);
  const owed = sumMoney(open, ({ unpaidAmount }) => unpaidAmount);
  // Orders keep the name that the customer had: without the card, nothing says that they are the same.
  const names = new Set(open.map(({ customerName }) => trimmed(customerName)));
  return (
    <DeleteDialog
      what="客户档案"
      closesOnRefusal
      onDelete={() => deleteCustomer(id)}
      done={`客户「${name}」已删除`}
      onClose={onClose}
    >
      即将删除客户 <b>{name}</b>
      {phone && `（${phone}）`}。<br />
      {owed > MONEY_EPSILON && shownSums(can).unpaid && (
        <>
          <b>{`还欠 ${formatMoney(owed)} 元`}</b>：删除后仍列在「应收账款」里
          {names.size > 1 && `，这位客户改过名，会按单据上的名字分开列（${[...names].join("、")}）`}。
          <br />
        </>
      )}
      历史单据会保留，但该客户不再出现在档案里。
    </DeleteDialog>
  );
}
