import { datePart } from "./basics/dates";
import { formatMoney, roundMoney, sumMoney, takeInTurn, toNumber } from "./basics/numbers";
import { isUnpaid, recomputeOrderPayment } from "./orderMath";
import type { Money } from "./records/common";
import type { Order, SetOff } from "./records/order";
import { MONEY_EPSILON, WALK_IN } from "./vocabulary";

// Goods that came back on account have an order of their own, which lowers what the customer owes for others.

/** What such an order takes off another one. */
export interface DebtSetOff {
  returnedId: string;
  orderId: string;
  amount: Money;
}

/** What the goods are worth beyond what went back for them and what they have lowered. */
export const restOfReturn = ({ totalAmount, refundedAmount, wipeAmount }: Order): Money =>
  roundMoney(-totalAmount - toNumber(refundedAmount) + toNumber(wipeAmount));

/** Whether the goods had lowered a debt whose order is gone. */
export const isWaiting = (order: Order) =>
  order.setOffs !== undefined && order.totalAmount < 0 && restOfReturn(order) > MONEY_EPSILON;

/** Takes the goods off these orders, the oldest first, as far as there is something to lower. */
export function planSetOffs(
  returned: Order,
  orders: readonly Order[],
  sumOf = ({ unpaidAmount }: Order): Money => unpaidAmount,
): DebtSetOff[] {
  const rest = restOfReturn(returned);
  const found = orders
    .filter((order) => sumOf(order) > MONEY_EPSILON && datePart(order.businessDate) <= datePart(returned.businessDate))
    .sort((a, b) => a.businessDate.localeCompare(b.businessDate));
  const parts = takeInTurn(rest, found.map(sumOf));
  return found.flatMap(({ id: orderId }, index) => {
    const amount = toNumber(parts[index]);
    return amount > 0 ? { returnedId: returned.id, orderId, amount } : [];
  });
}

/** Nothing where the order has it already, or less is owed by now. */
function bookSetOff(order: Order, { orderId, amount }: SetOff): Order | undefined {
  const setOffs = order.setOffs ?? [];
  if (setOffs.some((known) => known.orderId === orderId) || order.unpaidAmount < amount) return undefined;
  const wipeAmount = roundMoney(order.wipeAmount + amount);
  return recomputeOrderPayment(order, { setOffs: [...setOffs, { orderId, amount }], wipeAmount });
}

/** The order with those of them that are its own, be it that of the goods or one that they lower. */
export const withSetOffs = (order: Order, setOffs: readonly DebtSetOff[]): Order =>
  setOffs.reduce((changed, { returnedId, orderId, amount }) => {
    if (order.id === orderId) return bookSetOff(changed, { orderId: returnedId, amount }) ?? changed;
    return (order.id === returnedId && bookSetOff(changed, { orderId, amount: -amount })) || changed;
  }, order);

/** Whether the debt has been lowered by it. */
export const isSetOff = (debt: Order | undefined, { returnedId }: DebtSetOff): boolean =>
  debt?.setOffs?.some(({ orderId }) => orderId === returnedId) ?? false;

/** The order as it is without these others. Nothing where none of them has to do with it. */
export function withoutSetOffs(order: Order, gone: ReadonlySet<string>): Order | undefined {
  const setOffs = order.setOffs?.filter(({ orderId }) => !gone.has(orderId)) ?? [];
  const lost = sumMoney(order.setOffs ?? [], ({ amount }) => amount) - sumMoney(setOffs, ({ amount }) => amount);
  if (setOffs.length === toNumber(order.setOffs?.length)) return undefined;
  return recomputeOrderPayment(order, { setOffs, wipeAmount: roundMoney(order.wipeAmount - lost) });
}

const customerOf = ({ customerId, customerName }: Order) => customerId || customerName.trim();

/** Whether the order has got another customer since, and not just their record or a better name. */
export const isOfOther = (before: Order | undefined, now: Order | undefined): boolean =>
  before !== undefined &&
  now !== undefined &&
  customerOf(before) !== customerOf(now) &&
  before.customerName.trim() !== now.customerName.trim();

/** What the goods may lower: all that their customer owes. Walk-ins are not one. */
export const findNextSetOffs = (returned: Order, orders: readonly Order[]): DebtSetOff[] =>
  planSetOffs(
    returned,
    orders.filter(
      (order) => isUnpaid(order) && customerOf(order) === customerOf(returned) && customerOf(order) !== WALK_IN,
    ),
  );

/**
 * What becomes of other orders once some go, or get another customer: what goods that came back on them had lowered is owed
 * again, and goods that had lowered theirs lower something else. The debts come first: what they say counts, also where a
 * change broke off before the order of the goods knew of it.
 */
export function releaseSetOffs(gone: readonly Order[], ledger: readonly Order[]): Order[] {
  const ids = new Set(gone.map(({ id }) => id));
  const known = new Map(ledger.map((order) => [order.id, order]));
  const changed = new Map<string, Order>();
  const find = (id: string) => changed.get(id) ?? known.get(id);
  const put = (order: Order | undefined) => order && order !== find(order.id) && changed.set(order.id, order);

  const others = gone.flatMap(({ setOffs = [] }) => setOffs.map(({ orderId }) => orderId));
  const left = others.filter((id) => !ids.has(id));
  for (const id of new Set(left)) {
    const order = find(id);
    put(order && withoutSetOffs(order, ids));
  }
  const moved = gone.filter((order) => isOfOther(order, known.get(order.id))).map(({ id }) => id);
  for (const id of new Set([...left, ...moved])) {
    const returned = find(id);
    if (!returned || !isWaiting(returned)) continue;
    const debts = ledger.flatMap((order) => (ids.has(order.id) ? [] : (find(order.id) ?? [])));
    const lowered = debts.flatMap(({ id: orderId, setOffs = [] }) =>
      setOffs.flatMap((each) => (each.orderId === id ? { returnedId: id, orderId, amount: each.amount } : [])),
    );
    const mended = withSetOffs(returned, lowered);
    const next = isWaiting(mended) ? findNextSetOffs(mended, debts) : [];
    put(withSetOffs(mended, next));
    for (const { orderId } of next) {
      const debt = find(orderId);
      put(debt && withSetOffs(debt, next));
    }
  }
  return [...changed.values()].sort((a, b) => b.totalAmount - a.totalAmount);
}

const MOST_TOLD = 5;

/** What is owed for changed orders now, and was by the ledger; empty where that is the same. */
export function tellDebts(changed: readonly Order[], ledger: readonly Order[]): string {
  const before = new Map(ledger.map(({ id, unpaidAmount }) => [id, unpaidAmount]));
  const told = changed.flatMap(({ id, code, unpaidAmount }) => {
    const owed = before.get(id) ?? unpaidAmount;
    if (owed === unpaidAmount) return [];
    return `${code} 的欠款从 ${formatMoney(owed)} 变成 ${formatMoney(unpaidAmount)} 元`;
  });
  const more = told.length > MOST_TOLD ? `，共 ${told.length} 张` : "";
  return told.slice(0, MOST_TOLD).join("，") + more;
}
