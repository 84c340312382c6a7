import { formatFixed } from "../../../core/basics/numbers";
import type { Sentence } from "../../../core/reading/readSentence";
import { alsoCalled } from "../../../core/reading/words";
import type { Asker, QueryData } from "../askOptions";
import type { QueryCondition, QuerySpec } from "../querySpec";
import { type CheckedQuery, runCheckedQuery } from "./checkedQuery";
import { detailsOf } from "./details";
import { QUERY_DEFAULT_LIMIT, QUERY_ENTITIES, queryField } from "./entities";
import { type ParsedQuestion, readingsOf } from "./parseQuestion";
import { type Question, readQuestion } from "./question";

/** What somebody had done the last time: all lines of that order, and what it came to with its discount. */
function wholeOrder(spec: QuerySpec, found: CheckedQuery | null, data: QueryData, asker: Asker): CheckedQuery | null {
  const code = found && "result" in found && found.result.rows[0]?.code;
  if (!code) return found;
  const conds: QueryCondition[] = [{ field: "code", op: "eq", value: code }];
  const whole = { conds, limit: QUERY_DEFAULT_LIMIT };
  const order = runCheckedQuery({ ...whole, entity: "order", sum: ["totalAmount"] }, data, asker);
  const lines = runCheckedQuery({ ...spec, ...whole, sum: [] }, data, asker);
  const sum = order && "result" in order ? [`一共 ${formatFixed(order.result.asked)} 元。`] : [];
  return lines && "result" in lines ? { ...lines, details: sum } : lines;
}

/** 给钱了没 wants to know as well that nothing is open: the same orders, paid or not. */
function paidOrNot(spec: QuerySpec, data: QueryData, asker: Asker): CheckedQuery | null {
  const { conds, label = "", entity, sort } = spec;
  // 给启明小学开过票吗 is not answered by orders without one.
  const isOpen = ({ field, value }: QueryCondition) =>
    ["status", "unpaidAmount", "invoiceStatus", "settled"].includes(field) &&
    !["issued", "paid", true].includes([value].flat()[0] as string);
  // 是不是有笔880的没给: once it is paid, that is the sum of the order.
  const others = conds.flatMap((cond) =>
    (cond.op === "eq" || cond.op === "between") && cond.field === "unpaidAmount"
      ? { ...cond, field: QUERY_ENTITIES[entity].amountField ?? "" }
      : isOpen(cond)
        ? []
        : cond,
  );
  if (spec.group || !conds.some(isOpen) || (others.length === 0 && !sort)) return null;
  // 最近三单付了没 sets no other condition, and a list needs one.
  const kept = others.length > 0 ? others : [{ field: QUERY_ENTITIES[entity].textFields[0], op: "notempty" }];
  // The greatest order is that of the greatest amount, and not of what is still open.
  const field = sort?.field === "unpaidAmount" ? QUERY_ENTITIES[entity].amountField : sort?.field;
  const all = runCheckedQuery(
    { ...spec, conds: kept, label: label.replace(OPEN, ""), ...(sort && { sort: { ...sort, field } }) },
    data,
    asker,
  );
  return all && "result" in all && all.result.total > 0 ? all : null;
}

const OPEN = / · (?:仍?(未结清)|(未付)款?|(待开票))/g;
/** What the title says of records that are still open. */
const openText = ({ label = "" }: QuerySpec) => [...label.matchAll(OPEN)].flatMap(([, ...said]) => said).find(Boolean);

/** 纸还有多少 asks for no kind of printing, of which there is no stock; nothing where none of them is counted. */
function countedGoods(spec: QuerySpec, data: QueryData, asker: Asker): CheckedQuery | null {
  const isAsked = spec.entity === "product" && spec.sort?.field === "stock";
  if (!isAsked || spec.conds.some(({ field }) => field === "stock")) return null;
  const conds: QueryCondition[] = [...spec.conds, { field: "stock", op: "gte", value: 1 }];
  const found = runCheckedQuery({ ...spec, conds }, data, asker);
  return found && "result" in found && found.result.total > 0 ? found : null;
}

