import { beforeEach, expect, test, vi } from "vitest";
import { buildBusinessReport } from "../../core/businessReport";
import { DEFAULT_SETTINGS } from "../../core/defaultSettings";
import { expense, income } from "../../core/records/samples/money";
import { order, orderItem, refund } from "../../core/records/samples/order";
import type { SheetSpec } from "../sheetStyle";
import { exportStaffPerformanceExcel } from "./archives";
import { exportBusinessReportExcel } from "./businessReport";

const { write } = vi.hoisted(() => ({
  write: vi.fn<(sheets: SheetSpec[], fileName: string) => Promise<boolean>>(async () => true),
}));
vi.mock("../exportWorkbook", () => ({ exportWorkbook: write }));
beforeEach(() => {
  write.mockClear();
  vi.useFakeTimers({ now: new Date(2025, 2, 9, 12, 5), toFake: ["Date"] });
});

const settings = { ...DEFAULT_SETTINGS, storeName: "宏图", branchName: "城南店" };
const DAY = "2025-03-09";

test("the report's parts stand under one another, each with its own head and sum", async () => {
  const orders = [
    order({
      businessDate: `${DAY} 10:00`,
      totalAmount: 90,
      receivedAmount: 50,
      unpaidAmount: 40,
      items: [orderItem({ name: "名片" }), orderItem({ name: "" }), orderItem({ name: "横幅" })],
      refunds: [refund({ date: DAY, amount: 5, reason: "少印" })],
    }),
  ];
  const expenses = [expense({ date: DAY, amount: 20.5, settled: false })];
  const incomes = [income({ date: DAY, amount: 7 })];
  await exportBusinessReportExcel(buildBusinessReport(orders, DAY, DAY, expenses, incomes), settings);
  const [[sheet], fileName] = write.mock.calls[0]!;
  expect(fileName).toBe("营业报表_2025-03-09.xlsx");
  expect(sheet).toMatchObject({ name: "营业报表 2025-03-09", totalRows: [6], headerRows: [9, 13, 19, 24, 29] });
  const { rows, headerRows } = sheet!;
  expect(rows.slice(0, 2)).toEqual([
    ["宏图（城南店） 营业报表"],
    ["统计期间：2025-03-09", "单据数：", 1, "制单时间：", "2025-03-09 12:05"],
  ]);
  expect(rows[6]).toEqual(["期间盈余（现金口径）", 52]);
  expect(headerRows!.map((row) => rows[row - 1])).toEqual([
    ["收款方式汇总"],
    ["单据明细"],
    ["支出明细"],
    ["其他收入"],
    ["退款记录"],
  ]);
  expect(rows[14]).toEqual([DAY, "GD2503010001", "散客", "名片、横幅", 90, 45, 40, "微信", "小李", ""]);
  expect(rows[15]).toEqual(["合计", "", "", "", 90, 45, 40, "", "", ""]);
  expect(rows[16]).toEqual(["其中已退款", "", "", 5]);
  expect(rows[21]).toEqual(["合计", "", "", "", 20.5, "", "", "", "其中挂账未付 20.5"]);
});

test("what was received too much, paid back or given up is told below the orders", async () => {
  const overpaid = order({
    businessDate: DAY,
    totalAmount: 80,
    receivedAmount: 140,
    refunds: [refund({ amount: 20 })],
  });
  const givenUp = order({ businessDate: DAY, totalAmount: 30, writeOffAmount: 29.5, wipeAmount: 0.5 });
  await exportBusinessReportExcel(buildBusinessReport([overpaid, givenUp], DAY, DAY), settings);
  const [[sheet]] = write.mock.calls[0]!;
  expect(sheet?.rows.filter(([title]) => String(title).startsWith("其中"))).toEqual([
    ["其中已退款", "", "", 20],
    ["其中核销坏账", "", "", 29.5],
    ["其中抹零", "", "", 0.5],
    ["其中多收未退", "", "", 40],
  ]);
});

test("a quiet period has no parts without records", async () => {
  await exportBusinessReportExcel(buildBusinessReport([order()], "2025-03-01", DAY), settings);
  const [[sheet], fileName] = write.mock.calls[0]!;
  expect(fileName).toBe("营业报表_2025-03-01_2025-03-09.xlsx");
  expect(sheet!.rows.flat()).not.toEqual(
    expect.arrayContaining([expect.stringMatching(/支出明细|退款记录|其中已退款/)]),
  );
});

test("the staff's turnover goes only to those who may see it", async () => {
  const staff = [{ id: "u", name: "小李", orders: 2, amount: 900, perf: 27, perfBack: 0 }];
  await exportStaffPerformanceExcel(staff, settings, { from: DAY, to: DAY }, false);
  await exportStaffPerformanceExcel(staff, settings, { from: DAY, to: DAY }, true);
  expect(write.mock.calls.map(([[sheet]]) => sheet!.rows.flat().includes(900))).toEqual([false, true]);
});
