import { addDays } from "../../core/basics/dates";
import { IS_LOCAL_EDITION } from "../../core/edition";
import type { Sentence } from "../../core/reading/readSentence";
import { A_MONTH } from "./followUps";
import { QUERY_ENTITIES, queryField } from "./query/entities";
import { readQuestion } from "./query/question";
import { type Asked, askedWords } from "./query/questionWords.data";
import { type Given, MEASURES, ROLE_FIELDS, stateOf } from "./query/topics";
import { isStandIn } from "./query/validateQuery";
import type { QueryCondition, QuerySpec } from "./querySpec";
import type { SessionMemory } from "./sessionMemory";

// A few words that ask the last question again for other days, another state or somebody else.

export interface FollowUp {
  spec: QuerySpec;
  /** Tells what was taken from the last question. */
  note: string;
  /** Whom it is about now. */
  customer?: string;
}

/** Only where a model could have been asked. */
export const LOCAL = IS_LOCAL_EDITION ? "" : "本地重算，没有重新问模型。";

/** What tells the same of a record: a drawer is of a kind, and an order in waiting is neither paid nor unpaid. */
const SAME = [
  ["accountKind", "accountName"],
  ["kind", "name"],
  ["auditStatus", "status"],
  ["text", "customerName", "supplierName", "name"],
];

/**
 * The last question with what is said now in the place of what tells the same. Where more of it stays, the title is left to
 * tell all: nobody may take the part for the whole.
 */
function changed(spec: QuerySpec, { cond, label }: Given, more: Partial<QuerySpec> = {}): QuerySpec {
  const typeOf = (field: string) => queryField(spec.entity, field)?.type;
  const fields = SAME.find(([field]) => field === cond.field) ?? [cond.field];
  const isReplaced = ({ field }: QueryCondition) =>
    fields.includes(field) || (typeOf(cond.field) === "date" && typeOf(field) === "date");
  const kept = spec.conds.filter((each) => !isReplaced(each) && !isStandIn(spec, each));
  const isAlone = kept.length === 0 && !spec.text && !spec.group;
  const [conds, text] = cond.field === "text" ? [kept, { text: String(cond.value) }] : [[...kept, cond], {}];
  return { ...spec, ...text, ...more, conds, label: isAlone ? `${QUERY_ENTITIES[spec.entity].label} · ${label}` : "" };
}

/** The days that a query is about. */
export function daysAsked({ conds, entity }: QuerySpec): readonly string[] {
  const days = conds.find(({ field, op }) => op === "between" && queryField(entity, field)?.type === "date")?.value;
  return Array.isArray(days) ? days.map(String) : [];
}

export const isAboutDebt = ({ conds, sum }: QuerySpec) =>
  sum.includes("unpaidAmount") ||
  conds.some(({ field, value }) => field === "unpaidAmount" || (Array.isArray(value) && value.includes("unpaid")));

/** A sum of all that was ever done. What is owed, in stock or in a purse is of no days. */
export const isOfAllTimes = (spec: QuerySpec) =>
  (spec.sum.length > 0 || spec.group !== undefined) &&
  !isAboutDebt(spec) &&
  QUERY_ENTITIES[spec.entity].dateField !== undefined &&
  daysAsked(spec).length === 0;

/** Words that say no more than that it is about the same records. */
const SAME_RECORDS = askedWords("orders customers yuan list");

/**
 * The query of the last question as the sentence changes it; null when the sentence is a question of its own. For questions
 * that the service has understood and this computer has not.
 */
export function rewriteFollowUp(sentence: Sentence, { task, lastQuerySpec: last }: SessionMemory): FollowUp | null {
  if (task !== "query" || !last) return null;
  const { about, days, names, goods, figures, unread } = readQuestion(sentence);
  // Totals of customers are no orders.
  if ((last.group && about.has("orders")) || goods.length > 0) return null;
  const follow = (spec: QuerySpec | null, note: string, customer?: string): FollowUp | null =>
    spec && { spec: structuredClone(spec), note: `${note}。${LOCAL}`, ...(customer && { customer }) };

  if (about.has("again")) return follow(last, "按上一问的条件又查了一遍");
  const [word = "", otherWord] = unread;
  if (otherWord) return null;
  const { dateField = "" } = QUERY_ENTITIES[last.entity];
  const between = (label: string, ...value: string[]): Given => ({
    cond: { field: dateField, op: "between", value },
    label,
  });
  const named = (name: string) =>
    follow(
      changed(last, { cond: { field: "text", op: "contains", value: name }, label: name }),
      `接着上一问，换成了「${name}」`,
      name,
    );
  const [day, otherDay] = days;
  if (day && A_MONTH.test(day.words)) {
    const [from, to] = daysAsked(last);
    const more = from && to ? changed(last, between("近两个月", addDays(from, -30), to)) : null;
    return follow(more, "接着上一问，把区间又往前扩了一个月");
  }

  // The orders of another question may hide what somebody owes.
  const isSame = (each: Asked) => SAME_RECORDS.includes(each) || (each === "owed" && isAboutDebt(last));
  const [asked, other] = [...about].filter((each) => !isSame(each));
  if (other || figures.length > 0) return null;
  if (!asked) return null;
  const [name, another] = names;
  if (word || another) return null;
  if (day && !otherDay) {
    const spec = dateField ? changed(last, between(day.words, day.from, day.to)) : null;
    return follow(spec, `接着上一问，只看「${day.words}」`);
  }
  if (!name) {
    const given = stateOf(last.entity, asked);
    // 提成呢 behind a sum asks for another one.
    const measure = last.sum.length > 0 && MEASURES[last.entity]?.[asked];
    return follow(
      given ? changed(last, given, measure ? { sum: [measure] } : {}) : null,
      `接着上一问，只看「${given?.label}」`,
    );
  }
  if (name.meant.length > 1 || name.kind === "category") return null;
  if (name.kind === "customer" || name.kind === "supplier") return named(name.name);
  const field = ROLE_FIELDS[last.entity][name.kind];
  const label = name.kind === "colleague" ? `${name.name}经手` : name.name;
  const spec = field ? changed(last, { cond: { field, op: "eq", value: name.meant[0] }, label }) : null;
  return follow(spec, `接着上一问，换成了「${name.name}」`);
}
