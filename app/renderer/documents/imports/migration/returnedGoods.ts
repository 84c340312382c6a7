import { datePart } from "../../../core/basics/dates";
import { formatFixed, roundMoney, sumMoney, takeInTurn } from "../../../core/basics/numbers";
import { payStatusOf } from "../../../core/orderMath";
import type { DateText, Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON, ON_ACCOUNT, WALK_IN } from "../../../core/vocabulary";
import { keyOf } from "./cells";
import type { PreviewBuild } from "./preview";

/**
 * Takes goods that came back on account off what their customer owes for the orders before them, the oldest first. No money
 * moves: that much is forgiven there, and less here. Gives whether the customer owes less.
 */
function takeOffDebt(orders: Order[], returned: Order): boolean {
  const { code, customerName, businessDate, totalAmount } = returned;
  const change = (order: Order, changes: Partial<Order>) => {
    orders[orders.indexOf(order)] = { ...order, ...changes };
  };
  const open = orders
    .filter((other) => other.unpaidAmount > MONEY_EPSILON && datePart(other.businessDate) <= businessDate)
    .filter((other) => keyOf(other.customerName) === keyOf(customerName))
    .sort((a, b) => a.businessDate.localeCompare(b.businessDate));
  const debts = open.map(({ unpaidAmount }) => unpaidAmount);
  if (sumMoney(debts, (debt) => debt) < -totalAmount) return false;
  const parts = takeInTurn(-totalAmount, debts);
  for (const [place, debt] of open.entries()) {
    const part = parts[place] ?? 0;
    if (part === 0) continue;
    const unpaidAmount = roundMoney(debt.unpaidAmount - part);
    const remark = [debt.remark, `已减退货 ${code} 的 ${formatFixed(part)} 元`].filter(Boolean).join("；");
    const status = payStatusOf({ unpaid: unpaidAmount, paid: debt.receivedAmount });
    change(debt, { wipeAmount: roundMoney(debt.wipeAmount + part), unpaidAmount, status, remark });
  }
  change(returned, { wipeAmount: totalAmount });
  return true;
}

/** `returned` are the orders for goods that came back without a word on their money. */
export function watchReturns({ preview }: PreviewBuild, returned: readonly Order[]) {
  const { orders, stats, warnings } = preview;
  const left = new Set(returned);
  // One walk-in owes nothing less for what another one brought back.
  const onAccount = returned
    .filter(({ payMethod, customerName }) => payMethod === ON_ACCOUNT && customerName !== WALK_IN)
    .sort((a, b) => a.businessDate.localeCompare(b.businessDate));
  const setOff = (isMeant: (order: Order) => boolean) => {
    for (const order of onAccount)
      if (left.has(order) && isMeant(order) && takeOffDebt(orders, order)) left.delete(order);
  };
  return {
    /** To be asked before a payment of the customer is booked: they pay what is left then. */
    setOffUntil(customerName: string, date: DateText) {
      setOff((order) => order.businessDate <= date && keyOf(order.customerName) === keyOf(customerName));
    },
    /** Sets off the others, and gives what lowers no debt. */
    finish(): Money[] {
      setOff(() => true);
      const done = returned.filter((order) => !left.has(order));
      if (done.length > 0) {
        stats.unpaidAmount = sumMoney(orders, ({ unpaidAmount }) => unpaidAmount);
        const sum = formatFixed(sumMoney(done, ({ totalAmount }) => -totalAmount));
        warnings.unshift(`${done.length} 张月结退货（合计 ${sum} 元）已从客户的欠款里减掉，从最早的欠款算起`);
      }
      return [...left].map(({ totalAmount }) => -totalAmount);
    },
  };
}
