import { PAY_METHOD_ACCOUNTS } from "../../../../core/cashFlow";
import type { AppStore } from "../../../../state/appStore";
import { replyWith } from "../../../answers/aiAnswers";
import type { PaymentDraft } from "../../../answers/assistantReply";
import { mayBookExpense, reviseExpenseDraft } from "../../../answers/intents/bookkeeping";
import { findMoneyWay, onlyNamed } from "../../../answers/intents/moneyWay";
import { withPayMethod } from "../../../answers/payments/paymentDraft";
import { type Args, readClause, tellCorrection } from "../../../answers/records/readRecord";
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

/** The payment with another amount, day or way that it came; null when the sentence says anything else. */
function revisePayment(draft: PaymentDraft, args: Args, { accounts }: AppStore): PaymentDraft | null {
  const { amount = draft.amount, date = draft.date, account, ...others } = args;
  const [method = draft.payMethod] = Object.entries(PAY_METHOD_ACCOUNTS).find(([, name]) => name === account) ?? [];
  const revised = { ...draft, amount: Number(amount), date: String(date) };
  return Object.keys(others).length > 0 ? null : withPayMethod(revised, method, accounts);
}

/**
 * "不是500，是560" corrects the expense that was drafted last, until something else is talked of. One that is booked already
 * is changed like any other record.
 */
export const reviseExpense: Step = (turn) => {
  const { panel, question, files } = turn;
  const { conversation } = panel;
  const app = panel.app();
  const message = conversation.state.messages.filter(holdsMatter).at(-1);
  const { expenseDraft: last, paymentDraft } = message?.answer ?? {};
  const card = last ?? paymentDraft;
  if (!message || !card || files.length > 0 || isDraftRunning(card.id)) return false;
  const draft = typedDraft(card);
  const clause = readClause(question, shopWords(app));
  // 老张 300 and 打车30 are money of their own.
  const isOther = onlyNamed(clause.pieces) !== undefined || findMoneyWay(clause.pieces) !== undefined;
  const args = isOther ? null : tellCorrection(clause, EXPENSE, { amount: draft.amount });
  if (!args) return false;
  // The card goes on below the reply, where the user looks; the old one could still be booked.
  const takeAway = () =>
    message.answer?.fileReport
      ? conversation.changeAnswer(message.id, { expenseDraft: undefined, paymentDraft: undefined })
      : conversation.remove(message.id);
  if (paymentDraft) {
    const revised = isDraftBooked(card.id) ? null : revisePayment(typedDraft(paymentDraft), args, app);
    if (!revised) return false;
    takeAway();
    return give(turn, replyWith("收款已改好，核对无误后点「确认收款」。", { paymentDraft: keepTyped(revised) }));
  }
  if (!last || !mayBookExpense(app)) return false;

  if (isDraftBooked(last.id)) {
    const target = app.latest("expenses", last.id)?.code;
    if (!target) return false;
    const plan = planFor(question, [{ tool: EXPENSE, args: { target, ...args } }], app);
    return give(turn, planReply(plan, BOOKED));
  }
  const { draft: revised, told } = reviseExpenseDraft({ ...typedDraft(last), id: last.id }, args, app);
  takeAway();
  return give(turn, replyWith(`${told}核对无误后点「确认记账」。`, { expenseDraft: keepTyped(revised) }));
};
