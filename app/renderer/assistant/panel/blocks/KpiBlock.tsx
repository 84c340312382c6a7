/*
 * Draws the key figures of an answer as a list, with each tone used directly as a class name. A
 * value of 0 is shown as 0; only null or undefined turns into a dash.
 */
import type { AnswerBlock } from "../../../cloud/ai/answerBlocks";
import { Slip } from "../../slips/Slip";
import { BlockNote, renderBlockTitle } from "./BlockTitle";

export const KpiBlock = ({ title, metrics, note }: AnswerBlock<"kpi">) => (
  <Slip>
    {renderBlockTitle(title)}
    <ul className="kpis">
      {metrics.map(({ label, value, unit, hint, tone }, index) => (
        <li key={index} className={tone}>
          <span>{label}</span>
          <b>{value ?? "—"}</b> {unit && <small>{unit}</small>}
          {hint && <small className="hint">{hint}</small>}
        </li>
      ))}
    </ul>
    <BlockNote note={note} />
  </Slip>
);
