import type { OrderDraftForm } from "../../parts/handoff/orderDrafts";
import { isUnsaid } from "./orderDraft";

/** What a draft leaves to the user. It stands beside the order until they have dealt with it. */
export interface OpenPoints {
  texts: readonly string[];
  /** What was told of a payment and is not entered; empty for nothing. */
  payment: string;
}

const listed = (label: string, words: readonly string[]) =>
  words.length > 0 ? [`${label}：${words.join("、")}。`] : [];

/** The sentences of its note that stand out there, and what it lacks; undefined when nothing is open. */
export function openPointsOf({
  note,
  missing,
  openPayment: payment,
}: Pick<OrderDraftForm, "note" | "missing" | "openPayment">): OpenPoints | undefined {
  const told = [...note.matchAll(/\*\*(.+?)\*\*/g)].map(([, text = ""]) => text.replace("带入开单后", ""));
  const texts = [
    ...told,
    ...listed("还没说", missing.filter(isUnsaid)),
    ...listed(
      "货品档案里没有",
      missing.filter((word) => !isUnsaid(word)),
    ),
  ];
  return texts.length > 0 || payment ? { texts, payment } : undefined;
}
