/*
 * Builds the table for a query that groups its records. Rows are gathered by the text of their
 * group fields and totalled, groups that fail the having conditions are dropped, and the rest are
 * sorted and cut to the limit. The sums below the table cover the groups that passed, including
 * those the limit hides. Totals keep their stored sign; the reader from readerOf is applied only
 * for comparing, sorting and the asked figure.
 */
import { roundMoney } from "../../../core/basics/numbers";
import type { QueryCondition, QueryResult, QuerySpec } from "../querySpec";
import { compareValues, matchesCondition, valueText } from "./conditions";
import { describeQuery } from "./describeQuery";
import { fieldLabel, QUERY_ENTITIES, queryField } from "./entities";
import { cellText, readerOf, sumsOf, sumValue, total, totalLabel } from "./figures";
import type { QueryRow } from "./queryRows";

/**
 * runGroupedQuery reads both without a check, so a caller with no group conditions must pass an
 * empty having.
 */
export type GroupedSpec = QuerySpec & Required<Pick<QuerySpec, "group" | "having">>;

interface Group {
  /**
   * Never empty, since a group is created with its first row; that row can speak for the group's
   * key fields.
   */
  rows: QueryRow[];
  /** For each sum or count; nothing where no record has such a figure. */
  totals: (number | undefined)[];
}

function groupsOf({ by, aggs }: GroupedSpec["group"], rows: readonly QueryRow[]): Group[] {
  // A Map keeps insertion order, so without a sort the groups stand in the order of their first
  // rows.
  const members = new Map<string, QueryRow[]>();
  for (const row of rows) {
    // The control character keeps the parts apart: "ab" with "c" and "a" with "bc" would otherwise
    // share a key.
    const key = by.map((field) => valueText(row(field))).join("\u0001");
    const group = members.get(key);
    if (group) group.push(row);
    else members.set(key, [row]);
  }
  // Undefined differs from 0 here: it is shown as a dash, while a real zero is shown as a figure.
  const sumOf = (rows: readonly QueryRow[], field: string) =>
    rows.some((row) => row(field) !== undefined) ? total(rows, field) : undefined;
  return [...members.values()].map((rows) => ({
    rows,
    totals: aggs.map(({ op, field }) => (op === "count" ? rows.length : sumOf(rows, field))),
  }));
}

/** What was taken off whole orders: without it amount, cost and profit don't add up. */
function discountOf({ group: { aggs } }: GroupedSpec, rows: readonly QueryRow[]): QueryResult["sums"] {
  const parts = ["amount", "costAmount", "profitAmount"];
  // The difference means something only when amount, cost and profit are all asked for.
  if (!parts.every((key) => aggs.some(({ field }) => field === key))) return [];
  // Rows without a profit are left out of all three totals, or their amount would pass for a
  // discount. With amount 100, cost 60 and profit 30, the discount is 10.
  const known = rows.filter((row) => row("profitAmount") !== undefined);
  const [amount = 0, cost = 0, profit = 0] = parts.map((key) => total(known, key));
  const value = roundMoney(amount - cost - profit);
  return value > 0 ? sumsOf("discount", "整单优惠", value, rows) : [];
}

/** One line for each group of records, with what it adds up to. */
export function runGroupedQuery(spec: GroupedSpec, rows: readonly QueryRow[]): QueryResult {
  const { entity, group, having, sort, limit, conds, text } = spec;
  const { by, aggs } = group;
  const read = readerOf(spec);
  // A count is addressed by the name "count", a sum by its field; -1 means the key is no total of
  // this query.
  const placeOf = (key: string) => aggs.findIndex(({ op, field }) => (op === "count" ? op : field) === key);
  // For a ledger query on money out, a total of -500 reads as 500, so a condition of at least 300
  // holds. A missing total counts as 0.
  const totalOf = ({ totals }: Group, key: string) => read(totals[placeOf(key)] ?? 0);
  // A condition on something that is not totalled here is let through instead of emptying the
  // table.
  const meets = (each: Group) => (cond: QueryCondition) =>
    placeOf(cond.field) < 0 || matchesCondition(undefined, totalOf(each, cond.field), cond);

  const found = groupsOf(group, rows).filter((each) => having.every(meets(each)));
  // Any other sort field is ignored, because a group has no single value for it.
  if (sort && (placeOf(sort.field) >= 0 || by.includes(sort.field))) {
    const isTotal = placeOf(sort.field) >= 0;
    const sortValue = (each: Group) => (isTotal ? totalOf(each, sort.field) : valueText(each.rows[0]?.(sort.field)));
    const sign = sort.dir === "asc" ? 1 : -1;
    found.sort((a, b) => sign * compareValues(sortValue(a), sortValue(b)));
  }

  const listed = found.slice(0, limit);
  // Date conditions alone still leave the sums marked as the whole shop's; a search text or
  // another condition removes the mark.
  const isPart = text || conds.some(({ field }) => queryField(entity, field)?.type !== "date");
  const [counted, added] = having.length > 0 ? ["命中笔数", "（命中分组）"] : ["总笔数", isPart ? "" : "（全店）"];
  const { label, route } = QUERY_ENTITIES[entity];
  // Keys go by position (g0, a0), so a field that is both grouped and totalled gets two distinct
  // columns.
  const columns = [
    ...by.map((key, place) => ({ key: `g${place}`, label: fieldLabel(entity, key), align: "left" as const })),
    ...aggs.map(({ op, field }, place) => ({
      key: `a${place}`,
      label: op === "count" ? "笔数" : totalLabel(entity, field),
      align: "right" as const,
    })),
  ];
  const totalText = ({ rows, totals }: Group) =>
    aggs.map(({ op, field }, place) => {
      const value = totals[place];
      if (value === undefined) return "—";
      // sumsOf gives nothing for a quantity in mixed units, so the bare number is shown: "12 张"
      // when the unit is the same throughout, else "12".
      const [sum] = op === "count" ? [] : sumsOf(field, "", value, rows);
      return sum ? sumValue(sum) : String(value);
    });
  const all = aggs.map((_, place) => found.reduce((sum, { totals }) => roundMoney(sum + (totals[place] ?? 0)), 0));
  // A quantity in mixed units yields an empty list, which flatMap drops, so there may be fewer
  // sums than aggs.
  const sums = aggs.flatMap(({ op, field }, place) => {
    if (op === "count") return { key: `count${place}`, label: counted, value: String(all[place]) };
    return sumsOf(field, `${totalLabel(entity, field)}${added}`, all[place] ?? 0, rows);
  });
  // Taken from found, not listed, so the discount covers the same groups as the sums beside it.
  const members = found.flatMap((each) => each.rows);
  return {
    entity,
    label,
    columns,
    rows: listed.map((each) => {
      const [first] = each.rows;
      const names = by.map((key) => cellText(queryField(entity, key), first?.(key)) || "（空）");
      // Same order as columns, group fields first and then totals, since the cells are matched to
      // their keys by place.
      const cells = [...names, ...totalText(each)];
      return Object.fromEntries(columns.map(({ key }, place) => [key, cells[place] ?? ""]));
    }),
    total: found.length,
    shown: listed.length,
    truncated: found.length > listed.length,
    // The last one is what was asked for.
    sums: [...sums.slice(0, -1), ...discountOf(spec, members), ...sums.slice(-1)],
    ...(aggs.at(-1)?.op === "sum" && { asked: Number(read(all.at(-1))) }),
    route,
    handoff: {},
    describe: describeQuery(spec),
    grouped: true,
  };
}
