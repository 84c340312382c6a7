import { accountNameOf, hasAccounts } from "./accounts";
import { addDays, datePart } from "./basics/dates";
import { formatMoney, roundMoney, sumMoney, toNumber } from "./basics/numbers";
import {
  expenseLedgerEntries,
  flowsOf,
  incomeLedgerEntries,
  movedMoney,
  orderLedgerEntries,
  prepayLedgerEntries,
  purchaseLedgerEntries,
} from "./cashFlow";
import { settledPayments } from "./payments";
import { moneyPaid, purchasePayments, splitPayments } from "./purchasing";
import type { DateText, DateTimeText, Money } from "./records/common";
import type { Prepay } from "./records/customer";
import type { Account, Expense, Income, LedgerEntry } from "./records/money";
import type { Order, OrderPayment, Refund } from "./records/order";
import type { Purchase } from "./records/purchasing";
import { IMPORT_PAYMENT_NOTE, MONEY_EPSILON, UNASSIGNED_ACCOUNT_ID } from "./vocabulary";

// Who enters the balance of an account has counted what lies there. Books of the time before may be entered or corrected
// afterwards: that money was there or it was not, whatever the books said of it.

/** Whether somebody has counted what lies on the account. */
export const isCounted = ({ openingBalance, openingDate, keptMoney }: Account) =>
  openingDate !== "" && (toNumber(openingBalance) !== 0 || keptMoney !== undefined);

/** Whether the account's balance is the owner's to change: whoever takes money could make it agree with what is left. */
export const holdsBalance = (account: Account) => toNumber(account.openingBalance) !== 0 || isCounted(account);

export type MoneyRecord = Order | Purchase | Expense | Income | Prepay;

/** When somebody typed what lies on the account; empty where its opening balance is that of a day. */
export const timeOfCount = ({ countedAt = "", openingDate, updatedAt }: Account): DateTimeText =>
  // Older versions take another balance without a word of the count before it.
  countedAt === updatedAt && datePart(countedAt) === openingDate ? countedAt : "";

/** When an order came in: it may bear an earlier time than that of its entry. It names no seconds. */
function timeOfOrder({ businessDate, createdAt }: Order): DateTimeText {
  if (businessDate >= createdAt.slice(0, businessDate.length)) return createdAt;
  return businessDate === datePart(businessDate) ? businessDate : `${businessDate}:59`;
}

/** Whether the money that bears the very day of the count was there before it, unless somebody says otherwise. */
function comesFirst(record: MoneyRecord, account: Account): boolean {
  if ("importedAt" in record && record.importedAt) return true;
  const countedAt = timeOfCount(account);
  // On the day on which the books begin, the customers' old prepaid money is entered.
  if (!countedAt || !record.createdAt) return "kind" in record && record.kind === "recharge";
  if ("businessDate" in record) return timeOfOrder(record) <= countedAt;
  // Only orders bear a time. Of the others, what is entered on a later day was forgotten on that one.
  return record.createdAt <= countedAt || datePart(record.createdAt) > account.openingDate;
}

/** Whether the balance was entered later than on the day that it is of. */
export const isOfEarlierDay = ({ openingDate, updatedAt }: Account) => datePart(updatedAt) > openingDate;

/** Whether it was counted on that day, and holds all of it. An opening balance lay there before the day's first money. */
export const isOfWholeDay = (account: Account) =>
  isOfEarlierDay(account) &&
  // Imports of older versions told what was left at the end of an earlier day with an empty time; nothing else has one.
  (account.countedAt === "" || datePart(account.countedAt ?? "") === account.openingDate);

/** The count of what lay there on a day, entered at some time: of an earlier day, that is what was left at its end. */
export const countOfDay = (day: DateText, enteredAt: DateTimeText): DateTimeText =>
  day < datePart(enteredAt) ? `${day} 23:59:59` : enteredAt;

/**
 * The last day whose money the opening balance of an account was surely counted with; empty without such a balance. What the
 * shop sold or paid on the very day of the count may have come after it. Old orders were paid before, and on that day the
 * customers' old prepaid money is entered.
 */
export function countedUntil(account: Account, isFirst = false): DateText {
  if (!isCounted(account)) return "";
  const { openingDate, updatedAt } = account;
  // A mistyped year: nobody has counted money that was still to come.
  const day = updatedAt && openingDate > datePart(updatedAt) ? datePart(updatedAt) : openingDate;
  const holdsDay = isOfEarlierDay(account) ? isOfWholeDay(account) : isFirst;
  return holdsDay ? day : addDays(day, -1);
}

