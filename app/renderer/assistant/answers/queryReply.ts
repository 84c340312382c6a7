import { todayDate } from "../../core/basics/dates";
import { formatFixed, sumMoney } from "../../core/basics/numbers";
import { STOCK_NOTE } from "../../core/products";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import { WALK_IN } from "../../core/vocabulary";
import { replyWith } from "./aiAnswers";
import type { AssistantReply } from "./assistantReply";
import { isAbout } from "./query/besideWords";
import type { CheckedQuery } from "./query/checkedQuery";
import { fieldLabel, QUERY_DEFAULT_LIMIT } from "./query/entities";
import { sumValue } from "./query/figures";
import { type Question, readQuestion } from "./query/question";
import { isPartOfDay } from "./query/questionDays";
import { questionPieces } from "./query/questionPieces";
import type { QueryEntity, QueryResult, QuerySpec } from "./querySpec";

// The records that answer a question, told in one sentence.

const QUERY_FOLLOWUP_CHIPS: Readonly<Record<QueryEntity, readonly string[]>> = {
  order: ["本月未结的单据", "本月金额大于1000的单据", "最近30天的单据"],
  item: ["喷绘这个月利润多少", "本月单据明细"],
  customer: ["客户名单", "VIP客户有哪些"],
  account: ["各账户余额", "最近的流水"],
  ledger: ["今天收了多少钱", "本月收入合计", "最近的流水"],
  purchase: ["本月进货", "未付的进货单"],
  supply: ["本月进货", "未付的进货单"],
  expense: ["本月支出合计", "房租支出"],
  income: ["本月其他收入合计", "卖废纸收入"],
  quote: ["待跟进的报价单", "本月报价"],
  product: ["货品名单", "价格最高的货品"],
};

const DEEDS: Partial<Record<QueryEntity, string>> = { order: "开单", item: "开单", ledger: "收钱", expense: "支出" };
const DAYS = ["businessDate", "date"];

/** 今天生意怎么样 before the first order: where only days were asked for, there is no condition to drop. */
function noneYet(spec: QuerySpec, describe: string): string | undefined {
  const { entity, conds, text, having } = spec;
  const days = conds.find(({ field }) => DAYS.includes(field));
  const isOfAll = entity === "ledger" ? isMoneyIn(spec) && conds.length === 2 : conds.length === 1;
  const deed = DEEDS[entity];
  if (!deed || !days || !isOfAll || text || having) return undefined;
  const [from, to = from] = [days.value].flat().map(String);
  const today = todayDate();
  if (from === today && to === today) return `今天还没${deed}。`;
  return `${describe} —— ${to && to >= today ? "还没" : "没有"}${deed}。`;
}

function describeCount({ describe, total, shown, sums, truncated }: QueryResult, spec: QuerySpec): string {
  if (total === 0) {
    return sums.length > 0
      ? (noneYet(spec, describe) ?? `${describe} —— 没有符合条件的记录（合计 0）。可以去掉一两个条件再试。`)
      : `${describe} —— 没有查到符合条件的记录，可以去掉一两个条件再试。`;
  }
  return `${describe}：共 ${total} 条${truncated ? `，先显示前 ${shown} 条` : ""}。`;
}

const isMoneyIn = ({ entity, conds }: QuerySpec) =>
  entity === "ledger" && conds.some(({ field, value }) => field === "direction" && value === "in");

const BY_MONEY = /^[收付]了 .+（按[收付]钱的日子算）/;
const BY_REFUNDS = "按退钱的日子算是";
const BY_DAYS = "按钱进出的日子算：";

