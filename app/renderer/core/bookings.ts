import { datePart, isSoundDay, nowDateTime, refuseMoneyDay, todayDate, wrongDayText } from "./basics/dates";
import { newId } from "./basics/ids";
import { roundMoney } from "./basics/numbers";
import { trimmed } from "./basics/texts";
import { followPayMethod } from "./cashFlow";
import type { Account, Expense, Income } from "./records/money";
import type { User } from "./records/user";
import { EXPENSE_CATEGORIES, INCOME_CATEGORIES, ON_ACCOUNT } from "./vocabulary";

// Expenses, and incomes that no order brought: what a user books by hand.

export type Booking = Expense | Income;

/** The pay method of an expense that was simply taken from its account. */
export const PAID_FROM_ACCOUNT = "账户支付";

/** The form of a new expense. Its code is given when it is saved. */
export function buildExpense(accountId: string, operatorId: string, operatorName: string): Expense {
  const now = nowDateTime();
  return {
    id: newId("exp"),
    code: "",
    date: todayDate(),
    category: EXPENSE_CATEGORIES[0],
    amount: 0,
    payee: "",
    supplierId: "",
    accountId,
    payMethod: PAID_FROM_ACCOUNT,
    settled: true,
    invoiceNo: "",
    remark: "",
    operatorId,
    operatorName,
    createdAt: now,
    updatedAt: now,
  };
}

/** The form with another way to pay: what is owed until the end of the month has left no account yet. */
export function chooseExpensePayment(form: Expense, payMethod: string, accounts: readonly Account[]): Expense {
  const wasOwed = form.payMethod === ON_ACCOUNT;
  const settled = payMethod !== ON_ACCOUNT && (form.settled || wasOwed);
  return { ...followPayMethod(form, payMethod, accounts), settled };
}

/**
 * An expense that was owed until now says when it was paid, and who paid it. One that is owed after all keeps the day on which
 * it was said to be paid: that may turn out right.
 */
export function withPayday(
  expense: Expense,
  before: Expense | null | undefined,
  user: Pick<User, "id" | "name"> | null = null,
): Expense {
  const { paidOn, paidAt, paidBy: _, ...owed } = expense;
  if (!expense.settled) {
    const saidOn = before?.settled ? before.paidOn || before.date : paidOn;
    return { ...owed, ...(saidOn && { paidOn: saidOn }) };
  }
  if (!before || before.settled) return expense;
  const now = nowDateTime();
  // With a time, the user has been asked about the day.
  const paid = paidAt ? { paidOn, paidAt } : { paidOn: datePart(now), paidAt: now };
  return { ...owed, ...paid, ...(user && { paidBy: { id: user.id, name: user.name } }) };
}

/** The same for an income. */
export function buildIncome(accountId: string, operatorId: string, operatorName: string): Income {
  const now = nowDateTime();
  return {
    id: newId("inc"),
    code: "",
    date: todayDate(),
    category: INCOME_CATEGORIES[0],
    amount: 0,
    payer: "",
    accountId,
    remark: "",
    operatorId,
    operatorName,
    createdAt: now,
    updatedAt: now,
  };
}

/** Who got the money or gave it. */
export const partyOf = (booking: Booking) => trimmed("payee" in booking ? booking.payee : booking.payer);

/** Whether something else was typed over a booking that is stored by now: no correction of it, but the next one. */
export const isNextBooking = (known: Booking, typed: Booking): boolean =>
  roundMoney(known.amount) !== roundMoney(typed.amount) &&
  (known.category !== typed.category || partyOf(known) !== partyOf(typed));

export interface BookingContext {
  accounts: readonly Account[];
  currentUser: Pick<User, "id" | "name"> | null;
}

/** The booking as it is saved, but for a new one's code, or why it cannot be. */
type Finished<Item> = { booking: Item } | { refusal: string };

const operatorOf = ({ operatorId, operatorName }: Booking, { currentUser }: BookingContext) => ({
  operatorId: operatorId || (currentUser?.id ?? ""),
  operatorName: operatorName || (currentUser?.name ?? ""),
});

/** An account that was deleted meanwhile would take or give the money without a trace. */
const hasAccount = ({ accountId }: Booking, { accounts }: BookingContext) =>
  accounts.some(({ id }) => id === accountId);

export function finishExpense(form: Expense, context: BookingContext): Finished<Expense> {
  const payee = trimmed(form.payee);
  if (!(roundMoney(form.amount) > 0)) return { refusal: "请填写大于 0 的支出金额" };
  if (payee === "") return { refusal: "请填写收款方" };
  if (form.settled && form.payMethod === ON_ACCOUNT) {
    return { refusal: "结算方式是「月结挂账」，钱还没有付：付了钱请选实际付款方式，没付请关掉「这笔钱已经付出去了」" };
  }
  if (form.settled && !hasAccount(form, context)) return { refusal: "已付款的支出必须选择一个付款账户" };
  // What is owed may fall due later.
  const wrongDay = form.settled ? refuseMoneyDay(form.date) : !isSoundDay(form.date) && wrongDayText();
  if (wrongDay) return { refusal: wrongDay };
  return { booking: { ...form, payee, ...operatorOf(form, context) } };
}

export function finishIncome(form: Income, context: BookingContext): Finished<Income> {
  if (!(roundMoney(form.amount) > 0)) return { refusal: "请填写大于 0 的收入金额" };
  if (!hasAccount(form, context)) return { refusal: "请选择收款账户：钱要进到哪个账户，余额才会对得上" };
  const wrongDay = refuseMoneyDay(form.date);
  if (wrongDay) return { refusal: wrongDay };
  const texts = { payer: trimmed(form.payer), remark: trimmed(form.remark) };
  return { booking: { ...form, ...texts, ...operatorOf(form, context) } };
}
