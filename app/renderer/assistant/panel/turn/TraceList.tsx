import type { TraceStep } from "../../../cloud/ai/harnessAnswers";

const MARKS = { running: "·", ok: "✓", failed: "✗" };

function outcomeOf({ ok }: TraceStep): keyof typeof MARKS {
  if (ok === undefined) return "running";
  return ok ? "ok" : "failed";
}

/** Which tools the task has used. */
export function TraceList({ trace, live }: { trace: readonly TraceStep[]; live: boolean }) {
  if (trace.length === 0) return null;
  return (
    // Opens and closes by itself with the task's beginning and end, in between as the user likes it.
    <details className="fold" key={String(live)} open={live}>
      <summary>{live ? `执行中 · 已 ${trace.length} 步` : `思考与查询过程（${trace.length} 步）`}</summary>
      <ol className="steps marked">
        {trace.map((step, index) => {
          const outcome = outcomeOf(step);
          return (
            <li key={index}>
              <span className={`mark ${outcome === "failed" ? "bad" : outcome}`} aria-hidden="true">
                {MARKS[outcome]}
              </span>
              <span>{step.label || step.tool}</span>
              <span className="muted num">{step.ms !== undefined && `${step.ms}ms`}</span>
              {step.summary && <small>{step.summary}</small>}
            </li>
          );
        })}
      </ol>
    </details>
  );
}
