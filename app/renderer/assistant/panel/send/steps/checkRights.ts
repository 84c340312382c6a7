import { replyWith } from "../../../answers/aiAnswers";
import { isOrderDraftRevision, reviseOrderDraft } from "../../../drafts/orderRevision";
import { checkQuestionPermission } from "../../../tasks/writePlans/questionGate";
import { give } from "../answer";
import { askerOf } from "../asker";
import type { Step } from "../turn";
import { askRecords } from "./askRecords";

/**
 * "客户改成晨光" corrects the order that is being drafted, not the customer's record. "售价改成80" changes nothing of it and
 * goes on to others.
 */
export const reviseOrder: Step = (turn) => {
  const { question, files, panel } = turn;
  const { task, lastOrderDraft: draft } = panel.conversation.memory.current;
  if (task !== "order" || files.length > 0 || !draft || !isOrderDraftRevision(question, draft)) return false;
  return reviseOrderDraft(draft, question) !== draft && askRecords(turn);
};

/** Refuses what is closed to the user. */
export const checkRights: Step = (turn) => {
  const refusal = checkQuestionPermission(turn.question, askerOf(turn.panel));
  return refusal !== null && give(turn, replyWith(refusal));
};
