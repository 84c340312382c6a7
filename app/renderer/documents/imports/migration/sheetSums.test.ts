/*
 * Checks which sums an order gets when a sheet writes its money in awkward places: in merged
 * cells, beside several lines of one order, in a column for each way of paying, or on a sheet that
 * adds up the others. Where merges, subtotals or several sheets matter, a test builds a workbook
 * in memory, writes it out and has readImportSheet read it back, then hands the headers and rows
 * to the preview, so that both steps are checked as one path. Other tests give their rows straight
 * to the preview. Compared are the sums of the orders made, and in some tests the warnings too.
 */
import { utils, write } from "@e965/xlsx";
import { expect, test } from "vitest";
import { orderLedgerEntries } from "../../../core/cashFlow";
import { account } from "../../../core/records/samples/money";
import type { CellValue } from "../../readWorkbook";
import { readImportSheet, sheetsFor } from "./importTable";
import { IMPORT_KINDS } from "./kinds";
import { previewOf, previewWith } from "./preview.samples";

/**
 * Split at spaces, so no heading here may hold one. Rows that use it must keep to these ten
 * columns.
 */
const HEAD = "单号 日期 客户 品名 数量 单价 金额 已收 欠款 状态".split(" ");

// The lines come to 100 + 145 + 5 = 250. The third case puts 240 beside the same lines, so a
// merged sum must count for the order even where it is 10 less than they are.
test.each([
  ["with a number", "A1", 250, 200, 50],
  ["without one", "", 250, 200, 50],
  ["after a discount", "", 240, 240, 0],
])("a sum as tall as its lines is that of their order, %s", async (_name, code, whole, paid, owed) => {
  const sheet = utils.aoa_to_sheet([
    HEAD,
    [code, "2025-06-01", "蓝天", "图纸", 1, 100, whole, paid, owed, ""],
    ["", "", "", "画册", 1, 145, "", "", "", ""],
    ["", "", "", "快递", 1, 5, "", "", "", ""],
    [code && "A2", "2025-06-01", "蓝天", "牌子", 2, 100, 200, 0, 200, ""],
  ]);
  // Rows and columns count from 0, and row 0 is the head: this joins rows 1 to 3 in the columns of
  // number, day, customer, sum, received and owed. Quantity and price stay apart for each line.
  sheet["!merges"] = [0, 1, 2, 6, 7, 8].map((c) => ({ s: { r: 1, c }, e: { r: 3, c } }));
  const file = new File([write(utils.book_new(sheet, "6月"), { type: "array" })], "a.xlsx");
  const { headers, rows, reachedFromAbove } = await readImportSheet(file, IMPORT_KINDS.orders.fields);
  const { orders } = await previewWith("orders", headers, rows, {}, { reachedFromAbove });
  // The first line keeps its own 1 × 100 = 100 and does not take the 250 of the merged cell. The
  // order below the merge must stay one of its own.
  expect(orders.map((made) => [made.items[0]?.amount, made.receivedAmount, made.unpaidAmount])).toEqual([
    [100, paid, owed],
    [200, 0, 200],
  ]);
});

// Both lines cost 100. Words that name a sum make one order of 200, so 欠30 leaves 170 received.
// Words that say all is paid name no sum to share, and hold for two orders of 100 each.
test.each([
  ["付了50", [[200, 50, 150]]],
  ["欠30", [[200, 170, 30]]],
  ["付100欠100", [[200, 100, 100]]],
  [
    "12月31日付清",
    [
      [100, 100, 0],
      [100, 100, 0],
    ],
  ],
])("%s beside two lines is said once of both", async (words, sums) => {
  const { orders, warnings } = await previewMerged(words);
  expect(orders.map((made) => [made.totalAmount, made.receivedAmount, made.unpaidAmount])).toEqual(sums);
  // With a day of its own the second line can't join the order above it. A sum said once for both
  // then stands on the first alone, which has to be told; "paid in full" needs no such warning,
  // hence the check on the length of `sums`.
  const apart = await previewMerged(words, "2026-06-02");
  const isTold = (text: string) => text.includes("合并的金额只记在上一行的单据上");
  expect([warnings.some(isTold), apart.warnings.some(isTold)]).toEqual([false, sums.length === 1]);
});

