import { asListOf, asNumber, asObject, asText, asTexts, isPlainObject } from "../../../core/basics/values";
import type { QueryCondition, QueryOperator, QuerySpec } from "../querySpec";
import {
  isQueryEntity,
  QUERY_DEFAULT_LIMIT,
  QUERY_ENTITIES,
  QUERY_MAX_LIMIT,
  type QueryField,
  queryField,
} from "./entities";

// A query comes from a model or from guesses at a sentence: each part is read for itself, and a wrong one is left out.

const CONDITIONS = 8;
const HAVING = 4;
const LISTED_VALUES = 20;

const filledText = (value: unknown) => asText(value).trim() || undefined;
const bound = (value: unknown) => asNumber(value) ?? filledText(value);

function pair(value: unknown) {
  if (!Array.isArray(value) || value.length !== 2) return undefined;
  const [numbers, texts] = [value.map(asNumber), value.map(filledText)];
  return [numbers, texts].find((read) => read.every((each) => each !== undefined));
}

function oneOrMore(value: unknown) {
  const known = Array.isArray(value)
    ? value.filter((each) => typeof each === "string" || asNumber(each) !== undefined)
    : [];
  return known.length > 0 ? known.slice(0, LISTED_VALUES) : undefined;
}

/** The value of a condition by its operator; nothing for one that cannot be compared. */
const VALUE_OF: Readonly<Record<QueryOperator, (value: unknown) => unknown>> = {
  eq: (value) => (typeof value === "string" || typeof value === "boolean" ? value : asNumber(value)),
  // Of several texts any will do.
  contains: (value) => (Array.isArray(value) ? oneOrMore(value) : filledText(value)),
  gte: bound,
  lte: bound,
  between: pair,
  in: oneOrMore,
  notempty: () => true,
  empty: () => true,
};

const isOperator = (value: string): value is QueryOperator => Object.hasOwn(VALUE_OF, value);

type FindField = (key: unknown) => QueryField | undefined;

const LIMITS: readonly QueryOperator[] = ["gte", "lte", "between"];

/** The limit of an amount may come as a text. Compared as one, 500 would lie above "1000". */
function asFigures(value: unknown) {
  const figures = [value].flat().map((each) => asNumber(typeof each === "string" ? Number(each) : each));
  if (figures.includes(undefined)) return undefined;
  return Array.isArray(value) ? figures : figures[0];
}

function readValue({ type }: QueryField, op: QueryOperator, given: unknown) {
  const value = VALUE_OF[op](given);
  return type === "number" && LIMITS.includes(op) ? asFigures(value) : value;
}

function readCondition(raw: unknown, findField: FindField): QueryCondition | null {
  const { field: key, op: written, value: given } = asObject(raw);
  const [field, op] = [findField(key), asText(written)];
  const value = field && isOperator(op) ? readValue(field, op, given) : undefined;
  if (!field || !isOperator(op) || value === undefined) return null;
  return op === "empty" || op === "notempty" ? { field: field.key, op } : { field: field.key, op, value };
}

type Group = NonNullable<QuerySpec["group"]>;

function readGroup(raw: unknown, findField: FindField): Group | undefined {
  const { by: names, aggs: given } = asObject(raw);
  const by = asTexts(names).filter((key) => (findField(key)?.type ?? "number") !== "number");
  const aggs = asListOf(given, (each): Group["aggs"][number] | null => {
    const { field, op } = asObject(each);
    if (op === "count") return { field: "", op };
    return op === "sum" && findField(field)?.type === "number" ? { field: asText(field), op } : null;
  });
  return by.length > 0 && aggs.length > 0 ? { by: by.slice(0, 2), aggs: aggs.slice(0, 3) } : undefined;
}

export interface ValidQuery {
  spec: QuerySpec;
  /** A part was left out that the title may speak of: the query tells something wider than was asked for. */
  isWider: boolean;
}

/** The query without all that cannot be run; null when nothing is left to select or to add up. */
export function validateQuerySpec(raw: unknown): ValidQuery | null {
  if (!isPlainObject(raw) || !isQueryEntity(raw.entity)) return null;
  const { entity } = raw;
  const findField: FindField = (key) => queryField(entity, asText(key));

  const asked = Array.isArray(raw.conds) ? raw.conds : [];
  const conds = asListOf(asked, (each) => readCondition(each, findField)).slice(0, CONDITIONS);
  const text = asText(raw.text).trim().slice(0, 40);
  const group = readGroup(raw.group, findField);
  const isTotal = (key: string) => group?.aggs.some(({ field }) => field !== "" && field === key) ?? false;
  const askedTotals = group && Array.isArray(raw.having) ? raw.having : [];
  const having = asListOf(askedTotals, (each) => readCondition(each, findField))
    .filter(({ field }) => isTotal(field))
    .slice(0, HAVING);
  const sort = asObject(raw.sort);
  const isByCount = sort.field === "count" && group?.aggs.some(({ op }) => op === "count");
  const sortField = isByCount ? "count" : findField(sort.field)?.key;
  const limit = asNumber(raw.limit);
  const sum = asTexts(raw.sum).filter((key) => findField(key)?.type === "number");
  const show = asTexts(raw.show).filter((key) => findField(key));
  if (conds.length === 0 && !text && !group && sum.length === 0) return null;

  const spec: QuerySpec = {
    entity,
    conds,
    ...(text && { text }),
    ...(sortField && { sort: { field: sortField, dir: sort.dir === "asc" ? "asc" : "desc" } }),
    limit: limit === undefined ? QUERY_DEFAULT_LIMIT : Math.min(QUERY_MAX_LIMIT, Math.max(1, Math.round(limit))),
    sum: sum.slice(0, 3),
    ...(group && { group }),
    ...(having.length > 0 && { having }),
    ...(show.length > 0 && { show }),
    ...(typeof raw.label === "string" && { label: raw.label.trim().slice(0, 60) }),
  };
  const isLost = conds.length < asked.length || having.length < askedTotals.length;
  return { spec, isWider: isLost || (isPlainObject(raw.group) && !group) };
}

/** Every field that the query looks at. */
export const fieldsOf = ({ conds, sum, sort, group, show }: QuerySpec): string[] => [
  ...conds.map(({ field }) => field),
  ...sum,
  ...(group ? [...group.by, ...group.aggs.map(({ field }) => field)] : []),
  ...(sort ? [sort.field] : []),
  ...(show ?? []),
];

/**
 * A list of everything is asked for by the field that every record fills. Records made elsewhere may lack it, so it
 * selects nothing.
 */
export const isStandIn = ({ entity, text, conds }: QuerySpec, { field, op }: QueryCondition) =>
  op === "notempty" && field === QUERY_ENTITIES[entity].textFields[0] && conds.length === 1 && !text;
