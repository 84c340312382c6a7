import { datePart, nowToMinute } from "../../core/basics/dates";
import { type BusinessReport, reportPeriod, surplusNote } from "../../core/businessReport";
import { workSummary } from "../../core/orderLines";
import { netReceived, overpaidTotal } from "../../core/orderMath";
import { paidBy } from "../../core/payments";
import type { Settings } from "../../core/records/settings";
import { MONEY_EPSILON } from "../../core/vocabulary";
import { exportWorkbook } from "../exportWorkbook";
import type { SheetRow, SheetSpec } from "../sheetStyle";

const WIDTHS = [14, 18, 26, 24, 14, 14, 14, 16, 16, 22];

/** The row of the surplus, which is a total although it does not begin like one. */
const SURPLUS_ROW = 6;

const blank = (cells: number) => Array.from({ length: cells }, () => "");

/** The report's parts under one another; each gets its look from what its rows hold. */
function reportSheet(report: BusinessReport, settings: Settings): SheetSpec {
  const { totals, expense, income, expenses, incomes, refunds } = report;
  const period = reportPeriod(report);
  const branch = settings.branchName && `（${settings.branchName}）`;
  const rows: SheetRow[] = [
    [`${settings.storeName}${branch} 营业报表`.trim()],
    [`统计期间：${period}`, "单据数：", totals.count, "制单时间：", nowToMinute()],
    [],
    ["营业总览"],
    ["营业额（应收）", totals.amount, "已收（净）", totals.received, "未收挂账", totals.unpaid],
    ["已退款", totals.refunded, "期间支出", expense.total, "其他收入", income.total],
    ["期间盈余（现金口径）", report.surplus],
  ];
  const headerRows: number[] = [];
  const add = (title: string, header: SheetRow, records: readonly SheetRow[]) => {
    rows.push([], [title]);
    headerRows.push(rows.length);
    rows.push(header, ...records);
  };

  add(
    "收款方式汇总",
    ["结算方式", "笔数", "应收金额", "已结金额"],
    report.byPayMethod.map(({ method, count, amount, received }) => [method, count, amount, received]),
  );
  add(
    "单据明细",
    [
      ...["业务日期", "单号", "客户单位", "经营项目", "应收金额"],
      ...["已结金额", "未结金额", "结算方式", "经手人", "备注"],
    ],
    report.orders.map((order) => [
      datePart(order.businessDate),
      order.code,
      order.customerName,
      workSummary(order, 40),
      order.totalAmount,
      netReceived(order),
      order.unpaidAmount,
      paidBy(order),
      order.operatorName,
      order.remark,
    ]),
  );
  rows.push(["合计", ...blank(3), totals.amount, totals.received, totals.unpaid, ...blank(3)]);
  if (totals.refunded > MONEY_EPSILON) rows.push(["其中已退款", ...blank(2), totals.refunded]);
  if (totals.writtenOff > MONEY_EPSILON) rows.push(["其中核销坏账", ...blank(2), totals.writtenOff]);
  if (totals.wiped > MONEY_EPSILON) rows.push(["其中抹零", ...blank(2), totals.wiped]);
  if (totals.setOff > MONEY_EPSILON) rows.push(["其中后来退货减掉", ...blank(2), totals.setOff]);
  if (totals.setOff < -MONEY_EPSILON) rows.push(["其中退货抵以前欠款", ...blank(2), -totals.setOff]);
  const overpaid = overpaidTotal(report.orders);
  if (overpaid > MONEY_EPSILON) rows.push(["其中多收未退", ...blank(2), overpaid]);

  if (expenses.length > 0) {
    add(
      "支出明细",
      ["支出单号", "日期", "费用类别", "收款方", "金额", "结算方式", "是否已付", "经手人", "备注"],
      expenses.map((each) => [
        each.code,
        each.date,
        each.category,
        each.payee,
        each.amount,
        each.payMethod,
        each.settled ? "已付" : "挂账未付",
        each.operatorName,
        each.remark,
      ]),
    );
    const owed = expense.unpaid > MONEY_EPSILON ? `其中挂账未付 ${expense.unpaid}` : "";
    rows.push(["合计", ...blank(3), expense.total, ...blank(3), owed]);
  }
  if (incomes.length > 0) {
    add(
      "其他收入",
      ["收入单号", "日期", "收入类别", "来源 / 付款方", "金额", "经手人", "备注"],
      incomes.map((each) => [
        each.code,
        each.date,
        each.category,
        each.payer,
        each.amount,
        each.operatorName,
        each.remark,
      ]),
    );
    rows.push(["合计", ...blank(3), income.total, ...blank(2)]);
  }
  if (refunds.length > 0) {
    add(
      "退款记录",
      ["单据编号", "客户单位", "退款金额", "退款日期", "原因", "经手人"],
      refunds.map((each) => [each.code, each.customerName, each.amount, each.date, each.reason, each.operatorName]),
    );
    rows.push(["合计", "", totals.refunded, ...blank(3)]);
  }
  rows.push(
    [],
    ["说明：期间盈余 = 实收（已扣退款）+ 其他收入 − 已付支出；未收挂账与挂账未付支出不并入盈余，按账期跟进。"],
    [`${surplusNote(report)}。`],
  );
  return { name: `营业报表 ${period}`, rows, headerRows, totalRows: [SURPLUS_ROW], widths: WIDTHS };
}

/** False when the user chose not to save it. */
export const exportBusinessReportExcel = (report: BusinessReport, settings: Settings) =>
  exportWorkbook([reportSheet(report, settings)], `营业报表_${reportPeriod(report, "_")}.xlsx`);