/** Two lines of one customer beside one cell that says what was paid. */
async function previewMerged(words: string, secondDay = "") {
  const sheet = utils.aoa_to_sheet([
    "日期 客户 品名 金额 付款情况".split(" "),
    ["2026-06-01", "蓝天", "图纸", 100, words],
    [secondDay, "", "画册", 100, ""],
  ]);
  // A second day leaves the day column unmerged: flat() drops the empty list, and [1, 4] remains
  // instead of [0, 1, 4].
  sheet["!merges"] = [secondDay ? [] : 0, 1, 4].flat().map((c) => ({ s: { r: 1, c }, e: { r: 2, c } }));
  const file = new File([write(utils.book_new(sheet, "6月"), { type: "array" })], "a.xlsx");
  const { headers, rows, reachedFromAbove } = await readImportSheet(file, IMPORT_KINDS.orders.fields);
  return previewWith("orders", headers, rows, {}, { reachedFromAbove });
}

// Nothing is merged here; the shared number A1 joins the lines. They come to 100 + 3 × 50 = 250,
// so a 250 written beside each is the same sum said twice, and must not make 500.
test.each([
  ["beside the first", ""],
  ["beside each", 250],
])("a sum %s of its lines is that of their order where they come to it", async (_name, below) => {
  const { orders } = await previewWith("orders", HEAD, [
    ["A1", "2025-06-01", "蓝天", "图纸", 1, 100, 250, 250, "", ""],
    ["A1", "2025-06-01", "蓝天", "画册", 3, 50, below, "", "", ""],
  ]);
  expect(orders.map(({ totalAmount, receivedAmount }) => [totalAmount, receivedAmount])).toEqual([[250, 250]]);
});

// There is no column for goods, so each row is an order by its sum alone. A dash for the cost
// counts as 0.
test("an order without lines keeps what it cost", async () => {
  const { orders } = await previewOf("orders", "客户 应收 成本合计", [
    ["蓝天", 100, 40],
    ["蓝天", 50, "—"],
  ]);
  expect(orders.map(({ costAmount }) => costAmount)).toEqual([40, 0]);
});

// A cost may be for one piece or for the whole line. Profit settles it: 2 × 50 = 100 less 60
// leaves 40 for the line, less 20 leaves 80, or 40 apiece. So may another row: 300 apiece for 1000
// pieces sold at 0.5 is out of the question, and the 40 below it is then a whole cost too. The
// headings 总成本 and 成本单价 settle it themselves, the latter even at a loss: 120 against 100.
test.each<[string, CellValue[][], number[], boolean]>([
  ["成本 利润", [[2, 50, 40, 60]], [40], false],
  ["成本 利润", [[2, 50, 40, 20]], [80], false],
  [
    "成本",
    [
      [1000, 0.5, 300],
      [2, 50, 40],
    ],
    [300, 40],
    false,
  ],
  [
    "成本",
    [
      [1000, 0.5, 0.3],
      [2, 50, 40],
    ],
    [300, 80],
    false,
  ],
  ["成本", [[2, 50, 40]], [80], true],
  ["总成本", [[3, 50, 100]], [100], false],
  ["成本单价", [[2, 50, 60]], [120], false],
])("below %s, %j cost %j", async (head, rows, costs, isUnclear) => {
  const { orders, warnings } = await previewOf(
    "orders",
    `客户 数量 单价 ${head}`,
    rows.map((row) => ["蓝天", ...row]),
  );
  expect(orders.map(({ costAmount }) => costAmount)).toEqual(costs);
  // The warning is due just where 40 and 80 are both possible below a price of 100 and nothing
  // else decides.
  expect(warnings.some((warning) => warning.includes("「成本」按每件的成本算"))).toBe(isUnclear);
});

// A2 has 20 twice, but 20 was received beside each line as well, so both count and make 40.
test("different sums beside the lines of one order are those of the lines", async () => {
  const { orders, warnings } = await previewOf("orders", "单号 日期 客户 品名 应收 实收 欠款", [
    ["A1", "2025-06-01", "散客", "展架", 300, "", 300],
    ["A1", "2025-06-01", "散客", "横幅", 200, "", 200],
    ["A2", "2025-06-02", "散客", "名片", 20, 20, ""],
    ["A2", "2025-06-02", "散客", "打印", 20, 20, ""],
  ]);
  expect(orders.map((made) => [made.totalAmount, made.receivedAmount, made.unpaidAmount])).toEqual([
    [500, 0, 500],
    [40, 40, 0],
  ]);
  expect(warnings).toEqual([]);
});

