/*
 * Turns expenses, incomes, account balances, purchases and receivables into Excel sheets. For each
 * kind a list of columns says how a record becomes cells and what stands in the totals row; the
 * export function passes it with the records to listSheet and hands the result with a file name to
 * exportWorkbook. Column lists are functions where a cell needs something from outside the record,
 * such as account names, all purchases or the user's right to see credit limits. The files carry
 * today's date, except for the aging list, which carries the day it was reckoned for.
 */
import { todayDate } from "../../core/basics/dates";
import { formatFixed } from "../../core/basics/numbers";
import { byLatestDay } from "../../core/basics/texts";
import type { AccountBalance } from "../../core/cashFlow";
import { openingOf, tellAdjusted } from "../../core/countedMoney";
import type { DayBounds } from "../../core/periods";
import { purchaseWays } from "../../core/purchasing";
import type { DateText } from "../../core/records/common";
import type { Expense, Income, LedgerEntry } from "../../core/records/money";
import type { Purchase, PurchaseItem } from "../../core/records/purchasing";
import type { Settings } from "../../core/records/settings";
import { AGING_BUCKETS, type ReceivableRow } from "../../core/statistics";
import { ACCOUNT_KINDS, CUSTOMER_LEVEL_LABELS, labelOf } from "../../core/vocabulary";
import { exportWorkbook } from "../exportWorkbook";
import { type Column, exportFileName, label, listSheet, onlyIf, sum } from "./list";

type AccountName = (accountId: string) => string;

/**
 * The amount is part of a text, so it is formatted here with fixed decimals: 10.1 reads 10.10.
 */
const unpaidText = (amount: number) => `未付 ${formatFixed(amount)}`;

/**
 * The total under the remarks does not use the cells of its column. It sums the expenses again
 * with a function of its own that counts settled ones as 0, so the amount column holds everything
 * and this text the part still unpaid.
 */
const expenseColumns = (accountName: AccountName): Column<Expense>[] => [
  ["支出单号", 16, (expense) => expense.code, label("合计")],
  ["日期", 12, (expense) => expense.date],
  ["费用类别", 12, (expense) => expense.category],
  ["金额", 12, (expense) => expense.amount, sum],
  ["收款方", 20, (expense) => expense.payee],
  ["付款账户", 16, (expense) => (expense.settled ? accountName(expense.accountId) : "")],
  ["结算方式", 12, (expense) => expense.payMethod],
  ["是否已付", 10, (expense) => (expense.settled ? "已付" : "挂账未付")],
  ["发票号", 16, (expense) => expense.invoiceNo],
  ["经手人", 10, (expense) => expense.operatorName],
  [
    "备注",
    22,
    (expense) => expense.remark,
    (expenses) => unpaidText(sum(expenses, (expense) => (expense.settled ? 0 : expense.amount))),
  ],
];

export const exportExpensesExcel = (expenses: readonly Expense[], accountName: AccountName, settings: Settings) =>
  exportWorkbook(
    [listSheet("日常支出", expenseColumns(accountName), expenses)],
    exportFileName(settings, "日常支出", todayDate()),
  );

/**
 * Unlike an expense, an income has no unpaid state here, so its account is named in every row and
 * the remarks have no total.
 */
const incomeColumns = (accountName: AccountName): Column<Income>[] => [
  ["收入单号", 16, (income) => income.code, label("合计")],
  ["日期", 12, (income) => income.date],
  ["收入类别", 12, (income) => income.category],
  ["金额", 12, (income) => income.amount, sum],
  ["来源 / 付款方", 20, (income) => income.payer],
  ["收款账户", 16, (income) => accountName(income.accountId)],
  ["经手人", 10, (income) => income.operatorName],
  ["备注", 22, (income) => income.remark],
];

