import { datePart } from "../../../core/basics/dates";
import { formatFixed, roundMoney, sumMoney, takeInTurn, toNumber } from "../../../core/basics/numbers";
import { netReceived } from "../../../core/orderMath";
import { owePrepaid } from "../../../core/payments";
import type { DateText, Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { setOffReturn } from "../../../core/repayments";
import { MONEY_EPSILON, WALK_IN } from "../../../core/vocabulary";
import { keyOf } from "./cells";
import type { ImportPreview, PreviewBuild } from "./preview";

/** Goods that came back, of which the customer has not got all the money. */
export interface ReturnedGoods {
  order: Order;
  /** What the rest lowers, as far as the book says it: the customer's debt, or what their prepaid money had paid. */
  lowers: "debt" | "prepaid" | "";
}

const restOf = ({ order }: ReturnedGoods): Money => roundMoney(-order.totalAmount - toNumber(order.refundedAmount));

/**
 * Takes it off what their customer owes for the orders before them, or had paid with prepaid money, the oldest first. No money
 * moves: that much is forgiven there, and less here. Gives whether there was enough.
 */
function takeOffOrders({ orders, setOffs }: ImportPreview, older: Order[], returned: ReturnedGoods): boolean {
  const { code, customerName, businessDate } = returned.order;
  const rest = restOf(returned);
  const isPrepaid = returned.lowers === "prepaid";
  const sumOf = ({ prepayAmount, unpaidAmount }: Order) => (isPrepaid ? prepayAmount : unpaidAmount);
  const found = [...orders, ...(isPrepaid ? [] : older)]
    .filter((other) => sumOf(other) > MONEY_EPSILON && datePart(other.businessDate) <= businessDate)
    .filter((other) => keyOf(other.customerName) === keyOf(customerName))
    .sort((a, b) => a.businessDate.localeCompare(b.businessDate));
  if (sumMoney(found, sumOf) < rest) return false;
  const parts = takeInTurn(rest, found.map(sumOf));
  for (const [index, order] of found.entries()) {
    const part = parts[index] ?? 0;
    if (part === 0) continue;
    const changed = setOffReturn(isPrepaid ? owePrepaid(order, part) : order, { code, amount: part }) ?? order;
    const place = older.indexOf(order);
    if (place < 0) orders[orders.indexOf(order)] = changed;
    else {
      older[place] = changed;
      setOffs.push({ orderId: order.id, code, amount: part });
    }
  }
  orders[orders.indexOf(returned.order)] = { ...returned.order, wipeAmount: -rest };
  return true;
}

/** 退画册 and 画册退货 are what was sold as 画册. */
const goodsOf = ({ items }: Order) => items.map(({ name }) => keyOf(name.replace(/^退[回货]?|退[货回]?$/g, "")));

/** Tells whether nothing was paid for what came back: then no money went back for it either. */
function findUnpaid(orders: readonly Order[]): (returned: ReturnedGoods) => boolean {
  const open = new Map<string, Order[]>();
  for (const order of orders) {
    if (order.totalAmount <= 0 || order.unpaidAmount !== order.totalAmount) continue;
    const customer = keyOf(order.customerName);
    const own = open.get(customer);
    if (own) own.push(order);
    else open.set(customer, [order]);
  }
  return (returned) => {
    const { customerName, businessDate } = returned.order;
    const [goods] = goodsOf(returned.order);
    return (open.get(keyOf(customerName)) ?? []).some(
      (sold) =>
        sold.totalAmount >= restOf(returned) &&
        datePart(sold.businessDate) <= businessDate &&
        goodsOf(sold).some((name) => name !== "" && name === goods),
    );
  };
}

/** Sets the goods off against the orders of the import, and those `older` ones of the ledger that are still owed. */
export function watchReturns({ preview }: PreviewBuild, found: readonly ReturnedGoods[], older: Order[]) {
  const { orders, stats, warnings } = preview;
  const isUnpaid = findUnpaid([...orders, ...older]);
  const returned = found.map((each) => (!each.lowers && isUnpaid(each) ? { ...each, lowers: "debt" as const } : each));
  const left = new Set(returned);
  // One walk-in owes nothing less for what another one brought back.
  const known = returned
    .filter(({ lowers, order }) => lowers && order.customerName !== WALK_IN)
    .sort((a, b) => a.order.businessDate.localeCompare(b.order.businessDate));
  const setOff = (isMeant: (order: Order) => boolean) => {
    for (const each of known)
      if (left.has(each) && isMeant(each.order) && takeOffOrders(preview, older, each)) left.delete(each);
  };
  return {
    /** To be asked before a payment of the customer is booked: they pay what is left then. */
    setOffUntil(customerName: string, date: DateText) {
      setOff((order) => order.businessDate <= date && keyOf(order.customerName) === keyOf(customerName));
    },
    /** Sets off the others, and gives what lowers neither a debt nor what prepaid money had paid. */
    finish(): { lowers: ReturnedGoods["lowers"]; sum: Money }[] {
      setOff(() => true);
      const places = { debt: "从客户的欠款里减掉", prepaid: "退回客户的预存" };
      for (const [lowers, how] of Object.entries(places)) {
        const done = returned.filter((each) => !left.has(each) && each.lowers === lowers);
        if (done.length === 0) continue;
        stats.receivedAmount = sumMoney(orders, netReceived);
        stats.unpaidAmount = sumMoney(orders, ({ unpaidAmount }) => unpaidAmount);
        const sum = formatFixed(sumMoney(done, restOf));
        warnings.unshift(`${done.length} 张退货（合计 ${sum} 元）已${how}，从最早的单据算起`);
      }
      return [...left].map((each) => ({ lowers: each.lowers, sum: restOf(each) }));
    },
  };
}
