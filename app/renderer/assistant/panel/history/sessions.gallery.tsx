/*
 * Shows two conversation sidebars and two metrics panels side by side on made-up data, without
 * calling the service. Partial histories from historyWith stand in for what useSessionHistory
 * returns, and their actions do nothing. The one live control is the new-conversation button,
 * which changes what the empty sidebar says it searched for.
 */
import { useState } from "react";
import type { SessionSummary } from "../../../cloud/ai/harnessSessions";
import { HarnessMetricsPanel } from "./HarnessMetricsPanel";
import { SessionSidebar } from "./SessionSidebar";
import type { SessionHistory } from "./useSessionHistory";

export const title = "会话记录与运行看板";

const HOUR_MS = 3_600_000;

/**
 * Times count back from the moment the module loads, so the day groups depend on the clock: 2
 * hours ago is today at noon but yesterday at one in the morning.
 */
const session = (id: string, hoursAgo: number, text: string): SessionSummary => ({
  id,
  title: text,
  createdAt: 0,
  updatedAt: Date.now() - hoursAgo * HOUR_MS,
  messageCount: 14,
  summary: "",
});

/**
 * The entries take different states below: "a" is the current conversation, "b" is ticked and "c"
 * waits for its deletion to be confirmed.
 */
const SESSIONS = [
  session("a", 0, "给启明小学开三张单"),
  session("b", 2, "上个月哪些客户欠款超过五千，按金额从大到小排出来"),
  session("c", 26, "查一下名片的单据"),
  session("d", 200, "把 9 月的单据导出成 Excel"),
];

const nothing = async () => {};

/**
 * The cast switches type checking off: a field not listed here, such as historyBusy, is undefined,
 * and one newly needed by the components has to be added by hand.
 */
const historyWith = (fields: Partial<SessionHistory>) =>
  ({
    page: { sessions: SESSIONS, page: 1, total: 25, hasMore: true, q: "" },
    historyInput: "",
    setHistoryInput: nothing,
    selection: { scope: { shopId: "", userId: "" }, sessions: new Map([["b", SESSIONS[1]]]) },
    confirmDeleteId: "c",
    sessionArchiveDays: 365,
    loadHistory: nothing,
    searchHistory: nothing,
    toggleSession: nothing,
    deleteSessionRecord: nothing,
    selectPage: nothing,
    clearSelection: nothing,
    exportHistory: nothing,
    exportArchiveCsv: nothing,
    setHistoryOpen: nothing,
    setConfirmDeleteId: nothing,
    ...fields,
  }) as never as SessionHistory;

/**
 * The quota is nearly used up by tasks, 180 of 200, but hardly by money, 3 of 20.
 */
const METRICS = {
  ...{ okRate: 0.97, degradeRate: 0.02, toolSuccessRate: 0.9, confirmRate: 0.6, undoRate: 0.05, manualRate: 0.1 },
  ...{ firstTokenP95Ms: 900, totalP95Ms: 14_200, complaints: 1, like: 7, denied: 0, windowSize: 50 },
  gray: { stage: "pilot", shops: 3, included: true },
  quota: { usedTasks: 180, limitTasks: 200, usedYuan: 3, limitYuan: 20 },
} as const;

export function Section() {
  const [isEmpty, setEmpty] = useState(false);
  // The second history has no conversations: with q empty there are none at all, with "名片" a
  // search found none.
  const histories = [
    historyWith({}),
    historyWith({ page: { sessions: [], page: 1, total: 0, hasMore: false, q: isEmpty ? "名片" : "" } }),
  ];
  return (
    <div className="row" style={{ alignItems: "flex-start" }}>
      {histories.map((h, index) => (
        <div key={index} style={{ display: "grid", grid: "100% / 100%", width: 190, height: 600 }}>
          <SessionSidebar
            h={h}
            busy={false}
            resumeBusy={false}
            currentSessionId="a"
            resumeLastSession={nothing}
            onNewConversation={() => setEmpty(!isEmpty)}
          />
        </div>
      ))}
      <div className="stack" style={{ width: 470 }}>
        <HarnessMetricsPanel h={historyWith({ metricsOpen: true, metrics: METRICS, toggleMetrics: nothing })} />
        <HarnessMetricsPanel h={historyWith({ metricsOpen: true, metrics: null, toggleMetrics: nothing })} />
      </div>
    </div>
  );
}
