import { datePart } from "../../../core/basics/dates";
import { formatFixed, sumMoney } from "../../../core/basics/numbers";
import { netReceived } from "../../../core/orderMath";
import { owePrepaid } from "../../../core/payments";
import type { DateText, Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { isWaiting, planSetOffs, restOfReturn, withSetOffs } from "../../../core/setOffs";
import { MONEY_EPSILON, WALK_IN } from "../../../core/vocabulary";
import { keyOf } from "./cells";
import type { ImportPreview, PreviewBuild } from "./preview";

/** Goods that came back, of which the customer has not got all the money. */
export interface ReturnedGoods {
  order: Order;
  /** What the rest lowers, as far as the book says it: the customer's debt, or what their prepaid money had paid. */
  lowers: "debt" | "prepaid" | "";
}

/**
 * Takes it off what their customer owes for the orders before them, or had paid with prepaid money, the oldest first. Gives how
 * much that was.
 */
function takeOffOrders(
  { orders, setOffs }: ImportPreview,
  older: Order[],
  { order: returned, lowers }: ReturnedGoods,
): Money {
  const isPrepaid = lowers === "prepaid";
  const sumOf = ({ prepayAmount, unpaidAmount }: Order) => (isPrepaid ? prepayAmount : unpaidAmount);
  const own = [...orders, ...(isPrepaid ? [] : older)].filter(
    (order) => sumOf(order) > MONEY_EPSILON && keyOf(order.customerName) === keyOf(returned.customerName),
  );
  const found = planSetOffs(returned, own, sumOf);
  // Where less is owed than new goods were worth, some money went back for them after all.
  const taken = sumMoney(found, ({ amount }) => amount);
  if (taken !== restOfReturn(returned) && !isWaiting(returned)) return 0;
  const parts = new Map(found.map(({ orderId, amount }) => [orderId, amount]));
  for (const list of [orders, older]) {
    for (const [place, order] of list.entries()) {
      const part = parts.get(order.id);
      if (part) list[place] = withSetOffs(isPrepaid ? owePrepaid(order, part) : order, found);
      else if (order.id === returned.id) list[place] = withSetOffs(order, found);
    }
  }
  const made = new Set(orders.map(({ id }) => id));
  setOffs.push(...found.filter(({ orderId, returnedId }) => !made.has(orderId) || !made.has(returnedId)));
  return taken;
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
        sold.totalAmount >= restOfReturn(returned.order) &&
        datePart(sold.businessDate) <= businessDate &&
        goodsOf(sold).some((name) => name !== "" && name === goods),
    );
  };
}

/** Sets the goods off against the orders of the import, and those `older` ones of the ledger that are still owed. */
export function watchReturns({ preview, context }: PreviewBuild, found: readonly ReturnedGoods[], older: Order[]) {
  const { orders, stats, warnings } = preview;
  const isUnpaid = findUnpaid([...orders, ...older]);
  const returned = [
    ...found.map((each) => (!each.lowers && isUnpaid(each) ? { ...each, lowers: "debt" as const } : each)),
    ...context.orders.filter(isWaiting).map((order) => ({ order, lowers: "debt" as const })),
  ];
  const taken = new Map<ReturnedGoods, Money>();
  // One walk-in owes nothing less for what another one brought back.
  const known = returned
    .filter(({ lowers, order }) => lowers && order.customerName !== WALK_IN)
    .sort((a, b) => a.order.businessDate.localeCompare(b.order.businessDate));
  const setOff = (isMeant: (order: Order) => boolean) => {
    for (const each of known) {
      const sum = !taken.has(each) && isMeant(each.order) ? takeOffOrders(preview, older, each) : 0;
      if (sum > 0) taken.set(each, sum);
    }
  };
  return {
    /** To be asked before a payment of the customer is booked: they pay what is left then. */
    setOffUntil(customerName: string, date: DateText) {
      setOff((order) => order.businessDate <= date && keyOf(order.customerName) === keyOf(customerName));
    },
    /** Sets off the others, and gives what lowers neither a debt nor what prepaid money had paid. */
    finish(): (ReturnedGoods & { sum: Money })[] {
      setOff(() => true);
      const places = { debt: "从客户的欠款里减掉", prepaid: "退回客户的预存" };
      for (const [lowers, how] of Object.entries(places)) {
        const done = [...taken].filter(([each]) => each.lowers === lowers);
        if (done.length === 0) continue;
        stats.receivedAmount = sumMoney(orders, netReceived);
        stats.unpaidAmount = sumMoney(orders, ({ unpaidAmount }) => unpaidAmount);
        const sum = formatFixed(sumMoney(done, ([, amount]) => amount));
        warnings.unshift(`${done.length} 张退货（合计 ${sum} 元）已${how}，从最早的单据算起`);
      }
      const unclear = returned.filter((each) => !taken.has(each) && !isWaiting(each.order));
      return unclear.map((each) => ({ ...each, sum: restOfReturn(each.order) }));
    },
  };
}
