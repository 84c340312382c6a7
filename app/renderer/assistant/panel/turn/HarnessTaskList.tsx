/*
 * Shows a task's plan as a foldable list of steps under a one-line summary of progress. Both go by
 * the status of each step: the summary counts statuses, and the rows look up their mark, label and
 * colour in one table.
 */
import type { HarnessPlan, PlanStepStatus } from "../../../cloud/ai/harnessAnswers";

const PLAN_STEPS: Readonly<Record<PlanStepStatus, { mark: string; label: string; className?: string }>> = {
  pending: { mark: "·", label: "待办" },
  running: { mark: "·", label: "进行中", className: "run" },
  done: { mark: "✓", label: "已完成", className: "ok" },
  skipped: { mark: "—", label: "已跳过" },
  failed: { mark: "✗", label: "失败", className: "bad" },
  blocked: { mark: "!", label: "需人工", className: "bad" },
};

/** How far the task is, in one line. */
export function planSummary({ steps, synthesized, replanCount }: HarnessPlan): string {
  // The first figure counts steps that have come to an end, well or badly; the second counts only
  // those done. With two done, one skipped, one running and one pending, the line reads "任务清单 3/5
  // 步（已完成 2）".
  const count = (...statuses: PlanStepStatus[]) => steps.filter(({ status }) => statuses.includes(status)).length;
  const done = count("done");
  return [
    `任务清单 ${count("done", "skipped", "failed", "blocked")}/${steps.length} 步`,
    done > 0 && `（已完成 ${done}）`,
    synthesized && "（实际执行）",
    replanCount > 0 && `（已调整 ${replanCount} 次）`,
  ]
    .filter(Boolean)
    .join("");
}

export function HarnessTaskList({ plan }: { plan: HarnessPlan }) {
  if (plan.steps.length === 0) return null;
  return (
    <details className="fold" open>
      <summary>
        <b>{planSummary(plan)}</b>
      </summary>
      <ol className="steps marked">
        {plan.steps.map(({ title, status, resultSummary }, index) => {
          // A running step leaves its mark empty and carries only the class "run"; its dot from
          // the table is not drawn.
          const { mark, label, className } = PLAN_STEPS[status];
          return (
            <li key={index}>
              <span className={`mark ${className ?? ""}`} aria-hidden="true">
                {status !== "running" && mark}
              </span>
              <span>{title}</span>
              <span className={className === "bad" ? "bad" : "muted"}>{label}</span>
              {resultSummary && <small>{resultSummary}</small>}
            </li>
          );
        })}
      </ol>
      {plan.reason && <p className="slip-part slip-note">{plan.reason}</p>}
    </details>
  );
}
