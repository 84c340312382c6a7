/*
 * Checks the chart arithmetic of trend.ts directly, and the charts themselves through the static
 * markup that React renders without a browser. Small made-up series go in. Texts and bar sizes are
 * then picked out of the markup with regular expressions, so a change in how the tags are written
 * can break these tests although the numbers are still right.
 */
import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { BarTrendChart } from "./BarTrendChart";
import { HorizontalBarChart } from "./HorizontalBarChart";
import { LineTrendChart } from "./LineTrendChart";
import { labelStep, placeTrend, trendInWords } from "./trend";

const days = (count: number, value = 100) =>
  Array.from({ length: count }, (_, index) => ({ label: `03-${index + 1}`, value }));

/**
 * An empty text element would give an empty string here, so the expected lists also tell that none
 * is written.
 */
const textsIn = (markup: string) => [...markup.matchAll(/<text[^>]*>([^<]*)</g)].map((match) => match[1]);

test("a trend runs from edge to edge of its plot; a single day stands in the middle", () => {
  expect(placeTrend(days(3)).points.map((point) => point.x)).toEqual([55, 304, 553]);
  expect(placeTrend(days(1)).points.map((point) => point.x)).toEqual([304]);
});

test("losses lie on the baseline and the highest day stays below the axis' top", () => {
  const { axisTop, points } = placeTrend([
    { label: "03-01", value: -50, value2: 500 },
    { label: "03-02", value: 1000 },
  ]);
  expect(axisTop).toBe(2000);
  // 1.08 × 1000 = 1080 leads to the top of 2000. So 500 rises 500 / 2000 × 118 = 29.5 above the
  // base of 142, to 112.5. The loss and the missing second value both count as 0.
  expect(points).toEqual([
    { x: 55, y: 142, y2: 112.5 },
    { x: 553, y: 83, y2: 142 },
  ]);
});

test("the line chart writes four ticks and, from eleven days on, every other day", () => {
  const markup = renderToStaticMarkup(<LineTrendChart data={days(11, 1000)} />);
  const odd = ["03-1", "03-3", "03-5", "03-7", "03-9", "03-11"];
  expect(textsIn(markup)).toEqual(["0", "667", "1.3k", "2k", ...odd]);
});

test("an axis too low for whole numbers leaves its inner ticks blank", () => {
  expect(textsIn(renderToStaticMarkup(<LineTrendChart data={days(1, 0)} />))).toEqual(["0", "1", "03-1"]);
});

test.each([
  [10, 1],
  [11, 2],
  [32, 2],
  [60, 4],
])("of %d days every %d. is written", (count, step) => {
  // The step doubles while more than 16 labels would remain: 32 / 2 is just 16 and stays, 60 / 2 =
  // 30 goes on to 4.
  expect(labelStep(count)).toBe(step);
});

test("a trend can be heard", () => {
  const data = [
    { label: "03-07", value: 1234.5, value2: 0 },
    { label: "03-08", value: 8 },
  ];
  expect(trendInWords("柱状", data, "毛利", "元")).toBe(
    "柱状趋势图，共 2 个数据点。03-07：营业额 1,234.50 元，毛利 0.00 元；03-08：营业额 8.00 元",
  );
});

test("bars keep a stub on days without takings", () => {
  const heights = (markup: string) => [...markup.matchAll(/<i style="\w+:([\d.]+%)"/g)].map((match) => match[1]);
  expect(heights(renderToStaticMarkup(<BarTrendChart data={days(2, 0)} />))).toEqual(["2%", "2%"]);
  expect(heights(renderToStaticMarkup(<HorizontalBarChart data={[...days(1, 50), ...days(1, 200)]} />))).toEqual([
    "25%",
    "100%",
  ]);
});
