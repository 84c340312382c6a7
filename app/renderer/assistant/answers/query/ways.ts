import type { QueryCondition, QueryEntity } from "../querySpec";
import { QUERY_ENTITIES } from "./entities";
import type { Name, Question } from "./question";
import type { Asked } from "./questionWords.data";

// Which records answer a question. It is answered only when it holds all that a way needs, and nothing that the answer
// would pass over.

/** A condition and how the title tells of it. */
export interface Given {
  cond: QueryCondition;
  label: string;
}

const given = (field: string, op: QueryCondition["op"], value: unknown, label: string): Given => ({
  cond: { field, op, ...(value !== undefined && { value }) },
  label,
});

const FILED = given("customerId", "notempty", undefined, "已挂客户档案");
const UNUSED = given("active", "eq", false, "已停用");
const kindsOfAccount = (field: string) => ({
  cash: given(field, "eq", "cash", "现金"),
  wechat: given(field, "eq", "wechat", "微信"),
  alipay: given(field, "eq", "alipay", "支付宝"),
  bank: given(field, "eq", "bank", "银行账户"),
});

type ByWord<Value> = Readonly<Partial<Record<Asked, Value>>>;

/** What a word says of the records of one kind. */
export const STATES: Readonly<Partial<Record<QueryEntity, ByWord<Given>>>> = {
  order: {
    owed: given("status", "in", ["unpaid", "partial"], "未结清"),
    settled: given("status", "in", ["paid"], "已结清"),
    partial: given("status", "eq", "partial", "部分结清"),
    waiting: given("auditStatus", "eq", "pending", "待审核"),
    approved: given("auditStatus", "eq", "approved", "已审核"),
    toInvoice: given("invoiceStatus", "eq", "pending", "待开票"),
    invoiced: given("invoiceStatus", "eq", "issued", "已开票"),
    walkIn: given("customerId", "empty", undefined, "散户（未挂客户档案）"),
    filed: FILED,
    great: FILED,
    vip: given("customerLevel", "eq", "vip", "VIP"),
    trade: given("customerLevel", "eq", "trade", "同行"),
    refund: given("refundAmount", "gte", 0.01, "有退款"),
    overpaid: given("overpaidAmount", "gte", 0.01, "有多收"),
    commission: given("performance", "gte", 0.01, "有绩效"),
    writtenOff: given("writeOffAmount", "gte", 0.01, "有核销"),
  },
  ledger: {
    income: given("source", "eq", "income", "其他收入"),
    waste: given("source", "eq", "income", "其他收入"),
    restocked: given("source", "eq", "purchase", "进货付款"),
    expenses: given("direction", "eq", "out", "支出"),
    spent: given("direction", "eq", "out", "支出"),
    paid: given("direction", "eq", "out", "支出"),
    received: given("direction", "eq", "in", "收入"),
    ...kindsOfAccount("accountKind"),
  },
  account: { ...kindsOfAccount("kind"), unused: UNUSED },
  product: { unused: UNUSED, inUse: given("active", "eq", true, "启用") },
  quote: {
    rejected: given("status", "eq", "rejected", "未成交"),
    accepted: given("status", "eq", "accepted", "客户已确认"),
    drafted: given("status", "eq", "draft", "草稿"),
    sent: given("status", "eq", "sent", "已报价"),
    follow: given("nextFollowUpAt", "notempty", undefined, "待跟进"),
  },
  expense: { owed: given("settled", "eq", false, "未付款"), settled: given("settled", "eq", true, "已付款") },
  purchase: {
    owed: given("unpaidAmount", "gte", 0.01, "未付"),
    weOwe: given("unpaidAmount", "gte", 0.01, "未付"),
    payable: given("unpaidAmount", "gte", 0.01, "未付"),
  },
  customer: {
    vip: given("level", "eq", "vip", "VIP"),
    trade: given("level", "eq", "trade", "同行"),
    normal: given("level", "eq", "normal", "普通"),
    unused: UNUSED,
  },
};

