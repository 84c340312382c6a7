/*
 * Runs the Excel exports on small hand-made records and checks the sheets and file names they hand
 * to the workbook writer. The writer is replaced by a mock, so what is tested is the list of rows
 * just before it would become a file. A test calls an export, takes the sheets from the mock's
 * first call and looks at rows through their headers instead of column numbers. The mock and the
 * clock are shared state: both are set anew before each test, and a test that exports twice must
 * clear the mock in between.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { DEFAULT_SETTINGS } from "../../core/defaultSettings";
import { shownSums } from "../../core/figureRights";
import { boundsOf } from "../../core/periods";
import type { Customer } from "../../core/records/customer";
import type { Account, Expense, LedgerEntry } from "../../core/records/money";
import type { Order, OrderItem, Refund } from "../../core/records/order";
import type { Product } from "../../core/records/product";
import type { Purchase, PurchaseItem } from "../../core/records/purchasing";
import { agingByCustomer } from "../../core/statistics";
import type { CapKey } from "../../core/vocabulary";
import type { SheetSpec } from "../sheetStyle";
import { exportCustomersExcel, exportProductsExcel } from "./archives";
import { exportAccountsExcel, exportExpensesExcel, exportPurchasesExcel, exportReceivablesAgingExcel } from "./money";
import { exportInvoicesExcel, exportOrdersExcel } from "./orders";

/**
 * The mock factory below is moved above the imports when the test runs, so an ordinary constant
 * would not exist yet when the factory reads it. Hoisting the mock function along with it keeps it
 * reachable.
 */
const { write } = vi.hoisted(() => ({
  write: vi.fn<(sheets: SheetSpec[], fileName: string) => Promise<void>>(async () => {}),
}));
// This resolves to the same module that the export files import, so their calls land in the mock
// and its resolved promise lets the awaits finish.
vi.mock("../exportWorkbook", () => ({ exportWorkbook: write }));
// Clearing drops the recorded calls but keeps the async implementation. The month counts from
// zero, so the day is 9 March 2025, at noon local time. Only Date is faked; real timers go on
// running.
beforeEach(() => {
  write.mockClear();
  vi.useFakeTimers({ now: new Date(2025, 2, 9, 12), toFake: ["Date"] });
});

/**
 * Both helpers read the first call since the last clear, so a second export in the same test stays
 * invisible to them until the mock is cleared.
 */
const sheets = () => write.mock.calls[0]![0];
const fileName = () => write.mock.calls[0]![1];

/** The cells of a row under their headers. */
function record(sheet: SheetSpec, row: number) {
  // The header row is looked up in the sheet because a period above the list moves it down by two.
  // The row number counts from the top of the whole sheet, and a negative one from its end, so -1
  // is the totals row where there is one.
  const headers = sheet.rows[sheet.headerRows![0]!]!;
  return Object.fromEntries(headers.map((header, column) => [header, sheet.rows.at(row)![column]]));
}

/**
 * The cost is chosen for rounding: 3 × 0.335 is 1.005, half a cent, which has to come out as 1.01.
 */
const item: Partial<OrderItem> = { name: "名片", qty: 3, cost: 0.335, amount: 9, price: 3 };
/**
 * Amounts start at zero and the given fields are spread last, so a test names only what it is
 * about. The cast hides the fields that are left out, which stay undefined in the cells.
 */
const order = (fields: Partial<Order>) =>
  ({
    code: "GD1",
    customerName: "散客",
    businessDate: "2025-03-01",
    items: [item],
    refunds: [] as Refund[],
    discountRate: 100,
    grossAmount: 0,
    discountAmount: 0,
    wipeAmount: 0,
    totalAmount: 0,
    receivedAmount: 0,
    unpaidAmount: 0,
    costAmount: 0,
    ...fields,
  }) as Order;
const settings = { ...DEFAULT_SETTINGS, storeName: "宏图" };
const ALL = shownSums(() => true);

