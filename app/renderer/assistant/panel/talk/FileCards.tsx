/*
 * Chooses the cards for an answer that came from files: a group card for several reports, a quote
 * card for a priced PDF, a report card for a single file, or the order draft by itself. The report
 * cards look up what the conversation still holds about the files, because previews and rereading
 * need more than the report. Presses on a draft either change the stored messages, which draws the
 * card anew, or carry the draft to another page.
 */
import type { OrderDraft, PriceGap } from "../../../extract/drafts/orderDraft";
import { publishProductDraft } from "../../../parts/handoff/handoffs";
import { mayOpen } from "../../../parts/navigation";
import { useApp } from "../../../state/useApp";
import type { AssistantReply } from "../../answers/assistantReply";
import type { FileReport, SessionFile } from "../../answers/fileRecords";
import { isReportOf, sessionFileFromReport } from "../../tasks/files/sessionFiles";
import { useAssistant } from "../assistant";
import { FileGroupCard } from "../cards/FileGroupCard";
import { FileReportCard } from "../cards/FileReportCard";
import { OrderDraftCard } from "../cards/OrderDraftCard";
import { PrintQuoteCard, REPLACED_DRAFT_TEXT } from "../cards/PrintQuoteCard";
import { applyGapCandidate, createPriceFromGap, type PriceGapCandidate, skipPriceGap } from "../cards/priceGaps";
import { bringOrderDraft, bringToPage, NOT_TAKEN } from "../drafts/bringToPage";
import { mergeFiles, rereadFile, splitFile } from "../fileActions";
import type { SentFile } from "../message";
import { usePart } from "../store";

export interface ReplyCardsProps {
  messageId: string;
  answer: AssistantReply;
  holdsNewestDraft: boolean;
}

/** The files of an answer and the order that may come of them. An order that was corrected since cannot be taken over. */
export function FileCards({ messageId, answer, holdsNewestDraft }: ReplyCardsProps) {
  const { fileReport, fileReports = [], printQuote, orderDraft } = answer;
  const assistant = useAssistant();
  const { can } = useApp();
  const goProducts = () => {
    assistant.stepAside();
    assistant.go("products");
  };
  const draftCard = orderDraft && <DraftCard messageId={messageId} draft={orderDraft} />;

  if (fileReports.length > 0) {
    return (
      <>
        <GroupCard reports={fileReports} />
        {draftCard}
      </>
    );
  }
  // For the single-file and draft-only cases below, the draft card exists only while this message
  // holds the newest draft. An older message keeps its report but offers no order to take over.
  const live = holdsNewestDraft ? draftCard : undefined;
  // The quote card draws the draft itself, so it gets the data and not the finished card. Without
  // a quote, a PDF falls through to the plain report card.
  if (fileReport?.kind === "pdf" && printQuote) {
    return (
      <PrintQuoteCard
        report={fileReport}
        quote={printQuote}
        draft={holdsNewestDraft ? orderDraft : undefined}
        onUse={(draft) => bringOrderDraft(assistant, draft)}
        onGoProducts={mayOpen("products", can) ? goProducts : undefined}
      />
    );
  }
  if (fileReport) {
    return (
      <>
        <ReportCard report={fileReport} />
        {live}
      </>
    );
  }
  // The text below is reached only by a draft that exists but is no longer the newest. With no
  // draft at all, nothing is drawn.
  if (!orderDraft || live) return live;
  return <p className="muted">{REPLACED_DRAFT_TEXT}</p>;
}

/** The files of the reports as the conversation remembers them; made of the reports where it has forgotten them. */
function useEntries(reports: readonly FileReport[]): SessionFile[] {
  const { conversation } = useAssistant();
  const files = usePart(conversation, (state) => state.sessionFiles);
  const known = files.filter((file) => reports.some((report) => isReportOf(report, file)));
  // It is all or nothing: one remembered file is enough to leave out the entries made from
  // reports. With two reports of which one is remembered, the list has one entry.
  return known.length > 0 ? known : reports.map((report) => sessionFileFromReport(undefined, report));
}

