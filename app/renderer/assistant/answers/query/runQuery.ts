import type { QueryData } from "../askOptions";
import type { QueryCondition, QueryResult, QuerySpec } from "../querySpec";
import { compareValues, holdsText, matchesCondition, valueText } from "./conditions";
import { describeQuery } from "./describeQuery";
import { QUERY_DEFAULT_LIMIT, QUERY_ENTITIES, QUERY_MAX_LIMIT, type QueryField, queryField } from "./entities";
import { cellText, readerOf, sumsOf, total, totalLabel } from "./figures";
import { runGroupedQuery } from "./groupedQuery";
import { queryHandoff } from "./pageLists";
import { type QueryRow, queryRows } from "./queryRows";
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
  /** Whether the records may be read one by one, and not only what they add up to. */
  listsRecords: boolean;
  /** Whether the page of such records may be opened. */
  hasPage: boolean;
}

const SHOWS_ALL: Shown = { mayRead: () => true, orderTotals: ORDER_TOTALS, listsRecords: true, hasPage: true };

const tableOfSums = (sums: QueryResult["sums"]) => ({
  columns: [
    { key: "label", label: "项目", align: "left" as const },
    { key: "value", label: "金额", align: "right" as const },
  ],
  rows: sums.map(({ label, value }) => ({ label, value })),
  sums: [],
  handoff: null,
  grouped: true as const,
});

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
    // The newest come first, also among those of one day.
    if (type === "date" && sort.dir === "asc") rows.reverse();
    rows.sort((a, b) => sign * compareValues(read(a(sort.field)), read(b(sort.field)), type));
    // Who asks for the latest one or three wants no sum of the others.
    if (limit < QUERY_DEFAULT_LIMIT) rows.splice(limit);
  }
  const { label, route, columns, columnsBy } = QUERY_ENTITIES[entity];
  const wanted = [...new Set([...(entity === "order" ? shown.orderTotals : []), ...spec.sum])];
  const sums = wanted.flatMap((key) =>
    sumsOf(key, (entity === "order" && SUM_LABELS[key]) || totalLabel(entity, key), total(rows, key), rows),
  );
  const [sum] = spec.sum;
  const found = {
    ...{ entity, label, total: rows.length, route, describe: describeQuery(spec) },
    ...(sum && { asked: Number(read(total(rows, sum))) }),
  };
  if (!shown.listsRecords) return { ...found, ...tableOfSums(sums), shown: rows.length, truncated: false };

  const fields = [...(columnsBy?.[sort?.field ?? ""] ?? columns), ...(spec.show ?? [])]
    .flatMap((key) => queryField(entity, key) ?? [])
    .filter(shown.mayRead);
  const hasUnits = fields.some(({ key }) => key === "unit");
  const textIn = (field: QueryField, row: QueryRow) =>
    cellText(field, row(field.key)) + (field.key === "qty" && !hasUnits ? ` ${valueText(row("unit"))}` : "");
  const handoff = shown.hasPage ? queryHandoff(spec, data, all, rows) : null;
  // What no page lists has to be read here.
  const isShort = !handoff && limit === QUERY_DEFAULT_LIMIT;
  const listed = rows.slice(0, isShort ? QUERY_MAX_LIMIT : limit);
  return {
    ...found,
    columns: fields.map(({ key, label, type }) => ({ key, label, align: type === "number" ? "right" : "left" })),
    rows: listed.map((row) => Object.fromEntries(fields.map((field) => [field.key, textIn(field, row)]))),
    shown: listed.length,
    truncated: rows.length > listed.length,
    sums,
    handoff,
  };
}
