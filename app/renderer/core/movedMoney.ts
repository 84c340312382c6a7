import { datePart } from "./basics/dates";
import { formatMoney } from "./basics/numbers";
import { dayOf, type MoneyRecord, timeOfCount } from "./countedMoney";
import { cashIn, isOnNoAccount, mostReceived, movesNoMoney, prepaidTotal, settledWithPrepaid } from "./payments";
import { moneyPaid, purchasePayments } from "./purchasing";
import type { DateText, Money } from "./records/common";
import type { Account } from "./records/money";
import type { Order, OrderPayment } from "./records/order";
import type { User } from "./records/user";
import { isOfOther } from "./setOffs";
import { MONEY_EPSILON, WALK_IN } from "./vocabulary";

// Money that has moved may be corrected by whoever entered that very money, on the same day, until its account is counted.
// Everything else is the owner's: whoever took the difference would leave it under the name of another, or in a balance that
// had agreed.

/** Who wants to change money, and what decides whether they may. */
export interface Corrector {
  user: Pick<User, "id" | "role"> | null;
  /** By the clock of the shop, and not by that of a computer that anybody can set. */
  today: DateText;
  accounts: readonly Account[];
}

/** Money that was entered in one go. */
interface EnteredMoney extends Pick<OrderPayment, "amount" | "accountId" | "payMethod" | "operatorId" | "createdAt"> {
  /** Whose prepaid balance it came from: set free, it could be paid out. */
  payerId?: string;
}

function moneyOf(record: MoneyRecord): EnteredMoney[] {
  const { operatorId, createdAt } = record;
  if ("businessDate" in record) {
    return settledWithPrepaid(record).flatMap((paid) => [
      { ...paid, amount: paid.amount - paid.deduction },
      { ...paid, amount: paid.deduction, payerId: record.customerId },
    ]);
  }
  if ("items" in record) return purchasePayments(record).map((paid) => ({ operatorId, createdAt, ...paid }));
  const { amount, accountId } = record;
  if (!("settled" in record)) return [{ amount, accountId, payMethod: "", operatorId, createdAt }];
  const { settled, payMethod, paidBy, paidAt } = record;
  const paid = { operatorId: paidBy?.id ?? operatorId, createdAt: paidAt ?? createdAt };
  return settled ? [{ amount, accountId, payMethod, ...paid }] : [];
}

/** Where the owner may have counted it since: a balance can be paid out of any account. */
const liesOn = ({ payerId, accountId }: EnteredMoney, { id }: Account) => payerId !== undefined || accountId === id;

const mayCorrect = (money: EnteredMoney, { user, today, accounts }: Corrector): boolean =>
  money.operatorId === user?.id &&
  datePart(money.createdAt) === today &&
  !accounts.some((account) => liesOn(money, account) && timeOfCount(account) >= money.createdAt);

const CASH = "cash";

/**
 * What came out of each customer's balance, and of the rest what lies on each account and what moved by each way to pay. Money
 * without either can still be given one.
 */
function sumsByPlace(money: readonly EnteredMoney[]): ReadonlyMap<string, Money> {
  const sums = new Map<string, Money>();
  for (const { payerId, accountId, payMethod, amount } of money) {
    const places =
      payerId === undefined
        ? [
            CASH,
            !isOnNoAccount({ accountId }) && `account ${accountId}`,
            !movesNoMoney(payMethod) && `way ${payMethod}`,
          ]
        : [`balance ${payerId}`];
    for (const place of places) if (place) sums.set(place, (sums.get(place) ?? 0) + amount);
  }
  return sums;
}

/** What the shop pays or gets by the record; an order may cost more at any time, since the customer pays that. */
function priceOf(record: MoneyRecord): Money {
  if ("businessDate" in record) return 0;
  return "items" in record ? Math.max(record.totalAmount, moneyPaid(record)) : record.amount;
}

