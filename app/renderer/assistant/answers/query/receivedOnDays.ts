import { roundMoney } from "../../../core/basics/numbers";
import { orderLedgerEntries } from "../../../core/cashFlow";
import { settledWithPrepaid } from "../../../core/payments";
import type { Money } from "../../../core/records/common";
import type { LedgerEntry } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import type { QueryData } from "../askOptions";
import type { QuerySpec } from "../querySpec";
import { runQuery } from "./runQuery";

/** An order's receipts on the days on which they came in. */
function receiptsByDay(order: Order): LedgerEntry[] {
  const [receipt] = orderLedgerEntries(order).filter(({ direction }) => direction === "in");
  if (!receipt) return [];
  return settledWithPrepaid(order).map(({ date, accountId, amount, deduction }) => ({
    ...receipt,
    date,
    accountId,
    amount: roundMoney(amount - deduction),
  }));
}

/**
 * What somebody finds in the drawer who asks what came in on some days: the cash flow books money that was collected later
 * under the day of its order. Nothing when both say the same, or when no total of some days was asked for.
 */
export function receivedOnDays(spec: QuerySpec, asked: Money | undefined, data: QueryData): Money | undefined {
  const { entity, conds, sum, group } = spec;
  const isMoneyIn = conds.some(({ field, value }) => field === "direction" && value === "in");
  if (
    entity !== "ledger" ||
    !isMoneyIn ||
    group ||
    !sum.includes("amount") ||
    !conds.some(({ field }) => field === "date")
  ) {
    return undefined;
  }
  const others = data.ledger.filter(({ source, direction }) => source !== "order" || direction !== "in");
  const received = runQuery(spec, { ...data, ledger: [...others, ...data.orders.flatMap(receiptsByDay)] }).asked;
  return received === asked ? undefined : received;
}

/** What was given back on some days, by the days of the refunds: an order's own may lie before them. Else as above. */
export function refundedOnDays(spec: QuerySpec, asked: Money | undefined, data: QueryData): Money | undefined {
  const { entity, conds, sum, group } = spec;
  const isAsked = entity === "order" && !group && sum.includes("refundAmount");
  if (!isAsked || !conds.some(({ field }) => field === "businessDate")) return undefined;
  const orders = data.orders.flatMap((order) =>
    (order.refunds ?? []).map((refund) => ({ ...order, businessDate: refund.date, refunds: [refund] })),
  );
  const refunded = runQuery(spec, { ...data, orders }).asked;
  return refunded === asked ? undefined : refunded;
}
