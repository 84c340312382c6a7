import type { ReviewCheck } from "../review/review";
import type { WorkItemRow } from "../review/reviewState";

/** A value to look at, one that is empty or wrong, or nothing to say. */
type Mark = "doubt" | "lack" | "";

/** Marks each value of a line where it stands. */
export function marksOf(
  { id, name, priceStatus, pendingConfirmed }: WorkItemRow,
  { review, openConflicts }: Pick<ReviewCheck, "review" | "openConflicts">,
): Record<"name" | "spec" | "qty" | "price", Mark> {
  const found = (code: string) => review.issues.some((issue) => issue.itemId === id && issue.code === code);
  const conflict = (field: "qty" | "spec") =>
    openConflicts.some((each) => each.itemId === id && each.field === field) ? "doubt" : "";
  const openPrice = priceStatus === "pending" && pendingConfirmed ? "doubt" : "lack";
  return {
    name: name.trim() ? "" : "lack",
    spec: conflict("spec"),
    qty: found("qty_missing") ? "lack" : conflict("qty"),
    price: priceStatus === "ok" ? "" : openPrice,
  };
}
