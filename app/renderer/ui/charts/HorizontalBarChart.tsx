import "./charts.css";
import { barScale, moneyText } from "./trend";

export interface RankedAmount {
  label: string;
  value: number;
  hint?: string;
}

/** A ranked list of amounts, each beside a bar of its share of the largest. */
export function HorizontalBarChart({ data, unit = "元" }: { data: readonly RankedAmount[]; unit?: string }) {
  if (data.length === 0) return <p className="empty">暂无数据</p>;
  const share = barScale(data.map((entry) => entry.value));
  return (
    <ul className="rank-chart">
      {data.map(({ label, value, hint }, index) => (
        <li key={index}>
          <span title={label}>{label}</span>
          <div>
            <i style={{ width: share(value) }} />
          </div>
          <b>{moneyText(value, unit)}</b>
          <small>{hint}</small>
        </li>
      ))}
    </ul>
  );
}
