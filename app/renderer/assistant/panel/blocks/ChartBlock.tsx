/*
 * Draws the chart card of an answer, choosing the drawing by the name of the first series. If that
 * is FIRST_SERIES, Takings uses the trend charts and follows the user's animation setting;
 * otherwise, and also without any series, Series draws plain lines or bars. On both ways "line"
 * gives lines and any other chart gives bars.
 */
import type { AnswerBlock } from "../../../cloud/ai/answerBlocks";
import { useApp } from "../../../state/useApp";
import { BarTrendChart } from "../../../ui/charts/BarTrendChart";
import { LineTrendChart } from "../../../ui/charts/LineTrendChart";
import { FIRST_SERIES } from "../../../ui/charts/trend";
import { Slip } from "../../slips/Slip";
import { BlockNote, renderBlockTitle } from "./BlockTitle";
import { SeriesBars, SeriesLines } from "./SeriesChart";

interface ChartBlockProps {
  block: AnswerBlock<"chart">;
  /** Of the card in its answer. */
  position: number;
}

export function ChartBlock({ block, position }: ChartBlockProps) {
  const { title, unit, note, series } = block;
  return (
    <Slip>
      {renderBlockTitle(title, unit && `单位：${unit}`)}
      <div className="slip-part">
        {series[0]?.name === FIRST_SERIES ? <Takings block={block} position={position} /> : <Series {...block} />}
      </div>
      <BlockNote note={note} />
    </Slip>
  );
}

/** Drawn as on the pages that show the shop's takings. */
function Takings({ block: { chart, labels, series, unit }, position }: ChartBlockProps) {
  const { settings } = useApp();
  const [first, second] = series;
  // The labels set the number of points: a missing figure becomes 0 and figures beyond the last
  // label are dropped. Without a second series value2 is left out, not set to 0.
  const data = labels.map((label, index) => ({
    label,
    value: first?.data[index] ?? 0,
    ...(second && { value2: second.data[index] ?? 0 }),
  }));
  const chartProps = { data, unit, secondLabel: second?.name, animate: settings.chartAnimation };
  return chart === "line" ? (
    <LineTrendChart {...chartProps} idPrefix={`ai-kpi-${position}`} />
  ) : (
    <BarTrendChart {...chartProps} />
  );
}

function Series({ chart, title = "趋势图", labels, series }: AnswerBlock<"chart">) {
  const Chart = chart === "line" ? SeriesLines : SeriesBars;
  return <Chart title={title} labels={labels} series={series} />;
}
