import { useState } from "react";
import { Button } from "../../ui/Button";
import { Card } from "../../ui/Card";
import { Figure, Figures } from "../../ui/Figure";
import {
  CORRECTION_RATE_TARGET,
  EXTRACT_CHANNEL_LABELS,
  formatElapsedMs,
  formatRatioPercent,
  summarizePilotMetrics,
} from "./pilotMetrics";
import "./pricing.css";

const CHANNELS = Object.entries(EXTRACT_CHANNEL_LABELS);

const toneOf = (isGood: boolean) => (isGood ? "ok" : "bad");

/** Whether reading orders and calculating prices work well enough in this shop. */
export function BookingMetricsCard() {
  const [metrics, setMetrics] = useState(summarizePilotMetrics);
  const { extract, quote } = metrics;
  const isEmpty = extract.extractTotal === 0 && quote.total === 0;
  const refresh = (
    <Button small icon="refresh" onClick={() => setMetrics(summarizePilotMetrics())}>
      刷新
    </Button>
  );
  return (
    <Card list className="booking-metrics" icon="chart" title="试点指标" actions={refresh}>
      <p className="card-part note">
        {`只在本机统计，不含客户名 / 金额 / 原文；验收口径：修正率 < ${formatRatioPercent(CORRECTION_RATE_TARGET)}、报价差错 0。`}
      </p>
      {isEmpty && <p className="card-part">还没有试点数据：识别一张报价单或算一次价后再回来查看。</p>}
      {!isEmpty && (
        <>
          <Figures label="试点指标" deep>
            <Figure
              label="识别成功"
              value={formatRatioPercent(metrics.extractSuccessRate)}
              hint={`${extract.extractOk} / ${extract.extractTotal} 次`}
            />
            <Figure
              label="识别修正率"
              value={formatRatioPercent(metrics.correctionRate)}
              tone={toneOf(metrics.correctionRateOk)}
              hint={`${extract.correctedDocs} / ${extract.confirmTotal} 单改过字段`}
            />
            <Figure
              label="报价差错"
              value={quote.mismatch}
              tone={toneOf(metrics.quoteErrorOk)}
              hint={`版本 / 金额不一致均已拦截${quote.failed > 0 ? `；另有 ${quote.failed} 次提交失败` : ""}`}
            />
            <Figure label="识别耗时" value={formatElapsedMs(extract.avgElapsedMs)} hint="平均每次" />
            <Figure label="开单耗时" value={formatElapsedMs(extract.avgConfirmMs)} hint="识别完成 → 确认带入" />
            <Figure
              label="token 成本"
              value={`¥${metrics.estimatedCostYuan.toFixed(4)}`}
              hint={`${metrics.promptTokens + metrics.completionTokens} tokens（估算）`}
            />
          </Figures>
          <div className="table-wrap">
            <table className="data one-line">
              <thead>
                <tr>
                  <th>识别来源</th>
                  <th>次数</th>
                </tr>
              </thead>
              <tbody>
                {CHANNELS.map(([channel, label]) => (
                  <tr key={channel}>
                    <td>{label}</td>
                    <td>{extract.byChannel[channel] ?? 0}</td>
                  </tr>
                ))}
              </tbody>
            </table>
          </div>
        </>
      )}
    </Card>
  );
}
