import { parseDate } from "../../../core/basics/dates";
import { joinThousands } from "../../../core/basics/numerals";
import { parseDateRange } from "../../../core/reading/days";
import { isA } from "../../../core/reading/pieces";
import { plainText } from "../../../core/reading/plainText";
import { readSentence } from "../../../core/reading/readSentence";
import { EXPENSE_CATEGORIES, INCOME_CATEGORIES, PRODUCT_CATEGORIES, UNITS } from "../../../core/vocabulary";
import { findPaidAccount, parseExpenseAmount } from "../../answers/intents/spendingText";
import type { PlanValue } from "../../answers/planRecords";
import { plainly } from "../../answers/query/question";
import type { WriteTool, WriteToolField } from "./writeTools";

// How the fields of a record are read from a sentence. What cannot be told for sure is not read: the plan then asks.

/** What stands behind one of these is the new value. */
export const CHANGE =
  "改成|改为|改到|换成|调到|调成|调为|调整为|调整到|设成|设为|设置为|变更为|更正为|更新为|涨到|降到";

/** A number of the sentence, and where it stands. */
interface Figure {
  value: number;
  at: number;
  end: number;
  /** It says that it is money. */
  isSum: boolean;
}

/** The numbers that mean a figure: 一样 and 一下 hold none. */
const figuresIn = (text: string): Figure[] =>
  readSentence(text).pieces.flatMap((piece) => {
    if (!isA("number", "money", "count")(piece) || !/[\d十百千万毛角]/.test(piece.text)) return [];
    const isSum = piece.kind === "money" || (piece.kind === "count" && piece.unit === "块");
    return { value: piece.value, at: piece.at, end: piece.at + piece.text.length, isSum };
  });

const [FAR, NEAR] = [24, 10];

/**
 * The number that belongs to a word. "从 120 元改成 150 元" is 150: of a change the new value counts. It must stand before
 * the word of another number.
 */
function numberBehind(said: string, aliases: readonly string[], others: readonly string[]): Figure | undefined {
  const text = plainText(said);
  for (const alias of aliases) {
    const start = text.indexOf(alias);
    if (start < 0) continue;
    const [clause = ""] = text.slice(start + alias.length).split(/[；;。]/);
    const stops = others.map((other) => clause.indexOf(other)).filter((place) => place >= 0);
    const end = start + alias.length + Math.min(clause.length, ...stops);
    const figures = figuresIn(said).filter((figure) => figure.end > start + alias.length && figure.at < end);
    const change = new RegExp(CHANGE).exec(text.slice(start, end));
    const changedAt = change ? start + change.index : Number.POSITIVE_INFINITY;
    const found =
      figures.find(({ at }) => at > changedAt && at < changedAt + FAR) ??
      figures.find(({ at }) => at < start + alias.length + NEAR);
    if (found) return found;
  }
  return undefined;
}

const numberWords = (tool: WriteTool, except?: string) =>
  tool.fields
    .filter(({ type, key }) => type === "number" && key !== except)
    .flatMap(({ aliases }) => aliases)
    .filter((alias) => alias.length > 1);

const readNumber = (tool: WriteTool, { key, aliases }: WriteToolField, text: string) =>
  numberBehind(text, aliases, numberWords(tool, key));

/** The one sum of the text that belongs to no other number of the record. */
function onlySum(tool: WriteTool, field: WriteToolField, text: string): number | undefined {
  const taken = tool.fields
    .filter(({ type, key }) => type === "number" && key !== field.key)
    .map((other) => readNumber(tool, other, text)?.at);
  const sums = figuresIn(text).filter(({ at, isSum }) => isSum && !taken.includes(at));
  return sums.length === 1 ? sums[0]?.value : undefined;
}

/** What was paid or received: of a change the new amount. */
function amountFromText(text: string): number | undefined {
  const [, changed = ""] = text.split(new RegExp(CHANGE));
  return parseExpenseAmount(changed) ?? parseExpenseAmount(text) ?? figuresIn(text).find(({ isSum }) => isSum)?.value;
}

export const phoneFromText = (text: string) =>
  text.replace(/[\s-]/g, "").match(/(?<!\d)(?:1[3-9]\d{9}|0[1-9]\d{8,10}|400\d{7})(?!\d)/)?.[0];

