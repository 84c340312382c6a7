/*
 * Holds the helpers for money, dates, texts, ids and codes to exact results, mostly as tables of
 * an input and what it must give. Where a result depends on today, the day is passed in as a text
 * or the clock is faked. Only `Date` is faked, and the real clock is put back afterwards because
 * the tests share it. Products of money are checked against whole-number arithmetic instead of a
 * table.
 */
import { describe, expect, test, vi } from "vitest";
import { randomNumbers } from "../../../../tests/support/randomNumbers";
import { isAbortError } from "./abort";
import { compareVersions, normalizeCodePrefix } from "./codes";
import {
  addDays,
  datePart,
  displayDateTime,
  formatDateTimeMinute,
  formatServiceTime,
  isPlausibleDay,
  isSoundDay,
  nowToMinute,
  parseDate,
  recentDay,
  timePart,
  todayDate,
  todayWithWeekday,
} from "./dates";
import { newId } from "./ids";
import {
  chineseCapitalAmount,
  discountLabel,
  formatFixed,
  formatMoney,
  formatPrice,
  formatQty,
  normalizeDiscountRate,
  roundMoney,
  roundQty,
} from "./numbers";
import { byLatestDay, compareZh, foldName, normalizeExprText, sortByPreference } from "./texts";

describe("money and quantities", () => {
  // Halves go up, not away from zero: 0.125 gives 0.13 but -0.125 gives -0.12. 1.005 is stored
  // slightly too low and must still count as a half. `toBe` tells 0 from -0, so -0.001 has to lose
  // its sign.
  test.each([
    [0.125, 0.13],
    [-0.125, -0.12],
    [1.005, 1.01],
    [-1.005, -1],
    [2.5 * 3.33, 8.33],
    [1.0049999, 1],
    ["12.345", 12.35],
    [-0.001, 0],
    ["abc", 0],
    [undefined, 0],
    [Number.NaN, 0],
  ])("%s is rounded to %s yuan", (value, money) => {
    expect(roundMoney(value)).toBe(money);
  });

  test("a price times a quantity is what it is on paper", () => {
    const next = randomNumbers(3);
    const ofDecimals = (decimals: number) => next(1 + next(10_000_000)) / 10 ** decimals;
    for (let count = 0; count < 50_000; count++) {
      const [qty, price] = [ofDecimals(4), ofDecimals(next(5))];
      // In millionths of a cent, where nothing is left to round.
      const product = BigInt(Math.round(qty * 1e4)) * BigInt(Math.round(price * 1e4));
      // Both factors times 10,000 are whole numbers, and adding half a cent before the whole
      // division rounds halves up. For 2.5 × 3.33 that is 25,000 × 33,300 = 832,500,000, with the
      // half 833,000,000, so 833 cents or 8.33.
      expect(roundMoney(qty * price), `${qty} × ${price}`).toBe(Number((product + 500_000n) / 1_000_000n) / 100);
    }
  });

  test("quantities keep 4 decimals, halves go up", () => {
    expect([roundQty(1.23456), roundQty(0.00005), roundQty(-0.00005)]).toEqual([1.2346, 0.0001, 0]);
  });

  // Writing does not mend a binary fraction as `roundMoney` does: 1.005 is written 1.00 here but
  // rounded to 1.01 there.
  test.each([
    [1234567.891, "1,234,567.89"],
    [-1234.5, "-1,234.50"],
    [999, "999.00"],
    [1.005, "1.00"],
    [-0.001, "0.00"],
    ["abc", "0.00"],
  ])("%s is written %s", (value, text) => {
    expect(formatMoney(value)).toBe(text);
  });

  test("money texts group only the integer part, whatever the decimals", () => {
    expect([formatMoney(12345.6789, 3), formatMoney(12345.6, 0), formatFixed(12345.6)]).toEqual([
      "12,345.679",
      "12,346",
      "12345.60",
    ]);
  });

  // At least two decimals are shown and at most four, so 0.00004 reads as zero.
  test.each([
    [3, "3.00"],
    [2.5, "2.50"],
    [1.125, "1.125"],
    [1.23456, "1.2346"],
    [0.00004, "0.00"],
    [100, "100.00"],
  ])("a quantity of %s is written %s", (value, text) => {
    expect(formatQty(value)).toBe(text);
  });

  test("a price is written to the cent, or as finely as it was agreed", () => {
    expect([1280, 0.085, 12.5].map(formatPrice)).toEqual(["1,280.00", "0.085", "12.50"]);
  });

  // Zeros between digits read as a single 零, and an empty group of 万 is not named. 10000100 needs
  // the 零 because its lower group, 0100, lacks the thousands; 10001000 does not. 整 closes only
  // amounts without 角 and 分, and the sign is dropped.
  test.each([
    [0, "零元整"],
    [0.004, "零元整"],
    [0.05, "零元零伍分"],
    [0.5, "零元伍角"],
    [1.1, "壹元壹角"],
    [10, "壹拾元整"],
    [10.5, "壹拾元伍角"],
    [101, "壹佰零壹元整"],
    [1002.07, "壹仟零贰元零柒分"],
    [1020, "壹仟零贰拾元整"],
    [10010, "壹万零壹拾元整"],
    [100000, "壹拾万元整"],
    [10000100, "壹仟万零壹佰元整"],
    [10001000, "壹仟万壹仟元整"],
    [100000001, "壹亿零壹元整"],
    [100000000, "壹亿元整"],
    [-25.8, "贰拾伍元捌角"],
  ])("%s in capital numerals is %s", (value, text) => {
    expect(chineseCapitalAmount(value)).toBe(text);
  });

  // The rate is the percentage still to be paid, kept within 0 to 100, and 折 counts tenths, so 85
  // is 8.5 折. A blank must mean full price, though `Number` would turn it into 0, which charges
  // nothing.
  test.each([
    [undefined, 100, "不打折"],
    ["", 100, "不打折"],
    ["  ", 100, "不打折"],
    [0, 0, "0 折"],
    ["85", 85, "8.5 折"],
    [95.5, 95.5, "9.55 折"],
    [90, 90, "9 折"],
    [120, 100, "不打折"],
    [-5, 0, "0 折"],
    ["abc", 100, "不打折"],
  ])("a discount rate of %j charges %s percent, shown as %s", (value, rate, label) => {
    expect([normalizeDiscountRate(value), discountLabel(value)]).toEqual([rate, label]);
  });
});