/** 407那笔 is one of 407.44. */
const inRoundYuan = (cond: QueryCondition): QueryCondition =>
  cond.op === "eq" && Number.isInteger(cond.value)
    ? { ...cond, op: "between", value: [cond.value, Number(cond.value) + 0.99] }
    : cond;

/** 喷绘 is on no line by that name where it is a category. */
const inCategory = (cond: QueryCondition): QueryCondition =>
  cond.field === "name" && cond.op === "contains" ? { ...cond, field: "category" } : cond;

/**
 * 买纸花了多少 asks for what was noted down as an expense as well: 买了5包纸花了125. Its words tell it, so it is told beside the
 * purchases.
 */
function alsoSpent({ entity, conds, sum, group, limit }: QuerySpec, data: QueryData, asker: Asker): string[] {
  const word = conds.find(({ field, op }) => field === "name" && op === "contains")?.value;
  if (entity !== "supply" || group || !word || limit < QUERY_DEFAULT_LIMIT || !sum.includes("amount")) return [];
  const others: QueryCondition[] = conds.flatMap((cond) =>
    cond.field === "date" ? cond : cond.field === "name" ? { ...cond, field: "remark" } : [],
  );
  if (others.length < conds.length) return [];
  const found = runCheckedQuery(
    { entity: "expense", conds: others, limit: QUERY_DEFAULT_LIMIT, sum: ["amount"] },
    data,
    asker,
  );
  const { total, asked } = found && "result" in found ? found.result : { total: 0 };
  return total > 0 ? [`日常支出里写着「${word}」的还有 ${total} 笔，共 ${formatFixed(asked)} 元，没有算在里面。`] : [];
}

const ASKED_UNIT = /(?:多少|几)([包盒张本套个条瓶箱米])/;

/** 纸进了多少包 asks for no boxes of blades: sheets and boxes together are no number of anything. */
function ofAskedUnit(found: CheckedQuery, { typed }: Sentence, data: QueryData, asker: Asker): CheckedQuery {
  const [, unit] = ASKED_UNIT.exec(typed) ?? [];
  if (!unit || "refusal" in found || !found.spec.sum.includes("qty") || found.result.total === 0) return found;
  if (found.result.sums.some(({ key }) => key === "qty")) return found;
  const conds: QueryCondition[] = [...found.spec.conds, { field: "unit", op: "eq", value: unit }];
  const counted = runCheckedQuery({ ...found.spec, conds }, data, asker);
  return counted && "result" in counted && counted.result.total > 0 ? counted : found;
}

/** So many papers may be meant by 那单. */
const MOST_MEANT = 3;

/** Goods that no price list, order or purchase holds: of 设计 and 灯箱 a sum of 0 might answer another question. */
export function unheardGoods({ goods }: Pick<Question, "goods">, { products, orders, purchases }: QueryData): string[] {
  if (goods.length === 0) return [];
  const held = [
    ...products.map(({ name, category = "" }) => name + category),
    ...[...orders, ...purchases].flatMap(({ items }) => items.map(({ name }) => name)),
  ];
  const texts = [...new Set(held)].map((text) => text.toLowerCase());
  const isHeld = (word: string) => texts.some((text) => text.includes(word));
  const wordsOf = (piece: Question["goods"][number]) =>
    piece.kind === "goods" ? [piece.word, ...alsoCalled(piece.word)] : [piece.value.toLowerCase()];
  return goods.filter((piece) => !wordsOf(piece).some(isHeld)).map(({ text }) => text);
}

