interface ChartLegendProps {
  /** How the chart draws its series. */
  mark: "line" | "bar";
  first: string;
  second?: string;
}

/** Says which colour stands for which series. */
export function ChartLegend({ mark, first, second }: ChartLegendProps) {
  return (
    <div className={`chart-legend of-${mark}s`}>
      <span>
        <i />
        {first}
      </span>
      {second && (
        <span>
          <i className="second" />
          {second}
        </span>
      )}
    </div>
  );
}

/** Stands in place of a trend without days. */
export const NoChart = () => <p className="chart-none">该区间内没有数据</p>;