/** How a record moves money. */
export function entriesOf(record: MoneyRecord): readonly LedgerEntry[] {
  if ("businessDate" in record) return orderLedgerEntries(record);
  if ("items" in record) return purchaseLedgerEntries(record);
  if ("settled" in record) return expenseLedgerEntries(record);
  return "payer" in record ? incomeLedgerEntries(record) : prepayLedgerEntries(record);
}

/** What came and went on no account. */
const unassignedFlow = (record: MoneyRecord | null | undefined): Money =>
  sumMoney(
    record ? entriesOf(record).filter(({ accountId }) => accountId === UNASSIGNED_ACCOUNT_ID) : [],
    ({ amount }) => amount,
  );

/**
 * Why a record may not be saved with more money on no account than before: no count would miss it. Empty when it may, as in a
 * shop without accounts. Old money stays where it is.
 */
export function refuseUnassigned(
  before: MoneyRecord | null | undefined,
  after: MoneyRecord,
  accounts: readonly Account[],
): string {
  const isMore = hasAccounts(accounts) && unassignedFlow(after) > unassignedFlow(before) + MONEY_EPSILON;
  return isMore ? "请选择账户：钱从哪儿进、从哪儿出要对得上" : "";
}

/** The day that the record bears. */
export const dayOf = (record: MoneyRecord): DateText =>
  "businessDate" in record ? datePart(record.businessDate) || datePart(record.createdAt) : datePart(record.date);

/** The day of some money, from the one that it bears itself and the time at which it was entered, where that is known. */
type ChangeDay = (own: DateText | undefined, enteredAt: DateTimeText | undefined) => DateText | undefined;

/** The record with other days for its money. What has none of its own bears that of the record. */
function withDays(record: MoneyRecord, change: ChangeDay, former = dayOf(record)): MoneyRecord {
  if ("businessDate" in record) {
    const payments = settledPayments({ ...record, businessDate: former }, `${record.id}-earlier`).map((payment) => ({
      ...payment,
      date: change(datePart(payment.date), payment.createdAt) ?? former,
    }));
    return { ...record, payments };
  }
  if (!("items" in record)) {
    return { ...record, paidOn: change(record.paidOn, "paidAt" in record ? record.paidAt : undefined) };
  }
  const payments = purchasePayments(record).map((paid) => ({ ...paid, date: change(paid.date, paid.createdAt) }));
  return { ...record, payments };
}

/** An order whose first money came in with it, and not when it was entered. */
const paidAtOnce = <Entered extends MoneyRecord>(record: Entered): Entered =>
  "businessDate" in record && record.payments
    ? {
        ...record,
        payments: record.payments.map((payment) =>
          payment.createdAt === record.createdAt ? { ...payment, createdAt: timeOfOrder(record) } : payment,
        ),
      }
    : record;

/**
 * A purchase that was paid and costs more now, with the difference paid when it was entered: its price was wrong. Nothing where
 * no more was paid. What pays a debt is no correction, and what a customer adds to an order is collected now.
 */
function correctedUp<After extends MoneyRecord>(before: MoneyRecord, after: After): After | undefined {
  if (!("supplierName" in before && "supplierName" in after)) return undefined;
  const isPaidUp = before.totalAmount - before.paidAmount <= MONEY_EPSILON;
  if (!isPaidUp || moneyPaid(after) <= moneyPaid(before) + MONEY_EPSILON) return undefined;
  const { date, createdAt } = before;
  const last = (after.payments?.length ?? 0) - 1;
  return {
    ...after,
    payments: after.payments?.map((payment, place) => (place === last ? { ...payment, date, createdAt } : payment)),
  };
}

/** The order with what was paid at once on its new day: its day was mistyped. What was collected later keeps its own. */
function withDayCorrected(before: Order, after: Order): Order {
  const [former, day] = [dayOf(before), dayOf(after)];
  const part = (payment: OrderPayment): OrderPayment => {
    if (datePart(payment.date) !== former) return payment;
    if (payment.createdAt === before.createdAt) return { ...payment, date: day };
    const isAtOnce = payment.createdAt === timeOfOrder(before);
    return isAtOnce ? { ...payment, date: day, createdAt: timeOfOrder(after) } : payment;
  };
  return former === day || !after.payments ? after : { ...after, payments: after.payments.map(part) };
}

