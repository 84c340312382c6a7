import { addDays, datePart, nowDateTime } from "./basics/dates";
import { newId } from "./basics/ids";
import { roundMoney, sumMoney, toNumber } from "./basics/numbers";
import { settledWithPrepaid } from "./payments";
import type { DateText, Money } from "./records/common";
import type { Prepay } from "./records/customer";
import type { Order } from "./records/order";
import { MONEY_EPSILON } from "./vocabulary";

// What is left of a customer's prepaid money was told on a day: old orders that took some of it until then come and go
// beside the balance without changing it.

/** Names what stands beside a balance for such orders. */
const SPENT_BEFORE = "填余额时已经扣过的旧单据";

const isForOldOrders = ({ remark }: Prepay) => (remark ?? "").includes(SPENT_BEFORE);

/** What was told to be left, corrections included, and not what stands beside it. */
export const findOpenings = (prepays: readonly Prepay[]): Prepay[] =>
  prepays.filter((prepay) => prepay.opening && !isForOldOrders(prepay));

/** How much old orders took of a customer's balance by the day on which it was told. */
interface SpentBefore {
  customerId: string;
  customerName: string;
  date: DateText;
  amount: Money;
}

const firstDays = (prepays: readonly Prepay[]) => {
  const days = new Map<string, DateText>();
  for (const { customerId, date } of prepays) {
    const day = days.get(customerId);
    if (!day || date < day) days.set(customerId, date);
  }
  return days;
};

/**
 * What still lacks beside each balance, by the customer's id; below 0 there is more than their old orders took. Whoever stands in
 * no list of balances had nothing left.
 */
export function findSpentBefore(prepays: readonly Prepay[], orders: readonly Order[]): Map<string, SpentBefore> {
  const found = new Map<string, SpentBefore>();
  // What stands beside a balance may be older than the balance: its customer was not in the list that came first.
  const told = new Map([...firstDays(prepays.filter(({ opening }) => opening)), ...firstDays(findOpenings(prepays))]);
  const latest = [...told.values()].sort().at(-1);
  if (!latest) return found;
  const paidIn = firstDays(prepays);
  const dayFor = (customerId: string): DateText => {
    // What somebody paid in here was not there before.
    const first = paidIn.get(customerId);
    return told.get(customerId) ?? (first && first <= latest ? addDays(first, -1) : latest);
  };
  const add = ({ customerId, customerName }: Pick<SpentBefore, "customerId" | "customerName">, amount: Money) => {
    const before = found.get(customerId)?.amount ?? 0;
    found.set(customerId, {
      ...{ customerId, customerName, date: dayFor(customerId) },
      amount: roundMoney(before + amount),
    });
  };
  for (const prepay of prepays.filter(isForOldOrders)) {
    add(prepay, (prepay.kind === "refund" ? 1 : -1) * toNumber(prepay.amount));
  }
  for (const order of orders) {
    if (!order.customerId || !order.importedAt || !order.prepayAmount) continue;
    const day = dayFor(order.customerId);
    for (const { date, deduction } of settledWithPrepaid(order)) if (datePart(date) <= day) add(order, deduction);
  }
  return found;
}

/** What stands beside the balances of these customers for old orders that are gone. */
export const findReleased = (prepays: readonly Prepay[], orders: readonly Order[], customers: ReadonlySet<string>) =>
  [...findSpentBefore(prepays, orders).values()].filter(
    ({ customerId, amount }) => customers.has(customerId) && amount < -MONEY_EPSILON,
  );

/**
 * What its customer's balance gets back once an order no longer takes it, or only what is `left`: not what was gone when the
 * balance was told.
 */
export function prepaidBack(
  order: Order,
  { prepays, orders }: { prepays: readonly Prepay[]; orders: readonly Order[] },
  left: Money = 0,
): Money {
  const taken = Math.max(0, roundMoney(toNumber(order.prepayAmount) - left));
  if (!order.importedAt || taken <= MONEY_EPSILON) return taken;
  const others = orders.filter(({ id }) => id !== order.id);
  if (left > 0) others.push({ ...order, prepayAmount: left });
  const released = findReleased(prepays, others, new Set([order.customerId]));
  return roundMoney(taken + sumMoney(released, ({ amount }) => amount));
}

type Movement = Pick<Prepay, "customerId" | "customerName" | "kind" | "amount" | "date" | "remark">;

/** A movement of a balance from before this ledger: no account has it. */
export const openingMovement = (movement: Movement, operator: Pick<Prepay, "operatorId" | "operatorName">): Prepay => {
  const now = nowDateTime();
  const { operatorId, operatorName } = operator;
  return {
    id: newId("pp"),
    ...movement,
    accountId: "",
    payMethod: "无",
    ...{ operatorId, operatorName, createdAt: now, updatedAt: now },
    opening: true,
  };
};

/** What lets the balance hold beside so much, and once the orders are gone. */
export const keepPrepaid = (
  { amount, ...spent }: SpentBefore,
  operator: Pick<Prepay, "operatorId" | "operatorName">,
): Prepay => {
  const [kind, remark] = amount > 0 ? (["recharge", ""] as const) : (["refund", "更正："] as const);
  return openingMovement({ ...spent, kind, amount: Math.abs(amount), remark: `${remark}${SPENT_BEFORE}` }, operator);
};
