import { datePart, nowDateTime } from "./basics/dates";
import { newId } from "./basics/ids";
import { formatMoney, roundMoney, sumMoney, takeInTurn, toNumber } from "./basics/numbers";
import { compareTexts } from "./basics/texts";
import { activeRefunds, netReceived, openAmount, payStatusOf } from "./orderMath";
import type { DateText, DateTimeText, Money } from "./records/common";
import type { Order, OrderPayment, Refund } from "./records/order";
import type { User } from "./records/user";
import { IMPORT_PAYMENT_NOTE, MONEY_EPSILON, ON_ACCOUNT, UNASSIGNED_ACCOUNT_ID } from "./vocabulary";

// Booking a payment on a stored order.

/** What tells a payment from every other. Made once for each, so that a second try after a lost answer is the same one. */
export type PaymentMark = Pick<OrderPayment, "id" | "createdAt"> & Partial<Pick<OrderPayment, "proofs">>;

export const newPaymentMark = (): PaymentMark => ({ id: newId("pay"), createdAt: nowDateTime() });

/** Whether nothing comes in or goes out by this way to pay. */
export const movesNoMoney = (payMethod: string) => ["", "无", ON_ACCOUNT].includes(payMethod);

/** The account of all money of an order or a purchase that has none of its own. */
export const ownAccountOf = ({ accountId }: Pick<Order, "accountId">) => accountId || UNASSIGNED_ACCOUNT_ID;

/** Whether the money of an order lies on no account of the shop, as with many old ones. */
export const isOnNoAccount = (order: Pick<Order, "accountId">) => ownAccountOf(order) === UNASSIGNED_ACCOUNT_ID;

/**
 * Whether all money of an order lies on the order's own account: so it does when the log names one account at most, which
 * an edit may have put right without the log. Money that older orders received without an entry is there too.
 */
export function isOnOwnAccount(order: Order): boolean {
  const payments = order.payments ?? [];
  const accounts = new Set(payments.map(({ accountId }) => accountId || ownAccountOf(order)));
  const logged = payments.reduce((total, { amount }) => total + toNumber(amount), 0);
  if (toNumber(order.receivedAmount) - logged > MONEY_EPSILON) accounts.add(ownAccountOf(order));
  return accounts.size < 2;
}

/** What an entry's note says of the part that came out of the customer's prepaid balance. */
export const prepaidNote = (amount: Money) => (amount > MONEY_EPSILON ? `（其中预存抵扣 ${formatMoney(amount)}）` : "");

const PREPAID_NOTE = /（其中预存抵扣 ([\d,.]+)）/;

/** That part: entries keep it in their note alone. */
export const prepaidPart = ({ note, amount }: Pick<OrderPayment, "note" | "amount">): Money =>
  Math.min(amount, toNumber(note?.match(PREPAID_NOTE)?.[1]?.replaceAll(",", "")));

/** What somebody has written beside a payment, such as the last digits of a cheque. */
const writtenNote = (note = ""): string =>
  note.includes(IMPORT_PAYMENT_NOTE)
    ? ""
    : note
        .replace(/^(开单页收款|此前已收)/, "")
        .replace(PREPAID_NOTE, "")
        .trim();

/** The entry without so much of its prepaid part. */
function withLessPrepaid(payment: OrderPayment, missing: Money): OrderPayment {
  if (missing <= 0) return payment;
  const note = payment.note.replace(PREPAID_NOTE, prepaidNote(roundMoney(prepaidPart(payment) - missing)));
  return { ...payment, amount: roundMoney(payment.amount - missing), note };
}

/**
 * All that came in, each entry on the account that it lies on; `restId` is that of the entry for what the payment log does
 * not name. What the log names beyond it was taken back by an edit, and comes off the latest entries.
 */
export function settledPayments(order: Order, restId: string): OrderPayment[] {
  const { payMethod, operatorId, operatorName, createdAt } = order;
  const accountId = ownAccountOf(order);
  const isMoved = isOnOwnAccount(order);
  const logged = order.payments ?? [];
  const sums = [...logged.map(({ amount }) => amount), order.receivedAmount];
  const amounts = takeInTurn(order.receivedAmount, sums);
  const payments = logged.map((payment, place) => {
    const settled = {
      ...payment,
      amount: toNumber(amounts[place]),
      accountId: payment.accountId || accountId,
      payMethod: payment.payMethod || payMethod,
    };
    return isMoved && settled.accountId !== accountId ? { ...settled, accountId, payMethod } : settled;
  });
  const rest = toNumber(amounts.at(-1));
  if (rest <= MONEY_EPSILON) return payments;
  const prepaidRest = logged.reduce((left, payment) => left - prepaidPart(payment), toNumber(order.prepayAmount));
  const date = datePart(order.businessDate) || datePart(createdAt);
  const note = `此前已收${prepaidNote(Math.min(rest, prepaidRest))}`;
  const entry = { payMethod, accountId, operatorId, operatorName, createdAt, date, note, amount: rest };
  return [...payments, { ...entry, id: restId, kind: "", diff: 0 }];
}

