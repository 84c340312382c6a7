import type { DraftApproval } from "../../../cloud/ai/harnessAnswers";
import { Icon } from "../../../ui/icons/Icon";
import { approvalLabel, isApproved } from "./approval";

/** How the owner has decided, or that the draft waits for it. */
export const ApprovalLine = ({ approval }: { approval: DraftApproval }) => (
  <p className={isApproved(approval) ? "verdict" : "verdict warn"}>
    <Icon name={isApproved(approval) ? "check" : "clock"} size={14} />
    <span>
      审批：{approvalLabel(approval)}
      {approval.status === "pending" && "（店主批准后才能带入）"}
    </span>
  </p>
);
