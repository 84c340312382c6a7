import { compareTexts, compareZh } from "../../../core/basics/texts";
import type { QueryCondition, QueryEntity } from "../querySpec";
import { QUERY_ENTITIES, type QueryField } from "./entities";
import { ITEM_NAMES, type QueryRow } from "./queryRows";

// Whether a record is among those that were asked for.

export const valueText = (value: unknown) =>
  value === undefined || value === null ? "" : typeof value === "boolean" ? (value ? "是" : "否") : String(value);

/** A condition names one value or several. */
export const valuesOf = ({ value }: Pick<QueryCondition, "value">): readonly unknown[] =>
  Array.isArray(value) ? value : [value];

/** What a stored key is called, for one of a few known ones. */
export const wordOf = (field: QueryField | undefined, value: unknown): string | undefined => {
  const key = valueText(value);
  return field?.words && Object.hasOwn(field.words, key) ? field.words[key] : undefined;
};

/** The key under which a value is stored, also when it was told by its word. */
export const storedKey = (field: QueryField | undefined, value: unknown): string =>
  Object.entries(field?.words ?? {}).find(([, word]) => word === value)?.[0] ?? valueText(value);

const isSame = (field: QueryField | undefined, a: unknown, b: unknown) =>
  valueText(a) === valueText(b) || (field?.type === "enum" && storedKey(field, a) === storedKey(field, b));

/** How a value lies to a limit: below zero, zero or above. Not a number for a missing value where a number is needed. */
function compareTo(limit: unknown, value: unknown): number {
  if (typeof limit === "number") return typeof value === "number" ? value - limit : Number.NaN;
  return compareTexts(valueText(value), valueText(limit));
}

export function matchesCondition(field: QueryField | undefined, value: unknown, { op, value: wanted }: QueryCondition) {
  switch (op) {
    case "notempty":
      return valueText(value).trim() !== "";
    case "empty":
      return valueText(value).trim() === "";
    case "eq":
      if (typeof wanted === "boolean" && field?.type !== "enum") return Boolean(value) === wanted;
      return typeof wanted === "number" && field?.type !== "enum"
        ? compareTo(wanted, value) === 0
        : isSame(field, value, wanted);
    case "contains":
      return [wanted].flat().some((each) => valueText(value).toLowerCase().includes(valueText(each).toLowerCase()));
    case "gte":
      return compareTo(wanted, value) >= 0;
    case "lte":
      // What has no date lies before none.
      return valueText(value) !== "" && compareTo(wanted, value) <= 0;
    case "between":
      if (!Array.isArray(wanted) || wanted.length !== 2) return true;
      return compareTo(wanted[0], value) >= 0 && compareTo(wanted[1], value) <= 0;
    case "in":
      return Array.isArray(wanted) && wanted.some((each) => isSame(field, value, each));
  }
}

/** Whether one of the texts of the record holds the words as they stand. */
export function holdsText(entity: QueryEntity, row: QueryRow, text: string): boolean {
  const wanted = text.toLowerCase();
  const holds = (value: unknown) => valueText(value).toLowerCase().includes(wanted);
  const fields = QUERY_ENTITIES[entity].textFields;
  return fields.some((key) => holds(row(key))) || holds(row(ITEM_NAMES));
}

/** The order of two values, the smaller first. */
export function compareValues(a: unknown, b: unknown, type?: QueryField["type"]): number {
  if (typeof a === "number" && typeof b === "number") return a - b;
  if (typeof a === "boolean" && typeof b === "boolean") return Number(a) - Number(b);
  // The Chinese collation is slow, and dates are in order without it.
  return type === "date" ? compareTo(b, a) : compareZh(valueText(a), valueText(b));
}
