/*
 * Lists the drafts a task has made, each with its approval state and the buttons that state leaves
 * open. The list decides which rows may have buttons at all, leaving out drafts already asked
 * about elsewhere in the turn. Each row then works out its approval and from that its button,
 * texts and colours. Nothing is stored here: presses go to the handlers passed in from above,
 * together with the whole draft.
 */
import { toDraftKind } from "../../../cloud/ai/draftFields";
import type { HarnessDraft } from "../../../cloud/ai/harnessAnswers";
import type { ApprovalMode } from "../../../cloud/ai/harnessStatus";
import type { DraftKind } from "../../../core/pageTitles";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Icon, type IconName } from "../../../ui/icons/Icon";
import { Slip } from "../../slips/Slip";
import { approvalOf, approvalText, isApproved, isSaved } from "../blocks/approval";
import { renderBlockTitle } from "../blocks/BlockTitle";
import type { DraftHandlers } from "../blocks/ConfirmBlock";
import { missingText, redlineText } from "../blocks/confirmation";
import { draftPress } from "./draftPress";

interface DraftListProps extends DraftHandlers {
  drafts: readonly HarnessDraft[];
  /** Those that a card above asks about: their buttons are there, behind what it demands. */
  confirmed: ReadonlySet<string>;
  approvalMode: ApprovalMode;
}

/**
 * Typed by `DraftKind`, so a new kind does not compile until it has an icon.
 */
const ICONS: Readonly<Record<DraftKind, IconName>> = {
  order: "order",
  quote: "quote",
  expense: "money",
  product: "box",
  customer: "user",
};

/** The records that a task has prepared. */
export function DraftList({ drafts, confirmed, approvalMode, ...handlers }: DraftListProps) {
  if (drafts.length === 0) return null;
  return (
    <Slip>
      {renderBlockTitle(drafts.length > 1 ? `已拟好 ${drafts.length} 张草稿` : "已拟好草稿")}
      <ul className="steps">
        {drafts.map((draft, index) => (
          <DraftRow
            key={index}
            draft={draft}
            approvalMode={approvalMode}
            hasButtons={!confirmed.has(draft.id)}
            {...handlers}
          />
        ))}
      </ul>
    </Slip>
  );
}

interface DraftRowProps extends Omit<DraftListProps, "drafts" | "confirmed"> {
  draft: HarnessDraft;
  /**
   * False when a confirm block holds this draft's id, which keeps the same action from being
   * offered twice.
   */
  hasButtons: boolean;
}

function DraftRow({ draft, approvalMode, hasButtons: isFree, ...on }: DraftRowProps) {
  const { type, title, summary, note, redline } = draft;
  const approval = approvalOf(draft, approvalMode);
  // A saved draft has nothing left to press, so its buttons go even where no card has claimed
  // them.
  const hasButtons = isFree && !isSaved(approval);
  // While a decision is pending, the label says who is waited for. The button is also disabled
  // when fields are missing or approval is not given, whatever its label says.
  const { label, isDisabled } = draftPress(draft, approval);
  const missing = missingText(draft);
  // Refreshing and withdrawing are offered only for a pending draft with buttons and no redline; a
  // redline leaves handing over to a person as the only button.
  const isPending = approval?.status === "pending";
  return (
    <li>
      <Icon name={ICONS[toDraftKind(type)]} size={14} />
      <b>{title || "未命名草稿"}</b>
      {hasButtons && redline && (
        <Button small onClick={onFirstPress(() => on.onManual?.(draft))}>
          转人工处理
        </Button>
      )}
      {hasButtons && !redline && (
        <Button small kind="quick" disabled={isDisabled} onClick={onFirstPress(() => on.onDraft?.(draft))}>
          {label}
        </Button>
      )}
      {summary && <small>{summary}</small>}
      {approval && (
        <small className={isApproved(approval) || isSaved(approval) ? "ok" : "warn"}>
          {approvalText(approval)}
          {isPending && hasButtons && !redline && (
            <>
              <Button kind="link" onClick={() => on.onRefreshApproval?.(draft)}>
                刷新审批状态
              </Button>
              {" · "}
              <Button kind="link" onClick={onFirstPress(() => on.onCancel?.(draft))}>
                撤回
              </Button>
            </>
          )}
        </small>
      )}
      {missing && <small className="bad">{missing}</small>}
      {redline && <small className="bad">{redlineText(redline.text)}</small>}
      {note && <small>{note}</small>}
    </li>
  );
}