/** An expense that was once said to be paid, and is so again, as it was then: only by mistake it was owed in between. */
const paidAsBefore = <After extends MoneyRecord>(before: MoneyRecord, after: After): After | undefined =>
  "settled" in before && "settled" in after && !before.settled && after.settled && before.paidOn
    ? { ...after, paidOn: before.paidOn, paidAt: after.createdAt }
    : undefined;

/**
 * A record with the money that moved after the count, though its day doesn't say so, put on the day after it. Of an order the
 * time tells; what was imported, or bears the order's own day, has none. Anything else was asked about when it was entered
 * later, and bears a day of its own where it had moved before.
 */
function partedByCount(record: MoneyRecord, account: Account): MoneyRecord {
  const { openingDate, updatedAt } = account;
  const next = addDays(openingDate, 1);
  if (!("businessDate" in record)) {
    if (record.createdAt > updatedAt) return withDays(record, (own) => own || next);
    const isLater = (day: DateText, enteredAt = "") => day === openingDate && enteredAt > updatedAt;
    return withDays(record, (own, enteredAt) => (isLater(own || dayOf(record), enteredAt) ? next : own));
  }
  if (!timeOfCount(account) && datePart(record.businessDate) >= openingDate) return record;
  const part = <Moved extends { date: DateText; createdAt: DateTimeText; note?: string }>(moved: Moved): Moved => {
    const isOfThatDay = [moved.date, moved.createdAt].every((time) => datePart(time) === openingDate);
    const isLater = isOfThatDay && moved.createdAt > updatedAt && moved.note !== IMPORT_PAYMENT_NOTE;
    return isLater ? { ...moved, date: next } : moved;
  };
  const { payments, refunds } = record;
  return {
    ...record,
    ...(payments && { payments: payments.map(part) }),
    ...(refunds && { refunds: refunds.map(part) }),
  };
}

/**
 * The order's money, with what is new and bears the very day of a count put on the day of its entry: on which side of
 * the count it moved, only somebody who was there knows.
 */
function movedSince(before: Order, after: Order, accounts: readonly Account[]): Pick<Order, "payments" | "refunds"> {
  const known = new Set([...(before.payments ?? []), ...(before.refunds ?? [])].map(({ id }) => id));
  const part = <Moved extends Pick<Refund, "id" | "date" | "accountId" | "createdAt">>(moved: Moved): Moved => {
    const entered = datePart(moved.createdAt);
    const isAtCount = accounts.some(({ id, openingDate }) => id === moved.accountId && openingDate === moved.date);
    // What came in with the order may have had no entry yet.
    const isNew = !known.has(moved.id) && moved.createdAt !== before.createdAt;
    return isAtCount && isNew && entered > moved.date ? { ...moved, date: entered } : moved;
  };
  return { payments: after.payments?.map(part), refunds: after.refunds?.map(part) };
}

/** Whether some of a record's money lies on the account: most lie on one of many, and there may be thousands. */
const isOn = ({ id }: Account, record: MoneyRecord) =>
  [
    record,
    ...(("payments" in record && record.payments) || []),
    ...(("refunds" in record && record.refunds) || []),
  ].some(({ accountId }) => (accountId || UNASSIGNED_ACCOUNT_ID) === id);

/** What of a record's money an account was counted with. */
const countedPart = (account: Account, record: MoneyRecord | null | undefined): Money =>
  record && isCounted(account) && isOn(account, record)
    ? flowsOf(account.id, entriesOf(partedByCount(record, account)), countedUntil(account, comesFirst(record, account)))
    : 0;

/** What becomes of the balances when a record is saved, or deleted. */
export interface Outcome<After = unknown> {
  /** The record as it is to be saved. */
  record: After;
  /** By how much the entries of each account change, by its id. */
  all: ReadonlyMap<string, Money>;
  /** So much of it was there when the accounts were counted, and changes their opening balances instead. */
  kept: ReadonlyMap<string, Money>;
  /** What the accounts hold more or less. */
  moved: ReadonlyMap<string, Money>;
}