/** Nothing where the records do not hold what this reading looks for. */
export function answerTo(parsed: ParsedQuestion, data: QueryData, asker: Asker): CheckedQuery | null {
  const { isGuess, isTicket, isWholeOrder, asksWhether } = parsed;
  const exactly = runCheckedQuery(parsed.spec, data, asker);
  const isNone = exactly && "result" in exactly && exactly.result.total === 0;
  const widened = parsed.spec.entity === "item" ? inCategory : inRoundYuan;
  const spec = isNone ? { ...parsed.spec, conds: parsed.spec.conds.map(widened) } : parsed.spec;
  const answer = isNone ? runCheckedQuery(spec, data, asker) : exactly;
  if (!answer || "refusal" in answer) return answer;
  const { total } = answer.result;
  if (isTicket && (total === 0 || total > MOST_MEANT)) return null;
  const either = total === 0 || asksWhether ? paidOrNot(spec, data, asker) : null;
  if (total === 0 && !either && isGuess) return null;
  if (isWholeOrder) return wholeOrder(spec, answer, data, asker);
  const told = either ?? countedGoods(spec, data, asker) ?? answer;
  const isDetailed = (either !== null && total === 0) || isTicket || spec.entity === "quote";
  if (!("result" in told)) return told;
  return {
    ...told,
    details: isDetailed ? detailsOf(told, data, asker) : alsoSpent(spec, data, asker),
    ...(either && total === 0 && { none: openText(parsed.spec) }),
  };
}

/**
 * The answer to a question without the service. Null when a part of it was not understood: a figure that answers another
 * question is worse than none.
 */
export function answerFromRecords(
  sentence: Sentence,
  data: QueryData,
  asker: Asker,
  question = readQuestion(sentence),
): CheckedQuery | null {
  const { quantity, ...others } = question;
  for (const parsed of readingsOf(question, sentence)) {
    const answer = answerTo(parsed, data, asker);
    const isNothing = answer && "result" in answer && answer.result.total === 0;
    // 昨天那两面锦旗是谁的: one each for two of them.
    const apart = isNothing && quantity ? answerFromRecords(sentence, data, asker, others) : null;
    const isAll = (sum: { key: string; value: string }) => sum.key.includes("qty") && Number(sum.value) === quantity;
    if (apart && "result" in apart && apart.result.sums.some(isAll)) return apart;
    if (answer)
      return isNothing && unheardGoods(question, data).length > 0 ? null : ofAskedUnit(answer, sentence, data, asker);
  }
  return null;
}

/** Whether two answers to one question contradict each other: in the sum that was asked for, else in the number of records. */
export function findsOther(own: CheckedQuery, other: CheckedQuery): boolean {
  if ("refusal" in own || "refusal" in other) return "refusal" in own !== "refusal" in other;
  const [mine, theirs] = [own.result, other.result];
  if (mine.asked !== undefined || theirs.asked !== undefined) return mine.asked !== theirs.asked;
  return mine.entity !== theirs.entity || mine.total !== theirs.total;
}

/** What the question says, word for word, and a query made of it elsewhere does not: a name, goods, days or a limit. */
export function forgottenWords(
  sentence: Sentence,
  { entity, conds, text = "", having = [], limit }: QuerySpec,
): string[] {
  const said = [text, ...conds.flatMap(({ value }) => value)].filter((each) => typeof each === "string" && each !== "");
  const isSaid = (name: string) => said.some((each) => name.includes(String(each)) || String(each).includes(name));
  const { names, days, limit: wanted } = readQuestion(sentence);
  const dates = conds.flatMap(({ field, value }) => (queryField(entity, field)?.type === "date" ? value : []));
  // A year in place of the month that was asked for begins and ends outside it.
  const hasDays = days.some(({ from, to }) => dates.some((date) => from <= String(date) && String(date) <= to));
  const figures = [...conds, ...having].flatMap(({ value }) => value);
  const isLimited = !wanted || [wanted.value].flat().some((each) => figures.includes(each) || each === limit);
  return [
    ...names.filter(({ meant }) => !meant.some(isSaid)).flatMap(({ meant: [name] }) => name ?? []),
    ...(hasDays ? [] : days.map(({ words }) => words)),
    ...(isLimited ? [] : [[wanted.value].flat().join("~")]),
  ];
}
