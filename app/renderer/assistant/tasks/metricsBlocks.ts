/*
 * Turns one set of harness metrics into three "kpi" cards: how well tasks ran, how users and
 * safety checks reacted, and the rollout with today's quota. Shares go through the inner `rate`
 * helper, which formats them and asks a tone function for the colour; `rising` builds such
 * functions for rates where more is better, while `usageTone` judges quotas, where more is worse.
 * Rollout, quota and circuit data may each be absent, and their rows then drop out of the last
 * card.
 */
import type { AnswerBlock, Metric, Tone } from "../../cloud/ai/answerBlocks";
import type { HarnessMetrics, RolloutStage } from "../../cloud/ai/harnessMetrics";

// How the assistant's tasks went, as cards for the owner.

export const ROLLOUT_STAGE_LABELS: Readonly<Record<RolloutStage, string>> = {
  closed: "已关闭",
  pilot: "试点（1–5 家）",
  expanded: "扩量（6–20 家）",
  full: "全量",
};

type KpiBlock = AnswerBlock<"kpi">;

const card = (title: string, metrics: Metric[]): KpiBlock => ({ kind: "kpi", title, metrics });

/** Good and warning from these rates on; below them it is bad. */
const rising =
  (good: number, warn: number) =>
  (rate: number): Tone => {
    // The higher bound has to be tested first. With bounds 0.95 and 0.8, 0.95 is good, 0.8 a
    // warning and 0.79 bad; a second bound of 0, as for tool success, leaves no rate from 0 up
    // bad.
    if (rate >= good) return "good";
    return rate >= warn ? "warn" : "bad";
  };

const usageTone = (ratio: number): Tone => {
  // Each bound belongs to the worse tone: exactly 0.9 is bad and exactly 0.7 a warning. Use beyond
  // the limit stays bad.
  if (ratio >= 0.9) return "bad";
  return ratio >= 0.7 ? "warn" : "good";
};

/** How much of a quota is used up; without a limit nothing is. */
const usage = (label: string, used: number, limit: number, unit: string): Metric => ({
  label,
  value: `${used} / ${limit}`,
  unit,
  tone: usageTone(limit > 0 ? used / limit : 0),
});

export function harnessMetricsBlocks(metrics: HarnessMetrics): KpiBlock[] {
  const { windowSize, gray, quota, circuit, complaints, denied } = metrics;
  const rate = (label: string, value: number | undefined, toneOf?: (rate: number) => Tone): Metric => {
    // An empty window says nothing about quality, so it gets words instead of 0%. A real rate of 0
    // passes on and is shown as 0%.
    if (windowSize <= 0 || value === undefined) return { label, value: "暂无样本", tone: toneOf && "neutral" };
    // The tone is judged before rounding: 0.946 reads 95%, yet against a bound of 0.95 it is only
    // a warning.
    return { label, value: `${Math.round(value * 100)}%`, tone: toneOf?.(value) };
  };
  const stage = gray && ROLLOUT_STAGE_LABELS[gray.stage];

  // For blocked calls, zero is good, more is bad and an absent count is neutral.
  return [
    card("运行质量", [
      rate("成功率", metrics.okRate, rising(0.95, 0.8)),
      rate("降级率", metrics.degradeRate, (value) => (value > 0.1 ? "warn" : "neutral")),
      rate("工具成功", metrics.toolSuccessRate, rising(0.95, 0)),
      { label: "首 token P95", value: metrics.firstTokenP95Ms, unit: "ms" },
      { label: "总耗时 P95", value: metrics.totalP95Ms, unit: "ms" },
      { label: "样本", value: windowSize, unit: "次" },
    ]),
    card("互动与安全", [
      rate("确认率", metrics.confirmRate),
      rate("撤销率", metrics.undoRate),
      rate("取消率（确认前）", metrics.cancelRate ?? 0),
      rate("转人工率", metrics.manualRate),
      { label: "投诉（点踩）", value: complaints, unit: "次", tone: complaints ? "warn" : "neutral" },
      { label: "点赞", value: metrics.like, unit: "次" },
      { label: "越权拦截", value: denied, unit: "次", tone: denied ? "bad" : denied === 0 ? "good" : "neutral" },
    ]),
    card([stage && `灰度 · ${stage}`, "今日额度"].filter(Boolean).join(" / "), [
      ...(gray
        ? [
            { label: "灰度阶段", value: stage, hint: `名单 ${gray.shops} 家` },
            {
              label: "本店在内",
              value: gray.included ? "是" : "否",
              tone: gray.included ? "good" : "neutral",
            } as const,
          ]
        : []),
      ...(quota
        ? [
            usage("今日任务", quota.usedTasks, quota.limitTasks, "次"),
            usage("今日金额", quota.usedYuan, quota.limitYuan, "元"),
          ]
        : []),
      ...(circuit
        ? [
            {
              label: "熔断",
              value: circuit.open ? "已熔断" : "正常",
              tone: circuit.open ? "bad" : "good",
              hint: circuit.reason,
            } as const,
          ]
        : []),
    ]),
  ];
}
