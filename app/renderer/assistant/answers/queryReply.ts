import { formatFixed } from "../../core/basics/numbers";
import type { Sentence } from "../../core/reading/readSentence";
import type { Money } from "../../core/records/common";
import { replyWith } from "./aiAnswers";
import type { AssistantReply } from "./assistantReply";
import { readQuestion } from "./query/question";
import { isPartOfDay } from "./query/questionDays";
import { questionPieces } from "./query/questionPieces";
import { type Asked, askedWords } from "./query/questionWords.data";
import type { QueryEntity, QueryResult, QuerySpec } from "./querySpec";

// The records that answer a question, told in one sentence.

const QUERY_FOLLOWUP_CHIPS: Readonly<Record<QueryEntity, readonly string[]>> = {
  order: ["本月未结的单据", "本月金额大于1000的单据", "最近30天的单据"],
  item: ["喷绘这个月利润多少", "本月单据明细"],
  customer: ["客户名单", "VIP客户有哪些"],
  account: ["各账户余额", "最近的流水"],
  ledger: ["今天收了多少钱", "本月收入合计", "最近的流水"],
  purchase: ["本月进货", "未付的进货单"],
  expense: ["本月支出合计", "房租支出"],
  income: ["本月其他收入合计", "卖废纸收入"],
  quote: ["待跟进的报价单", "本月报价"],
  product: ["货品名单", "价格最高的货品"],
};

function describeCount({ describe, total, shown, sums, truncated }: QueryResult): string {
  if (total === 0) {
    return sums.length > 0
      ? `${describe} —— 没有符合条件的记录（合计 0）。可以去掉一两个条件再试。`
      : `${describe} —— 没有查到符合条件的记录，可以去掉一两个条件再试。`;
  }
  return `${describe}：共 ${total} 条${truncated ? `，先显示前 ${shown} 条` : ""}。`;
}

const isMoneyIn = ({ entity, conds }: QuerySpec) =>
  entity === "ledger" && conds.some(({ field, value }) => field === "direction" && value === "in");

/** The answer that a query has found; a note tells what was changed or left out on the way. */
export function buildQueryReply(
  { result, spec, received }: { result: QueryResult; spec: QuerySpec; received?: Money },
  source: AssistantReply["source"],
  ...notes: readonly (string | undefined)[]
): AssistantReply {
  const refunds = isMoneyIn(spec) ? "（退款另记为支出，这里没有扣掉）" : "";
  const note = notes.filter(Boolean).join(" ");
  const later =
    received === undefined ? "" : `按收钱的日子算是 ${formatFixed(received)} 元：后来才收的钱，流水里列在开单那天。\n`;
  return replyWith(later + describeCount(result) + refunds, {
    followups: [...QUERY_FOLLOWUP_CHIPS[spec.entity]],
    source,
    ...(note && { note }),
    result,
    querySpec: spec,
  });
}

const LINES_TOLD = 3;
const ORDER = askedWords("most least ranking");

const asksFor = (words: readonly Asked[]) => (sentence: Sentence) => {
  const { about } = readQuestion(sentence);
  return words.some((word) => about.has(word));
};

type Row = QueryResult["rows"][number];

/** What is asked for stands in a column that a narrow panel hides: these are told in words as well. */
const TOLD: readonly { entity: QueryEntity; isAsked(sentence: Sentence): boolean; line(row: Row): string }[] = [
  {
    entity: "product",
    isAsked: asksFor(["stock", "left", "enough"]),
    line: ({ name, stock, unit }) => (Number(stock) ? `${name}：库存 ${stock} ${unit}` : `${name}：没有登记库存`),
  },
  {
    entity: "product",
    isAsked: asksFor(["price", "yuan"]),
    line: ({ name, price, unit }) => `${name}：${price} 元/${unit}`,
  },
  {
    entity: "order",
    isAsked: (sentence) =>
      ["longest", "last", "latest"].some((word) => readQuestion(sentence).about.has(word as Asked)),
    line: ({ businessDate, customerName, totalAmount, unpaidAmount }) =>
      `${businessDate} ${customerName}：${totalAmount} 元${Number(unpaidAmount) > 0 ? `，未结 ${unpaidAmount} 元` : ""}`,
  },
  {
    entity: "item",
    isAsked: asksFor(["last"]),
    line: ({ businessDate, customerName, name, qty, amount }) =>
      `${businessDate} ${customerName}：${name} ${qty}，${amount} 元`,
  },
  {
    entity: "quote",
    isAsked: asksFor(["customer", "last", "latest"]),
    line: ({ date, title, customerName, totalAmount, status }) =>
      `${date} ${customerName}「${title}」：${totalAmount} 元，${status}`,
  },
  {
    entity: "expense",
    isAsked: asksFor(["when", "last", "month", "perMonth"]),
    line: ({ date, category, amount, payee }) => `${date} ${category}：${amount} 元${payee ? `（${payee}）` : ""}`,
  },
  {
    entity: "customer",
    isAsked: ({ typed }) => /电话|手机|联系方式|^[\d\s-]+$/.test(typed),
    line: ({ name, contact, phone }) => `${name}：${[contact, phone || "没有登记电话"].filter(Boolean).join(" ")}`,
  },
];

