import { useMemo } from "react";
import { formatMoney } from "../../core/basics/numbers";
import { shownSums } from "../../core/figureRights";
import type { DateText } from "../../core/records/common";
import { lossesOf, netProfit, summarizeExpenses, tellLosses } from "../../core/statistics";
import { useApp } from "../../state/useApp";
import { Card } from "../../ui/Card";
import { LineTrendChart } from "../../ui/charts/LineTrendChart";
import { SegmentedControl } from "../../ui/SegmentedControl";
import { SensitiveValue } from "../../ui/SensitiveValue";
import { type Period, periodStart, type ShopSummary, trendOf } from "./figures";

const PERIODS = [
  { value: "week", label: "近7天" },
  { value: "month", label: "本月" },
] as const satisfies { value: Period; label: string }[];

interface BusinessTrendProps {
  shop: ShopSummary;
  today: DateText;
  period: Period;
  onPeriod: (period: Period) => void;
}

export function BusinessTrend({ shop, today, period, onPeriod }: BusinessTrendProps) {
  const { expenses, settings, can } = useApp();
  const { recent } = shop;
  const { revenue, profit, orders } = shop[period];
  const lost = useMemo(() => tellLosses(lossesOf(orders)), [orders]);
  // Made anew on another day as well.
  const trend = useMemo(() => today && trendOf(recent, period), [recent, period, today]);
  const spent = useMemo(
    () => summarizeExpenses(expenses, periodStart(period, today), today).total,
    [expenses, period, today],
  );
  return (
    <Card
      className="trend"
      title="生意走势"
      note={period === "month" ? "曲线是近 30 天" : undefined}
      actions={
        <>
          <p className="trend-sum">
            <strong className="num">¥ {formatMoney(revenue)}</strong>
            <small>{period === "week" ? "近 7 天" : "本月"}营业额</small>
            {shownSums(can).profit && (
              <span>
                毛利 <SensitiveValue value={profit} />
                {can("viewExpenses") && (
                  <>
                    {" · 净利 "}
                    <SensitiveValue value={netProfit(profit, spent)} />
                  </>
                )}
                {lost && <small>{`（没扣${lost}）`}</small>}
              </span>
            )}
          </p>
          <SegmentedControl value={period} options={PERIODS} onChange={onPeriod} />
        </>
      }
    >
      <LineTrendChart data={trend || []} idPrefix="dash" animate={settings.chartAnimation} />
    </Card>
  );
}
