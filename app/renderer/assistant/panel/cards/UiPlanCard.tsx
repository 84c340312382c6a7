import { Icon } from "../../../ui/icons/Icon";
import { Slip } from "../../slips/Slip";
import type { UiPlan } from "../../tasks/plans/uiPlan";

/** What was shown or opened for a question. */
export const UiPlanCard = ({ plan: { title, steps } }: { plan: UiPlan }) => (
  <Slip title={title}>
    <ol className="steps">
      {steps.map(({ status, label, detail }, index) => (
        <li key={index} className={status === "failed" ? "bad" : undefined}>
          <Icon name={status === "failed" ? "warn" : "check"} size={14} />
          <span>{label}</span>
          {detail && <small>{detail}</small>}
        </li>
      ))}
    </ol>
    <p className="slip-note">只读操作：没有保存、收款或删除任何数据。</p>
  </Slip>
);