/** Which column a word speaks of, to be added up, ordered by or limited. */
export const MEASURES: Readonly<Partial<Record<QueryEntity, ByWord<string>>>> = {
  order: {
    refund: "refundAmount",
    overpaid: "overpaidAmount",
    commission: "performance",
    writtenOff: "writeOffAmount",
    toInvoice: "totalAmount",
    invoiced: "invoiceAmount",
    owed: "unpaidAmount",
  },
  purchase: { owed: "unpaidAmount", weOwe: "unpaidAmount", payable: "unpaidAmount", paid: "paidAmount" },
  product: { stock: "stock", cost: "cost" },
  customer: { credit: "creditLimit" },
};

export const ROLE_FIELDS: Readonly<Record<QueryEntity, Partial<Record<Name["kind"], string>>>> = {
  order: { customer: "customerName", colleague: "operatorName" },
  item: { customer: "customerName", colleague: "operatorName" },
  customer: { customer: "name" },
  account: { account: "name" },
  ledger: { account: "accountName", customer: "counterparty", supplier: "counterparty", colleague: "operatorName" },
  purchase: { supplier: "supplierName", colleague: "operatorName" },
  expense: { supplier: "payee", colleague: "payee", category: "category" },
  income: { colleague: "operatorName" },
  quote: { customer: "customerName", colleague: "operatorName" },
  product: {},
};

export interface Way {
  /** One of each group must be asked about. */
  needs: readonly (readonly Asked[])[];
  /** What it may hold besides, and says nothing more. */
  may?: readonly Asked[];
  entity: QueryEntity;
  /** The columns to be added up; else the one that is spoken of, where a sum is asked for. */
  sum?: readonly string[];
  /** One line for each of these, with its sums. */
  by?: readonly string[];
  given?: readonly Given[];
  /** The title's last words. */
  after?: string;
  /** Which column holds the number that is asked for. */
  field?: string;
  /** So many of the latest ones. */
  latest?: number;
  limit?: number;
  /** It looks for a word that nobody knows: 何姐电话. */
  needsWord?: true;
  /** Its words may mean something else: when it finds nothing, that is no answer. */
  isGuess?: true;
}

const SALES: readonly Asked[] = ["sold", "made", "bought", "ordered", "turnover"];
const CUSTOMERS: readonly Asked[] = ["who", "whichOne", "customers", "people", "great"];
const FIRST: readonly Asked[] = ["most", "ranking", "first"];
const GROUPING: readonly Asked[] = ["by", "each", "grouped"];

const goodsBy = (by: string) => ({ entity: "item", by: [by], sum: ["qty", "amount"] }) as const;
const earnedBy = (by: string) => ({ entity: "item", by: [by], sum: ["amount", "costAmount", "profitAmount"] }) as const;
const ordersBy = (by: string) => ({ entity: "order", by: [by], sum: ["totalAmount"], limit: 10 }) as const;
const ofKind = (word: string) => [given("category", "contains", word, `「${word}」`)];

