import { daysUntil } from "../../../core/basics/dates";
import type { DayBounds } from "../../../core/periods";
import { isA } from "../../../core/reading/pieces";
import type { QuerySpec } from "../querySpec";
import { isAbout } from "./besideWords";
import { QUERY_ENTITIES } from "./entities";
import type { Question } from "./question";
import { askedWords } from "./questionWords.data";
import { DIMENSIONS, type Dimension, type Topic } from "./topics";

// How the records of a topic are asked for: one by one or in groups, in which order, and how many.

/** The words that say so. They mean the same whatever the question is about. */
export const SHAPE_WORDS = askedWords(
  "much yuan how list count orders times people payments sorts who whichOne what when month kinds part where staff accounts " +
    "last latest earliest longest most least dearest cheapest first ranking by each grouped daily perMonth oneOrder",
);

export interface Shape {
  /** One line for each of these. */
  by: readonly string[];
  /** Each line tells how many records it stands for. */
  isCounted: boolean;
  sort?: QuerySpec["sort"];
  /** So many were asked for. */
  limit?: number;
  /** What was asked for and is no column of such a list. */
  show: readonly string[];
}

const PURSES = askedWords("cash wechat alipay bank");

const isLong = ({ from, to }: DayBounds) => (daysUntil(from, to) ?? 0) > 31;

/** What is to be told apart: 谁, 哪个月, 什么. */
function dimensionsOf({ about, names, days, limit }: Question): Dimension[] {
  const has = (words: string) => isAbout(about, words);
  // 现金和微信各收了多少, 微信收的和现金收的哪个多
  if (PURSES.filter((word) => about.has(word)).length > 1 && has("each|most|least|what")) return ["purse"];
  const found: Dimension[] = [
    ...(has("staff") ? (["staff"] as const) : has("who|whichOne|people") ? (["who"] as const) : []),
    ...(has("month|perMonth") ? (["month"] as const) : has("when|daily") ? (["when"] as const) : []),
    ...(has("kinds|part|where") ? (["kinds"] as const) : []),
    ...(has("accounts") ? (["purse"] as const) : []),
  ];
  // 欠款客户有哪些 asks for customers, and 谁买了什么 for both.
  const isPlain = found.length === 0;
  if (isPlain && has("customers|suppliers") && !names.some(isA("customer", "supplier"))) return ["who"];
  // 电费这三个月各多少
  if (isPlain && has("each") && names.length === 1 && days.some(isLong)) return ["month"];
  // 欠账三千以上的: by all that they owe, and not by one order.
  if (isPlain && limit && has("owed !orders")) return ["who"];
  return has("what|sorts") || (isPlain && has("products")) ? [...found, "what"] : found;
}

/** No two records have the same. */
const ONLY_SHOWN = ["goods", "remark"];

/** Nothing when such records cannot be told like that. */
export function shapeOf(question: Question, topic: Topic, measure: string | undefined): Shape | undefined {
  const { about, figures, names } = question;
  const has = (words: string) => isAbout(about, words);
  const columns = DIMENSIONS[topic.entity];
  const day = QUERY_ENTITIES[topic.entity].dateField;
  // A sum tells which order it is, and not which of its lines, as 最大的那单 does.
  const isOfOrder = question.limit?.op === "eq" || (has("oneOrder !count") && has("most|least|dearest|cheapest"));
  if (topic.entity === "item" && isOfOrder) return undefined;
  const asked = topic.isTicket ? [] : dimensionsOf(question);
  if (asked.some((each) => columns[each] === undefined)) return undefined;

  const isRanked = has("most|least|dearest|cheapest|ranking|first");
  // 那单1475 tells which order it is, and 打九折的 may be several customers.
  const isOne = has("oneOrder|last|earliest") || (question.limit?.op === "eq" && topic.entity !== "customer");
  const isEach = has("by|each|grouped|daily") || (names.length > 1 && !has("together"));
  const told = [...new Set(asked.flatMap((each) => columns[each] || []))];
  // 什么时候交的 asks for days, and not for what each of them came to.
  const isDay = asked.includes("when") && !isRanked && !isEach;
  const isAlone =
    asked.length > 0 && (told.length === 0 || told.some((field) => ONLY_SHOWN.includes(field))) && !isRanked;
  // 最大的三单是谁的
  const areOrders = figures.some((figure) => figure.kind === "count" && /[单笔]/.test(figure.unit)) && has("orders");
  // 墨水谁家便宜: the price of a bottle, and not what all of them came to.
  const isPriced = topic.entity === "supply" && has("cheapest|dearest");
  const isRecord = isPriced || topic.isTicket || areOrders || isOne || isDay || has("longest") || isAlone;
  // 三个人的工资各多少
  const usually = topic.by === "kinds" && names.some(isA("category")) ? "who" : topic.by;
  const usual =
    (isRanked || isEach || topic.isGrouped) && usually && (!has("orders") || has("each"))
      ? columns[usually]
      : undefined;
  const groups = told.filter((field) => !ONLY_SHOWN.includes(field)).slice(0, 2);
  const by = isRecord ? [] : groups.length > 0 ? groups : usual ? [usual] : [];

  // 王建国和李姐上次什么时候来的: one record tells of one of them.
  if (has("last") && names.filter(isA("customer", "supplier")).length > 1) return undefined;
  // 已开票和没开票的各多少: where nothing is told apart, one figure is none of each.
  // 收的和退的各多少 are told apart by their direction.
  if (
    has("each") &&
    !topic.isBothWays &&
    asked.length + by.length + question.goods.length + figures.length === 0 &&
    names.length < 2
  )
    return undefined;
  // 哪个供货商最贵 asks for no sum.
  if (by.length > 0 && asked.includes("who") && has("dearest|cheapest")) return undefined;

  const [figure] = figures;
  // 哪个月客人最多
  const isOfPeople = has("customers|people") && by.some((each) => each === "month" || each === day);
  const isCounted = by.length > 0 && (isOfPeople || has("came|orders|ordered|payments")) && !has("much|yuan");
  // The greatest discount is the lowest rate.
  const dir = has("least|cheapest") || measure === "discountRate" ? "asc" : "desc";
  const inOrder = (): Shape["sort"] => {
    if (by.length === 0 && day && has("earliest|longest")) return { field: day, dir: "asc" };
    if (by.length === 0 && day && (has("last|latest") || isDay)) return { field: day, dir: "desc" };
    const [time] = by.filter((each) => each === "month" || each === day);
    if (time && !isRanked) return { field: time, dir: "asc" };
    if (isPriced) return { field: "unitCost", dir };
    const field = isCounted && (isOfPeople || has("times|came|orders|payments")) ? "count" : measure;
    return field && (by.length > 0 || isRanked || isOne || has("creditDays longest")) ? { field, dir } : undefined;
  };
  const sort = inOrder();
  const isSome = isRanked || isOne || has("latest");
  // 进价比上回涨了几块
  const isChange = isOne && topic.entity === "supply" && has("compared|better|dearer");
  const limit = isChange ? 2 : isSome && figure && "value" in figure ? figure.value : isOne ? 1 : undefined;
  // What is asked for stands in no usual column: 三折页算她多少一张, 额度最高的是谁.
  const wanted = [...told, ...(has("price") && topic.entity === "item" ? ["price"] : []), measure ?? ""];
  const { columns: listed } = QUERY_ENTITIES[topic.entity];
  const show = by.length > 0 ? [] : wanted.filter((field) => field !== "" && !listed.includes(field));
  return { by, isCounted, ...(sort && { sort }), ...(limit && { limit }), show };
}
