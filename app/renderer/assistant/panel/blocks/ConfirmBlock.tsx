/*
 * Draws the card on which the user checks a proposed change before it goes into its page.
 * readConfirmation turns block, draft and approval into what the card asks for, and phase follows
 * the presses from then on. The handlers passed in do the work; the card learns from their answer
 * whether the draft arrived. A draft whose approval says it is saved, or that has an approval but
 * lies elsewhere, gets a card without buttons.
 */
import { useState } from "react";
import type { AnswerBlock } from "../../../cloud/ai/answerBlocks";
import type { HarnessDraft } from "../../../cloud/ai/harnessAnswers";
import type { ApprovalMode } from "../../../cloud/ai/harnessStatus";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Tag } from "../../../ui/Tag";
import { Slip } from "../../slips/Slip";
import { Verdict } from "../../slips/Verdict";
import { ApprovalLine } from "./ApprovalLine";
import { approvalOf, isSaved } from "./approval";
import { renderBlockTitle } from "./BlockTitle";
import { isChecked, missingText, readConfirmation, redlineText } from "./confirmation";
import { DiffRows } from "./DiffBlock";

/** Takes a draft into its page. Answering false says that it did not get there: the card can be used again. */
export type HandOver = (draft: HarnessDraft) => unknown;

export interface DraftHandlers {
  onDraft?: HandOver;
  onManual?: HandOver;
  onCancel?: (draft: HarnessDraft) => void;
  onRefreshApproval?: (draft: HarnessDraft) => void;
}

interface ConfirmBlockProps extends DraftHandlers {
  block: AnswerBlock<"confirm">;
  /** The one that the card is about, when the answer has it. */
  draft?: HarnessDraft;
  approvalMode: ApprovalMode;
}

/**
 * A press goes from idle to acting, then to done, or back to idle if the handler failed.
 * Cancelling is possible from idle alone and is final, as it turns the other buttons off too.
 */
type Phase = "idle" | "acting" | "done" | "cancelled";

/** The one card of an answer that leads to a record, and only by the user's press. */
export function ConfirmBlock({ block, draft, approvalMode, ...on }: ConfirmBlockProps) {
  const [phase, setPhase] = useState<Phase>("idle");
  const [typed, setTyped] = useState("");
  const [isTicked, setTicked] = useState(false);
  const approval = approvalOf(draft, approvalMode);
  // The check is "type" for a typed word, "tick" for a box, or "none" for a mere note; isChecked
  // later holds it against typed and isTicked.
  const { isManual, redline, check, isWaiting, isBlocked, tag } = readConfirmation(block, draft, approval);
  const { title, summary, fields, note, confirmLabel, cancelLabel } = block;
  // Emptied or left, the page has lost the draft: it can be taken in again until it is saved.
  const isOver = phase !== "idle" && (phase !== "done" || isManual);
  // This return must stay below the useState calls, since React needs the same hooks on each draw.
  if (approval && (isSaved(approval) || draft?.isElsewhere)) {
    // Pending or approved, the draft can still be taken in on the computer that submitted it. For
    // a rejected, revoked, expired or saved one that advice would be wrong.
    const isOpen = approval.status === "pending" || approval.status === "approved";
    return (
      <Slip state="over">
        {renderBlockTitle(title)}
        {summary && <p>{summary}</p>}
        {fields.length > 0 && <DiffRows fields={fields} />}
        <ApprovalLine approval={approval} />
        {isOpen && <p className="slip-note">草稿在提交时用的那台电脑上，批准后到那里带入，不用再提交一次。</p>}
      </Slip>
    );
  }
  // This text only tells what is missing. Whether the button works hangs on isBlocked, isOver and
  // the check.
  const lacks = draft && !isManual && missingText(draft);

  const handOver = async (hand: HandOver | undefined) => {
    if (!draft) return;
    // Set before the wait, so that isOver turns the buttons off while the handler runs.
    setPhase("acting");
    // Starting from a resolved promise lets a handler answer plainly or with a promise, and turns
    // a throw or a rejection into false.
    const answer = await Promise.resolve(draft)
      .then(hand)
      .catch(() => false);
    // Only false itself means failure: a handler that returns nothing counts as having delivered
    // the draft, and the card says so.
    setPhase(answer === false ? "idle" : "done");
  };

  // A card without its draft can be cancelled as well; then nobody is told and only the card
  // changes.
  const cancel = () => {
    setPhase("cancelled");
    if (draft) on.onCancel?.(draft);
  };

  // The stop state goes first, so a card for manual handling keeps it even when it is over. After
  // "done" an ordinary card is not over, and its main button works again.
  return (
    <Slip state={(isManual && "stop") || (isOver && "over") || undefined}>
      {renderBlockTitle(title, tag && <Tag tone={tag.tone}>{tag.text}</Tag>)}
      {summary && <p>{summary}</p>}
      {fields.length > 0 && <DiffRows fields={fields} />}
      {approval && <ApprovalLine approval={approval} />}
      {isManual && <Verdict tone="bad">{redlineText(redline)}</Verdict>}
      {!isManual && redline && <Verdict tone="warn">{redline}</Verdict>}
      {lacks && <Verdict tone="bad">{lacks}</Verdict>}
      {!isManual && note && <p className="slip-note">{note}</p>}
      {!isManual && draft && check === "type" && (
        <label className="slip-part typed-check">
          高危操作：请输入「确认」二字后带入
          <input
            className="input"
            placeholder="输入 确认"
            aria-label="高危确认输入"
            value={typed}
            disabled={isOver || isWaiting}
            onChange={(event) => setTyped(event.target.value)}
          />
        </label>
      )}
      {!isManual && draft && check === "tick" && (
        <div className="slip-part">
          <label className="check">
            <input
              type="checkbox"
              checked={isTicked}
              disabled={isOver || isBlocked}
              onChange={(event) => setTicked(event.target.checked)}
            />
            我已核对以上字段，确认带入页面（保存前仍可修改）
          </label>
        </div>
      )}
      {!isManual && draft && check === "none" && (
        <p className="slip-note">这类修改不需要二次勾选；仍请先核对上方字段再带入。</p>
      )}
      {phase === "done" && (
        <p className="slip-note">
          {isManual ? "已打开对应页面，请在页面里手动处理。" : "已带入对应页面，保存后才会写入账本。"}
        </p>
      )}
      {phase === "cancelled" && <p className="slip-note">已取消，没有写入任何数据。</p>}
      <div className="slip-foot">
        {isManual ? (
          <Button kind="primary" disabled={!draft || isOver} onClick={() => handOver(on.onManual)}>
            {confirmLabel ?? "去页面手动处理"}
          </Button>
        ) : (
          <Button
            kind="primary"
            disabled={isBlocked || isOver || !isChecked(check, typed, isTicked)}
            onClick={onFirstPress(() => handOver(on.onDraft))}
          >
            {confirmLabel ?? "确认并带入"}
          </Button>
        )}
        {!isManual && draft && approval?.status === "pending" && (
          <Button disabled={isOver} onClick={() => on.onRefreshApproval?.(draft)}>
            刷新审批状态
          </Button>
        )}
        <Button kind="ghost" disabled={phase !== "idle"} onClick={cancel}>
          {cancelLabel ?? "取消"}
        </Button>
      </div>
    </Slip>
  );
}
