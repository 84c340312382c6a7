import { useDeferredValue, useMemo, useState } from "react";
import { addDays, datePart } from "../../core/basics/dates";
import { sumMoney } from "../../core/basics/numbers";
import { shownSums } from "../../core/figureRights";
import { type DayBounds, isWithin, type PeriodChoice, type PeriodKey, periodOptions } from "../../core/periods";
import type { DateText } from "../../core/records/common";
import type { Order } from "../../core/records/order";
import { dailyTrend, totalsByOperator } from "../../core/statistics";
import { exportStaffPerformanceExcel } from "../../documents/exports/archives";
import { ExportButton } from "../../parts/ExportButton";
import { pickContextCaps, snapshotEnvironment } from "../../parts/handoff/contextParts";
import { usePageSnapshot } from "../../parts/handoff/usePageSnapshot";
import { DaySpan } from "../../parts/list/DaySpan";
import { useDaySpan } from "../../parts/list/useDaySpan";
import { useApp } from "../../state/useApp";
import { Card } from "../../ui/Card";
import { LineTrendChart } from "../../ui/charts/LineTrendChart";
import { SegmentedControl } from "../../ui/SegmentedControl";
import { useNow } from "../../ui/useNow";
import { BusinessReportCard } from "./businessReport/BusinessReportCard";
import { PeriodSums } from "./PeriodSums";
import { ProfitCards } from "./ProfitCards";
import { periodFigures, REPORT_PERIODS, recordedDays, reportBounds, type TrendSpan, trendSpan } from "./periodFigures";
import { Rankings } from "./Rankings";
import "./reports.css";

const justToday = (today: DateText) => ({ from: today, to: today });

/** The business figures of a period. */
export function Reports() {
  const { orders, expenses, incomes, settings, can } = useApp();
  const today = datePart(useNow());
  const [period, setPeriod] = useState<PeriodKey>("month");
  const { days, chooseDays } = useDaySpan(justToday);
  const { from, to } = days;
  const [isReportOpen, setReportOpen] = useState(false);

  const choice = useMemo((): PeriodChoice => ({ period, from, to }), [period, from, to]);
  // The choice answers at once; the figures of many years may take a moment.
  const counted = useDeferredValue(choice);
  const bounds = useMemo(() => reportBounds(counted, today), [counted, today]);
  const figures = useMemo(() => periodFigures(orders, expenses, bounds), [orders, expenses, bounds]);
  const otherIncome = useMemo(
    () => sumMoney(incomes, ({ date, amount }) => (isWithin(bounds, date) ? amount : 0)),
    [incomes, bounds],
  );
  const inPeriod = figures.sales.orders;
  const staff = useMemo(() => totalsByOperator(inPeriod), [inPeriod]);

  usePageSnapshot("reports", {
    filters: { range: period, from, to },
    openModal: isReportOpen ? { kind: "business-report", dirty: false } : undefined,
    ability: { actions: ["navigate", "highlight", "scrollTo"], targets: ["reports-export"] },
    ...snapshotEnvironment(pickContextCaps(can)),
  });

  const shown = useMemo(() => {
    if (choice.period !== "all") return reportBounds(choice, today);
    const days = [expenses, incomes].map((records) => records.map(({ date }) => date));
    return recordedDays(
      today,
      ...days,
      orders.map(({ businessDate }) => businessDate),
    );
  }, [choice, orders, expenses, incomes, today]);
  const chooseCustom = (days: DayBounds) => {
    setPeriod("custom");
    chooseDays(days);
  };
  const sums = shownSums(can);
  return (
    <div className="page reports">
      <section className="card bar">
        <SegmentedControl value={period} options={periodOptions(...REPORT_PERIODS)} onChange={setPeriod} />
        {period === "custom" ? (
          <DaySpan of="统计" days={days} onChange={chooseDays} />
        ) : (
          <span className="muted">
            统计区间：<span className="num">{period === "all" ? "全部数据" : `${shown.from} ~ ${shown.to}`}</span>
          </span>
        )}
        {sums.performance && (
          <div className="end" data-ai-anchor="reports-export">
            <ExportButton
              nothing={staff.length === 0 && "当前区间没有可导出的绩效数据"}
              onExport={() => exportStaffPerformanceExcel(staff, settings, bounds, sums.revenue)}
              done="员工绩效已导出到 Excel"
            >
              导出员工绩效
            </ExportButton>
          </div>
        )}
      </section>
      {sums.revenue && can("viewExpenses") && can("viewIncomes") && (
        <BusinessReportCard days={shown} onChange={chooseCustom} isOpen={isReportOpen} setOpen={setReportOpen} />
      )}
      <PeriodSums {...figures} />
      {sums.profit && can("viewExpenses") && (
        <ProfitCards {...figures} otherIncome={can("viewIncomes") ? otherIncome : 0} />
      )}
      {sums.revenue && <Trend orders={orders} span={trendSpan(counted, today)} today={today} />}
      <Rankings orders={inPeriod} openings={figures.openings} staff={staff} />
    </div>
  );
}

interface TrendProps {
  orders: readonly Order[];
  span: TrendSpan | undefined;
  today: DateText;
}

/** Day by day, as far as the chart can show the period. */
function Trend({ orders, span, today }: TrendProps) {
  const { settings } = useApp();
  const { days = 0, last = today } = span ?? {};
  const points = useMemo(
    () =>
      dailyTrend(orders, days, last).map(({ date, amount, received }) => ({
        label: date.slice(5),
        value: amount,
        value2: received,
      })),
    [orders, days, last],
  );
  const note = last === today ? `最近 ${days} 天` : `${addDays(last, 1 - days)} ~ ${last}`;
  return (
    <Card title="营业趋势" note={span && note}>
      <LineTrendChart data={points} idPrefix="rep" animate={settings.chartAnimation} />
    </Card>
  );
}
