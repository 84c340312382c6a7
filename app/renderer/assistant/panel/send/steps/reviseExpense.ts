import { replyWith } from "../../../answers/aiAnswers";
import { mayBookExpense, reviseExpenseDraft } from "../../../answers/intents/bookkeeping";
import { onlyNamed } from "../../../answers/intents/moneyWay";
import { tellsAmount } from "../../../answers/intents/spendingText";
import { readClause, tellCorrection } from "../../../answers/records/readRecord";
import { findWriteTool } from "../../../answers/records/writeTools";
import { replyTaskKind } from "../../../answers/sessionMemory";
import { shopWords } from "../../../answers/shopWords";
import { planFor } from "../../../tasks/writePlans/writePlan";
import { isDraftBooked, isDraftRunning, keepTyped, typedDraft } from "../../cards/useDraftBooking";
import type { AssistantMessage } from "../../message";
import { give } from "../answer";
import type { Step } from "../turn";
import { planReply } from "./planWrites";

/** Whether the message brought something new to talk of, and explained not only how something is done. */
export const holdsMatter = ({ answer, plan, harness }: AssistantMessage) =>
  plan !== undefined || harness !== undefined || (answer && (answer.agent || replyTaskKind(answer) !== "guide"));

const BOOKED = ["这笔已经记账了，还差一些信息：", "这笔已经记账了，要改的话点「生成草稿」，核对后保存："] as const;

const EXPENSE = findWriteTool("expense", "update");

/**
 * "不是500，是560" corrects the expense that was drafted last, until something else is talked of. One that is booked already
 * is changed like any other record.
 */
export const reviseExpense: Step = (turn) => {
  const { panel, question, files } = turn;
  const { conversation } = panel;
  const app = panel.app();
  const message = conversation.state.messages.filter(holdsMatter).at(-1);
  const last = message?.answer?.expenseDraft;
  if (!last || files.length > 0 || isDraftRunning(last.id)) return false;
  const draft = typedDraft(last);
  const clause = readClause(question, shopWords(app));
  // 老张 300 is money of its own.
  const isOther = onlyNamed(clause.pieces) !== undefined && tellsAmount(clause.pieces);
  const args = isOther ? null : tellCorrection(clause, EXPENSE, { amount: draft.amount });
  if (!args || !mayBookExpense(app)) return false;

  if (isDraftBooked(last.id)) {
    const target = app.latest("expenses", last.id)?.code;
    if (!target) return false;
    const plan = planFor(question, [{ tool: EXPENSE, args: { target, ...args } }], app);
    return give(turn, planReply(plan, BOOKED));
  }
  const { draft: revised, told } = reviseExpenseDraft({ ...draft, id: last.id }, args, app);
  // The card goes on below the reply, where the user looks; the old one could still be booked.
  if (message.answer?.fileReport) conversation.changeAnswer(message.id, { expenseDraft: undefined });
  else conversation.remove(message.id);
  return give(turn, replyWith(`${told}核对无误后点「确认记账」。`, { expenseDraft: keepTyped(revised) }));
};
