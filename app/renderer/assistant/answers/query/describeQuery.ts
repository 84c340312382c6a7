import type { ListFilters } from "../../client/assistantActions";
import type { QueryCondition, QueryEntity, QuerySpec } from "../querySpec";
import { storedKey, valueText, wordOf } from "./conditions";
import { fieldLabel, QUERY_ENTITIES, queryField } from "./entities";
import { isStandIn } from "./validateQuery";

// A query in words, and as the filters of the page that lists the same records.

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [value]);

function describeCondition(entity: QueryEntity, { field: key, op, value }: QueryCondition): string {
  const field = queryField(entity, key);
  const label = field?.label ?? "";
  const words = listOf(value).map((each) => wordOf(field, each) ?? valueText(each));
  switch (op) {
    case "between":
      return `${label} ${words.join(" 至 ")}`;
    case "gte":
      return `${label} ≥ ${words.join("~")}`;
    case "lte":
      return `${label} ≤ ${words.join("~")}`;
    case "contains":
      return `${label}含「${words.join("~")}」`;
    case "notempty":
      return `${label}非空`;
    case "empty":
      return `${label}为空`;
    default:
      return `${label}＝${words.join("~")}`;
  }
}

export function describeQuery(spec: QuerySpec): string {
  const { entity, conds, text, group, label } = spec;
  if (label) return label;
  return [
    QUERY_ENTITIES[entity].label,
    ...conds.filter((cond) => !isStandIn(spec, cond)).map((cond) => describeCondition(entity, cond)),
    text && `含「${text}」`,
    group && `按${group.by.map((key) => fieldLabel(entity, key)).join("、")}汇总`,
  ]
    .filter(Boolean)
    .join(" · ");
}

const SEARCHED_NAMES = ["customerName", "supplierName", "payee", "counterparty", "name", "code", "phone"];
const AMOUNTS = ["totalAmount", "amount", "unpaidAmount"];
const NAMING = ["eq", "in", "contains"];

function filtersOf(entity: QueryEntity, { field, op, value }: QueryCondition): ListFilters {
  const [first, last] = listOf(value);
  const range = { from: op !== "lte" && first, to: op === "lte" || op === "eq" ? first : op === "between" && last };
  if (field === QUERY_ENTITIES[entity].dateField) {
    return { ...(range.from ? { from: String(range.from) } : {}), ...(range.to ? { to: String(range.to) } : {}) };
  }
  if (AMOUNTS.includes(field)) {
    // Whatever is open at all is a tab of the page.
    if (entity === "purchase" && field === "unpaidAmount" && op === "gte" && Number(first) <= 0.01) {
      return { status: "unpaid" };
    }
    const [amountMin, amountMax] = [range.from, range.to].map((limit) => (limit === false ? undefined : Number(limit)));
    return { ...(amountMin !== undefined && { amountMin }), ...(amountMax !== undefined && { amountMax }) };
  }
  if (!NAMING.includes(op)) return {};
  const key = storedKey(queryField(entity, field), first);
  if (SEARCHED_NAMES.includes(field)) {
    const isWhole = op === "eq" && field === "customerName" && QUERY_ENTITIES[entity].route === "orders";
    return isWhole ? { customer: key } : { search: key };
  }
  switch (field) {
    case "status":
      return { status: key };
    case "auditStatus":
      return key === "pending" ? { status: key } : {};
    case "category":
      return { category: key };
    case "operatorName":
      return { operator: key };
    case "level":
      return { level: key };
    default:
      return {};
  }
}

/** The filters with which the page shows the same records. */
export function queryHandoff({ entity, conds, text }: QuerySpec): ListFilters {
  const filters: ListFilters = Object.assign({}, ...conds.map((cond) => filtersOf(entity, cond)));
  return { only: true, ...filters, ...(text && { search: text }) };
}