/** The first that fits answers. */
export const WAYS: readonly Way[] = [
  // The price list
  { needs: [["goods"], ["price", "yuan"]], entity: "product", limit: 3, isGuess: true },
  { needs: [["goods"], ["stock", "left"]], may: ["count"], entity: "product", after: "库存" },
  { needs: [["products"]], may: ["price", "stock", "cost"], entity: "product" },
  { needs: [["stock"]], entity: "product" },

  // What is owed
  {
    needs: [
      ["owed", "weOwe"],
      ["supplier", "suppliers", "restocked"],
    ],
    may: ["who", "whichOne"],
    entity: "purchase",
  },
  { needs: [["payable"]], may: ["supplier", "suppliers"], entity: "purchase", sum: ["unpaidAmount"] },
  { needs: [["owed"], ["orders"]], may: ["customers"], entity: "order" },
  {
    ...{ needs: [["owed"], [...CUSTOMERS, ...FIRST]], may: [...CUSTOMERS, "owesUs"], entity: "order", limit: 10 },
    ...{ by: ["customerName"], sum: ["unpaidAmount"], after: "仍未结清 · 按客户单位" },
  },
  { needs: [["owed"]], may: ["owesUs"], entity: "order", sum: ["unpaidAmount"] },

  // What was earned
  { ...earnedBy("customerName"), needs: [["profit"], ["who", "whichOne", "customers"]] },
  { ...earnedBy("name"), needs: [["profit"], ["products"]] },
  { ...earnedBy("category"), needs: [["profit"], ["period", "goods"]], may: [...GROUPING, "kinds"] },
  { ...earnedBy("category"), needs: [["cost"], ["period"]], may: [...GROUPING, "kinds"], sum: ["costAmount"] },

  // Goods that were sold, and to whom
  { ...goodsBy("category"), needs: [["goods"], ["made", "turnover"], ["period"]], sum: ["amount"] },
  { ...goodsBy("customerName"), needs: [["goods"], CUSTOMERS, SALES], may: ["most", "times"] },
  {
    needs: [["customer"], ["last"], ["what"]],
    may: [...SALES, "came"],
    entity: "item",
    latest: 5,
    after: "最近的在前",
  },
  {
    ...{ needs: [["customer"], ["last", "when"]], may: [...SALES, "came", "last", "when", "orders"] },
    ...{ entity: "order", latest: 1, after: "最近一单" },
  },
  { ...goodsBy("name"), needs: [["what", "products"], SALES, ["most", "least"]], may: ["products"] },
  { ...goodsBy("name"), needs: [["customer"], ["what"], SALES], may: ["products"] },
  { ...goodsBy("name"), needs: [["goods"], ["sold", "bought", "ordered", "count"]], may: ["count", "made"] },
  { ...goodsBy("category"), needs: [GROUPING, ["kinds"]], may: [...SALES], sum: ["amount"] },
  { ...goodsBy("name"), needs: [GROUPING, ["products"]], may: [...SALES] },

  // Who comes first in business
  {
    needs: [["supplier"], ["last", "when"]],
    may: ["restocked", "when", "spent"],
    entity: "purchase",
    latest: 1,
    after: "最近一单",
  },
  { ...ordersBy("supplierName"), entity: "purchase", needs: [["suppliers", "restocked"], FIRST], may: [...CUSTOMERS] },
  { ...ordersBy("operatorName"), needs: [["who", "staff"], ["ordered", "results", "sold"], FIRST], may: ["staff"] },
  { ...ordersBy("operatorName"), needs: [["staff"], [...GROUPING, ...FIRST]], may: [...SALES, "results"] },
  { ...ordersBy("businessDate"), needs: [["when"], ["most"], SALES], may: ["turnover"] },
  {
    ...goodsBy("name"),
    needs: [
      ["sold", "bought"],
      ["most", "least"],
    ],
  },
  { ...ordersBy("month"), needs: [["month"], [...SALES, "results"]], may: [...GROUPING, "turnover"] },
  {
    ...{ ...ordersBy("customerName"), needs: [CUSTOMERS, FIRST], may: [...CUSTOMERS, ...SALES, "came"] },
    // Whoever only passed by is no great customer.
    given: [FILED],
  },
  { ...ordersBy("customerName"), needs: [CUSTOMERS, GROUPING], may: [...CUSTOMERS, ...SALES] },
  { ...ordersBy("customerName"), needs: [CUSTOMERS, [...SALES, "came"]], may: ["came"] },

  // Money in and out
  {
    ...{
      needs: [["colleague"], ["category"]],
      may: ["paid", "spent", "received", "bought"],
      entity: "expense",
      isGuess: true,
    },
    ...{ by: ["payee", "category"], sum: ["amount"] },
  },
  { needs: [["category"]], may: ["expenses", "paid", "spent", "staff"], entity: "expense", sum: ["amount"] },
  { needs: [["where"]], may: ["expenses", "spent"], entity: "expense", by: ["category"], sum: ["amount"] },
  { needs: [["flows"]], may: ["account"], entity: "ledger" },
  { needs: [["waste"]], may: ["sold", "received"], entity: "income", sum: ["amount"], given: ofKind("废") },
  { needs: [["income"]], entity: "ledger", sum: ["amount"] },
  { needs: [["restocked"]], may: ["spent", "paid", "products", "times", "what"], entity: "purchase" },
  { needs: [["customer"], ["paid", "received", "net"]], entity: "order", sum: ["netReceivedAmount"] },
  { needs: [["net"]], may: ["orders"], entity: "order", sum: ["netReceivedAmount"] },
  { needs: [["expenses"], ["account", "cash", "wechat", "alipay", "bank"]], entity: "ledger", sum: ["amount"] },
  { needs: [["expenses"]], may: ["spent"], entity: "expense" },
  { needs: [["customer"], ["spent"]], entity: "order", sum: ["totalAmount"] },
  // 是微信付的 asks for nothing.
  {
    needs: [
      ["received", "spent", "paid"],
      ["much", "yuan", "period"],
    ],
    may: ["account"],
    entity: "ledger",
    sum: ["amount"],
  },
  { needs: [["balance", "account", "accounts"]], may: ["balance", "accounts", "each"], entity: "account" },
  {
    needs: [
      ["cash", "wechat", "alipay", "bank"],
      ["left", "yuan"],
    ],
    entity: "account",
  },

  // Orders, quotes and customers
  {
    ...{ needs: [["orderCode"]], may: ["orders", ...CUSTOMERS, "owed", "paid", "when"], entity: "order" },
    ...{ field: "code", isGuess: true },
  },
  { needs: [["phoneNumber"]], may: ["phone", ...CUSTOMERS], entity: "customer", field: "phone", isGuess: true },
  {
    needs: [["refund", "overpaid", "commission", "writtenOff", "invoiced", "toInvoice"]],
    may: ["spent"],
    entity: "order",
  },
  { needs: [["quotes"]], may: ["customers", "count"], entity: "quote" },
  { needs: [["customer"], ["phone"]], entity: "customer", after: "电话" },
  { needs: [["phone"]], entity: "customer", after: "电话", needsWord: true },
  {
    needs: [
      ["vip", "trade", "normal"],
      ["count", "list", "what"],
    ],
    may: ["count"],
    entity: "customer",
  },
  { needs: [["customer"], ["credit"]], entity: "customer", sum: ["creditLimit"], after: "信用额度" },
  { needs: [["customer"], ["came", ...SALES], ["times"]], entity: "order", sum: ["totalAmount"] },
  { needs: [["lines"]], entity: "item" },
  { needs: [["customer"], ["list"]], entity: "order" },
  { needs: [["orders"]], may: [...SALES, "came", "customers", "count"], entity: "order" },
  {
    needs: [["turnover", "results", ...SALES]],
    may: ["turnover", "products", "kinds"],
    entity: "order",
    sum: ["totalAmount"],
    after: "营业额（应收合计）",
  },
  { needs: [["walkIn"]], entity: "order" },
  {
    needs: [
      ["customers", "people"],
      ["list", "what", "much", "people", "vip", "trade"],
    ],
    entity: "customer",
  },
];

