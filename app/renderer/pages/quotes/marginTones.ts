import type { MarginLevel } from "../../core/quoteMath";

/** The colour of a margin, as a class. */
export const MARGIN_TONES: Readonly<Record<MarginLevel, string>> = { good: "ok", thin: "warn", poor: "bad" };
