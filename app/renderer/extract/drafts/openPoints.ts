import type { OrderDraftForm } from "../../parts/handoff/orderDrafts";

/** What a draft leaves to the user. It stands beside the order until they have dealt with it. */
export interface OpenPoints {
  texts: readonly string[];
  /** What was told of the payment and has to be entered before the order is saved; empty for nothing. */
  payment: string;
}

/** The sentences of its note that stand out there, and what it lacks; undefined when nothing is open. */
export function openPointsOf({
  note,
  missing,
  isCustomerChecked: isReviewed,
}: Pick<OrderDraftForm, "note" | "missing" | "isCustomerChecked">): OpenPoints | undefined {
  const told = [...note.matchAll(/\*\*(.+?)\*\*/g)].map(([, text = ""]) => text.replace("带入开单后", ""));
  // Whoever went through a customer's files line by line has settled what they lack.
  const lacks = missing.length > 0 && !isReviewed ? [`还缺：${missing.join("、")}。`] : [];
  const texts = [...told, ...lacks];
  return texts.length > 0 ? { texts, payment: "" } : undefined;
}
