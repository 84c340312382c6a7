/*
 * Connects the view of a service task to the parts of the assistant that act on it: drafts, tasks,
 * the sender and the service. The view only reports what was pressed, and the handlers here add
 * the question and trace id of the turn where the action needs them. Whether work is running and
 * the approval mode are followed as state, while the receipt rate is read at the moment of the
 * press.
 */
import type { HarnessTurn } from "../../tasks/turn";
import { runTaskAction } from "../actions/runTaskAction";
import { useAssistant } from "../assistant";
import { focusInput } from "../foot/focusInput";
import { openCitation } from "../service/knowledge";
import { usePart } from "../store";
import { HarnessTurnView } from "../turn/HarnessTurnView";

/** A task of the service, with everything that can be pressed in it. */
export function TaskTurn({ turn }: { turn: HarnessTurn }) {
  const assistant = useAssistant();
  const { conversation, service, tasks, drafts, sender } = assistant;
  const isBusy = usePart(conversation, (state) => state.work !== null);
  const approvalMode = usePart(service, (state) => state.approvalMode);
  const { question, traceId } = turn;
  return (
    <HarnessTurnView
      turn={turn}
      busy={isBusy}
      approvalMode={approvalMode}
      onDraft={(draft) => drafts.confirm(draft, traceId)}
      onManual={(draft) => drafts.handToManual(draft, traceId)}
      onCancel={(draft) => drafts.cancel(draft, traceId)}
      onRefreshApproval={drafts.refreshApproval}
      onDownload={drafts.download}
      onAction={(action) =>
        runTaskAction(assistant, action, { question, traceId, receiptRate: service.state.receiptRate })
      }
      onCitation={(citation) => openCitation(assistant, service, citation, { question, traceId })}
      onClarify={tasks.answerForm}
      onResume={tasks.goOn}
      onRegenerate={sender.askAgain}
      onEditResend={(text) => {
        // Text already typed is kept below the question brought back: "b" in the input and "a" to
        // edit give "a", a line break, then "b". An input of only spaces is replaced.
        const { input } = conversation.state;
        conversation.set({ input: input.trim() ? `${text}\n${input}` : text });
        focusInput();
      }}
    />
  );
}
