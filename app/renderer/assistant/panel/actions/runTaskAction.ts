import { type ActionReceipt, collectActionReceipts } from "../../../cloud/ai/actionReceipts";
import { sendHarnessActionReceipts } from "../../../cloud/ai/harness";
import { isSampled } from "../../../cloud/fingerprints";
import { recordRecentAction } from "../../../parts/handoff/pageStores";
import { type ActionRun, type NavigationBudget, runActions } from "../../tasks/actions/runActions";
import { sanitizeUiAction } from "../../tasks/plans/modelPlan";
import type { Panel } from "../panel";
import { createActionHost } from "./actionHost";
import { userLeavesFor } from "./leaving";

/** Tells the service of some tasks how their actions went. */
export function sendSampledReceipts(rate: number, taskId: string, run: ActionRun): void {
  if (taskId && isSampled(taskId, rate)) sendHarnessActionReceipts(taskId, collectActionReceipts(run));
}

export const firstFailure = ({ receipts }: ActionRun): ActionReceipt | undefined =>
  receipts.find(({ status }) => status !== "done" && status !== "duplicate");

/** Why a step that only shows something was not done. */
export function stepFailureText({ detail = "", reason }: Partial<ActionReceipt> = {}): string {
  const text = detail || "这一步没有完成";
  if (reason === "dirty_form" || reason === "nav_intercepted") return "当前页面还有没保存的内容，先处理一下再带你过去";
  return reason === "anchor_missing" ? `${text}，可能当前页还没有这个字段` : text;
}

interface TaskActionOptions {
  question: string;
  /** Says nothing about what did not work. */
  quiet?: boolean;
  traceId?: string;
  /** Shared by all actions of one task; absent when the user has pressed a button. */
  navigations?: NavigationBudget;
  /** The share of tasks whose receipts the service wants. */
  receiptRate: number;
}

/** Does what an answer of the service asks for, as far as it only shows something. */
export async function runTaskAction(
  panel: Panel,
  raw: unknown,
  { question, quiet = false, traceId = "", navigations, receiptRate }: TaskActionOptions,
): Promise<void> {
  const tell = (text: string) => {
    if (!quiet) panel.app().toast(text, "info");
  };
  const action = sanitizeUiAction(raw, question, panel.page());
  if (!action) return tell("Wrenna想带你去看一处界面，但页面或锚点不在白名单里，已拦下");

  const isPressed = navigations === undefined;
  if (navigations?.isStranded && action.type === "highlight") return;
  const { epoch } = panel.conversation;
  const started = epoch.current;
  const host = createActionHost(panel, { isPressed, isWanted: () => isPressed || epoch.current === started });
  const run = async () => {
    const result = await runActions([action], { host, navigations, onReceipt: recordRecentAction });
    sendSampledReceipts(receiptRate, traceId || result.traceId, result);
    return firstFailure(result);
  };

  const failure = await run();
  if (navigations && action.type !== "highlight") navigations.isStranded = failure !== undefined;
  if (!failure || (!isPressed && panel.view.state.isDismissed)) return;
  if (!isPressed || failure.reason !== "nav_intercepted" || !action.page) return tell(stepFailureText(failure));
  tell("当前页面还有没保存的内容；点「放弃并离开」会自动继续这一步");
  if (!(await userLeavesFor(action.page))) return;
  const second = await run();
  if (second) tell(stepFailureText(second));
}