/** The answer that a query has found; a note tells what was changed or left out on the way. */
export function buildQueryReply(
  {
    result,
    spec,
    moved,
    movedGroups,
    sources,
    refunded,
    lost,
    details = [],
  }: Exclude<CheckedQuery, { refusal: string }>,
  source: AssistantReply["source"],
  ...notes: readonly (string | undefined)[]
): AssistantReply {
  const refunds = isMoneyIn(spec) ? "（退款另记为支出，这里没有扣掉）" : "";
  const note = notes.filter(Boolean).join(" ");
  const later: string[] = [];
  const parts = sources ? `其中${sources.map(({ g0 = "", a0 }) => `${g0} ${sizeOf(a0)} 元`).join("，")}` : "";
  if (moved !== undefined) {
    const [deed, day] = isMoneyIn(spec) ? ["收", "开单"] : ["付", "记账"];
    const listed = `合计 ${formatFixed(Math.abs(result.asked ?? 0))} 元${parts && `，${parts}`}`;
    later.push(
      `${deed}了 ${formatFixed(Math.abs(moved))} 元（按${deed}钱的日子算）。`,
      result.total > 0
        ? `下面的流水按${day}的日子列，不管钱是哪天${deed}的：${listed}。`
        : `都是后来才${deed}的钱，流水里列在${day}那天。`,
    );
  } else if (parts) later.push(`${parts}。`);
  if (movedGroups) {
    const groups = movedGroups.slice(0, FEW).map(({ g0 = "", a0 }) => `${g0} ${sizeOf(a0)} 元`);
    later.push(
      `${BY_DAYS}${groups.join("，") || "没有"}。`,
      result.total > 0 ? "后来才收付的钱，下面列在开单、记账那天：" : "都是后来才收付的钱，流水里列在开单、记账那天。",
    );
  }
  if (refunded !== undefined) later.push(`${BY_REFUNDS} ${formatFixed(refunded)} 元，下面按开单的日子算。`);
  if (lost) later.push(`${spec.entity === "item" ? "毛利没扣" : "绩效"}${lost} 元。`);
  const isElsewhere = (moved !== undefined || movedGroups !== undefined) && result.total === 0;
  const count = isElsewhere ? [] : [describeCount(result, spec) + (result.total > 0 ? refunds : "")];
  return replyWith([...later, ...details, ...count].join("\n"), {
    followups: [...QUERY_FOLLOWUP_CHIPS[spec.entity]],
    source,
    ...(note && { note }),
    result,
    querySpec: spec,
  });
}

type Row = QueryResult["rows"][number];

/** Money out stands below zero among others, and is told by its size. */
const sizeOf = (amount = "") => amount.replace("-", "");
const open = (amount: string | undefined, what: string) => (Number(amount) > 0 ? `，${what} ${amount} 元` : "");

/** A record in words. A narrow panel hides some of its columns. */
const LINES: Readonly<Record<QueryEntity, (row: Row, question: Question) => string>> = {
  order: ({ businessDate, customerName, totalAmount, unpaidAmount }) =>
    `${businessDate} ${customerName}：${totalAmount} 元${open(unpaidAmount, "未结")}`,
  item: ({ businessDate, customerName, name, qty, amount }) =>
    `${businessDate} ${customerName}：${name} ${qty}，${amount} 元`,
  customer: ({ name, contact, phone }) => `${name}：${[contact, phone || "没有登记电话"].filter(Boolean).join(" ")}`,
  account: ({ name, balance }) => `${name}：${balance} 元`,
  ledger({ date, accountName, direction, amount, counterparty }) {
    const size = formatFixed(direction === "支出" ? -Number(amount) : amount);
    return `${date} ${accountName}${direction} ${size} 元${counterparty ? `（${counterparty}）` : ""}`;
  },
  purchase: ({ date, supplierName, totalAmount, unpaidAmount }) =>
    `${date} ${supplierName}：${totalAmount} 元${open(unpaidAmount, "未付")}`,
  supply: ({ date, supplierName, name, qty, unit, unitCost, amount }) =>
    `${date} ${supplierName}：${name} ${qty}${unit}${unitCost ? `，${unitCost} 元/${unit}` : ""}，共 ${amount} 元`,
  expense: ({ date, category, amount, payee, settled }) =>
    `${date} ${category}：${amount} 元${payee ? `（${payee}）` : ""}${settled === "否" ? "，还没付" : ""}`,
  income: ({ date, category, amount, payer }) => `${date} ${category}：${amount} 元${payer ? `（${payer}）` : ""}`,
  quote: ({ date, title, customerName, totalAmount, status }) =>
    `${date} ${customerName}「${title}」：${totalAmount} 元，${status}`,
  product({ name, price, stock, unit }, { about }) {
    if (!isAbout(about, "stock|left|enough")) return `${name}：${price} 元/${unit}`;
    return Number(stock) ? `${name}：库存 ${stock} ${unit}` : `${name}：没有登记库存`;
  },
};

