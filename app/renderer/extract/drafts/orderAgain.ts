/*
 * Turns an existing order into a fresh draft by copying its lines with their stored prices and
 * amounts, looking its customer up in the list passed in and leaving the delivery fields empty.
 */
import { newId } from "../../core/basics/ids";
import { sumMoney } from "../../core/basics/numbers";
import { customerNameNow, matchedCustomer } from "../../core/customers";
import type { Customer } from "../../core/records/customer";
import type { Order } from "../../core/records/order";
import { WALK_IN } from "../../core/vocabulary";
import type { OrderDraft } from "./orderDraft";

/** The same once more, at the prices of that order. The list of orders loads nothing for it that reads sentences. */
export function draftOfOrder(last: Order, customers: readonly Customer[]): OrderDraft {
  const customerName = customerNameNow(customers, last);
  // A draft line needs its expression as text, so one stored without it takes its quantity per
  // copy: 3 becomes "3".
  const items = last.items.map(
    ({ productId, name, category, unit, spec, copies, qtyPerCopy, qtyExpr, qty, price, amount, remark }) => ({
      ...{ productId, name, category, unit, spec, copies, qtyPerCopy, qty, price, amount, remark },
      qtyExpr: qtyExpr ?? String(qtyPerCopy),
    }),
  );
  // The total is summed from the copied amounts; no due sum, payments or price override comes
  // along. With nothing missing and no ** in the note's wording, openPointsOf finds nothing open.
  return {
    id: newId("odraft"),
    customerName: customerName === WALK_IN ? "" : customerName,
    customerId: matchedCustomer(customers, last)?.id,
    isCustomerChecked: true,
    taskName: last.taskName,
    projectName: last.projectName,
    requirement: last.requirement,
    deliveryAt: "",
    deliveryText: "",
    items,
    total: sumMoney(items, ({ amount }) => amount),
    missing: [],
    note: `照 ${last.businessDate.slice(0, 10)} 的单 ${last.code} 拟的，单价也是那一单的。`,
    source: "local",
  };
}
