/*
 * Settles the latest draft card or open plan when the whole message merely accepts it or gives it
 * up. Accepting only points to the button to press, and giving up removes the message with its
 * card. The step returns false when files are attached, when nothing is open or when the latest
 * matter carries a file report, and changes nothing then.
 */
import { replyWith } from "../../../answers/aiAnswers";
import { ACCEPTS } from "../../../answers/intents/draftTalk";
import { isDraftBooked, isDraftRunning } from "../../cards/useDraftBooking";
import { give } from "../answer";
import type { Step } from "../turn";
import { holdsMatter } from "./reviseExpense";

/**
 * The lookahead demands a word of giving up, and the rest allows only such words, fillers and
 * punctuation up to the end. 这笔不记了吧 matches; 算了，改成50 does not, as 改成50 fits no part.
 */
const GIVES_UP =
  /^(?=.*(?:算了|取消|作废|[不别删]))(?:那|哦|嗯|先|还是|这[笔个条单]|[,，。！!\s])*(?:算了|取消|作废|(?:不用?|别)[记改要弄]了?|删[掉了]*|[吧啊了,，。！!\s])+$/;

/** 算了 and 好 to the expense, payment or change that was drafted last. Neither writes anything. */
export const settleCard: Step = (turn) => {
  const { panel, question, files } = turn;
  const { conversation } = panel;
  const isAccepted = ACCEPTS.test(question);
  if (files.length > 0 || !(isAccepted || GIVES_UP.test(question))) return false;
  const message = conversation.state.messages.filter(holdsMatter).at(-1);
  const { expenseDraft, paymentDraft, agent, fileReport } = message?.answer ?? {};
  const card = expenseDraft ?? paymentDraft;
  const isOpenCard = card && !isDraftBooked(card.id) && !isDraftRunning(card.id);
  const isOpenPlan = agent && !agent.generated && conversation.openPlan.current === message?.id;
  if (!message || fileReport || !(isOpenCard || isOpenPlan)) return false;
  if (isAccepted) {
    // A plan that still lacks something cannot be settled by 好, so the question is passed on.
    const isIncomplete = isOpenPlan && agent.plan.missing.length > 0;
    if (isIncomplete) return false;
    const paymentButton = paymentDraft && (paymentDraft.orderIds ? "核对各单并收款" : "确认收款");
    const button = expenseDraft ? "确认记账" : (paymentButton ?? "生成草稿");
    return give(turn, replyWith(`核对无误后点卡片上的「${button}」。`));
  }
  conversation.remove(message.id);
  return give(turn, replyWith(isOpenCard ? "好，这笔不记了。" : "好，不改了。"));
};