const MOST_TOLD = 3;
/** More than these are a list, and not so many as were asked for. */
const FEW = 10;
const IN_ORDER = "most|least|dearest|cheapest|ranking|first|oneOrder|last|latest|earliest|longest|when";
/** Of these a list says less than its first lines. */
const TOLD_ALWAYS: readonly QueryEntity[] = ["product", "quote"];

/** Of these it matters as well whether they are paid, and to whom. */
const BOOKED: readonly QueryEntity[] = ["expense", "income", "purchase"];

/** The first records, where it matters which they are or they are all that was found. */
function recordsInWords(question: Question, { answer, result, querySpec }: AssistantReply): string[] {
  if (BY_MONEY.test(answer)) return [];
  const { entity, limit = FEW, sum = [], show = [] } = querySpec ?? {};
  if (!entity || !result?.total || result.columns[0]?.key === "label") return [];
  // What is open in all is told instead, and the table below has the rest.
  const isSummed = sum.length > 0 || (result.total > 1 && result.sums[0]?.key === "unpaidAmount");
  const isFew = result.total <= MOST_TOLD && (!isSummed || BOOKED.includes(entity));
  const isTold = isFew || isAbout(question.about, IN_ORDER) || TOLD_ALWAYS.includes(entity);
  const isCustomer = entity === "customer" && !isAbout(question.about, "phone|phoneNumber");
  if (!isTold || isCustomer) return [];
  const more = (row: Row) => show.map((key) => `，${fieldLabel(entity, key)} ${row[key] || "没有登记"}`).join("");
  return result.rows.slice(0, limit < FEW ? limit : MOST_TOLD).map((row) => LINES[entity](row, question) + more(row));
}

/** What a group adds up to: 3 笔，807.44 元 */
const groupText = (row: Row, { columns }: QueryResult) =>
  columns
    .filter(({ key }) => key.startsWith("a"))
    .map(({ key, label }) => {
      const value = sizeOf(row[key]);
      if (label === "笔数") return `${value} 笔`;
      return `${label.replace("数量合计", "数量")} ${value}`;
    })
    .join("，");

const spaced = (text = "") => text.replace(/^(?=\d)/, " ");

/** Of several that were asked about, those of whom there is no record. */
function absentIn(rows: readonly Row[], { conds, group }: Pick<QuerySpec, "conds" | "group">): string[] {
  const asked = conds.flatMap(({ field, op, value }) =>
    field === group?.by[0] && op !== "between" && Array.isArray(value) ? value : [],
  );
  const isTold = (each: unknown) => rows.some(({ g0 = "" }) => g0.toUpperCase().includes(String(each).toUpperCase()));
  return asked.filter((each) => !isTold(each)).map((each) => `${each}：没有记录`);
}

/** Who or what comes first: 谁开单最多 may mean the number of orders or their amount. */
function groupsInWords({ about }: Question, { answer, result, querySpec }: AssistantReply): string[] {
  // The answer begins with those of the days.
  if (answer.startsWith(BY_DAYS)) return [];
  const { sort, limit = FEW, group, conds = [] } = querySpec ?? {};
  if (!result?.total || !group) return [];
  if (group.by[0] === "direction") {
    return [result.rows.map(({ g0 = "", a0 = "" }) => `${g0} ${sizeOf(a0)} 元`).join("，")];
  }
  // 房租水电各花了多少
  const absent = absentIn(result.rows, { conds, group });
  if ((isAbout(about, "each|daily") || absent.length > 0) && result.rows.length <= FEW)
    return [...result.rows.map((row) => `${row.g0}：${groupText(row, result)}`), ...absent];
  if (!isAbout(about, "most|least|dearest|cheapest|ranking|first")) return [];
  const [first, ...others] = result.rows.slice(0, limit < FEW ? limit : 1);
  const lines = others.map((row) => `${row.g0}：${groupText(row, result)}`);
  return first
    ? [`${sort?.dir === "asc" ? "最少" : "最多"}的是${spaced(first.g0)}：${groupText(first, result)}`, ...lines]
    : [];
}