describe("dates", () => {
  test.each([
    ["2025-02-27", 2, "2025-03-01"],
    ["2025-03-01", -1, "2025-02-28"],
    ["2024-12-31", 1, "2025-01-01"],
    ["", 3, ""],
  ])("%s and %i days is %s", (date, days, result) => {
    expect(addDays(date, days)).toBe(result);
  });

  // `Date.UTC` rolls 30 February over to 2 March, and the changed month gives the false day away.
  test("only real days are dates", () => {
    expect(parseDate("2025-02-30")).toBeUndefined();
    expect(parseDate("2024-02-29 10:00")).toEqual({ year: 2024, month: 2, day: 29 });
  });

  // The year 26 passes `parseDate` and is refused only by the lower limit, `FIRST_DAY`.
  test.each([
    ["2026-03-05", true],
    ["2024-02-29 10:00", true],
    ["0026-03-05", false],
    ["2026-02-29", false],
    ["", false],
  ])("a record dated %j may be saved: %s", (text, isSound) => {
    expect(isSoundDay(text)).toBe(isSound);
  });

  test("a moment is told as local time, midnight as 0 o'clock", () => {
    const midnight = new Date(2025, 2, 9, 0, 5);
    expect(formatServiceTime(midnight.toISOString())).toBe("2025/3/9 00:05:00");
    expect(formatDateTimeMinute(midnight.getTime())).toBe("2025-03-09 00:05");
    // A bare date must mean local midnight. The platform reads "2025-03-09" with hyphens as UTC,
    // hence the slashes in `momentOf`.
    expect(["2025-03-09", "2025-03-09 00:05:09", "soon"].map(formatDateTimeMinute)).toEqual([
      "2025-03-09 00:00",
      "2025-03-09 00:05",
      "",
    ]);
    expect([formatServiceTime("soon"), formatServiceTime(undefined)]).toEqual(["soon", "—"]);
  });

  // The faked moment is 23:30 on 8 March in UTC. The helpers read local parts, so the expected
  // texts need a run in a zone at UTC+8.
  test("until 8 in the morning the day in China is not yet that of UTC", () => {
    vi.useFakeTimers({ toFake: ["Date"], now: new Date("2025-03-09T07:30:00+08:00") });
    expect([todayDate(), nowToMinute(), todayWithWeekday()]).toEqual([
      "2025-03-09",
      "2025-03-09 07:30",
      "2025-03-09 星期日",
    ]);
    vi.useRealTimers();
  });

  test("parts of a timestamp", () => {
    // The text is only cut, not converted: the hour stays 08 despite the "Z".
    expect(displayDateTime("2025-03-01T08:05:09.120Z")).toBe("2025-03-01 08:05:09");
    expect([displayDateTime("2025-03-01"), displayDateTime(""), displayDateTime("2025-03-01 08:05")]).toEqual([
      "2025-03-01",
      "-",
      "2025-03-01 08:05",
    ]);
    expect([datePart(undefined), timePart("2025-03-01"), timePart("2025-03-01 08:05:09")]).toEqual(["", "", "08:05"]);
  });
});

