import type { Money } from "../../../core/records/common";
import type { LedgerEntry } from "../../../core/records/money";
import type { QueryData } from "../askOptions";
import type { QuerySpec } from "../querySpec";
import { runQuery } from "./runQuery";

/** An entry's money on the days on which it moved. */
const partsByDay = ({ byDay, ...entry }: LedgerEntry): LedgerEntry[] =>
  byDay ? byDay.map((part) => ({ ...entry, ...part })) : [entry];

/**
 * What somebody finds in the drawer who asks what came in, or was paid, on some days: the cash flow books money that moved
 * later under the day of its record. Nothing when both say the same, or when no total of some days was asked for.
 */
export function movedOnDays(spec: QuerySpec, asked: Money | undefined, data: QueryData): Money | undefined {
  const { entity, conds, sum, group } = spec;
  const hasField = (key: string) => conds.some(({ field }) => field === key);
  const isAsked = entity === "ledger" && !group && sum.includes("amount") && hasField("direction") && hasField("date");
  if (!isAsked) return undefined;
  const moved = runQuery(spec, { ...data, ledger: data.ledger.flatMap(partsByDay) }).asked;
  return moved === asked ? undefined : moved;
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