export interface CountedChange<After = unknown> {
  /** What follows from the days. */
  usual: Outcome<After>;
  /** Only the user knows when the money moved: another day of the record says that it did so then, or changes nothing. */
  either?: {
    accounts: readonly Account[];
    following: Outcome<After>;
    staying: Outcome<After>;
    /** The new day lies before the count. */
    isOld: boolean;
    /** It most likely moves now, though its day is that of the count, or before it. */
    isNow?: boolean;
    /** More was paid before the count than the goods cost: the supplier may have paid it back. */
    isPaidBack?: boolean;
    /** An expense or income is less than it was at the count: a part may have gone back. */
    isLowered?: boolean;
  };
}

/** Whether a supplier who had more than the goods cost now has less. */
const isPaidBack = (before: MoneyRecord, after: MoneyRecord) =>
  "supplierName" in before &&
  "supplierName" in after &&
  moneyPaid(before) - after.totalAmount > MONEY_EPSILON &&
  moneyPaid(before) - moneyPaid(after) > MONEY_EPSILON;

/** Whether it is the same expense or income with a smaller sum. */
const isLowered = (before: MoneyRecord, after: MoneyRecord) =>
  "category" in before && "category" in after && before.amount - after.amount > MONEY_EPSILON;

export const tellMoved = (moved: readonly { name: string; amount: Money }[]) =>
  moved.map(({ name, amount }) => `「${name}」${amount < 0 ? "少" : "多"} ${formatMoney(Math.abs(amount))}`).join("，");

export const tellSums = (sums: ReadonlyMap<string, Money>, accounts: readonly Account[]) =>
  tellMoved([...sums].map(([id, amount]) => ({ name: accountNameOf(id, accounts), amount })));

const withoutZeros = (sums: readonly (readonly [string, Money])[]) =>
  new Map(sums.filter(([, amount]) => Math.abs(amount) > MONEY_EPSILON));

/**
 * The time of a count that was wrong by what is entered now, or by more: whoever looks for what is missing remembers what they
 * forgot. Empty where nothing speaks for that, and of orders and prepayments, which come in all day and bear their time.
 */
function countExplainedBy(after: MoneyRecord, { moved }: Outcome, accounts: readonly Account[]): DateTimeText {
  const account = accounts.find(({ id }) => id === after.accountId);
  if (!account || "businessDate" in after || "kind" in after || dayOf(after) !== account.openingDate) return "";
  const [amount, more] = [toNumber(moved.get(account.id)), toNumber(account.foundMore)];
  const isPart = amount * more > 0 && Math.abs(amount) <= Math.abs(more) + MONEY_EPSILON;
  return isPart ? timeOfCount(account) : "";
}

/**
 * The one rule for money that is entered, corrected or deleted after its account was counted: what was there already stays in
 * the balance, and what has moved it since moves it back. It asks about a new record from before the count, about one whose day
 * comes to lie on the other side of it, and about a purchase that was paid then and costs more now. What bears the time of its
 * entry is asked about only where the count was wrong by it. New records have no first, deleted ones no second.
 */
