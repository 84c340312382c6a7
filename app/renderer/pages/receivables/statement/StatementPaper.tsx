import type { ReactNode, Ref } from "react";
import { chineseCapitalAmount, formatMoney, roundMoney } from "../../../core/basics/numbers";
import { workSummary } from "../../../core/orderLines";
import {
  hasExcess,
  netReceived,
  overpaidTotal,
  payStatusLabel,
  refundOfPrice,
  wipedLabel,
} from "../../../core/orderMath";
import type { Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import type { Settings } from "../../../core/records/settings";
import { daysBetween } from "../../../core/statistics";
import { CUSTOMER_LEVEL_LABELS, MONEY_EPSILON } from "../../../core/vocabulary";
import { type EntryColumn, EntryTable } from "../../../parts/ledgerPaper/EntryTable";
import { LedgerPaper } from "../../../parts/ledgerPaper/LedgerPaper";
import { orDash } from "../receivableColumns";
import type { ReceivableLine } from "../receivableList";
import { isCovered } from "./reminder";
import type { Statement, StatementTotals } from "./statementOrders";
import "./statement.css";

interface StatementPaperProps {
  statement: Statement;
  /** Whoever may not know how much the customer may owe prints a statement that does not tell it. */
  showsLimit: boolean;
  settings: Settings;
  ref: Ref<HTMLElement>;
}

/** The statement as the customer gets it. */
export function StatementPaper({ statement, showsLimit, settings, ref }: StatementPaperProps) {
  const { customer, today, number, period, orders, totals, owed, prepaid } = statement;
  const { record } = customer;
  // The money received stands there without what was paid back, and that is owed anew only where it doesn't count as refunded.
  const received = totals.refunded > MONEY_EPSILON ? "已收 − 已退款" : "已收";
  const excess = orders.some(hasExcess) ? "，付多的单据为 0" : "";
  const isKept = (order: Order) => order.totalAmount < 0 && netReceived(order) + order.wipeAmount > order.totalAmount;
  const returned = orders.some(isKept) ? "，没退钱的退货不抵欠款" : "";
  const unpaid = `未结金额 = 应收 − ${received} − ${wipedLabel(orders)} − 坏账核销${excess}${returned}`;
  const span = period && `${period.from} ~ ${period.to}`;
  return (
    <LedgerPaper
      ref={ref}
      className="statement-paper"
      title="客户对账单"
      settings={settings}
      facts={[`对账单号：${number}`, `制单日期：${today}`, span ? `账目区间：${span}` : `账龄截止：${today}`]}
      notes={
        span
          ? [
              `1. 上表为「${span}」区间内的全部单据（含已结清），按业务日期升序排列。`,
              `2. ${unpaid}；已退款算到今天，退了还要再付的不算。`,
              "3. 本表用于查账与留存，如与账目有出入请及时与我店联系核对。",
            ]
          : [
              `1. 上表为本店尚未结清的单据明细，${unpaid}。`,
              "2. 如对账目有疑问，请在收到本对账单后 3 个工作日内与我店联系核对。",
              owed && isCovered(owed, prepaid)
                ? "3. 核对无误后请告知我店是否同意抵扣，不用再付款。"
                : "3. 核对无误后请按约定账期付款，付款时请备注客户名称以便核销。",
            ]
      }
      seals={
        <section className="seals">
          <div>
            客户核对签章：
            <i />
            日期：____年____月____日
          </div>
          <div>
            门店盖章：
            <i />
            日期：{today}
          </div>
        </section>
      }
      mark={`对账单号 ${number}`}
    >
      <dl className="parties">
        <Pair label="客户单位：" value={customer.name} />
        <Pair label="客户等级：" value={record && (CUSTOMER_LEVEL_LABELS[record.level] ?? "普通客户")} />
        <Pair label="联系电话：" value={record?.phone} />
        <Pair label="联系人：" value={record?.contact} />
        <Pair label="开票抬头：" value={record?.invoiceTitle} />
        <Pair label="纳税人识别号：" value={record?.taxNo} />
      </dl>
      {period ? (
        <Due
          count={`区间单据：${orders.length} 笔（含已结清）`}
          label="区间应收合计："
          amount={totals.total}
          beside={[
            `已收合计：${formatMoney(totals.received)} 元`,
            `已退款：${formatMoney(totals.refunded)} 元`,
            ...describeGivenUp(totals, wipedLabel(orders)),
            `未结合计：${formatMoney(totals.unpaid)} 元`,
            ...describeOtherDebts(roundMoney((owed?.total ?? 0) - totals.unpaid), owed),
            ...describeOverpaid(overpaidTotal(orders)),
            ...describePrepaid(prepaid),
          ]}
        />
      ) : (
        owed && <OpenItems owed={owed} prepaid={prepaid} showsLimit={showsLimit} />
      )}
      <EntryTable
        columns={columnsOf(statement)}
        entries={orders}
        none="该区间内没有这个客户的单据。"
        sum={
          <>
            <td colSpan={4}>合计</td>
            {[totals.total, totals.received, totals.wiped, totals.refunded, totals.writtenOff, totals.unpaid].map(
              (amount, index) => (
                <td key={index} className="n">
                  {formatMoney(amount)}
                </td>
              ),
            )}
            <td className="c">-</td>
          </>
        }
      />
    </LedgerPaper>
  );
}

const Pair = ({ label, value }: { label: string; value: string | undefined }) => (
  <div>
    <dt>{label}</dt>
    <dd>{value || "-"}</dd>
  </div>
);

interface DueProps {
  count: string;
  label: string;
  amount: Money;
  beside: readonly string[];
}

const Due = ({ count, label, amount, beside }: DueProps) => (
  <section className="due-box">
    <div>
      <p>{count}</p>
      <p className="sum-line">
        {label}
        <b>{formatMoney(amount)}</b>元
      </p>
      <small>（大写：{chineseCapitalAmount(amount)}）</small>
    </div>
    <div>
      {beside.map((line) => (
        <p key={line}>{line}</p>
      ))}
    </div>
  </section>
);

/** Whoever signs for one month must not take that for all that is open. */
const describeOtherDebts = (others: Money, owed: ReceivableLine | undefined) =>
  owed && others > MONEY_EPSILON
    ? [`区间外未结：${formatMoney(others)} 元`, `共欠：${formatMoney(owed.total)} 元`]
    : [];

/** Without it the sums leave a gap between what was due and what is open. */
const describeGivenUp = ({ wiped, writtenOff }: StatementTotals, wipedAs: string) => [
  ...(wiped > MONEY_EPSILON ? [`${wipedAs}合计：${formatMoney(wiped)} 元`] : []),
  ...(writtenOff > MONEY_EPSILON ? [`核销合计：${formatMoney(writtenOff)} 元`] : []),
];

const describeOverpaid = (overpaid: Money) =>
  overpaid > MONEY_EPSILON ? [`多收未退：${formatMoney(overpaid)} 元`] : [];

/** Nobody likes to be asked for money that the shop holds already. */
const describePrepaid = (prepaid: Money) =>
  prepaid > MONEY_EPSILON ? [`预存余额：${formatMoney(prepaid)} 元（可抵扣）`] : [];

interface OpenItemsProps {
  owed: ReceivableLine;
  prepaid: Money;
  showsLimit: boolean;
}

const OpenItems = ({ owed, prepaid, showsLimit }: OpenItemsProps) => (
  <>
    <Due
      count={`未结笔数：${owed.orders.length} 笔`}
      label="未结合计："
      amount={owed.total}
      beside={[
        `逾期未结：${formatMoney(owed.overdue)} 元`,
        // No limit was set: nobody has promised whoever is reminded to pay that they may owe more.
        ...(showsLimit && owed.creditLimit > 0 ? [`信用额度：${formatMoney(owed.creditLimit)} 元`] : []),
        `约定账期：${owed.creditDays} 天`,
        ...describeOverpaid(owed.overpaid),
        ...describePrepaid(prepaid),
      ]}
    />
    <section className="ages">
      {owed.buckets.map(({ key, label, amount, count }) => (
        <div key={key}>
          {label}
          <b>{formatMoney(amount)}</b>
          {count} 笔
        </div>
      ))}
    </section>
  </>
);

/** The text runs on under the figures; the dash for none stands beside them. */
const summaryOf = (order: Order) => {
  const summary = workSummary(order, 40);
  return summary ? <span>{summary}</span> : "-";
};

function columnsOf({ period, today, orders }: Statement): EntryColumn<Order>[] {
  const amount = (title: string, width: number, cell: (order: Order) => ReactNode): EntryColumn<Order> => {
    return { title, width, kind: "n", cell };
  };
  return [
    { title: "序号", width: period ? 5 : 7, kind: "c", cell: (_, number) => number },
    { title: "单据编号", width: 15, cell: ({ code }) => code },
    { title: "业务日期", width: 10, cell: ({ businessDate }) => businessDate },
    { title: "项目摘要", kind: "summary", cell: summaryOf },
    amount("应收", 10, (order) => formatMoney(order.totalAmount)),
    amount("已收", 9, (order) => formatMoney(netReceived(order))),
    amount(wipedLabel(orders), 8, (order) => orDash(order.wipeAmount)),
    amount("已退款", 9, (order) => orDash(refundOfPrice(order))),
    amount("核销", 8, (order) => orDash(order.writeOffAmount)),
    amount("未结", 10, (order) => <b>{formatMoney(order.unpaidAmount)}</b>),
    period
      ? { title: "状态", width: 8, kind: "c", cell: payStatusLabel }
      : { title: "账龄", width: 7, kind: "c", cell: (order) => `${daysBetween(order.businessDate, today)} 天` },
  ];
}
