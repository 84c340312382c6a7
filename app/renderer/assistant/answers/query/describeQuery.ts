/*
 * Puts a query into one line of words, its parts joined by dots. A label that the query brings
 * along wins over all of it, which is why runCheckedQuery empties the label once a condition was
 * lost. Ledger records with direction "in" read 资金流水 · 方向＝收入.
 */
import type { QueryCondition, QueryEntity, QuerySpec } from "../querySpec";
import { valuesOf, valueText, wordOf } from "./conditions";
import { fieldLabel, QUERY_ENTITIES, queryField } from "./entities";
import { isStandIn } from "./validateQuery";

// A query in words.

function describeCondition(entity: QueryEntity, cond: QueryCondition): string {
  const field = queryField(entity, cond.field);
  const label = field?.label ?? "";
  // Stored keys become their words, and a value without a word stands as it is.
  const words = valuesOf(cond).map((each) => wordOf(field, each) ?? valueText(each));
  switch (cond.op) {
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
    // Both "eq" and "in" end here, so several values read 方向＝收入~支出.
    default:
      return `${label}＝${words.join("~")}`;
  }
}

export function describeQuery(spec: QuerySpec): string {
  const { entity, conds, text, group, having = [], label } = spec;
  if (label) return label;
  return [
    QUERY_ENTITIES[entity].label,
    ...conds.filter((cond) => !isStandIn(spec, cond)).map((cond) => describeCondition(entity, cond)),
    text && `含「${text}」`,
    ...having.map((cond) => describeCondition(entity, cond)),
    group && `按${group.by.map((key) => fieldLabel(entity, key)).join("、")}汇总`,
  ]
    .filter(Boolean)
    .join(" · ");
}