test("orders are summed with refunds taken off, and their lines follow on a second sheet", async () => {
  const refund = { amount: 5.1 } as Refund;
  await exportOrdersExcel(
    [
      order({
        grossAmount: 100,
        discountRate: 90,
        totalAmount: 90,
        receivedAmount: 50.2,
        refunds: [refund, { ...refund, voidedAt: "2025-03-02" }],
        unpaidAmount: 39.8,
        costAmount: 20,
      }),
      order({
        code: "GD2",
        totalAmount: 10.1,
        receivedAmount: 10.1,
        costKnown: false,
        refunds: [{ ...refund, amount: 3, owedAgain: 3 }],
        unpaidAmount: 3,
      }),
    ],
    settings,
    ALL,
  );
  const [summary, lines] = sheets() as [SheetSpec, SheetSpec];
  expect(fileName()).toBe("宏图_账目明细_2025-03-09.xlsx");
  expect(record(summary, 1)).toMatchObject({
    折扣率: "9 折",
    协议折让: 10,
    已结金额: 45.1,
    状态: "部分结清",
    毛利: 70,
  });
  // An order with unknown cost shows a dash instead of a zero, which would read as a full profit.
  expect(record(summary, 2)).toMatchObject({ 成本合计: "—", 毛利: "—", 状态: "部分结清" });
  // The totals stand apart from the records by an empty row, since this list does not ask for them
  // to be attached.
  expect(summary.rows.at(-2)).toEqual([]);
  // Received is 45.1 + 7.1 = 52.2 and unpaid 39.8 + 3 = 42.8. A column without a total has an
  // empty text here.
  expect(record(summary, -1)).toMatchObject({
    单号: "合计",
    客户单位: "2 张单据",
    明细合计: "",
    应收金额: 100.1,
    已结金额: 52.2,
    已退款: 5.1,
    "另退（还要付、多收的）": 3,
    未结金额: 42.8,
  });
  // No column of the lines has a total, so the last row is the last item and not a sum.
  expect(record(lines, -1)).toMatchObject({ 单号: "GD2", 经营项目: "名片", 成本小计: 1.01 });
});

// Rights work in two ways: cost, profit and performance columns vanish entirely, while due,
// received and unpaid amounts stay in the rows and lose only their sum. The lines have 15 columns
// at least; cost adds two and performance one, which makes 18.
test.each<[CapKey[], columns: string[], summed: string[], lineColumns: number]>([
  [["viewCost", "viewProfit", "viewPerformance"], ["成本合计", "毛利", "绩效合计"], [], 18],
  [["viewPerformance", "viewRevenue"], ["绩效合计"], ["应收金额", "已结金额"], 16],
  [["viewProfit", "viewReceivables"], ["毛利"], ["未结金额"], 15],
  [[], [], [], 15],
])("with the rights %j an order export shows %j and sums up %j", async (caps, columns, summed, lineColumns) => {
  const paid = order({ totalAmount: 7, receivedAmount: 5, unpaidAmount: 2 });
  await exportOrdersExcel(
    [paid],
    settings,
    shownSums((cap) => caps.includes(cap)),
  );
  const [summary, lines] = sheets() as [SheetSpec, SheetSpec];
  const secret = ["成本合计", "毛利", "绩效合计"];
  // Filtering keeps the order of the sheet, so the expected headers must be listed in column
  // order.
  expect(summary.rows[0]!.filter((header) => secret.includes(String(header)))).toEqual(columns);
  const totals = record(summary, -1);
  expect(["应收金额", "已结金额", "未结金额"].filter((header) => totals[header] !== "")).toEqual(summed);
  expect(lines.rows[0]).toHaveLength(lineColumns);
});

// The pending order carries the same invoice data as the issued one, which proves that the status
// decides and not whether the fields are filled. The period and an empty row come first, so the
// header is row 2 and the orders start at row 3.
test("the invoice register shows the invoice of issued ones only", async () => {
  const invoice = { invoiceNo: "0042", invoiceAmount: 30, invoiceType: "收据", totalAmount: 30 };
  await exportInvoicesExcel(
    [order({ ...invoice, invoiceStatus: "issued" }), order({ ...invoice, invoiceStatus: "pending" }), order({})],
    { ...settings, storeName: "  " },
    { from: "2025-03-01", to: "2025-03-31" },
    shownSums((cap) => cap !== "viewRevenue"),
  );
  const [sheet] = sheets() as [SheetSpec];
  expect(fileName()).toBe("Corvane_开票台账_2025-03-01_2025-03-31.xlsx");
  expect(sheet.rows[0]).toEqual(["统计区间", "2025-03-01 至 2025-03-31"]);
  expect(record(sheet, 4)).toMatchObject({ 开票状态: "待开票", 发票号: "", 开票金额: "", "税率(%)": "" });
  expect(record(sheet, 5)).toMatchObject({ 开票状态: "不需开票" });
  // Two orders hold an amount of 30, but the total is 30: the pending one's cell is an empty text,
  // which the sum passes over. The amount due has no total without the right to see revenue.
  expect(record(sheet, -1)).toMatchObject({ 客户单位: "已开票 1 张", 应收金额: "", 开票金额: 30 });

  // Without this the helpers would go on reading the first export.
  write.mockClear();
  // A period without limits is told in words, both in the file name and above the list, instead of
  // as two dates.
  const everything = boundsOf({ period: "all", from: "", to: "" }, "2025-03-31");
  await exportInvoicesExcel(
    [],
    settings,
    everything,
    shownSums(() => true),
  );
  expect(fileName()).toMatch(/_开票台账_全部日期\.xlsx$/);
  expect(sheets()[0]?.rows[0]).toEqual(["统计区间", "全部日期"]);
});

