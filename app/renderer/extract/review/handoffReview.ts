// What is found when the checked lines are looked over before order entry gets them.

export interface ReviewIssue {
  code: string;
  /** `block` stops the hand-over. */
  level: "block" | "warn";
  message: string;
  itemId?: string;
  fileId?: string;
  /** The finding has a tick of its own. */
  requiresAck?: boolean;
}

export interface HandoffReview {
  issues: ReviewIssue[];
  blocks: ReviewIssue[];
  warnings: ReviewIssue[];
  canProceed: boolean;
  /** False while a price is open. */
  showFinalTotal: boolean;
  totalCents: number | null;
  approvalRequired: boolean;
  costCents: number | null;
  marginBp: number | null;
}
