/*
 * Checks that an order standing in the sheets of two months is counted once if it was carried
 * over, and twice if it was really sold twice. Each case builds rows for a November and a December
 * sheet, previews them as orders and compares what is left.
 */
import { expect, test } from "vitest";
import { previewWith } from "./preview.samples";

const HEAD = "日期 单号 客户 品名 金额 已付 备注".split(" ");

// 11月未结 in December points one month back, to the November order, so one order stays under its
// first day. 12月未结 gives an age of 0 months and both stay.
test.each([
  ["an order that its remark carries over", "N1", 0, 0, "上月结转", [["2025-11-05", 0]], ""],
  ["the same without a number", "", 0, 0, "11月未结", [["2025-11-05", 0]], ""],
  ["one that was paid since", "N1", 0, 170, "结转", [["2025-11-05", 170]], ""],
  [
    "a new one after one that was paid",
    "N1",
    170,
    0,
    "上月结转",
    [
      ["2025-11-05", 170],
      ["2025-12-01", 0],
    ],
    "",
  ],
  [
    "the rent of each month",
    "N1",
    0,
    0,
    "",
    [
      ["2025-11-05", 0],
      ["2025-12-01", 0],
    ],
    "同号、同样金额的单据还欠着",
  ],
  [
    "what is bought each month",
    "",
    0,
    0,
    "和上次一样",
    [
      ["2025-11-05", 0],
      ["2025-12-01", 0],
    ],
    "",
  ],
  [
    "a monthly order that is owed for its own month",
    "",
    0,
    0,
    "12月未结",
    [
      ["2025-11-05", 0],
      ["2025-12-01", 0],
    ],
    "",
  ],
  [
    "one of a customer who pays by the month",
    "",
    0,
    0,
    "月结转账",
    [
      ["2025-11-05", 0],
      ["2025-12-01", 0],
    ],
    "",
  ],
  [
    "one that will be paid by the end of the month",
    "",
    0,
    0,
    "月底前结账",
    [
      ["2025-11-05", 0],
      ["2025-12-01", 0],
    ],
    "",
  ],
])("%s stands in the next month's sheet", async (_name, number, before, paid, remark, expected, warning) => {
  const rows = [
    ["2025-11-05", number, "蓝天", "展架", 170, before, ""],
    ["2025-12-01", number, "蓝天", "展架", 170, paid, remark],
  ];
  // The tabs set the rows in different sheets; copies within a single sheet are never merged.
  const { orders, warnings } = await previewWith("orders", HEAD, rows, {}, { tabs: ["11月", "12月"] });
  expect(orders.map(({ businessDate, receivedAmount }) => [businessDate.slice(0, 10), receivedAmount])).toEqual(
    expected,
  );
  // An empty text is contained in any other, so only the rent case demands a warning.
  expect(warnings.join()).toContain(warning);
});

test.each([
  ["on two days", "2025-11-20", "2025-12-01"],
  ["on one day", "2025-11-05", "2025-11-05"],
])("of two equal orders %s, each is carried over by itself", async (_name, second, carriedUnder) => {
  const order = (day: string, paid: number, remark = "") => [day, "", "蓝天", "展架", 170, paid, remark];
  const november = [order("2025-11-05", 0), order(second, 0)];
  const december = [order(carriedUnder, 170, "上月结转"), order(carriedUnder, 0, "上月结转")];
  // The second round carries over just the paid copy; the other November order must then stay as
  // it is, still owed.
  for (const carried of [december, december.slice(0, 1)]) {
    const tabs = ["11月", "11月", ...carried.map(() => "12月")];
    const { stats } = await previewWith("orders", HEAD, [...november, ...carried], {}, { tabs });
    // Two orders of 170 make 340, and one paid copy leaves 170 owed, whether three or four rows
    // were read.
    expect(stats).toMatchObject({ created: 2, orderAmount: 340, unpaidAmount: 170 });
  }
});
