import { firstAccountId } from "../../../core/accounts";
import { datePart } from "../../../core/basics/dates";
import { formatFixed, sumMoney, takeInTurn } from "../../../core/basics/numbers";
import { netReceived } from "../../../core/orderMath";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { keyOf } from "./cells";
import { withMoneyEntries } from "./orderRecord";
import { payWith } from "./otherMoney";
import type { PreviewBuild } from "./preview";

/**
 * Takes goods that came back on account off what their customer owes: the money of each goes back, and pays for the oldest of
 * the orders before it. Gives those whose customer owes less.
 */
export function setOffReturns({ preview, context }: PreviewBuild, returned: readonly Order[]): readonly Order[] {
  const { orders, stats, warnings } = preview;
  const accountId = firstAccountId(context.accounts);
  const replace = (order: Order) =>
    orders.splice(
      orders.findIndex(({ id }) => id === order.id),
      1,
      order,
    );
  const left = returned.filter((order) => {
    const { customerName, businessDate: date, payMethod, totalAmount } = order;
    const open = orders
      .filter((other) => other.unpaidAmount > MONEY_EPSILON && datePart(other.businessDate) <= date)
      .filter((other) => keyOf(other.customerName) === keyOf(customerName))
      .sort((a, b) => a.businessDate.localeCompare(b.businessDate));
    if (sumMoney(open, ({ unpaidAmount }) => unpaidAmount) < -totalAmount) return true;
    const parts = takeInTurn(
      -totalAmount,
      open.map(({ unpaidAmount }) => unpaidAmount),
    );
    for (const [place, amount] of parts.entries()) {
      const debt = open[place];
      if (debt && amount > 0) replace(payWith({ date, payMethod, accountId }, debt, amount));
    }
    replace(withMoneyEntries({ ...order, accountId, receivedAmount: totalAmount }));
    return false;
  });
  const setOff = returned.filter((order) => !left.includes(order));
  if (setOff.length === 0) return left;
  stats.receivedAmount = sumMoney(orders, netReceived);
  stats.unpaidAmount = sumMoney(orders, ({ unpaidAmount }) => unpaidAmount);
  const sum = formatFixed(sumMoney(setOff, ({ totalAmount }) => -totalAmount));
  warnings.unshift(`${setOff.length} 张月结退货（合计 ${sum} 元）已从客户的欠款里减掉，从最早的欠款算起`);
  return left;
}
