/*
 * Draws the cards that belong to an answer and ties their buttons to the conversation, the
 * imports, the plans and the pages. What is drawn follows from the fields that the message and its
 * answer hold, so a card goes away or changes its kind when a handler changes the stored answer.
 * Handlers that lead to another page here let the panel step aside first, and publish what the
 * page needs before they go there. A booking ends as a new line in the conversation.
 */
import { type PaidDebts, publishPaidDebts, publishSheetHandoff } from "../../../parts/handoff/handoffs";
import { mayOpen } from "../../../parts/navigation";
import { useApp } from "../../../state/useApp";
import type { AssistantReply, PaymentDraft } from "../../answers/assistantReply";
import { ImportPreviewCard } from "../../tasks/imports/ImportPreviewCard";
import type { ChatImportPreview } from "../../tasks/imports/importRecords";
import { confirmExpenseDraft, confirmPaymentDraft } from "../../tasks/receipts/confirmDrafts";
import { SignEstimateCard } from "../../tasks/signs/SignEstimateCard";
import { parseShopRegion } from "../../tasks/signs/signRegion";
import { WritePlanCard } from "../../tasks/writePlans/WritePlanCard";
import { useAssistant } from "../assistant";
import { ClarifyCard } from "../cards/ClarifyCard";
import { DesignTaskCard } from "../cards/DesignTaskCard";
import { ExpenseDraftCard } from "../cards/ExpenseDraftCard";
import { PaymentDraftCard } from "../cards/PaymentDraftCard";
import { QueryResultCard } from "../cards/QueryResultCard";
import { QuoteDraftCard } from "../cards/QuoteDraftCard";
import { SharedPaymentCard } from "../cards/SharedPaymentCard";
import { UiPlanCard } from "../cards/UiPlanCard";
import { endDraft } from "../cards/useDraftBooking";
import { bringQuoteDraft } from "../drafts/bringToPage";
import { type AssistantMessage, assistantMessage } from "../message";
import { noteText } from "../send/answer";
import { showList } from "../showList";
import { usePart } from "../store";
import { FileCards, type ReplyCardsProps } from "./FileCards";
import { KnowledgeFacts } from "./KnowledgeFacts";
import { TaskTurn } from "./TaskTurn";

interface AnswerCardsProps {
  message: AssistantMessage;
  /**
   * Passed down to FileCards; no other card here gets it.
   */
  holdsNewestDraft: boolean;
}

/** What an answer carries beside its words, in a fixed order. */
export function AnswerCards({ message, holdsNewestDraft }: AnswerCardsProps) {
  // These do not exclude each other: a message that holds several of them shows them all, in the
  // order below.
  const { id, answer, harness, plan, importPreview } = message;
  return (
    <>
      {importPreview && <SheetCard messageId={id} preview={importPreview} />}
      {harness && <TaskTurn turn={harness} />}
      {plan && <UiPlanCard plan={plan} />}
      {answer && <ReplyCards messageId={id} answer={answer} holdsNewestDraft={holdsNewestDraft} />}
    </>
  );
}

function ReplyCards(props: ReplyCardsProps) {
  const { messageId, answer } = props;
  const { result, quoteDraft, designTask, expenseDraft, paymentDraft, signage, clarify } = answer;
  const assistant = useAssistant();
  const { conversation, sender, go, stepAside } = assistant;
  // Makes the handler for one kind of draft. Clearing the field in the stored answer is what
  // removes the card, and the rest of the answer stays.
  const dismiss = (draft: "quoteDraft" | "expenseDraft" | "paymentDraft") => () =>
    conversation.changeAnswer(messageId, { [draft]: undefined });
  /** What was booked is a line of the conversation. */
  const booked = async (booking: Promise<string | undefined>) => {
    // No line means that there is nothing to tell, and none is added. A booking that fails throws
    // from here to the card that called.
    const line = await booking;
    // By now it may be another conversation.
    if (line && conversation.state.messages.some(({ id }) => id === messageId)) {
      // The line becomes a message of its own and is handed to noteText as well, so that what is
      // shown and what is noted agree.
      conversation.add(assistantMessage(line));
      noteText(conversation, line, "record");
    }
    // Returned even when the conversation is another one by now, since the card still has to learn
    // how the booking went.
    return line;
  };
  // Hands the money over to the page of receivables instead of booking it here. The draft comes
  // from the card as it stands there, and is stored first, so that the card and the page start
  // from the same figures.
  const share = (draft: PaymentDraft) => {
    // From now on the card is that of money for several orders.
    conversation.changeAnswer(messageId, { paymentDraft: draft });
    stepAside();
    // Published before the page is opened, and not waited for. A draft that is unsure of its
    // payMethod goes out with an empty one, and one without orderIds with an empty list. The draft
    // is ended only when the receiver calls onBooked.
    void publishPaidDebts(paidDebtsOf(draft, () => endDraft(draft)));
    go("receivables");
  };
  // A payment draft is drawn by one of two cards: with orderIds, even an empty list, by
  // SharedPaymentCard, otherwise by PaymentDraftCard. The keys made from the draft's id give a new
  // draft a fresh card, so nothing typed into the old one is carried over. Sharing is offered only
  // to those who may open the receivables.
  return (
    <>
      {answer.agent && <PlanCard messageId={messageId} view={answer.agent} />}
      {result && <QueryResultCard result={result} onGoAll={(page, filters) => showList(assistant, page, filters)} />}
      {quoteDraft && (
        <QuoteDraftCard
          draft={quoteDraft}
          onUse={(draft) => bringQuoteDraft(assistant, draft)}
          onDismiss={dismiss("quoteDraft")}
        />
      )}
      <FileCards {...props} />
      {designTask && (
        <DesignTaskCard
          task={designTask}
          onGoOrder={() => {
            // Nothing is published for the order page here; the user merely gets there with the
            // panel out of the way.
            stepAside();
            go("new");
          }}
        />
      )}
      {expenseDraft && (
        <ExpenseDraftCard
          key={expenseDraft.id}
          draft={expenseDraft}
          onConfirm={(draft, askCounted) => booked(confirmExpenseDraft(assistant.app(), draft, askCounted))}
          onDismiss={dismiss("expenseDraft")}
        />
      )}
      {paymentDraft?.orderIds && (
        <SharedPaymentCard
          draft={paymentDraft}
          onShare={() => share(paymentDraft)}
          onDismiss={dismiss("paymentDraft")}
        />
      )}
      {paymentDraft && !paymentDraft.orderIds && (
        <PaymentDraftCard
          key={paymentDraft.id}
          draft={paymentDraft}
          onConfirm={(draft, askCounted) => booked(confirmPaymentDraft(assistant.app(), draft, askCounted))}
          onShare={mayOpen("receivables", assistant.app().can) ? share : undefined}
          onDismiss={dismiss("paymentDraft")}
        />
      )}
      {signage && <SignCard signage={signage} />}
      {clarify && <ClarifyCard clarify={clarify} onSubmit={(text, kbReply) => sender.ask(text, { kbReply })} />}
      <KnowledgeFacts {...answer} />
    </>
  );
}

