import { isA, isDeed } from "../../../../core/reading/pieces";
import { readSentence, type Sentence } from "../../../../core/reading/readSentence";
import { readOrder } from "../../../../extract/drafts/asOrder";
import { reviseOrderDraft } from "../../../../extract/drafts/orderRevision";
import { reviseQuoteDraft } from "../../../../extract/drafts/quoteRevision";
import { replyWith } from "../../../answers/aiAnswers";
import { mayDoWhatIsMeant } from "../../../answers/help/ownQuestions";
import { answerOtherKind } from "../../../answers/intents/draftOfOther";
import { isToldMoney } from "../../../answers/intents/moneyWay";
import { isCorrected, isWholeOrder } from "../../../answers/openDrafts";
import { shopWords } from "../../../answers/shopWords";
import { parseLocalUiPlan } from "../../../tasks/plans/uiPlan";
import { checkQuestionPermission } from "../../../tasks/writePlans/questionGate";
import { draftsMeant } from "../../drafts/draftsMeant";
import { isDraftSettled, isPerhapsBooked } from "../../drafts/settledDrafts";
import { openOrderDrafts } from "../../newConversation";
import type { Panel } from "../../panel";
import { give } from "../answer";
import { askerOf } from "../asker";
import type { Step } from "../turn";
import { askRecords } from "./askRecords";

const ALREADY_TAKEN =
  "上一张草稿已经带入开单页，请在那里改；已经保存的，到「账目单据」打开那张单改。要另开一单，把客户和要做的东西再说一遍。";

/** 刚才启明小学那单再加1本胶装 goes on with theirs, and not with whoever came in since. */
function recallDraft({ conversation }: Panel, { pieces }: Sentence): void {
  const memory = conversation.memory.current;
  const place = pieces.findIndex(isA("customer"));
  const named = pieces[place];
  const [name, other] = named?.kind === "customer" ? named.meant : [];
  const behind = pieces.slice(place + 1).map(({ text }) => text);
  if (!name || other || !/^的?(?:[那这]一?[单张份]|再加|还要)/.test(behind.join(""))) return;
  const theirs = [...openOrderDrafts(conversation.state.messages)].flatMap(({ answer }) => answer?.orderDraft ?? []);
  const draft = theirs.filter(({ customerName }) => customerName === name).at(-1);
  if (!draft || draft.id === memory.lastOrderDraft?.id) return;
  Object.assign(memory, { task: "order", lastOrderDraft: draft, isOrderDraftTaken: isDraftSettled(draft) });
}

/**
 * "客户改成晨光" corrects the order or quote that is being drafted, not the customer's record. "售价改成80" changes nothing of it and
 * goes on to others.
 */
export const reviseDraft: Step = (turn) => {
  const { question, files, panel } = turn;
  const memory = panel.conversation.memory.current;
  const sentence = readSentence(question, shopWords(panel.app()));
  recallDraft(panel, sentence);
  const drafts = draftsMeant(panel, sentence);
  const { lastDraft, lastOrderDraft } = drafts;
  // 打开客户档案 names no customer.
  const isChange = isDeed("change");
  const isPage =
    !sentence.pieces.some((piece) => isChange(piece) || piece.kind === "count") &&
    parseLocalUiPlan(question, panel.page()) !== null;
  if (files.length > 0 || isPage) return false;
  // 先别开单，改成报价单给人家看看
  if (answerOtherKind(sentence, { ...drafts, data: panel.app() })) return askRecords(turn);
  if (lastDraft && isCorrected(reviseQuoteDraft(lastDraft, sentence, panel.app()), sentence)) return askRecords(turn);
  const revision = reviseOrderDraft(lastOrderDraft, sentence, panel.app());
  if (!isCorrected(revision, sentence)) return false;
  if (!memory.isOrderDraftTaken) return askRecords(turn);
  // Once the order is saved, 光明小学微信转了200 is a payment of its own, and only a real correction still means the draft.
  const isPayment = "question" in revision || isToldMoney(sentence.pieces);
  // As the refusal asks for it: 光明小学名片5盒，优惠10块 tells all of another order.
  const isAnother = isWholeOrder(sentence) && readOrder(sentence).customerName !== "";
  if (isAnother || (isPayment && lastOrderDraft && isPerhapsBooked(lastOrderDraft, panel.app()))) {
    memory.lastOrderDraft = null;
    return false;
  }
  return give(turn, replyWith(ALREADY_TAKEN));
};

/** Refuses what is closed to the user. How something is done is told to everybody who may do it. */
export const checkRights: Step = (turn) => {
  if (mayDoWhatIsMeant(turn.question, turn.panel.app().can)) return false;
  const refusal = checkQuestionPermission(turn.question, askerOf(turn.panel));
  return refusal !== null && give(turn, replyWith(refusal));
};