describe("texts and ids", () => {
  test("an id carries its type and the time, and no two are the same", () => {
    expect(newId("acc")).toMatch(/^acc_[0-9a-z]{8}[0-9a-z]{1,6}$/);
    // With the clock standing still, only the counter keeps the ids apart. Random endings out of
    // 36 ** 6 would be expected to meet about 20 times among 300,000.
    vi.useFakeTimers({ toFake: ["Date"] });
    const ids = Array.from({ length: 300_000 }, () => newId());
    vi.useRealTimers();
    expect(new Set(ids).size).toBe(ids.length);
  });

  test("names sort with numbers by value and without case", () => {
    expect(["张三", "SP0010", "李四", "sp0009"].sort(compareZh)).toEqual(["李四", "张三", "sp0009", "SP0010"]);
    expect(compareZh(undefined, "")).toBe(0);
  });

  test("the latest day comes first, and of one day what was made last", () => {
    const times = ["2025-03-01 08:00", "2025-03-02 07:00", "2025-03-01 09:00"];
    const records = times.map((createdAt) => ({ date: datePart(createdAt), createdAt })).sort(byLatestDay);
    expect(records.map(({ createdAt }) => createdAt)).toEqual([times[1], times[2], times[0]]);
  });

  test("preferred texts come first, the others stay", () => {
    expect(sortByPreference(["a", "b", "c", "d"], ["d", "x", "b"])).toEqual(["d", "b", "a", "c"]);
  });

  // A comma before three digits is dropped as grouping in 1,280,000 but is a decimal point in
  // 0,125, where a lone leading zero cannot start a group.
  test.each([
    ["２×３ ，５", "2*3.5"],
    ["（1＋2）÷3", "(1+2)/3"],
    ["1,280,000/12，5+0,125", "1280000/12.5+0.125"],
  ])("the typed %s reads %s", (typed, text) => {
    expect(normalizeExprText(typed)).toBe(text);
  });

  test("names are the same but for capitals, blanks and marks", () => {
    expect(foldName(" 蓝天·广告（A座）  No.1 ")).toBe("蓝天·广告a座no1");
    expect(foldName("蓝天·广告 a座_NO1")).toBe("蓝天·广告a座no1");
  });

  test.each([
    ["gd-01", undefined, "GD"],
    ["单据", undefined, "GD"],
    ["abcdef", undefined, "ABCD"],
    [undefined, "BJ", "BJ"],
  ])("the code prefix %s becomes a clean one", (prefix, fallback, result) => {
    expect(normalizeCodePrefix(prefix, fallback)).toBe(result);
  });

  // Parts compare as numbers, so 10 beats 9. `parseInt` stops at the hyphen, which makes a beta
  // equal to its release.
  test.each([
    ["1.47", "1.47.0", 0],
    ["1.10.0", "1.9.9", 1],
    ["2", "10", -1],
    ["1.47.0-beta", "1.47.0", 0],
  ])("version %s against %s is %i", (a, b, result) => {
    expect(compareVersions(a, b)).toBe(result);
  });

  test("only an error named AbortError is a cancellation", () => {
    const named = Object.assign(new Error("x"), { name: "AbortError" });
    expect([isAbortError(named), isAbortError(new Error("x")), isAbortError("AbortError"), isAbortError(null)]).toEqual(
      [true, false, false, false],
    );
  });
});

// On 2026-03-01 the limit is 2026-03-08: 5 March stays in this year, 9 March falls back to 2025.
test.each([
  ["2026-01-03", 12, 28, "2025-12-28"],
  ["2026-03-01", 3, 5, "2026-03-05"],
  ["2026-03-01", 3, 9, "2025-03-09"],
  ["2026-03-01", 2, 31, undefined],
])("on %s, day %i/%i of what has happened is %s", (today, month, day, expected) => {
  expect(recentDay(month, day, today)).toBe(expected);
});

// Both ends count: 7 days ahead is 2026-01-10, 365 days back is 2025-01-03.
test.each([
  ["2026-01-10", true],
  ["2026-01-11", false],
  ["2025-01-03", true],
  ["2025-01-02", false],
  ["2025-02-30", false],
])("whether something told on 2026-01-03 can have happened on %s: %s", (day, isPlausible) => {
  expect(isPlausibleDay(day, "2026-01-03")).toBe(isPlausible);
});
