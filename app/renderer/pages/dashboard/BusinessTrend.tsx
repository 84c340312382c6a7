import { useMemo } from "react";
import { formatMoney, sumMoney } from "../../core/basics/numbers";
import { shownSums } from "../../core/figureRights";
import { forgivenAmount, refundOfPrice } from "../../core/orderMath";
import type { DateText, Money } from "../../core/records/common";
import type { Order } from "../../core/records/order";
import { netProfit, summarizeExpenses } from "../../core/statistics";
import { MONEY_EPSILON } from "../../core/vocabulary";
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

/** What turnover and profit hold though the shop does not have it: 退款、抹零 12.90. */
function describeLoss(orders: readonly Order[]): string {
  const kinds: [string, (order: Order) => Money | undefined][] = [
    ["退款", refundOfPrice],
    ["抹零", forgivenAmount],
    ["坏账", ({ writeOffAmount }) => writeOffAmount],
  ];
  const lost = kinds
    .map(([name, lossOf]) => ({ name, amount: sumMoney(orders, lossOf) }))
    .filter(({ amount }) => amount > MONEY_EPSILON);
  const names = lost.map(({ name }) => name).join("、");
  return names && `${names} ${formatMoney(sumMoney(lost, ({ amount }) => amount))}`;
}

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
  const lost = useMemo(() => describeLoss(orders), [orders]);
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
