import { datePart } from "../../../core/basics/dates";
import { formatFixed, roundMoney, sumMoney, takeInTurn } from "../../../core/basics/numbers";
import { payStatusOf } from "../../../core/orderMath";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { keyOf } from "./cells";
import type { PreviewBuild } from "./preview";

/**
 * Takes goods that came back on account off what their customer owes for the orders before them, the oldest first. No money
 * moves: that much is forgiven there, and less here. Gives those whose customer owes less.
 */
export function setOffReturns({ preview }: PreviewBuild, returned: readonly Order[]): readonly Order[] {
  const { orders, stats, warnings } = preview;
  const change = (order: Order, changes: Partial<Order>) => {
    orders[orders.indexOf(order)] = { ...order, ...changes };
  };
  const left = returned.filter((order) => {
    const { code, customerName, businessDate, totalAmount } = order;
    const open = orders
      .filter((other) => other.unpaidAmount > MONEY_EPSILON && datePart(other.businessDate) <= businessDate)
      .filter((other) => keyOf(other.customerName) === keyOf(customerName))
      .sort((a, b) => a.businessDate.localeCompare(b.businessDate));
    const debts = open.map(({ unpaidAmount }) => unpaidAmount);
    if (sumMoney(debts, (debt) => debt) < -totalAmount) return true;
    const parts = takeInTurn(-totalAmount, debts);
    for (const [place, debt] of open.entries()) {
      const part = parts[place] ?? 0;
      if (part === 0) continue;
      const unpaidAmount = roundMoney(debt.unpaidAmount - part);
      const remark = [debt.remark, `已减退货 ${code} 的 ${formatFixed(part)} 元`].filter(Boolean).join("；");
      const status = payStatusOf({ unpaid: unpaidAmount, paid: debt.receivedAmount });
      change(debt, { wipeAmount: roundMoney(debt.wipeAmount + part), unpaidAmount, status, remark });
    }
    change(order, { wipeAmount: totalAmount });
    return false;
  });
  const setOff = returned.filter((order) => !left.includes(order));
  if (setOff.length === 0) return left;
  stats.unpaidAmount = sumMoney(orders, ({ unpaidAmount }) => unpaidAmount);
  const sum = formatFixed(sumMoney(setOff, ({ totalAmount }) => -totalAmount));
  warnings.unshift(`${setOff.length} 张月结退货（合计 ${sum} 元）已从客户的欠款里减掉，从最早的欠款算起`);
  return left;
}
