/*
 * Turns a question about the shop's records into a query by trying patterns in a fixed order.
 * findPattern hands the same Question object to one pattern after another and stops at the first
 * Draft; null means that a pattern does not fit. The patterns written here test the text first and
 * call use on its words only once no check can reject the question any more, because those further
 * down share that object. They then let draft add the days, the names and the title to their own
 * conditions, grouping and sorting.
 */
import type { QueryCondition } from "../querySpec";
import { describeLimit, findAmountLimit } from "./amounts";
import { fieldLabel } from "./entities";
import { readPlainQuestion } from "./plainQuestion";
import { priceList } from "./priceQuestion";
import { type Draft, draft } from "./queryDraft";
import type { Question } from "./question";
import { literally } from "./reading";
import { DEBT, isOwnDebt, longestTradeWord, ORDER_NOUNS } from "./words";

// Questions that ask for totals: the first pattern that fits decides.

const OPEN: QueryCondition = { field: "status", op: "in", value: ["unpaid", "partial"] };
const WHO = /哪(?:几|\d{1,3})?[个家]|哪些|谁/;
/** 前3名, 最多的3家 */
const FIRST = /(?:前|哪|(?<=最[多高大]的?))\s*(\d{1,3})\s*[名家个位]?/;
/**
 * FIRST comes in by its source, so a bare 前5 counts as asking for the top, just as 最多 does.
 */
const MOST = new RegExp(`最[多大高]|排行榜?|排名|前几名?|${FIRST.source}`);
const PROFIT = /毛?利润|毛利|赚了?/;
const COST = /成本/;
const TURNOVER = /营收|营业额|[做接卖]了多少(?:钱|活|生意|业绩|[单张笔])?|产值/;

const sumOf = (...fields: string[]) => fields.map((field) => ({ field, op: "sum" as const }));

/**
 * Small letters only, so the text has to arrive in lower case. At least six digits are needed,
 * which keeps a4 from being read as an order's number.
 */
const ORDER_NUMBER = /[a-z]{1,6}-?\d{6,}/;

function orderByNumber(question: Question): Draft | null {
  const [code] = ORDER_NUMBER.exec(question.text) ?? [];
  if (!code) return null;
  for (const words of [literally(code), /单号|这张|那张|单据|单子|订单|单/]) question.use(words);
  const plan = {
    conds: [{ field: "code", op: "contains", value: code } as const],
    before: code.toUpperCase(),
    after: "",
  };
  // The limit in rest replaces the 20 that draft sets by default.
  const found = draft(question, "order", { ...plan, rest: { limit: 30 } });
  return { ...found, isGuess: true };
}

function telephoneOf(question: Question): Draft | null {
  // The text must be nothing but the number: a 1 and ten more digits once spaces and hyphens are
  // gone. These bare digits are what is searched for.
  const [number] = /^1\d{10}$/.exec(question.text.replace(/[\s-]/g, "")) ?? [];
  if (number) {
    question.use(/\d/);
    const conds = [{ field: "phone", op: "contains", value: number } as const];
    return { ...draft(question, "customer", { conds, after: `电话 ${number}`, rest: {} }), isGuess: true };
  }
  const TELEPHONE = /电话号?码?|手机号?码?|联系方式/;
  // Without a customer among the mentions there is nobody to look up. The condition on the name is
  // left to draft, so this branch passes none.
  if (!TELEPHONE.test(question.text) || !question.mentions.some(({ customer }) => customer)) return null;
  question.use(TELEPHONE);
  return draft(question, "customer", { after: "电话", rest: {} });
}

/** Who comes first in business, by whom it is done: 谁开单最多 and 业绩最好的是谁 ask for a colleague. */
const BEST = [
  {
    who: /供[货应]商/,
    best: /(?:进货|采购)?得?最[多大高]|排行榜?|排名/,
    entity: "purchase",
    by: "supplierName",
  },
  {
    who: /大?客户|哪家|(?<!(?:开单|业绩).*)谁(?!.*(?:开单|业绩))/,
    best: new RegExp(`(?:[做买花]|消费|下单|开单)得?最[多大高]|排行榜?|排名|${FIRST.source}`),
    entity: "order",
    by: "customerName",
  },
  {
    who: /谁|员工|经手人/,
    best: /(?:做|卖|开单|业绩)得?最[多大高好]|业绩排行榜?|业绩排名/,
    entity: "order",
    by: "operatorName",
  },
] as const;

