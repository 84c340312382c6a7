import { useState } from "react";
import { checkReview, editRow, type ReviewCheck, startReview } from "../review/review";
import type { ReviewInput, ReviewState, WorkItemRow } from "../review/reviewState";

/** What the parts of the review card share. */
export interface Reviewing {
  input: ReviewInput;
  state: ReviewState;
  check: ReviewCheck;
  /** Answers that the documents themselves gave, by the question's id. */
  automatic: ReviewState["answers"];
  change: (step: (state: ReviewState) => ReviewState) => void;
  edit: (rowId: string, edit: (row: WorkItemRow) => WorkItemRow) => void;
}

function begin(input: ReviewInput) {
  const state = startReview(input);
  return { result: input.result, automatic: state.answers, state };
}

/** The review of a run's result. Another run makes another result, and the review starts over. */
export function useReview(input: ReviewInput, onChange: () => void): Reviewing {
  const [kept, setKept] = useState(() => begin(input));
  const isCurrent = kept.result === input.result;
  const { state, automatic } = isCurrent ? kept : begin(input);
  if (!isCurrent) setKept({ result: input.result, automatic, state });
  const change: Reviewing["change"] = (step) => {
    setKept((current) => ({ ...current, state: step(current.state) }));
    onChange();
  };
  return {
    input,
    state,
    automatic,
    check: checkReview(input, state),
    change,
    edit: (rowId, edit) => change((current) => editRow(current, rowId, edit)),
  };
}
