import { useAssistant } from "../assistant";
import { focusInput } from "../foot/focusInput";
import { usePart } from "../store";
import { isFilledInFirst } from "../suggestions";

/** A question to press. One about figures goes into the empty input first: its period or amount may have to be changed. */
export function QuestionChip({ question }: { question: string }) {
  const { conversation, sender } = useAssistant();
  const isBusy = usePart(conversation, ({ work }) => work !== null);
  const isFilledIn = usePart(conversation, ({ input }) => input.trim() === "") && isFilledInFirst(question);
  const press = () => {
    if (!isFilledIn) return void sender.ask(question);
    conversation.set({ input: question });
    focusInput();
  };
  const title = isFilledIn ? "先填入输入框，可改时间/金额条件后再发送" : question;
  return (
    <button type="button" className="chip" title={title} disabled={isBusy} onClick={press}>
      <span>{question}</span>
    </button>
  );
}
