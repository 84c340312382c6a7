import type { AnswerBlock } from "../../../cloud/ai/answerBlocks";
import type { DraftApproval, HarnessDraft } from "../../../cloud/ai/harnessAnswers";
import { isApproved } from "./approval";

// What a card that takes a draft into its page demands beforehand.

interface Confirmation {
  /** The assistant keeps its hands off: a person does it on the page. */
  isManual: boolean;
  redline: string;
  /** What the user has to do before the press works. */
  check: "type" | "tick" | "none";
  isWaiting: boolean;
  /** Whatever is typed or ticked, the press does not work. */
  isBlocked: boolean;
  tag?: { text: string; tone: "bad" | "warn" | "info" };
}

type ConfirmBlock = AnswerBlock<"confirm">;

export function readConfirmation(
  { manual, redline, risk, requiresConfirm }: Pick<ConfirmBlock, "manual" | "redline" | "risk" | "requiresConfirm">,
  draft?: HarnessDraft,
  approval?: DraftApproval,
): Confirmation {
  const isManual = manual || !!draft?.redline;
  const redlineText = redline || draft?.redline?.text || "";
  const level = approval?.level;
  const isRisky = isManual || redlineText !== "" || risk === "high" || level === "manual" || level === "dual-control";
  const isWaiting = !isApproved(approval);
  const tag = (): Confirmation["tag"] => {
    if (isManual || risk === "high" || level === "manual") return { text: "人工处理", tone: "bad" };
    if (level === "dual-control") return { text: "需店主复核", tone: "warn" };
    return requiresConfirm ? { text: "需核对", tone: "info" } : undefined;
  };
  return {
    isManual,
    redline: redlineText,
    check: (isRisky && "type") || (requiresConfirm && "tick") || "none",
    isWaiting,
    isBlocked: !draft || draft.missing.length > 0 || isWaiting,
    tag: tag(),
  };
}

export const isChecked = (check: Confirmation["check"], typed: string, isTicked: boolean) =>
  ({ type: typed.trim() === "确认", tick: isTicked, none: true })[check];

/** What a draft lacks, in words. */
export const missingText = ({ missing }: Pick<HarnessDraft, "missing">) =>
  missing.length > 0 ? `还缺：${missing.join("、")}，先在对话里补上再试。` : "";

/** Why a person has to do it. */
export const redlineText = (text: string) => `红线：${text || "该操作需要人工处理"}`;
