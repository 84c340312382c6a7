import { useMemo, useState } from "react";
import { datePart } from "../../../core/basics/dates";
import { formatMoney } from "../../../core/basics/numbers";
import { getPrepayBalance } from "../../../core/cashFlow";
import { type ShownSums, showsField } from "../../../core/figureRights";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { exportOrdersExcel } from "../../../documents/exports/orders";
import { usePaperFit } from "../../../documents/usePaperFit";
import { ExportButton } from "../../../parts/ExportButton";
import { pickContextCaps, snapshotEnvironment } from "../../../parts/handoff/contextParts";
import { usePageSnapshot } from "../../../parts/handoff/usePageSnapshot";
import { WholePaper } from "../../../parts/ledgerPaper/EntryTable";
import { usePaperOutput } from "../../../parts/ledgerPaper/usePaperOutput";
import { DaySpan } from "../../../parts/list/DaySpan";
import { useDaySpan } from "../../../parts/list/useDaySpan";
import type { PageProps } from "../../../parts/navigation";
import { ReadOut } from "../../../parts/ReadOut";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { EmptyState } from "../../../ui/EmptyState";
import { onFirstPress } from "../../../ui/firstPress";
import { SegmentedControl } from "../../../ui/SegmentedControl";
import { useNow } from "../../../ui/useNow";
import { listReceivables } from "../receivableList";
import { reminderText } from "./reminder";
import { StatementPaper } from "./StatementPaper";
import {
  findStatementCustomer,
  firstCustomDays,
  ordersOfPeriod,
  type Statement as PaperStatement,
  STATEMENT_RANGE_OPTIONS,
  type StatementRange,
  statementNumber,
  statementPeriod,
  statementTotals,
} from "./statementOrders";

/** The workbook goes to the customer like the paper. Costs and profits are in that of the orders' own page. */
const CUSTOMERS_SUMS: ShownSums = {
  ...{ revenue: true, received: true, unpaid: true },
  ...{ cost: false, profit: false, performance: false },
};

const NO_DAYS = "请选择起止日期";

