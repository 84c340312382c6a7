import { closestMatches } from "../../../core/names/typo";
import { isCommonWord } from "../../../core/reading/names";
import type { QueryCondition, QueryEntity, QuerySpec } from "../querySpec";

// Whom a query means, also one that was made elsewhere.

/** The known name that is meant; the text itself when none is, or several may be. */
function canonicalName(text: string, names: readonly string[], categories: readonly string[]): string {
  const wanted = text.trim();
  if (!wanted || names.includes(wanted)) return wanted || text;
  if (isCommonWord(wanted, categories)) return text;
  const alike = names.filter((name) => name.includes(wanted) || wanted.includes(name));
  const [only, ...more] = alike.length > 0 ? alike : closestMatches(wanted, names);
  return only && more.length === 0 ? only : text;
}

/** Finds the records of the name. One that others contain, too, means its bearer alone: 华兴 is not 华兴科技. */
export const nameCondition = (field: string, name: string, names: readonly string[]): QueryCondition => {
  const isPartOfOther = names.some((other) => other !== name && other.includes(name));
  return { field, op: isPartOfOther && names.includes(name) ? "eq" : "contains", value: name };
};

const NAME_FIELDS: Partial<Record<QueryEntity, string>> = {
  customer: "name",
  order: "customerName",
  quote: "customerName",
  item: "customerName",
  purchase: "supplierName",
  supply: "supplierName",
};

/** Whether a customer's or supplier's name may stand in the query. */
export const namesSomebody = ({ entity, conds, text }: QuerySpec) =>
  NAME_FIELDS[entity] !== undefined && (Boolean(text) || conds.some(({ field }) => field === NAME_FIELDS[entity]));

/**
 * The query with the names as they are on the records. A title that speaks of another name is taken away.
 */
export function withKnownNames(spec: QuerySpec, names: readonly string[], categories: readonly string[]): QuerySpec {
  const nameField = NAME_FIELDS[spec.entity] ?? "";
  let isOther = false;
  const known = (value: unknown) => {
    if (typeof value !== "string") return value;
    const name = canonicalName(value, names, categories);
    isOther ||= !name.includes(value.trim());
    return name;
  };
  const settle = (cond: QueryCondition): QueryCondition => {
    if (cond.field !== nameField) return cond;
    if (Array.isArray(cond.value)) return { ...cond, value: cond.value.map(known) };
    const name = known(cond.value);
    return cond.op === "contains" && typeof name === "string"
      ? nameCondition(nameField, name, names)
      : { ...cond, value: name };
  };
  const conds = spec.conds.map(settle);
  const { text: searched, ...rest } = spec;
  const text = searched && String(known(searched));
  // Looked for as a text, 华兴 would be found in 华兴科技, too.
  const isName = text && spec.entity !== "customer" && names.includes(text);
  return {
    ...rest,
    conds: isName ? [...conds, nameCondition(nameField, text, names)] : conds,
    ...(text && !isName ? { text } : {}),
    ...(isOther ? { label: "" } : {}),
  };
}