const BOOKED = "已入账的钱，只有经手人当天、店长数钱以前能改能删；现在需店长操作";
const OTHERS = "别人开的、以前开的单据，删除需店长操作";
const REDATED = "已经收付过钱，改日期需店长操作";
const OWED = "别人开的、以前开的欠款单，改客户或改日期需店长操作";

/** Whether somebody else owes the order now. A walk-in may turn out to be a customer. */
const hasOtherDebtor = (stored: Order, changed: Order) =>
  (stored.customerId !== "" || (stored.customerName.trim() || WALK_IN) !== WALK_IN) && isOfOther(stored, changed);

/**
 * Why the user may not save the record with what it says of money now; empty when they may. What is still owed anybody may pay.
 * Without a changed record, the stored one is deleted or taken back.
 */
export function refuseOtherMoney<Booked extends MoneyRecord>(
  stored: Booked,
  changed: Booked | undefined,
  corrector: Corrector,
): string {
  const { user, today } = corrector;
  if (user?.role === "owner") return "";
  const held = moneyOf(stored).filter(({ amount }) => Math.abs(amount) > MONEY_EPSILON);
  const fixed = held.filter((money) => !mayCorrect(money, corrector));
  const isOwn = stored.operatorId === user?.id && datePart(stored.createdAt) === today;
  if (!changed) {
    if (fixed.length > 0) return BOOKED;
    // Whoever takes the money for a debt could delete it, also once its price is lowered to nothing.
    return "businessDate" in stored && !isOwn ? OTHERS : "";
  }
  // It could be paid next, and the difference be kept.
  const isDearer = priceOf(changed) > priceOf(stored) + MONEY_EPSILON;
  if (isDearer && (fixed.length > 0 || stored.operatorId !== user?.id)) {
    return "items" in stored
      ? "这张进货单加货、加价或多付需店长操作；新到的货请另开一张进货单"
      : "这笔账改高金额需店长操作；多出来的请另记一笔";
  }
  // No form takes a day that is still to come, so whoever finds a mistyped year has to put it right.
  const isRedated = dayOf(changed) !== dayOf(stored) && dayOf(stored) <= today;
  if ("businessDate" in stored && "businessDate" in changed && stored.unpaidAmount > MONEY_EPSILON && !isOwn) {
    // Nobody would miss the money of the customer who really owes it.
    if (isRedated || hasOtherDebtor(stored, changed)) return OWED;
  }
  if (fixed.length === 0) {
    // The owner looks at what was sold today: there an order may come, but not go.
    const wasPaid = "businessDate" in stored && mostReceived(stored) > MONEY_EPSILON;
    const isHidden = isRedated && wasPaid && dayOf(stored) === today;
    return isHidden ? REDATED : "";
  }
  const places = sumsByPlace(moneyOf(changed));
  const [lost] = [...sumsByPlace(fixed)].find(([place, sum]) => (places.get(place) ?? 0) < sum - MONEY_EPSILON) ?? [];
  if (!lost) return isRedated ? REDATED : "";
  return "businessDate" in changed ? tellOrder(stored as Order, changed, lost) : BOOKED;
}

function tellOrder(stored: Order, changed: Order, lost: string): string {
  const held = formatMoney(cashIn(stored));
  if (lost === CASH || cashIn(changed) < cashIn(stored) - MONEY_EPSILON) {
    return `本单已收 ${held} 元，减少已收需店长操作：请店长改单或登记退款`;
  }
  if (lost.startsWith("balance")) {
    return `本单用预存抵扣过 ${formatMoney(prepaidTotal(stored))} 元，改客户或减少抵扣需店长操作：请店长改单`;
  }
  // Whoever is just taking the rest in another way has yet to say so.
  const { unpaidAmount } = changed;
  const advice =
    unpaidAmount > MONEY_EPSILON
      ? `现在收其余 ${formatMoney(unpaidAmount)} 元的话，请把「已收金额」改成 ${formatMoney(cashIn(changed) + unpaidAmount)}`
      : "请改回原来的再保存，或请店长改单";
  return `本单已收 ${held} 元，改它的结算方式或收款账户需店长操作：${advice}`;
}
