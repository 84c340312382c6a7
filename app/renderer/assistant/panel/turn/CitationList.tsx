/*
 * Shows the sources of an answer as chips, a few at first and the rest on request. A chip that
 * leads somewhere is a button that passes its citation to the caller; the others are plain text
 * with the same title.
 */
import { useState } from "react";
import type { Citation } from "../../../cloud/ai/harnessAnswers";
import { actionsFromCitation } from "../../tasks/citations";
import { citationKindLabel, citationLabel, citationTitle } from "./citationTexts";

interface CitationListProps {
  citations: readonly Citation[];
  question: string;
  onJump: (citation: Citation) => void;
}

const CITATION_CHIPS_SHOWN = 4;

/**
 * Knowledge base citations count as openable by either of two fields. Others need at least one
 * action that can be derived from the citation and the question.
 */
const leadsSomewhere = (citation: Citation, question: string) =>
  citation.kind === "kb" || citation.type === "kb" || actionsFromCitation(citation, question).length > 0;

/** The sources of an answer; those that can be opened are buttons. */
export function CitationList({ citations: all, question, onJump }: CitationListProps) {
  const [showsAll, setShowsAll] = useState(false);
  // Citations without a label are dropped before counting, so the number of hidden ones promises
  // only chips that can be drawn.
  const citations = all.filter(citationLabel);
  if (citations.length === 0) return null;
  const shown = showsAll ? citations : citations.slice(0, CITATION_CHIPS_SHOWN);
  // With seven labelled citations four are shown and the last chip reads +3. Pressing it shows all
  // seven, the rest becomes 0 and that chip disappears.
  const rest = citations.length - shown.length;
  return (
    <div className="sources" role="group" aria-label="回答来源">
      {shown.map((citation, index) => {
        const text = (
          <>
            <span className="muted">{citationKindLabel(citation)}</span>
            <span className="ellipsis">{citationLabel(citation)}</span>
          </>
        );
        const title = citationTitle(citation);
        return leadsSomewhere(citation, question) ? (
          <button key={index} type="button" className="chip" title={title} onClick={() => onJump(citation)}>
            {text}
          </button>
        ) : (
          <span key={index} className="chip" title={title}>
            {text}
          </span>
        );
      })}
      {rest > 0 && (
        <button type="button" className="chip" title={`还有 ${rest} 条来源`} onClick={() => setShowsAll(true)}>
          +{rest}
        </button>
      )}
    </div>
  );
}