/** 欠得最多的三家一共欠多少 */
function sumOfFirst({ typed }: Sentence, { result, querySpec }: AssistantReply): string[] {
  const { limit = FEW, group } = querySpec ?? {};
  const column = result?.columns.at(-1);
  if (!result || !group || !column || limit >= FEW || !/一共|总共|合计|加起来/.test(typed)) return [];
  return [
    `这 ${result.rows.length} 个一共 ${formatFixed(sumMoney(result.rows, (row) => Number(row[column.key])))} 元。`,
  ];
}

const sumText = (sum: QueryResult["sums"][number]) =>
  `${sum.label.replace(/（.*）/, "")} ${sumValue(sum)}${sum.unit === undefined ? " 元" : ""}`;

/** The sums that were asked for: they would stand below a long table. */
function sumsInWords({ about }: Question, { answer, result, querySpec }: AssistantReply): string[] {
  // The answer begins with the sum of those days.
  if (answer.startsWith(BY_REFUNDS) || BY_MONEY.test(answer)) return [];
  const { entity, group, sum = [] } = querySpec ?? {};
  const sums = (result?.total ? result.sums : []).map((each) =>
    entity === "ledger" ? { ...each, value: sizeOf(each.value) } : each,
  );
  const isAsked = entity === "item" || isAbout(about, "much|yuan|count|average");
  const told = group
    ? sums.filter(({ key }) => isAsked && group.by[0] !== "direction" && !key.startsWith("count"))
    : sums.filter(({ key }) => (sum.length > 0 ? sum.includes(key) : key === "unpaidAmount"));
  const costs = isAbout(about, "cost !profit") ? told.filter(({ key }) => key === "costAmount") : [];
  // What was earned, and not what it was made of.
  const asked = costs.length > 0 ? costs : isAbout(about, "profit|cost") ? told.slice(-1) : told;
  return asked.length > 0 ? [asked.map(sumText).join("，") + stillOpen(result)] : [];
}

/** 今年电费付了多少: what is booked and not paid yet is in the sum. */
function stillOpen(result: QueryResult | undefined): string {
  if (result?.entity !== "expense" || result.grouped || result.truncated) return "";
  const open = result.rows.filter(({ settled }) => settled === "否");
  const isPart = open.length > 0 && open.length < result.rows.length;
  return isPart ? `，其中 ${formatFixed(sumMoney(open, ({ amount }) => Number(amount)))} 元还没付` : "";
}

/** 开了几单 and 来过几次 ask how many records there are, and 有几家 how many groups of them; 哪几单 asks which. */
function countInWords({ typed }: Sentence, { result }: AssistantReply): string[] {
  const [, unit] =
    /(?<![哪这那前])(?:几|多少)(?:个|位)?(单|次|笔|家|客[户人]|回|趟|张(?=单|进货|发?票))/.exec(typed) ?? [];
  const isCounted = unit && result?.total && result.entity !== "item" && /家|客/.test(unit) === Boolean(result.grouped);
  const isWithOthers = isCounted && result.rows.some(({ g0 }) => g0 === WALK_IN);
  return isCounted ? [`一共 ${result.total} ${unit.replace(/客./, "家")}${isWithOthers ? "，散客算一家" : ""}。`] : [];
}

/** Whom the records name, where that is asked: 欠款超过三千的有哪几家, 谁的发票没开. */
function namesInWords({ typed }: Sentence, { result }: AssistantReply): string[] {
  if (!result || !/谁|哪[些几一]?[家个位]|哪些(?:老?客|单位|人)/.test(typed)) return [];
  const nameOf = ({ g0, customerName, supplierName, name }: Row) =>
    g0 ?? customerName ?? supplierName ?? (result.entity === "customer" ? name : undefined) ?? [];
  const names = [...new Set(result.rows.flatMap(nameOf))];
  return names.length > 1 ? [names.slice(0, FEW).join("、") + (names.length > FEW ? "等" : "")] : [];
}

