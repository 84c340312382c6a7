/*
 * Asks before the conversation starts over and lists what its present state would lose, grave
 * losses in bold. Confirming hands the assistant to `restart`; cancelling only lowers the flag
 * that opened the dialog.
 */
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { useAssistant } from "../assistant";
import { restart, whatIsLost } from "../newConversation";

export function NewConversationDialog() {
  const assistant = useAssistant();
  const message = (
    <>
      <p>这次聊的内容会清掉，Wrenna会从开场白重新开始。</p>
      {whatIsLost(assistant.conversation.state).map(({ text, isGrave }) => (
        <p key={text}>{isGrave ? <b>{text}</b> : text}</p>
      ))}
      <p>已经保存的账目、客户档案，以及已经带入开单 / 报价页的草稿不受影响。</p>
    </>
  );
  return (
    <ConfirmDialog
      title="开新对话？"
      confirmText="开新对话"
      message={message}
      onConfirm={() => restart(assistant)}
      onCancel={() => assistant.view.set({ isRestartAsked: false })}
    />
  );
}
