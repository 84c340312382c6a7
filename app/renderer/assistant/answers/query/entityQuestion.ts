import type { QueryCondition, QueryEntity, QuerySpec } from "../querySpec";
import { describeLimit, findAmountLimit } from "./amounts";
import { fieldLabel, QUERY_DEFAULT_LIMIT, QUERY_ENTITIES } from "./entities";
import { type Draft, levelGiven } from "./patterns";
import { daysGiven, type Given, NAMED, namesGiven, type Question } from "./question";
import { literally } from "./reading";
import { DEBT, ENTITY_WORDS, isKindWord, isOwnDebt, ORDER_NOUNS } from "./words";

// Questions for the records of one kind: what is said of them becomes conditions.

const LONGEST_HIT = 4;

/** The kind of records that the longest word names, and that word's length. */
export function detectQueryEntity(text: string): { entity: QueryEntity; hit: number } | null {
  let best: { entity: QueryEntity; word: string } | undefined;
  for (const [entity, words] of ENTITY_WORDS) {
    for (const word of words) {
      if (text.includes(word) && word.length > (best?.word.length ?? 0)) best = { entity, word };
    }
  }
  if (!best) return null;
  const hit = Math.min(LONGEST_HIT, best.word.length);
  if (best.entity === "order" || !ORDER_NOUNS.test(text)) return { entity: best.entity, hit };
  const orderWords = ENTITY_WORDS.find(([entity]) => entity === "order")?.[1] ?? [];
  const orderHit = Math.max(...orderWords.filter((word) => text.includes(word)).map((word) => word.length));
  return orderHit >= hit ? { entity: "order", hit: Math.min(LONGEST_HIT, orderHit) } : { entity: best.entity, hit };
}

/** Words that only say of what kind the records are. */
const NOUNS: Readonly<Record<QueryEntity, RegExp>> = {
  order: /外面|账目单据|单据|单子|订单|开单|开了(?=多少|几)|工单|账目|客户(?!档案)/,
  item: /明细/,
  customer: /客户(?:档案|名录|名单)?|联系人|名单|名录/,
  account: /资金账户|账户|余额|当前/,
  ledger: /资金流水|流水|账户/,
  purchase: /进货单?|采购单?|供[货应]商|进了|货/,
  expense: /日常支出|支出|开销|花销|费用?|花了/,
  income: /其他收入/,
  quote: /报价单?|客户/,
  product: /货品|产品|商品|单价|价格表?|名单|名录/,
};

interface Rule {
  words: RegExp;
  cond: QueryCondition;
  /** For the title. */
  label: string;
}

const rule = (words: RegExp, field: string, op: QueryCondition["op"], value: unknown, label: string): Rule => ({
  words,
  cond: { field, op, ...(value !== undefined && { value }) },
  label,
});

const KIND_WORDS: readonly (readonly [RegExp, string, string])[] = [
  [/微信/, "wechat", "微信"],
  [/支付宝/, "alipay", "支付宝"],
  [/现金/, "cash", "现金"],
  [/银行账户|银行|对公/, "bank", "银行账户"],
];
const kindRules = (field: string) => KIND_WORDS.map(([words, kind, label]) => rule(words, field, "eq", kind, label));

