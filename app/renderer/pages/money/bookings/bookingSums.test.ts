/*
 * Checks that totals and category shares are rounded, sorted and free of division by zero.
 */
import { expect, test } from "vitest";
import { income } from "../../../core/records/samples/money";
import { sharesOf, sumBookings } from "./bookingSums";

test("a period is told by category, the largest first, without the errors of added fractions", () => {
  const bookings = [0.1, 0.2, 99.7].map((amount, index) =>
    income({ amount, category: index < 2 ? "其他" : "废纸回收" }),
  );
  expect(sumBookings(bookings)).toBe(100);
  // Of 100 in all, 99.7 rounds to 100% and 0.3 to 0%.
  expect(sharesOf(bookings)).toEqual([
    { category: "废纸回收", amount: 99.7, share: 100 },
    { category: "其他", amount: 0.3, share: 0 },
  ]);
  // A total of 0 gives a share of 0, not NaN.
  expect(sharesOf([income()])).toEqual([{ category: "废品回收", amount: 0, share: 0 }]);
});