/** What a customer owes, or every order of a period, on a paper to be sent. */
export function Statement({ route: { id: customerKey = "" }, go }: PageProps) {
  const { orders, customers, prepays, settings, toast, can } = useApp();
  const today = datePart(useNow());
  const { days, chooseDays } = useDaySpan(firstCustomDays);
  const { from, to } = days;

  const customer = useMemo(() => findStatementCustomer(customerKey, customers), [customerKey, customers]);
  const owed = useMemo(
    () => listReceivables(orders, customers, today).find(({ name }) => name === customer.name),
    [orders, customers, today, customer],
  );
  // Who has paid all of it wants the orders themselves, for their books.
  const [range, setRange] = useState<StatementRange>(owed || !customer.name ? "open" : "quarter");
  const customerId = customer.record?.id ?? "";
  const prepaid = useMemo(() => getPrepayBalance(customerId, prepays, orders), [customerId, prepays, orders]);
  const statement = useMemo((): PaperStatement | undefined => {
    const period = range === "open" ? undefined : statementPeriod(range, { from, to }, today);
    if (range !== "open" && !period) return undefined;
    const listed = period ? ordersOfPeriod(customer, period, orders, customers) : (owed?.orders ?? []);
    const sums = statementTotals(listed);
    const totals = period || !owed ? sums : { ...sums, unpaid: owed.total };
    const number = statementNumber(period, today);
    return { customer, today, number, period, orders: listed, totals, owed, prepaid };
  }, [range, from, to, today, customer, orders, customers, owed, prepaid]);

  const output = usePaperOutput();
  const stage = usePaperFit();
  const { record, name } = customer;
  usePageSnapshot("statement", {
    selection: name ? { mode: "single", items: [{ kind: "customer", id: record?.id, label: name }] } : undefined,
    filters: { range, from, to },
    ability: { actions: ["navigate"] },
    ...snapshotEnvironment(pickContextCaps(can)),
  });

  const back = (
    <Button icon="back" onClick={() => go("receivables")}>
      返回应收账款
    </Button>
  );
  const ranges = <SegmentedControl value={range} options={STATEMENT_RANGE_OPTIONS} onChange={setRange} />;
  if (range === "open" && !owed) {
    return (
      <div className="page">
        <div className="paper-bar no-print">
          {back}
          {name && ranges}
        </div>
        <Card>
          <EmptyState icon="aging" text={`「${name || "该客户"}」当前没有未结单据，无需生成对账单`} />
        </Card>
      </div>
    );
  }

  const isOpen = range === "open";
  const listed = statement?.orders ?? [];
  const savePdf = ({ period }: PaperStatement) =>
    output.savePdf(
      `对账单_${name}_${period ? `${period.from}_${period.to}` : today}.pdf`,
      period ? "历史账目对账单 PDF 已导出" : "对账单 PDF 已导出",
    );
  const copyReminder = async () => {
    try {
      if (owed) await navigator.clipboard.writeText(reminderText(owed, prepaid, today));
      toast("催款话术已复制，可直接粘贴到微信");
    } catch {
      toast("当前环境不支持自动复制，请手动选择文本", "error");
    }
  };

  const isBlocked = !statement || output.isBusy;
  const blockReason = statement ? undefined : NO_DAYS;
  return (
    <div className="page">
      <div className="paper-bar no-print">
        {back}
        <dl>
          <ReadOut label="客户" gives>
            {name || "-"}
          </ReadOut>
          {isOpen && owed && (
            <>
              <ReadOut label="未结笔数">{`${owed.orders.length} 笔`}</ReadOut>
              <ReadOut label="未结合计" tone="bad">
                {formatMoney(owed.total)}
              </ReadOut>
              <ReadOut label="其中逾期">{formatMoney(owed.overdue)}</ReadOut>
              {prepaid > MONEY_EPSILON && <ReadOut label="预存余额">{formatMoney(prepaid)}</ReadOut>}
            </>
          )}
          {!isOpen && statement && (
            <>
              <ReadOut label="区间单据">{`${statement.orders.length} 笔`}</ReadOut>
              <ReadOut label="区间应收">{formatMoney(statement.totals.total)}</ReadOut>
              <ReadOut label="区间未结" tone="bad">
                {formatMoney(statement.totals.unpaid)}
              </ReadOut>
            </>
          )}
        </dl>
        <div className="paper-bar-end">
          {ranges}
          {range === "custom" && <DaySpan days={days} onChange={chooseDays} />}
          <ExportButton
            disabled={isBlocked}
            title={blockReason}
            nothing={listed.length === 0 && (isOpen ? "当前没有未结单据可导出" : "该区间没有单据可导出")}
            onExport={() => exportOrdersExcel(listed, settings, CUSTOMERS_SUMS, { of: name })}
            done={`已导出 ${listed.length} 张单据到 Excel`}
          />
          {isOpen && (
            <Button icon="copy" onClick={copyReminder}>
              复制催款话术
            </Button>
          )}
          <Button icon="printer" disabled={isBlocked} title={blockReason} onClick={onFirstPress(output.print)}>
            打印
          </Button>
          <Button
            kind="primary"
            icon="pdf"
            disabled={isBlocked}
            title={blockReason}
            onClick={() => statement && savePdf(statement)}
          >
            {output.pdfLabel(isOpen ? "导出 PDF 并分享催款" : "导出 PDF（历史账目）")}
          </Button>
        </div>
      </div>
      {statement ? (
        <div className="paper-stage" ref={stage}>
          <WholePaper value={output.isWhole}>
            <StatementPaper
              ref={output.ref}
              statement={statement}
              showsLimit={showsField("customer", "creditLimit", can)}
              settings={settings}
            />
          </WholePaper>
        </div>
      ) : (
        <Card>
          <EmptyState icon="aging" text={NO_DAYS} />
        </Card>
      )}
      <p className="paper-hint no-print">
        {isOpen
          ? "提示：预览内容与导出 PDF 完全一致。发给客户前建议先核对未结笔数与金额。"
          : "提示：区间模式列出该客户区间内的全部单据（含已结清），预览内容与导出 PDF 完全一致。"}
      </p>
    </div>
  );
}
