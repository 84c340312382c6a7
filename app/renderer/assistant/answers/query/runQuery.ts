import { formatFixed, roundMoney, toNumber } from "../../../core/numbers";
import type { QueryData } from "../askOptions";
import type { QueryCondition, QueryResult, QuerySpec } from "../querySpec";
import { compareValues, holdsText, matchesCondition, valueText, wordOf } from "./conditions";
import { describeQuery, queryHandoff } from "./describeQuery";
import { fieldLabel, QUERY_ENTITIES, type QueryField, queryField } from "./entities";
import { type QueryRow, queryRows } from "./queryRows";
import { isStandIn } from "./validateQuery";

/** Counted in pieces, not in money. */
const PLAIN_NUMBERS = ["stock", "creditDays", "discountRate", "qty"];

function cellText(field: QueryField | undefined, value: unknown): string {
  const word = wordOf(field, value);
  if (word !== undefined) return word;
  if (typeof value !== "number") return valueText(value);
  return PLAIN_NUMBERS.includes(field?.key ?? "") ? String(roundMoney(value)) : formatFixed(value);
}

const SUM_LABELS: Readonly<Record<string, string>> = {
  totalAmount: "应收合计（下单金额）",
  netReceivedAmount: "已收合计（净，实际收款）",
};

const ORDER_TOTALS = Object.keys(SUM_LABELS);

const total = (rows: readonly QueryRow[], key: string) =>
  roundMoney(rows.reduce((sum, row) => sum + toNumber(row[key]), 0));

/** Money out is written below zero. Who asks for nothing else means its size. */
function readerOf({ entity, conds }: QuerySpec) {
  const isOut =
    entity === "ledger" && conds.some(({ field, value }) => field === "direction" && String(value) === "out");
  return (value: unknown) => (isOut && typeof value === "number" ? Math.abs(value) : value);
}

/** An order that waits for its approval is of no payment state, though lists offer both side by side. */
const settle = (entity: QuerySpec["entity"], cond: QueryCondition): QueryCondition =>
  entity === "order" && cond.field === "status" && [cond.value].flat().includes("pending")
    ? { ...cond, field: "auditStatus" }
    : cond;

export interface Shown {
  mayRead(field: QueryField): boolean;
  /** What a list of orders always adds up. */
  orderTotals: readonly string[];
}

const SHOWS_ALL: Shown = { mayRead: () => true, orderTotals: ORDER_TOTALS };

/** Runs a valid query on the records. */
export function runQuery(spec: QuerySpec, data: QueryData, shown: Shown = SHOWS_ALL): QueryResult {
  const { entity, text, group, sort, limit } = spec;
  const read = readerOf(spec);
  const asked = spec.conds.filter((cond) => !isStandIn(spec, cond)).map((cond) => settle(entity, cond));
  // What a group adds up is tested on its total.
  const isTotal = ({ field }: QueryCondition) => group?.aggs.some((agg) => agg.op === "sum" && agg.field === field);
  const conds = asked.filter((cond) => !isTotal(cond)).map((cond) => ({ cond, field: queryField(entity, cond.field) }));
  const rows = queryRows(entity, data).filter(
    (row) =>
      conds.every(({ cond, field }) => matchesCondition(field, read(row[cond.field]), cond)) &&
      (!text || holdsText(entity, row, text)),
  );
  if (group) return runGroups({ ...spec, group, having: [...asked.filter(isTotal), ...(spec.having ?? [])] }, rows);

  if (sort) {
    const [type, sign] = [queryField(entity, sort.field)?.type, sort.dir === "asc" ? 1 : -1];
    rows.sort((a, b) => sign * compareValues(read(a[sort.field]), read(b[sort.field]), type));
  }
  const { label, route, columns } = QUERY_ENTITIES[entity];
  const fields = columns.flatMap((key) => queryField(entity, key) ?? []).filter(shown.mayRead);
  const listed = rows.slice(0, limit);
  const sums = [...new Set([...(entity === "order" ? shown.orderTotals : []), ...spec.sum])];
  return {
    entity,
    label,
    columns: fields.map(({ key, label, type }) => ({ key, label, align: type === "number" ? "right" : "left" })),
    rows: listed.map((row) => Object.fromEntries(fields.map((field) => [field.key, cellText(field, row[field.key])]))),
    total: rows.length,
    shown: listed.length,
    truncated: rows.length > listed.length,
    sums: sums.map((key) => ({
      key,
      label: (entity === "order" && SUM_LABELS[key]) || `${fieldLabel(entity, key)}合计`,
      value: formatFixed(total(rows, key)),
    })),
    route,
    handoff: queryHandoff(spec),
    describe: describeQuery(spec),
  };
}