/** The most that an order had received at any time: the payment log forgets what an edit took out, once more is paid. */
export const mostReceived = (order: Pick<Order, "payments" | "receivedAmount" | "mostReceived">): Money =>
  Math.max(
    toNumber(order.mostReceived),
    toNumber(order.receivedAmount),
    sumMoney(order.payments ?? [], ({ amount }) => amount),
  );

/** The same without prepaid money: what comes off a balance in its place leaves the drawer short all the same. */
const mostCashOf = (order: Pick<Order, "mostCash" | "receivedAmount" | "prepayAmount">): Money =>
  Math.max(toNumber(order.mostCash), cashIn(order));

/** What edits have taken out of an order, and the customer doesn't owe: its price was lowered after the money had come in. */
export const takenOut = (order: Order): Money => {
  const less = Math.max(mostReceived(order) - toNumber(order.receivedAmount), mostCashOf(order) - cashIn(order));
  return Math.max(0, roundMoney(less - toNumber(order.unpaidAmount)));
};

/** The order with the most that it had received by then. */
export function withMostReceived({ mostReceived: _, mostCash: __, ...order }: Order, before: Order | undefined): Order {
  if (!before) return order;
  const [most, mostCash] = [mostReceived(before), mostCashOf(before)];
  return {
    ...order,
    ...(most > toNumber(order.receivedAmount) + MONEY_EPSILON && { mostReceived: most }),
    ...(mostCash > cashIn(order) + MONEY_EPSILON && { mostCash }),
  };
}

/** What of an order's money came out of the customer's prepaid balance. */
export const prepaidTotal = ({ prepayAmount, receivedAmount }: Order): Money =>
  Math.min(Math.max(0, toNumber(prepayAmount)), Math.max(0, toNumber(receivedAmount)));

/** What came in now: prepaid money is not in the drawer, and that of a former customer has gone back to their balance. */
export const cashIn = ({ receivedAmount, prepayAmount }: Pick<Order, "receivedAmount" | "prepayAmount">): Money =>
  roundMoney(toNumber(receivedAmount) - toNumber(prepayAmount));

/** All that came in, each entry with the part of it that was prepaid: nothing was paid by its method. */
export function settledWithPrepaid(order: Order): (OrderPayment & { deduction: Money })[] {
  const payments = settledPayments(order, "");
  const total = prepaidTotal(order);
  const noted = takeInTurn(total, payments.map(prepaidPart));
  // Where no entry tells, prepaid money was spent when the order was made: it comes off the earliest payments.
  const others = takeInTurn(
    noted.reduce((left, part) => left - part, total),
    payments.map((payment, place) => payment.amount - toNumber(noted[place])),
  );
  return payments.map((payment, place) => ({
    ...payment,
    deduction: roundMoney(toNumber(noted[place]) + toNumber(others[place])),
  }));
}

/** Money that came in or, below 0, went back. */
export interface MovedMoney {
  date: DateText;
  amount: Money;
  payMethod: string;
  accountId?: string;
  operatorName?: string;
  createdAt?: DateTimeText;
  /** What was written beside it. */
  note?: string;
}

/** Each time that money of an order moved, the earliest first. What was prepaid comes from the balance. */
export const moneyMoves = (order: Order): MovedMoney[] =>
  [
    ...settledWithPrepaid(order).flatMap(({ deduction, ...paid }) => [
      { ...paid, note: writtenNote(paid.note), amount: roundMoney(paid.amount - deduction) },
      { ...paid, note: writtenNote(paid.note), amount: deduction, payMethod: BY_BALANCE },
    ]),
    ...activeRefunds(order).map((refund) => ({ ...refund, note: writtenNote(refund.reason), amount: -refund.amount })),
  ]
    .filter(({ amount }) => Math.abs(amount) > MONEY_EPSILON)
    .sort((a, b) => compareTexts(a.date, b.date));

