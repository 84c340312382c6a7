import { todayDate } from "../../core/basics/dates";
import { formatMoney, roundMoney, sumMoney, takeInTurn } from "../../core/basics/numbers";
import { choosePayMethod } from "../../core/cashFlow";
import { customerNameNow } from "../../core/customers";
import { isUnpaid } from "../../core/orderMath";
import type { PaymentMark } from "../../core/payments";
import type { DateText, Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { Account } from "../../core/records/money";
import type { Order, OrderPayment } from "../../core/records/order";
import type { User } from "../../core/records/user";
import { MONEY_EPSILON } from "../../core/vocabulary";
import type { PaidDebts } from "../../parts/handoff/handoffs";
import {
  type Collected,
  collect,
  collectForm,
  type PayChoice,
  proposePayChoice,
  splitAmount,
} from "../orders/list/payment";
import { unanswered } from "../orders/list/unanswered";

// One sum that a customer pays for several orders. Each of them gets a payment of its own.

export interface DebtsForm extends PayChoice {
  /** As long as nobody has typed one, it is all that the chosen orders owed when the dialog was opened. */
  amount: Money | undefined;
  date: DateText;
  isAccountChosen: boolean;
  note: string;
  /** The orders that it is not for. */
  leftOut: ReadonlySet<string>;
  /** What little is missing of the last order is forgiven. */
  isWiped: boolean;
  /** What becomes of the money beyond the debts; empty until it is decided. */
  beyond: "prepay" | "back" | "";
}

/** Firms pay in the same way each month. */
export const debtsForm = (
  debts: readonly Order[],
  paid: Order | undefined,
  accounts: readonly Account[],
): DebtsForm => {
  const [oldest] = debts;
  const choice = paid ?? oldest;
  return {
    ...(choice ? proposePayChoice(choice, accounts) : { payMethod: "", accountId: "" }),
    ...{ amount: undefined, date: todayDate(), isAccountChosen: false, note: "" },
    ...{ leftOut: new Set(), isWiped: false, beyond: "" },
  };
};

/** The form with what was told of the money. */
export function withTold(
  form: DebtsForm,
  { orderIds, amount, date, payMethod, note }: PaidDebts,
  debts: readonly Order[],
  accounts: readonly Account[],
): DebtsForm {
  const leftOut = new Set(debts.flatMap(({ id }) => (orderIds.includes(id) ? [] : id)));
  return { ...(payMethod ? choosePayMethod(form, payMethod, accounts) : form), amount, date, note, leftOut };
}

/** What tells the payment on each order from every other, by the orders' ids. */
export type DebtMarks = ReadonlyMap<string, PaymentMark>;

export const paymentOf = ({ id, payments }: Order, marks: DebtMarks): OrderPayment | undefined => {
  const mark = marks.get(id);
  return mark && payments?.find((payment) => payment.id === mark.id);
};

/** Payments of this customer that had arrived without an answer: their money must not be shared out again. */
export const findLost = (name: string, orders: readonly Order[], customers: readonly Customer[]) =>
  [...unanswered].flatMap(([orderId, markId]) => {
    const order = orders.find(({ id }) => id === orderId);
    const payment = order?.payments?.find(({ id }) => id === markId);
    return order && payment && customerNameNow(customers, order) === name ? [{ order, payment }] : [];
  });

/** How a payment's note tells the whole sum that it is a part of. */
const wholeSum = (amount: Money) => `合收 ${formatMoney(amount)} 元`;

/** Whether the customer's books have just such a sum already, beside what is booked here: a transfer may be entered twice. */
export function isKnownSum(
  name: string,
  amount: Money,
  { date, payMethod }: Pick<DebtsForm, "date" | "payMethod">,
  marks: DebtMarks,
  { orders, customers }: { orders: readonly Order[]; customers: readonly Customer[] },
): boolean {
  const own = new Set([...marks.values()].map(({ id }) => id));
  const isSame = (paid: OrderPayment) =>
    paid.date === date &&
    paid.payMethod === payMethod &&
    !own.has(paid.id) &&
    (paid.amount === amount || paid.note.includes(wholeSum(amount)));
  return orders.some((order) => order.payments?.some(isSame) && customerNameNow(customers, order) === name);
}

/** An order with what the money pays of it, and what it owes afterwards. */
export interface DebtShare {
  id: string;
  order: Order;
  isLeftOut: boolean;
  isBooked: boolean;
  paid: Money;
  left: Money;
}

export interface SharedMoney {
  amount: Money;
  shares: readonly DebtShare[];
  /** Little enough to be forgiven without a reason, and missing of the last order that is paid. */
  missing: Money;
  /** What nothing is owed for. */
  beyond: Money;
}

/** What is missing of the order's debt, where it is little enough to be forgiven without a reason. */
function forgivable({ order, paid }: DebtShare, isOwner: boolean): Money {
  const { rest, wipeAllowed, needsReason } = splitAmount(order, { amount: paid, decision: null }, isOwner);
  return wipeAllowed && !needsReason ? rest : 0;
}

/** Shares the money out, the oldest debt first. What is booked of it stays where it is. */
export function shareOut(
  orders: readonly Order[],
  form: DebtsForm,
  marks: DebtMarks,
  isOwner: boolean,
  opened = orders,
): SharedMoney {
  const booked = sumMoney(orders, (order) => paymentOf(order, marks)?.amount);
  const isMeant = (order: Order) => !form.leftOut.has(order.id) && !paymentOf(order, marks) && isUnpaid(order);
  const owed = orders.map((order) => (isMeant(order) ? order.unpaidAmount : 0));
  const total = sumMoney(owed, (sum) => sum);
  // What arrived is not less because a colleague collects one of the orders meanwhile.
  const amount = form.amount ?? sumMoney(opened, ({ id, unpaidAmount }) => (form.leftOut.has(id) ? 0 : unpaidAmount));
  const rest = Math.max(0, roundMoney(amount - booked));
  const paid = takeInTurn(rest, owed);
  const shares = orders.map((order, place): DebtShare => {
    const own = paymentOf(order, marks);
    const share = { id: order.id, order, isLeftOut: form.leftOut.has(order.id), isBooked: own !== undefined };
    return own
      ? { ...share, paid: own.amount, left: order.unpaidAmount }
      : { ...share, paid: paid[place] ?? 0, left: roundMoney(order.unpaidAmount - (paid[place] ?? 0)) };
  });
  const last = shares.find((share) => !share.isBooked && share.paid > MONEY_EPSILON && share.left > MONEY_EPSILON);
  const missing = last ? forgivable(last, isOwner) : 0;
  if (last && form.isWiped && missing > 0) last.left = 0;
  return { amount, shares, missing, beyond: Math.max(0, roundMoney(rest - total)) };
}

/** The order with its share booked on it, as if it had been collected alone, or why it cannot be. */
export function collectShare(
  { order, paid, left }: DebtShare,
  form: DebtsForm,
  amount: Money,
  user: User | null,
  mark: PaymentMark,
): Collected | { refusal: string } {
  const { payMethod, accountId, date } = form;
  const isPart = amount - paid > MONEY_EPSILON;
  // The account shows one sum for each order, and the bank a single one.
  const note = [form.note.trim(), isPart && wholeSum(amount)].filter(Boolean).join("，");
  const decision = left > MONEY_EPSILON ? "keep" : "wipe";
  return collect(
    order,
    { ...collectForm(order, []), payMethod, accountId, date, note, decision, amount: paid },
    user,
    mark,
  );
}
