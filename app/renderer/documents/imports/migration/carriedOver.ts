import type { OrderMoney } from "./orderMoney";
import { recordKey } from "./orderRecord";
import type { RowGroup } from "./orderRows";
import { goodsIn } from "./otherMoney";
import type { PreviewBuild } from "./preview";

const OWED = "(?:[未没][付结收清]|欠|[账帐])";
/** 上月结转, 上次的欠款 and 前欠 beside an order: it was sold before its day. 月结转账, 同上次挂账 and 月底前结账 don't say so. */
const CARRIED = new RegExp(
  `结转(?![账帐])|(?<![同和跟与按照像])(?:上[个年月期次]|以前)[^，,。；;]*${OWED}|[前旧][期月]?的?${OWED}`,
);
/** 11月未结, which tells of an earlier sale only in a later month: beside an order of November it is that month's bill. */
const OWED_OF_MONTH = new RegExp(`(\\d+)月[^，,。；;]*${OWED}`);

const monthOf = (day: string) => Number(day.slice(0, 4)) * 12 + Number(day.slice(5, 7));

/** Whether the order says that it is one of those that were owed since `origin`. */
function saysCarried({ rows, day }: RowGroup, origin: RowGroup): boolean {
  return rows.some((row) =>
    ["remark", "status"].some((key) => {
      const text = row.text(key);
      const [, month] = OWED_OF_MONTH.exec(text) ?? [];
      const age = month ? (monthOf(day) - Number(month)) % 12 : 0;
      return CARRIED.test(text) || (age > 0 && monthOf(day) - age >= monthOf(origin.day));
    }),
  );
}

/** The unpaid orders of earlier sheets that stand in a later one under another day, by their copies there. */
function findOrigins(
  { warn }: PreviewBuild,
  groups: readonly RowGroup[],
  moneyOf: (group: RowGroup) => OrderMoney | undefined,
): ReadonlyMap<RowGroup, RowGroup> {
  const origins = new Map<RowGroup, RowGroup>();
  const known = new Map<string, RowGroup>();
  const keyOfAnyDay = ({ first, rows, number }: RowGroup) =>
    recordKey(first.text("customerName"), "", 0, number, rows.map(goodsIn).join());
  const dated = groups.filter(({ first, day }) => first.tab && day).sort((a, b) => a.day.localeCompare(b.day));
  for (const group of dated) {
    const key = keyOfAnyDay(group);
    const origin = known.get(key);
    const isCarried = !!origin && saysCarried(group, origin);
    if (!isCarried) known.set(key, group);
    if (!origin || origin.first.tab === group.first.tab || origin.day === group.day) continue;
    if (!isCarried && !group.number) continue;
    const [before, now] = [moneyOf(origin), moneyOf(group)];
    if (!before || before.unpaidAmount <= 0 || before.totalAmount !== now?.totalAmount) continue;
    if (isCarried) origins.set(group, origin);
    else {
      const how = "是结转过来的，请在备注里写「上月结转」再导入";
      warn(group.first, `「${origin.first.tab}」里有同号、同样金额的单据还欠着，两张都会记；${how}`);
    }
  }
  return origins;
}

/**
 * Books carry unpaid orders over to the sheet of the next month. Of each, the copy stays on which the least is still owed;
 * `moneyOf` gives nothing for rows that hold no order.
 */
export function leaveOutCarriedOver(
  build: PreviewBuild,
  groups: readonly RowGroup[],
  moneyOf: (group: RowGroup) => OrderMoney | undefined,
): readonly RowGroup[] {
  const copies = new Map<string, RowGroup[]>();
  const origins = findOrigins(build, groups, moneyOf);
  for (const group of groups) {
    const { first, rows, number } = group;
    const { day } = origins.get(group) ?? group;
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
      build.skip(group.first, `「${tab}」里也有这张单据，只算一次，已跳过`);
      leftOut.add(group);
    }
  }
  return groups.flatMap((group) => {
    if (leftOut.has(group)) return [];
    const origin = origins.get(group);
    // It was sold on its first day.
    return origin && leftOut.has(origin) ? { ...group, day: origin.day, isCarried: true } : group;
  });
}
