import type { DraftApproval, HarnessDraft } from "../../../cloud/ai/harnessAnswers";
import type { ApprovalMode } from "../../../cloud/ai/harnessStatus";
import { labelOf } from "../../../core/vocabulary";

// The owner's decision about a draft, as the cards tell it.

/** Nothing where no decision is needed. A trial of the approvals holds nobody up. What is saved is saved in any case. */
export const approvalOf = (draft: HarnessDraft | undefined, mode: ApprovalMode): DraftApproval | undefined =>
  (mode === "on" || isSaved(draft?.approval)) && !draft?.approval?.shadow ? draft?.approval : undefined;

const STATUS_LABELS: Readonly<Record<string, string>> = {
  pending: "待店主复核",
  approved: "已批准",
  rejected: "已驳回",
  revoked: "已撤回",
  expired: "已过期",
  applied: "已落库",
};

export function approvalLabel({ level, status }: Pick<DraftApproval, "level" | "status">): string {
  if (level === "manual" && status === "pending") return "人工处理";
  return labelOf(STATUS_LABELS, status, "人工处理完成");
}

/** The record is in the ledger: taken in again, it would be booked twice. */
export const isSaved = (approval: DraftApproval | undefined) => approval?.status === "applied";

export const savedText = ({ savedAs }: Pick<DraftApproval, "savedAs">) =>
  savedAs ? `已保存为 ${savedAs}，不用再带入` : "已经保存，不用再带入";

/** Where the draft stands, and what the owner said to it. */
export function approvalText(approval: DraftApproval): string {
  if (isSaved(approval)) return savedText(approval);
  const { status, approveReason } = approval;
  if (status === "pending") return `审批：${approvalLabel(approval)}（店主批准后才能带入）`;
  return `审批：${[approvalLabel(approval), approveReason].filter(Boolean).join("，店主说：")}`;
}

export const isApproved = (approval: DraftApproval | undefined) => !approval || approval.status === "approved";
