/*
 * Turns a question into a plan of page steps, runs it and reports in the conversation how each
 * step went. makePlan first sorts out sentences that want a quote, a booking or an answer, then
 * tries the local parser, and asks the model only if that finds nothing and the wording asks for a
 * plan. The receipts of the run are laid over the steps, and the reply text is made from the
 * result. After each wait the turn is checked again, and one that is no longer current ends with
 * true and adds no message.
 */
import type { ActionReceipt } from "../../../../cloud/ai/actionReceipts";
import { PAGE_TITLES } from "../../../../core/pageTitles";
import { isA } from "../../../../core/reading/pieces";
import { readSentence } from "../../../../core/reading/readSentence";
import { namesWork } from "../../../../extract/drafts/wishes";
import { joinAssistantContext } from "../../../../parts/handoff/pageContext";
import { digestPageSnapshot } from "../../../../parts/handoff/pageSnapshot";
import { getPageSnapshot, recordRecentAction } from "../../../../parts/handoff/pageStores";
import { findAnchor } from "../../../../parts/handoff/targets";
import { replyWith } from "../../../answers/aiAnswers";
import { findWay, plainly } from "../../../answers/help/spokenWays";
import { findMoneyWay } from "../../../answers/intents/moneyWay";
import { isAnswered } from "../../../answers/query/parseQuestion";
import { buildSessionContext, updateSessionMemory } from "../../../answers/sessionMemory";
import { shopWords } from "../../../answers/shopWords";
import { runActions } from "../../../tasks/actions/runActions";
import { requestUiPlan } from "../../../tasks/plans/modelPlan";
import { isUiPlanRequest } from "../../../tasks/plans/planWords";
import { parseLocalUiPlan, planActions, type UiPlan, type UiPlanStep } from "../../../tasks/plans/uiPlan";
import { createActionHost } from "../../actions/actionHost";
import { stepFailureText } from "../../actions/runTaskAction";
import { assistantMessage } from "../../message";
import { contextLine } from "../../pageContext";
import type { Service } from "../../service/service";
import { noteText } from "../answer";
import type { Step, Turn } from "../turn";

/**
 * Keyed by step type, so a new type of step does not compile until it has a text here.
 */
const DONE_TEXTS: { readonly [Type in UiPlanStep["type"]]: (step: Extract<UiPlanStep, { type: Type }>) => string } = {
  navigate: ({ page }) => `已进入「${PAGE_TITLES[page]}」`,
  filter: ({ page }) => `已进入「${PAGE_TITLES[page]}」并套上筛选`,
  highlight: () => "已高亮，往下看页面",
};
/**
 * The compiler cannot tell that the entry found by step.type takes this very step, hence the cast.
 */
const doneText = <Step extends UiPlanStep>(step: Step) => (DONE_TEXTS[step.type] as (step: Step) => string)(step);

/** The plan with what became of each step. */
const withOutcomes = (plan: UiPlan, receipts: readonly ActionReceipt[]): UiPlan => ({
  ...plan,
  steps: plan.steps.map((step, place) => {
    // Receipts are matched to steps by position, so planActions has to yield one action for each
    // step in the same order. A step without a receipt counts as failed.
    const receipt = receipts[place];
    // A duplicate counts as done, so a repeated step is not reported as a failure.
    if (receipt?.status === "done" || receipt?.status === "duplicate") {
      return { ...step, status: "done", detail: doneText(step) };
    }
    const isMissing = receipt?.reason === "anchor_missing";
    return { ...step, status: "failed", detail: isMissing ? NO_FIELD : stepFailureText(receipt) };
  }),
});

/**
 * Also a marker: describeRun compares details with this text to decide whether to explain a
 * missing field, so both places must use the same constant.
 */
const NO_FIELD = "当前页没找到这个字段";

function describeRun({ steps }: UiPlan): string {
  const told = steps.map(({ label, detail }) => detail || label).join("；");
  if (steps.every(({ status }) => status === "done")) return `好了：${told}。只读操作，没有改动任何账目。`;
  const isMissing = steps.some(({ detail }) => detail === NO_FIELD);
  return `做了一部分：${told}。${isMissing ? "没找到的那一项可能是当前页面还没有这个字段。" : ""}`;
}

/**
 * Null means that the question is no matter of a page, and showOnPage then leaves it to others.
 */
async function makePlan({ panel, question }: Turn, service: Service): Promise<UiPlan | null> {
  // 门牌36块，先给我个报价看看 wants a quote.
  const sentence = readSentence(question, shopWords(panel.app()));
  if (namesWork(sentence) && sentence.pieces.some(isA("count", "size"))) return null;
  // 先别开单，给他出个报价单吧
  if (/[出做写拟弄][一份张个]*报价单?吧?[。！!]*$/.test(question)) return null;
  // 去五金店买了扎带，43元，记一笔支出 opens no page.
  if (findMoneyWay(sentence.pieces)) return null;
  const page = panel.page();
  const local = parseLocalUiPlan(question, page);
  // 二月份的支出明细给我看一下: the page alone shows those of other months as well.
  const isLimited = sentence.pieces.some(isA("period", "day", "customer", "supplier", "colleague", "category"));
  // Applies only if the plan does nothing but open pages; with a filter or highlight among its
  // steps the local plan survives this check.
  if (local?.steps.every(({ type }) => type === "navigate") && isLimited && isAnswered(sentence)) return null;
  // 客户要对账单，在哪导出 asks for the way to it, and for no button of another page.
  const isElsewhere = (step: UiPlanStep) => step.type === "highlight" && findAnchor(step.anchor)?.page !== page;
  // An anchor that findAnchor does not know has no page and so counts as elsewhere, too. The plan
  // is dropped only if findWay has something to tell instead.
  if (local?.steps.every(isElsewhere) && findWay(plainly(question))) return null;
  // A null from the local parser is returned as it is unless the wording asks for a plan; only
  // then is the model called.
  if (local || !isUiPlanRequest(question)) return local;
  const snapshot = service.state.abilities.snapshotV2 === true ? getPageSnapshot(page) : null;
  return requestUiPlan(question, page, {
    context: joinAssistantContext(buildSessionContext(panel.conversation.memory.current), contextLine(panel)),
    assistantContextDigest: snapshot ? digestPageSnapshot(snapshot) : undefined,
  });
}

/** Opens a page, filters its list or points at a place, when that is all that was asked for. */
export const showOnPage =
  (service: Service): Step =>
  async (turn) => {
    const { panel, question, isCurrent } = turn;
    const plan = await makePlan(turn, service);
    // Without a plan the result depends on the turn: false while it is current, so that others may
    // answer, and true once it is not, so that it ends here.
    if (!plan || !isCurrent()) return !isCurrent();
    const host = createActionHost(panel, { isPressed: false, isWanted: isCurrent });
    const { receipts } = await runActions(planActions(plan), { host, onReceipt: recordRecentAction });
    // The actions have run by now and their receipts are recorded; only the message about them is
    // left out.
    if (!isCurrent()) return true;
    const run = withOutcomes(plan, receipts);
    const text = describeRun(run);
    panel.conversation.add(assistantMessage(text, { plan: run }));
    // 帮我查一下上个月的支出, then 房租多少: of the records that the page lists now.
    if (run.steps.some(({ type }) => type === "filter"))
      updateSessionMemory(panel.conversation.memory.current, replyWith("", { asked: question }));
    noteText(panel.conversation, text, "plan");
    return true;
  };