/** How the question is asked, and in what order the answer. */
const HOW: readonly Asked[] = ["much", "yuan", "list", "what", "left"];
const ORDER: readonly Asked[] = ["latest", "earliest", "least", ...FIRST];

const rolesIn = (entity: QueryEntity) => Object.keys(ROLE_FIELDS[entity]) as Asked[];

function fits({ needs, may = [], entity, sum, by, needsWord }: Way, { about, names, unread }: Question): boolean {
  if (needsWord && unread.length === 0) return false;
  const measures = MEASURES[entity] ?? {};
  const isSum = sum !== undefined || about.has("much") || about.has("yuan");
  // Another column than the one that is added up is no part of the answer.
  const isTold = (word: string) => !sum || !(word in measures) || sum.includes(measures[word as Asked] ?? "");
  const known = new Set<string>([
    ...[...HOW, ...needs.flat(), ...may, ...rolesIn(entity)],
    // One sum is no list to be put in order.
    ...(sum && !by ? [] : ORDER),
    ...Object.keys({ ...STATES[entity], ...measures }).filter(isTold),
    ...(QUERY_ENTITIES[entity].dateField ? ["period"] : []),
    // An order with business cards holds other work, too: its total is not what the cards brought in.
    ...(["item", "product"].includes(entity) || (entity === "order" && !isSum) ? ["goods"] : []),
    ...(names.length > 1 ? ["each"] : []),
  ]);
  return needs.every((group) => group.some((each) => about.has(each))) && [...about].every((each) => known.has(each));
}

export const findWay = (question: Question): Way | undefined => WAYS.find((way) => fits(way, question));