function GroupCard({ reports }: { reports: readonly FileReport[] }) {
  const assistant = useAssistant();
  const isBusy = usePart(assistant.conversation, ({ work }) => work !== null);
  return (
    <FileGroupCard
      entries={useEntries(reports)}
      busy={isBusy}
      onReparse={(item) => rereadFile(assistant, item)}
      onMerge={(items) => mergeFiles(assistant, items)}
      onSplit={(item, mode, chosen) => splitFile(assistant, item, mode, chosen)}
    />
  );
}

function ReportCard({ report }: { report: FileReport }) {
  const assistant = useAssistant();
  const { conversation, view } = assistant;
  // There is an entry even for a forgotten file, since the fallback makes one from the report.
  // Rereading is offered below only if that entry still has its file.
  const [entry] = useEntries([report]);
  // Messages are searched in order and the last match wins, so a file that was sent twice is shown
  // as it was sent most recently.
  const sent = usePart(conversation, ({ messages }): SentFile | undefined =>
    messages
      .flatMap(({ files = [] }) => files)
      .filter((file) => isReportOf(report, file))
      .at(-1),
  );
  const isPdf = report.kind === "pdf";
  // A PDF is previewed by the picture of its first page, so it needs the thumbnail. Other kinds
  // prefer the original and make do with the thumbnail. With neither there is no preview to press.
  const canPreview = isPdf ? sent?.thumb : (sent?.original ?? sent?.thumb);
  const preview = () =>
    view.set({
      preview: { title: report.name, src: sent?.thumb, ...(isPdf ? { isFirstPage: true } : { file: sent?.original }) },
    });
  return (
    <FileReportCard
      report={report}
      entry={entry}
      thumb={sent?.thumb}
      onPreview={canPreview ? preview : undefined}
      onReparse={entry?.file && ((item) => rereadFile(assistant, item))}
    />
  );
}

function DraftCard({ messageId, draft }: { messageId: string; draft: OrderDraft }) {
  const assistant = useAssistant();
  const { conversation } = assistant;
  const { customers, products, toast } = useApp();
  // Settles a price gap in the messages, then reads this message's draft back from the state, so
  // the change must already be stored when changeMessages returns.
  const change: typeof conversation.changeMessages = (settleGap) => {
    conversation.changeMessages(settleGap);
    const changed = conversation.state.messages.find(({ id }) => id === messageId)?.answer?.orderDraft;
    // The remembered draft is replaced only if it is the very object this card was drawn with. If
    // the conversation has since remembered another draft, settling a gap here leaves that one
    // alone.
    const { current: memory } = conversation.memory;
    // What is said next corrects the order as it stands by now.
    if (changed && memory.lastOrderDraft === draft) memory.lastOrderDraft = changed;
  };
  const takeCandidate = (gap: PriceGap, { id }: PriceGapCandidate) => {
    // The candidate gives only an id, and the product is looked up at the moment of the press. If
    // it has gone by then, the user is told and the messages stay unchanged.
    const product = products.find((each) => each.id === id);
    if (!product) return toast("这个货品已不在档案里，请刷新后再试", "error");
    change((messages) => applyGapCandidate(messages, messageId, gap.key, product, customers));
  };
  const createPrice = (gap: PriceGap) => {
    const { product, told } = createPriceFromGap(gap);
    // The draft is published inside the callback passed to bringToPage, and the callback returns
    // whether it was taken, so the message and the result agree.
    return bringToPage(assistant, { page: "products" }, async () => {
      const isTaken = await publishProductDraft(product);
      toast(isTaken ? told : NOT_TAKEN, isTaken ? "info" : "error");
      return isTaken;
    });
  };
  return (
    <OrderDraftCard
      key={draft.id}
      draft={draft}
      onUse={(used) => bringOrderDraft(assistant, used)}
      onDismiss={() => conversation.changeAnswer(messageId, { orderDraft: undefined })}
      onCreatePrice={createPrice}
      onUseCandidate={takeCandidate}
      onSkipGap={(gap) => change((messages) => skipPriceGap(messages, messageId, gap.key))}
    />
  );
}
