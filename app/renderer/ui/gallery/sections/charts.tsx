/*
 * Draws the charts from made-up series that are the same on each visit, as they come from a sine
 * and not from chance. The chosen name picks one series for both trend charts, while the ranking
 * has its own fixed data.
 */
import { useState } from "react";
import { BarTrendChart } from "../../charts/BarTrendChart";
import { HorizontalBarChart } from "../../charts/HorizontalBarChart";
import { LineTrendChart } from "../../charts/LineTrendChart";

/**
 * Counts in months of 28 days from March on: 0 gives "03-01", 27 gives "03-28" and 28 gives
 * "04-01".
 */
const day = (index: number) =>
  `${String(3 + Math.floor(index / 28)).padStart(2, "0")}-${String((index % 28) + 1).padStart(2, "0")}`;

const trend = (days: number, scale = 1) =>
  Array.from({ length: days }, (_, index) => {
    const value = Math.round(900 + 800 * Math.sin(index * 1.7) + index * 23) * scale;
    return { label: day(index), value, value2: Math.round(value * 0.7) };
  });

/**
 * The keys are also the button texts. 没有营业 has second values of 0, whereas 只有营业额 has none, which
 * is what hasSecondSeries tells apart.
 */
const AMOUNTS: Record<string, { label: string; value: number; value2?: number }[]> = {
  "7 天": trend(7),
  "30 天": trend(30),
  "60 天": trend(60),
  一天: trend(1),
  没有营业: trend(7, 0),
  大额: trend(12, 9871.3),
  只有营业额: trend(7).map(({ label, value }) => ({ label, value })),
  没有数据: [],
};

const CATEGORIES = [
  { label: "彩色打印", value: 12_845.5, hint: "数量 3210" },
  { label: "施工蓝图晒图、装订并送到工地项目部的全部加急业务", value: 6300, hint: "数量 84" },
  { label: "名片", value: 15 },
  { label: "条幅", value: 0 },
];

/**
 * The gallery finds the component by its being a function, so it may be called Charts.
 */
export const title = "图表";

/** The three charts with little, much and no data. */
export function Charts() {
  const [shown, setShown] = useState("7 天");
  const data = AMOUNTS[shown] ?? [];
  return (
    <>
      <div className="tool-bar">
        {Object.keys(AMOUNTS).map((name) => (
          <button
            key={name}
            type="button"
            className={`chip${name === shown ? " active" : ""}`}
            onClick={() => setShown(name)}
          >
            {name}
          </button>
        ))}
      </div>
      <div className="card padded" id="line-chart">
        <LineTrendChart data={data} idPrefix="gallery" />
      </div>
      <div className="card padded" id="bar-chart">
        <BarTrendChart data={data} />
      </div>
      <div className="card padded" id="rank-chart">
        <HorizontalBarChart data={CATEGORIES} />
        <HorizontalBarChart data={[]} />
      </div>
    </>
  );
}
