import { niceAxisMax } from "../../core/basics/chartAxis";
import { formatMoney } from "../../core/basics/numbers";

/** One day of a trend, in yuan. */
export interface TrendPoint {
  label: string;
  value: number;
  value2?: number;
}

/** The first series of every trend. */
export const FIRST_SERIES = "营业额";

export const hasSecondSeries = (data: readonly TrendPoint[]) => data.some((point) => point.value2 !== undefined);

export const allAmounts = (data: readonly TrendPoint[]) => data.flatMap(({ value, value2 = 0 }) => [value, value2]);

export const moneyText = (amount: number, unit: string) => `${formatMoney(amount)} ${unit}`;

const seriesTexts = ({ value, value2 }: TrendPoint, secondSeries: string, unit: string) => {
  const first = `${FIRST_SERIES} ${moneyText(value, unit)}`;
  return value2 === undefined ? [first] : [first, `${secondSeries} ${moneyText(value2, unit)}`];
};

export const pointTooltip = (point: TrendPoint, secondSeries: string, unit: string) =>
  [point.label, ...seriesTexts(point, secondSeries, unit)].join("\u3000");

/** The whole chart in words, for those who hear the screen. */
export const trendInWords = (kind: string, data: readonly TrendPoint[], secondSeries: string, unit: string) =>
  `${kind}趋势图，共 ${data.length} 个数据点。${data
    .map((point) => `${point.label}：${seriesTexts(point, secondSeries, unit).join("，")}`)
    .join("；")}`;

// A day without takings keeps a stub, so that it shows as a day.
const LEAST_BAR = 2;

/** The heights or lengths of bars in percent of the longest one's place. */
export function barScale(values: readonly number[]) {
  const longest = Math.max(1, ...values);
  return (value: number) => `${Math.max(LEAST_BAR, (value / longest) * 100)}%`;
}

/** The line chart's drawing box; its plot ends before the edges, where the tick texts stand. */
export const LINE_BOX = { width: 585, height: 177, left: 55, right: 553, base: 142, plotHeight: 118 };

const toTenth = (length: number) => Math.round(length * 10) / 10;

/** Where each point of a line chart lies, with the axis' top chosen to leave some air above the highest. */
export function placeTrend(data: readonly TrendPoint[]) {
  const { left, right, base, plotHeight } = LINE_BOX;
  const axisTop = niceAxisMax(1.08 * Math.max(0, ...allAmounts(data)));
  const heightOf = (amount: number) => toTenth(base - (Math.max(0, amount) / axisTop) * plotHeight);
  const step = (right - left) / (data.length - 1);
  const points = data.map(({ value, value2 = 0 }, index) => ({
    x: toTenth(data.length === 1 ? (left + right) / 2 : left + step * index),
    y: heightOf(value),
    y2: heightOf(value2),
  }));
  return { axisTop, points };
}

/** Every how many points the line chart writes a label, so that two months of days stay readable. */
export function labelStep(count: number) {
  let step = count > 10 ? 2 : 1;
  while (count / step > 16) step *= 2;
  return step;
}
