import type { DraftApproval } from "../../../cloud/ai/harnessAnswers";
import { Icon } from "../../../ui/icons/Icon";
import { approvalText, isApproved, isSaved } from "./approval";

/** How the owner has decided, or that the draft waits for it. */
export function ApprovalLine({ approval }: { approval: DraftApproval }) {
  const isSettled = isApproved(approval) || isSaved(approval);
  return (
    <p className={isSettled ? "verdict" : "verdict warn"}>
      <Icon name={isSettled ? "check" : "clock"} size={14} />
      <span>{approvalText(approval)}</span>
    </p>
  );
}