/**
 * The way that stands for the order: its latest, unless an edit has taken all of that money out again, as with a transfer
 * that never came.
 */
export function latestWay(order: Order): string {
  const { payMethod: own, payments = [] } = order;
  const isOwn = ({ payMethod }: OrderPayment) => payMethod === own;
  if (!payments.some(isOwn) || payments.every(isOwn)) return own;
  const paid = settledWithPrepaid(order).filter(({ amount, deduction }) => amount - deduction > MONEY_EPSILON);
  return paid.some(isOwn) ? own : paid.at(-1)?.payMethod || own;
}

/**
 * What came in by each way to pay, less what went back by it; prepaid money came by none. An order names one way, its latest,
 * which stands first and has what the others leave.
 */
export function moneyByMethod(order: Order): ReadonlyMap<string, Money> {
  const { payments } = order;
  const own = latestWay(order);
  const refunds = activeRefunds(order);
  const sums = new Map([[own, roundMoney(netReceived(order) - prepaidTotal(order))]]);
  const isOther = ({ payMethod }: { payMethod: string }) => payMethod !== "" && payMethod !== own;
  // Nearly every order was paid in one way, and lists ask thousands.
  if (!payments?.some(isOther) && !refunds.some(isOther)) return sums;
  const moved = [
    ...settledWithPrepaid(order).map((paid) => ({ ...paid, amount: paid.amount - paid.deduction })),
    ...refunds.map((refund) => ({ ...refund, amount: -refund.amount })),
  ];
  for (const { payMethod, amount } of moved.filter(isOther)) {
    if (Math.abs(amount) <= MONEY_EPSILON) continue;
    sums.set(payMethod, roundMoney((sums.get(payMethod) ?? 0) + amount));
    sums.set(own, roundMoney((sums.get(own) ?? 0) - amount));
  }
  return sums;
}

/** What lists and reports call it where the customer's balance paid: the order itself names no way then. */
export const BY_BALANCE = "预存抵扣";

/** What they call it where nothing has come in. */
export const NOT_PAID = "未收款";

/** How an order was paid. Nobody has paid one by the method that merely stood in the form. */
export function paidBy(order: Order): string {
  const { totalAmount, receivedAmount, unpaidAmount } = order;
  const payMethod = latestWay(order);
  if (payMethod === "无" && prepaidTotal(order) > MONEY_EPSILON) return BY_BALANCE;
  const isOpen = totalAmount > 0 && toNumber(receivedAmount) <= MONEY_EPSILON;
  const isOwed = unpaidAmount > MONEY_EPSILON && payMethod !== ON_ACCOUNT;
  return isOpen && (isOwed || !movesNoMoney(payMethod)) ? NOT_PAID : payMethod;
}

/** What each way paid of the order, with the balance as one of them. */
export function paidWays(order: Order): ReadonlyMap<string, Money> {
  if (paidBy(order) === NOT_PAID) return new Map([[NOT_PAID, 0]]);
  const prepaid = prepaidTotal(order);
  const ways = moneyByMethod(order);
  return prepaid > MONEY_EPSILON
    ? new Map([...[...ways].filter(([way, amount]) => way !== "无" || amount > MONEY_EPSILON), [BY_BALANCE, prepaid]])
    : ways;
}

/** The payments that lie on the order's account while another one is chosen, by their place in the log, the latest last. */
export function paymentsToMove(order: Order, accountId: string): { place: number; amount: Money }[] {
  const own = ownAccountOf(order);
  if (own === ownAccountOf({ accountId })) return [];
  const payments = settledWithPrepaid(order).map((payment, place) => ({
    ...payment,
    place,
    amount: roundMoney(payment.amount - payment.deduction),
  }));
  const moving = payments.filter((payment) => payment.accountId === own && payment.amount > MONEY_EPSILON);
  // Only what the log does not name has no id: it came before the rest.
  return [...moving.filter(({ id }) => !id), ...moving.filter(({ id }) => id)].map(({ place, amount }) => ({
    place,
    amount,
  }));
}

/** What lies on no account, of an order whose other money has one: old orders may say of a part alone how it came. */
export const unassignedPart = (order: Order): Money =>
  isOnNoAccount(order) || isOnOwnAccount(order)
    ? 0
    : sumMoney(
        settledWithPrepaid(order).filter(({ accountId }) => accountId === UNASSIGNED_ACCOUNT_ID),
        ({ amount, deduction }) => amount - deduction,
      );

