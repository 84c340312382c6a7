import { replyWith } from "../../../answers/aiAnswers";
import { isOrderDraftRevision } from "../../../drafts/orderRevision";
import { checkQuestionPermission } from "../../../tasks/writePlans/questionGate";
import { give } from "../answer";
import { askerOf } from "../asker";
import type { Step } from "../turn";
import { askRecords } from "./askRecords";

/** "客户改成晨光" corrects the order that is being drafted, not the customer's record. */
export const reviseOrder: Step = (turn) => {
  const { task, lastOrderDraft } = turn.panel.conversation.memory.current;
  const isRevision = task === "order" && turn.files.length === 0 && isOrderDraftRevision(turn.question, lastOrderDraft);
  return isRevision && askRecords(turn);
};

/** Refuses what is closed to the user. */
export const checkRights: Step = (turn) => {
  const refusal = checkQuestionPermission(turn.question, askerOf(turn.panel));
  return refusal !== null && give(turn, replyWith(refusal));
};