/** Whether somebody owes something is asked to be told so. */
function noDebt({ about, limit }: Question, { result, querySpec }: AssistantReply): string[] {
  const sums = [...(querySpec?.sum ?? []), ...(querySpec?.group?.aggs ?? []).map(({ field }) => field)];
  if (!querySpec || !isAbout(about, "owed|weOwe") || !sums.includes("unpaidAmount") || limit) return [];
  // Staff may not see the order that is asked for.
  const isAll = querySpec.limit >= QUERY_DEFAULT_LIMIT && isAbout(about, "!period");
  if (result?.total === 0) return isAll ? ["没有欠款，都结清了。"] : [];
  return result?.asked === 0 ? ["都付清了，没有欠款。"] : [];
}

const THAT_ORDER = /(?<!哪)[那这](?:一?单|一?张单子?)(?![子里据几])/;

/** The answer with the first of what was asked for in words. Where there is `none` of it, the records are others. */
export function tellInWords(sentence: Sentence, reply: AssistantReply, none?: string): AssistantReply {
  // 早上开的那单多少钱: a sum of several is that of none.
  const { entity, total = 0 } = reply.result ?? {};
  if (entity === "order" && total > 1 && THAT_ORDER.test(sentence.typed))
    return { ...reply, answer: `有 ${total} 单，说不准是哪一单。\n${reply.answer}` };
  const question = readQuestion(sentence);
  const first = reply.result?.grouped ? groupsInWords(question, reply) : recordsInWords(question, reply);
  const ordered = first.length > 0 ? first : namesInWords(sentence, reply);
  const isOne = reply.result?.total === 1 && ordered.length > 0;
  const count = none ? [] : [...countInWords(sentence, reply), ...sumOfFirst(sentence, reply)];
  const isSumUnasked = count.length > 0 && !/[钱额元块]|[花做收付]了?多少(?![单次笔家回趟张])/.test(sentence.typed);
  const isTold = isOne || isSumUnasked || (reply.result?.grouped && ordered.length > 0);
  const sums = isTold ? [] : sumsInWords(question, reply);
  const wholeDay = questionPieces(sentence).some(isPartOfDay) ? ["账本只分到天，这是一整天的。"] : [];
  const isOfStock =
    isAbout(question.about, "stock|left|enough") && reply.result?.rows.some(({ stock }) => Number(stock));
  const stockNote = isOfStock ? [`${STOCK_NOTE}。`] : [];
  const isOrdered = reply.result?.grouped || isAbout(question.about, IN_ORDER);
  const told = isOrdered ? [...ordered, ...sums] : [...sums, ...ordered];
  const noOpen = noDebt(question, reply);
  const isNone = none && noOpen.length === 0 ? [`没有${none}的，下面是其余的。`] : [];
  const lines = [...noOpen, ...isNone, ...count, ...told, ...stockNote, ...wholeDay, reply.answer];
  return { ...reply, answer: lines.join("\n") };
}

/** The answer with the first lines of a table that was asked for, and makes room for that of another answer. */
export function tellLines(sentence: Sentence, { answer, result, querySpec }: AssistantReply): string {
  if (!result || !querySpec || !/[谁哪]|什么|啥/.test(sentence.typed)) return answer;
  const question = readQuestion(sentence);
  const lineOf = (row: Row) =>
    querySpec.group ? `${row.g0}：${groupText(row, result)}` : LINES[querySpec.entity](row, question);
  const lines = result.rows.slice(0, FEW).map(lineOf);
  return lines.some((line) => answer.includes(line)) ? answer : [answer, ...lines].join("\n");
}

/** Another line of an answer that was told in order: 第二名是谁. */
export function tellPlace(
  { result, spec }: { result: QueryResult; spec: QuerySpec },
  place: number,
  asked: string,
): AssistantReply | null {
  const row = result.rows[place - 1];
  if (!row) return replyWith(`只有 ${result.total} 个，没有第 ${place} 个。`);
  const question = readQuestion(readSentence(asked));
  const text = spec.group ? `${row.g0}：${groupText(row, result)}` : LINES[spec.entity](row, question);
  return { ...replyWith(`第 ${place} 是${spaced(text)}`), asked, querySpec: spec };
}
