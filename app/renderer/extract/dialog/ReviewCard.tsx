/*
 * Puts together the view in which a read result is checked and turned into a draft. useReview
 * holds the working state, and the parts below receive it as `reviewing`, read its checks and send
 * their changes back through it. The card itself keeps just two view switches, detailed and
 * source, which have no effect on the draft. Signing off runs finishReview on the current state
 * and passes the draft to the parent.
 */
import { type ReactNode, useState } from "react";
import type { PriceBook } from "../../core/pricing/priceBook";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Icon } from "../../ui/icons/Icon";
import type { OrderDraft } from "../drafts/orderDraft";
import { finishReview, mergeRows, settleConflict } from "../review/review";
import type { ExtractRunResult } from "../session/extractState";
import { ReviewFields } from "./ReviewFields";
import { ReviewFindings } from "./ReviewFindings";
import { ReviewHead } from "./ReviewHead";
import { ReviewLines } from "./ReviewLines";
import { ReviewQuestions } from "./ReviewQuestions";
import { ReviewSignOff } from "./ReviewSignOff";
import { sourceText } from "./reviewTexts";
import { SourceView } from "./SourceView";
import { type Reviewing, useReview } from "./useReview";
import { WorkItemEditor } from "./WorkItemEditor";

interface ReviewCardProps {
  result: ExtractRunResult;
  /** The order note. */
  note: string;
  priceBook: PriceBook | null;
  /** Some files are being read again: what comes out takes the place of this. */
  isBusy: boolean;
  /** The user has begun to check. */
  onChange: () => void;
  onUse: (draft: OrderDraft, checked: { correctedFields: number }) => void;
  /** "换一份文件" */
  onRetry: () => void;
  /** Stands above it, and scrolls away with it. */
  children: ReactNode;
}

/** What was read, to be checked and mended before it becomes an order. Nothing here writes to the ledger. */
export function ReviewCard({ result, note, priceBook, isBusy, children, ...on }: ReviewCardProps) {
  const { customers, products, isOwner, can } = useApp();
  // Both the owner role and the permission are needed. The flag goes into the review, and the
  // findings show cost and margin when the review's check carries a profit.
  const showProfit = isOwner && can("viewProfit");
  const reviewing = useReview({ result, note, customers, products, priceBook, showProfit }, on.onChange);
  const [isDetailed, setDetailed] = useState(false);
  const [showsSource, setShowsSource] = useState(true);
  const { input, state } = reviewing;
  const hasSource = result.textPreview !== "" || result.imageUrl !== "";
  // The source stands beside the lines when the view is detailed, there is a text or picture to
  // show, and the user has not folded it away. That last choice is kept while the short view is
  // on, so it holds again on return.
  const isCompared = isDetailed && hasSource && showsSource;

  // The draft is made at the moment of use from the state as it then stands, together with the
  // number of corrected fields, which the parent passes on to the session.
  const use = () => {
    const { draft, correctedFields } = finishReview(input, state);
    on.onUse(draft, { correctedFields });
  };

  // While files are read again, `inert` shuts the fields and lines against clicks and keys, since
  // edits there would be lost with the old result. The children stay outside that area, so a
  // cancel button among them still works.
  return (
    <section className="review">
      <div className="middle">
        {children}
        <ReviewHead reviewing={reviewing} isDetailed={isDetailed} onDetailed={setDetailed} />
        {isDetailed && (
          <p className="muted">
            {sourceText(result)}{" "}
            {hasSource && (
              <Button kind="link" onClick={() => setShowsSource(!showsSource)}>
                {showsSource ? "收起原文" : "对照原文"}
              </Button>
            )}
          </p>
        )}
        <div className={isCompared ? "compared" : undefined} inert={isBusy}>
          {isCompared && <SourceView result={result} />}
          <Work reviewing={reviewing} isDetailed={isDetailed} onDetailed={setDetailed} />
        </div>
      </div>
      <ReviewSignOff reviewing={reviewing} isBusy={isBusy} onUse={use} onRetry={on.onRetry} />
    </section>
  );
}

interface WorkProps {
  reviewing: Reviewing;
  isDetailed: boolean;
  onDetailed: (isDetailed: boolean) => void;
}

/**
 * The questions are keyed by the view, so switching it mounts them anew and forgets which ones
 * were being typed; an answered question then leaves the short view. The editors are keyed by row
 * id, not position, so that an editor stays with its row when merging removes another.
 */
const Work = ({ reviewing, isDetailed, onDetailed }: WorkProps) => (
  <div className="work">
    <ReviewQuestions key={String(isDetailed)} reviewing={reviewing} isDetailed={isDetailed} />
    <ReviewFields reviewing={reviewing} isDetailed={isDetailed} />
    {isDetailed ? (
      reviewing.state.rows.map((row, index) => (
        <WorkItemEditor key={row.id} row={row} index={index} reviewing={reviewing} />
      ))
    ) : (
      <>
        <ReviewLines reviewing={reviewing} />
        <p>
          <Button kind="link" onClick={() => onDetailed(true)}>
            展开明细（源文件页范围 / 定价方式 / 分组模板）
          </Button>
        </p>
      </>
    )}
    <MergeQuestion reviewing={reviewing} />
    <ConflictQuestions reviewing={reviewing} />
    <ReviewFindings reviewing={reviewing} isDetailed={isDetailed} />
  </div>
);

/** Lines that are the same goods may become one. */
function MergeQuestion({ reviewing: { check, change } }: { reviewing: Reviewing }) {
  // Merging takes two clicks, because it adds quantities together and changes the number of lines.
  const [isAsking, setAsking] = useState(false);
  if (check.mergeableGroups === 0) return null;
  const merge = () => {
    setAsking(false);
    // mergeRows is passed as a step on the review state, not called here, so it works on the state
    // that `change` hands to it.
    change(mergeRows);
  };
  return (
    <div className="ask">
      <Icon name="layers" size={15} />
      <b>{`有${check.mergeableGroups}组相同分组 + 规格的工作项，可以合并（数量相加），需要你确认：`}</b>
      {isAsking ? (
        <>
          <Button small kind="primary" onClick={merge}>
            确认合并
          </Button>
          <Button small onClick={() => setAsking(false)}>
            取消
          </Button>
        </>
      ) : (
        <Button small onClick={() => setAsking(true)}>
          合并相同规格…
        </Button>
      )}
    </div>
  );
}

/**
 * A conflict is a point on which the note and the files disagree. It is settled for one side by a
 * step on the state, and the buttons stay as long as the check still lists the conflict as open.
 */
const ConflictQuestions = ({ reviewing: { check, change } }: { reviewing: Reviewing }) =>
  check.openConflicts.map((conflict) => (
    <div key={conflict.id} className="ask">
      <Icon name="warn" size={15} />
      <b>{conflict.message}</b>
      <Button small onClick={() => change((state) => settleConflict(state, conflict, "note"))}>
        按说明
      </Button>
      <Button small onClick={() => change((state) => settleConflict(state, conflict, "file"))}>
        按文件
      </Button>
    </div>
  ));
