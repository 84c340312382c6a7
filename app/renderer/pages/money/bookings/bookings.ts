import { isSoundDay } from "../../../core/dates";
import { roundMoney, toNumber } from "../../../core/numbers";
import type { Money } from "../../../core/records/common";
import type { Account, Expense, Income } from "../../../core/records/money";
import type { User } from "../../../core/records/user";
import { trimmed } from "../../../core/texts";

// The rules that expenses and other incomes share, on their lists and when they are saved.

export type Booking = Expense | Income;

export const sumBookings = (bookings: readonly Booking[]): Money =>
  roundMoney(bookings.reduce((total, { amount }) => total + toNumber(amount), 0));

/** The latest day first; those of one day stay as they are. */
export const sortBookings = <Item extends Booking>(bookings: readonly Item[]): Item[] =>
  [...bookings].sort((a, b) => (a.date < b.date ? 1 : a.date > b.date ? -1 : 0));

export interface CategoryShare {
  category: string;
  amount: Money;
  /** In whole percent of all bookings. */
  share: number;
}

/** What each category comes to, the largest first. */
export function sharesOf(bookings: readonly Booking[]): CategoryShare[] {
  const byCategory = new Map<string, Booking[]>();
  for (const booking of bookings) {
    const others = byCategory.get(booking.category);
    if (others) others.push(booking);
    else byCategory.set(booking.category, [booking]);
  }
  const total = sumBookings(bookings);
  return [...byCategory]
    .map(([category, own]) => {
      const amount = sumBookings(own);
      return { category, amount, share: total > 0 ? Math.round((amount / total) * 100) : 0 };
    })
    .sort((a, b) => b.amount - a.amount);
}

export interface BookingContext {
  accounts: readonly Account[];
  currentUser: Pick<User, "id" | "name"> | null;
}

/** The booking as it is saved, but for a new one's code, or why it cannot be. */
type Finished<Item> = { booking: Item } | { refusal: string };

const NO_REAL_DAY = "请填写完整的日期，年份用四位数";

const operatorOf = ({ operatorId, operatorName }: Booking, { currentUser }: BookingContext) => ({
  operatorId: operatorId || (currentUser?.id ?? ""),
  operatorName: operatorName || (currentUser?.name ?? ""),
});

/** An account that was deleted meanwhile would take or give the money without a trace. */
const hasAccount = ({ accountId }: Booking, { accounts }: BookingContext) =>
  accounts.some(({ id }) => id === accountId);

export function finishExpense(form: Expense, context: BookingContext): Finished<Expense> {
  const payee = trimmed(form.payee);
  if (!(form.amount > 0)) return { refusal: "请填写大于 0 的支出金额" };
  if (payee === "") return { refusal: "请填写收款方" };
  if (form.settled && !hasAccount(form, context)) return { refusal: "已付款的支出必须选择一个付款账户" };
  if (!isSoundDay(form.date)) return { refusal: NO_REAL_DAY };
  return { booking: { ...form, payee, ...operatorOf(form, context) } };
}

export function finishIncome(form: Income, context: BookingContext): Finished<Income> {
  if (!(form.amount > 0)) return { refusal: "请填写大于 0 的收入金额" };
  if (!hasAccount(form, context)) return { refusal: "请选择收款账户：钱要进到哪个账户，余额才会对得上" };
  if (!isSoundDay(form.date)) return { refusal: NO_REAL_DAY };
  const texts = { payer: trimmed(form.payer), remark: trimmed(form.remark) };
  return { booking: { ...form, ...texts, ...operatorOf(form, context) } };
}
