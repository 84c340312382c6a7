import { formatFixed } from "../../../core/numbers";
import type { QueryData } from "../askOptions";
import type { QueryCondition, QueryResult, QuerySpec } from "../querySpec";
import { compareValues, holdsText, matchesCondition } from "./conditions";
import { describeQuery } from "./describeQuery";
import { QUERY_DEFAULT_LIMIT, QUERY_ENTITIES, QUERY_MAX_LIMIT, type QueryField, queryField } from "./entities";
import { cellText, readerOf, total, totalLabel } from "./figures";
import { runGroupedQuery } from "./groupedQuery";
import { queryHandoff } from "./pageLists";
import { queryRows } from "./queryRows";
import { isStandIn } from "./validateQuery";

const SUM_LABELS: Readonly<Record<string, string>> = {
  totalAmount: "应收合计（下单金额）",
  netReceivedAmount: "已收合计（净，实际收款）",
};

const ORDER_TOTALS = Object.keys(SUM_LABELS);

/** An order that waits for its approval is of no payment state, though lists offer both side by side. */
const settle = (entity: QuerySpec["entity"], cond: QueryCondition): QueryCondition =>
  entity === "order" && cond.field === "status" && [cond.value].flat().includes("pending")
    ? { ...cond, field: "auditStatus" }
    : cond;

export interface Shown {
  mayRead(field: QueryField): boolean;
  /** What a list of orders always adds up. */
  orderTotals: readonly string[];
  /** Whether the page of such records may be opened and lists what the query looks at. */
  hasPage: boolean;
}

const SHOWS_ALL: Shown = { mayRead: () => true, orderTotals: ORDER_TOTALS, hasPage: true };

/** Runs a valid query on the records. */
export function runQuery(spec: QuerySpec, data: QueryData, shown: Shown = SHOWS_ALL): QueryResult {
  const { entity, text, group, sort, limit } = spec;
  const read = readerOf(spec);
  const asked = spec.conds.filter((cond) => !isStandIn(spec, cond)).map((cond) => settle(entity, cond));
  // What a group adds up is tested on its total.
  const isTotal = ({ field }: QueryCondition) => group?.aggs.some((agg) => agg.op === "sum" && agg.field === field);
  const conds = asked.filter((cond) => !isTotal(cond)).map((cond) => ({ cond, field: queryField(entity, cond.field) }));
  const all = queryRows(entity, data);
  const rows = all.filter(
    (row) =>
      conds.every(({ cond, field }) => matchesCondition(field, read(row(cond.field)), cond)) &&
      (!text || holdsText(entity, row, text)),
  );
  const having = [...asked.filter(isTotal), ...(spec.having ?? [])];
  if (group) return runGroupedQuery({ ...spec, group, having }, rows);

  if (sort) {
    const [type, sign] = [queryField(entity, sort.field)?.type, sort.dir === "asc" ? 1 : -1];
    rows.sort((a, b) => sign * compareValues(read(a(sort.field)), read(b(sort.field)), type));
  }
  const { label, route, columns } = QUERY_ENTITIES[entity];
  const fields = columns.flatMap((key) => queryField(entity, key) ?? []).filter(shown.mayRead);
  const handoff = shown.hasPage ? queryHandoff(spec, data, all, rows) : null;
  // What no page lists has to be read here.
  const isShort = !handoff && limit === QUERY_DEFAULT_LIMIT;
  const listed = rows.slice(0, isShort ? QUERY_MAX_LIMIT : limit);
  const sums = [...new Set([...(entity === "order" ? shown.orderTotals : []), ...spec.sum])];
  return {
    entity,
    label,
    columns: fields.map(({ key, label, type }) => ({ key, label, align: type === "number" ? "right" : "left" })),
    rows: listed.map((row) => Object.fromEntries(fields.map((field) => [field.key, cellText(field, row(field.key))]))),
    total: rows.length,
    shown: listed.length,
    truncated: rows.length > listed.length,
    sums: sums.map((key) => ({
      key,
      label: (entity === "order" && SUM_LABELS[key]) || totalLabel(entity, key),
      value: formatFixed(total(rows, key)),
    })),
    route,
    handoff,
    describe: describeQuery(spec),
  };
}