// Two lines with 50 each may mean 100 or a repeated 50. The subtotal of the day decides: 100 adds
// them up, 50 counts them once, and the total below agrees with it in both cases.
test.each([
  [
    "of each line where its sheet adds them up",
    100,
    150,
    [
      [100, 50, 50],
      [50, 0, 50],
    ],
  ],
  [
    "of the whole order where its sheet counts them once",
    50,
    100,
    [
      [50, 50, 0],
      [50, 0, 50],
    ],
  ],
])("the same sum beside two lines of an order is that %s", async (_, ofDay, total, expected) => {
  const sheet = utils.aoa_to_sheet([
    "单号 日期 客户 品名 应收金额 已收".split(" "),
    ["A1", "2026-06-01", "蓝天", "展架", 50, 50],
    ["A1", "2026-06-01", "蓝天", "横幅", 50, ""],
    ["小计", "", "", "", ofDay, 50],
    ["A2", "2026-06-02", "蓝天", "名片", 50, ""],
    ["合计", "", "", "", total, 50],
  ]);
  const file = new File([write(utils.book_new(sheet, "6月"), { type: "array" })], "a.xlsx");
  const { headers, rows, ...table } = await readImportSheet(file, IMPORT_KINDS.orders.fields);
  const { orders, warnings } = await previewWith("orders", headers, rows, {}, table);
  expect(orders.map((made) => [made.totalAmount, made.receivedAmount, made.unpaidAmount])).toEqual(expected);
  // Counting the sum once is a reading that the user may want to change, so the warning belongs to
  // that case alone.
  expect(warnings.some((text) => text.includes("请在「认列」里给「金额」选「应收金额」"))).toBe(ofDay === 50);
});

// 80 is 50 + 30, the price of both lines, though it stands beside the first. That makes the column
// one of money, and two columns are added behind those of the sheet.
test.each([
  ["a telephone number is no money", 13800000001, []],
  ["what was paid for all lines of an order is", 80, ["已收（微信）", "收款方式（微信）"]],
])("below 微信, %s", async (_, below, added) => {
  const rows = [
    ["日期", "客户", "微信", "内容", "金额"],
    ["2025-12-01", "蓝天", below, "名片", 50],
    ["2025-12-01", "蓝天", "", "复印", 30],
  ];
  const book = utils.book_new(utils.aoa_to_sheet(rows), "12月");
  const read = await readImportSheet(new File([write(book, { type: "array" })], "a.xlsx"), IMPORT_KINDS.orders.fields);
  expect(read.headers).toEqual([...(rows[0] ?? []), ...added]);
});

// The summary holds what the months add up to: 240 + 90 + 60 = 390, of which 120 is received.
// Taken as an order, it would double the turnover. February has other headings in another order,
// yet its row must join the same book.
test("months with other columns are one book, and a sheet that sums them up is none of it", async () => {
  const sheets = {
    汇总: [
      ["客户", "金额", "已收", "未收"],
      ["蓝天", 390, 120, 270],
    ],
    "1月": [
      ["日期", "客户", "品名", "金额", "已收"],
      ["2025-01-06", "蓝天", "展板", 240, 0],
      ["2025-01-09", "蓝天", "图纸", 90, 90],
    ],
    "2月": [
      ["日期", "单号", "客户名称", "品名", "规格", "实收", "金额"],
      ["2025-02-10", "F01", "蓝天", "横幅", "6米", 30, 60],
    ],
  };
  const book = utils.book_new();
  for (const [name, rows] of Object.entries(sheets)) utils.book_append_sheet(book, utils.aoa_to_sheet(rows), name);
  const { fields } = IMPORT_KINDS.orders;
  const whole = await readImportSheet(new File([write(book, { type: "array" })], "a.xlsx"), fields);
  const { headers, rows, unread } = sheetsFor("orders", whole);
  const { orders } = await previewWith("orders", headers, rows);
  expect(orders.map((made) => [made.code, made.totalAmount, made.unpaidAmount])).toEqual([
    [expect.stringMatching(/^IMP/), 240, 240],
    [expect.stringMatching(/^IMP/), 90, 0],
    ["F01", 60, 30],
  ]);
  expect(unread).toEqual(["汇总"]);
});

