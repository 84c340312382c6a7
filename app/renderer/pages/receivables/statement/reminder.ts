import { formatMoney } from "../../../core/basics/numbers";
import type { DateText, Money } from "../../../core/records/common";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import type { ReceivableLine } from "../receivableList";

/** Whether the shop holds as much of the customer's money already: it needs their consent, and no payment. */
export const isCovered = ({ total, overpaid }: Pick<ReceivableLine, "total" | "overpaid">, prepaid: Money) =>
  overpaid + Math.max(0, prepaid) >= total - MONEY_EPSILON;

/** What the shop writes to a customer who owes money. */
export function reminderText(
  { name, orders, total, overdue, overpaid }: ReceivableLine,
  prepaid: Money,
  today: DateText,
): string {
  const late = overdue > MONEY_EPSILON ? `，其中逾期 ${formatMoney(overdue)} 元` : "";
  const tooMuch = overpaid > MONEY_EPSILON ? `；另有多收的 ${formatMoney(overpaid)} 元未退` : "";
  const inAdvance = prepaid > MONEY_EPSILON ? `；贵司预存余额 ${formatMoney(prepaid)} 元，可以抵扣` : "";
  const request = isCovered({ total, overpaid }, prepaid)
    ? "麻烦核对，同意用这笔钱抵扣的话回复一声，不用再付款"
    : "麻烦核对后安排付款";
  return `${name} 您好，截至 ${today}，贵司在本店共有 ${orders.length} 笔单据尚未结清，合计 ${formatMoney(total)} 元${late}${tooMuch}${inAdvance}。对账单已生成，${request}，感谢支持！`;
}