/** For each kind of records some lists of rules: of each list the first that fits counts. */
const RULES: Readonly<Partial<Record<QueryEntity, readonly (readonly Rule[])[]>>> = {
  order: [
    [
      rule(/散户|散客|零售|[没未]挂客户/, "customerId", "empty", undefined, "散户（未挂客户档案）"),
      rule(/有客户档案|有档案|挂了客户|对公客户/, "customerId", "notempty", undefined, "已挂客户档案"),
    ],
    [
      rule(/部分结清/, "status", "eq", "partial", "部分结清"),
      rule(DEBT_STATUS(), "status", "in", ["unpaid", "partial"], "未结清"),
      rule(/已结清?|结清|付清|收齐|已收完/, "status", "eq", "paid", "已结清"),
    ],
    [
      rule(/待审核?/, "auditStatus", "eq", "pending", "待审核"),
      rule(/已审核?/, "auditStatus", "eq", "approved", "已审核"),
    ],
    [
      rule(/[未待没]开(?:发?票)/, "invoiceStatus", "eq", "pending", "待开票"),
      rule(/已?开了?(?:发?票)/, "invoiceStatus", "eq", "issued", "已开票"),
    ],
  ],
  ledger: [
    [rule(/其他收入|卖?废[纸料品]/, "source", "eq", "income", "其他收入")],
    [
      rule(/支出|花掉|花了|付款|付出/, "direction", "eq", "out", "支出"),
      rule(/收入|收进|收款|收了|收到|进账/, "direction", "eq", "in", "收入"),
    ],
    kindRules("accountKind"),
  ],
  account: [kindRules("kind"), [rule(/停用|不用了/, "active", "eq", false, "已停用")]],
  quote: [
    [
      rule(/未成交|没成交|拒绝?了?/, "status", "eq", "rejected", "未成交"),
      rule(/客户已确认|已确认|成交|接受了/, "status", "eq", "accepted", "客户已确认"),
      rule(/草稿/, "status", "eq", "draft", "草稿"),
      rule(/已报价|发出去|发给客户/, "status", "eq", "sent", "已报价"),
    ],
    [rule(/[要待]?跟进/, "nextFollowUpAt", "notempty", undefined, "待跟进")],
  ],
  expense: [
    [
      rule(/[没未]付款?|挂账/, "settled", "eq", false, "未付款"),
      rule(/已付款?|付过了|现结/, "settled", "eq", true, "已付款"),
    ],
  ],
  purchase: [[rule(/应付|[未没]付清?|未结清?|还?欠着?款?|挂账/, "unpaidAmount", "gte", 0.01, "未付")]],
  customer: [
    [
      rule(/vip客户|vip/, "level", "eq", "vip", "VIP"),
      rule(/同行客户|同行/, "level", "eq", "trade", "同行"),
      rule(/普通客户|普通/, "level", "eq", "normal", "普通"),
    ],
  ],
};

function DEBT_STATUS() {
  return /未结清?|没结清?|没收|未收|还?欠着|还?欠款?|挂账|赊账/;
}

/** The columns that questions speak of by other words than their titles. */
const MEASURES: Readonly<Partial<Record<QueryEntity, readonly (readonly [RegExp, string])[]>>> = {
  order: [
    [/退款|退了/, "refundAmount"],
    [/绩效|提成/, "performance"],
    [/坏账核销|核销|坏账/, "writeOffAmount"],
    [/[未待没]开发?票/, "totalAmount"],
    [/开了?发?票/, "invoiceAmount"],
    [DEBT_STATUS(), "unpaidAmount"],
    [/已收(?!完)|收了|收到|收进|实收|回款/, "netReceivedAmount"],
    [/应收|消费了?|业绩|做了/, "totalAmount"],
  ],
  purchase: [
    [/应付|[未没]付|未结|欠|挂账/, "unpaidAmount"],
    [/已付|付了/, "paidAmount"],
  ],
  product: [
    [/库存/, "stock"],
    [/成本|进价/, "cost"],
  ],
  customer: [[/信用额度/, "creditLimit"]],
};

/** Money that only some orders have: the others are not asked for. */
const RARE = ["refundAmount", "performance", "writeOffAmount"];

const SUM = /合计|总共|一共|总计|加总|总额|共多少|多少元|多少钱|多少块|多少(?![笔单张个家位条项次份])/;
const COUNTED = /[几多][少]?[笔单张个家位条项次份]/;
const SEARCH = /哪些|列出|查|找|看看|显示/;
const QUESTION =
  /多少|几|哪些|列出|查|找|看看|显示|[合总]计|名[单录]|余额|流水|统计|最[近新早高低贵大小]|最便宜|[大小]于|超过|低于|以[上下]/;

