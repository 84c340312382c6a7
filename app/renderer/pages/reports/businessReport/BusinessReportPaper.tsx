import type { Ref } from "react";
import { datePart } from "../../../core/basics/dates";
import { formatMoney, roundMoney } from "../../../core/basics/numbers";
import { type BusinessReport, type ReportedRefund, reportPeriod, surplusNote } from "../../../core/businessReport";
import { workSummary } from "../../../core/orderLines";
import { hasExcess, isPlainlyPaid, netReceived, overpaidTotal } from "../../../core/orderMath";
import { paidBy } from "../../../core/payments";
import type { Expense, Income } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import type { Settings } from "../../../core/records/settings";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { type EntryColumn, EntryTable } from "../../../parts/ledgerPaper/EntryTable";
import { LedgerPaper } from "../../../parts/ledgerPaper/LedgerPaper";
import { useNow } from "../../../ui/useNow";
import "./businessReport.css";

interface BusinessReportPaperProps {
  report: BusinessReport;
  settings: Settings;
  userName: string;
  ref: Ref<HTMLElement>;
}

export function BusinessReportPaper({ report, settings, userName, ref }: BusinessReportPaperProps) {
  const { from, to, totals, expense, income, expenses, incomes, refunds, byPayMethod } = report;
  const period = reportPeriod(report);
  const isPlain = report.orders.every(isPlainlyPaid);
  const excess = report.orders.some(hasExcess) ? "，付多的单据为 0" : "";
  const now = useNow();
  return (
    <LedgerPaper
      ref={ref}
      className="report-paper"
      title="营 业 报 表"
      settings={settings}
      facts={[`统计期间：${period}`, `单据数：${totals.count}`, `制单时间：${now}`]}
      notes={[
        `1. 单据按「业务日期」、支出与其他收入按登记日期，归集到 ${from === to ? `${from} 当天` : `${period} 期间`}；退款记录为本期间单据发生的退款。`,
        "2. 期间盈余（现金口径）= 实收（已扣退款）+ 其他收入 − 已付支出；未收挂账与挂账未付支出单列，不并入盈余，按账期跟进。",
        `3. 未结金额 = 应收 − 已收${isPlain ? "" : ` − 已退款${exceptIn(totals)} − 抹零`} − 坏账核销${excess}；收款以实际到账为准。`,
        "4. 本表由系统生成，供期间营业与资金核对、打印留存。",
      ]}
      mark={`制单人：${userName}`}
    >
      <Overview {...report} />
      {byPayMethod.length > 0 && (
        <>
          <h2 className="quote-section">收款方式汇总</h2>
          <section className="methods">
            {byPayMethod.map(({ method, amount, count, received }) => (
              <div key={method}>
                {method}
                {/* Whoever counts the money looks for what came in. */}
                <b>{formatMoney(received)}</b>
                {count > 0 && <small>{count} 笔</small>}
                <small className="asked">单据应收 {formatMoney(amount)}</small>
              </div>
            ))}
          </section>
        </>
      )}
      <h2 className="quote-section">单据明细</h2>
      <EntryTable
        columns={ORDER_COLUMNS}
        entries={report.orders}
        none="本期间没有开出单据。"
        sum={
          <>
            <td colSpan={5}>合计</td>
            <td className="n">{formatMoney(totals.amount)}</td>
            <td className="n">{formatMoney(totals.received)}</td>
            <td className="n">{formatMoney(totals.unpaid)}</td>
            <td className="c">-</td>
          </>
        }
      />
      {expenses.length > 0 && (
        <>
          <h2 className="quote-section">{`支出明细（${expense.count} 笔，合计 ${formatMoney(expense.total)} 元）`}</h2>
          <EntryTable
            columns={EXPENSE_COLUMNS}
            entries={expenses}
            sum={
              <>
                <td colSpan={4}>合计</td>
                <td className="n">{formatMoney(expense.total)}</td>
                <td colSpan={4}>
                  {expense.unpaid > MONEY_EPSILON && `其中挂账未付 ${formatMoney(expense.unpaid)} 元`}
                </td>
              </>
            }
          />
        </>
      )}
      {incomes.length > 0 && (
        <>
          <h2 className="quote-section">{`其他收入（${income.count} 笔，合计 ${formatMoney(income.total)} 元）`}</h2>
          <EntryTable
            columns={INCOME_COLUMNS}
            entries={incomes}
            sum={
              <>
                <td colSpan={4}>合计</td>
                <td className="n">{formatMoney(income.total)}</td>
                <td colSpan={2}>-</td>
              </>
            }
          />
        </>
      )}
      {refunds.length > 0 && (
        <>
          <h2 className="quote-section">{`退款记录（${refunds.length} 笔，合计 ${formatMoney(totals.refunded)} 元）`}</h2>
          <EntryTable
            columns={REFUND_COLUMNS}
            entries={refunds}
            sum={
              <>
                <td colSpan={3}>合计</td>
                <td className="n">{formatMoney(totals.refunded)}</td>
                <td colSpan={3}>-</td>
              </>
            }
          />
        </>
      )}
    </LedgerPaper>
  );
}

/** What of the refunds has not lowered the turnover. */
const exceptIn = ({ amount, refunded, netRevenue }: BusinessReport["totals"]) =>
  netRevenue === roundMoney(amount - refunded) ? "" : "（退回多收的、还要再付的除外）";

