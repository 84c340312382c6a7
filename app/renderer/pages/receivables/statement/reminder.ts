import { formatMoney } from "../../../core/numbers";
import type { DateText } from "../../../core/records/common";
import type { ReceivableRow } from "../../../core/statistics";
import { MONEY_EPSILON } from "../../../core/vocabulary";

/** What the shop writes to a customer who owes money. */
export function reminderText({ name, orders, total, overdue }: ReceivableRow, today: DateText): string {
  const late = overdue > MONEY_EPSILON ? `，其中逾期 ${formatMoney(overdue)} 元` : "";
  return `${name} 您好，截至 ${today}，贵司在本店共有 ${orders.length} 笔单据尚未结清，合计 ${formatMoney(total)} 元${late}。对账单已生成，麻烦核对后安排付款，感谢支持！`;
}
