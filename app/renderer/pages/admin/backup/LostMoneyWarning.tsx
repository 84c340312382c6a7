import { formatMoney, sumMoney } from "../../../core/basics/numbers";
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
  const paid = orders.flatMap((order) => {
    const known = then.get(order.id);
    const since = known ? netReceived(order) - netReceived(known) : 0;
    return since > 0 ? since : [];
  });
  return (
    <>
      {lost.length > 0 && <p className="warn">{`本机有 ${lost.join("、")}不在这份备份里，恢复后账本里就没有了`}</p>}
      {paid.length > 0 && (
        <p className="warn">
          {`${paid.length} 张单据后来又收了 ${formatMoney(sumMoney(paid, (amount) => amount))} 元，恢复后这些收款也没有了`}
        </p>
      )}
    </>
  );
}
