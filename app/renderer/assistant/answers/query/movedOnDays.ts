import { toNumber } from "../../../core/basics/numbers";
import { partsByDay } from "../../../core/cashFlow";
import { purchasePayments } from "../../../core/purchasing";
import type { Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import type { Purchase } from "../../../core/records/purchasing";
import { hasProfit, LOSSES, perfPaidBack, tellLosses, tellPerfPaidBack } from "../../../core/statistics";
import type { QueryData } from "../askOptions";
import type { QueryResult, QuerySpec } from "../querySpec";
import { queryField, SOURCE_WORDS } from "./entities";
import { runQuery } from "./runQuery";

/** A purchase for each time that something was paid for it, on that day. */
const partsPaid = (purchase: Purchase): Purchase[] =>
  purchasePayments(purchase).map(({ date = purchase.date, amount }) => ({ ...purchase, date, paidAmount: amount }));

const onDays = (data: QueryData): QueryData => ({
  ...data,
  ledger: data.ledger.flatMap(partsByDay),
  purchases: data.purchases.flatMap(partsPaid),
});

const MOVED: Partial<Record<QuerySpec["entity"], string>> = { ledger: "amount", purchase: "paidAmount" };

/**
 * The same for each direction, customer or supplier: 今天进账多少出账多少, 今天谁付钱给我了. Nothing when the list says as much.
 */
export function groupsOnDays(spec: QuerySpec, { rows }: QueryResult, data: QueryData): QueryResult["rows"] | undefined {
  const { entity, conds, group } = spec;
  const isAsked = group?.aggs.length === 1 && group.aggs[0]?.op === "sum" && group.aggs[0].field === MOVED[entity];
  if (!isAsked || !conds.some(({ field }) => field === "date")) return undefined;
  const moved = runQuery(spec, onDays(data)).rows.filter(({ a0 }) => Number(a0) !== 0);
  const textOf = (lines: QueryResult["rows"]) =>
    lines
      .map(({ g0, a0 }) => `${g0} ${a0}`)
      .sort()
      .join();
  return textOf(moved) === textOf(rows.filter(({ a0 }) => Number(a0) !== 0)) ? undefined : moved;
}

/**
 * What somebody finds in the drawer who asks what came in, or was paid, on some days: the cash flow books money that moved
 * later under the day of its record. Nothing when both say the same, or when no total of some days was asked for.
 */
export function movedOnDays(spec: QuerySpec, asked: Money | undefined, data: QueryData): Money | undefined {
  const { entity, conds, sum, group } = spec;
  const hasField = (key: string) => conds.some(({ field }) => field === key);
  const isOfMoney = entity === "ledger" ? sum.includes("amount") && hasField("direction") : sum.includes("paidAmount");
  const isAsked = MOVED[entity] !== undefined && !group && isOfMoney && hasField("date");
  if (!isAsked) return undefined;
  const moved = runQuery(spec, onDays(data)).asked;
  return moved === asked ? undefined : moved;
}

/** Where the money came from that a total of the cash flow adds up, when not all of it was paid for orders. */
export function sourcesOfMoney(spec: QuerySpec, data: QueryData): QueryResult["rows"] | undefined {
  const { entity, conds, sum, group } = spec;
  const isIn = conds.some(({ field, value }) => field === "direction" && value === "in");
  if (entity !== "ledger" || group || !isIn || !sum.includes("amount")) return undefined;
  const { rows } = runQuery(
    { ...spec, sum: [], group: { by: ["source"], aggs: [{ field: "amount", op: "sum" }] } },
    data,
  );
  const sources = rows
    .filter(({ a0 }) => Number(a0) !== 0)
    // What comes in for goods is what their supplier pays back.
    .map((row) => (row.g0 === SOURCE_WORDS.purchase ? { ...row, g0: "供货商退款" } : row));
  return sources.length > 1 ? sources : undefined;
}

/** What a profit or a commission holds of prices that were paid back or forgiven. Of some of the goods nobody knows it. */
export function lostOf(spec: QuerySpec, data: QueryData): string {
  const { conds, text, group, sum } = spec;
  const isAbout = (key: string) => sum.includes(key) || group?.aggs.some(({ field }) => field === key);
  const isOfOrders = conds.every(({ field }) => queryField("order", field));
  if (text || !isOfOrders || !(isAbout("profitAmount") || isAbout("performance"))) return "";
  const asked: QuerySpec = { ...spec, entity: "order", sum: ["totalAmount"], group: undefined, sort: undefined };
  const sumOf = (lossOf: (order: Order) => Money) => {
    const orders = data.orders.map((order) => ({ ...order, totalAmount: lossOf(order) }));
    return toNumber(runQuery(asked, { ...data, orders }).asked);
  };
  if (isAbout("performance")) return tellPerfPaidBack(sumOf(perfPaidBack));
  return tellLosses(LOSSES.map(([, lossOf]) => sumOf((order) => (hasProfit(order) ? lossOf(order) : 0))));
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
