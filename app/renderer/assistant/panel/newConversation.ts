import { needsOwner } from "../../cloud/ai/keptDrafts";
import type { WritePlanView } from "../answers/planRecords";
import type { Assistant } from "./assistant";
import { isDraftBooked } from "./cards/useDraftBooking";
import type { ConversationState } from "./conversation";
import { isDraftSettled } from "./drafts/settledDrafts";
import { focusInput } from "./foot/focusInput";
import type { AssistantMessage } from "./message";

const isToBook = (draft: { id: string } | undefined) => !!draft && !isDraftBooked(draft.id);
const isOpenPlan = ({ generated, drafts = [] }: WritePlanView) =>
  !generated || drafts.some(({ status }) => status === "ready");

const isToTake = (draft: object | undefined) => !!draft && !isDraftSettled(draft);

/** Whether the later one is what an order was corrected to, and no order of somebody else. What a file asks for is read anew. */
const replaces = ({ answer: later }: AssistantMessage, { answer }: AssistantMessage) =>
  later?.orderDraft?.id === answer?.orderDraft?.id || Boolean(later?.fileReport && answer?.fileReport);

/** The messages whose orders can be taken over: an older draft gives way to what it was corrected to. */
export function openOrderDrafts(messages: readonly AssistantMessage[]): ReadonlySet<AssistantMessage> {
  const drafted = messages.filter(({ answer }) => answer?.orderDraft);
  return new Set(drafted.filter((one, place) => !drafted.slice(place + 1).some((later) => replaces(later, one))));
}

/** Whether there is something in them that the user may still take or fill in. */
export function holdDrafts(messages: readonly AssistantMessage[]): boolean {
  const open = openOrderDrafts(messages);
  return messages.some((message) => {
    const { answer, importPreview, harness } = message;
    const canOrder = open.has(message) || !!answer?.fileReports?.length;
    return (
      isToTake(answer?.quoteDraft) ||
      (canOrder && isToTake(answer?.orderDraft)) ||
      // Whoever has asked on has answered the form or left it.
      (message === messages.at(-1) && !!answer?.clarify) ||
      isToBook(answer?.expenseDraft) ||
      isToBook(answer?.paymentDraft) ||
      (!!answer?.agent && isOpenPlan(answer.agent)) ||
      importPreview?.status === "preview" ||
      // What the owner decides about is offered again.
      (harness?.drafts ?? []).some((draft) => isToTake(draft) && !needsOwner(draft))
    );
  });
}

interface Loss {
  text: string;
  /** It cannot be had again. */
  isGrave: boolean;
}

/** What ends with the conversation and is stored nowhere; nothing when it may be ended without a question. */
export function whatIsLost({ messages, attachments, input, work }: ConversationState): Loss[] {
  const files = attachments.length;
  const losses: (Loss | false)[] = [
    holdDrafts(messages) && {
      text: "当前还有没带入页面 / 没确认的草稿，开新对话会丢掉它。",
      isGrave: true,
    },
    files > 0 && { text: `开新对话会丢掉这 ${files} 个未发送附件。`, isGrave: true },
    input.trim() !== "" && { text: "输入框里还有没发出去的文字，开新对话会清空它。", isGrave: true },
    work !== null && { text: "Wrenna还在回答上一条，开新对话会中止这次回答。", isGrave: false },
  ];
  return losses.filter((loss) => loss !== false);
}

/** Begins a new conversation, whatever the old one holds. */
export function restart({ app, conversation, history, service, view }: Assistant): void {
  view.set({ isRestartAsked: false });
  if (!conversation.restart()) {
    app().toast("正在写入账本，写完再开新对话", "info");
    return;
  }
  // Whoever begins anew is not offered what they have just left.
  history.forget();
  service.set({ lastSession: null });
  focusInput();
}

/** "新对话": asks first when something would be lost. */
export function beginAnew(assistant: Assistant): void {
  const { state } = assistant.conversation;
  if (!state.work?.isWriting && whatIsLost(state).length > 0) assistant.view.set({ isRestartAsked: true });
  else restart(assistant);
}