// Of 324 due, 24 went back, so 300 is to be invoiced. The issued invoice over 324 is 24 too high,
// while the pending order has no excess because nothing has been issued for it.
test("the accountant reads what is due of a refunded order, and which invoice is over too much", async () => {
  const returned = { totalAmount: 324, receivedAmount: 324, refunds: [{ amount: 24 } as Refund] };
  const issued = { ...returned, invoiceStatus: "issued", invoiceAmount: 324 } as const;
  const period = { from: "2025-03-01", to: "2025-03-31" };
  await exportInvoicesExcel(
    [order({ ...returned, invoiceStatus: "pending" }), order(issued)],
    settings,
    period,
    shownSums(() => true),
  );
  const [sheet] = sheets() as [SheetSpec];
  expect(record(sheet, 3)).toMatchObject({ 应收金额: 324, 已退款: 24, 应开金额: 300, 多开金额: 0 });
  expect(record(sheet, 4)).toMatchObject({ 应开金额: 300, 多开金额: 24 });
});

// The unpaid expense still has an account id, yet its account cell stays empty because no money
// has left that account. It counts in the total of 20.2 all the same, and the remark tells its
// 10.10 apart.
test("unpaid expenses are counted beside the total", async () => {
  const expense = { amount: 10.1, settled: true, accountId: "a" } as Expense;
  await exportExpensesExcel([expense, { ...expense, settled: false }], (id) => `账户 ${id}`, settings);
  expect(record(sheets()[0]!, 2)).toMatchObject({ 付款账户: "", 是否已付: "挂账未付" });
  expect(record(sheets()[0]!, -1)).toMatchObject({ 支出单号: "合计", 金额: 20.2, 备注: "未付 10.10" });
});

// The entries are passed oldest first, so the order of the rows comes from the export. Account b
// has no balance row and therefore no name to look up.
test("cash flow is listed newest first, also on accounts that are not listed", async () => {
  const acc = { id: "a", name: "现金", kind: "cash", active: true, openingBalance: 1 } as Account;
  const entry = { accountId: "a", direction: "in", sourceCode: "GD1", date: "2025-03-01" } as LedgerEntry;
  await exportAccountsExcel(
    [{ acc, inflow: 5, outflow: 0, balance: 6, count: 1 }],
    [entry, { ...entry, accountId: "b", date: "2025-03-02", sourceCode: "", direction: "out" }],
    settings,
  );
  const [balances, flow] = sheets() as [SheetSpec, SheetSpec];
  expect(record(balances, -1)).toMatchObject({ 账户名称: "合计", 当前余额: 6, 流水笔数: "" });
  expect(record(flow, 1)).toMatchObject({ 账户: "未知账户", 方向: "支出", 来源: "手工" });
  expect(record(flow, 2)).toMatchObject({ 账户: "现金", 方向: "收入", 来源: "单据" });
});

// The total must come from the purchases: 5 + 7 = 12, while the lines alone would give 7, as the
// first purchase has none. The second one inherits an unpaid 2 through the spread, hence 4.00.
test("a purchase without lines has a row, and lines without a remark take the purchase's", async () => {
  const purchase = {
    code: "JH1",
    items: [] as PurchaseItem[],
    remark: "急",
    totalAmount: 5,
    unpaidAmount: 2,
    payMethod: "月结挂账",
  } as Purchase;
  const line = { name: "A4 纸", remark: "", amount: 7 } as PurchaseItem;
  // The two payments differ in their way of paying, and the purchase itself names only the second,
  // so the joined text can come only from the payments.
  const payments = [100, 20].map((amount, place) => ({
    amount,
    payMethod: place ? "微信" : "银行转账",
    accountId: "a",
  }));
  const paidInTwo = { ...purchase, items: [line], totalAmount: 7, paidAmount: 120, payMethod: "微信", payments };
  await exportPurchasesExcel([purchase, paidInTwo], settings);
  const [sheet] = sheets() as [SheetSpec];
  expect(record(sheet, 1)).toMatchObject({ 进货单号: "JH1", 货品名称: undefined, 结算方式: "月结挂账", 备注: "急" });
  expect(record(sheet, 2)).toMatchObject({ 货品名称: "A4 纸", 结算方式: "银行转账、微信", 备注: "急" });
  expect(record(sheet, -1)).toMatchObject({ 金额: 12, 备注: "未付 4.00" });
});

