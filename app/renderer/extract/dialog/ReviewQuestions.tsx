/*
 * Asks what has to be settled before the order is made, by options to pick, a field for one's own
 * words, or both. Answers live in the review state under the question's id; the component itself
 * just remembers which questions were typed into. The short view hides a question once it is
 * answered by a pick, while the detailed view keeps them all.
 */
import { useState } from "react";
import { Icon } from "../../ui/icons/Icon";
import type { ExtractQuestion } from "../orderExtract";
import type { Reviewing } from "./useReview";

interface ReviewQuestionsProps {
  reviewing: Reviewing;
  isDetailed: boolean;
}

/** What the service wants to know before the order is made. The short view asks only what is still open. */
export function ReviewQuestions({ reviewing, isDetailed }: ReviewQuestionsProps) {
  const { input, state, change } = reviewing;
  // An answer in words of one's own is not done with its first letter.
  const [typedIds, setTypedIds] = useState<readonly string[]>([]);
  const { questions = [] } = input.result.mapped.extract;
  // An answer of nothing but spaces still counts as open.
  const isOpen = ({ id }: ExtractQuestion) => !state.answers[id]?.trim();
  // Without typedIds the question would vanish at the first letter and take the input field with
  // it.
  const shown = isDetailed ? questions : questions.filter((each) => isOpen(each) || typedIds.includes(each.id));
  if (shown.length === 0) return null;

  const answer = (id: string, text: string) =>
    change((current) => ({ ...current, answers: { ...current.answers, [id]: text } }));
  // Of 3 questions with 1 picked, the short view shows 2 and counts 2. After typing into one of
  // them it still shows 2 but counts 1. The detailed view counts all 3 throughout.
  const count = isDetailed ? questions.length : shown.filter(isOpen).length;
  return (
    <div className="ask questions">
      <Icon name="warn" size={15} />
      <b>{`开单前需要确认（${count}题）`}</b>
      {shown.map((question) => {
        const { id, options, allowCustom } = question;
        const given = state.answers[id] ?? "";
        // The answer is stored as the option's label, not its value, so a match with a label marks
        // it as picked. The free field then stays empty, and picking an option replaces typed
        // words.
        const isOffered = options.some(({ label }) => label === given);
        return (
          <fieldset key={id}>
            <legend>{question.question + (question.required ? "（必答）" : "")}</legend>
            <div className="picks">
              {options.map(({ value, label }) => (
                <label key={value}>
                  <input type="radio" name={id} checked={label === given} onChange={() => answer(id, label)} />
                  {label}
                </label>
              ))}
              {allowCustom && (
                <input
                  className="input small"
                  aria-label={`${question.question}：其他`}
                  placeholder="其他（自己填，会写进制作要求）"
                  value={isOffered ? "" : given}
                  onChange={(event) => {
                    // Noted once per question, along with the first answer, so that the question
                    // is still shown when the answer is no longer empty.
                    if (!typedIds.includes(id)) setTypedIds([...typedIds, id]);
                    answer(id, event.target.value);
                  }}
                />
              )}
            </div>
          </fieldset>
        );
      })}
      {isDetailed && <small>答案只写进制作要求；数量、单价和金额仍要按明细核对。</small>}
    </div>
  );
}
