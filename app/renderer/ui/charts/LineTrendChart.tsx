import { formatAxisTick } from "../../core/basics/chartAxis";
import { ChartLegend, NoChart } from "./ChartLegend";
import "./charts.css";
import {
  FIRST_SERIES,
  hasSecondSeries,
  LINE_BOX,
  labelStep,
  placeTrend,
  pointTooltip,
  type TrendPoint,
  trendInWords,
} from "./trend";

interface LineTrendChartProps {
  data: readonly TrendPoint[];
  /** In pixels. */
  height?: number;
  animate?: boolean;
  unit?: string;
  secondLabel?: string;
  /** Begins the ids of the chart's own elements: two charts on one screen take different ones. */
  idPrefix?: string;
}

// The lines stretch to the width of the card. Texts and dots must not, so they are placed by percentages.
const across = (x: number) => `${(x / LINE_BOX.width) * 100}%`;
const down = (y: number) => `${(y / LINE_BOX.height) * 100}%`;

/** With more days only the last one has its dot, the others show theirs under the pointer. */
const MOST_DOTS = 14;

const THIRDS = [0, 1, 2, 3];

/** Daily takings as a line over a shaded area, with a second dashed line when the points have a second value. */
export function LineTrendChart({
  data,
  height = 177,
  animate = true,
  unit = "元",
  secondLabel = "已收款",
  idPrefix = "lc",
}: LineTrendChartProps) {
  const [first] = data;
  if (!first) return <NoChart />;

  const { axisTop, points } = placeTrend(data);
  const showsSecond = hasSecondSeries(data);
  const { base } = LINE_BOX;
  const line = points.map(({ x, y }) => `${x} ${y}`).join("L");
  const secondLine = points.map(({ x, y2 }) => `${x} ${y2}`).join("L");
  const area = `M${points[0]?.x} ${base}L${line}L${points.at(-1)?.x} ${base}z`;
  const step = labelStep(data.length);

  return (
    <div className="chart" role="img" aria-label={trendInWords("折线", data, secondLabel, unit)}>
      <svg className="line-chart" width="100%" height={height} aria-hidden="true">
        {THIRDS.map((third) => {
          const y = base - (third / 3) * LINE_BOX.plotHeight;
          // Below 3 yuan the inner ticks would be rounded to their neighbours' numbers.
          const isWritten = axisTop >= 3 || third % 3 === 0;
          return (
            <g key={third}>
              <line className="chart-grid" x1={across(43)} x2={across(566)} y1={down(y)} y2={down(y)} />
              {isWritten && (
                <text x="0" y={down(y + 3)}>
                  {formatAxisTick((axisTop * third) / 3)}
                </text>
              )}
            </g>
          );
        })}
        <g className={[animate && "chart-appears", data.length > MOST_DOTS && "many-dots"].filter(Boolean).join(" ")}>
          <svg viewBox={`0 0 ${LINE_BOX.width} ${LINE_BOX.height}`} preserveAspectRatio="none" aria-hidden="true">
            <linearGradient id={`${idPrefix}-fill`} x1="0" y1="0" x2="0" y2="1">
              <stop offset="0" stopColor="var(--primary)" stopOpacity="0.19" />
              <stop offset="1" stopColor="var(--primary)" stopOpacity="0" />
            </linearGradient>
            <path d={area} fill={`url(#${idPrefix}-fill)`} />
            {showsSecond && <path className="chart-line second" d={`M${secondLine}`} />}
            <path className="chart-line" d={`M${line}`} />
          </svg>
          {/* A single day has no lines. */}
          {points.length === 1 && showsSecond && (
            <circle className="dot second" cx={across(points[0]?.x ?? 0)} cy={down(points[0]?.y2 ?? 0)} r={4} />
          )}
          {points.map(({ x, y }, index) => {
            const point = data[index] ?? first;
            return (
              <g key={index} className="chart-dot">
                <title>{pointTooltip(point, secondLabel, unit)}</title>
                <circle cx={across(x)} cy={down(y)} r="8" fill="transparent" />
                <circle className="dot" cx={across(x)} cy={down(y)} r={index === points.length - 1 ? 4 : 2.8} />
              </g>
            );
          })}
        </g>
        <g className={data.length > 20 ? "chart-days many" : "chart-days"}>
          {points.map(
            ({ x }, index) =>
              index % step === 0 && (
                <text key={index} x={across(x)} y={down(169)}>
                  {data[index]?.label}
                </text>
              ),
          )}
        </g>
      </svg>
      <ChartLegend mark="line" first={FIRST_SERIES} second={showsSecond ? secondLabel : undefined} />
    </div>
  );
}