/**
 * What came in and went out until the next payment. The order takes over the account of that payment, and would take along
 * all money that has none of its own.
 */
export function moneyUntil(nextId: string, order: Order): { payments: OrderPayment[]; refunds?: Refund[] } {
  const accountId = ownAccountOf(order);
  const refunds = order.refunds?.map((refund) => (refund.accountId ? refund : { ...refund, accountId }));
  return { payments: settledPayments(order, `${nextId}-earlier`), ...(refunds && { refunds }) };
}

interface Overpayment {
  payMethod: string;
  /** What was paid above the price. It is never booked. */
  change: Money;
  /** What the customer owes on other orders. */
  owes: Money;
  /** Prepaid money needs a record to lie on. */
  hasRecord: boolean;
}

/** What is left to give back where the customer pays all that they owe elsewhere along; 0 where that takes the rest. */
export const changeBesideDebt = ({ change, owes }: Pick<Overpayment, "change" | "owes">): Money =>
  owes > MONEY_EPSILON ? Math.max(0, roundMoney(change - owes)) : 0;

/** What such money usually is, and what to press then. Empty where it is plain change. */
export function adviseChange({ payMethod, change, owes, hasRecord }: Overpayment): string {
  const isOwed = owes > MONEY_EPSILON;
  const isPlain = payMethod === "现金" || movesNoMoney(payMethod) || change === owes;
  // A firm may transfer a round sum. Who scans a code pays what is asked: 微信 was only left as it stood.
  const isAhead = payMethod === "银行转账" && hasRecord && !isOwed;
  const rest = changeBesideDebt({ change, owes });
  const given = rest > MONEY_EPSILON ? `只找 ${formatMoney(rest)}，` : "";
  const texts = [
    isOwed && `客户别的单还欠 ${formatMoney(owes)}：一起付的，${given}这张记好后到「账目单据」登记收款`,
    isAhead && "多付的先存着，就到「客户档案 → 预存」充值",
    !isPlain && !isAhead && "收的是现金，就把「结算方式」改成「现金」",
  ];
  return texts.filter(Boolean).join("；");
}

export const givenUpText = (writeOffAmount: Money) =>
  `本单已核销 ${formatMoney(writeOffAmount)}，这笔钱还记不进来：先在「应收账款」撤销核销，再收款`;

/** Why money beyond the open debt is not taken: it pays what the shop gave up, so none of it is change. Empty otherwise. */
export const refuseForGivenUp = ({ writeOffAmount = 0 }: Pick<Order, "writeOffAmount">, beyond: Money) =>
  beyond > MONEY_EPSILON && writeOffAmount > MONEY_EPSILON ? givenUpText(writeOffAmount) : "";

type NewPayment = Omit<OrderPayment, "operatorId" | "operatorName">;

/** The order with a payment of at most its debt on it; `wiped` is the remainder that is forgiven with it. */
export function bookPayment(
  order: Order,
  payment: NewPayment,
  user: Pick<User, "id" | "name"> | null,
  wiped: Money = 0,
): Order {
  const { payMethod, accountId } = payment;
  const operator = { operatorId: user?.id ?? order.operatorId, operatorName: user?.name ?? order.operatorName };
  const { payments, ...before } = moneyUntil(payment.id, order);
  const receivedAmount = roundMoney(toNumber(order.receivedAmount) + payment.amount);
  const unpaidAmount = Math.max(0, roundMoney(order.unpaidAmount - payment.amount - wiped));
  return {
    ...order,
    ...before,
    payMethod,
    accountId,
    receivedAmount,
    unpaidAmount,
    status: payStatusOf({ unpaid: unpaidAmount, paid: receivedAmount }),
    payments: [...payments, { ...payment, ...operator }],
  };
}

/** The order with so much less of its prepaid money: it was not there, and the customer owes it. */
export function owePrepaid(order: Order, missing: Money): Order {
  const payments = order.payments ?? [];
  const parts = takeInTurn(missing, payments.map(prepaidPart));
  const owed: Order = {
    ...order,
    prepayAmount: roundMoney(order.prepayAmount - missing),
    receivedAmount: roundMoney(order.receivedAmount - missing),
    payments: payments
      .map((payment, place) => withLessPrepaid(payment, toNumber(parts[place])))
      .filter(({ amount }) => amount > MONEY_EPSILON),
  };
  const unpaidAmount = openAmount(owed);
  return { ...owed, unpaidAmount, status: payStatusOf({ unpaid: unpaidAmount, paid: owed.receivedAmount }) };
}
