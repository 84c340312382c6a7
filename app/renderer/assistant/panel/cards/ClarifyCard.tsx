import { useId, useState } from "react";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import type { KnowledgeReply } from "../../answers/askOptions";
import type { AssistantReply } from "../../answers/assistantReply";
import { Slip } from "../../slips/Slip";

type Clarify = NonNullable<AssistantReply["clarify"]>;

interface ClarifyCardProps {
  clarify: Clarify;
  /** Gets the answers as a sentence to send, and as they go back with it. */
  onSubmit: (answer: string, reply: KnowledgeReply) => void;
}

/** The answers in one sentence: "大概要多少张：50~200 张；用什么纸：不确定". */
export const clarifyAnswer = (questions: Clarify["questions"], answers: readonly string[]) =>
  questions.map(({ text }, index) => `${text.replace(/[？?]\s*$/, "")}：${answers[index]}`).join("；");

/** What has to be known before a question can be answered, each to be chosen from a few words. */
export function ClarifyCard({ clarify, onSubmit }: ClarifyCardProps) {
  const { intro, questions, state, question } = clarify;
  const group = useId();
  /** The chosen option of each question, by their places. */
  const [picked, setPicked] = useState<Readonly<Record<number, number>>>({});
  const answers = questions.map(({ options }, index) => options[picked[index] ?? -1] ?? "");
  const isComplete = answers.every(Boolean);

  const submit = () =>
    onSubmit(clarifyAnswer(questions, answers), {
      state,
      picks: questions.map(({ id }, index) => ({ id, answer: answers[index] ?? "" })),
      question,
    });

  return (
    <Slip>
      {intro && <p className="slip-note">{intro}</p>}
      {questions.map(({ text, options }, index) => (
        <fieldset key={index} className="slip-part">
          <legend>{text}</legend>
          <div className="picks">
            {options.map((option, place) => (
              <label key={place}>
                <input
                  type="radio"
                  name={`${group}${index}`}
                  checked={picked[index] === place}
                  onChange={() => setPicked({ ...picked, [index]: place })}
                />
                {option}
              </label>
            ))}
          </div>
        </fieldset>
      ))}
      <div className="slip-foot">
        <Button kind="primary" icon="check" disabled={!isComplete} onClick={onFirstPress(submit)}>
          {isComplete ? "提交，给我估算" : "请把上面的选项都选完"}
        </Button>
      </div>
    </Slip>
  );
}
