import { useDeferredValue, useMemo } from "react";
import { isSoundDay } from "../../../core/basics/dates";
import { formatMoney } from "../../../core/basics/numbers";
import { buildBusinessReport } from "../../../core/businessReport";
import type { DayBounds } from "../../../core/periods";
import type { DateText } from "../../../core/records/common";
import { DaySpan } from "../../../parts/list/DaySpan";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Icon } from "../../../ui/icons/Icon";
import { BusinessReportDialog } from "./BusinessReportDialog";

/** Why there is no report of these days; empty when there is one. */
function faultOf(from: DateText, to: DateText): string {
  if (!isSoundDay(from) || !isSoundDay(to)) return "请选择起止日期";
  return from > to ? "开始日期不能晚于结束日期" : "";
}

interface BusinessReportCardProps {
  days: DayBounds;
  onChange: (days: DayBounds) => void;
  isOpen: boolean;
  setOpen: (isOpen: boolean) => void;
}

/** What the page's period comes to on paper, and the way there. Its days can be chosen here, too. */
export function BusinessReportCard({ days, onChange, isOpen, setOpen }: BusinessReportCardProps) {
  const { orders, expenses, incomes } = useApp();
  const { from, to } = days;
  const fault = faultOf(from, to);
  const [first, last] = [useDeferredValue(from), useDeferredValue(to)];
  const report = useMemo(
    () => (faultOf(first, last) ? undefined : buildBusinessReport(orders, first, last, expenses, incomes)),
    [orders, first, last, expenses, incomes],
  );
  return (
    <section className="card bar">
      <Icon name="printer" size={17} />
      <div>
        <h2>营业报表</h2>
        <small>汇总所选期间的营业、支出与其他进账，供对账与打印留存</small>
      </div>
      <DaySpan of="报表" days={days} onChange={(change) => onChange({ ...days, ...change })} />
      {fault || !report ? (
        <span className="bad">{fault}</span>
      ) : (
        <span className="bar-sum">
          <span>{report.totals.count} 单</span> ·{" "}
          <span>
            应收 <b className="num">{formatMoney(report.totals.amount)}</b>
          </span>{" "}
          ·{" "}
          <span>
            期间盈余 <b className="num">{formatMoney(report.surplus)}</b>
          </span>
        </span>
      )}
      <div className="end">
        <Button kind="primary" icon="eye" disabled={fault !== "" || !report} onClick={() => setOpen(true)}>
          预览并导出
        </Button>
      </div>
      {isOpen && report && <BusinessReportDialog report={report} onClose={() => setOpen(false)} />}
    </section>
  );
}
