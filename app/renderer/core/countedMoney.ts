import { addDays, datePart, todayDate } from "./basics/dates";
import { roundMoney, sumMoney, toNumber } from "./basics/numbers";
import { movedMoney } from "./cashFlow";
import type { DateText, DateTimeText, Money } from "./records/common";
import type { Account } from "./records/money";
import type { Order, OrderPayment } from "./records/order";
import { IMPORT_PAYMENT_NOTE, UNASSIGNED_ACCOUNT_ID } from "./vocabulary";

// Who enters the balance of an account has counted what lies there. Old orders may be corrected afterwards: that money was
// there or it was not, whatever the books said of it.

/**
 * The last day whose money the opening balance of an account was surely counted with; empty without such a balance. What the
 * shop sold on the very day of the count may have come after it; old orders were paid before.
 */
export function countedUntil({ openingBalance, openingDate }: Account, order?: Pick<Order, "importedAt">): DateText {
  if (!toNumber(openingBalance) || !openingDate) return "";
  return order?.importedAt ? openingDate : addDays(openingDate, -1);
}

/** Whether money that is entered now, for an earlier day, was surely there when its account was counted. */
export function wasCounted(
  { date, accountId }: Pick<OrderPayment, "date" | "accountId">,
  order: Order,
  accounts: readonly Account[],
): boolean {
  const account = accounts.find(({ id }) => id === accountId);
  return account !== undefined && date < todayDate() && date <= countedUntil(account, order);
}

/** What a change to an old order would do to balances that were counted since. */
export interface CountedChange {
  countedOn: DateText;
  /** By account id. */
  moved: ReadonlyMap<string, Money>;
  /** The same of money that was not counted, such as later payments: it moves in any case. */
  uncounted: ReadonlyMap<string, Money>;
  /** More money comes in than was there, and it may well have come just now; or less; or it only changes its account. */
  sum: Money;
}

/** The order as if its new payments had been entered in time. */
export function paidInTime(before: Order | undefined, after: Order): Order {
  const known = new Set(before?.payments?.map(({ id }) => id));
  const date = datePart(after.businessDate) || datePart(after.createdAt);
  const payments = after.payments?.map((payment) => (known.has(payment.id) ? payment : { ...payment, date }));
  return { ...after, ...(payments && { payments }) };
}

/**
 * The order with the money that moved later on the very day of the count put on the next. Its time tells; what was imported, or
 * bears the order's own day, has none.
 */
function partedByCount(order: Order, { openingDate, updatedAt }: Account): Order {
  if (datePart(order.businessDate) >= openingDate) return order;
  const part = <Moved extends { date: DateText; createdAt: DateTimeText; note?: string }>(moved: Moved): Moved => {
    const isOfThatDay = [moved.date, moved.createdAt].every((time) => datePart(time) === openingDate);
    const isLater = isOfThatDay && moved.createdAt > updatedAt && moved.note !== IMPORT_PAYMENT_NOTE;
    return isLater ? { ...moved, date: addDays(openingDate, 1) } : moved;
  };
  const { payments, refunds } = order;
  return {
    ...order,
    ...(payments && { payments: payments.map(part) }),
    ...(refunds && { refunds: refunds.map(part) }),
  };
}

/** So long after the count, old payments may still be missing in the books. Later on, money comes when it is entered. */
const LATE_DAYS = 31;

/** The order before and after the change: new ones have no first, deleted ones no second. */
export function findCountedChange(
  before: Order | undefined,
  after: Order | undefined,
  accounts: readonly Account[],
  today = todayDate(),
): CountedChange | undefined {
  const businessDate = after?.businessDate ?? before?.businessDate ?? "";
  // Another day alone moves no money.
  const old = before && { ...before, businessDate };
  const current = after && paidInTime(before, after);
  const counted = accounts.flatMap((account) => {
    const until = countedUntil(account, before ?? after);
    const [first, second] = [old, current].map((order) => order && partedByCount(order, account));
    const amount = until && movedMoney(first, second, until).get(account.id);
    return amount ? [{ id: account.id, amount, countedOn: account.openingDate }] : [];
  });
  const [first] = counted;
  if (!first) return undefined;
  const all = movedMoney(old, current);
  const sum = sumMoney([...all.values()], (amount) => amount);
  if (sum > 0 && today > addDays(first.countedOn, LATE_DAYS)) return undefined;
  const moved = new Map(counted.map(({ id, amount }) => [id, amount]));
  const others = [...new Set([...all.keys(), ...moved.keys()])]
    .map((id) => [id, roundMoney(toNumber(all.get(id)) - toNumber(moved.get(id)))] as const)
    .filter(([id, amount]) => amount !== 0 && id !== UNASSIGNED_ACCOUNT_ID);
  return { countedOn: first.countedOn, moved, uncounted: new Map(others), sum };
}

/** The account with the balance that it has now, once so much more or less is in the books. */
export const keepBalance = (account: Account, moved: Money): Account => ({
  ...account,
  openingBalance: roundMoney(toNumber(account.openingBalance) - moved),
});
