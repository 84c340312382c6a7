import { IS_LOCAL_EDITION } from "../../core/edition";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { WrennaHead } from "../../ui/illustrations/MascotPanel";
import { useAssistant } from "./assistant";
import type { SessionHistory } from "./history/useSessionHistory";
import { beginAnew } from "./newConversation";

const ABILITIES = "能看文件、能识票据、能带路（改动前都要你确认）";
const DESKTOP_ABILITIES = `能查账、能建档改价记账、${ABILITIES}`;

export function ChatHead({ h }: { h: SessionHistory }) {
  const { isOwner } = useApp();
  const assistant = useAssistant();
  const { desktop, dismiss, view } = assistant;
  return (
    <header className="chat-head">
      <WrennaHead />
      <div>
        <strong>Wrenna · 店内助手</strong>
        <small>{desktop ? DESKTOP_ABILITIES : ABILITIES}</small>
      </div>
      <div className="chat-tools">
        {!IS_LOCAL_EDITION && (
          <>
            {isOwner && (
              <Button
                kind="ghost"
                small
                icon="chart"
                aria-label="助手运行看板"
                title="助手运行看板：灰度阶段、成功率"
                aria-pressed={h.metricsOpen}
                onClick={h.toggleMetrics}
              >
                看板
              </Button>
            )}
            <Button
              kind="ghost"
              small
              icon="file"
              aria-label="识别开单"
              title="识别开单（发报价单 / 截图，生成开单草稿）"
              onClick={() => view.set({ extraction: { files: [], note: "" } })}
            >
              识图开单
            </Button>
            <Button
              kind="ghost"
              small
              icon="clock"
              aria-label="会话记录"
              title={`会话记录（最近 ${h.sessionArchiveDays || 7} 天，可恢复或删除）`}
              aria-pressed={h.historyOpen}
              onClick={h.toggleHistory}
            >
              会话
            </Button>
          </>
        )}
        <Button kind="ghost" small icon="plus" title="新对话（清空这次聊的内容）" onClick={() => beginAnew(assistant)}>
          新对话
        </Button>
        <Button kind="ghost" small icon="close" aria-label="收起助手" title="收起" onClick={dismiss}>
          收起
        </Button>
      </div>
    </header>
  );
}
