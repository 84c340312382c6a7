import type { OrderMoney } from "./orderMoney";
import { recordKey } from "./orderRecord";
import type { RowGroup } from "./orderRows";
import { goodsIn } from "./otherMoney";
import type { PreviewBuild } from "./preview";

/**
 * Books carry unpaid orders over to the sheet of the next month. Of each, the copy stays on which the least is still owed;
 * `moneyOf` gives nothing for rows that hold no order.
 */
export function leaveOutCarriedOver(
  { skip }: PreviewBuild,
  groups: readonly RowGroup[],
  moneyOf: (group: RowGroup) => OrderMoney | undefined,
): readonly RowGroup[] {
  const copies = new Map<string, RowGroup[]>();
  for (const group of groups) {
    const { first, rows, number, day } = group;
    if (!first.tab || !day) continue;
    const key = recordKey(first.text("customerName"), day, 0, number || rows.map(goodsIn).join());
    const known = copies.get(key);
    if (known) known.push(group);
    else copies.set(key, [group]);
  }
  const leftOut = new Set<RowGroup>();
  for (const alike of copies.values()) {
    if (alike.every(({ first }) => first.tab === alike[0]?.first.tab)) continue;
    /** By what they came to. */
    const latest = new Map<number, { tab: string; owed: number }>();
    const read = alike.flatMap((group) => {
      const money = moneyOf(group);
      return money && money.totalAmount > 0 ? { group, money } : [];
    });
    for (const { group, money } of read) {
      const known = latest.get(money.totalAmount);
      if (known && known.owed <= money.unpaidAmount) continue;
      latest.set(money.totalAmount, { tab: group.first.tab, owed: money.unpaidAmount });
    }
    for (const { group, money } of read) {
      const tab = latest.get(money.totalAmount)?.tab;
      if (tab === group.first.tab) continue;
      skip(group.first, `「${tab}」里也有这张单据，只算一次，已跳过`);
      leftOut.add(group);
    }
  }
  return groups.filter((group) => !leftOut.has(group));
}
