import type { ReviewIssue } from "../review/handoffReview";

/** Holds the order up, or did until the user agreed. */
export const isOpen = ({ level, requiresAck }: ReviewIssue) => level === "block" || requiresAck === true;

const has =
  (...codes: string[]) =>
  ({ code }: ReviewIssue) =>
    codes.includes(code);

/** Something may be missing or doubled: that stands above the lines, where nobody has to look for it. */
export const isAlarming = has("duplicate_order", "file_unused");

/** Comes and goes while numbers are typed, and so stands where it moves no line. */
export const isOfSums = has("total_mismatch", "amount_mismatch");