/** The day that a text names; nothing for one that does not exist, nor for several. */
export function dateFromText(text: string): string | undefined {
  const written = text.match(/(?<![\d-])\d{4}-\d{2}-\d{2}(?![\d-])/)?.[0];
  if (written) return parseDate(written) && written;
  // 周五 is the next one here, and no day that is over.
  const days = /周|星期|礼拜/.test(text) ? null : parseDateRange(plainly(text));
  return days?.from === days?.to ? days?.from : undefined;
}

/** "九折", "95折" or "8.5 折" as the percentage that is paid. */
function rateFromText(text: string): number | undefined {
  if (/不打折|原价|全价/.test(text)) return 100;
  return readSentence(text).pieces.find(isA("rate"))?.value;
}

const FILLER = /^(?:多少|什么|哪|几|一个|一下)$/;

/** The words behind one of the aliases. */
function textBehind(text: string, aliases: readonly string[]): string | undefined {
  for (const alias of aliases) {
    const [, said = ""] =
      text.match(new RegExp(String.raw`${alias}(?:${CHANGE}|[是为叫：:])?\s*([^，,。；;、\s]{1,40})`, "i")) ?? [];
    const value = said.replace(/[的了]$/, "").trim();
    if (value && !FILLER.test(value)) return value;
  }
  return undefined;
}

const optionIn = (text: string, { options }: WriteToolField) =>
  options.find(({ value, label }) => text.includes(label) || text.includes(value))?.value;

type Words = readonly (readonly [category: string, words: RegExp])[];

const EXPENSE_CATEGORY_WORDS: Words = [
  ["房租", /房租|租金|房东/],
  ["水电费", /水费|电费|水电/],
  ["宽带话费", /宽带|话费|流量/],
  ["设备维修", /维修|修理/],
  ["员工工资", /工资|薪水/],
  ["办公耗材", /办公|文具|耗材/],
  ["运费快递", /快递|运费|物流/],
  ["业务招待", /招待|请客|吃饭/],
  ["税费", /税/],
];

const INCOME_CATEGORY_WORDS: Words = [
  ["废纸回收", /废纸|纸板|旧纸/],
  ["废料出售", /废料|废铁|废品|边角料/],
];

const namedIn = (text: string, categories: readonly string[]) => categories.find((category) => text.includes(category));
const meantBy = (text: string, words: Words) => words.find(([, pattern]) => pattern.test(text))?.[0];

function categoryFromText({ entity }: WriteTool, field: WriteToolField, text: string): string | undefined {
  if (entity === "expense") return namedIn(text, EXPENSE_CATEGORIES) ?? meantBy(text, EXPENSE_CATEGORY_WORDS);
  if (entity === "income") return meantBy(text, INCOME_CATEGORY_WORDS) ?? namedIn(text, INCOME_CATEGORIES);
  return entity === "product" ? namedIn(text, PRODUCT_CATEGORIES) : optionIn(text, field);
}

function unitFromText(text: string): string | undefined {
  const [, unit] = text.match(/(?:计量单位|单位|按)[是为：:]?\s*(平方米|平方|[个张份本套米块盒面条批])/) ?? [];
  if (unit) return unit === "平方" ? "平方米" : unit;
  const [, named = ""] = text.match(/单位\s*([^，,。；;、\s]{1,4})/) ?? [];
  return UNITS.find((each) => each === named);
}

const LEVELS: Words = [
  ["vip", /vip|大客户|重点客户/i],
  ["trade", /同行/],
  ["normal", /普通/],
];

/** What says no is looked for first: 未付清 holds 付清, and 不启用 holds 启用. */
const SETTLED: Words = [
  ["no", /挂账|未付|没付|欠着|先欠|没结清|未结清/],
  ["yes", /已付|付清|结清|现付|已结/],
];
const ACTIVE: Words = [
  ["no", /停用|下架|不卖|不再用|不启用/],
  ["yes", /启用|上架|恢复使用/],
];
const NO_OR_YES: Words = [
  ["no", /不|否|未|没/],
  ["yes", /是|对|好|行|嗯/],
];

