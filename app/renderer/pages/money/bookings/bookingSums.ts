import { sumMoney } from "../../../core/basics/numbers";
import type { Booking } from "../../../core/bookings";
import type { Money } from "../../../core/records/common";

// What the lists of expenses and of other incomes add up to.

export const sumBookings = (bookings: readonly Booking[]): Money => sumMoney(bookings, ({ amount }) => amount);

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