export function findCountedChange<After extends MoneyRecord | undefined>(
  before: MoneyRecord | null | undefined,
  after: After,
  accounts: readonly Account[],
): CountedChange<After> {
  const entries = before ? entriesOf(before) : [];
  const parts = accounts.map((account) => [account, countedPart(account, before)] as const);
  const outcomeOf = (record: After): Outcome<After> => {
    const all = movedMoney(entries, record ? entriesOf(record) : []);
    const kept = withoutZeros(
      parts.map(([account, part]) => [account.id, roundMoney(countedPart(account, record) - part)]),
    );
    const left = [...new Set([...all.keys(), ...kept.keys()])]
      .filter((id) => id !== UNASSIGNED_ACCOUNT_ID)
      .map((id) => [id, roundMoney(toNumber(all.get(id)) - toNumber(kept.get(id)))] as const);
    return { record, all, kept, moved: withoutZeros(left) };
  };
  const usual = outcomeOf(after);
  if (!after) return { usual };
  const countedAt = before ? "" : countExplainedBy(after, usual, accounts);
  if (countedAt) {
    const payments = "payments" in after && after.payments?.map((payment) => ({ ...payment, createdAt: countedAt }));
    const following = outcomeOf({ ...after, createdAt: countedAt, ...(payments && { payments }) });
    const asked = accounts.filter(({ id }) => id === after.accountId);
    return { usual, either: { accounts: asked, following, staying: usual, isOld: true } };
  }
  if (before && isPaidBack(before, after) && usual.kept.size > 0 && usual.moved.size === 0) {
    // The day of the purchase keeps what it paid.
    const payments = splitPayments(after as Purchase, before as Purchase, after.updatedAt, null, true);
    const following = outcomeOf({ ...after, payments });
    const asked = accounts.filter(({ id }) => usual.kept.has(id));
    return { usual, either: { accounts: asked, following, staying: usual, isOld: false, isPaidBack: true } };
  }

  if (before && isLowered(before, after) && usual.kept.size > 0 && usual.moved.size === 0) {
    const since = { ...usual, kept: new Map(), moved: usual.all };
    const asked = accounts.filter(({ id }) => usual.kept.has(id));
    return { usual, either: { accounts: asked, following: usual, staying: since, isOld: true, isLowered: true } };
  }

  if (before && "businessDate" in before && "businessDate" in after) {
    const staying = outcomeOf({ ...after, ...movedSince(before, after, accounts) });
    const asked = accounts.filter(
      (account) => !isOfWholeDay(account) && staying.moved.get(account.id) !== usual.moved.get(account.id),
    );
    if (asked.length > 0) return { usual, either: { accounts: asked, following: usual, staying, isOld: true } };
  }

  const again = before && paidAsBefore(before, after);
  const corrected = again ?? (before && parts.some(([, part]) => part !== 0) && correctedUp(before, after));
  if (corrected) {
    const following = outcomeOf(corrected);
    const asked = accounts.filter(({ id }) => following.moved.get(id) !== usual.moved.get(id));
    const either = { accounts: asked, following, staying: usual, isOld: true, isNow: again !== undefined };
    if (asked.length > 0) return { usual, either };
  }

  // What lay on no counted account is as good as new there.
  const counted = new Set(accounts.filter(isCounted).map(({ id }) => id));
  const known = before && entries.some(({ accountId }) => counted.has(accountId)) ? before : undefined;
  const isOldOn = (account: Account, record: MoneyRecord | undefined) =>
    !!record && dayOf(record) <= countedUntil(account, comesFirst(record, account));
  const [former, day, entered] = [before ? dayOf(before) : "", dayOf(after), datePart(after.createdAt)];
  const withDay = (change: ChangeDay) => withDays(after, change, former || day);
  const dated = (change: ChangeDay) => outcomeOf(withDay(change) as After);
  // An order of last week that is entered today, as paid, was paid last week, unless somebody is asked and says otherwise.
  const isOldOrder = !before && "businessDate" in after && day < entered;
  const redated =
    before && "businessDate" in before && "businessDate" in after ? withDayCorrected(before, after) : after;
  const unasked = isOldOrder
    ? outcomeOf({ ...after, payments: after.payments?.map((payment) => ({ ...payment, date: day })) })
    : outcomeOf(redated as After);
  // Who tops up today pays now. What they had paid in before this ledger began is entered as such, and moves no money.
  const isPaidNow = !before && "kind" in after && day === entered;
  if (isPaidNow || accounts.every((account) => isOldOn(account, known) === isOldOn(account, after)))
    return { usual: unasked };
  // Nobody was asked yet about the day of what came in with an order, and was entered after the count.
  const isLate = accounts.some(({ id, updatedAt }) => id === after.accountId && after.createdAt > updatedAt);
  const isUndated = (enteredAt?: DateTimeText) => !before || (!known && isLate && enteredAt === after.createdAt);
  const moved = withDay((own, enteredAt) => (!own || own === former || isUndated(enteredAt) ? day : own));
  const following = outcomeOf(paidAtOnce(moved) as After);
  // Another count must find new money on its day. That of a top-up on the day of the count doesn't tell, only its time.
  const isToldByTime = accounts.some(
    (account) => account.id === after.accountId && entered <= countedUntil(account, comesFirst(after, account)),
  );
  const staying =
    !before && isToldByTime
      ? usual
      : dated((own, enteredAt) => (!own || (own === day && isUndated(enteredAt)) ? entered : own));
  const asked = accounts.filter(({ id }) => following.moved.get(id) !== staying.moved.get(id));
  const isOld = asked.some((account) => isOldOn(account, after));
  if (asked.length === 0) return { usual: unasked };
  return { usual, either: { accounts: asked, following, staying, isOld } };
}

/**
 * What comes to the books only now, though it was entered before its account was counted: there it is twice, unless it was
 * missing then. The same of what was deleted `at` a time before the count.
 */
