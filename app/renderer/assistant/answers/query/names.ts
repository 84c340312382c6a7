import { pinyinInitials } from "../../../core/names/searchText";
import { closestMatches, editDistance } from "../../../core/names/typo";
import type { QueryCondition, QueryEntity, QuerySpec } from "../querySpec";
import { isCommonWord, isWordOfTrade } from "./words";

// Whom a question means. People say the beginning of a long name, and mistype it.

export interface FoundName {
  /** As it is on the record. */
  name: string;
  /** As it stands in the question. */
  words: string;
  isWhole: boolean;
}

const SHORTEST = 2;

/** How much of the name the text holds, from its first character on. */
function beginningIn(text: string, name: string): string {
  let length = SHORTEST;
  if (!text.includes(name.slice(0, length))) return "";
  while (length < name.length && text.includes(name.slice(0, length + 1))) length++;
  return name.slice(0, length);
}

/**
 * The name that the text holds, or the longest beginning of one; a whole name goes before a beginning of its length.
 * Nothing when several begin like that.
 */
export function findName(
  text: string,
  names: readonly string[],
  categories: readonly string[] = [],
): FoundName | undefined {
  let best: FoundName | undefined;
  let rivals = 0;
  for (const each of names) {
    const name = each.trim();
    const words = name.length < SHORTEST ? "" : beginningIn(text, name.toLowerCase());
    if (!words || words.length < (best?.words.length ?? 0)) continue;
    const isWhole = words.length === name.length;
    if (isWhole ? isWordOfTrade(name) : isCommonWord(words, categories)) continue;
    const isLonger = words.length > (best?.words.length ?? 0);
    if (isLonger || (isWhole && !best?.isWhole)) {
      best = { name, words, isWhole };
      rivals = 0;
    } else if (!best?.isWhole && best?.name !== name) rivals++;
  }
  // 启明晓学 begins like two of them, and is one with another character.
  return best && rivals === 0 ? best : findMistypedName(text, names);
}

/** The longest of the names that stands in the text in full. Of an account or a colleague nobody says the beginning only. */
export function findWholeName(text: string, names: readonly string[]): FoundName | undefined {
  const found = names.filter((name) => name.length >= SHORTEST && text.includes(name.toLowerCase()));
  const [name] = found.sort((a, b) => b.length - a.length);
  return name === undefined ? undefined : { name, words: name.toLowerCase(), isWhole: true };
}

/** With another character a shorter name is somebody else's. */
const SHORTEST_MISTYPED = 4;

/** The one name that is written with another character of the same sound: 兰天 for 蓝天. */
function findMistypedName(text: string, names: readonly string[]): FoundName | undefined {
  const found: FoundName[] = [];
  for (const each of names) {
    const name = each.trim().toLowerCase();
    if (name.length < SHORTEST_MISTYPED || name.length > text.length) continue;
    for (let at = 0; at + name.length <= text.length; at++) {
      if (text[at] !== name[0] && text[at + name.length - 1] !== name[name.length - 1]) continue;
      const words = text.slice(at, at + name.length);
      if (editDistance(words, name) !== 1 || pinyinInitials(words) !== pinyinInitials(name)) continue;
      found.push({ name: each.trim(), words, isWhole: true });
      break;
    }
  }
  return found.length === 1 ? found[0] : undefined;
}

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