function bestOf(question: Question): Draft | null {
  const { text, use } = question;
  // The first row whose who fits is final: only its best is tested, with no second try further
  // down. 谁开单最多 fails the customers' 谁 because 开单 follows, and so reaches operatorName; 谁买得最多
  // stops at customerName.
  const asked = DEBT.test(text) || PROFIT.test(text) ? undefined : BEST.find(({ who }) => who.test(text));
  if (!asked?.best.test(text)) return null;
  const { who, best, entity, by } = asked;
  for (const words of [best, who, WHO]) use(words);
  // Whoever is no customer of the shop is no great one.
  const isGreat = text.includes("大客户");
  // Without a number in the text the limit is NaN, which || turns into 10, as it does a 0; 前5名
  // gives 5.
  return draft(question, entity, {
    conds: isGreat ? [{ field: "customerId", op: "notempty" }] : [],
    always: "全部",
    after: `按${fieldLabel(entity, by)}排行`,
    rest: {
      group: { by: [by], aggs: sumOf("totalAmount") },
      sort: { field: "totalAmount", dir: "desc" },
      limit: Number(FIRST.exec(text)?.[1]) || 10,
    },
  });
}

/** Who owes how much. */
function debtors(question: Question): Draft | null {
  const { text, use } = question;
  const isAboutCustomers =
    /客户|谁|哪几?家|[几多]少?家|应收账?款|排行|排名/.test(text) ||
    FIRST.test(text) ||
    (WHO.test(text) && MOST.test(text));
  if (!isAboutCustomers || !DEBT.test(text) || isOwnDebt(text)) return null;
  // The query below sums customers' orders, so it cannot stand for a list of single orders or for
  // what suppliers are due.
  if (ORDER_NOUNS.test(text) || /应付|供[货应]商/.test(text)) return null;
  const found = findAmountLimit(text);
  // The value may be one number or a list, and flat brings both to one shape: 500 gives 500, and
  // [1000, 5000] gives 1000. A limit that starts at 0 or below is dropped, and its words stay
  // unused.
  const limit = found && Number([found.value].flat()[0]) > 0 ? found : null;
  for (const words of [DEBT, WHO, MOST, /客户(?:名[单录])?/, /(?<=欠)[得我]们?/]) use(words);
  if (limit) use(literally(limit.words));
  // The limit goes into having, beside the sums by customer, and not into conds with the status of
  // the single orders. With a limit 20 customers are listed at most; without one 前5名 gives 5, and
  // no number gives 10.
  return draft(question, "order", {
    conds: [OPEN],
    ...(!limit && { days: (days: string) => `${days} 开单` }),
    after: `仍未结清 · 按客户单位${limit ? `（${describeLimit(limit)}）` : ""}`,
    rest: {
      group: { by: ["customerName"], aggs: sumOf("unpaidAmount") },
      ...(limit && { having: [{ field: "unpaidAmount", op: limit.op, value: limit.value }] }),
      sort: { field: "unpaidAmount", dir: "desc" },
      limit: limit ? 20 : Number(FIRST.exec(text)?.[1]) || 10,
    },
  });
}

function spendingByCategory(question: Question): Draft | null {
  const [spending, where] = [
    /日常支出|支出|开销|花销|费用|钱/,
    /都?花[在到]?(?:哪里?|什么|啥)(?:地方)?了?|用在哪里?了?|都花|构成|分布/,
  ];
  // Both tests must hold, so 支出 alone is not enough. 花 counts by itself here, which lets 都花哪了 pass
  // without a word for money.
  if (!/支出|开销|花|费用|钱/.test(question.text) || !where.test(question.text)) return null;
  for (const words of [spending, where, /哪里|哪儿|哪/]) question.use(words);
  return draft(question, "expense", {
    always: "全部",
    after: "按类别汇总",
    rest: { group: { by: ["category"], aggs: sumOf("amount") }, sort: { field: "amount", dir: "desc" } },
  });
}

