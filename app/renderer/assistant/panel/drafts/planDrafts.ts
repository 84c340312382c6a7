/*
 * Turns a plan on a message's card into drafts and takes them, step by step, into the pages where
 * the user saves them. The plan's view lives in the conversation and is looked up by message id at
 * each press, so `generate` writes the view that `apply` reads later. A step must be "ready" to be
 * applied, and is marked only once its page has taken it. `cancel` replaces the answer and drops
 * the plan.
 */
import type { WriteDraftItem, WritePlanView } from "../../answers/planRecords";
import { writeToolOf } from "../../answers/records/writeTools";
import { generateDrafts, markDraft } from "../../tasks/writePlans/planDrafts";
import { settleStep } from "../../tasks/writePlans/writePlan";
import type { Panel } from "../panel";
import { bringEdit, bringToPage } from "./bringToPage";
import type { TaskDrafts } from "./taskDrafts";

/** What the user does with a plan on its card. */
export function createPlanDrafts(panel: Panel, drafts: TaskDrafts) {
  const { conversation, app } = panel;
  const viewOf = (messageId: string) => conversation.state.messages.find(({ id }) => id === messageId)?.answer?.agent;
  /** Pressed, and not yet answered by their pages. */
  const running = new Set<string>();

  // Only the first two kinds carry values into a page. For the rest the page is merely opened and
  // a toast names what to type, which counts as taken.
  const bring = ({ kind, page, draft, edit, fields }: WriteDraftItem): Promise<boolean> => {
    if (kind === "prefill" && draft) return drafts.confirm(draft, "", "Wrenna · 计划草稿确认");
    if (kind === "edit" && edit) return bringEdit(panel, edit);
    return bringToPage(panel, { page }, async () => {
      // The card is out of sight by now.
      const told = fields.map(({ label, value }) => `${label} ${value}`).join("，");
      app().toast(`请在这里新增并保存（助手没有写库）：${told}`, "info");
      return true;
    });
  };

  /** Why a new record is none any more: another card has filed it since. */
  const findFiled = (view: WritePlanView | undefined, stepId: string): string | undefined => {
    const step = view?.plan.steps.find(({ id }) => id === stepId);
    const tool = step && writeToolOf(step.tool);
    // The step is settled again with the records of this moment: a question about `name` means
    // that the name no longer passes as new.
    return tool && settleStep(tool, step.args, app()).missing.find(({ field }) => field === "name")?.question;
  };

  const say = (messageId: string, text: string, agent: WritePlanView | undefined) => {
    conversation.changeMessage(messageId, { text });
    conversation.changeAnswer(messageId, { answer: text, agent });
  };

  return {
    /** "生成草稿" */
    generate(messageId: string): void {
      const view = viewOf(messageId);
      if (!view || conversation.state.work) return;
      const { customers, products, suppliers, accounts, expenses, currentUser, toast } = app();
      const records = { customers, products, suppliers, accounts, expenses, userId: currentUser?.id ?? "" };
      const generated = generateDrafts(view.plan, records);
      say(messageId, generated.summary, generated);
      toast(generated.summary, "info");
    },

    /** Takes a step into its page. One that the page did not take can be pressed again. */
    async apply(messageId: string, stepId: string): Promise<void> {
      const item = viewOf(messageId)?.drafts?.find((each) => each.stepId === stepId);
      if (item?.status !== "ready" || running.has(stepId)) return;
      const filed = findFiled(viewOf(messageId), stepId);
      if (filed) return app().toast(filed, "error");
      // Set before the first wait, so a second press finds it; `finally` clears it even when the
      // page throws.
      running.add(stepId);
      const isTaken = await bring(item).finally(() => running.delete(stepId));
      // Read again after the wait: the message may have changed or gone, and the older view would
      // overwrite what came since.
      const view = viewOf(messageId);
      if (view && isTaken) conversation.changeAnswer(messageId, { agent: markDraft(view, stepId, true) });
    },

    cancel(messageId: string): void {
      // Another message's open plan stays open.
      if (conversation.openPlan.current === messageId) conversation.openPlan.current = "";
      say(messageId, "这次操作已取消，没有改动任何数据。", undefined);
    },
  };
}

export type PlanDrafts = ReturnType<typeof createPlanDrafts>;