export const exportIncomesExcel = (incomes: readonly Income[], accountName: AccountName, settings: Settings) =>
  exportWorkbook(
    [listSheet("其他收入", incomeColumns(accountName), incomes)],
    exportFileName(settings, "其他收入", todayDate()),
  );

/**
 * Only the current balance is summed; the other columns leave their totals cell empty. The remark
 * joins the account's own with the note on its adjustment, and filtering first avoids a lone
 * separator when one of them is empty.
 */
const BALANCE_COLUMNS: Column<AccountBalance>[] = [
  ["账户名称", 22, ({ acc }) => acc.name, label("合计")],
  ["账户类型", 12, ({ acc }) => labelOf(ACCOUNT_KINDS, acc.kind, ACCOUNT_KINDS.other)],
  ["期初余额", 12, ({ acc }) => openingOf(acc).amount],
  ["收入合计", 12, ({ inflow }) => inflow],
  ["支出合计", 12, ({ outflow }) => outflow],
  ["当前余额", 14, ({ balance }) => balance, sum],
  ["流水笔数", 10, ({ count }) => count],
  ["状态", 8, ({ acc }) => (acc.active ? "启用" : "停用")],
  ["备注", 24, ({ acc }) => [acc.remark, tellAdjusted(acc)].filter(Boolean).join("；")],
];

/**
 * No column has a total, so listSheet adds neither an empty row nor a totals row, and amounts of
 * both directions stand unsigned beside the direction. An entry counts as coming from a document
 * when it has a source code.
 */
const flowColumns = (accountName: AccountName): Column<LedgerEntry>[] => [
  ["日期", 12, (entry) => entry.date],
  ["账户", 18, (entry) => accountName(entry.accountId)],
  ["方向", 8, (entry) => (entry.direction === "in" ? "收入" : "支出")],
  ["金额", 12, (entry) => entry.amount],
  ["类别", 16, (entry) => entry.category],
  ["来源", 8, (entry) => (entry.sourceCode ? "单据" : "手工")],
  ["单号", 18, (entry) => entry.sourceCode],
  ["往来对象", 24, (entry) => entry.counterparty],
  ["经手人员", 10, (entry) => entry.operatorName],
  ["备注", 24, (entry) => entry.remark],
];

/**
 * The balances of the accounts, and on a second sheet every movement of money, the newest first. What a page has chosen of
 * them follows on a third one, with its days above it.
 */
export const exportAccountsExcel = (
  balances: readonly AccountBalance[],
  entries: readonly LedgerEntry[],
  settings: Settings,
  shown?: { entries: readonly LedgerEntry[]; period: DayBounds },
) => {
  // Names come from the balances passed in, so an entry on an account that is not among them is
  // kept and shown as unknown instead of being dropped.
  const names = new Map(balances.map(({ acc }) => [acc.id, acc.name]));
  // Sorting works in place, so it is done on a copy to leave the caller's list in its order.
  // Without a period the header is the first row of the sheet.
  const flowSheet = (name: string, flows: readonly LedgerEntry[], period?: DayBounds) =>
    listSheet(
      name,
      flowColumns((id) => names.get(id) ?? "未知账户"),
      [...flows].sort(byLatestDay),
      { period },
    );
  return exportWorkbook(
    [
      listSheet("账户对账", BALANCE_COLUMNS, balances),
      flowSheet("资金流水", entries),
      ...(shown ? [flowSheet("筛选出的流水", shown.entries, shown.period)] : []),
    ],
    exportFileName(settings, "资金账户对账", todayDate()),
  );
};

/**
 * One row of the purchase sheet. The purchase is repeated beside each of its items, so its code,
 * date and supplier stand in every row.
 */
interface PurchaseLine {
  purchase: Purchase;
  /** Absent for a purchase without lines. */
  item?: PurchaseItem;
}

/**
 * The totals are taken from the purchases and ignore the rows. A purchase of three items fills
 * three rows, so summing its unpaid amount over them would count it three times, and one without
 * items has no amount in its row at all. An item's empty remark gives way to that of the purchase.
 */
