import { toDraftKind } from "../../../cloud/ai/draftFields";
import type { DraftApproval, HarnessDraft } from "../../../cloud/ai/harnessAnswers";
import type { DraftKind } from "../../../core/pageTitles";
import { isApproved } from "../blocks/approval";

// What the button says that takes a draft into its page, and whether it works.

const APPLY_LABELS: Readonly<Record<DraftKind, string>> = {
  order: "带入开单",
  quote: "带入报价单",
  expense: "去日常支出页",
  product: "带入货品档案",
  customer: "去客户档案",
};

export const draftApplyLabel = ({ type, update }: Pick<HarnessDraft, "type" | "update">) =>
  update ? "带入改单" : APPLY_LABELS[toDraftKind(type)];

/** Only a decision that is still to come is waited for. */
export function draftPress(draft: HarnessDraft, approval?: DraftApproval): { label: string; isDisabled: boolean } {
  const isPending = approval?.status === "pending";
  const waiting = approval?.level === "manual" ? "等待人工处理" : "等待店主复核";
  return {
    label: isPending ? waiting : draftApplyLabel(draft),
    isDisabled: draft.missing.length > 0 || !isApproved(approval),
  };
}
