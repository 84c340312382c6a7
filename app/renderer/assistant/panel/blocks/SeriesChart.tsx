/*
 * Draws several series over the same labels, as lines or as bars side by side, with the measures
 * and colours of chartShape. The line chart nests two drawings: the inner one stretches to the
 * width of the card, while the outer one holds words and dots, which must not be distorted.
 * Colours go by the index of a series, so lines, bars and legend agree only while they keep the
 * same order.
 */
import {
  BARS_SIDE_BY_SIDE,
  barHeights,
  CHART_BOX,
  type ChartSeries,
  labelStep,
  placeLines,
  seriesColour,
} from "./chartShape";

interface SeriesChartProps {
  title: string;
  labels: readonly string[];
  series: readonly ChartSeries[];
}

/**
 * The outer drawing has no viewBox, so its y is in pixels and already matches the inner one, which
 * is equally high. Only x must become a share of the width: a quarter of it gives 25%.
 */
const across = (x: number) => `${(x / CHART_BOX.width) * 100}%`;
const GRID = [0.25, 0.5, 0.75];

const Legend = ({ series }: Pick<SeriesChartProps, "series">) => (
  <div className="chart-legend of-bars">
    {series.map(({ name }, index) => (
      <span key={index}>
        <i style={{ background: seriesColour(index) }} />
        {name}
      </span>
    ))}
  </div>
);

/**
 * The first and last words grow inwards, so they don't run over the edges. A single label is both,
 * and counts as the first.
 */
function labelAnchor(index: number, count: number) {
  if (index === 0) return "start";
  return index === count - 1 ? "end" : "middle";
}

export function SeriesLines({ title, labels, series }: SeriesChartProps) {
  const { width, height, left, right, top, plotHeight } = CHART_BOX;
  const step = labelStep(labels);
  const lines = placeLines(series, labels.length);
  // With one label a line has a single point, which a polyline doesn't show, so a dot is drawn at
  // the left edge. Math.max(1, 0) keeps the label's place from dividing by zero.
  return (
    <div className="chart" role="img" aria-label={title}>
      {/* Only the lines stretch with the card: its words keep their size. */}
      <svg className="line-chart" width="100%" height={height} aria-hidden="true">
        <svg viewBox={`0 0 ${width} ${height}`} preserveAspectRatio="none" aria-hidden="true">
          {GRID.map((part) => {
            const y = top + plotHeight * part;
            return <line key={part} className="series-grid" x1={left} x2={right} y1={y} y2={y} />;
          })}
          {lines.map((points, index) => (
            <polyline
              key={index}
              className="series-line"
              stroke={seriesColour(index)}
              points={points.map(({ x, y }) => `${x},${y}`).join(" ")}
            />
          ))}
        </svg>
        {labels.length === 1 &&
          lines.map(([point], index) => (
            <circle key={index} cx={across(left)} cy={point?.y ?? 0} r={3} fill={seriesColour(index)} />
          ))}
        {labels.map(
          (label, index) =>
            index % step === 0 && (
              <text
                key={index}
                x={across(left + ((right - left) / Math.max(1, labels.length - 1)) * index)}
                y={CHART_BOX.labels}
                textAnchor={labelAnchor(index, labels.length)}
              >
                {label}
              </text>
            ),
        )}
      </svg>
      <Legend series={series} />
    </div>
  );
}

export function SeriesBars({ title, labels, series }: SeriesChartProps) {
  // Bars and legend are both cut to the same first series, while the heights are worked out from
  // all of them.
  const shown = series.slice(0, BARS_SIDE_BY_SIDE);
  const heightOf = barHeights(series);
  // With a step of 3 the labels 0, 3 and 6 are seen. The others are hidden but keep their room, so
  // the bars stay in line.
  const step = labelStep(labels);
  return (
    <div className="chart" role="img" aria-label={title}>
      <div className={step > 1 ? "bar-chart dense" : "bar-chart"}>
        {labels.map((label, place) => (
          <div key={place} className="bar-day">
            <div className="bar-pair" style={{ height: 150 }}>
              {shown.map(({ name, data }, index) => (
                <i
                  key={index}
                  title={`${label} · ${name} ${data[place] ?? 0}`}
                  style={{ height: heightOf(data[place]), background: seriesColour(index) }}
                />
              ))}
            </div>
            <small style={{ visibility: place % step === 0 ? undefined : "hidden" }}>{label}</small>
          </div>
        ))}
      </div>
      <Legend series={shown} />
    </div>
  );
}
