/*
 * Runs small sheets through the import preview and checks which rows become records, which are
 * skipped as sums and which fail because they could be either. The tests built on ORDERS add rows
 * below two orders that come to 205, with 120 paid and 85 owed, so a further row that is kept
 * shows in orderAmount.
 */
import { expect, test } from "vitest";
import type { CellValue } from "../../readWorkbook";
import { previewOf } from "./preview.samples";

const HEAD = "日期 单号 客户 品名 数量 单价 金额 已付 欠款 备注";
const DAY = "2025-12-11";

const ORDERS: CellValue[][] = [
  [DAY, "T1", "蓝天", "名片", 10, 12, 120, 120, 0],
  [DAY, "T2", "晨光", "展架", 1, 85, 85, 0, 85],
];

/**
 * The word is spread in last, so it would replace a figure if its column were one of the three;
 * heads without an entry give an empty cell.
 */
const sumRow = (column: string, word: string): CellValue[] =>
  HEAD.split(" ").map((head) => ({ 金额: 205, 已付: 120, 欠款: 85, [column]: word })[head] ?? "");

test.each([
  ["品名", "当日合计"],
  ["品名", "今天做了"],
  ["单价", "当日合计"],
  ["备注", "合计"],
  ["备注", ""],
  ["客户", "月计"],
])("a row that sums up those above it is no sale, with %s %j", async (column, word) => {
  const { stats } = await previewOf("orders", HEAD, [...ORDERS, sumRow(column, word)]);
  expect(stats).toMatchObject({ created: 2, skipped: 1, failed: 0, orderAmount: 205, unpaidAmount: 85 });
});

test("a word that stood for one sum does so again below a single order", async () => {
  // 80 equals T3 alone, which would fail as doubtful, but the sum of 205 above has already taught
  // leaveOutTotals the word 日计.
  const next = [
    ["2025-12-12", "T3", "城关", "横幅", 1, 80, 80, 80, 0],
    ["", "", "日计", "", "", "", 80, 80, 0],
  ];
  const { stats } = await previewOf("orders", HEAD, [...ORDERS, sumRow("客户", "日计"), ...next]);
  expect(stats).toMatchObject({ created: 3, skipped: 2, failed: 0, orderAmount: 285 });
});

// 85 matches T2 alone, so one order proves nothing: a price or a known buyer keeps the row (205 +
// 85 = 290), otherwise it fails. 80 matches no order and is kept.
test.each<[name: string, row: CellValue[], failed: number, amount: number]>([
  ["a word for a sum below one order", ["", "", "日计", "", "", "", 85, 0, 85], 1, 205],
  ["an unknown line without a price", ["", "", "", "日计", "", "", 85, 0, 85], 1, 205],
  ["a second line that costs as much", ["", "", "", "合计牌", 1, 85, 85, 0, 85], 0, 290],
  ["a customer of other orders", ["", "", "蓝天", "", "", "", 85, 0, 85], 0, 290],
  ["a customer who bought something else", ["", "", "月计", "", "", "", 80, 0, 80], 0, 285],
])("%s is asked about only where nobody can tell it from a sum", async (_name, row, failed, amount) => {
  const { stats, errors } = await previewOf("orders", HEAD, [...ORDERS, row]);
  expect(stats).toMatchObject({ failed, orderAmount: amount });
  expect(errors.join()).toContain(failed ? "看不出是不是合计" : "");
});

test("in a book without prices, a line that costs as much as the orders above is asked about, and a sum is not", async () => {
  // 海报 has goods and 50 + 50 makes 100, so it fails and never joins the kept rows; 合计 is therefore
  // still compared with the two orders.
  const rows = [
    [DAY, "蓝天", "名片", 50],
    [DAY, "晨光", "展架", 50],
    ["", "", "海报", 100],
    ["", "", "合计", 100],
  ];
  const { stats, errors } = await previewOf("orders", "日期 客户 品名 金额", rows);
  expect(stats).toMatchObject({ created: 2, skipped: 1, failed: 1 });
  expect(errors).toEqual([expect.stringContaining("「海报」的 100.00 元正好是上面 2 单加起来")]);
});

test.each(["共", "总共", "一共", "总欠款", "共欠", "共 1896元", "加起来"])(
  "below a list of debts, %s is no customer who owes all of them once more",
  async (word) => {
    // 350 + 85.5 + 1460.5 = 1896, so a last row taken for a customer would double the total to
    // 3792.
    const rows = [
      ["刘师傅", 350],
      ["老马", 85.5],
      ["小陈", 1460.5],
      [word, 1896],
    ];
    const { stats } = await previewOf("openingReceivable", "客户 欠款", rows);
    expect(stats).toMatchObject({ created: 3, orderAmount: 1896 });
  },
);