type SortRule = readonly [words: RegExp, by: "date" | "amount", dir: "asc" | "desc"];
const SORTS: readonly SortRule[] = [
  [/最近|最新|按时间|时间倒序/, "date", "desc"],
  [/最早的?一?批?|时间正序/, "date", "asc"],
  [/金额最大|最[多高大贵]|金额从高到低/, "amount", "desc"],
  [/金额最小|最[少低小]|最便宜/, "amount", "asc"],
];

/** Says nothing about the records. Longer words first: of 有没有 nothing may stay. */
const PHRASES = new RegExp(
  [
    "帮我|给我|替我|麻烦|请问|我[要想]|知道|我们店?|咱们?店?|我店|本店|店里|全店|有没有|是不是",
    "一共|总共|合计|总计|总额|加总|统计|多少(?:元|钱|块钱?)?|[多几]少?[笔单张个家位条项次份]|有哪些|哪些|哪几",
    "列出来?|列一下|查一?下|查查|查询?|找一?下|找找|找|看一?下|看看|显示|所有的?|全部|各个?|每个?|明细|情况|一下|金额",
    "现在|目前|到底|的话|[的了吗呢啊呀吧]",
  ].join("|"),
  "g",
);
const PARTICLES = /[都是有请还又钱款元块共得笔单张个家位条种]/g;

export const withoutFiller = (text: string) => text.replace(PHRASES, "").replace(PARTICLES, "");

/** A time that no rule reads. It is no word to look for. */
const UNREAD_TIME = /近|半年|季度|个月|[\d一二两三四五六七八九十]\s*[天日号周月年]|[之以]?[前后]/;

/** What is left of the question may be what the records are about. */
function wordsToFind({ rest }: Question): string[] {
  const left = rest();
  if (UNREAD_TIME.test(left)) return [];
  const words = left.replace(PHRASES, " ").split(/[^\p{L}\p{N}.×*-]+/u);
  return words.filter((word) => word.length > 1 && !isKindWord(word));
}

function categoryGiven({ text, use, context }: Question, entity: QueryEntity): Given[] {
  const { productCategories = [], expenseCategories = [] } = context;
  const categories = entity === "product" ? productCategories : entity === "expense" ? expenseCategories : [];
  const whole = categories.find((category) => category && text.includes(category.toLowerCase()));
  if (whole) use(literally(whole.toLowerCase()));
  const category = whole ?? (entity === "expense" ? spokenCategory(text, use, categories) : undefined);
  return category ? [{ cond: { field: "category", op: "eq", value: category }, label: category }] : [];
}

/** 水电 is booked as 水电费, 工资 as 员工工资. */
function spokenCategory(text: string, use: Question["use"], categories: readonly string[]): string | undefined {
  const parts = categories.flatMap((category) =>
    Array.from({ length: category.length - 1 }, (_, at) => ({ category, part: category.slice(at, at + 2) })),
  );
  const found = parts.filter(({ part }) => text.includes(part) && !/支出|费用/.test(part));
  const [first] = found;
  if (!first || found.some(({ category }) => category !== first.category)) return undefined;
  for (const { part } of found) use(new RegExp(`${literally(part).source}费?`));
  return first.category;
}

const isKnown = <Value>(value: Value | undefined | null): value is Value => value !== undefined && value !== null;

export interface EntityDraft extends Draft {
  score: number;
  /** The query looks for words that may mean something else. */
  isGuess: boolean;
}