export const lateMoney = (
  before: MoneyRecord | undefined,
  after: MoneyRecord | undefined,
  accounts: readonly Account[],
  at: DateTimeText = after?.updatedAt ?? "",
): ReadonlyMap<string, Money> => {
  // An imported order bears its old day as its time, and its import has settled the balances.
  const importedAt = (after && "importedAt" in after && after.importedAt) || "";
  const counted = accounts.filter((account) => [at, importedAt].every((time) => time <= timeOfCount(account)));
  return findCountedChange(before, after, counted).usual.kept;
};

/** What a new or changed record takes out of accounts now, though it bears a day before their count: few look there again. */
export function backdatedPayout(
  before: MoneyRecord | undefined,
  record: MoneyRecord,
  accounts: readonly Account[],
): ReadonlyMap<string, Money> {
  const day = dayOf(record);
  if (day >= datePart(record.updatedAt)) return new Map();
  const { usual, either } = findCountedChange(before, record, accounts);
  const counted = new Set(
    accounts.filter((account) => day <= countedUntil(account, comesFirst(record, account))).map(({ id }) => id),
  );
  return new Map([...(either?.staying ?? usual).moved].filter(([id, amount]) => amount < 0 && counted.has(id)));
}

/** What becomes of it by the user's answer, whether the money moved before the count. */
export const outcomeBy = <After>({ usual, either }: CountedChange<After>, wasBefore: boolean): Outcome<After> => {
  if (!either) return usual;
  return (either.isOld === wasBefore ? either.following : either.staying) as Outcome<After>;
};

/** The sums of many changes, so that one answer does for all of them. */
export function joinCountedChanges(changes: readonly CountedChange[]): CountedChange {
  const join = (outcomes: readonly Outcome[]): Outcome => {
    const sumOf = (part: "all" | "kept" | "moved") => {
      const sums = new Map<string, Money>();
      for (const outcome of outcomes) {
        for (const [id, amount] of outcome[part]) sums.set(id, roundMoney(toNumber(sums.get(id)) + amount));
      }
      return withoutZeros([...sums]);
    };
    return { record: undefined, all: sumOf("all"), kept: sumOf("kept"), moved: sumOf("moved") };
  };
  const usual = join(changes.map((change) => change.usual));
  const asked = new Set(changes.flatMap(({ either }) => either?.accounts ?? []));
  if (asked.size === 0) return { usual };
  const [following, staying] = [true, false].map((wasBefore) =>
    join(changes.map((change) => outcomeBy(change, wasBefore))),
  ) as [Outcome, Outcome];
  return { usual, either: { accounts: [...asked], following, staying, isOld: true } };
}

/** What an account was counted with of the money of old orders. */
export function countedWith(account: Account, orders: readonly Order[]): Money {
  if (!isCounted(account)) return 0;
  const entries = orders
    .filter((order) => isOn(account, order))
    .flatMap((order) => entriesOf(partedByCount(order, account)));
  return flowsOf(account.id, entries, countedUntil(account, true));
}

/** The opening balance to be kept beside one that is worked out from a count: the one that was typed, or the first count's. */
export const typedOpeningOf = (account: Account): Account["typedOpening"] => {
  const { typedOpening, openingBalance, keptMoney, openingDate } = account;
  if (typedOpening || !holdsBalance(account)) return typedOpening;
  // Older versions have kept late money without a word of it.
  return { amount: roundMoney(toNumber(openingBalance) + toNumber(keptMoney)), date: openingDate };
};

/** What lay on the account when its books began, as its owner knows it: counts and late money change the stored sum. */
export const openingOf = (account: Account): { amount: Money; date: DateText } =>
  typedOpeningOf(account) ?? { amount: 0, date: account.openingDate };

/** What counting and late money have added to that; empty without such a change. */
export function tellAdjusted(account: Account): string {
  const change = roundMoney(toNumber(account.openingBalance) - openingOf(account).amount);
  return change === 0 ? "" : `盘点、补记 ${change > 0 ? "+" : ""}${formatMoney(change)}`;
}

/** The account with the balance that it has now, once so much more or less is in the books. */
export const keepBalance = (account: Account, moved: Money): Account => ({
  ...account,
  typedOpening: typedOpeningOf(account),
  openingBalance: roundMoney(toNumber(account.openingBalance) - moved),
  keptMoney: roundMoney(toNumber(account.keptMoney) + moved),
  ...(account.foundMore && { foundMore: roundMoney(account.foundMore - moved) }),
});
