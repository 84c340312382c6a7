import { labelOf } from "../../../core/vocabulary";
import type { HarnessTurn } from "../../tasks/turn";

// What stands below a task that has ended.

const STOP_REASONS: Readonly<Record<string, string>> = {
  steps: "（已到步骤上限，可拆小再问）",
  tokens: "（token 上限）",
  cost: "（费用上限）",
  cancelled: "（已停止）",
  timeout: "（响应超时，可稍后重试或手动处理）",
};

/** How much work it was, and why it ended early; empty when the service did not count. */
export function usageText({ live, result }: HarnessTurn): string {
  if (live || !result?.usage) return "";
  const { stop = "" } = result;
  const reason = labelOf(STOP_REASONS, stop, "");
  return `本次 ${result.usage.steps} 次模型调用${reason}`;
}

/** Which ways there are to go on from here. */
export function waysOn({ live, plan, result, error }: HarnessTurn) {
  const isOver = !live && (!!result || !!error);
  return {
    isOver,
    canResume: isOver && plan?.status === "paused" && !!result?.resumeTicket,
    /** Empty where the same question would be refused again. */
    askAgain: (!isOver || result?.denied ? "" : result ? "重新生成" : "重试") as "" | "重新生成" | "重试",
  };
}
