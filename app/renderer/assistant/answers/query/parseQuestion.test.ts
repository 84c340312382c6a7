/*
 * Pins down how days and questions are read, from single phrases to the label of the finished
 * query. The clock is fixed to a Sunday in the first week of a year, so that weeks, months and
 * quarters before it cross into 2024. The last test compares the words that TOPICS waits for with
 * those that can be read at all.
 */
import { expect, test } from "vitest";
import { parseDateRange } from "../../../core/reading/days";
import { isDataQuestion, parseDataQuestion } from "./parseQuestion";
import { QUESTION_PATTERNS, QUESTION_WORDS } from "./questionWords.data";
import { TOPICS } from "./topics";

/** A Sunday. */
const NOW = new Date(2025, 0, 5, 0, 30);

// Spans count today: 最近半个月 is 15 days, from 12-22 to 01-05, and 近 400 天 is cut to 365. Weeks start
// on Monday, so 本周 ends on this Sunday. At half past midnight, a reading by UTC would give the day
// before in zones east of it.
test.each([
  ["今日", "2025-01-05", "2025-01-05"],
  ["前天的", "2025-01-03", "2025-01-03"],
  ["大前天", "2025-01-02", "2025-01-02"],
  ["近 400 天", "2024-01-07", "2025-01-05"],
  ["本周", "2024-12-30", "2025-01-05"],
  ["上个星期", "2024-12-23", "2024-12-29"],
  ["这个月", "2025-01-01", "2025-01-31"],
  ["上个月", "2024-12-01", "2024-12-31"],
  ["上上个月", "2024-11-01", "2024-11-30"],
  ["再上个月", "2024-11-01", "2024-11-30"],
  ["上一个月", "2024-12-01", "2024-12-31"],
  ["上上周", "2024-12-16", "2024-12-22"],
  ["去年的3月", "2024-03-01", "2024-03-31"],
  ["去年11月以来", "2024-11-01", "2025-01-05"],
  ["今年1月", "2025-01-01", "2025-01-31"],
  ["去年12月", "2024-12-01", "2024-12-31"],
  ["上个季度", "2024-10-01", "2024-12-31"],
  ["去年第三季度", "2024-07-01", "2024-09-30"],
  ["去年上半年", "2024-01-01", "2024-06-30"],
  ["9月到11月", "2024-09-01", "2024-11-30"],
  ["最近半个月", "2024-12-22", "2025-01-05"],
  ["近三个月", "2024-10-06", "2025-01-05"],
  ["上周五", "2024-12-27", "2024-12-27"],
  ["周一", "2024-12-30", "2024-12-30"],
  ["去年12月28日", "2024-12-28", "2024-12-28"],
  ["2025/1/5", "2025-01-05", "2025-01-05"],
  ["2024年2月", "2024-02-01", "2024-02-29"],
  ["2024年2月9号", "2024-02-09", "2024-02-09"],
  ["2023年", "2023-01-01", "2023-12-31"],
  // A month that has not begun yet is last year's.
  ["4月份", "2024-04-01", "2024-04-30"],
  ["12月30日", "2024-12-30", "2024-12-30"],
  ["1月8日", "2025-01-08", "2025-01-08"],
  ["12月20号到月底", "2024-12-20", "2024-12-31"],
  ["上上个月20号到月底", "2024-11-20", "2024-11-30"],
])("%s is %s to %s", (text, from, to) => {
  expect(parseDateRange(text, NOW)).toEqual({ from, to });
});

// A Date would roll 2月30日 over into March; the reader has to refuse it instead.
test.each(["13月", "2月30日", "2025-02-30", "下周一", ""])("%j names no days", (text) => {
  expect(parseDateRange(text, NOW)).toBeNull();
});

// Only the label is compared. Limits include their figure, so 大于1,200 becomes ≥1200, and 欠款超过5万
// limits the sum of each customer, not the single order.
test.each([
  ["本月未结的单据", "账目单据 · 2025-01-01 ~ 2025-01-31 · 未结清"],
  ["客户名单", "客户档案"],
  ["订单金额不超过500", "账目单据 · 应收 ≤500"],
  ["十一月三号的单据", "账目单据 · 2024-11-03 ~ 2024-11-03"],
  ["近七天的单据", "账目单据 · 2024-12-30 ~ 2025-01-05"],
  ["欠款前十名", "账目单据 · 仍未结清 · 按客户单位"],
  ["金额在1000到2000之间的单子", "账目单据 · 应收 1000~2000"],
  ["订单大于1,200", "账目单据 · 应收 ≥1200"],
  ["2025-01-05的单据", "账目单据 · 2025-01-05 ~ 2025-01-05"],
  ["欠款超过5万的客户有哪些", "账目单据 · 仍未结清 · 按客户单位（≥50000）"],
  ["本月喷绘做了多少", "单据明细 · 「喷绘」 · 2025-01-01 ~ 2025-01-31 · 按货品汇总"],
  ["昨天那单谁接的", "账目单据 · 2025-01-04 ~ 2025-01-04 · 按经手人汇总"],
  ["昨天谁接的单最少", "账目单据 · 2025-01-04 ~ 2025-01-04 · 按经手人汇总"],
  // Neither figure is booked, counted or sold.
  ["喷绘是十八一张吧", "货品 · 「喷绘」"],
  ["喷绘是不是8块", "货品 · 「喷绘」"],
])("%s is understood as %s", (question, label) => {
  expect(parseDataQuestion(question, {}, NOW)).toMatchObject({ spec: { label } });
});

// The last question has 2 + 119 = 121 characters, one more than LONGEST_QUESTION allows.
test.each(["毛利多少", "怎么查欠款", "你好", " ", `单据${"多".repeat(119)}`])(
  "%s is no question for records",
  (question) => {
    expect(parseDataQuestion(question, {}, NOW)).toBeNull();
  },
);

// 客户 alone is not enough: without a limit, isDataQuestion wants at least two words, one of them
// outside NO_TOPIC. 怎么开单 asks for the way.
test.each([
  ["客户", false],
  ["欠款客户", true],
  ["帐户余额", true],
  ["本周单据", true],
  ["怎么开单", false],
])("whether %s asks for data: %s", (question, isData) => {
  expect(isDataQuestion(question)).toBe(isData);
});

// Topics name their words in plain strings, so a misspelt one would raise no error, and its topic
// could wait for it in vain.
test("every topic waits for words that a question can hold", () => {
  const said = [...Object.keys(QUESTION_WORDS), ...Object.keys(QUESTION_PATTERNS)];
  // Words that are in neither table, or need not be, because the reader itself sets them; a new
  // one of this kind has to be added here.
  const read = [
    "goods",
    "period",
    "customer",
    "supplier",
    "colleague",
    "account",
    "category",
    "orderCode",
    "phoneNumber",
    "oneOrder",
    "supply",
    "payee",
  ];
  // "supply|price" gives two words to check. Splitting an empty string leaves an empty word, which
  // the filter drops.
  const needed = TOPICS.flatMap(([needs, may]) => `${needs} ${may}`.split(/[ |!]+/)).filter(Boolean);
  // Comparing with an empty list makes a failure show the unknown words themselves.
  expect(needed.filter((word) => ![...said, ...read].includes(word))).toEqual([]);
});
