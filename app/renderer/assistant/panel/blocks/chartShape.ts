import type { AnswerBlock } from "../../../cloud/ai/answerBlocks";

// Where the points, bars and words of a chart lie whose figures are no takings.

export type ChartSeries = AnswerBlock<"chart">["series"][number];

/** In the chart's own units; the lines stretch to the width of the card. */
export const CHART_BOX = { width: 600, height: 164, left: 8, right: 592, top: 8, plotHeight: 124, labels: 154 };

/** Later series have no room beside these. */
export const BARS_SIDE_BY_SIDE = 3;
const LEAST_BAR = 2;

/** The colour of a series, in turn. */
export const seriesColour = (index: number) => `var(--chart-${(index % 3) + 1})`;

/** Which part of the highest value each value is, losses like profits. */
function shareOfHighest(series: readonly ChartSeries[]) {
  const highest = series.flatMap(({ data }) => data).reduce((max, value) => Math.max(max, Math.abs(value)), 1);
  return (value: number) => Math.abs(value) / highest;
}

export function placeLines(series: readonly ChartSeries[], count: number) {
  const { left, right, top, plotHeight } = CHART_BOX;
  const share = shareOfHighest(series);
  const step = count > 1 ? (right - left) / (count - 1) : 0;
  return series.map(({ data }) =>
    data.slice(0, count).map((value, index) => ({ x: left + index * step, y: top + plotHeight * (1 - share(value)) })),
  );
}

/** The height of a bar in percent; also a missing value can be seen and pointed at. */
export function barHeights(series: readonly ChartSeries[]) {
  const share = shareOfHighest(series);
  return (value = 0) => `${Math.max(LEAST_BAR, share(value) * 100)}%`;
}

// Of the narrowest panel, in widths of a Latin letter
const LETTERS_IN_LINE = 50;
const GAP = 3;
const lettersOf = (text: string) => [...text].reduce((sum, sign) => sum + (sign > "\u2e80" ? 2 : 1), GAP);

/** Every how many labels one is written, so that none lies over the next. */
export const labelStep = (labels: readonly string[]) =>
  Math.max(1, Math.ceil((Math.max(0, ...labels.map(lettersOf)) * labels.length) / LETTERS_IN_LINE));
