import { addDays, datePart, todayDate } from "./basics/dates";
import { roundMoney, toNumber } from "./basics/numbers";
import {
  expenseLedgerEntries,
  flowsOf,
  incomeLedgerEntries,
  movedMoney,
  orderLedgerEntries,
  prepayLedgerEntries,
  purchaseLedgerEntries,
} from "./cashFlow";
import type { DateText, DateTimeText, Money } from "./records/common";
import type { Prepay } from "./records/customer";
import type { Account, Expense, Income, LedgerEntry } from "./records/money";
import type { Order } from "./records/order";
import type { Purchase } from "./records/purchasing";
import { IMPORT_PAYMENT_NOTE, UNASSIGNED_ACCOUNT_ID } from "./vocabulary";

// Who enters the balance of an account has counted what lies there. Books of the time before may be entered or corrected
// afterwards: that money was there or it was not, whatever the books said of it.

/** Whether somebody has counted what lies on the account. */
export const isCounted = ({ openingBalance, openingDate, keptMoney }: Account) =>
  openingDate !== "" && (toNumber(openingBalance) !== 0 || keptMoney !== undefined);

/**
 * The last day whose money the opening balance of an account was surely counted with; empty without such a balance. What the
 * shop sold or paid on the very day of the count may have come after it; old orders were paid before.
 */
export function countedUntil(account: Account, isImported = false): DateText {
  if (!isCounted(account)) return "";
  return isImported ? account.openingDate : addDays(account.openingDate, -1);
}

/** An order as if its new payments had been entered in time. */
function paidInTime<After extends MoneyRecord | undefined>(
  before: MoneyRecord | null | undefined,
  after: After,
): After {
  if (!after || !("businessDate" in after)) return after;
  const known = new Set(before && "businessDate" in before ? before.payments?.map(({ id }) => id) : []);
  const date = datePart(after.businessDate) || datePart(after.createdAt);
  const payments = after.payments?.map((payment) => (known.has(payment.id) ? payment : { ...payment, date }));
  return { ...after, ...(payments && { payments }) };
}

/**
 * An order with the money that moved later on the very day of the count put on the next. Its time tells; what was imported, or
 * bears the order's own day, has none.
 */
function partedByCount(order: MoneyRecord, { openingDate, updatedAt }: Account): MoneyRecord {
  if (!("businessDate" in order) || datePart(order.businessDate) >= openingDate) return order;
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

/** So long after the count, what was paid for old orders may still be missing. Later on, money comes when it is entered. */
const LATE_DAYS = 31;

export type MoneyRecord = Order | Purchase | Expense | Income | Prepay;

/** How a record moves money. */
export function entriesOf(record: MoneyRecord): readonly LedgerEntry[] {
  if ("businessDate" in record) return orderLedgerEntries(record);
  if ("items" in record) return purchaseLedgerEntries(record);
  if ("settled" in record) return expenseLedgerEntries(record);
  return "payer" in record ? incomeLedgerEntries(record) : prepayLedgerEntries(record);
}

/** Another day alone moves no money. */
const withDayOf = (record: MoneyRecord, other: MoneyRecord): MoneyRecord =>
  "businessDate" in other ? { ...record, businessDate: other.businessDate } : { ...record, date: other.date };

/** What a change to the books of earlier days would do to balances that were counted since. */
export interface CountedChange<After = unknown> {
  countedOn: DateText;
  /** By account id. */
  moved: ReadonlyMap<string, Money>;
  /** The same of money that was not counted, such as later payments: it moves in any case. */
  uncounted: ReadonlyMap<string, Money>;
  /** Only the order is old: its payment bears the day of today, and may well have come just now. */
  isOfToday: boolean;
  /** The record as it is to be saved where the balances stay. */
  kept: After;
}

/**
 * The one rule for money that is entered, corrected or deleted after its account was counted: it was there already when its
 * day lies before the count, and so may be what is paid now for an imported order. New records have no first, deleted ones no
 * second. `isDated`: the user has said on which day an order was paid.
 */
export function findCountedChange<After extends MoneyRecord | undefined>(
  before: MoneyRecord | null | undefined,
  after: After,
  accounts: readonly Account[],
  { isDated = false, today = todayDate() } = {},
): CountedChange<After> | undefined {
  const counted = accounts.filter(isCounted);
  const old = before && after ? withDayOf(before, after) : before;
  const isImported = !!before && "importedAt" in before && !!before.importedAt;
  const isNear = counted.some(({ openingDate }) => today <= addDays(openingDate, LATE_DAYS));
  const mayBeLate = !isDated && (!before || (isImported && isNear));
  const kept = mayBeLate ? paidInTime(before, after) : after;

  const movedBy = (current: MoneyRecord | undefined) =>
    counted.flatMap((account) => {
      const [first = [], second = []] = [old, current].map((record) =>
        record ? entriesOf(partedByCount(record, account)) : [],
      );
      const amount = movedMoney(first, second, countedUntil(account, isImported)).get(account.id);
      return amount ? [{ id: account.id, amount, countedOn: account.openingDate }] : [];
    });
  const changes = movedBy(kept);
  const [first] = changes;
  if (!first) return undefined;
  const moved = new Map(changes.map(({ id, amount }) => [id, amount]));
  const all = movedMoney(old ? entriesOf(old) : [], after ? entriesOf(after) : []);
  const others = [...new Set([...all.keys(), ...moved.keys()])]
    .map((id) => [id, roundMoney(toNumber(all.get(id)) - toNumber(moved.get(id)))] as const)
    .filter(([id, amount]) => amount !== 0 && id !== UNASSIGNED_ACCOUNT_ID);
  const isOfToday = !!before && movedBy(after).length === 0;
  return { countedOn: first.countedOn, moved, uncounted: new Map(others), isOfToday, kept };
}

/** What an account was counted with of the money of old orders. Where it lies on no account, nobody has counted it. */
export function countedWith(account: Account, orders: readonly Order[]): Money {
  if (!isCounted(account) || account.id === UNASSIGNED_ACCOUNT_ID) return 0;
  // There may be many thousands.
  const concerned = orders.filter((order) =>
    [order, ...(order.payments ?? []), ...(order.refunds ?? [])].some(({ accountId }) => accountId === account.id),
  );
  const entries = concerned.flatMap((order) => entriesOf(partedByCount(order, account)));
  return flowsOf(account.id, entries, countedUntil(account, true));
}

/** The account with the balance that it has now, once so much more or less is in the books. */
export const keepBalance = (account: Account, moved: Money): Account => ({
  ...account,
  openingBalance: roundMoney(toNumber(account.openingBalance) - moved),
  keptMoney: roundMoney(toNumber(account.keptMoney) + moved),
});
