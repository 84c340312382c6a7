import type { Quote } from "../../core/records/quote";

/** What the assistant calls the quote. */
export const quoteLabel = ({ code, customerName }: Pick<Quote, "code" | "customerName">) =>
  code || customerName || "(未命名报价)";
