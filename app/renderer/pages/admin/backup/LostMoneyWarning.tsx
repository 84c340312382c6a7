import { formatMoney, roundMoney, sumMoney } from "../../../core/basics/numbers";
import { isPlainObject } from "../../../core/basics/values";
import { netReceived } from "../../../core/orderMath";
import type { Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import type { BackupLists } from "../../../local/backup/reader";
import { useApp } from "../../../state/useApp";

/** An old backup looks like any other: what was sold, spent and paid since would be gone. */
export function LostMoneyWarning({ data }: { data: BackupLists }) {
  const { orders, purchases, expenses, incomes, prepays } = useApp();
  const tellLost = <Entry extends { id: string }>(
    own: readonly Entry[],
    then: readonly unknown[],
    name: string,
    amountOf: (record: Entry) => Money,
  ) => {
    const kept = new Set(then.map((record) => isPlainObject(record) && record.id));
    const lost = own.filter(({ id }) => !kept.has(id));
    return lost.length > 0 ? `${lost.length} ${name}（合计 ${formatMoney(sumMoney(lost, amountOf))} 元）` : [];
  };
  const lost = [
    tellLost(orders, data.orders, "张单据", ({ totalAmount }) => totalAmount),
    tellLost(purchases, data.purchases, "张进货单", ({ totalAmount }) => totalAmount),
    tellLost(expenses, data.expenses, "笔支出", ({ amount }) => amount),
    tellLost(incomes, data.incomes, "笔其他收入", ({ amount }) => amount),
    tellLost(prepays, data.prepays, "笔预存", ({ amount }) => amount),
  ].flat();

  const then = new Map((data.orders.filter(isPlainObject) as unknown as Order[]).map((order) => [order.id, order]));
  const own = new Set(orders.map(({ id }) => id));
  const known = orders.flatMap((order) => {
    const before = then.get(order.id);
    return before ? { order, before, since: roundMoney(netReceived(order) - netReceived(before)) } : [];
  });
  const paid = known.filter(({ since }) => since > 0);
  const refunded = known.filter(({ since }) => since < 0);
  const changed = known.filter(({ order, before }) => order.totalAmount !== before.totalAmount);
  // An empty ledger has deleted none.
  const deleted = known.length > 0 ? [...then.values()].filter(({ id }) => !own.has(id)) : [];
  const moved = (entries: typeof known) => formatMoney(Math.abs(sumMoney(entries, ({ since }) => since)));
  const notes = [
    lost.length > 0 && `本机有 ${lost.join("、")}不在这份备份里，恢复后账本里就没有了`,
    paid.length > 0 && `${paid.length} 张单据后来又收了 ${moved(paid)} 元，恢复后这些收款也没有了`,
    refunded.length > 0 && `${refunded.length} 张单据后来退了 ${moved(refunded)} 元，恢复后这些退款也没有了`,
    changed.length > 0 && `${changed.length} 张单据后来改过金额，恢复后会变回原来的金额`,
    deleted.length > 0 &&
      `本机已经没有的 ${deleted.length} 张单据（合计 ${formatMoney(sumMoney(deleted, ({ totalAmount }) => totalAmount))} 元）会回到账本`,
  ];
  return notes.map(
    (note) =>
      note && (
        <p key={note} className="warn">
          {note}
        </p>
      ),
  );
}
