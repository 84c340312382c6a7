import type { QueryCondition, QueryEntity } from "../querySpec";
import { isAbout } from "./besideWords";
import { QUERY_ENTITIES } from "./entities";
import type { Question } from "./question";
import type { Name } from "./questionPieces";
import { type Asked, askedWords } from "./questionWords.data";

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

const IN = given("direction", "eq", "in", "收入");
const OUT = given("direction", "eq", "out", "支出");
const FILED = given("customerId", "notempty", undefined, "已挂客户档案");
const UNPAID = given("unpaidAmount", "gte", 0.01, "未付");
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
  item: { walkIn: given("customerId", "empty", undefined, "散户（未挂客户档案）") },
  ledger: {
    income: given("source", "eq", "income", "其他收入"),
    waste: given("source", "eq", "income", "其他收入"),
    restocked: given("source", "eq", "purchase", "进货付款"),
    expenses: OUT,
    spent: OUT,
    paid: OUT,
    received: IN,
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
    owed: UNPAID,
    weOwe: UNPAID,
    payable: UNPAID,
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
  product: { stock: "stock", left: "stock", enough: "stock", cost: "cost" },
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

/** What is looked for when a question is asked that way. */
export interface Way {
  entity: QueryEntity;
  /** The columns to be added up, or none; else the one that is spoken of, where a sum is asked for. */
  sum?: readonly string[];
  /** One line for each of these, with its sums. */
  by?: readonly string[];
  /** The lines are in order of how often it was, and not of how much. */
  isCounted?: true;
  given?: readonly Given[];
  /** The title's last words. */
  after?: string;
  /** Which column holds the number that is asked for. */
  field?: string;
  /** The days that are named are those of this column. */
  day?: string;
  /** So many of the latest ones. */
  latest?: number;
  isOldestFirst?: true;
  limit?: number;
  /** It looks for a word that nobody knows: 何姐电话. */
  needsWord?: true;
  /** Its words may mean something else: when it finds nothing, that is no answer. */
  isGuess?: true;
}

const SALES = "sold|made|bought|ordered|turnover";
const CUSTOMERS = "who|whichOne|customers|people|great";
const FIRST = "most|least|ranking|first";
const GROUPING = "by|each|grouped";
const PURSES = "cash|wechat|alipay|bank";

const goodsBy = (by: string) => ({ entity: "item", by: [by], sum: ["qty", "amount"] }) as const;
const earnedBy = (by: string) => ({ entity: "item", by: [by], sum: ["amount", "costAmount", "profitAmount"] }) as const;
const ordersBy = (by: string) => ({ entity: "order", by: [by], sum: ["totalAmount"], limit: 10 }) as const;
const sumOf = (entity: QueryEntity, sum: string) => ({ entity, sum: [sum] });
const spentBy = { ...sumOf("expense", "amount"), by: ["category"] };
const wasteSold = { ...sumOf("income", "amount"), given: [given("category", "contains", "废", "「废」")] };

/**
 * What must be asked about (of words with a stroke between them one), what may be said besides without telling more, and
 * what answers it. The first that fits counts.
 */
export const WAYS: readonly (readonly [needs: string, may: string, way: Way])[] = [
  // The price list
  ["goods sorts", "", { entity: "product", isGuess: true }],
  ["goods price|yuan", "made", { entity: "product", limit: 3, isGuess: true }],
  ["goods stock|left|enough", "count", { entity: "product", after: "库存" }],
  ["products", "price", { entity: "product" }],
  ["stock", "", { entity: "product" }],

  // What is to be ready, and who is new
  ["deliver period", `orders what count ${CUSTOMERS}`, { entity: "order", day: "deliveryAt", after: "要交的" }],
  [`fresh ${CUSTOMERS} period`, "came count", { entity: "customer", day: "createdAt", after: "新建档的" }],

  // What is owed
  [
    `owed|weOwe suppliers|restocked ${FIRST}`,
    "who whichOne",
    { ...sumOf("purchase", "unpaidAmount"), by: ["supplierName"], given: [UNPAID] },
  ],
  ["owed|weOwe supplier|suppliers|restocked", "who whichOne", { entity: "purchase" }],
  ["payable", "supplier suppliers", sumOf("purchase", "unpaidAmount")],
  [
    "owed longest|earliest|when",
    `${CUSTOMERS}|${FIRST} orders what owesUs`,
    { entity: "order", isOldestFirst: true, after: "最早的在前" },
  ],
  ["owed orders", "customers", { entity: "order" }],
  ["owed goods customer", "", { entity: "order", sum: [] }],
  [
    `owed ${CUSTOMERS}|${FIRST}`,
    `${CUSTOMERS} ${SALES} owesUs`,
    { ...ordersBy("customerName"), sum: ["unpaidAmount"], after: "仍未结清 · 按客户单位" },
  ],
  ["owed", "owesUs", sumOf("order", "unpaidAmount")],
  ["customer owed paid|received", "orders", { entity: "order", sum: ["netReceivedAmount", "unpaidAmount"] }],

  // What was earned
  ["profit who|whichOne|customers", "", earnedBy("customerName")],
  ["profit products|what", "products what", earnedBy("name")],
  ["profit period|goods", `${GROUPING} kinds`, earnedBy("category")],
  ["cost period", `${GROUPING} kinds`, { ...earnedBy("category"), sum: ["costAmount"] }],

  // Goods that were sold, and to whom
  ["goods made|turnover period", "", { ...goodsBy("category"), sum: ["amount"] }],
  [`goods ${CUSTOMERS} ${SALES}`, "most times", goodsBy("customerName")],
  [
    "customer last goods count|much|yuan|price",
    `${SALES} came what`,
    { entity: "item", sum: [], latest: 1, after: "最近一次" },
  ],
  ["goods last who|whichOne|when", `${SALES} came`, { entity: "item", sum: [], latest: 1, after: "最近一次" }],
  ["customer last what", `${SALES} came`, { entity: "item", latest: 5, after: "最近的在前" }],
  ["customer last|when", `${SALES} came orders products`, { entity: "order", latest: 1, after: "最近一单" }],
  [`what|products ${SALES} most|least`, "", goodsBy("name")],
  [`customer|walkIn what ${SALES}`, "products orders came", goodsBy("name")],
  ["goods sold|bought|ordered|count", "made", goodsBy("name")],
  [`${GROUPING} kinds`, SALES, { ...goodsBy("category"), sum: ["amount"] }],
  [`${GROUPING} products`, SALES, goodsBy("name")],

  // Who and what comes first in business
  ["oneOrder expenses|spent|category", "paid", { entity: "expense", sum: [] }],
  ["oneOrder restocked", "spent", { entity: "purchase", sum: [] }],
  ["oneOrder", `${CUSTOMERS} ${SALES}`, { entity: "order" }],
  ["supplier last|when", "restocked spent", { entity: "purchase", latest: 1, after: "最近一单" }],
  ["restocked|bought last|when", "what", { entity: "purchase", latest: 1, after: "最近一单", needsWord: true }],
  [`suppliers|restocked ${FIRST}`, CUSTOMERS, { ...ordersBy("supplierName"), entity: "purchase" }],
  [`who|staff ordered|results|sold ${FIRST}`, "orders", ordersBy("operatorName")],
  [`staff ${GROUPING}|${FIRST}`, `${SALES} results who whichOne orders`, ordersBy("operatorName")],
  // 昨天华兴装饰那单谁接的
  [
    "who staff|customer made|ordered !most",
    "orders orderCode",
    { ...ordersBy("operatorName"), by: ["operatorName", "customerName"], field: "code", after: "按经手人" },
  ],
  [`when ${FIRST} spent|expenses|received`, "", { ...sumOf("ledger", "amount"), by: ["date"] }],
  // 哪天最忙
  ["when most|least", SALES, ordersBy("businessDate")],
  ["sold|bought most|least", "", goodsBy("name")],
  ["what|products most|least", "", goodsBy("name")],
  ["what|products sold|made", "", goodsBy("name")],
  // Without a customer it is the shop that bought.
  ["what bought", "products", { entity: "ledger", given: [OUT] }],
  [`month ${SALES}|results|most|least`, GROUPING, ordersBy("month")],
  // Whoever only passed by is no great customer.
  [`${CUSTOMERS} came|times ${FIRST}`, SALES, { ...ordersBy("customerName"), isCounted: true, given: [FILED] }],
  [`${CUSTOMERS} ${FIRST}`, `${SALES} came`, { ...ordersBy("customerName"), given: [FILED] }],
  [`${CUSTOMERS} ${GROUPING}`, SALES, ordersBy("customerName")],
  [`${CUSTOMERS} ${SALES}|came`, "", ordersBy("customerName")],

  // Money in and out
  [
    "colleague category",
    "paid spent received bought",
    { ...sumOf("expense", "amount"), by: ["payee", "category"], isGuess: true },
  ],
  ["colleague category last", "paid spent received bought", { entity: "expense", latest: 1, after: "最近一笔" }],
  [
    "category when|last|month|perMonth",
    "paid spent expenses staff",
    { entity: "expense", sum: [], after: "最近的在前" },
  ],
  // 给员工发了多少
  [
    "staff spent|paid much|yuan",
    "",
    { ...sumOf("expense", "amount"), given: [given("category", "eq", "员工工资", "员工工资")] },
  ],
  ["category owed", "who staff paid spent", { entity: "expense" }],
  ["category", "expenses paid spent bought staff times", sumOf("expense", "amount")],
  ["where", "expenses spent most", spentBy],
  ["expenses|spent part|what|kinds most|least", "", spentBy],
  ["expenses|spent part|kinds", "", spentBy],
  ["flows", "", { entity: "ledger" }],
  ["waste last|latest", "sold received when", { ...wasteSold, latest: 1 }],
  ["waste", "sold received", wasteSold],
  ["income", "", sumOf("ledger", "amount")],
  ["restocked", `spent paid products times last when ${CUSTOMERS}`, { entity: "purchase" }],
  ["customer|walkIn paid|received|net", "", sumOf("order", "netReceivedAmount")],
  ["who staff received", "most least", { ...sumOf("ledger", "amount"), by: ["operatorName"], given: [IN] }],
  [`${CUSTOMERS} received`, "yuan", { ...sumOf("ledger", "amount"), by: ["counterparty"], given: [IN] }],
  ["net", "orders", sumOf("order", "netReceivedAmount")],
  [`expenses account|${PURSES}`, "", sumOf("ledger", "amount")],
  ["expenses", "spent orders count", { entity: "expense" }],
  ["customer spent", `${SALES} products`, sumOf("order", "totalAmount")],
  // 是微信付的 asks for nothing.
  ["received|spent|paid payments", "", { entity: "ledger" }],
  ["received|spent|paid much|yuan|period", "bought", sumOf("ledger", "amount")],
  ["balance|account|accounts", "each count", { entity: "account" }],
  [`account|accounts|balance|${PURSES} enough`, "paid spent left balance", { entity: "account" }],
  [`${PURSES} left|yuan|much`, "", { entity: "account" }],
  // 店里还有多少钱
  ["left yuan", "", { entity: "account" }],

  // Orders, quotes and customers
  ["orderCode", `orders ${CUSTOMERS} owed paid when`, { entity: "order", field: "code", isGuess: true }],
  ["phoneNumber", `phone ${CUSTOMERS}`, { entity: "customer", field: "phone", isGuess: true }],
  [
    "commission who|whichOne|staff",
    `${FIRST} each bought received`,
    { ...sumOf("order", "performance"), by: ["operatorName"], after: "绩效 · 按经手人" },
  ],
  ["refund|overpaid|commission|writtenOff|invoiced|toInvoice", `spent count ${CUSTOMERS}`, { entity: "order" }],
  ["quotes customer", "", { entity: "quote", sum: [] }],
  ["quotes", "customers count", { entity: "quote" }],
  ["customer phone", "", { entity: "customer", after: "电话" }],
  ["phone", "", { entity: "customer", after: "电话", needsWord: true }],
  ["vip|trade|normal count|list|what|whichOne|who", "customers", { entity: "customer" }],
  ["customer credit", "", { ...sumOf("customer", "creditLimit"), after: "信用额度" }],
  [`customer|walkIn ${SALES}|came times`, "orders products", sumOf("order", "totalAmount")],
  ["last", `${SALES} came orders who what when paid`, { entity: "order", latest: 1, after: "最近一单" }],
  ["lines", "", { entity: "item" }],
  ["customer list|came", "", { entity: "order" }],
  ["orders", `${SALES} ${CUSTOMERS} came count`, { entity: "order" }],
  [`${SALES}|results`, "products kinds", { ...sumOf("order", "totalAmount"), after: "营业额（应收合计）" }],
  ["walkIn", "", { entity: "order" }],
  ["customers|people list|what|much|people|vip|trade|count", "", { entity: "customer" }],
];

const READ_WAYS = WAYS.map(([needs, may, way]) => ({ way, needs, known: askedWords(`${needs} ${may}`) }));

/** How the question is asked, and in what order the answer. */
const HOW = askedWords("much yuan how list what left");
const ORDER = askedWords(`latest earliest dearest cheapest ${FIRST}`);
/** What tells by which column goods are put in order. */
const OF_GOODS = askedWords("price stock cost dearest cheapest");

/** 多少 asks for a sum, but where a way adds nothing up. */
export const addsUp = ({ sum }: Way, about: Question["about"]) =>
  sum ? sum.length > 0 : about.has("much") || about.has("yuan");

/** What a question may hold when records of the kind answer it: each word has its place in the query. */
function wordsFor(way: Way, { about, names, limit, figures }: Question): string[] {
  const { entity, sum, by, day } = way;
  const measures = MEASURES[entity] ?? {};
  const isOrdered = ORDER.some((word) => about.has(word));
  const isOne = about.has("oneOrder") || figures.length > 0;
  const isGoods = entity === "product";
  const isSum = addsUp(way, about);
  // Another column than the one that is added up is no part of the answer.
  const isTold = (word: string) => {
    const field = measures[word as Asked];
    if (!field) return true;
    if (isGoods) return QUERY_ENTITIES[entity].columns.includes(field) || limit !== undefined || isOrdered;
    return !sum || sum.includes(field);
  };
  return [
    ...[...HOW, ...Object.keys(ROLE_FIELDS[entity])],
    // One sum is no list to be put in order.
    ...((isSum && !by && !isOne && entity !== "product") || (isGoods && !OF_GOODS.some((word) => about.has(word)))
      ? []
      : ORDER),
    ...Object.keys({ ...STATES[entity], ...measures }).filter(isTold),
    ...((day ?? QUERY_ENTITIES[entity].dateField) ? ["period"] : []),
    // An order with business cards holds other work, too: its total is not what the cards brought in.
    ...(["item", "product"].includes(entity) || (["order", "purchase", "quote"].includes(entity) && !isSum)
      ? ["goods"]
      : []),
    ...(names.length > 1 ? ["each"] : []),
  ];
}

export function findWay(question: Question): Way | undefined {
  const about = [...question.about];
  return READ_WAYS.find(({ way, needs, known }) => {
    if (!isAbout(question.about, needs)) return false;
    if (way.needsWord && question.unread.length === 0) return false;
    const words = new Set<string>([...known, ...wordsFor(way, question)]);
    return about.every((each) => words.has(each));
  })?.way;
}