test.each([
  ["a head of its own", [["日期", "单位", "内容", "金额", "现金", "微信", "备注"]]],
  [
    "a second row of heads, with no cell merged",
    [
      ["日期", "单位", "内容", "金额", "收款", "", "备注"],
      ["", "", "", "", "现金", "微信", ""],
    ],
  ],
])("what was received in each way is added up below %s, and lies on its own account", async (_name, heads) => {
  const sheet = utils.aoa_to_sheet([
    ...heads,
    ["2025-12-01", "东门小学", "试卷", 50, "", 50, ""],
    ["2025-12-02", "金辉广告", "喷绘", 180, 100, "", "欠80"],
    ["2025-12-03", "甜甜奶茶", "菜单", 80, 30, 50, ""],
    ["2025-12-04", "甜甜奶茶", "名片", 20, "", "", ""],
  ]);
  const file = new File([write(utils.book_new(sheet, "12月"), { type: "array" })], "a.xlsx");
  const { headers, rows } = await readImportSheet(file, IMPORT_KINDS.orders.fields);
  const accounts = [
    account({ id: "cash", name: "现金抽屉", kind: "cash" }),
    account({ id: "wx", name: "微信零钱", kind: "wechat" }),
  ];
  const { orders, warnings } = await previewWith("orders", headers, rows, { accounts });
  expect(orders.map(({ receivedAmount, unpaidAmount }) => [receivedAmount, unpaidAmount])).toEqual([
    [50, 0],
    [100, 80],
    [80, 0],
    [0, 20],
  ]);
  // The third order was paid in two ways and has two entries, 30 and 50; the fourth received
  // nothing and has none.
  expect(orders.flatMap(orderLedgerEntries).map(({ accountId, amount }) => `${accountId} ${amount}`)).toEqual([
    "wx 50",
    "cash 100",
    "cash 30",
    "wx 50",
  ]);
  expect(warnings).toEqual([]);
});

// No column tells the price, so it is what came in plus what is owed: 50 + 30 = 80 for 县医院.
test("a cash book that has no other sums than what came in each way and what is owed sells for all of them", async () => {
  const sheet = utils.aoa_to_sheet([
    ["日期", "客户", "内容", "现金", "微信", "欠账"],
    ["2025-12-01", "东门小学", "试卷", 100, "", ""],
    ["2025-12-02", "金辉广告", "喷绘", "", "", 110],
    ["2025-12-03", "甜甜奶茶", "菜单", 20, 100, ""],
    ["2025-12-04", "县医院", "展架", "", 50, 30],
  ]);
  const book = utils.book_new(sheet, "12月");
  const november = [
    ["日期", "客户", "内容", "现金", "支付宝", "微信", "欠账"],
    ["2025-11-03", "东门小学", "图纸", "", 70, "", ""],
  ];
  utils.book_append_sheet(book, utils.aoa_to_sheet(november), "11月");
  const file = new File([write(book, { type: "array" })], "a.xlsx");
  const { headers, rows } = sheetsFor("orders", await readImportSheet(file, IMPORT_KINDS.orders.fields));
  const { orders, warnings } = await previewWith("orders", headers, rows);
  const sums = orders.map((made) => [made.customerName, made.totalAmount, made.receivedAmount, made.unpaidAmount]);
  // Sorted by total, as the sheet of November stands behind that of December. The totals all
  // differ, which keeps the result definite.
  expect(sums.sort((a, b) => Number(a[1]) - Number(b[1]))).toEqual([
    ["东门小学", 70, 70, 0],
    ["县医院", 80, 50, 30],
    ["东门小学", 100, 100, 0],
    ["金辉广告", 110, 0, 110],
    ["甜甜奶茶", 120, 120, 0],
  ]);
  expect(warnings).toEqual([]);
});