// With a price of 0 there is nothing to divide by, so the margin is a dash; at 3 with a cost of 2
// it is 1 / 3, shown as 33.3%.
test("products show margin and commission as people read them", async () => {
  const product = { price: 0, cost: 2, perfType: "rate", perfValue: 5, active: false } as Product;
  await exportProductsExcel([product, { ...product, price: 3, perfType: "none", perfValue: 0 }], settings, ALL);
  expect(record(sheets()[0]!, 1)).toMatchObject({ 毛利率: "-", 绩效方式: "按金额比例", 绩效值: "5%", 状态: "停用" });
  expect(record(sheets()[0]!, 2)).toMatchObject({ 毛利: 1, 毛利率: "33.3%", 绩效方式: "不计绩效", 绩效值: 0 });
});

// From 20 January to 9 March are 48 days, which puts the 250 into the bucket of 31–60 days, and
// 250 of a limit of 200 is 125%. The two orders without a customer id share one row, where 0.1 +
// 0.2 must become exactly 0.3.
test("what customers owe is aged, the totals follow the last customer directly", async () => {
  const customers = [{ id: "c", name: "一中", creditLimit: 200, level: "vip" }] as Customer[];
  const orders = [
    order({ customerId: "c", customerName: "一中", unpaidAmount: 250, businessDate: "2025-01-20" }),
    order({ unpaidAmount: 0.1 }),
    order({ unpaidAmount: 0.2 }),
  ];
  const owed = agingByCustomer(orders, customers, "2025-03-09");
  await exportReceivablesAgingExcel(owed, settings, "2025-03-09", true);
  const [sheet] = sheets() as [SheetSpec];
  expect(sheet.name).toBe("账龄截止 2025-03-09");
  // One header, two customers and the totals: a fifth row would be the empty one that this list
  // leaves out.
  expect(sheet.rows).toHaveLength(4);
  expect(record(sheet, 1)).toMatchObject({
    客户: "一中",
    客户等级: "VIP 客户",
    "账龄 31–60 天": 250,
    额度使用率: "125%",
  });
  expect(record(sheet, 2)).toMatchObject({ 客户: "散客", 额度使用率: "不限" });
  expect(record(sheet, -1)).toMatchObject({ 未结合计: 250.3, "账龄 0–30 天": 0.3, "最长账龄(天)": "" });
});

test("credit terms are left out for users who may not see them", async () => {
  await exportReceivablesAgingExcel([], settings, "2025-03-09", false);
  // Joining the headers searches for a part of a word, so this covers the limit and its use at
  // once.
  expect(sheets()[0]!.rows[0]!.join()).not.toContain("额度");
  write.mockClear();
  await exportCustomersExcel([{ name: "一中", level: "trade", active: true } as Customer], settings, false);
  const [sheet] = sheets() as [SheetSpec];
  expect(sheet.rows[0]).not.toContain("信用额度");
  expect(record(sheet, 1)).toMatchObject({ 客户等级: "同行客户", 状态: "启用" });
});

// The comparisons are exact here, so a column that should be hidden would fail the test. Without
// both rights only the name and the prepaid balance remain.
test("what customers owe and have paid in in advance stands on a sheet of its own, as far as its user may see it", async () => {
  const customer = { name: "一中", level: "trade", active: true } as Customer;
  const lines = [
    { customer, stat: { amount: 300, unpaid: 80.1 }, prepaid: 50 },
    { customer: { name: "二中" }, stat: { amount: 0, unpaid: 0.2 }, prepaid: 0 },
  ];
  await exportCustomersExcel([customer], settings, true, { lines, showsRevenue: true, showsDebt: true });
  expect(record(sheets()[1]!, -1)).toEqual({ 客户名称: "合计", 累计应收: 300, 未结金额: 80.3, 预存余额: 50 });
  write.mockClear();
  await exportCustomersExcel([customer], settings, true, { lines, showsRevenue: false, showsDebt: false });
  expect(record(sheets()[1]!, 1)).toEqual({ 客户名称: "一中", 预存余额: 50 });
});

// The full sheet has a header and two entries, the chosen one a period, an empty row, a header and
// one entry. Neither has totals, so its last row is the entry itself.
test("what the page has chosen of the cash flow follows all of it, with its days", async () => {
  const [old, late] = ["2025-01-05", "2025-03-02"].map((date) => ({ date, direction: "in", amount: 5 }) as LedgerEntry);
  const period = { from: "2025-03-01", to: "2025-03-09" };
  await exportAccountsExcel([], [old!, late!], settings, { entries: [late!], period });
  const [, all, chosen] = sheets() as [SheetSpec, SheetSpec, SheetSpec];
  expect([all.rows.length, chosen.rows.length, chosen.rows[0]]).toEqual([
    3,
    4,
    ["统计区间", "2025-03-01 至 2025-03-09"],
  ]);
  expect(record(chosen, -1)).toMatchObject({ 日期: "2025-03-02" });
});