/** A way to pay that nobody told is left to what the customer usually does. */
const paidDebtsOf = (draft: PaymentDraft, onBooked: () => void): PaidDebts => ({
  customerName: draft.payerName,
  orderIds: draft.orderIds ?? [],
  amount: draft.amount,
  date: draft.date,
  payMethod: draft.unsure?.includes("payMethod") ? "" : draft.payMethod,
  note: draft.note,
  markId: draft.mark.id,
  ...(draft.proofs && { proofs: draft.proofs }),
  onBooked,
});

/**
 * The handlers pass on the id, not the preview, so each action works on what the conversation
 * holds when it runs.
 */
function SheetCard({ messageId, preview }: { messageId: string; preview: ChatImportPreview }) {
  const { conversation, imports, go, stepAside } = useAssistant();
  // Follows the work of the whole conversation: a running answer blocks this card as well, not
  // just its own import.
  const isBusy = usePart(conversation, ({ work }) => work !== null);
  return (
    <ImportPreviewCard
      preview={preview}
      busy={isBusy}
      onKind={(kind) => imports.changeKind(messageId, kind)}
      onConfirm={() => imports.confirm(messageId)}
      onDismiss={() => imports.dismiss(messageId)}
      onUndo={() => imports.undo(messageId)}
      onOpenPage={() => {
        stepAside();
        // Taken from the preview that was last drawn. Only a sheet still in "preview" and without
        // a batch is handed over, with its kind and mapping, so that the page can go on from
        // there.
        const { status, batch, kind, fileName, table, mapping } = preview;
        // What was written already is in the list of imports there.
        if (status === "preview" && !batch) publishSheetHandoff({ kind, fileName, table, mapping });
        // Comes after the handoff, so that the sheet is already waiting when the page opens.
        go("import");
      }}
    />
  );
}

/**
 * The plan is changed through its message and step ids; the card itself only shows the view that
 * is stored in the answer.
 */
function PlanCard({ messageId, view }: { messageId: string; view: NonNullable<AssistantReply["agent"]> }) {
  const { conversation, plans, sender } = useAssistant();
  const isBusy = usePart(conversation, ({ work }) => work !== null);
  // Serves both for applying a draft and for going to a page: the step's id alone tells
  // plans.apply what is meant. sender.ask is handed to the card without its object, so it must
  // keep working without "this".
  const apply = (stepId: string) => plans.apply(messageId, stepId);
  return (
    <WritePlanCard
      view={view}
      busy={isBusy}
      onGenerate={() => plans.generate(messageId)}
      onCancel={() => plans.cancel(messageId)}
      onAnswer={sender.ask}
      onApplyDraft={apply}
      onGoPage={apply}
    />
  );
}

/**
 * The region is read from the shop's own address in the settings. A quote made from the estimate
 * takes the same way to the page as the draft of a QuoteDraftCard.
 */
function SignCard({ signage }: { signage: NonNullable<AssistantReply["signage"]> }) {
  const assistant = useAssistant();
  const { products, settings } = useApp();
  return (
    <SignEstimateCard
      analysis={signage}
      products={products}
      region={parseShopRegion(settings.address)}
      onQuote={(draft) => bringQuoteDraft(assistant, draft)}
    />
  );
}