function earnings(question: Question): Draft | null {
  const { text, use, context, range } = question;
  const word = longestTradeWord(text);
  const [isProfit, isCost] = [PROFIT.test(text), COST.test(text)];
  // A word for profit or cost is enough at this point, but turnover counts only beside a trade
  // word.
  if (!isProfit && !isCost && !(word && TURNOVER.test(text))) return null;
  if (!range && !word) return null;
  if (!isProfit && !isCost) use(TURNOVER);
  for (const words of [PROFIT, COST, ...(word ? [literally(word.toLowerCase())] : [])]) use(words);
  const byName = use(/货品|产品|哪项|哪个活/);
  const isRanked = isProfit && /最[高多]|排行|排名|哪个/.test(text);
  for (const words of isRanked ? [MOST, /哪个/, /类目|分类/] : [/按(?:类目|分类)(?:汇总|统计|分组)?/]) use(words);
  // Some work is a category of the price list, some only a line of it.
  const categories = context.productCategories ?? [];
  // With no categories known, the word is taken for one. Otherwise it must be part of a category's
  // name, or it is looked for among the names of the lines.
  const isCategory = categories.length === 0 || categories.some((each) => word && each.includes(word));
  // Profit wins when both are asked about and brings the cost along, so 成本和利润 gets all three sums.
  const aggs = isProfit ? sumOf("amount", "costAmount", "profitAmount") : sumOf(isCost ? "costAmount" : "amount");
  return draft(question, "item", {
    conds: word ? [{ field: isCategory ? "category" : "name", op: "contains", value: word }] : [],
    ...(word && { before: `「${word}」` }),
    always: "全部",
    after: `按${byName ? "货品" : "类目"}汇总`,
    rest: {
      group: { by: [byName ? "name" : "category"], aggs },
      ...(isRanked && { sort: { field: "profitAmount", dir: "desc" } }),
    },
  });
}

/**
 * The first fitting row is taken. 按业务员统计 must not end at 类目, so 业务 is refused before 员 and the
 * last row gives operatorName.
 */
const DIMENSIONS = [
  { words: /客户/, entity: "order", by: "customerName", label: "客户单位" },
  { words: /类目|分类|业务(?!员)/, entity: "item", by: "category", label: "类目" },
  { words: /货品|产品/, entity: "item", by: "name", label: "货品" },
  { words: /经手人|员工|人员|业务员/, entity: "order", by: "operatorName", label: "经手人" },
] as const;

function totalsBy(question: Question): Draft | null {
  const { text, use } = question;
  const grouping = /按.{1,6}(?:汇总|统计|分组|合计)|各.{1,6}(?:合计|金额)/;
  // The dimension is sought only inside the matched phrase; 客户 elsewhere in the question does not
  // decide the grouping.
  const asked = grouping.exec(text)?.[0];
  const dimension = asked && DIMENSIONS.find(({ words }) => words.test(asked));
  if (!dimension) return null;
  const { entity, by, label } = dimension;
  // What else stands between them, such as 退款, is asked for, too.
  for (const part of [/按|各(?=.*(?:合计|金额))/, dimension.words, /汇总|统计|分组|合计|金额/]) use(part);
  // For items the && stops before use is called, so words of debt stay unused where the query has
  // no condition for them.
  const isOpen = entity === "order" && use(DEBT);
  if (!isOpen) use(TURNOVER);
  const field = entity === "item" ? "amount" : isOpen ? "unpaidAmount" : "totalAmount";
  return draft(question, entity, {
    conds: isOpen ? [OPEN] : [],
    after: `${isOpen ? "仍未结清 · " : ""}按${label}汇总`,
    rest: { group: { by: [by], aggs: sumOf(field) }, sort: { field, dir: "desc" } },
  });
}

export function findPattern(question: Question): Draft | null {
  // The order decides between patterns that fit the same text: a question read in full by
  // readPlainQuestion never reaches the looser keyword patterns below it.
  for (const pattern of [
    priceList,
    readPlainQuestion,
    orderByNumber,
    telephoneOf,
    debtors,
    bestOf,
    spendingByCategory,
    earnings,
    totalsBy,
  ]) {
    const found = pattern(question);
    if (found) return found;
  }
  return null;
}