function Overview(report: BusinessReport) {
  const { orders, totals, expense, income, surplus } = report;
  const overpaid = overpaidTotal(orders);
  const givenUp = [
    totals.writtenOff > MONEY_EPSILON && `另核销坏账 ${formatMoney(totals.writtenOff)}`,
    totals.wiped > MONEY_EPSILON && `抹零 ${formatMoney(totals.wiped)}`,
    totals.setOff > MONEY_EPSILON && `后来退货减掉 ${formatMoney(totals.setOff)}`,
    totals.setOff < -MONEY_EPSILON && `退货抵以前欠款 ${formatMoney(-totals.setOff)}`,
  ].filter(Boolean);
  const owed = expense.unpaid > MONEY_EPSILON ? ` · 挂账 ${formatMoney(expense.unpaid)}` : "";
  const figures: [label: string, amount: number, note?: string][] = [
    ["营业额（应收）", totals.amount],
    ["净营业额（应收）", totals.netRevenue, `应收 − 退款${exceptIn(totals)}`],
    ["已收（净，已扣退款）", totals.received, overpaid > MONEY_EPSILON ? `含多收未退 ${formatMoney(overpaid)}` : ""],
    ["未收挂账", totals.unpaid, givenUp.join(" · ")],
    ["已退款", totals.refunded, "只算本期单据的退款"],
    ["期间支出", expense.total, `已付 ${formatMoney(expense.paid)}${owed}`],
    ["其他收入", income.total, `${income.count} 笔`],
  ];
  return (
    <section className="overview">
      <div className="figure-cells">
        {figures.map(([label, amount, note]) => (
          <div key={label}>
            {label}
            <b>{formatMoney(amount)}</b>
            {note && <small>{note}</small>}
          </div>
        ))}
      </div>
      <div className="surplus">
        <span>期间盈余（现金口径）</span>
        <b>{formatMoney(surplus)}</b>
        <small>
          {`= 实收 ${formatMoney(totals.received)} + 其他收入 ${formatMoney(income.total)} − 已付支出 ${formatMoney(expense.paid)}`}
        </small>
        <small className="scope">{surplusNote(report)}</small>
      </div>
    </section>
  );
}

const number = (width: number) => ({ title: "序号", width, kind: "c", cell: (_: unknown, line: number) => line });

const ORDER_COLUMNS: EntryColumn<Order>[] = [
  number(4),
  { title: "业务日期", width: 10, cell: ({ businessDate }) => datePart(businessDate) },
  { title: "单据编号", width: 14, cell: ({ code }) => code },
  { title: "经手人", width: 8, cell: ({ operatorName }) => operatorName },
  {
    title: "客户单位 / 经营项目",
    cell: (order) => (
      <>
        <b>{order.customerName}</b>
        <small>{workSummary(order, 34) || "-"}</small>
      </>
    ),
  },
  { title: "应收", width: 10, kind: "n", cell: ({ totalAmount }) => formatMoney(totalAmount) },
  { title: "已收（净）", width: 9, kind: "n", cell: (order) => formatMoney(netReceived(order)) },
  { title: "未结", width: 9, kind: "n", cell: ({ unpaidAmount }) => <b>{formatMoney(unpaidAmount)}</b> },
  { title: "结算方式", width: 9, kind: "c", cell: paidBy },
];

const EXPENSE_COLUMNS: EntryColumn<Expense>[] = [
  number(4),
  { title: "日期", width: 10, cell: ({ date }) => date },
  { title: "费用类别", width: 13, cell: ({ category }) => category },
  { title: "收款方", width: 18, cell: ({ payee }) => payee || "-" },
  { title: "金额", width: 11, kind: "n", cell: ({ amount }) => formatMoney(amount) },
  { title: "结算方式", width: 11, kind: "c", cell: ({ payMethod }) => payMethod },
  { title: "状态", width: 8, kind: "c", cell: ({ settled }) => (settled ? "已付" : "挂账") },
  { title: "经手人", width: 9, cell: ({ operatorName }) => operatorName },
  { title: "备注", cell: ({ remark }) => remark },
];

const INCOME_COLUMNS: EntryColumn<Income>[] = [
  number(4),
  { title: "日期", width: 11, cell: ({ date }) => date },
  { title: "收入类别", width: 13, cell: ({ category }) => category },
  { title: "来源 / 付款方", width: 28, cell: ({ payer }) => payer || "-" },
  { title: "金额", width: 14, kind: "n", cell: ({ amount }) => formatMoney(amount) },
  { title: "经手人", width: 10, cell: ({ operatorName }) => operatorName },
  { title: "备注", cell: ({ remark }) => remark },
];

const REFUND_COLUMNS: EntryColumn<ReportedRefund>[] = [
  number(5),
  { title: "单据编号", width: 16, cell: ({ code }) => code },
  { title: "客户单位", cell: ({ customerName }) => customerName },
  { title: "退款金额", width: 14, kind: "n", cell: ({ amount }) => formatMoney(amount) },
  { title: "退款日期", width: 13, cell: ({ date }) => date },
  { title: "原因", width: 20, cell: ({ reason }) => reason },
  { title: "经手人", width: 11, cell: ({ operatorName }) => operatorName },
];
