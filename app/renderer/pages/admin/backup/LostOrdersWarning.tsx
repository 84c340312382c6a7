import { formatMoney, sumMoney } from "../../../core/basics/numbers";
import { isPlainObject } from "../../../core/basics/values";
import type { BackupLists } from "../../../local/backup/reader";
import { useApp } from "../../../state/useApp";

/** An old backup looks like any other: what was sold since would be gone. */
export function LostOrdersWarning({ data }: { data: BackupLists }) {
  const { orders } = useApp();
  const kept = new Set(data.orders.map((order) => isPlainObject(order) && order.id));
  const lost = orders.filter(({ id }) => !kept.has(id));
  if (lost.length === 0) return null;
  const sum = formatMoney(sumMoney(lost, ({ totalAmount }) => totalAmount));
  return (
    <p className="warn">
      本机有 {lost.length} 张单据（合计 {sum} 元）不在这份备份里，恢复后账本里就没有了
    </p>
  );
}