/** Whom the shop owes, when a supplier's name or 欠 before the name says so. */
function entityOf({ text, mentions }: Question): { entity: QueryEntity; hit: number } | null {
  const found = detectQueryEntity(text);
  const suppliers = mentions.filter(({ supplier }) => supplier);
  const isOwedTo = new RegExp(`欠[了着]?\\s*${NAMED}`).test(text);
  const isSupplier = suppliers.some(({ customer }) => !customer || isOwedTo);
  if (found?.entity === "order" && isSupplier && DEBT.test(text)) return { ...found, entity: "purchase" };
  return found?.entity === "order" && (isOwedTo || isOwnDebt(text)) ? null : found;
}

export function readEntityQuestion(question: Question): EntityDraft | null {
  const { text, use } = question;
  const found = entityOf(question);
  if (!found) return null;
  const { entity, hit } = found;
  const { label, columns, dateField, amountField, sumFields, textFields } = QUERY_ENTITIES[entity];

  const names = namesGiven(question, entity);
  const days = daysGiven(question, entity);
  const states = (RULES[entity] ?? []).map((rules) => rules.find(({ words }) => use(words))).filter(isKnown);
  const given: Given[] = [...days, ...states, ...(names ?? []), ...categoryGiven(question, entity)];
  if (entity === "order") given.push(...levelGiven(question));

  const measure = MEASURES[entity]?.find(([words]) => use(words))?.[1];
  const amount = measure ?? amountField;
  if (measure && RARE.includes(measure)) {
    given.push({ cond: { field: measure, op: "gte", value: 0.01 }, label: `有${fieldLabel(entity, measure)}` });
  }
  const limit = amount && findAmountLimit(text);
  if (limit) {
    use(literally(limit.words));
    const { op, value } = limit;
    given.push({ cond: { field: amount, op, value }, label: `${fieldLabel(entity, amount)} ${describeLimit(limit)}` });
  }

  const sortRule = SORTS.find(([words, by]) => (by === "date" ? dateField : amount) && words.test(text));
  if (sortRule) use(sortRule[0]);
  const sortField = sortRule && (sortRule[1] === "date" ? dateField : amount);
  const sort = sortRule && sortField ? { field: sortField, dir: sortRule[2] } : undefined;

  // What the table does not show is told below it.
  const isBeside = measure !== undefined && !columns.includes(measure) && !ORDER_NOUNS.test(text);
  const isSum = isBeside || (SUM.test(text) && !COUNTED.test(text));
  const sumField = entity === "product" ? undefined : (amount ?? sumFields[0]);
  // Money in and money out together are no figure that anybody asks for.
  const isFlow = entity === "ledger" && isSum && !states.some(({ cond }) => cond.field === "direction");
  const sum = isSum && sumField && !isFlow ? [sumField] : [];

  use(NOUNS[entity]);
  const words = wordsToFind(question);
  const isSearch = given.length === 0 || SEARCH.test(text) || entity === "product";
  const searched = isSearch ? words.slice(0, 3).join(" ") : "";
  const isGuess = searched.length > 1 && searched.length <= 20;
  if (isGuess) for (const word of words) use(literally(word));

  const isQuestion = QUESTION.test(text);
  const conds = given.map(({ cond }) => cond);
  if (conds.length === 0 && !isGuess && !sort && !isQuestion) return null;
  const score = 0.15 * hit + (isQuestion ? 0.3 : 0) + 0.15 * Math.min(3, conds.length) + (isGuess ? 0.1 : 0);
  const [first = ""] = textFields;
  const spec: QuerySpec = {
    entity,
    conds: conds.length > 0 || isGuess ? conds : [{ field: first, op: "notempty" }],
    ...(isGuess && { text: searched }),
    ...(sort && { sort }),
    limit: QUERY_DEFAULT_LIMIT,
    sum,
    ...(isFlow && { group: { by: ["direction"], aggs: [{ field: "amount", op: "sum" }] } }),
    label: [label, ...given.map((each) => each.label), isGuess && `含「${searched}」`].filter(Boolean).join(" · "),
  };
  return { spec, isNamed: names !== null, score: Math.min(1, Math.round(score * 100) / 100), isGuess };
}
