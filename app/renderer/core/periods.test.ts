/*
 * Checks how a chosen period becomes a first and a last day, how these read in words, and which
 * times they hold. The day is passed in as text, so results don't depend on the clock.
 */
import { expect, test } from "vitest";
import { boundsOf, describeBounds, isWithin, lastMonth, type PeriodKey } from "./periods";

const TODAY = "2025-03-09";

test.each<[PeriodKey, string]>([
  ["today", "2025-03-09 ~ 2025-03-09"],
  ["week", "2025-03-03 ~ 2025-03-09"],
  ["month", "2025-03-01 ~ 2025-03-09"],
  ["quarter", "2024-12-10 ~ 2025-03-09"],
  ["all", "全部单据"],
  ["custom", "2025-02-01 ~ 2025-01-01"],
])("the period %s is %s", (period, described) => {
  // Only "custom" reads these two days, and their wrong order is kept, not swapped.
  const bounds = boundsOf({ period, from: "2025-02-01", to: "2025-01-01" }, TODAY);
  expect(describeBounds(bounds, "全部单据")).toBe(described);
});

test.each([
  ["", "2025-02-28", "2025-02-28 及以前", ["", "0026-03-05", "2025-02-28 23:59:59"]],
  ["2025-02-28", "", "2025-02-28 至今", ["2025-02-28 23:59:59", "2025-03-20"]],
  ["", "", "全部单据", ["", "0026-03-05", "2025-02-28 23:59:59", "2025-03-20"]],
])("custom days from %j to %j leave the emptied side open", (from, to, described, held) => {
  const bounds = boundsOf({ period: "custom", from, to }, TODAY);
  expect(describeBounds(bounds, "全部单据")).toBe(described);
  // The empty and the year 26 times sort before any real start, so only an open start lets them
  // in. A time late on the last day still counts, as its day alone is compared.
  expect(["", "0026-03-05", "2025-02-28 23:59:59", "2025-03-20"].filter((time) => isWithin(bounds, time))).toEqual(
    held,
  );
});

test.each([
  ["2027-01-02", "2026-12-01 ~ 2026-12-31"],
  ["2025-03-31", "2025-02-01 ~ 2025-02-28"],
])("the month before %s is %s", (today, described) => {
  expect(describeBounds(lastMonth(today), "")).toBe(described);
});