const purchaseColumns = (purchases: readonly Purchase[]): Column<PurchaseLine>[] => [
  ["进货单号", 18, ({ purchase }) => purchase.code, label("合计")],
  ["进货日期", 12, ({ purchase }) => purchase.date],
  ["供货商", 24, ({ purchase }) => purchase.supplierName],
  ["货品名称", 24, ({ item }) => item?.name],
  ["单位", 8, ({ item }) => item?.unit],
  ["数量", 10, ({ item }) => item?.qty],
  ["进货单价", 12, ({ item }) => item?.unitCost],
  ["金额", 12, ({ item }) => item?.amount, () => sum(purchases, (purchase) => purchase.totalAmount)],
  ["结算方式", 12, ({ purchase }) => purchaseWays(purchase)],
  ["发票号", 14, ({ purchase }) => purchase.invoiceNo],
  ["经手人", 10, ({ purchase }) => purchase.operatorName],
  [
    "备注",
    20,
    ({ purchase, item }) => item?.remark || purchase.remark,
    () => unpaidText(sum(purchases, (purchase) => purchase.unpaidAmount)),
  ],
];

export const exportPurchasesExcel = (purchases: readonly Purchase[], settings: Settings) => {
  // A purchase without items still yields one line, with the item left out, so it appears in the
  // list and its share of the total can be traced.
  const lines = purchases.flatMap((purchase): PurchaseLine[] =>
    purchase.items.length > 0 ? purchase.items.map((item) => ({ purchase, item })) : [{ purchase }],
  );
  return exportWorkbook(
    [listSheet("进货明细", purchaseColumns(purchases), lines)],
    exportFileName(settings, "供货商进货", todayDate()),
  );
};

/**
 * A limit of 0 or less means unlimited and also keeps the division from running into zero. The
 * percentage is whole and may pass 100: 250 owed on a limit of 200 gives 125%.
 */
const usedCredit = ({ creditLimit, total }: ReceivableRow) =>
  creditLimit > 0 ? `${Math.round((total / creditLimit) * 100)}%` : "不限";

/**
 * The age columns are built from the shared buckets, so a change there changes this sheet too. A
 * row that lacks a bucket shows 0, which keeps the column numeric. The limit and its use depend on
 * the same right, since the use together with the debt would give the limit away; the days of
 * credit are shown regardless.
 */
const agingColumns = (showsLimit: boolean): Column<ReceivableRow>[] => [
  ["客户", 26, (row) => row.name, label("合计")],
  ["客户等级", 10, (row) => labelOf(CUSTOMER_LEVEL_LABELS, row.level)],
  ["未结合计", 12, (row) => row.total, sum],
  ...AGING_BUCKETS.map(
    ({ key, label: age }): Column<ReceivableRow> => [
      `账龄 ${age}`,
      12,
      (row) => row.buckets.find((bucket) => bucket.key === key)?.amount ?? 0,
      sum,
    ],
  ),
  ["最长账龄(天)", 12, (row) => row.maxDays],
  ["最早未结", 12, (row) => row.oldestDate],
  ["逾期未结", 10, (row) => row.overdue, sum],
  ...onlyIf<ReceivableRow>(showsLimit, [["信用额度", 12, (row) => row.creditLimit]]),
  ["账期(天)", 8, (row) => row.creditDays],
  ...onlyIf<ReceivableRow>(showsLimit, [["额度使用率", 10, usedCredit]]),
];

/** What each customer owes, by age. */
export const exportReceivablesAgingExcel = (
  rows: readonly ReceivableRow[],
  settings: Settings,
  asOf: DateText,
  showsLimit: boolean,
) =>
  exportWorkbook(
    [listSheet(`账龄截止 ${asOf}`, agingColumns(showsLimit), rows, { totalsAttached: true })],
    exportFileName(settings, "应收账款账龄", asOf),
  );
