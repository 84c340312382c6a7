import { ChartLegend, NoChart } from "./ChartLegend";
import "./charts.css";
import {
  allAmounts,
  barScale,
  FIRST_SERIES,
  hasSecondSeries,
  pointTooltip,
  type TrendPoint,
  trendInWords,
} from "./trend";

interface BarTrendChartProps {
  data: readonly TrendPoint[];
  /** Of the bars alone, in pixels. */
  height?: number;
  animate?: boolean;
  unit?: string;
  secondLabel?: string;
}

/** Daily takings as bars, each with a second one beside it when the points have a second value. */
export function BarTrendChart({
  data,
  height = 170,
  animate = true,
  unit = "元",
  secondLabel = "毛利",
}: BarTrendChartProps) {
  if (data.length === 0) return <NoChart />;

  const showsSecond = hasSecondSeries(data);
  const share = barScale(allAmounts(data));
  const isDense = data.length > 12;

  return (
    <div className="chart" role="img" aria-label={trendInWords("柱状", data, secondLabel, unit)}>
      <div className={`bar-chart${isDense ? " dense" : ""}${animate ? " gliding" : ""}`}>
        {data.map((point, index) => (
          <div key={index} className="bar-day" title={pointTooltip(point, secondLabel, unit)}>
            <div className="bar-pair" style={{ height }}>
              <i style={{ height: share(point.value) }} />
              {showsSecond && <i className="second" style={{ height: share(point.value2 ?? 0) }} />}
            </div>
            <small style={{ visibility: isDense && index % 2 === 1 ? "hidden" : undefined }}>{point.label}</small>
          </div>
        ))}
      </div>
      <ChartLegend mark="bar" first={FIRST_SERIES} second={showsSecond ? secondLabel : undefined} />
    </div>
  );
}