function truthOf(text: string, ...tables: Words[]): boolean | undefined {
  const found = tables.map((words) => meantBy(text, words)).find((answer) => answer !== undefined);
  return found === undefined ? undefined : found === "yes";
}

const firstGroup = (text: string, ...patterns: RegExp[]) =>
  patterns.map((pattern) => text.match(pattern)?.[1]?.trim()).find(Boolean);

type Reader = (text: string, tool: WriteTool, field: WriteToolField) => PlanValue | undefined;

const readAliased: Reader = (text, tool, field) => readNumber(tool, field, text)?.value;
const readAliasedOrOnly: Reader = (text, tool, field) => readAliased(text, tool, field) ?? onlySum(tool, field, text);

const READERS: Readonly<Record<string, Reader>> = {
  discountRate: rateFromText,
  creditDays: (text) => {
    const days = firstGroup(text, /账期\D{0,6}(\d+)\s*天/);
    return days === undefined ? undefined : Number(days);
  },
  creditLimit: readAliased,
  level: (text, _, field) => meantBy(text, LEVELS) ?? optionIn(text, field),
  group: (text) =>
    firstGroup(
      text,
      /(?:分组|组别)[^，,。；;]{0,4}?[是为成到：:]\s*([^，,。；;、\s]{1,10})/,
      /(?:分组|组别)\s*([^，,。；;、\s]{1,10})/,
    ),
  settled: (text) => truthOf(text, SETTLED),
  active: (text) => truthOf(text, ACTIVE),
  category: (text, tool, field) => categoryFromText(tool, field, text),
  kind: (text, _, field) => optionIn(text, field),
  unit: unitFromText,
  amount: (text, tool, field) => amountFromText(text) ?? readAliased(text, tool, field),
  price: readAliasedOrOnly,
  openingBalance: readAliasedOrOnly,
  cost: readAliased,
  stock: readAliased,
  payee: (text) =>
    firstGroup(
      text,
      /(?:付给|交给|收款方(?:改成|是)?|收款人是)\s*([^，,。；;、\s]{1,30})/,
      /给([^，,。；;、\s]{1,30}?)(?:微信|支付宝|现金)?(?:转|付|打款)/,
      /[，,。；;、\s]给(?![我他她客])([^，,。；;、\s\d送寄做买喝吃用]{2,30})(?=[，,。；;、\s]|$)/,
    ),
  payer: (text) => firstGroup(text, /(?:来源(?:改成|是)?|付款方(?:改成|是)?|卖给了?)\s*([^，,。；;、\s]{1,30})/),
  account: (text) => textBehind(text, ["付款账户", "收款账户", "账户"]) ?? findPaidAccount(text),
  remark: (text) => textBehind(text, ["备注", "说明"]),
  spec: (text) => firstGroup(text, /规格(?:改成|改为|[是为：:])?\s*([^，,。；;、\s]{1,20})/),
};

/** The value that the text gives the field. */
export function extractFieldValue(tool: WriteTool, field: WriteToolField, said: string): PlanValue | undefined {
  const text = joinThousands(said);
  if (field.type === "phone") return phoneFromText(text);
  if (field.type === "date") return dateFromText(text);
  const read = READERS[field.key] ?? (() => textBehind(text, field.aliases));
  return read(text, tool, field);
}

const withoutLead = (text: string) =>
  text
    .trim()
    .replace(/^(?:叫|是|为|改成|设置为|填)/, "")
    .replace(/[。.！!]$/, "")
    .trim();

/** The value in a text that answers the question for this very field. */
export function answerFieldValue(tool: WriteTool, field: WriteToolField, reply: string): PlanValue | undefined {
  const found = extractFieldValue(tool, field, reply);
  if (found !== undefined) return found;
  // A bare 是 is the answer itself.
  const text = field.type === "bool" ? reply.trim() : withoutLead(reply);
  if (text === "" || text.length > 30) return undefined;
  if (field.type === "bool") return truthOf(text, NO_OR_YES);
  if (field.type === "number") return figuresIn(text)[0]?.value;
  if (field.type !== "text") return undefined;
  return field.options.length > 0 ? optionIn(text, field) : text;
}
