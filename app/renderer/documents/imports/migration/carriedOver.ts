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

const notesOf = ({ rows }: RowGroup) => rows.flatMap((row) => [row.text("remark"), row.text("status")]);

const mayBeCarried = (group: RowGroup) => notesOf(group).some((text) => CARRIED.test(text) || OWED_OF_MONTH.test(text));

/** Whether the order says that it is one of those that were owed since `origin`. */
const saysCarried = (group: RowGroup, origin: RowGroup) =>
  notesOf(group).some((text) => {
    const [, month] = OWED_OF_MONTH.exec(text) ?? [];
    const age = month ? (monthOf(group.day) - Number(month)) % 12 : 0;
    return CARRIED.test(text) || (age > 0 && monthOf(group.day) - age >= monthOf(origin.day));
  });

/** The unpaid orders of earlier sheets that stand in a later one under another day, by their copies there. */
function findOrigins(
  { warn }: PreviewBuild,
  groups: readonly RowGroup[],
  moneyOf: (group: RowGroup) => OrderMoney | undefined,
): ReadonlyMap<RowGroup, RowGroup> {
  const origins = new Map<RowGroup, RowGroup>();
  const known = new Map<string, RowGroup[]>();
  /** The last sheet that carries an order over: each of two equal ones has a copy of its own there. */
  const takenBy = new Map<RowGroup, string>();
  const keyOfAnyDay = ({ first, rows, number }: RowGroup) =>
    recordKey(first.text("customerName"), "", 0, number, rows.map(goodsIn).join());
  const findOrigin = (group: RowGroup, earlier: readonly RowGroup[]) => {
    if (!group.number && !mayBeCarried(group)) return undefined;
    const { tab } = group.first;
    const others = earlier.filter(
      (other) =>
        other.first.tab !== tab &&
        other.day !== group.day &&
        takenBy.get(other) !== tab &&
        (group.number || saysCarried(group, other)),
    );
    const total = others.length > 0 ? moneyOf(group)?.totalAmount : undefined;
    return others.find((other) => {
      const before = moneyOf(other);
      return before && before.unpaidAmount > 0 && before.totalAmount === total;
    });
  };
  const dated = groups.filter(({ first, day }) => first.tab && day).sort((a, b) => a.day.localeCompare(b.day));
  for (const group of dated) {
    const key = keyOfAnyDay(group);
    const earlier = known.get(key) ?? [];
    const origin = findOrigin(group, earlier);
    if (origin && saysCarried(group, origin)) {
      origins.set(group, origin);
      takenBy.set(origin, group.first.tab);
      continue;
    }
    earlier.push(group);
    known.set(key, earlier);
    if (!origin) continue;
    const how = "是结转过来的，请在备注里写「上月结转」再导入";
    warn(group.first, `「${origin.first.tab}」里有同号、同样金额的单据还欠着，两张都会记；${how}`);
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
    const read = alike.flatMap((group) => {
      const money = moneyOf(group);
      return money && money.totalAmount > 0 ? { group, money } : [];
    });
    // Of equal orders in one sheet, those that are still owed have a copy in the next one.
    read.sort((a, b) => b.money.unpaidAmount - a.money.unpaidAmount);
    const counts = new Map<string, number>();
    const placed = read.map(({ group, money }) => {
      const inTab = `${money.totalAmount} ${group.first.tab}`;
      const place = counts.get(inTab) ?? 0;
      counts.set(inTab, place + 1);
      return { group, owed: money.unpaidAmount, key: `${money.totalAmount} ${place}` };
    });
    const latest = new Map<string, (typeof placed)[number]>();
    for (const copy of placed) {
      const known = latest.get(copy.key);
      if (!known || copy.owed < known.owed) latest.set(copy.key, copy);
    }
    for (const copy of placed) {
      const stays = latest.get(copy.key);
      if (!stays || stays === copy) continue;
      build.skip(copy.group.first, `「${stays.group.first.tab}」里也有这张单据，只算一次，已跳过`);
      leftOut.add(copy.group);
    }
  }
  return groups.flatMap((group) => {
    if (leftOut.has(group)) return [];
    const origin = origins.get(group);
    // It was sold on its first day.
    return origin ? { ...group, day: origin.day, isCarried: true } : group;
  });
}