type GroupedSpec = QuerySpec & Required<Pick<QuerySpec, "group" | "having">>;

/** One line for each group of records, with what it adds up to. */
function runGroups(spec: GroupedSpec, rows: readonly QueryRow[]): QueryResult {
  const { entity, group, having, sort, limit } = spec;
  const { by, aggs } = group;
  const read = readerOf(spec);
  const members = new Map<string, QueryRow[]>();
  for (const row of rows) {
    const key = by.map((field) => valueText(row[field])).join("\u0001");
    const group = members.get(key);
    if (group) group.push(row);
    else members.set(key, [row]);
  }
  const groups = [...members.values()].map((rows) => ({
    rows,
    totals: aggs.map(({ op, field }) => (op === "count" ? rows.length : total(rows, field))),
  }));
  type Group = (typeof groups)[number];
  const placeOf = (key: string) => aggs.findIndex(({ op, field }) => op === "sum" && field === key);
  const totalOf = (group: Group, key: string) => read(group.totals[placeOf(key)]);

  const found = groups.filter((group) =>
    having.every((cond) => placeOf(cond.field) < 0 || matchesCondition(undefined, totalOf(group, cond.field), cond)),
  );
  if (sort && (placeOf(sort.field) >= 0 || by.includes(sort.field))) {
    const sortValue = (group: Group) =>
      placeOf(sort.field) >= 0 ? totalOf(group, sort.field) : valueText(group.rows[0]?.[sort.field]);
    const sign = sort.dir === "asc" ? 1 : -1;
    found.sort((a, b) => sign * compareValues(sortValue(a), sortValue(b)));
  }

  const listed = found.slice(0, limit);
  const isFiltered = having.length > 0;
  const counted = isFiltered ? found.flatMap(({ rows }) => rows) : rows;
  const titleOf = (key: string) => `${fieldLabel(entity, key)}合计`;
  const { label, route } = QUERY_ENTITIES[entity];
  return {
    entity,
    label,
    columns: [
      ...by.map((key, place) => ({ key: `g${place}`, label: fieldLabel(entity, key), align: "left" as const })),
      ...aggs.map(({ op, field }, place) => ({
        key: `a${place}`,
        label: op === "count" ? "笔数" : titleOf(field),
        align: "right" as const,
      })),
    ],
    rows: listed.map(({ rows: [first], totals }) =>
      Object.fromEntries([
        ...by.map((key, place) => [`g${place}`, cellText(queryField(entity, key), first?.[key]) || "（空）"]),
        ...aggs.map(({ op }, place) => [
          `a${place}`,
          op === "count" ? String(totals[place]) : formatFixed(totals[place]),
        ]),
      ]),
    ),
    total: found.length,
    shown: listed.length,
    truncated: found.length > listed.length,
    sums: aggs.map(({ op, field }, place) =>
      op === "count"
        ? { key: `count${place}`, label: isFiltered ? "命中笔数" : "总笔数", value: String(counted.length) }
        : {
            key: field,
            label: `${titleOf(field)}${isFiltered ? "（命中分组）" : "（全店）"}`,
            value: formatFixed(total(counted, field)),
          },
    ),
    route,
    handoff: {},
    describe: describeQuery(spec),
    grouped: true,
  };
}
