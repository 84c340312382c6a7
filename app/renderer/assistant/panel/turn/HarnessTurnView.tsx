import type { Citation, ClarifyAnswer, HarnessArtifact } from "../../../cloud/ai/harnessAnswers";
import type { ApprovalMode } from "../../../cloud/ai/harnessStatus";
import { Slip } from "../../slips/Slip";
import type { HarnessTurn } from "../../tasks/turn";
import { AnswerBlocks } from "../blocks/AnswerBlocks";
import type { DraftHandlers } from "../blocks/ConfirmBlock";
import { ArtifactList } from "./ArtifactList";
import { CitationList } from "./CitationList";
import { ClarifyForm } from "./ClarifyForm";
import { DraftList } from "./DraftList";
import { HarnessFeedback } from "./HarnessFeedback";
import { HarnessTaskList } from "./HarnessTaskList";
import { TraceList } from "./TraceList";
import { TurnEnd, type TurnEndHandlers } from "./TurnEnd";
import "./turn.css";

interface HarnessTurnViewProps extends DraftHandlers, TurnEndHandlers {
  turn: HarnessTurn;
  /** The assistant is at work on something. */
  busy: boolean;
  approvalMode: ApprovalMode;
  onDownload: (artifact: HarnessArtifact) => void;
  /** Gets what the answer put there: whoever runs it checks it first. */
  onAction: (action: unknown) => void;
  onCitation: (citation: Citation) => void;
  /** Answering "refill" says that the service did not take the form, which then comes back as it was filled in. */
  onClarify: (turn: HarnessTurn, answer: ClarifyAnswer) => unknown;
}

/** A task on the service, from its first step to whatever it has made. Nothing of it acts by itself. */
export function HarnessTurnView({ turn, busy, approvalMode, ...on }: HarnessTurnViewProps) {
  const { live, question, plan, clarify, trace, blocks, drafts, artifacts, result, streamText } = turn;
  const confirmed = new Set(blocks.map((block) => (block.kind === "confirm" && block.draftId) || ""));
  const hasSteps = trace.length > 0 || !!plan?.steps.length;
  const download = (artifactId: string) => {
    const artifact = artifacts.find(({ id }) => id === artifactId);
    if (artifact) on.onDownload(artifact);
  };
  return (
    <div className={live ? "task-turn live" : "task-turn"}>
      {live && <Progress turn={turn} />}
      {/* Where no result takes its place, it stays: the user may have stopped the task because it was enough. */}
      {streamText && <p className="streamed">{streamText}</p>}
      {hasSteps && (
        <Slip>
          {plan && <HarnessTaskList plan={plan} />}
          <TraceList trace={trace} live={live} />
        </Slip>
      )}
      {clarify && (
        <ClarifyForm
          key={clarify.clarifyId}
          request={clarify}
          disabled={busy || live}
          onSubmit={(answer) => on.onClarify(turn, answer)}
        />
      )}
      <AnswerBlocks
        blocks={blocks}
        drafts={drafts}
        approvalMode={approvalMode}
        onAction={on.onAction}
        onDownload={download}
        onDraft={on.onDraft}
        onManual={on.onManual}
        onCancel={on.onCancel}
        onRefreshApproval={on.onRefreshApproval}
      />
      {result && <CitationList citations={result.citations} question={question} onJump={on.onCitation} />}
      <DraftList
        drafts={drafts}
        confirmed={confirmed}
        approvalMode={approvalMode}
        onDraft={on.onDraft}
        onManual={on.onManual}
        onCancel={on.onCancel}
        onRefreshApproval={on.onRefreshApproval}
      />
      <ArtifactList artifacts={artifacts} onDownload={on.onDownload} />
      <TurnEnd
        turn={turn}
        busy={busy}
        onResume={on.onResume}
        onRegenerate={on.onRegenerate}
        onEditResend={on.onEditResend}
      />
      <HarnessFeedback turn={turn} />
    </div>
  );
}

const Progress = ({ turn: { phase, notices } }: { turn: HarnessTurn }) => (
  <>
    <p className="at-work" role="status">
      <i>
        <b />
      </i>
      {phase || "正在思考…"}
    </p>
    {notices.length > 0 && <p className="slip-note">{notices.join("；")}</p>}
  </>
);
