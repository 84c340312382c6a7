import { roundQty } from "../../core/basics/numbers";
import { compactText, normalizeMatchText } from "../matching/matchText";
import { lineAmountCents } from "./buildWorkItems";
import type { FileUse, WorkItem } from "./workItem";

/** Equal for items that are the same goods at the same price. */
const goodsKey = ({ groupKey, productId, name, spec, unit, unitPriceCents, needsSource, groupLabel }: WorkItem) =>
  JSON.stringify([
    groupKey,
    productId,
    normalizeMatchText(name),
    compactText(spec),
    unit,
    unitPriceCents,
    needsSource,
    groupLabel,
  ]);

export const canMergeWorkItems = (a: WorkItem, b: WorkItem) => goodsKey(a) === goodsKey(b);

/** Items that are the same goods, two or more of each. */
export function mergeableGroups(items: readonly WorkItem[]): WorkItem[][] {
  const groups = new Map<string, WorkItem[]>();
  for (const item of items) groups.set(goodsKey(item), [...(groups.get(goodsKey(item)) ?? []), item]);
  return [...groups.values()].filter((group) => group.length > 1);
}

const distinctUses = (uses: readonly FileUse[]) => [...new Map(uses.map((use) => [JSON.stringify(use), use])).values()];

export interface MergedItems {
  items: WorkItem[];
  merged: WorkItem | null;
  /** Why nothing was merged; empty when it was. */
  reason: string;
}

/** Joins the chosen items in the place of the first one. */
export function mergeWorkItems(items: readonly WorkItem[], ids: readonly string[]): MergedItems {
  const chosen = items.filter(({ id }) => ids.includes(id));
  const [first] = chosen;
  const refuse = (reason: string) => ({ items: [...items], merged: null, reason });
  if (!first || chosen.length < 2) return refuse("至少选两项");
  if (!chosen.every((item) => canMergeWorkItems(first, item))) {
    return refuse("货品分组、规格、单位或单价不同，不能合并");
  }
  const qty = chosen.reduce<number | null>(
    (sum, item) => (sum === null || item.qty === null ? null : roundQty(sum + item.qty)),
    0,
  );
  const merged: WorkItem = {
    ...first,
    qty,
    amountCents: lineAmountCents(qty, first.unitPriceCents),
    fileUses: distinctUses(chosen.flatMap(({ fileUses }) => fileUses)),
    warnings: [...new Set(chosen.flatMap(({ warnings }) => warnings))],
  };
  const left = items.filter((item) => item === first || !chosen.includes(item));
  return { items: left.map((item) => (item === first ? merged : item)), merged, reason: "" };
}

export const copyWorkItem = (item: WorkItem): WorkItem => ({
  ...item,
  id: `wi-copy-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 6)}`,
  fileUses: item.fileUses.map((use) => ({ ...use })),
});
