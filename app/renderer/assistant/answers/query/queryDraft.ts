import type { QueryCondition, QueryEntity, QuerySpec } from "../querySpec";
import { QUERY_ENTITIES } from "./entities";
import { daysGiven, type Given, namesGiven, type Question } from "./question";

// What a question asks for, with the days, the names and the kind of customers that it tells.

/** A query, and whether everybody whom the question names has a place in it. */
export interface Draft {
  spec: QuerySpec;
  isNamed: boolean;
  /** Some of its words are only looked for. */
  isGuess?: boolean;
}

interface Plan {
  conds?: readonly QueryCondition[];
  /** The title's words before the days, and behind them. */
  before?: string;
  after: string;
  /** What the title says of the days, or instead of them. */
  days?: (label: string) => string;
  always?: string;
  rest: Partial<QuerySpec>;
}

const WALK_INS: Given = { cond: { field: "customerId", op: "empty" }, label: "散户（未挂客户档案）" };

/** Adds the days and the names to what a pattern asks for. */
export function draft(question: Question, entity: QueryEntity, plan: Plan): Draft {
  const days = daysGiven(question, entity);
  const names = namesGiven(question, entity);
  const given: Given[] = [...days, ...(names ?? [])];
  const isOrder = entity === "order";
  const levels = isOrder ? levelGiven(question) : [];
  if (isOrder && question.use(/散户|散客/)) levels.push(WALK_INS);
  const [day] = days;
  const label = [
    QUERY_ENTITIES[entity].label,
    ...[...(names ?? []), ...levels].map((each) => each.label),
    plan.before,
    day ? (plan.days?.(day.label) ?? day.label) : plan.always,
    plan.after,
  ];
  const conds = [...(plan.conds ?? []), ...[...given, ...levels].map(({ cond }) => cond)];
  const spec = { entity, conds, limit: 20, sum: [], ...plan.rest, label: label.filter(Boolean).join(" · ") };
  return { spec, isNamed: names !== null };
}

/** The customers' level, which orders know. */
export function levelGiven({ use }: Question): Given[] {
  if (use(/vip客户|vip/)) return [{ cond: { field: "customerLevel", op: "eq", value: "vip" }, label: "VIP" }];
  if (use(/同行客户|同行/)) return [{ cond: { field: "customerLevel", op: "eq", value: "trade" }, label: "同行" }];
  return [];
}
