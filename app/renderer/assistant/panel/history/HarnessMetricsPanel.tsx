/*
 * Shows how the assistant's tasks went, in one of three states: being read, unreadable, or read.
 * It keeps no state itself: the flags and figures come from the session history object, and
 * closing goes through its toggleMetrics. While a read is under way the body shows only that, even
 * if earlier figures are still held.
 */
import { Button } from "../../../ui/Button";
import { Icon } from "../../../ui/icons/Icon";
import { harnessMetricsBlocks, ROLLOUT_STAGE_LABELS } from "../../tasks/metricsBlocks";
import { AnswerBlocks } from "../blocks/AnswerBlocks";
import type { SessionHistory } from "./useSessionHistory";
import "./sessions.css";

/** The figures stand above the conversation, which is mostly read at its end. */
const showFromTop = (panel: HTMLElement | null) => panel?.closest(".chat-list")?.scrollTo({ top: 0 });

/** How the assistant's tasks went, for the owner. */
export function HarnessMetricsPanel({ h }: { h: SessionHistory }) {
  const { metricsOpen, metricsBusy, metrics, toggleMetrics } = h;
  if (!metricsOpen) return null;
  // Without gray this is undefined and filter(Boolean) drops it below, so a window of 20 reads "窗口
  // 20 次" with no separator in front.
  const stage = metrics?.gray && `灰度 ${ROLLOUT_STAGE_LABELS[metrics.gray.stage]}`;
  const about = metrics ? [stage, `窗口 ${metrics.windowSize} 次`].filter(Boolean).join(" · ") : "读取中…";
  return (
    <section ref={showFromTop} className="task-metrics" aria-label="助手运行看板">
      <header>
        <Icon name="chart" size={16} />
        <b>助手运行看板</b>
        <small className="muted">{metricsBusy || metrics ? about : ""}</small>
        <Button
          kind="ghost"
          small
          icon="close"
          title="收起运行看板"
          aria-label="收起运行看板"
          onClick={() => toggleMetrics()}
        />
      </header>
      {metricsBusy && <p role="status">正在读取运行指标…</p>}
      {!metricsBusy && !metrics && <p>暂时读不到运行指标（离线或服务端未开启）。</p>}
      {!metricsBusy && metrics && (
        <>
          <AnswerBlocks blocks={harnessMetricsBlocks(metrics)} />
          <p className="muted">
            <small>指标只统计最近 50 次任务；投诉 = 点踩；撤销率 = 确认前取消 /（确认 + 取消）。</small>
          </p>
        </>
      )}
    </section>
  );
}