/** Money out stands below zero among others, and is told by its size. */
const sizeOf = (amount = "") => amount.replace("-", "");

/** Who or what comes first, and by which figure: 谁开单最多 may mean the number of orders or their amount. */
function firstInWords({ result, querySpec }: AssistantReply): string[] {
  const { group, sort } = querySpec ?? {};
  const [row] = result?.rows ?? [];
  const place = group?.aggs.findIndex(({ op, field }) => (op === "count" ? op : field) === sort?.field) ?? -1;
  const column = result?.columns.find(({ key }) => key === `a${place}`);
  return row && column
    ? [`${sort?.dir === "asc" ? "最少" : "最多"}的是${row.g0}：${column.label} ${sizeOf(row[column.key])}`]
    : [];
}

const sumText = ({ key, label, value }: QueryResult["sums"][number]) =>
  `${label.replace(/（.*）/, "")} ${key === "qty" ? Number(value) : `${value} 元`}`;
/** The sums that were asked for: they would stand below a long table. */
function sumsInWords(sentence: Sentence, { result, querySpec }: AssistantReply): string[] {
  const { entity, group, sum = [] } = querySpec ?? {};
  const sums = (result?.total ? result.sums : []).map((each) =>
    entity === "ledger" ? { ...each, value: sizeOf(each.value) } : each,
  );
  if (group?.by[0] === "direction") {
    return [(result?.rows ?? []).map(({ g0 = "", a0 = "" }) => `${g0} ${sizeOf(a0)} 元`).join("，")];
  }
  if (!group) {
    const told = sums.filter(({ key }) => sum.includes(key)).map(sumText);
    return told.length > 0 ? [told.join("，")] : [];
  }
  // Money in and money out together are no figure that anybody asks for.
  if (entity !== "item" || !asksFor(["much", "yuan", "count"])(sentence)) return [];
  const asked = asksFor(["profit", "cost"])(sentence) ? sums.slice(-1) : sums;
  return asked.length > 0 ? [asked.map(sumText).join("，")] : [];
}

/** Whether somebody owes something is asked to be told so. */
function noDebt(sentence: Sentence, { result, querySpec }: AssistantReply): string[] {
  // Of a list that shows only a part of the orders it would not be true.
  const isComplete = querySpec?.entity === "purchase" || querySpec?.sum.includes("unpaidAmount");
  return result?.total === 0 && isComplete && asksFor(["owed", "weOwe"])(sentence) && !asksFor(["period"])(sentence)
    ? ["没有欠款，都结清了。"]
    : [];
}

/** The answer with the first of what was asked for in words. */
export function tellInWords(sentence: Sentence, reply: AssistantReply): AssistantReply {
  const { entity, rows = [], grouped } = reply.result ?? {};
  const told = grouped ? undefined : TOLD.find((each) => each.entity === entity && each.isAsked(sentence));
  const isRanking = grouped && asksFor(ORDER)(sentence);
  const lines = told
    ? rows.slice(0, LINES_TOLD).map(told.line)
    : isRanking
      ? firstInWords(reply)
      : sumsInWords(sentence, reply);
  const wholeDay = questionPieces(sentence).some(isPartOfDay) ? ["账本只分到天，这是一整天的。"] : [];
  return { ...reply, answer: [...noDebt(sentence, reply), ...lines, ...wholeDay, reply.answer].join("\n") };
}
