import { addDays, datePart, todayDate } from "./basics/dates";
import { roundMoney, sumMoney, toNumber } from "./basics/numbers";
import { movedMoney } from "./cashFlow";
import type { DateText, Money } from "./records/common";
import type { Account } from "./records/money";
import type { Order } from "./records/order";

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

/** What a change to an old order would do to balances that were counted since. */
export interface CountedChange {
  countedOn: DateText;
  /** By account id. */
  moved: ReadonlyMap<string, Money>;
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
    const amount = until && movedMoney(old, current, until).get(account.id);
    return amount ? [{ id: account.id, amount, countedOn: account.openingDate }] : [];
  });
  const [first] = counted;
  if (!first) return undefined;
  const sum = sumMoney([...movedMoney(old, current).values()], (amount) => amount);
  if (sum > 0 && today > addDays(first.countedOn, LATE_DAYS)) return undefined;
  return { countedOn: first.countedOn, moved: new Map(counted.map(({ id, amount }) => [id, amount])), sum };
}

/** The account with the balance that it has now, once so much more or less is in the books. */
export const keepBalance = (account: Account, moved: Money): Account => ({
  ...account,
  openingBalance: roundMoney(toNumber(account.openingBalance) - moved),
});
